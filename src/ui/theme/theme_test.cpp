/*
 * Checks that the symbols named in the sources have icons, that texts stand out from the grounds
 * they lie on, and that the palette follows the desktop. For the last, a Portal plays the desktop
 * on one D-Bus connection, while DesktopAppearance asks and listens on another. The palette
 * belongs to the whole process, so the tests that set one themselves put the former one back at
 * their end.
 */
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

// Wherever a name is given to a symbol, also one of two: symbol: isPlaying ? "pause" : "play"
TEST(Symbol, HasAnIconForEachNameInTheSources)
{
    // The two strings join into one pattern, with showToast as its last alternative. The group
    // captures what follows, up to a semicolon, comma, closing brace or line end. It goes on to
    // the next line if that begins with a question mark, a colon or a quote, which is written \x22
    // here.
    static const QRegularExpression place(
        R"((?:[sS]ymbol(?:: | = )|Symbol \{[^}]*\sname: |iconImage(?:: | = )|\.(?:icon|image) = |)"
        R"(showToast\(.*, )((?:[^;,}\n]|\n *[?:\x22])*))"); // to the end of the expression
    // One that is compared names no symbol.
    static const QRegularExpression text(R"((== )?\x22([^\x22]*)\x22)");
    std::map<QString, int> found; // by the ending of the files
    QDirIterator files(TINDREL_SOURCES, {"*.qml", "*.cpp"}, QDir::Files, QDirIterator::Subdirectories);
    while (files.hasNext()) {
        QFile file(files.next());
        if (file.fileName().endsWith("_test.cpp"))
            continue;
        ASSERT_TRUE(file.open(QIODevice::ReadOnly));
        for (const auto &use : place.globalMatch(file.readAll())) {
            for (const auto &name : text.globalMatch(use.captured(1))) {
                // In symbol: state == "on" ? "pause" : "play" the text "on" has captured the ==
                // before it and is passed over, which leaves pause and play. An empty name means
                // no symbol and needs no icon.
                if (name.hasCaptured(1) || name.captured(2).isEmpty())
                    continue;
                // Looked up in the program's resources, so an icon that lies in the source folder
                // but was not built in counts as missing.
                const QString icon =
                    ":/qt-project.org/imports/Tindrel/Ui/symbols/" + name.captured(2) + ".svg";
                EXPECT_TRUE(QFile::exists(icon)) << "No icon for " << name.captured(2).toStdString() << " in "
                                                 << file.fileName().toStdString();
                ++found[QFileInfo(file).suffix()];
            }
        }
    }
    // Without these two the test would also pass if the pattern or the folder no longer led to any
    // name.
    EXPECT_GT(found["qml"], 0);
    EXPECT_GT(found["cpp"], 0);
}

TEST(Symbol, ShowsNothingOnceItHasNoName)
{
    tests::QmlView view("Symbol { name: \"circle.circle.fill\"; size: 40; color: \"red\" }");
    // Red has a saturation of 255, white and grey have 0. So the value tells whether the symbol is
    // drawn at this point, close to its left edge and halfway down.
    const auto strength = [&] { return view.grabWindow().pixelColor(5, 20).hsvSaturation(); };
    ASSERT_GT(strength(), 200);
    view.rootObject()->setProperty("name", "");
    EXPECT_EQ(strength(), 0);
}

// Relative luminance as WCAG defines it, from 0 for black to 1 for white. Each channel is made
// linear first, since sRGB values do not grow evenly with the light they stand for.
static double luminance(QColor color)
{
    const auto linear = [](double value) {
        return value <= 0.03928 ? value / 12.92 : std::pow((value + 0.055) / 1.055, 2.4);
    };
    return 0.2126 * linear(color.redF()) + 0.7152 * linear(color.greenF()) + 0.0722 * linear(color.blueF());
}

// From 1 for equal colours to 21 for black and white, which is 1.05 / 0.05. The order of the two
// does not matter.
static double contrast(QColor one, QColor other)
{
    // The braces matter: with a list minmax returns values, while with two arguments it would
    // return references to temporaries that are gone by the next line.
    const auto [darker, lighter] = std::minmax({luminance(one), luminance(other)});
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
        // Set before the view is made, so that Theme starts with this window colour.
        QGuiApplication::setPalette(QPalette(window, window));
        tests::QmlView view("Item { readonly property var theme: Theme }");
        const QObject &theme = *view.value("theme").value<QObject *>();
        const auto color = [&](const char *name) { return theme.property(name).value<QColor>(); };
        const QColor grounds[] = {color("background"), color("surface"), over(Qt::white, color("material")),
                                  over(Qt::black, color("material"))};
        // 4.5 is the contrast that WCAG asks of ordinary text at level AA. Each text is tried on
        // each ground, so a new ground in the list is checked with all four.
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
    // Dark, in the numbering of DesktopAppearance::Scheme.
    uint scheme = 1;

public slots:
    // D-Bus finds the method by its name, so it keeps the capital letter with which
    // DesktopAppearance calls it. It gives the scheme whatever it is asked for.
    QDBusVariant Read(const QString &, const QString &) { return QDBusVariant(scheme); }
};

TEST(Theme, FollowsTheDesktopWhileRunning)
{
    tests::usePrivateBus();
    // Two names give two connections, so that calls and signals travel over the bus as they do
    // between two programs.
    auto bus = QDBusConnection::connectToBus(QDBusConnection::SessionBus, "desktop");
    Portal portal;
    bus.registerObject("/org/freedesktop/portal/desktop", &portal, QDBusConnection::ExportAllContents);
    ASSERT_TRUE(bus.registerService("org.freedesktop.portal.Desktop"));

    tests::QmlView view("Item { property bool dark: Theme.dark }");
    EXPECT_FALSE(view.value("dark").toBool());
    // The constructor only sends its question. The answer is handled while qWaitFor runs the event
    // loop, and turns the theme dark before any signal was sent.
    const DesktopAppearance appearance(
        QDBusConnection::connectToBus(QDBusConnection::SessionBus, "application"));
    EXPECT_TRUE(QTest::qWaitFor([&] { return view.value("dark").toBool(); }));
    // Sends a change as a desktop would and waits for the theme to follow. settingChanged ignores
    // a signal that has not exactly these three arguments, in this order.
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
    // Has to come before DesktopAppearance is made, which remembers the palette it finds. With a
    // dark original, going back to it would not be enough to turn light.
    QGuiApplication::setPalette(QPalette(QColor("#333333"), QColor("#111111")));
    auto bus = QDBusConnection::connectToBus(QDBusConnection::SessionBus, "desktop");
    Portal portal;
    bus.registerObject("/org/freedesktop/portal/desktop", &portal, QDBusConnection::ExportAllContents);
    ASSERT_TRUE(bus.registerService("org.freedesktop.portal.Desktop"));
    {
        // The portal answers 1 for dark, while the signal says 0. Light wins in either order: a
        // signal that comes second replaces the answer, and one that comes first makes the answer
        // too late to count. The braces end the object before the palette is put back, so that it
        // cannot change it again.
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
