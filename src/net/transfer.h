#pragma once

// Files on their way. Both calls block, so they run on a thread of their own, which services/downloads.h and
// services/uploads.h see to. They return when the whole file has arrived, and throw an Error otherwise.

#include "core/error.h"

#include <QIODevice>
#include <QUrl>
#include <chrono>
#include <functional>
#include <stop_token>

namespace tindrel
{

struct TransferProgress {
    qint64 done = 0;
    qint64 total = 0; // never less than what is done; a guess where nobody knows it

    double fraction() const { return total > 0 ? double(done) / double(total) : 0; }
    QString text() const; // "1.5 MB / 3 MB"
};

// How a transfer is watched and stopped.
struct TransferControl {
    std::function<void(const TransferProgress &)> progress = [](const auto &) {}; // on the transfer's thread
    std::stop_token stop = {};
    std::chrono::milliseconds patience = std::chrono::seconds(60); // for a line on which nothing moves
    qint64 mostBytes = 4'000'000'000; // of a file: an endless one would fill the disk

    void requireAllowed(qint64 bytes) const; // throws a TooLarge when that is more
};

class TooLarge : public Error
{
public:
    using Error::Error;
};

// The line is to blame: another try may succeed.
class Interrupted : public Error
{
public:
    using Error::Error;
};

// Fetches a file whole or not at all: until then it grows in "<target>.part". A later call for the same
// target goes on there if the file hasn't changed meanwhile; one that comes while another window fetches the
// file waits and takes what that brought. Throws a DiskFull before it begins when there is no room. Of a file
// that is too large nothing stays.
void downloadFile(const QUrl &address, const QString &target, const TransferControl &control = {});

// Sends the bytes to an address that was signed for them, which is a secret: it is never logged. The store
// lets everybody read them, or whom else `access` names.
void uploadToSignedAddress(const QUrl &address, QIODevice &bytes, const QByteArray &contentType,
                           const TransferControl &control = {}, const QByteArray &access = "public-read");

} // namespace tindrel
