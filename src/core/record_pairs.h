#pragma once

// Maps whose keys have no order: lists of pairs, written flat as a key, its value, the next key.

#include "core/record.h"

namespace tindrel
{

// The last value of a key counts.
template <typename K, typename V>
struct Codec<QList<std::pair<K, V>>> {
    using Pairs = QList<std::pair<K, V>>;

    static Pairs read(const QJsonValue &json, DateForm dates)
    {
        if (!json.isArray() || json.toArray().size() % 2 != 0)
            detail::failType("a list of keys and values in turn", json);
        const QJsonArray array = json.toArray();
        Pairs pairs;
        for (qsizetype i = 0; i < array.size(); i += 2) {
            K key = detail::at(i, [&] { return Codec<K>::read(array[i], dates); });
            V value = detail::at(i + 1, [&] { return Codec<V>::read(array[i + 1], dates); });
            const auto known = std::ranges::find(pairs, key, &std::pair<K, V>::first);
            if (known == pairs.end())
                pairs.append({std::move(key), std::move(value)});
            else
                known->second = std::move(value);
        }
        return pairs;
    }
    static QJsonValue write(const Pairs &pairs, DateForm dates)
    {
        QJsonArray array;
        for (const auto &[key, value] : pairs) {
            array.append(Codec<K>::write(key, dates));
            array.append(Codec<V>::write(value, dates));
        }
        return array;
    }
};

} // namespace tindrel
