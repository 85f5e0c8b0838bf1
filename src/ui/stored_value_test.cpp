#include "core/setting.h"
#include "support/interface.h"

#include <gtest/gtest.h>

namespace tindrel
{

static const Setting<int> frames{"test_frames", 24, {{1, 60}}};

TEST(StoredValue, FollowsItsSettingAndRefusesWhatItCannotHold)
{
    tests::QmlView view(R"(Item {
        property alias stored: stored.value
        property var range: [stored.lowest, stored.highest]
        StoredValue { id: stored; key: "test_frames" }
    })");
    EXPECT_EQ(view.value("stored"), 24);
    EXPECT_EQ(view.value("range").toList(), (QVariantList{1, 60}));
    frames.set(30);
    EXPECT_EQ(view.value("stored"), 30);
    view.rootObject()->setProperty("stored", 48);
    EXPECT_EQ(frames.value(), 48);
    view.rootObject()->setProperty("stored", "many");
    EXPECT_EQ(frames.value(), 48);
}

} // namespace tindrel
