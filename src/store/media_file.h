#pragma once

#include "net/transfer.h"

namespace tindrel
{

enum class MediaKind { document, picture, film };

// A picture, film or document on the web as a file of this machine. It is fetched once for all who look at
// it, stays in the file cache for the next time, and is what it should be: a login page that a public network
// sends instead is refused and forgotten. A playlist becomes the film that it names.
//
// Blocks; throws an Error or Cancelled. The file may go when it wasn't looked at for long.
QString fetchMedia(const QUrl &address, MediaKind kind, const TransferControl &control = {});
QString pathOfMedia(const QUrl &address, MediaKind kind); // there or not

} // namespace tindrel
