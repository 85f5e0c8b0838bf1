#pragma once

// A setting is declared once, where it belongs, and used everywhere:
//
//   inline const Setting<int> framesPerSecond{"diffusion_fps1", 24, {1, 60}};
//   inline const Setting<std::optional<User>> storedUser{"user"};        // absent until set
//
//   framesPerSecond.set(30);
//   framesPerSecond.onChange(this, [this] { … });
//
// Any type that records can hold will do. QML binds to it by key: StoredValue { key: "diffusion_fps1" },
// which also gives the default and the range to a control.

#include "core/log.h"
#include "core/record.h"
#include "core/settings_store.h"

namespace tindrel
{

// What a declaration tells those who know the key only.
struct SettingInfo {
    QJsonValue defaultValue;
    std::optional<double> lowest;
    std::optional<double> highest;
    bool (*accepts)(const QJsonValue &) = nullptr;
};

void registerSetting(const QString &key, SettingInfo info);
const SettingInfo *findSetting(const QString &key);

template <typename T>
class Setting
{
public:
    struct Range {
        T lowest;
        T highest;
    };

    explicit Setting(QString key, T defaultValue = {}, std::optional<Range> range = {})
        : m_key(std::move(key))
        , m_default(std::move(defaultValue))
        , m_range(range)
    {
        SettingInfo info{
            encode(m_default, form), {}, {}, [](const QJsonValue &json) { return read(json).has_value(); }};
        if constexpr (std::is_arithmetic_v<T>) {
            if (range) {
                info.lowest = double(range->lowest);
                info.highest = double(range->highest);
            }
        }
        registerSetting(m_key, info);
    }

    const QString &key() const { return m_key; }
    const T &defaultValue() const { return m_default; }
    const std::optional<Range> &range() const { return m_range; }

    // The stored value; the default where nothing readable is stored.
    T value(const SettingsStore &store = SettingsStore::standard()) const
    {
        const QJsonValue json = store.value(m_key);
        if (json.isUndefined())
            return m_default;
        return read(json, m_key).value_or(m_default);
    }

    // Throws an Error that names the key when the value has no stored form; what was stored then stays.
    void set(const T &value, SettingsStore &store = SettingsStore::standard()) const
    {
        QJsonValue json;
        try {
            json = encode(value, form);
        } catch (const CodingError &error) {
            throw Error(QString("The setting \"%1\" cannot be stored: %2").arg(m_key, error.message()));
        }
        const QJsonValue stored = store.value(m_key);
        if (!stored.isUndefined() && !read(stored))
            store.keepAside(m_key);
        store.setValue(m_key, json);
    }

    void reset(SettingsStore &store = SettingsStore::standard()) const
    {
        store.setValue(m_key, QJsonValue(QJsonValue::Undefined));
    }

    template <typename Handler>
    QMetaObject::Connection onChange(QObject *context, Handler handler,
                                     SettingsStore &store = SettingsStore::standard()) const
    {
        return QObject::connect(&store, &SettingsStore::changed, context,
                                [key = m_key, handler = std::move(handler)](const QString &changed) {
                                    if (changed == key)
                                        handler();
                                });
    }

private:
    static constexpr DateForm form = DateForm::secondsSince2001;

    static std::optional<T> read(const QJsonValue &json, const QString &loggedKey = {})
    {
        try {
            return decode<T>(json, form);
        } catch (const CodingError &error) {
            if (!loggedKey.isEmpty())
                qCWarning(lcSettings).noquote()
                    << "Value stored at key" << loggedKey << "is unreadable:" << error.reason();
            return std::nullopt;
        }
    }

    QString m_key;
    T m_default;
    std::optional<Range> m_range;
};

} // namespace tindrel
