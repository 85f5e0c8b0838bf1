#include "services/user_action.h"
#include "support/interface.h"
#include "ui/controls/haptic.h"

#include <QAccessible>
#include <QClipboard>
#include <QCoroTimer>
#include <QElapsedTimer>
#include <QGuiApplication>
#include <QSignalSpy>
#include <QTest>
#include <gtest/gtest.h>

namespace tindrel
{

using tests::QmlView;

TEST(Button, IsPressedByMouseAndKeyboardButNotWhileBusy)
{
    QmlView view(R"(Button {
        property int presses: 0
        property int activity: 0
        property bool ready: true
        Connections { target: Activity; function onNoticed() { activity++ } }
        text: "Save"; focus: true; enabled: ready; onClicked: presses++
    })");
    view.click("Save");
    EXPECT_EQ(view.value("presses"), 1);
    EXPECT_GE(view.value("activity").toInt(), 2) << "a press and a release";
    QTest::mouseClick(&view, Qt::RightButton, {}, {10, 10});
    EXPECT_EQ(view.value("presses"), 1) << "the right button is for menus";
    for (const Qt::Key key : {Qt::Key_Space, Qt::Key_Return, Qt::Key_Enter})
        QTest::keyClick(&view, key);
    EXPECT_EQ(view.value("presses"), 4);

    view.rootObject()->setProperty("busy", true);
    EXPECT_TRUE(view.named("Busy"));
    view.click("Save");
    QTest::keyClick(&view, Qt::Key_Return);
    EXPECT_EQ(view.value("presses"), 4);
    view.rootObject()->setProperty("busy", false);
    QTest::keyClick(&view, Qt::Key_Return);
    EXPECT_EQ(view.value("presses"), 5) << "the keyboard comes back to it";
    view.rootObject()->setProperty("ready", false);
    QTest::keyClick(&view, Qt::Key_Return);
    EXPECT_EQ(view.value("presses"), 5) << "and so does what the page says";
}

TEST(Button, LeavesTheKeysToTheFieldThatHasThem)
{
    QmlView view(R"(ColumnLayout {
        property alias text: field.text
        property int presses: 0
        TextField { id: field; focus: true }
        Button { text: "Add"; onClicked: presses++ }
    })");
    tests::type(view, "a");
    view.click("Add");
    tests::type(view, " b");
    EXPECT_EQ(view.value("text"), "a b");
    EXPECT_EQ(view.value("presses"), 1);
}

TEST(Controls, ArePressedByAssistivePrograms)
{
    QmlView view(R"(ColumnLayout {
        id: page
        property var pressed: []
        function press(name) { pressed = pressed.concat([name]); }
        Button { text: "Save"; onClicked: { page.press(text); menu.popup(); } }
        Button { text: "Send"; enabled: false; onClicked: page.press(text) }
        Toggle { text: "Sound"; onToggled: page.press(checked) }
        Segments { choices: ["Day", "Night"]; onChosen: index => page.press(index) }
        Menu { id: menu; MenuItem { text: "Share"; onTriggered: page.press(text) } }
    })");
    for (const char *name : {"Save", "Send", "Sound", "Night", "Share"}) {
        QAccessibleInterface *control = QAccessible::queryAccessibleInterface(view.named(name));
        control->actionInterface()->doAction(QAccessibleActionInterface::pressAction());
    }
    EXPECT_EQ(view.value("pressed").toList(), QVariantList({"Save", true, 1, "Share"}));
}

TEST(Button, HidesItsLabelBehindABusyViewOfItsOwn)
{
    QmlView view("Button { text: 'Save'; busy: true; busyView: Label { text: 'Saving' } }");
    EXPECT_TRUE(tests::reads(view, "Saving"));
}

TEST(PressActions, TellEachContactOnceAndThenEveryMove)
{
    QmlView view("Rectangle { width: 100; height: 100; property string told;"
                 "PressActions { onPressed: parent.told += 'p'; onReleased: parent.told += 'r' } }");
    QTest::mousePress(&view, Qt::LeftButton, {}, {50, 50});
    EXPECT_EQ(view.value("told"), "p");
    QTest::mouseMove(&view, {60, 50});
    QTest::mouseRelease(&view, Qt::LeftButton, {}, {60, 50});
    EXPECT_EQ(view.value("told"), "ppr");
}

