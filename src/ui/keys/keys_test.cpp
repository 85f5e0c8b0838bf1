#include "ui/keys/keys.h"

#include "support/interface.h"

#include <QGuiApplication>
#include <QInputMethodEvent>
#include <QStyleHints>
#include <QTest>
#include <functional>
#include <gtest/gtest.h>
#include <qpa/qwindowsysteminterface.h>
#include <xkbcommon/xkbcommon-keysyms.h>

namespace tindrel
{

using tests::QmlView;

// As the desktop tells of a key, which waits while the window is busy.
static void queue(QWindow &window, const QKeyEvent &key)
{
    QWindowSystemInterface::handleExtendedKeyEvent(&window, key.type(), key.key(), key.modifiers(), 0,
                                                   key.nativeVirtualKey(), 0, key.text());
}

TEST(LettersInTurn, FollowTheKeysThatWaitInABusyWindow)
{
    const Keys keys;
    QmlView view(R"(Column {
        property alias first: first.text
        property alias second: second.text
        TextField { id: first; focus: true }
        TextField { id: second }
    })");
    const auto write = [](const QString &unfinished, const QString &finished) {
        QInputMethodEvent event(unfinished, {});
        event.setCommitString(finished);
        QCoreApplication::sendEvent(QGuiApplication::focusObject(), &event);
    };
    queue(view, {QEvent::KeyPress, Qt::Key_F, {}, "f"});
    write({}, "ê");
    queue(view, {QEvent::KeyPress, Qt::Key_T, {}, "t"});
    write("に", {});
    queue(view, {QEvent::KeyPress, Qt::Key_E, {}, "e"});
    write({}, "日"); // ends what was begun before that key
    queue(view, {QEvent::KeyPress, Qt::Key_Tab, {}});
    write({}, "é");
    EXPECT_EQ(view.value("first"), "fêt日e");
    EXPECT_EQ(view.value("second"), "é");
}

TEST(HeldKeys, AreOnePressButForWhatMoves)
{
    const Keys keys;
    QmlView view(R"(Button {
        property int presses: 0
        property int steps: 0
        text: "Save"; focus: true
        onClicked: presses++
        Keys.onRightPressed: steps++
    })");
    const auto hold = [&](Qt::Key key) {
        QTest::keyPress(&view, key);
        for (int time = 0; time < 5; ++time) {
            qt_handleKeyEvent(&view, QEvent::KeyRelease, key, {}, {}, true);
            qt_handleKeyEvent(&view, QEvent::KeyPress, key, {}, {}, true);
        }
        QTest::keyRelease(&view, key);
    };
    hold(Qt::Key_Return);
    EXPECT_EQ(view.value("presses"), 1);
    hold(Qt::Key_Space);
    EXPECT_EQ(view.value("presses"), 2);
    hold(Qt::Key_Right);
    EXPECT_EQ(view.value("steps"), 6);
}

TEST(HeldKeys, AreOnePressWhereQtTakesARepetitionForAnother)
{
    const Keys keys;
    QmlView view(R"(Button {
        property int presses: 0
        text: "Save"; focus: true
        onClicked: presses++
    })");
    const auto send = [&](QEvent::Type type, quint64 time) {
        constexpr quint32 scanCode = 65;
        QKeyEvent event(type, Qt::Key_Space, {}, scanCode, 0, 0);
        event.setTimestamp(time);
        QCoreApplication::sendEvent(&view, &event);
    };
    const auto hold = [&](quint64 time) {
        send(QEvent::KeyPress, time);
        for (const quint64 repeated : {time + 500, time + 530}) {
            send(QEvent::KeyRelease, repeated);
            send(QEvent::KeyPress, repeated);
        }
        send(QEvent::KeyRelease, time + 550);
    };
    hold(1000);
    EXPECT_EQ(view.value("presses"), 1);
    hold(2000);
    EXPECT_EQ(view.value("presses"), 2);
}

TEST(HeldKeys, GoOnInTheTextWhereTheyWerePressed)
{
    const Keys keys;
    QmlView view(R"(FocusScope {
        property alias text: area.text
        width: 300; height: 200; focus: true
        TextArea { id: area; width: 300; height: 100 }
        Button { y: 100; text: "Confirm"; focus: true; onClicked: area.forceActiveFocus() }
    })");
    const auto repeat = [&](Qt::Key key, const QString &text) {
        for (int time = 0; time < 3; ++time)
            qt_handleKeyEvent(&view, QEvent::KeyPress, key, {}, text, true);
        QTest::keyRelease(&view, key);
    };
    QTest::keyPress(&view, Qt::Key_Return);
    repeat(Qt::Key_Return, "\r");
    EXPECT_EQ(view.value("text").toString().toStdString(), "") << "it was for the button";

    QInputMethodEvent composed;
    composed.setCommitString("abcde");
    QCoreApplication::sendEvent(qGuiApp->focusObject(), &composed);
    repeat(Qt::Key_Backspace, {}); // once the input method has nothing left to take back
    EXPECT_EQ(view.value("text").toString().toStdString(), "ab");

    QTest::keyClick(&view, Qt::Key_End); // or Return would still be for the button
    QTest::keyPress(&view, Qt::Key_Return);
    repeat(Qt::Key_Return, "\r");
    EXPECT_EQ(view.value("text").toString().toStdString(), "ab\n\n\n\n");
}

