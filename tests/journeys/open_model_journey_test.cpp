#include "journeys/journey.h"
#include "records/library_files.h"

using namespace tindrel;

namespace
{

struct OpenModelJourney : tests::Journey {
    OpenModelJourney() { QDir(imageLibraryFolder()).removeRecursively(); }
    ~OpenModelJourney() override { generation::openModel.reset(); }

    ImageLibrary &images() { return *app->diffusion.images(); }

    void makePicture(int count)
    {
        press(Qt::Key_Return, Qt::ControlModifier);
        if (!app->diffusion.isModelInstalled()) {
            ASSERT_TRUE(shows("Confirm"));
            look("turbo-download");
            click("Confirm");
        }
        ASSERT_TRUE(comesTrue([&] { return images().count() == count; }));
    }

    qsizetype downloads()
    {
        return std::ranges::count_if(service.service.received(), [](const service::Request &request) {
            return request.path.startsWith("/hub");
        });
    }
};

} // namespace

TEST_F(OpenModelJourney, SdxlTurboDrawsACityAndNeedsNoSecondDownload)
{
    start();
    signIn();
    click("Generate");
    ASSERT_TRUE(reaches("generate/image"));
    app->presenter.studio.open("aiSettings");
    tests::named(*window, "AI Model")->forceActiveFocus(Qt::TabFocusReason); // scrolls to it
    click("AI Model");
    look("turbo-menu");
    click("SDXL Turbo");
    ASSERT_TRUE(reads("SDXL Turbo"));
    look("turbo-settings");
    press(Qt::Key_Escape);
    ASSERT_TRUE(hides("AI Model"));
    type("a city at night");
    look("turbo-prompt");
    makePicture(1);
    ASSERT_EQ(images().count(), 1);
    EXPECT_FALSE(images().items().first().model);
    look("turbo-picture");
    const qsizetype before = downloads();
    EXPECT_GT(before, 0);

    quit();
    start();
    click("Generate");
    ASSERT_TRUE(reaches("generate/image"));
    makePicture(2);
    look("turbo-again");
    EXPECT_EQ(downloads(), before);
}