TEST(Haptic, GrowsOrFadesWithinASecond)
{
    EXPECT_DOUBLE_EQ(Haptic::strengthAt(Haptic::LowHigh, 0.125), 0.25);
    EXPECT_DOUBLE_EQ(Haptic::strengthAt(Haptic::LowHigh, 1), 1);
    EXPECT_DOUBLE_EQ(Haptic::strengthAt(Haptic::HighLow, 1), 0.2);
}

TEST(TextField, OffersWhatEditorsOfferAtARightClickAndKeepsTheKeys)
{
    QGuiApplication::clipboard()->setText("a lighthouse");
    QmlView view(R"(Item {
        width: 400; height: 300
        property alias text: field.text
        property bool typing: field.activeFocus
        TextField { id: field; width: 300; height: 40; placeholderText: "prompt" }
    })");
    QTest::mouseClick(&view, Qt::RightButton, {}, {60, 20});
    view.click("Paste");
    EXPECT_EQ(view.value("text"), "a lighthouse");
    EXPECT_TRUE(QTest::qWaitFor([&] { return view.value("typing").toBool(); }));
}

TEST(TextField, LeavesTheBreaksOfAPastedLineBehind)
{
    QmlView view(R"(Item {
        width: 400; height: 300
        property string source: "1|2"
        property string typed
        property alias text: field.text
        TextField { id: field; width: 300; height: 40; focus: true; text: parent.source; onTextEdited: parent.typed = text }
    })");
    const std::pair<QString, QString> cases[] = {
        {"a key\n", "a key"},
        {"\r\na key\r\n\r\n", "a key"},
        {" two\nlines\r\nand more \n", " two lines and more "},
        {"\n", ""},
        {QString("line\n").repeated(2000), QString("line ").repeated(2000).chopped(1)},
    };
    for (const auto &[pasted, arrives] : cases) {
        QGuiApplication::clipboard()->setText(pasted);
        QTest::keyClick(&view, Qt::Key_A, Qt::ControlModifier);
        QTest::keyClick(&view, Qt::Key_V, Qt::ControlModifier);
        EXPECT_EQ(view.value("text"), arrives);
        EXPECT_EQ(view.value("typed"), arrives);
        QTest::keyClick(&view, Qt::Key_Z, Qt::ControlModifier);
        EXPECT_EQ(view.value("text"), "1|2") << "one step back";
    }
    QTest::keyClick(&view, Qt::Key_Home);
    QTest::keyClick(&view, Qt::Key_Right);
    QGuiApplication::clipboard()->setText("\n3\n4\n");
    QTest::keyClick(&view, Qt::Key_V, Qt::ControlModifier);
    EXPECT_EQ(view.value("text"), "13 4|2");
    view.rootObject()->setProperty("source", "bound");
    EXPECT_EQ(view.value("text"), "bound");
}

TEST(TextField, KeepsWhatItHasWhereItCantTakeAPaste)
{
    QmlView view(R"(TextField {
        text: "1234"; focus: true
        validator: RegularExpressionValidator { regularExpression: /[0-9\r\n]*/ }
    })");
    for (const auto &[pasted, arrives] : {std::pair("5\n6\n7", "1234"), {"567\n", "567"}}) {
        QGuiApplication::clipboard()->setText(pasted);
        QTest::keyClick(&view, Qt::Key_A, Qt::ControlModifier);
        QTest::keyClick(&view, Qt::Key_V, Qt::ControlModifier);
        EXPECT_EQ(view.value("text"), arrives);
    }
}

TEST(Button, CanBePressedAgainWhenItsWorkBeganBeneathSomething)
{
    QmlView view(R"(ColumnLayout {
        property bool working: false
        property int presses: 0
        Button { text: "Publish"; busy: parent.working; onClicked: parent.presses++ }
    })");
    QQuickItem *page = view.rootObject();
    page->setEnabled(false);
    page->setProperty("working", true);
    page->setEnabled(true);
    view.click("Publish");
    EXPECT_EQ(view.value("presses"), 0);
    page->setProperty("working", false);
    view.click("Publish");
    EXPECT_EQ(view.value("presses"), 1);
}

