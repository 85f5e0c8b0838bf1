#include "services/file_type.h"

namespace tindrel
{

struct Description {
    const char *name;
    const char *patterns; // none for any file
};

static Description describe(FileType type)
{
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
        return {"Image", "*.jpg *.jpeg *.png *.heic *.heif *.webp *.gif *.bmp *.tif *.tiff *.hdr"};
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

FileRequest choose(FileType type, const QString &title)
{
    const auto [name, patterns] = describe(type);
    const QStringList filters =
        patterns ? QStringList{QString("%1 (%2)").arg(name, patterns)} : QStringList();
    return {title, filters, type == FileType::folder};
}

} // namespace tindrel
