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

    SettingsStore::standard().setValue("test_frames", "unreadable");
    view.rootObject()->setProperty("stored", 12);
    EXPECT_EQ(SettingsStore::standard().value("test_frames.damaged"), "unreadable");
}

TEST(StoredValue, KnowsWhatIsDeclaredForOthers)
{
    tests::QmlView view(R"(Item {
        property alias cells: cells.value
        property alias root: root.value
        StoredValue { id: cells; key: "cell_size_multipler" }
        StoredValue { id: root; key: "root_mode" }
    })");
    EXPECT_EQ(view.value("cells"), 1);
    EXPECT_EQ(view.value("root"), false);
}

namespace
{
struct Camera {
    QList<double> offset{0, 0};
    std::optional<double> rotation;
    bool operator==(const Camera &) const = default;
};
BOOST_DESCRIBE_STRUCT(Camera, (), (offset, rotation))
const Setting<Camera> camera{"test_camera"};
} // namespace

TEST(StoredValue, ReachesAFieldOfARecord)
{
    tests::QmlView view(R"(Item {
        property alias up: up.value
        property alias rotation: rotation.value
        function reset() { rotation.reset(); }
        StoredValue { id: up; key: "test_camera"; field: "offset.1" }
        StoredValue { id: rotation; key: "test_camera"; field: "rotation" }
    })");
    EXPECT_EQ(view.value("up"), 0);
    EXPECT_FALSE(view.value("rotation").isValid());
    view.rootObject()->setProperty("up", 12.5);
    view.rootObject()->setProperty("rotation", 90);
    EXPECT_EQ(camera.value(), (Camera{{0, 12.5}, 90}));
    view.rootObject()->setProperty("up", "high");
    EXPECT_EQ(camera.value().offset[1], 12.5);
    QMetaObject::invokeMethod(view.rootObject(), "reset");
    EXPECT_EQ(camera.value(), (Camera{{0, 12.5}, {}}));
}

} // namespace tindrel
