#pragma once

#include "app/file_panel.h"
#include "cards/cards.h"
#include "features/browser/web_engine.h"
#include "features/studio/studio.h"
#include "services/chat_key.h"
#include "services/command_palette.h"
#include "services/diffusion/diffusion_engine.h"
#include "services/downloads.h"
#include "services/feeds.h"
#include "services/game_engine.h"
#include "services/heavy_models.h"
#include "services/inbox.h"
#include "services/local_content.h"
#include "services/network.h"
#include "services/pages.h"
#include "services/presenter.h"
#include "services/search.h"
#include "services/uploads.h"
#include "services/web_pages.h"
#include "ui/keys/keys.h"
#include "ui/theme/desktop_appearance.h"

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
    ChatKey chatKey{network};
    Router router;
    Presenter presenter;
    JobBoard jobs;
    Downloads downloads{jobs};
    Uploads uploads{network.client, jobs};
    Feeds feeds{network.client, network.session, router};
    WebPages webPages{presenter};
    Search search{network.client, router, webPages};
    LocalContent content{jobs, presenter};
    Inbox inbox{network, presenter};
    HeavyModels heavyModels;
    DiffusionEngine diffusion{jobs, heavyModels};
    GameEngine game{network, presenter};
    Studio studio{diffusion, presenter, router};
    Cards cards{network, uploads, downloads, feeds, diffusion, presenter, router, &studio};
    WebEngine browser{Endpoints::current()};
    Pages pages;
    CommandPalette palette;
    DesktopAppearance appearance;

protected:
    bool eventFilter(QObject *window, QEvent *event) override;

private:
    void followSession();
    void showRequiredSheet();
    Route home() const;
    bool answersEscape(QQuickWindow &window); // also from inside a web page
    QCoro::Task<> askToClose(QQuickWindow &window);
    QString losses() const; // if the application ended now
    void followLosses();
    void showAsLeft(QQuickWindow &window); // by the user, in its size and maximized or not

    Keys m_keys;
    Debounce m_resized{std::chrono::milliseconds(400)};
    QStringList m_unsavedPages; // when the window was last to close
    // KDE's logout waits ten seconds for the window.
    Debounce m_nothingLost{std::chrono::seconds(3)};
    QQmlApplicationEngine m_engine; // goes first: what it shows uses the objects above
    std::optional<FilePanel> m_filePanel;
};

} // namespace tindrel
