#include "app/application.h"

#include "app/commands.h"
#include "app/page_table.h"
#include "app/single_window.h"
#include "core/background.h"
#include "core/paths.h"
#include "core/record_geometry.h"
#include "core/setting.h"

#include <QGuiApplication>
#include <QQuickItem>
#include <QQuickWindow>
#include <QScreen>
#include <filesystem>

namespace tindrel
{

static const Setting<QSizeF> windowSize{"window_size", {1280, 800}}; // while it isn't maximized
static const Setting<bool> windowMaximized{"window_maximized"};

Application::Application()
    : palette([this](const QString &query) { return commands(*this, query); },
              [this](QString text) { return searchResults(*this, text); })
{
    addPages(pages);
    followSession();
    connect(&router, &Router::routeChanged, &presenter, &Presenter::forgetPicture);
    connect(&palette, &CommandPalette::closing, this, [this] { presenter.setPaletteOpen(false); });
    connect(&presenter, &Presenter::paletteOpenChanged, &palette, &CommandPalette::clear);

    connect(&webPages, &WebPages::openTab, this, [this](const QUrl &page) {
        browser.showPage(page, !router.routeAs<routes::Browser>());
        router.open(routes::Browser{});
    });

    // Whoever comes back to the window finds it connected, if there is a way.
    connect(qGuiApp, &QGuiApplication::applicationStateChanged, this, [this](Qt::ApplicationState state) {
        if (state != Qt::ApplicationActive)
            return;
        network.heartbeat.tryNow();
        game.tryNow();
    });

    provide(m_engine, &network);
    provide(m_engine, &network.session);
    provide(m_engine, &network.heartbeat);
    provide(m_engine, &chatKey);
    provide(m_engine, &router);
    provide(m_engine, &presenter);
    provide(m_engine, &jobs);
    provide(m_engine, &uploads);
    provide(m_engine, &heavyModels);
    provide(m_engine, &diffusion);
    provide(m_engine, &feeds);
    provide(m_engine, &content);
    provide(m_engine, &inbox);
    provide(m_engine, &pages);
    provide(m_engine, &webPages);
    provide(m_engine, &palette);
    provide(m_engine, &cards);
    provide(m_engine, &browser);
    studio.provideTo(m_engine);
}

// What Qt keeps of compiled QML files outlasts an update, and then leads to a hang, a crash or an empty page. Earlier
// versions left it in the cache.
static void keepNoCompiledFiles()
{
    qputenv("QML_DISABLE_DISK_CACHE", "1");
    auto removal =
        inBackground([] { std::filesystem::remove_all((paths::cache() + "/qmlcache").toStdString()); });
    launch(std::move(removal), "removal of compiled QML files");
}

// A page moves on the further, the faster a wheel turns, or fingers on X11 move. Qt 6.8 would begin anew with each step,
// so that haste led nowhere: this is what Qt 6.4 does by itself.
static void scrollInHaste()
{
    qputenv("QT_QUICK_FLICKABLE_WHEEL_DECELERATION", "1500");
}

QQuickWindow *Application::open()
{
    keepNoCompiledFiles();
    scrollInHaste();
    m_engine.load(QUrl("qrc:/qt-project.org/imports/Tindrel/App/MainWindow.qml"));
    if (m_engine.rootObjects().isEmpty())
        return nullptr;
    auto *window = qobject_cast<QQuickWindow *>(m_engine.rootObjects().constFirst());
    // The desktop may ask for the password of its keychain. A window that comes later would cover the question.
    connect(
        window, &QQuickWindow::frameSwapped, this,
        [this] { launch(network.session.restore(), "restoring of the session"); }, Qt::SingleShotConnection);
    window->installEventFilter(this);
    showAsLeft(*window);
    connect(&jobs, &JobBoard::countChanged, window, [this] { followLosses(); });
    connect(&jobs, &JobBoard::failed, window, [this] { followLosses(); });
    connect(&cards.creations, &Creations::changed, window, [this] { followLosses(); });
    m_filePanel.emplace(presenter, *window);
    return window;
}

void Application::showAsLeft(QQuickWindow &window)
{
    constexpr QSize frame{2, 32};                                // about: the desktop draws it later
    const QSize room = window.screen()->availableSize() - frame; // the last screen may have been larger
    window.resize(windowSize.value().toSize().boundedTo(room).expandedTo(window.minimumSize()));
    // First, so that the desktop knows where it belongs when it is no longer maximized: GNOME on Debian 13 would put it
    // half out of the screen.
    window.show();
    if (windowMaximized.value())
        window.showMaximized();
    const auto store = [this, &window] {
        m_resized.run([&window] {
            const QWindow::Visibility visibility = window.visibility();
            if (visibility == QWindow::Windowed)
                windowSize.set(window.size());
            if (visibility == QWindow::Windowed || visibility == QWindow::Maximized)
                windowMaximized.set(visibility == QWindow::Maximized);
        });
    };
    connect(&window, &QWindow::widthChanged, this, store);
    connect(&window, &QWindow::heightChanged, this, store);
    connect(&window, &QWindow::visibilityChanged, this, store);
}

// An open menu has the focus, and closes itself.
static bool isInMenu(const QQuickItem *item)
{
    while (item && !item->inherits("QQuickPopupItem"))
        item = item->parentItem();
    return item;
}

// Web pages and some fields know what to do with Escape while they have the focus.
static bool takesEscape(const QQuickItem *item)
{
    while (item && !item->property("takesEscape").toBool())
        item = item->parentItem();
    return item;
}

// A text field of a web page takes every key that edits text, and this one would delete the rest of the line.
static bool opensPalette(const QKeyEvent &key)
{
    return key.keyCombination() == (Qt::ControlModifier | Qt::Key_K);
}

bool Application::eventFilter(QObject *receiver, QEvent *event)
{
    auto &window = static_cast<QQuickWindow &>(*receiver);
    if (event->type() == QEvent::Close && (jobs.busy() || browser.hasPages())) {
        event->ignore();
        launch(askToClose(window), "closing of the window");
        return true;
    }
    // The panels that web pages open for files lie in this window. Qt 6.8 would make another one for each.
    if (event->type() == QEvent::ChildAdded)
        static_cast<QChildEvent *>(event)->child()->setProperty("popupType", 0);
    if (event->type() == QEvent::ShortcutOverride)
        return opensPalette(*static_cast<QKeyEvent *>(event));
    if (event->type() != QEvent::KeyPress)
        return false;
    const auto *press = static_cast<QKeyEvent *>(event);
    return press->key() == Qt::Key_Escape && press->modifiers() == Qt::NoModifier && answersEscape(window);
}

bool Application::answersEscape(QQuickWindow &window)
{
    const QQuickItem *focused = window.activeFocusItem();
    if (isInMenu(focused))
        return false;
    const bool isCovered = jobs.uploading() && !presenter.questionWaits(); // by the panel of uploads
    if (isCovered || presenter.dismissTop())
        return true;
    if (takesEscape(focused))
        return false;
    router.goBack();
    return true;
}

// Menus and the like would lie over a question.
static void closePopups(const QQuickWindow &window)
{
    for (const QQuickItem *layer : window.contentItem()->childItems()) {
        if (!layer->inherits("QQuickOverlay"))
            continue;
        for (const QQuickItem *item : layer->childItems()) {
            if (QObject *popup = item->parent(); item->inherits("QQuickPopupItem"))
                QMetaObject::invokeMethod(popup, popup->inherits("QQuickDialog") ? "reject" : "close");
        }
    }
}

static constexpr char quitQuestion[] = "Quit Tindrel?";

static bool asksToQuit(const Presenter &presenter)
{
    return presenter.questionWaits() && presenter.toast().headline == quitQuestion;
}

QString Application::losses() const
{
    QStringList losses;
    if (jobs.busy())
        losses.append("Still running, and lost if you quit: " + jobs.running().join(", ") + ".");
    if (!m_unsavedPages.isEmpty()) {
        const bool isSignedIn = network.session.state() == Session::SignedIn; // others don't read the titles
        const QString titles = isSignedIn ? ": " + m_unsavedPages.join(", ") : QString();
        losses.append("What you have typed in the browser may be lost" + titles + ".");
    }
    return losses.join("\n\n");
}

// The question tells what would be lost at the moment. Once that is nothing, the window closes as was wanted: after a
// pause, in which somebody may still press "Cancel", or the next work begin. A publication has pauses of its own between
// its jobs, while a large picture is written, or the service is at it: meanwhile the question stays as it is.
void Application::followLosses()
{
    const QString lost = losses();
    if (!asksToQuit(presenter) || (lost.isEmpty() && cards.creations.isWorking()))
        return;
    presenter.retell(lost.isEmpty() ? "Nothing runs any more. Tindrel closes." : lost);
    m_nothingLost.run([this] {
        if (asksToQuit(presenter) && losses().isEmpty() && !cards.creations.isWorking())
            presenter.answerToast(true);
    });
}

// Whoever closes the window is asked before what runs, or was typed in a web page, is lost. The end of the
// desktop's session and signals don't come this way: they wait for no answer.
QCoro::Task<> Application::askToClose(QQuickWindow &window)
{
    const QStringList unsaved = co_await alive(&window, browser.unsavedPages());
    m_unsavedPages = unsaved;
    const QString lost = losses();
    if (!lost.isEmpty()) {
        closePopups(window);
        m_filePanel->closeOwn();
        bringToFront(window);
        const ToastItem question{.headline = quitQuestion, .message = lost, .destructive = true};
        const bool closes = co_await alive(&window, presenter.confirm(question));
        if (!closes)
            co_return;
    }
    window.removeEventFilter(this);
    QMetaObject::invokeMethod(&window, &QWindow::close, Qt::QueuedConnection); // it may be closing just now
}

// Each session begins and ends with a history of its own, and with nothing lying over the page.
void Application::followSession()
{
    Session &session = network.session;
    connect(&session, &Session::began, this, [this] {
        presenter.closeAll();
        router.restart(home());
        showRequiredSheet();
    });
    connect(&session, &Session::ended, this, [this] {
        uploads.cancelAll();
        diffusion.stopAutopilot();
        studio.prompts.forgetTexts();
        presenter.closeAll();
    });
    connect(&session, &Session::stateChanged, this, [this, &session] {
        if (session.state() == Session::SignedOut)
            router.restart(routes::Auth{});
    });
    connect(&session, &Session::userChanged, this, &Application::showRequiredSheet);
    connect(&session, &Session::tokenNotKept, this, [this](const QString &reason) {
        presenter.showNotification(
            {NotificationItem::warning, "You will have to sign in again next time.", reason});
    });
    connect(&network.heartbeat, &Heartbeat::failed, this, [this](const QString &message) {
        presenter.showNotification({NotificationItem::error, message});
    });
}

// One at a time: first a name to be found by, then what has to be accepted.
void Application::showRequiredSheet()
{
    const Session &session = network.session;
    if (session.state() != Session::SignedIn)
        presenter.requireSheet({});
    else if (session.needsUsername())
        presenter.requireSheet("setupUsername");
    else if (session.needsTerms())
        presenter.requireSheet("terms");
    else if (session.needsPrivacy())
        presenter.requireSheet("privacy");
    else
        presenter.requireSheet({});
}

Route Application::home() const
{
    if (network.app == AppName::marlune)
        return routes::Chat{};
    return routes::Explore{ExploreMode::video};
}

} // namespace tindrel
