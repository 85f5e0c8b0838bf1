#pragma once

#include <QByteArray>
#include <QFileDevice>
#include <QString>
#include <optional>
#include <system_error>

namespace tindrel
{

// "…/boat.heic": enough to know a file by in a message, which gives the reason first.
QString shortPath(const QString &path);

// Whether a path from outside leads to a place in the folder that it is put behind, and not out of it.
bool staysInFolder(const QString &path);

// Whole files. Failures are errors that name the reason and the file.
QByteArray readFile(const QString &path);

// Atomic: the old content stays until the new is whole and on disk, and the new one outlasts a power cut from
// then on. With `permissions` only those may use it.
void writeFile(const QString &path, const QByteArray &bytes,
               std::optional<QFileDevice::Permissions> permissions = {});

// The same for a file that was written beside its place.
void moveIntoPlace(const QString &file, const QString &target);

// The same for a copy, of any size.
void copyFile(const QString &file, const QString &target);

// With those on the way to it, where they are missing. They outlast a power cut, too.
std::error_code makeFolder(const QString &path);

// Throws an error with the reason where no file can be written in a folder. One that is missing is made.
void requireWritable(const QString &folder);

// In bytes, of what lies in a folder itself: nobody looks into its subfolders. 0 when it can't be read.
qint64 directorySize(const QString &path);

inline constexpr QFileDevice::Permissions ownerOnly = QFileDevice::ReadOwner | QFileDevice::WriteOwner;

} // namespace tindrel