// As input methods hand them on, and programs that press for somebody far away.
TEST(Keys, WithoutATimeOfTheirOwnArePressesAfterAPause)
{
    const Keys keys;
    const auto pressReturn = [](QQuickWindow &window) {
        for (const auto type : {QEvent::ShortcutOverride, QEvent::KeyPress, QEvent::KeyRelease}) {
            constexpr quint32 scanCode = 36;
            QKeyEvent event(type, Qt::Key_Return, {}, scanCode, 0, 0, "\r");
            QCoreApplication::sendEvent(&window, &event);
        }
    };
    const auto click = [](QQuickWindow &window) {
        constexpr int noTime = 0;
        const QPointF place(50, 20);
        qt_handleMouseEvent(&window, place, place, Qt::LeftButton, Qt::LeftButton, QEvent::MouseButtonPress,
                            {}, noTime);
        qt_handleMouseEvent(&window, place, place, {}, Qt::LeftButton, QEvent::MouseButtonRelease, {},
                            noTime);
    };
    const std::function<void(QQuickWindow &)> ways[] = {pressReturn, click};
    for (const auto &press : ways) {
        QmlView view(R"(Button {
            property string told
            text: told ? "Stop" : "Send"; width: 300; height: 100; focus: true
            onClicked: told += text
        })");
        press(view);
        press(view); // as a held key repeats
        EXPECT_EQ(view.value("told"), "Send");
        QTest::qWait(QGuiApplication::styleHints()->mouseDoubleClickInterval() + 100);
        press(view);
        EXPECT_EQ(view.value("told"), "SendStop");
    }
}

TEST(DeadKeys, ComeTogetherWhereTheInputMethodStaysAway)
{
    const Keys keys;
    QmlView view("TextField { focus: true; echoMode: TextInput.Password }");
    const QKeyEvent circumflex(QEvent::KeyPress, Qt::Key_Dead_Circumflex, {}, 0, XKB_KEY_dead_circumflex, 0);
    const QKeyEvent shift(QEvent::KeyPress, Qt::Key_Shift, {}, 0, XKB_KEY_Shift_L, 0);
    const QKeyEvent backspace(QEvent::KeyPress, Qt::Key_Backspace, {}, 0, XKB_KEY_BackSpace, 0);
    const QKeyEvent end(QEvent::KeyPress, Qt::Key_E, Qt::ControlModifier, 0, XKB_KEY_e, 0);
    const QKeyEvent e(QEvent::KeyPress, Qt::Key_E, {}, 0, XKB_KEY_e, 0, "e");
    const QKeyEvent x(QEvent::KeyPress, Qt::Key_X, {}, 0, XKB_KEY_x, 0, "x");
    const struct {
        std::vector<const QKeyEvent *> keys;
        bool isInputMethodThere;
        const char *text;
    } cases[] = {
        {{&x, &circumflex, &e, &e}, false, "xêe"},
        {{&circumflex, &shift, &e}, false, "ê"},
        {{&x, &circumflex, &backspace, &e}, false, "xe"},
        {{&circumflex, &end, &e}, false, "e"},
        {{&circumflex, &x, &e}, false, "^xe"},
        {{&circumflex, &e}, true, "e"}, // it would have taken the dead key, and typed the rest
    };
    for (const auto &[keys, isInputMethodThere, text] : cases) {
        view.activeFocusItem()->setFlag(QQuickItem::ItemAcceptsInputMethod, isInputMethodThere);
        QGuiApplication::inputMethod()->update(Qt::ImEnabled);
        view.activeFocusItem()->setFlag(QQuickItem::ItemAcceptsInputMethod);
        for (const QKeyEvent *key : keys)
            queue(view, *key);
        QCoreApplication::processEvents();
        EXPECT_EQ(view.value("text"), text);
        view.rootObject()->setProperty("text", "");
    }
}

static void pressAt(QQuickWindow &window, QPointF place)
{
    const auto send = [&](QEvent::Type type, Qt::MouseButtons buttons) {
        qt_handleMouseEvent(&window, place, place, buttons, Qt::LeftButton, type, {},
                            QTest::lastMouseTimestamp += 50);
    };
    send(QEvent::MouseButtonPress, Qt::LeftButton);
    send(QEvent::MouseButtonRelease, {});
}

