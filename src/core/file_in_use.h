#pragma once

#include <QString>

namespace tindrel
{

// While it exists, nobody who clears the cache removes this file or folder, nor what grows beside it under a
// name that begins like its own. Safe on any thread.
//
//   const FileInUse use(modelFolder);
class FileInUse
{
public:
    explicit FileInUse(QString path);
    ~FileInUse();
    FileInUse(const FileInUse &) = delete;
    FileInUse &operator=(const FileInUse &) = delete;

    const QString &path() const { return m_path; }

    static bool isNeeded(const QString &path);
    static bool isNeededWithin(const QString &folder);

private:
    QString m_path;
};

// For whoever removes whole folders: while it exists, what comes into use stays needed, also when its use is over. The
// removal may know half of it already.
class Removal
{
public:
    Removal();
    ~Removal();
    Removal(const Removal &) = delete;
    Removal &operator=(const Removal &) = delete;
};

} // namespace tindrel
