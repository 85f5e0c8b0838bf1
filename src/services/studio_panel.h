#pragma once

#include "core/task.h"
#include "services/studio_route.h"

#include <QObject>
#include <QtQml/qqmlregistration.h>

namespace tindrel
{

class Presenter;

// The panel over the page, with settings and the studio's tools: a member of the presenter.
//
//   presenter.studio.open(studio::Droste{});
//   Presenter.studio.open("settings")              // QML, for pages without a payload
class StudioPanel : public QObject
{
    Q_OBJECT
    QML_ANONYMOUS
    Q_PROPERTY(bool isOpen READ isOpen NOTIFY changed)
    Q_PROPERTY(QString page READ page NOTIFY changed)
    Q_PROPERTY(bool confirmsDismiss MEMBER confirmsDismiss)

public:
    explicit StudioPanel(Presenter &presenter);

    void open(const StudioRoute &route);
    Q_INVOKABLE void open(const QString &name);
    Q_INVOKABLE void toggle(const QString &name);
    Q_INVOKABLE void close();
    Q_INVOKABLE void dismiss(); // closes it as a user does, who is asked before anything is lost
    Q_INVOKABLE void
    answerDrawing(const QVariant &drawing = {}); // an image, or none; for the page that draws

    const std::optional<StudioRoute> &route() const { return m_route; }
    bool isOpen() const { return m_route.has_value(); }
    const QString &page() const { return m_page; }

    bool confirmsDismiss = false; // the page would lose something

signals:
    void changed();

private:
    QCoro::Task<> askAndClose();

    Presenter &m_presenter;
    std::optional<StudioRoute> m_route;
    QString m_page; // the last one, for a view that fades away
};

} // namespace tindrel