TEST(Button, LooksAsBeforeWhileItsPageRests)
{
    QmlView view(R"(ColumnLayout {
        property bool canGoBack: false
        Button { text: "Home" }
        Button { text: "Back"; enabled: parent.canGoBack }
    })");
    QQuickItem *page = view.rootObject();
    const auto looksOff = [&](const char *name) { return view.named(name)->opacity() < 1; };
    const auto becomesOff = [&](const char *name, bool off) {
        return QTest::qWaitFor([&] { return looksOff(name) == off; });
    };
    ASSERT_TRUE(becomesOff("Back", true));
    page->setEnabled(false);
    QTest::qWait(50);
    EXPECT_TRUE(looksOff("Back"));
    EXPECT_FALSE(looksOff("Home"));
    page->setProperty("canGoBack", true);
    page->setEnabled(true);
    EXPECT_TRUE(becomesOff("Back", false));
    EXPECT_FALSE(looksOff("Home"));
}

TEST(TaskButton, RunsOnceAtATimeAndAgainAfterAFailure)
{
    int runs = 0;
    UserAction publish("Publish", [&]() -> QCoro::Task<> {
        ++runs;
        QTimer timer;
        timer.start(600); // longer than the two presses
        co_await timer;
        throw Error("The server is away");
    });
    QmlView view("TaskButton { flashes: true }", {{"task", QVariant::fromValue<QObject *>(&publish)}});
    QSignalSpy failures(&publish, &UserAction::failed);
    for (int run = 1; run <= 2; ++run) {
        view.click("Publish");
        view.click("Publish");
        EXPECT_TRUE(view.value("busy").toBool());
        ASSERT_TRUE(failures.wait());
        EXPECT_EQ(runs, run);
        EXPECT_FALSE(view.value("busy").toBool());
    }
}

TEST(Controls, AreReachedByTabAndShowIt)
{
    QmlView view(R"(ColumnLayout {
        Button { text: "One" }
        Toggle { text: "Two" }
        Slider { Accessible.name: "Three" }
        TextField { placeholderText: "Four" }
    })");
    for (const char *name : {"One", "Two", "Three", "Four"}) {
        QTest::keyClick(&view, Qt::Key_Tab);
        QQuickItem *control = view.named(name);
        EXPECT_TRUE(control->hasActiveFocus()) << name;
        EXPECT_TRUE(control->property("visualFocus").toBool() || QString("Four") == name) << name;
    }
}

TEST(Controls, ShowAgainWhatHadTheKeysWhenTheyComeBack)
{
    QmlView view(R"(ColumnLayout {
        Button { text: "Reached by Tab" }
        Slider { Accessible.name: "Clicked" }
    })");
    const auto isSeenAfterAQuestion = [&view](const char *name) {
        for (const bool isFree : {false, true})
            view.rootObject()->setEnabled(isFree);
        EXPECT_TRUE(view.named(name)->hasActiveFocus()) << name;
        return view.named(name)->property("visualFocus").toBool();
    };
    QTest::keyClick(&view, Qt::Key_Tab);
    EXPECT_TRUE(isSeenAfterAQuestion("Reached by Tab"));
    EXPECT_TRUE(isSeenAfterAQuestion("Reached by Tab")) << "the second time, too";
    view.click("Clicked");
    EXPECT_FALSE(isSeenAfterAQuestion("Clicked"));
    QTest::keyClick(&view, Qt::Key_Backtab, Qt::ShiftModifier);
    QTest::keyClick(&view, Qt::Key_Tab);
    EXPECT_TRUE(isSeenAfterAQuestion("Clicked")) << "once Tab has led there";
}

TEST(TextArea, LetsTabGoOn)
{
    QmlView view(R"(ColumnLayout {
        property alias text: area.text
        property int edits: 0
        TextArea { id: area; placeholderText: "Reason"; focus: true; onEdited: edits++ }
        Button { text: "Send" }
    })");
    tests::type(view, "no");
    QTest::keyClick(&view, Qt::Key_Left);
    QTest::keyClick(&view, Qt::Key_Right);
    EXPECT_EQ(view.value("edits"), 2);
    QTest::keyClick(&view, Qt::Key_Return);
    tests::type(view, "light");
    QTest::keyClick(&view, Qt::Key_Tab);
    EXPECT_TRUE(view.named("Send")->hasActiveFocus());
    EXPECT_EQ(view.value("text"), "no\nlight");
}

