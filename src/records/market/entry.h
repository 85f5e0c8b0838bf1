#pragma once

#include "core/if_readable.h"

namespace tindrel
{

// How the provider files what it publishes.
struct IEXEntry {
    IfReadable<QString> id;
    IfReadable<QString> key;
    IfReadable<QString> subkey;
    IfReadable<QDateTime> date;
    IfReadable<QDateTime> updated;
    bool operator==(const IEXEntry &) const = default;
};
BOOST_DESCRIBE_STRUCT(IEXEntry, (), (id, key, subkey, date, updated))

} // namespace tindrel
