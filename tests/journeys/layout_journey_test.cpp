#include "journeys/journey.h"
#include "ui/theme/desktop_appearance.h"

#include <QGuiApplication>

using namespace tindrel;

namespace
{

struct LayoutJourney : tests::Journey {
    // The first text that is cut off, or lies outside the window where nothing scrolls it in.
    QString cutText(const QQuickItem *item, bool scrolls = false)
    {
        if (!item->isVisible() || item->opacity() == 0)
            return {};
        const QString text = item->property("text").toString();
        const QRectF area = item->mapRectToScene(QRectF(0, 0, item->width(), item->height()));
        const QRectF whole(0, 0, window->width(), window->height());
        if (!text.isEmpty() && (item->property("truncated").toBool() || !(scrolls || whole.contains(area))))
            return text;
        scrolls = scrolls || item->inherits("QQuickFlickable");
        for (const QQuickItem *child : item->childItems()) {
            if (const QString cut = cutText(child, scrolls); !cut.isEmpty())
                return cut;
        }
        return {};
    }

    // Whether somebody can press it.
    bool isInReach(const QString &name)
    {
        const QQuickItem *item = tests::named(*window, name);
        return item && comesTrue([&] {
                   const QRectF area = item->mapRectToScene(QRectF(0, 0, item->width(), item->height()));
                   return QRectF(0, 0, window->width(), window->height()).contains(area);
               });
    }

    // The first control that lies beneath the card of a job.
    QString coveredControl()
    {
        QList<QRectF> cards;
        QList<std::pair<QRectF, QString>> controls;
        const std::function<void(const QQuickItem *)> collect = [&](const QQuickItem *item) {
            if (!item->isVisible() || item->opacity() == 0)
                return;
            const QRectF area = item->mapRectToScene(QRectF(0, 0, item->width(), item->height()));
            if (item->inherits("QQuickControl") || item->inherits("QQuickTextEdit"))
                controls.emplace_back(area, item->metaObject()->className());
            if (QString(item->metaObject()->className()).startsWith("StatusCard_"))
                cards.append(area);
            else
                std::ranges::for_each(item->childItems(), collect);
        };
        collect(window->contentItem());
        EXPECT_EQ(cards.size(), 2);
        for (const auto &[area, name] : controls) {
            if (std::ranges::any_of(cards, [&](const QRectF &card) { return card.intersects(area); }))
                return name;
        }
        return {};
    }

    void see(const QString &place)
    {
        QTest::qWait(
            qEnvironmentVariableIsSet("TINDREL_SCREENSHOTS") ? 1500 : 400); // whatever moves has come to rest
        const QString name = QString("%1-%2x%3").arg(place).arg(window->width()).arg(window->height());
        QString cut;
        EXPECT_TRUE(comesTrue([&] { return (cut = cutText(window->contentItem())).isEmpty(); }))
            << name.toStdString() << ": " << cut.toStdString();
        tests::picture(*window, name);
    }
};

} // namespace