TEST(TextArea, GoesOnBehindATextThatIsSetWhileItHasTheKeys)
{
    QmlView view(R"(TextArea {
        property string given: "hills"
        property int edits: 0
        property int undoneBefore: 0
        text: given; focus: true; onEdited: edits++; onUndone: undoneBefore++
    })");
    tests::type(view, "!");
    view.rootObject()->setProperty("given", "the sea");
    tests::type(view, "!");
    EXPECT_EQ(view.value("text"), "the sea!");
    EXPECT_EQ(view.value("edits"), 2);
    QTest::keyClick(&view, Qt::Key_Z, Qt::ControlModifier);
    EXPECT_EQ(view.value("edits"), 3) << "what is undone is an edit, too";
    EXPECT_EQ(view.value("undoneBefore"), 0);
    QTest::keyClick(&view, Qt::Key_Z, Qt::ControlModifier);
    EXPECT_EQ(view.value("undoneBefore"), 1) << "what was there before is up to the page";
}

TEST(TextArea, TakesAsMuchAsStaysQuickAndSaysSo)
{
    QmlView view(R"(TextArea {
        property string given: "The "
        property int longest: 0
        width: 400; height: 200
        text: given; focus: true
        onEdited: longest = Math.max(longest, text.length)
    })");
    const int most = view.value("most").toInt();
    const auto length = [&] { return view.value("text").toString().size(); };
    const QString slowest(1'000'000, 'a'); // to lay out
    QGuiApplication::clipboard()->setText(slowest, QClipboard::Selection);
    QElapsedTimer pasting;
    pasting.start();
    QTest::mouseClick(&view, Qt::MiddleButton, {}, {100, 10});
    EXPECT_EQ(length(), most);
    EXPECT_EQ(view.cursor().shape(), Qt::IBeamCursor);
    QTest::keyClick(&view, Qt::Key_Z, Qt::ControlModifier);
    QGuiApplication::clipboard()->setText(slowest);
    QTest::keyClick(&view, Qt::Key_V, Qt::ControlModifier);
    EXPECT_LT(pasting.elapsed(), 10'000);
    EXPECT_EQ(length(), most);
    EXPECT_EQ(view.value("longest"), most);
    EXPECT_TRUE(tests::reads(view, "Only 50,000 characters fit in here. The rest was left out."));
    QTest::keyClick(&view, Qt::Key_Z, Qt::ControlModifier);
    EXPECT_EQ(view.value("text"), "The ") << "one step back";
    EXPECT_FALSE(view.value("shortened").toBool());
    QGuiApplication::clipboard()->setText(QString("sea\r\n").repeated(20'000));
    QTest::keyClick(&view, Qt::Key_V, Qt::ControlModifier);
    EXPECT_EQ(length(), most) << "a line break counts once";

    const QString record = QString("sea ").repeated(20'000);
    view.rootObject()->setProperty("given", record);
    tests::type(view, "!");
    EXPECT_EQ(view.value("text"), record) << "what the page sets stays whole";
    QTest::keyClick(&view, Qt::Key_Backspace);
    EXPECT_EQ(length(), 79'999);
    QTest::keyClick(&view, Qt::Key_A, Qt::ControlModifier);
    QTest::keyClick(&view, Qt::Key_Delete);
    QTest::keyClick(&view, Qt::Key_Z, Qt::ControlModifier);
    EXPECT_EQ(length(), 79'999);

    view.rootObject()->setProperty("given", QString(most - 2, 'a'));
    tests::type(view, "bcde");
    EXPECT_TRUE(view.value("text").toString().endsWith("abc"));
    QTest::keyClick(&view, Qt::Key_Z, Qt::ControlModifier);
    EXPECT_EQ(length(), most - 2) << "what was refused leaves no step";

    QmlView another("TextArea { text: 'sea '.repeat(20000); focus: true }");
    tests::type(another, "!");
    EXPECT_EQ(another.value("text"), record);
}

TEST(TextField, ReplacesTheOldTextWhenReachedByTab)
{
    QmlView view(R"(ColumnLayout {
        property alias text: seed.text
        Button { text: "One"; focus: true }
        TextField { id: seed; text: "155678" }
    })");
    QTest::keyClick(&view, Qt::Key_Tab);
    tests::type(view, "42");
    EXPECT_EQ(view.value("text"), "42");
}

TEST(Slider, MovesByAHundredthWithTheArrowsAndToItsEndsWithTheMouse)
{
    QmlView view("Slider { width: 200; from: -100; to: 100; value: 0; focus: true }");
    QTest::keyClick(&view, Qt::Key_Right);
    EXPECT_DOUBLE_EQ(view.value("value").toDouble(), 2);
    QTest::keyClick(&view, Qt::Key_Left);
    QTest::keyClick(&view, Qt::Key_Left);
    EXPECT_DOUBLE_EQ(view.value("value").toDouble(), -2);
    QTest::mousePress(&view, Qt::LeftButton, {}, {100, 8});
    QTest::mouseMove(&view, {150, 8});
    QTest::mouseMove(&view, {199, 8});
    QTest::mouseRelease(&view, Qt::LeftButton, {}, {199, 8});
    EXPECT_DOUBLE_EQ(view.value("value").toDouble(), 100);
}

TEST(DreamSlider, KeepsItsRangeFromEveryEdge)
{
    struct Case {
        const char *edge;
        QPoint place;
        double value;
    };
    const Case cases[] = {
        {"Qt.LeftEdge", {50, 10}, 25},   {"Qt.LeftEdge", {0, 10}, 10},    {"Qt.RightEdge", {50, 10}, 75},
        {"Qt.RightEdge", {199, 10}, 10}, {"Qt.BottomEdge", {10, 50}, 75}, {"Qt.BottomEdge", {10, 199}, 10},
    };
    for (const auto &[edge, place, value] : cases) {
        QmlView view(
            QString("DreamSlider { width: 200; height: 200; from: 10; to: 100; edge: %1 }").arg(edge));
        QTest::mouseClick(&view, Qt::LeftButton, {}, place);
        EXPECT_DOUBLE_EQ(view.value("value").toDouble(), value)
            << edge << " at " << place.x() << ", " << place.y();
    }
}

TEST(EditableRow, KeepsTheRestOfTheRecord)
{
    QmlView view(R"(EditableRow {
        name: "Zoom"; width: 200
        record: ({ value: 4, defaultValue: 2, min: 0, max: 10, roundingLevel: 1 })
        onEdited: (changed) => record = changed
    })");
    view.click("Zoom");
    QTest::keyClick(&view, Qt::Key_A, Qt::ControlModifier);
    tests::type(view, "25");
    QTest::keyClick(&view, Qt::Key_Return);
    const QVariantMap changed = view.value("record").toMap();
    const QVariantMap expected{
        {"value", 25}, {"defaultValue", 2}, {"min", 0}, {"max", 10}, {"roundingLevel", 1}};
    EXPECT_EQ(changed, expected) << "typing is not held to the range";
}

TEST(EditableRow, LosesNoDigitWhenItIsOnlyVisited)
{
    for (const double value : {1234567.0, 0.1, -2.0000001}) {
        QmlView view(R"(EditableRow {
            property real number
            name: "Seed"; width: 200
            record: ({ value: number })
            onEdited: (changed) => number = changed.value
        })",
                     {{"number", value}});
        view.click("Seed");
        QTest::keyClick(&view, Qt::Key_Return);
        EXPECT_EQ(view.value("number").toDouble(), value);
    }
}

TEST(Menu, IsUsedByKeyboard)
{
    QmlView view(R"(Button {
        id: button
        property string chosen
        text: "More"; focus: true
        width: 300; height: 300
        onClicked: menu.popup()
        Menu {
            id: menu
            MenuItem { text: "Share"; onTriggered: button.chosen = text }
            MenuDivider {}
            MenuItem { text: "Delete"; destructive: true; onTriggered: button.chosen = text }
        }
    })");
    QTest::keyClick(&view, Qt::Key_Return);
    ASSERT_TRUE(view.named("Delete"));
    QTest::keyClick(&view, Qt::Key_Down);
    QTest::keyClick(&view, Qt::Key_Down);
    QTest::keyClick(&view, Qt::Key_Return);
    EXPECT_EQ(view.value("chosen"), "Delete");
}

