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

#include <boost/core/type_name.hpp>

namespace tindrel
{

// What a declaration tells those who know the key only.
struct SettingInfo {
    QString type;
    QJsonValue defaultValue;
    std::optional<double> lowest;
    std::optional<double> highest;
    bool (*accepts)(const QJsonValue &) = nullptr;
};

void registerSetting(const QString &key, SettingInfo info); // ends the program when the key has another type
const SettingInfo *findSetting(const QString &key);

// Writes a value of a declared setting; undefined removes it. A stored value that nobody can read is kept
// aside.
void writeSetting(const QString &key, const QJsonValue &json, SettingsStore &store);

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
            .type = typeName(),
            .defaultValue = encode(m_default, form),
            .accepts = [](const QJsonValue &json) { return read(json).has_value(); },
        };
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

    // A value without a stored form, such as an infinite number, is logged; what was stored then stays.
    void set(const T &value, SettingsStore &store = SettingsStore::standard()) const
    {
        try {
            writeSetting(m_key, encode(value, form), store);
        } catch (const CodingError &error) {
            qCCritical(lcSettings).noquote()
                << QString("The setting \"%1\" cannot be stored:").arg(m_key) << error.message();
        }
    }

    void reset(SettingsStore &store = SettingsStore::standard()) const
    {
        writeSetting(m_key, QJsonValue(QJsonValue::Undefined), store);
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

    static QString typeName() { return QString::fromStdString(boost::core::type_name<T>()); }

    static std::optional<T> read(const QJsonValue &json, const QString &loggedKey = {})
    {
        try {
            return decode<T>(json, form);
        } catch (const CodingError &error) {
            if (!loggedKey.isEmpty())
                qCCritical(lcSettings).noquote()
                    << QString("Value stored at key %1 was not of type %2:").arg(loggedKey, typeName())
                    << error.message();
            return std::nullopt;
        }
    }

    QString m_key;
    T m_default;
    std::optional<Range> m_range;
};

} // namespace tindrel
