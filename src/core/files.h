#pragma once

#include <QByteArray>
#include <QString>

namespace tindrel
{

// Whole files. Failures are errors that name the file and the reason.
QByteArray readFile(const QString &path);
void writeFile(const QString &path,
               const QByteArray &bytes); // atomic: the old content stays until the new is whole

} // namespace tindrel
