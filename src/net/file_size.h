#pragma once

#include <QCoroTask>
#include <QUrl>
#include <chrono>
#include <optional>

namespace tindrel
{

// How large a file on the web is, if its host says so within that time. It isn't fetched.
QCoro::Task<std::optional<qint64>> sizeOfFile(QUrl address, std::chrono::milliseconds patience);

} // namespace tindrel
