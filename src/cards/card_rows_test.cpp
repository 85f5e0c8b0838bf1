#include "cards/card_rows.h"

#include "services/qml_singletons.h"
#include "services/router.h"
#include "support/interface.h"

#include <QTest>
#include <gtest/gtest.h>

namespace tindrel
{
namespace
{

struct Sheet {
    int id = 0;
    double aspect = 1;
    bool operator==(const Sheet &) const = default;
};
using Sheets = RecordList<Sheet>;

// A grid of numbered cards, three beside each other.
struct Grid : testing::Test {
    Grid() { open(); }

    void open()
    {
        view.reset();
        view = std::make_unique<tests::QmlView>(R"(
            import Tindrel.Cards
            Item {
                property var model: null
                property Flickable grid: cards
                property alias headHeight: head.height
                width: 1200
                height: 700
                ResultGrid {
                    id: cards
                    model: parent.model
                    focus: true
                    head: Item {
                        id: head
                    }
                    delegate: FocusScope {
                        required property int number
                        activeFocusOnTab: true
                        Accessible.role: Accessible.Button
                        Accessible.name: number
                    }
                }
            })",
                                                QVariantMap{{"model", QVariant::fromValue(&sheets)}},
                                                [this](QQmlEngine &qml) { provide(qml, &router); });
        grid = view->value("grid").value<QQuickItem *>();
        settle();
    }

    void add(int from, int count, int row)
    {
        QList<Sheet> added;
        for (int id = from; id < from + count; ++id)
            added.append({id, id % 7 == 0 ? 1.5 : 1});
        sheets.insert(row, added);
    }

    void settle()
    {
        auto *rows = grid->findChild<CardRows *>();
        QTest::qWait(50);
        ASSERT_TRUE(QTest::qWaitFor([&] { return rows->arrival() == 1; }));
    }

    void scrollTo(double y)
    {
        grid->setProperty("contentY", y);
        settle();
    }

    // Where each card in the window is.
    QHash<int, QPointF> shown() const
    {
        QHash<int, QPointF> shown;
        const QRectF window({}, view->size());
        for (const QQuickItem *card : grid->findChild<CardRows *>()->childItems()) {
            const QRectF place = card->mapRectToScene(card->boundingRect());
            if (card->isVisible() && window.intersects(place))
                shown.insert(card->property("number").toInt(), place.topLeft());
        }
        return shown;
    }

    Sheets sheets{{{"number", [](const Sheet &sheet) { return sheet.id; }},
                   {"aspect", [](const Sheet &sheet) { return sheet.aspect; }}}};
    Router router;
    std::unique_ptr<tests::QmlView> view;
    QQuickItem *grid = nullptr;
};

} // namespace

TEST(CardLayout, ARowIsAsHighAsItsHighestCard)
{
    const CardLayout layout({3, 110, 10}, 1, {1, 2, 1, 0.5, 1, 1});
    EXPECT_EQ(layout.placeOf(0), QRectF(5, 55, 100, 100));
    EXPECT_EQ(layout.placeOf(1), QRectF(115, 5, 100, 200));
    EXPECT_EQ(layout.placeOf(3), QRectF(115, 240, 100, 50));
    EXPECT_EQ(layout.height(), 430);
    for (const auto &[y, row] : {std::pair(-9.0, 0), {209.0, 0}, {210.0, 1}, {429.0, 2}, {430.0, 3}})
        EXPECT_EQ(layout.rowAt(y), row) << y;
    EXPECT_EQ(layout.across(1, 1), 3);
    EXPECT_EQ(layout.across(4, 1), 5) << "the last row is short";
    EXPECT_EQ(layout.across(4, -1), 1) << "and so is the first";
    EXPECT_EQ(layout.across(5, 1), 5);
}

TEST_F(Grid, WhatIsLookedAtStaysWhateverComesAndGoesAboveIt)
{
    add(100, 90, 0);
    settle();
    EXPECT_EQ(shown().size(), 6);
    scrollTo(3000);
    const auto before = shown();
    ASSERT_GE(before.size(), 6);
    for (int id = 0; id < 10; ++id) {
        add(id, 1, 0);
        settle();
        EXPECT_EQ(shown(), before) << id;
    }
    for (int row = 5; row >= 0; --row)
        sheets.removeAt(row);
    settle();
    EXPECT_EQ(shown(), before);

    open(); // the page anew
    EXPECT_EQ(shown().keys().size(), before.size());
    EXPECT_TRUE(shown().contains(before.keys().first()));

    scrollTo(-80);
    add(0, 1, 0);
    settle();
    EXPECT_TRUE(shown().contains(0)) << "new cards are seen at the top";
}

TEST_F(Grid, TheNewestCardStaysInSightWhateverChangesAboveIt)
{
    add(0, 30, 0);
    view->rootObject()->setProperty("headHeight", 500);
    settle();
    const auto isInSight = [&] {
        const QPointF top = grid->findChild<CardRows *>()->mapToScene({});
        return std::abs(top.y() - grid->property("topMargin").toDouble()) < 1;
    };
    QMetaObject::invokeMethod(grid, "showFirst");
    QTest::qWait(50);
    view->rootObject()->setProperty("headHeight", 400); // on the way
    EXPECT_TRUE(QTest::qWaitFor(isInSight));
    QTest::qWait(500);
    view->rootObject()->setProperty("headHeight", 450); // at rest
    settle();
    EXPECT_TRUE(isInSight());
}

TEST_F(Grid, ArrowsLeadFromCardToCard)
{
    add(100, 30, 0);
    settle();
    const auto focused = [&] { return view->activeFocusItem()->property("number").toInt(); };
    const std::pair<Qt::Key, int> steps[] = {{Qt::Key_Down, 100}, {Qt::Key_Right, 101}, {Qt::Key_Down, 104},
                                             {Qt::Key_Down, 107}, {Qt::Key_Down, 110},  {Qt::Key_Left, 109},
                                             {Qt::Key_Left, 108}, {Qt::Key_Up, 105}};
    for (const auto &[key, number] : steps) {
        QTest::keyClick(view.get(), key);
        settle();
        EXPECT_EQ(focused(), number);
        EXPECT_TRUE(shown().contains(number));
    }
    sheets.removeAt(5);
    settle();
    EXPECT_EQ(focused(), 106) << "the next one takes its place";
}

TEST_F(Grid, ArrowsLeapOverNothingThatLiesAboveTheCards)
{
    add(100, 30, 0);
    view->rootObject()->setProperty("headHeight", 3000);
    settle();
    QTest::keyClick(view.get(), Qt::Key_Down);
    EXPECT_EQ(view->activeFocusItem(), grid) << "the page scrolls";
    scrollTo(2700);
    QTest::keyClick(view.get(), Qt::Key_Down);
    EXPECT_EQ(view->activeFocusItem()->property("number").toInt(), 100);
}

TEST_F(Grid, TheKeysGoOnFromTheCardThatWasLeft)
{
    add(100, 30, 0);
    settle();
    for (const Qt::Key key : {Qt::Key_Down, Qt::Key_Right, Qt::Key_Down})
        QTest::keyClick(view.get(), key);
    open(); // the page anew
    EXPECT_EQ(view->activeFocusItem(), grid) << "no card takes them by itself";
    QTest::keyClick(view.get(), Qt::Key_Tab);
    EXPECT_EQ(view->activeFocusItem()->property("number").toInt(), 104);
}

} // namespace tindrel
