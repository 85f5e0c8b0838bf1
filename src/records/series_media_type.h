/*
 * Gives the kind, id and creation date of a series entry without the caller having to know which
 * alternative it holds.
 */
#pragma once

#include "core/overloaded.h"
#include "records/series.h"

namespace tindrel
{

enum class SeriesMediaType { video, photo, photoCollection };
BOOST_DESCRIBE_ENUM(SeriesMediaType, video, photo, photoCollection)

// What an entry of a series is, whatever it carries.
struct SeriesMediaFacts {
    SeriesMediaType mediaType;
    std::optional<QUuid> id;
    std::optional<QDateTime> createdDate;
};

inline SeriesMediaFacts factsOf(const SeriesMediaPayload &payload)
{
    // Works for any record with these two members; a date that is not optional, as in a video,
    // simply becomes a filled optional.
    const auto facts = [](SeriesMediaType type, const auto &record) {
        return SeriesMediaFacts{type, record.id, record.createdDate};
    };
    // There is no catch-all, so a new alternative in the payload does not compile until it is
    // handled here.
    return std::visit(
        Overloaded{
            [&](const SeriesVideo &entry) { return facts(SeriesMediaType::video, entry.video); },
            [&](const SeriesPhoto &entry) { return facts(SeriesMediaType::photo, entry.photo); },
            [&](const SeriesPhotoCollection &entry) {
                return facts(SeriesMediaType::photoCollection, entry.photoCollection);
            },
        },
        payload);
}

} // namespace tindrel
