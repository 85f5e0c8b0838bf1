#include "support/interface.h"

#include <QTest>
#include <gtest/gtest.h>

namespace tindrel
{

// Effects are given to layers by files of other modules, which must not have to know where their shaders lie.
TEST(Effects, WorkAsLayersOfOtherModules)
{
    for (const QString effect :
         {"Rounded { radius: 20 }", "VariableBlur {}", "ReverseMask { mask: holes }"}) {
        tests::QmlView window("Rectangle { width: 100; height: 100; color: \"red\"; layer.enabled: true\n"
                              "Item { id: holes; width: 1; height: 1; layer.enabled: true; visible: false }\n"
                              "layer.effect: " +
                              effect + " }");
        EXPECT_GT(window.grabWindow().pixelColor(50, 50).hsvSaturation(), 200) << effect.toStdString();
    }
}

TEST(Effects, AppreciationJumpsUpWhileItIsHeld)
{
    tests::QmlView view("AppreciationPress { Rectangle { width: 20; height: 20 } }");
    const auto settles = [&](double size) {
        return QTest::qWaitFor([&] { return std::abs(view.value("size").toDouble() - size) < 0.001; });
    };
    EXPECT_EQ(view.value("implicitWidth"), 20);
    view.rootObject()->setProperty("pressed", true);
    EXPECT_TRUE(settles(2.4));
    EXPECT_LE(std::abs(view.value("tilt").toDouble()), 45.1);
    view.rootObject()->setProperty("pressed", false);
    EXPECT_TRUE(settles(1));
}

} // namespace tindrel