TEST(Menu, IsLeftToTheKeysByAPointerThatRests)
{
    QmlView view(R"(Button {
        id: button
        property string chosen
        text: "More"; focus: true
        width: 600; height: 300
        onClicked: menu.popup(0, 0)
        Menu {
            id: menu
            Menu { title: "Details"; MenuItem { text: "25 steps" } }
            MenuItem { text: "Share"; onTriggered: button.chosen = text }
            MenuItem { text: "Delete"; enabled: false }
        }
    })");
    QTest::mouseMove(&view, {60, 20}); // where "Details" will be
    QTest::keyClick(&view, Qt::Key_Return);
    ASSERT_TRUE(view.named("Details"));
    QTest::qWait(500); // a submenu opens under a pointer by then
    QTest::keyClick(&view, Qt::Key_Up);
    QTest::keyClick(&view, Qt::Key_Return);
    EXPECT_EQ(view.value("chosen"), "Share");
    ASSERT_TRUE(tests::disappears(view, "Share"));

    QTest::keyClick(&view, Qt::Key_Return);
    ASSERT_TRUE(view.named("Details"));
    for (int x = 62; x < 66; ++x)
        QTest::mouseMove(&view, {x, 21});
    EXPECT_TRUE(view.named("25 steps"));
}

TEST(Menu, TakesADoubleClickForOneChoice)
{
    QmlView view(R"(Button {
        id: button
        property int deleted: 0
        text: "More"
        width: 300; height: 300
        onClicked: menu.popup(0, 0)
        Menu { id: menu; MenuItem { text: "Delete"; onTriggered: button.deleted++ } }
    })");
    for (int choice = 1; choice <= 2; ++choice) {
        view.click("More");
        const QQuickItem *entry = view.named("Delete");
        QTest::qWait(300); // it has come up
        QTest::mouseDClick(&view, Qt::LeftButton, {}, entry->mapToScene({20, 10}).toPoint());
        EXPECT_EQ(view.value("deleted"), choice);
        ASSERT_TRUE(tests::disappears(view, "Delete"));
    }
}

