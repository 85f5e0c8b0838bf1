#include "ui/stored_value.h"

#include "core/setting.h"

#include <QJSValue>

namespace tindrel
{

StoredValue::StoredValue(QObject *parent) : QObject(parent)
{
    connect(&SettingsStore::standard(), &SettingsStore::changed, this, [this](const QString &key) {
        if (key == m_key)
            emit valueChanged();
    });
}

void StoredValue::setKey(const QString &key)
{
    if (m_key == key)
        return;
    m_key = key;
    if (!findSetting(key))
        qCWarning(lcSettings).noquote() << "No setting is declared for the key" << key;
    emit keyChanged();
    emit valueChanged();
}

QVariant StoredValue::value() const
{
    const SettingInfo *setting = findSetting(m_key);
    const QJsonValue stored = SettingsStore::standard().value(m_key);
    const bool readable = setting && !stored.isUndefined() && setting->accepts(stored);
    return readable ? stored.toVariant() : defaultValue();
}

void StoredValue::setValue(const QVariant &value)
{
    const SettingInfo *setting = findSetting(m_key);
    const QVariant plain = value.canConvert<QJSValue>() ? value.value<QJSValue>().toVariant() : value;
    const QJsonValue json = QJsonValue::fromVariant(plain);
    if (setting && setting->accepts(json))
        SettingsStore::standard().setValue(m_key, json);
    else
        qCWarning(lcSettings).noquote() << "The setting" << m_key << "cannot hold" << plain;
}

QVariant StoredValue::defaultValue() const
{
    const SettingInfo *setting = findSetting(m_key);
    return setting ? setting->defaultValue.toVariant() : QVariant();
}

double StoredValue::lowest() const
{
    const SettingInfo *setting = findSetting(m_key);
    return setting ? setting->lowest.value_or(0) : 0;
}

double StoredValue::highest() const
{
    const SettingInfo *setting = findSetting(m_key);
    return setting ? setting->highest.value_or(1) : 1;
}

void StoredValue::reset()
{
    SettingsStore::standard().setValue(m_key, QJsonValue(QJsonValue::Undefined));
}

} // namespace tindrel
