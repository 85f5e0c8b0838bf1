#pragma once

#include "net/transfer.h"

namespace tindrel
{

// What a file from the web holds, by its content: its name and the server's word say nothing.
enum class FilmForm {
    film,     // pictures and sound of its own
    playlist, // names others
    other,
};
FilmForm filmFormOf(const QString &file);

// Copies what a playlist on the web names into one film, as it is. It reaches web addresses only, whatever
// the playlist says. Blocks; throws an Error or Cancelled, and leaves nothing behind then.
void copyPlaylist(const QUrl &playlist, const QString &film, const TransferControl &control = {});

} // namespace tindrel
