/*
 * Gives the roles their titles and counts a profile's photos and the messages not yet viewed.
 */
#include "records/user.h"

#include <algorithm>

namespace tindrel
{

QString titleOf(UserRole role)
{
    switch (role) {
    case UserRole::og:
        return "OG";
    case UserRole::creator:
        return "Creator";
    case UserRole::verified:
        return "Verified";
    }
    // Reached only by a value that is none of the enumerators; the result is then a null text.
    return {};
}

qint64 User::Global::totalPhotoCount() const
{
    qint64 count = photos.size();
    for (const Photo::Collection &collection : photoCollections)
        count += collection.photos.size();
    return count;
}

qsizetype User::Personal::unviewedMessageCount() const
{
    return messages ? std::ranges::count(*messages, false, &Message::viewed) : 0;
}

} // namespace tindrel