TEST_F(LayoutJourney, FitsSmallAndLargeWindowsInLightAndDark)
{
    const QPalette light = QGuiApplication::palette();
    const QPalette dark(QColor("#2c2c33"), QColor("#17171b"));
    start();
    ASSERT_TRUE(reaches("auth/checkEmail"));
    const std::pair<QString, std::function<void()>> places[] = {
        {"email", [] {}},
        {"registration",
         [this] {
             app->router.open("auth/registration");
             fill("email", "grace@tindrel.example");
         }},
        {"home",
         [this] {
             app->router.open("splash"); // forgets what was typed
             app->router.open("auth/checkEmail");
             signIn();
         }},
        {"film",
         [this] {
             ASSERT_TRUE(card());
             tests::click(*card());
             ASSERT_TRUE(shows("Position"));
         }},
        {"generate",
         [this] {
             app->presenter.closeAll();
             app->router.open("generate/image");
             type("A boat");
         }},
        {"prompt-editor", [this] { click("Negative prompt and styles"); }},
        {"generator-settings", [this] { click("Generator Settings"); }},
        {"keyframes",
         [this] {
             app->presenter.closeAll();
             app->router.open("generate/video/advanced");
         }},
        {"sketch",
         [this] {
             app->router.open("generate/image");
             click("Sketch");
         }},
        {"image-to-text", [this] { app->presenter.studio.open("clipInterrogator"); }},
        {"fractal", [this] { app->presenter.studio.open("droste"); }},
        {"visualize",
         [this] {
             app->presenter.closeAll();
             app->router.open("visualize/welcome");
         }},
        {"map", [this] { app->router.open("adventure/park"); }},
        {"company",
         [this] {
             app->router.open("asset/ZOVRA");
             ASSERT_TRUE(reads("ZOVRA"));
         }},
        {"edit-profile", [this] { app->router.open("editProfile"); }},
        {"own-profile", [this] { app->router.open("personal/aiArt"); }},
        {"full-width-bars", [] { fullWidthBars.set(true); }},
        {"profile",
         [this] {
             fullWidthBars.reset();
             const QString other = service.service.state().idWhere("accounts", "username", "mirel");
             app->router.open("user/" + other + "/aiArt");
         }},
        {"settings", [this] { app->presenter.studio.open("settings"); }},
        {"question", [this] { click("Delete Account"); }},
        {"assistant",
         [this] {
             app->presenter.closeAll();
             app->router.open("chat/assistant");
             fill("Tindrel Assistant", "A prompt for a picture of the sea?");
             press(Qt::Key_Return);
         }},
        {"assistant-settings", [this] { app->presenter.studio.open("assistantSettings"); }},
        {"own-program",
         [this] {
             app->presenter.closeAll();
             app->router.open("chat/ownProgram");
         }},
        {"on-device",
         [this] {
             app->router.open("chat/onDevice");
             click("generate");
         }},
        {"palette",
         [this] {
             app->presenter.closeAll();
             app->presenter.setPaletteOpen(true);
             ASSERT_TRUE(shows("search"));
             type("e");
         }},
        {"terms",
         [this] {
             app->presenter.closeAll();
             app->presenter.requireSheet("terms");
             ASSERT_TRUE(shows("Accept Terms and Conditions"));
         }},
    };
    for (const auto &[place, open] : places) {
        open();
        for (const QSize size : {QSize(900, 600), QSize(1920, 1080)}) {
            window->resize(size);
            QGuiApplication::setPalette(light);
            see(place + "-light");
            QGuiApplication::setPalette(dark);
            see(place + "-dark");
        }
    }
    QGuiApplication::setPalette(light);
}

TEST_F(LayoutJourney, LongNamesOnASmallScreenLeaveTheControlsInReach)
{
    QJsonObject accounts = service->state().collection("accounts");
    for (QJsonValueRef account : accounts) {
        QJsonObject person = account.toObject();
        person["name"] = person["username"].toString().repeated(20);
        person["username"] = person["username"].toString().repeated(20);
        account = person;
    }
    service->state().putAll("accounts", accounts);
    start();
    window->setMinimumSize({});
    window->resize(900, 508); // what a screen of 960 x 540 points leaves
    signIn();
    EXPECT_TRUE(isInReach("Explore"));
    EXPECT_TRUE(isInReach("Profile"));
    look("long-names-feed");

    const QString other = service->state().idWhere("accounts", "username", QString("mirel").repeated(20));
    app->router.open("user/" + other + "/aiArt");
    EXPECT_TRUE(isInReach("Actions"));
    look("long-names-person");
    app->router.open("personal/aiArt");
    look("long-names-own");

    app->router.open("generate/image");
    EXPECT_TRUE(isInReach("Generate"));
    EXPECT_TRUE(isInReach("Sketch"));
    look("small-image");
    app->router.open("generate/video/advanced");
    EXPECT_TRUE(isInReach("Render"));
    look("small-video");
    app->presenter.studio.open("aiSettings");
    look("small-settings");
}

TEST_F(LayoutJourney, RunningJobsCoverNoControl)
{
    start();
    signIn();
    Job job = app->jobs.start("Generating", true);
    job.progress(0.4, "Step 2 / 5");
    app->jobs.start("Upscaling")
        .fail("The model needs 11 GB of memory, and 3 GB are free. Close other programs, or choose a smaller "
              "model.");
    window->setMinimumSize({});
    for (const QSize size : {QSize(900, 508), QSize(1280, 800)}) {
        window->resize(size);
        for (const QString page : {"generate/image", "generate/video/advanced", "chat/assistant",
                                   "chat/ownProgram", "editProfile"}) {
            app->router.open(page);
            const QString name = QString("jobs-%1-%2").arg(QString(page).replace('/', '-')).arg(size.width());
            QString covered;
            EXPECT_TRUE(comesTrue([&] { return (covered = coveredControl()).isEmpty(); }))
                << name.toStdString() << ": " << covered.toStdString();
            look(name);
        }
    }
}
