#pragma once

#include "services/command_palette.h"
#include "services/downloads.h"
#include "services/feeds.h"
#include "services/job_board.h"
#include "services/local_content.h"
#include "services/network.h"
#include "services/pages.h"
#include "services/presenter.h"
#include "services/router.h"
#include "services/uploads.h"

#include <QQmlApplicationEngine>

class QQuickWindow;

namespace tindrel
{

// The long-lived objects, created once and handed to QML, and the one window.
class Application : public QObject
{
    Q_OBJECT

public:
    Application();

    QQuickWindow *open(); // nullptr when the window cannot be loaded

    Network network;
    Router router;
    Presenter presenter;
    JobBoard jobs;
    Downloads downloads;
    Uploads uploads;
    Feeds feeds;
    LocalContent content;
    Pages pages;
    CommandPalette palette;

private:
    void followSession();
    void showRequiredSheet();
    Route home() const;

    QQmlApplicationEngine m_engine; // goes first: what it shows uses the objects above
};

} // namespace tindrel
