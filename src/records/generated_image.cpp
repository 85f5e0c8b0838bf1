/*
 * Works out where a picture and its record lie in the image library, both named after the local
 * id.
 */
#include "records/generated_image.h"

#include "records/library_files.h"

#include <QFile>

namespace tindrel
{

static QString libraryFile(const QUuid &id, const char *extension)
{
    return imageLibraryFolder() + '/' + idText(id) + extension;
}

QString GeneratedImage::recordFile() const
{
    return libraryFile(id, ".zdiff");
}

QString GeneratedImage::imageFile() const
{
    const QString older = libraryFile(id, ".jpeg");
    const QString file = libraryFile(id, ".heic");
    // The .jpeg is chosen only when no .heic exists. With neither on disk the .heic path is
    // returned, so a result doesn't prove that there is a file.
    return !QFile::exists(file) && QFile::exists(older) ? older : file;
}

} // namespace tindrel
