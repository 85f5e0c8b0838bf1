#pragma once

#include <QHash>
#include <QObject>
#include <QUrl>

namespace tindrel
{

// Which view shows which place: the path of a route ("explore/image", or "explore" for all its modes), a page
// of the studio panel ("studio/settings") or a form ("sheet/report"). The table stands in
// src/app/page_table.cpp.
class Pages : public QObject
{
    Q_OBJECT

public:
    using QObject::QObject;

    // The QML file `view` of `module`, as in add("chat", "Tindrel.Chat", "ChatPage").
    void add(const QString &place, const QString &module, const QString &view);
    void add(const QString &place, const QUrl &view) { m_views.insert(place, view); }

    // The closest view to a place: "explore/image", else "explore"; empty when there is none.
    Q_INVOKABLE QUrl view(const QString &place) const;

private:
    QHash<QString, QUrl> m_views;
};

} // namespace tindrel
