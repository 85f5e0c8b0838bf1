#include "support/interface.h"
#include "support/secret_service.h"
#include "ui/theme/desktop_appearance.h"

#include <QDBusMessage>
#include <QDBusVariant>
#include <QDirIterator>
#include <QFile>
#include <QRegularExpression>
#include <QTest>
#include <gtest/gtest.h>

namespace tindrel
{

static const QString symbols = ":/qt-project.org/imports/Tindrel/Ui/symbols/%1.svg";

// What reaches the interface as data: notifications, commands and map places carry the name of their symbol.
TEST(Symbol, HasAnIconForEachNameTheProductUses)
{
    const char *names[] = {"amusementPark",
                           "arrow.clockwise",
                           "arrow.clockwise.circle",
                           "arrow.counterclockwise.circle",
                           "arrow.down",
                           "arrow.left",
                           "arrow.left.and.right",
                           "arrow.right",
                           "arrow.right.circle",
                           "arrow.triangle.2.circlepath",
                           "arrow.triangle.2.circlepath.circle",
                           "arrow.up",
                           "arrow.up.and.down",
                           "arrow.up.left.and.arrow.down.right",
                           "arrow.up.left.and.down.right.and.arrow.up.right.and.down.left",
                           "arrow.uturn.backward",
                           "bakery",
                           "bank",
                           "beach",
                           "bell",
                           "bell.circle",
                           "brewery",
                           "bubbles.and.sparkles",
                           "button.programmable.square",
                           "cafe",
                           "camera",
                           "campground",
                           "character.textbox",
                           "checkmark",
                           "checkmark.circle",
                           "chevron.down",
                           "chevron.left",
                           "chevron.right",
                           "chevron.up",
                           "circle",
                           "circle.circle",
                           "circle.circle.fill",
                           "circle.dotted",
                           "circle.lefthalf.filled",
                           "circle.slash",
                           "circle.tophalf.filled",
                           "circles",
                           "clear",
                           "cpu",
                           "cpu.fill",
                           "cross.case.fill",
                           "dial.med",
                           "doc.on.clipboard.fill",
                           "doc.on.doc",
                           "doc.on.doc.fill",
                           "dot.circle.viewfinder",
                           "dreamcatcher",
                           "drop",
                           "ellipsis",
                           "ellipsis.circle",
                           "ellipsis.circle.fill",
                           "evCharger",
                           "exclamationmark",
                           "exclamationmark.triangle",
                           "exclamationmark.triangle.fill",
                           "eye",
                           "eye.slash",
                           "eyedropper",
                           "fitnessCenter",
                           "flag",
                           "flag.fill",
                           "folder",
                           "foodMarket",
                           "gasStation",
                           "gear",
                           "gearshape.arrow.triangle.2.circlepath",
                           "globe",
                           "globe.americas.fill",
                           "hand.fill",
                           "hand.raised",
                           "hand.raised.fill",
                           "heart",
                           "heart.fill",
                           "hotel",
                           "info.circle",
                           "info.circle.fill",
                           "lock",
                           "lock.laptopcomputer",
                           "magnifyingglass",
                           "mappin.and.ellipse",
                           "marina",
                           "menubar.dock.rectangle",
                           "mic",
                           "mic.fill",
                           "minus",
                           "minus.circle",
                           "museum",
                           "nationalPark",
                           "nightlife",
                           "park",
                           "pause",
                           "pause.fill",
                           "pencil",
                           "pencil.and.outline",
                           "pencil.circle",
                           "person",
                           "person.crop.circle",
                           "person.crop.circle.badge.xmark",
                           "person.crop.circle.fill",
                           "photo",
                           "photo.on.rectangle.angled",
                           "play",
                           "play.fill",
                           "plus",
                           "plus.circle",
                           "questionmark",
                           "questionmark.circle",
                           "rectangle.righthalf.inset.fill.arrow.right",
                           "restaurant",
                           "rotate.3d",
                           "slider.horizontal.3",
                           "slider.horizontal.below.square.and.square.filled",
                           "speaker.slash.fill",
                           "speaker.wave.2.fill",
                           "speedometer",
                           "square.and.arrow.up",
                           "squareshape.squareshape.dashed",
                           "star",
                           "star.fill",
                           "stop",
                           "stopwatch",
                           "store",
                           "swirl.circle.righthalf.filled",
                           "text.bubble",
                           "trash",
                           "trash.fill",
                           "trash.slash",
                           "trash.slash",
                           "videoprojector",
                           "visualize",
                           "waveform.path",
                           "wifi",
                           "xmark",
                           "xmark.circle"};
    for (const QString name : names)
        EXPECT_TRUE(QFile::exists(symbols.arg(name))) << "No icon for " << name.toStdString();
}

TEST(Symbol, HasAnIconForEachNameInTheSources)
{
    static const QRegularExpression use(R"((?:symbol|Symbol \{ name): "([^"]+))");
    QDirIterator files(TINDREL_SOURCES, {"*.qml"}, QDir::Files, QDirIterator::Subdirectories);
    int found = 0;
    while (files.hasNext()) {
        QFile file(files.next());
        ASSERT_TRUE(file.open(QIODevice::ReadOnly));
        auto uses = use.globalMatch(file.readAll());
        for (; uses.hasNext(); ++found) {
            const QString name = uses.next().captured(1);
            EXPECT_TRUE(QFile::exists(symbols.arg(name)))
                << "No icon for " << name.toStdString() << " in " << file.fileName().toStdString();
        }
    }
    EXPECT_GT(found, 0);
}

static double luminance(QColor color)
{
    const auto linear = [](double value) {
        return value <= 0.03928 ? value / 12.92 : std::pow((value + 0.055) / 1.055, 2.4);
    };
    return 0.2126 * linear(color.redF()) + 0.7152 * linear(color.greenF()) + 0.0722 * linear(color.blueF());
}

static double contrast(QColor one, QColor other)
{
    const auto [darker, lighter] = std::minmax(luminance(one), luminance(other));
    return (lighter + 0.05) / (darker + 0.05);
}

static QColor over(QColor ground, QColor tint)
{
    const double share = tint.alphaF();
    return QColor::fromRgbF(tint.redF() * share + ground.redF() * (1 - share),
                            tint.greenF() * share + ground.greenF() * (1 - share),
                            tint.blueF() * share + ground.blueF() * (1 - share));
}

// Also on a panel that lies over the brightest or the darkest picture.
TEST(Theme, ItsTextsCanBeReadInLightAndDark)
{
    const QPalette before = QGuiApplication::palette();
    for (const QColor window : {QColor("#f4f4f7"), QColor("#17171b")}) {
        QGuiApplication::setPalette(QPalette(window, window));
        tests::QmlView view("Item { readonly property var theme: Theme }");
        const QObject &theme = *view.value("theme").value<QObject *>();
        const auto color = [&](const char *name) { return theme.property(name).value<QColor>(); };
        const QColor grounds[] = {color("background"), color("surface"), over(Qt::white, color("material")),
                                  over(Qt::black, color("material"))};
        for (const char *text : {"primary", "secondary", "tertiary", "hierarchyLow"})
            for (const QColor &ground : grounds)
                EXPECT_GE(contrast(color(text), ground), 4.5)
                    << text << " on " << ground.name().toStdString();
        EXPECT_GE(contrast(color("accent"), color("surface")), 4.5);
        EXPECT_GE(contrast(color("accentText"), color("accent")), 4.5);
    }
    QGuiApplication::setPalette(before);
}

// A desktop that tells its colour scheme.
class Portal : public QObject
{
    Q_OBJECT
    Q_CLASSINFO("D-Bus Interface", "org.freedesktop.portal.Settings")

public:
    uint scheme = 1;

public slots:
    QDBusVariant Read(const QString &, const QString &) { return QDBusVariant(scheme); }
};

TEST(Theme, FollowsTheDesktopWhileRunning)
{
    tests::usePrivateBus();
    auto bus = QDBusConnection::connectToBus(QDBusConnection::SessionBus, "desktop");
    Portal portal;
    bus.registerObject("/org/freedesktop/portal/desktop", &portal, QDBusConnection::ExportAllContents);
    ASSERT_TRUE(bus.registerService("org.freedesktop.portal.Desktop"));

    tests::QmlView view("Item { property bool dark: Theme.dark }");
    EXPECT_FALSE(view.value("dark").toBool());
    const DesktopAppearance appearance(
        QDBusConnection::connectToBus(QDBusConnection::SessionBus, "application"));
    EXPECT_TRUE(QTest::qWaitFor([&] { return view.value("dark").toBool(); }));
    const auto turnsTo = [&](uint scheme, bool dark) {
        auto change = QDBusMessage::createSignal("/org/freedesktop/portal/desktop",
                                                 "org.freedesktop.portal.Settings", "SettingChanged");
        change << "org.freedesktop.appearance"
               << "color-scheme" << QVariant::fromValue(QDBusVariant(scheme));
        bus.send(change);
        return QTest::qWaitFor([&] { return view.value("dark").toBool() == dark; });
    };
    EXPECT_TRUE(turnsTo(2, false));
    EXPECT_TRUE(turnsTo(1, true));
    EXPECT_TRUE(turnsTo(0, false)); // "no preference", as many desktops call light
}

TEST(Theme, TurnsLightOnADesktopThatStartedDark)
{
    tests::usePrivateBus();
    const QPalette before = QGuiApplication::palette();
    QGuiApplication::setPalette(QPalette(QColor("#333333"), QColor("#111111")));
    auto bus = QDBusConnection::connectToBus(QDBusConnection::SessionBus, "desktop");
    Portal portal;
    bus.registerObject("/org/freedesktop/portal/desktop", &portal, QDBusConnection::ExportAllContents);
    ASSERT_TRUE(bus.registerService("org.freedesktop.portal.Desktop"));
    {
        const DesktopAppearance appearance(
            QDBusConnection::connectToBus(QDBusConnection::SessionBus, "application"));
        auto change = QDBusMessage::createSignal("/org/freedesktop/portal/desktop",
                                                 "org.freedesktop.portal.Settings", "SettingChanged");
        change << "org.freedesktop.appearance"
               << "color-scheme" << QVariant::fromValue(QDBusVariant(0u));
        bus.send(change);
        EXPECT_TRUE(QTest::qWaitFor(
            [] { return QGuiApplication::palette().color(QPalette::Window).lightnessF() > 0.5; }));
    }
    QGuiApplication::setPalette(before);
}

} // namespace tindrel

#include "theme_test.moc"
