#include "support/interface.h"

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

} // namespace tindrel
