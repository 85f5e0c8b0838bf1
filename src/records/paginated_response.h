#pragma once

#include "core/record.h"

namespace tindrel
{

// One page of a list that the service sends in pages.
template <typename T>
struct PaginatedResponse {
    struct Metadata {
        qint64 page = 0;
        qint64 per = 0;
        qint64 total = 0; // items of the whole list
        bool operator==(const Metadata &) const = default;
        BOOST_DESCRIBE_CLASS(Metadata, (), (page, per, total), (), ())
    };

    TolerantList<T> items;
    Metadata metadata;
    bool operator==(const PaginatedResponse &) const = default;
    BOOST_DESCRIBE_CLASS(PaginatedResponse, (), (items, metadata), (), ())
};

} // namespace tindrel
