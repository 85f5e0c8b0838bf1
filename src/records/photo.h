/*
 * Describes photos and collections of them, each in a form as the service returns it and a smaller
 * one for creating it. The returned forms add an id, a creator and dates to what the creator
 * supplies. A photo can also turn itself into a record for reporting.
 */
#pragma once

#include "records/user_micro.h"

namespace tindrel::Photo
{

// What the camera wrote down.
struct Meta {
    struct Resolution {
        float width;
        float height;
        bool operator==(const Resolution &) const = default;
    };

    std::optional<QUuid> id;
    std::optional<QString> camera;
    std::optional<QString> lens;
    std::optional<qint64> mm;
    std::optional<float> aperture;
    std::optional<qint64> mp;
    std::optional<Resolution> resolution;
    std::optional<float> ev;
    std::optional<float> shutterSpeed;
    std::optional<qint64> iso;
    std::optional<QDateTime> time;
    bool operator==(const Meta &) const = default;
};
// The nested struct is described out here, since the macro belongs at namespace scope, where its
// descriptors are found by the type.
BOOST_DESCRIBE_STRUCT(Meta::Resolution, (), (width, height))
BOOST_DESCRIBE_STRUCT(Meta, (), (id, camera, lens, mm, aperture, mp, resolution, ev, shutterSpeed, iso, time))

struct Global {
    std::optional<QUuid> id;
    User::Micro creator;
    std::optional<QDateTime> createdDate;
    std::optional<QDateTime> updatedDate;
    QString imageURL;
    QString thumbnailURL;
    std::optional<QString> title;
    std::optional<QString> description;
    Meta meta;
    std::optional<QString> colorHex;
    std::optional<QString> coordinates;
    bool published = false;
    bool operator==(const Global &) const = default;

    // Builds the report from the thumbnail, not the full image. Only an unset title becomes
    // "Photo"; an empty one stays empty. The id is handed on even when it is unset.
    Reportable reportable() const
    {
        return {{"photo"}, {title.value_or("Photo"), thumbnailURL, creator.username, createdDate}, id};
    }
};
BOOST_DESCRIBE_STRUCT(Global, (),
                      (id, creator, createdDate, updatedDate, imageURL, thumbnailURL, title, description,
                       meta, colorHex, coordinates, published))

struct Create {
    // Has the fields of Global without id, creator, createdDate and updatedDate. A field that
    // users may set has to be added to both.
    QString imageURL;
    QString thumbnailURL;
    std::optional<QString> title;
    std::optional<QString> description;
    Meta meta;
    std::optional<QString> colorHex;
    std::optional<QString> coordinates;
    bool published = false;
    bool operator==(const Create &) const = default;
};
BOOST_DESCRIBE_STRUCT(Create, (),
                      (imageURL, thumbnailURL, title, description, meta, colorHex, coordinates, published))

struct Collection {
    struct Create {
        std::optional<QString> title;
        std::optional<QString> description;
        // The qualifier is needed: a bare Create would mean the enclosing Collection::Create here.
        QList<Photo::Create> photos;
        bool published;
        bool operator==(const Create &) const = default;
    };

    std::optional<QUuid> id;
    User::Micro creator;
    std::optional<QDateTime> createdDate;
    std::optional<QDateTime> updatedDate;
    bool published = false;
    std::optional<QString> title;
    std::optional<QString> description;
    TolerantList<Global> photos;
    bool operator==(const Collection &) const = default;
};
BOOST_DESCRIBE_STRUCT(Collection, (),
                      (id, creator, createdDate, updatedDate, published, title, description, photos))
BOOST_DESCRIBE_STRUCT(Collection::Create, (), (title, description, photos, published))

} // namespace tindrel::Photo
