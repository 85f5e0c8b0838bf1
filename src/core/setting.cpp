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
    registry().insert(key, std::move(info));
}

const SettingInfo *findSetting(const QString &key)
{
    const auto found = registry().constFind(key);
    return found == registry().constEnd() ? nullptr : &*found;
}

} // namespace tindrel
