#pragma once

#include <QList>
#include <QString>

namespace tindrel
{

// Labelled texts in the order in which they are shown. Labels are unique.
using DisplayRows = QList<std::pair<QString, QString>>;

} // namespace tindrel
