/*
 * Turns kinds of files into the names and filters of a file dialog. A single table in describe
 * holds both, and the other functions build on it. Where a kind has no patterns, the request
 * carries no filter at all.
 */
#include "services/file_type.h"

namespace tindrel
{

struct Description {
    const char *name;
    const char *patterns; // none for any file
};

static Description describe(FileType type)
{
    // With no default case, compilers can warn when a new kind is missing here. The return below
    // the switch serves values outside the enumeration.
    switch (type) {
    case FileType::pdf:
        return {"PDF", "*.pdf"};
    case FileType::obj:
        return {"OBJ", "*.obj"};
    case FileType::ifc:
        return {"IFC", "*.ifc"};
    case FileType::dwg:
        return {"DWG", "*.dwg"};
    case FileType::image:
        return {"Image",
                "*.jpg *.jpeg *.jfif *.png *.heic *.heif *.avif *.webp *.gif *.bmp *.tif *.tiff *.hdr"};
    case FileType::all:
        return {"File", nullptr};
    case FileType::folder:
        return {"Folder", nullptr};
    case FileType::mtl:
        return {"MTL", nullptr};
    case FileType::audio:
        return {"Audio", "*.mp3 *.m4a *.aac *.wav *.aif *.aiff *.flac *.ogg *.opus"};
    case FileType::video:
        return {"Video", "*.mp4 *.m4v *.mov *.webm *.mkv *.avi *.mpg *.mpeg"};
    case FileType::usdz:
        return {"USDZ", "*.usdz"};
    }
    return {"File", nullptr};
}

QString displayNameOf(FileType type)
{
    return describe(type).name;
}

QString displayNameOf(const QList<FileType> &types)
{
    QStringList names;
    for (const FileType type : types)
        names.append(displayNameOf(type));
    return names.join(", ");
}

FileRequest choose(FileType type, const QString &title)
{
    // The explicit list selects the other overload; passing the bare type would call this function
    // again without end.
    FileRequest request = choose(QList{type}, title);
    request.folder = type == FileType::folder;
    return request;
}

FileRequest choose(const QList<FileType> &types, const QString &title)
{
    QStringList patterns;
    for (const FileType type : types) {
        // One kind without patterns lifts the filter for all: PDF together with any file must not
        // hide the other files.
        if (!describe(type).patterns)
            return {title}; // any file will do
        patterns.append(describe(type).patterns);
    }
    // PDF and OBJ give "PDF, OBJ (*.pdf *.obj)", one filter that shows both at once.
    return {title, {QString("%1 (%2)").arg(displayNameOf(types), patterns.join(' '))}};
}

} // namespace tindrel
