#include "ui/stored_value.h"

#include "core/setting.h"

#include <QJSValue>

namespace tindrel
{
namespace
{

QVariant fieldOf(const QVariant &record, const QStringList &way)
{
    if (way.isEmpty())
        return record;
    const QVariant field = record.typeId() == QMetaType::QVariantList
                               ? record.toList().value(way.first().toInt())
                               : record.toMap().value(way.first());
    return fieldOf(field, way.mid(1));
}

QVariant withField(const QVariant &record, const QStringList &way, const QVariant &value)
{
    if (way.isEmpty())
        return value;
    const QVariant field = withField(fieldOf(record, way.mid(0, 1)), way.mid(1), value);
    if (record.typeId() == QMetaType::QVariantList) {
        QVariantList list = record.toList();
        const int place = way.first().toInt();
        if (place >= 0 && place < list.size())
            list[place] = field;
        return list;
    }
    QVariantMap map = record.toMap();
    map.insert(way.first(), field);
    return map;
}

} // namespace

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

void StoredValue::setField(const QString &field)
{
    if (field == this->field())
        return;
    m_field = field.split('.', Qt::SkipEmptyParts);
    emit keyChanged();
    emit valueChanged();
}

QVariant StoredValue::whole() const
{
    const SettingInfo *setting = findSetting(m_key);
    const QJsonValue stored = SettingsStore::standard().value(m_key);
    const bool readable = setting && !stored.isUndefined() && setting->accepts(stored);
    return readable ? stored.toVariant() : setting ? setting->defaultValue.toVariant() : QVariant();
}

QVariant StoredValue::value() const
{
    return fieldOf(whole(), m_field);
}

void StoredValue::setValue(const QVariant &value)
{
    const SettingInfo *setting = findSetting(m_key);
    const QVariant plain = value.canConvert<QJSValue>() ? value.value<QJSValue>().toVariant() : value;
    const QJsonValue json = QJsonValue::fromVariant(withField(whole(), m_field, plain));
    if (setting && setting->accepts(json))
        writeSetting(m_key, json, SettingsStore::standard());
    else
        qCWarning(lcSettings).noquote() << "The setting" << m_key << "cannot hold" << plain;
}

QVariant StoredValue::defaultValue() const
{
    const SettingInfo *setting = findSetting(m_key);
    return setting ? fieldOf(setting->defaultValue.toVariant(), m_field) : QVariant();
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
    if (m_field.isEmpty())
        writeSetting(m_key, QJsonValue(QJsonValue::Undefined), SettingsStore::standard());
    else
        setValue(defaultValue());
}

} // namespace tindrel
