#pragma once

#include "net/transfer.h"

#include <optional>

namespace tindrel
{

// A model on the public hub (Endpoints::modelHub), and those of its files that are read. Repositories hold
// the same weights in several forms.
struct HubRepository {
    QString id;        // "owner/name"
    QStringList files; // "unet/config.json"; "*.json" stands for all of their folder
};

// The folder of a repository whose files are all there and were checked.
std::optional<QString> findSnapshot(const HubRepository &repository);

// The same, fetched first where it is missing, with one progress for all files. What an interrupted download
// left is used by the next one. Of several callers at once, one fetches and the others wait for it. `check`
// may refuse the files by throwing, before the folder takes its place.
//
// Throws an Error or Cancelled, and blocks: not for the main thread.
QString installSnapshot(
    const HubRepository &repository, const TransferControl &control = {},
    const std::function<void(const QString &folder)> &check = [](const QString &) {});

} // namespace tindrel
