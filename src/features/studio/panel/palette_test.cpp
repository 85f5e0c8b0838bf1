/*
 * Loads the QML PaletteControl into a view and checks how it converts numbers and how it answers
 * clicks and keys. The objects it works with are provided to the view's engine: the presenter
 * alone for typed numbers, the panel and its parts for opening. The control only reports an edit,
 * so the QML around it writes the number back to value, as an owner would.
 */
#include "features/studio/keyframes/prompts.h"
#include "features/studio/panel/conditioning.h"
#include "features/studio/panel/prompt_panel.h"
#include "services/heavy_models.h"
#include "services/presenter.h"
#include "services/qml_instance.h"
#include "services/router.h"
#include "support/interface.h"

#include <QTest>
#include <gtest/gtest.h>

namespace tindrel
{

// In the first case 1.005 is shown as (1.005 - 1) * 1000 = 5.0, and a typed 20 goes the other way:
// 20 / 1000 + 1 = 1.02. Without a rounding level 1.6 shows as 2, and a long number keeps all its
// digits.
TEST(PaletteControl, ShowsAndTakesNumbersInItsOwnUnit)
{
    struct Case {
        const char *qml;
        QString shown;
        double typed;
        double stored;
    };
    const Case cases[] = {
        {"value: 1.005; subtractor: 1; multiplier: 1000; roundingLevel: 1", "5.0", 20, 1.02},
        {"value: 1.6", "2", 7, 7},
        {"value: 4294967295", "4294967295", 123456789, 123456789},
        {"value: -12; suffix: '˚'", "-12˚", 30.5, 30.5},
        {"value: 0.25; prefix: '×'; roundingLevel: 2", "×0.25", 3, 3}, // beyond the slider's end
    };
    for (const Case &it : cases) {
        Presenter presenter;
        tests::QmlView view(
            QString("import Tindrel.Studio\nPaletteControl { title: 'Tile'; symbol: 'drop'; %1; "
                    "onEdited: number => value = number }")
                .arg(it.qml),
            {}, [&](QQmlEngine &engine) { provide(engine, &presenter); });
        EXPECT_EQ(view.value("valueText"), it.shown);
        QMetaObject::invokeMethod(view.rootObject(), "askForNumber");
        ASSERT_TRUE(presenter.questionWaits());
        presenter.answerToast(it.typed);
        // The question disappears first; another round of the event loop then lets the answer
        // arrive in the control.
        ASSERT_TRUE(QTest::qWaitFor([&] { return !presenter.questionWaits(); }));
        QTest::qWait(0);
        EXPECT_NEAR(view.value("value").toDouble(), it.stored, 1e-6) << it.qml;
    }
}

TEST(PaletteControl, OpensWithItsTileStepsByOneAndCloses)
{
    // Each object takes references to earlier ones, so the order of declaration matters: the view
    // comes last and is destroyed first.
    JobBoard jobs;
    Router router;
    Presenter presenter;
    HeavyModels models;
    DiffusionEngine diffusion(jobs, models);
    Prompts prompts(router, presenter);
    Conditioning conditioning(diffusion, presenter);
    PromptPanel panel(diffusion, prompts, conditioning, presenter, router);
    tests::QmlView view("import Tindrel.Studio\nItem { width: 600; height: 400; property alias tile: tile; "
                        "property alias accent: tile.accent\n"
                        "PaletteControl { id: tile; y: 300; x: 250; title: 'Tile'; symbol: 'drop'; max: 720; "
                        "onEdited: number => value = number } }",
                        {}, [&](QQmlEngine &engine) {
                            provide(engine, &presenter);
                            provide(engine, &diffusion);
                            provide(engine, &prompts);
                            provide(engine, &panel);
                        });
    auto *tile = view.value("tile").value<QQuickItem *>();
    // The accent stands for the state of the tile: it must differ once the tile is open and be the
    // same again after the second click.
    const QVariant closed = view.value("accent");
    tests::click(*tile);
    EXPECT_TRUE(QTest::qWaitFor([&] { return view.value("accent") != closed; }));
    QTest::qWait(500); // it has come to rest
    // Sent to the window, not the tile. One press moves the value by one, from 0 to 1.
    QTest::keyClick(&view, Qt::Key_Right);
    EXPECT_EQ(tile->property("value"), 1);
    tests::click(*tile);
    QTest::qWait(500);
    EXPECT_EQ(view.value("accent"), closed);
}

} // namespace tindrel
