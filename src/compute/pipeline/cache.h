#pragma once

#include <algorithm>
#include <cstddef>
#include <list>
#include <optional>
#include <utility>

namespace tindrel::compute
{

// Remembers the few entries that were used last.
template <typename Key, typename Value>
class Cache
{
public:
    explicit Cache(size_t maxItems) : m_maxItems(maxItems) {}

    // Counts as a use. The pointer holds until the next set().
    const Value *get(const Key &key)
    {
        const auto found = find(key);
        if (found == m_entries.end())
            return nullptr;
        m_entries.splice(m_entries.begin(), m_entries, found);
        return &found->second;
    }

    const Value &set(Key key, Value value)
    {
        if (const auto found = find(key); found != m_entries.end())
            m_entries.erase(found);
        m_entries.emplace_front(std::move(key), std::move(value));
        if (m_entries.size() > m_maxItems)
            m_entries.pop_back();
        return m_entries.front().second;
    }

    void removeAll() { m_entries.clear(); }

private:
    auto find(const Key &key)
    {
        return std::ranges::find_if(m_entries, [&](const auto &entry) { return entry.first == key; });
    }

    size_t m_maxItems;
    std::list<std::pair<Key, Value>> m_entries; // the last used first
};

} // namespace tindrel::compute
