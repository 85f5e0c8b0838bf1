#pragma once

#include "services/loading.h"
#include "services/qml_record.h"

#include <functional>

namespace tindrel
{

// One record of the service, fetched when a view asks for it with load():
//
//   Label { text: Feeds.userLoader.record?.micro.username ?? "" }
template <typename T>
class ValueLoader : public Loading
{
public:
    using Fetch = std::function<QCoro::Task<T>()>;

    explicit ValueLoader(Fetch fetch = {}, QObject *parent = nullptr)
        : Loading(parent)
        , m_fetch(std::move(fetch))
    {
        connect(this, &Loading::wanted, this, &ValueLoader::refresh);
    }

    const std::optional<T> &value() const { return m_value; }
    QVariant record() const override { return forQml(m_value); }

    // Another record from now on; the old one is forgotten. Without `fetch` there is none.
    void setFetch(Fetch fetch)
    {
        m_fetch = std::move(fetch);
        m_value.reset();
        reset();
    }

    void refresh()
    {
        if (m_fetch)
            run(m_fetch(), [this](T value) { m_value = std::move(value); });
    }

private:
    Fetch m_fetch;
    std::optional<T> m_value;
};

} // namespace tindrel
