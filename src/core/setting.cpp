#include "core/setting.h"

namespace tindrel
{

static QHash<QString, SettingInfo> &registry()
{
    static QHash<QString, SettingInfo> settings;
    return settings;
}

void registerSetting(const QString &key, SettingInfo info)
{
    const SettingInfo *existing = findSetting(key);
    if (existing && existing->type != info.type)
        qFatal("Type %s must remain consistent for key %s. Existing: %s", qPrintable(info.type),
               qPrintable(key), qPrintable(existing->type));
    registry().insert(key, std::move(info));
}

const SettingInfo *findSetting(const QString &key)
{
    const auto found = registry().constFind(key);
    return found == registry().constEnd() ? nullptr : &*found;
}

void writeSetting(const QString &key, const QJsonValue &json, SettingsStore &store)
{
    const SettingInfo *setting = findSetting(key);
    const QJsonValue stored = store.value(key);
    if (setting && !stored.isUndefined() && !setting->accepts(stored))
        store.keepAside(key);
    store.setValue(key, json);
}

} // namespace tindrel
