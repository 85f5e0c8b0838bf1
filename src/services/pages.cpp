#include "services/pages.h"

namespace tindrel
{

void Pages::add(const QString &place, const QString &module, const QString &view)
{
    const QString folder = QString(module).replace('.', '/');
    add(place, QUrl(QString("qrc:/qt-project.org/imports/%1/%2.qml").arg(folder, view)));
}

QUrl Pages::view(const QString &place) const
{
    for (QString name = place; !name.isEmpty(); name.truncate(name.lastIndexOf('/'))) {
        const auto found = m_views.constFind(name);
        if (found != m_views.constEnd())
            return *found;
    }
    return {};
}

} // namespace tindrel
