#include "records/library_files.h"

#include "core/paths.h"

namespace tindrel
{

QString imageLibraryFolder()
{
    return paths::documents() + "/com.tindrel.ops.diffusion.library";
}

QString videoLibraryFolder()
{
    return paths::documents() + "/com.tindrel.ops.diffusion.video-library";
}

} // namespace tindrel