// Each way to press a control that covers the window and has the keys.
static const std::function<void(QQuickWindow &)> presses[] = {
    [](QQuickWindow &window) { pressAt(window, {50, 20}); },
    [](QQuickWindow &window) { QTest::keyClick(&window, Qt::Key_Return); },
    [](QQuickWindow &window) { QTest::keyClick(&window, Qt::Key_Space); },
};

TEST(SecondPresses, AreForWhatTheFirstOneMet)
{
    const Keys keys;
    struct Case {
        const char *what;
        const char *content; // of a page that is told what was pressed
        const char *told;    // after three presses in a row
    };
    const Case cases[] = {
        {"a counter", "Key { text: page.told.length + ' likes'; onClicked: page.told += 'l' }", "lll"},
        {"one that becomes another",
         "Key { text: page.told ? 'Stop' : 'Send'; onClicked: page.told += text }", "Send"},
        {"another in its place",
         "Key { text: 'Send'; visible: !page.told; onClicked: page.told += text }"
         "Key { text: 'Stop'; visible: page.told; onClicked: page.told += text }",
         "Send"},
        {"one that is made anew",
         "Repeater { model: [page.told]; Key { text: 'Next'; onClicked: Qt.callLater(() => page.told += 'n') "
         "} }",
         "nnn"},
        {"a question after another in the same words",
         "Loader { id: view; anchors.fill: parent; focus: true; sourceComponent: FocusScope { focus: true; "
         "Key {"
         "  text: 'Confirm'; onClicked: { page.told += 'c'; Qt.callLater(() => { view.active = false; "
         "view.active = true }) }"
         "} } }",
         "c"},
    };
    const QString key =
        "Button { width: 300; height: 100; onVisibleChanged: if (visible) forceActiveFocus(); "
        "Component.onCompleted: if (visible) forceActiveFocus(); ";
    for (const auto &press : presses) {
        for (const Case &item : cases) {
            QmlView view(
                "FocusScope { id: page; property string told; width: 300; height: 100; focus: true; " +
                QString(item.content).replace("Key {", key) + "}");
            QTest::keyClick(&view, Qt::Key_Escape); // which ends a row
            for (int time = 0; time < 3; ++time) {
                press(view);
                QTest::qWait(20);
            }
            EXPECT_EQ(view.value("told").toString().toStdString(), item.told)
                << item.what << ", pressed by way " << &press - presses;
        }
    }
}

TEST(SecondPresses, EndWithATripleClick)
{
    const Keys keys;
    QmlView view(R"(Button {
        property int presses: 0
        text: presses % 2 ? "Pause" : "Play"; width: 300; height: 100
        onClicked: presses++
    })");
    const int longestPause = QGuiApplication::styleHints()->mouseDoubleClickInterval();
    for (const int expected : {1, 1, 1, 2}) {
        pressAt(view, {50, 20}); // which takes a tenth of a second
        EXPECT_EQ(view.value("presses"), expected);
        QTest::lastMouseTimestamp += longestPause - 100;
    }
}

TEST(SecondPresses, ReachWhatLiesAroundTheFirstOne)
{
    const Keys keys;
    QmlView view(R"(Button {
        id: card
        property string told
        width: 300; height: 100
        onClicked: told += "card "
        Button { width: 100; height: 100; text: card.told ? "Unlike" : "Like"; onClicked: card.told += "like " }
        Button { x: 200; width: 100; height: 100; text: "Hide"; onClicked: { card.told += "hide "; visible = false } }
    })");
    for (const QPointF place : {QPointF(50, 20), QPointF(150, 20), QPointF(250, 20), QPointF(250, 20)})
        pressAt(view, place);
    EXPECT_EQ(view.value("told"), "like card hide ");
}

TEST(SecondPresses, GoNoFurtherThanTheMenuThatTheFirstOneClosed)
{
    const Keys keys;
    QmlView view(R"(Button {
        property int presses: 0
        text: "More"; width: 600; height: 300
        onClicked: { presses++; menu.popup(300, 100) }
        Menu { id: menu; MenuItem { text: "Share" } }
    })");
    view.click("More");
    ASSERT_TRUE(view.named("Share"));
    presses[0](view);
    ASSERT_TRUE(tests::disappears(view, "Share"));
    presses[0](view);
    EXPECT_EQ(view.value("presses"), 1);
}

TEST(SecondPresses, GoElsewhereOnceTheFirstOneHasClosedItsWindow)
{
    const Keys keys;
    QmlView page("Button { property int presses: 0; width: 300; height: 200; onClicked: presses++ }");
    QmlView list("Button { width: 100; height: 100; onClicked: Window.window.close() }");
    page.setPosition(0, 0);
    list.setPosition(0, 0);
    pressAt(list, {50, 20});
    ASSERT_FALSE(list.isVisible());
    pressAt(page, {52, 21});
    EXPECT_EQ(page.value("presses"), 0);
    pressAt(page, {250, 20});
    EXPECT_EQ(page.value("presses"), 1);
}

} // namespace tindrel