TEST(Menu, KeepsWhatIsNotShownFromTheKeys)
{
    QmlView view(R"(Button {
        id: button
        property string chosen
        property bool published: true
        text: "More"; focus: true
        width: 300; height: 300
        onClicked: menu.popup()
        Menu {
            id: menu
            MenuItem { visible: !button.published; enabled: true; text: "Publish"; onTriggered: button.chosen = text }
            MenuItem { text: "Share"; onTriggered: button.chosen = text }
        }
    })");
    const auto chooseFirst = [&] {
        QTest::keyClick(&view, Qt::Key_Return);
        ASSERT_TRUE(view.named("Share"));
        QTest::keyClick(&view, Qt::Key_Down);
        QTest::keyClick(&view, Qt::Key_Return);
        ASSERT_TRUE(tests::disappears(view, "Share"));
    };
    chooseFirst();
    EXPECT_EQ(view.value("chosen"), "Share");
    view.rootObject()->setProperty("published", false);
    chooseFirst();
    EXPECT_EQ(view.value("chosen"), "Publish");
}

TEST(Menu, TakesAClickWhileAnotherMenuIsOpenBesideIt)
{
    QmlView view(R"(Button {
        id: button
        property string chosen
        text: "More"
        width: 600; height: 300
        onClicked: menu.popup(0, 0)
        Menu {
            id: menu
            Menu { title: "Details"; MenuItem { text: "25 steps" } }
            MenuItem { text: "Share"; onTriggered: button.chosen = text }
        }
    })");
    view.click("More");
    view.click("Details");
    ASSERT_TRUE(view.named("25 steps"));
    view.click("Share");
    EXPECT_EQ(view.value("chosen"), "Share");
}

} // namespace tindrel
