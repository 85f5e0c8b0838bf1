#include "features/studio/panel/prompt_panel.h"

#include "features/studio/keyframes/prompts.h"
#include "features/studio/panel/conditioning.h"
#include "service/fresh_service.h"
#include "services/heavy_models.h"
#include "services/presenter.h"
#include "services/router.h"

#include <QSignalSpy>
#include <QTest>
#include <gtest/gtest.h>

namespace tindrel
{
namespace
{

using namespace std::chrono_literals;

struct PromptPanelTest : testing::Test {
    PromptPanelTest()
    {
        generation::parameters.reset();
        generation::activePromptIndex.reset();
    }

    QStringList tabs() const
    {
        QStringList tabs;
        for (const QVariant &mode : panel.visibleModes())
            tabs.append(PromptPanel::titleOf(mode.value<PromptPanel::Mode>()));
        return tabs;
    }

    // What the panel asks next.
    Toast question(const std::function<void()> &press)
    {
        QSignalSpy asked(&presenter, &Presenter::toastChanged);
        press();
        EXPECT_TRUE(!asked.isEmpty() || asked.wait());
        EXPECT_TRUE(presenter.questionWaits());
        return presenter.toast();
    }

    service::FreshService service{[](service::Service &host) {
        const service::Response archive{200, QByteArray(2'500'000, 'x')};
        host.on("GET", "/**", [archive](const auto &) { return archive; }, service::Access::everyone);
    }};
    JobBoard jobs;
    Router router;
    Presenter presenter;
    HeavyModels models;
    DiffusionEngine engine{jobs, models};
    Prompts prompts{router, presenter};
    Conditioning conditioning{engine, presenter};
    PromptPanel panel{engine, prompts, conditioning, presenter, router};
};

QImage picture(QColor color)
{
    QImage image(64, 64, QImage::Format_RGB32);
    image.fill(color);
    return image;
}

} // namespace

TEST_F(PromptPanelTest, OffersTheTabsOfItsRoute)
{
    struct Case {
        routes::Generate route;
        bool hasControlImage;
        QStringList tabs;
    };
    const Case cases[] = {
        {{GenerateMode::image}, false, {"Prompt", "Image"}},
        {{GenerateMode::image}, true, {"Prompt", "Image", "Control"}},
        {{GenerateMode::sphereImage}, false, {"Prompt", "Image", "Control"}},
        {{GenerateMode::sphereVideo}, false, {"Prompt", "Image", "Control", "Video", "Keyframe"}},
    };
    for (const Case &it : cases) {
        router.open(it.route);
        engine.setControlImage(it.hasControlImage ? picture(Qt::white) : QImage());
        EXPECT_EQ(tabs(), it.tabs) << router.path().toStdString();
    }
}

TEST_F(PromptPanelTest, ShowsTheTabWhoseControlsAreOpen)
{
    router.open(routes::Generate{GenerateMode::image});
    engine.setControlImage(picture(Qt::white));
    panel.selectMode(PromptPanel::Control);
    conditioning.removeControlImage();
    EXPECT_EQ(tabs(), QStringList({"Prompt", "Image", "Control"}));
    panel.selectMode(PromptPanel::Prompt);
    EXPECT_EQ(tabs(), QStringList({"Prompt", "Image"}));
}

TEST_F(PromptPanelTest, OpensTheKeyframeTabWhenTheKindOfVideoChanges)
{
    router.open(routes::Generate{GenerateMode::image});
    router.open(routes::Generate{GenerateMode::video, VideoMode::simple});
    EXPECT_EQ(panel.mode(), PromptPanel::Keyframe);
    panel.selectMode(PromptPanel::Prompt);
    router.open(routes::Generate{GenerateMode::video, VideoMode::advanced});
    EXPECT_EQ(panel.mode(), PromptPanel::Prompt);
    panel.selectMode(PromptPanel::Video);
    router.open(routes::Generate{GenerateMode::image});
    EXPECT_EQ(panel.mode(), PromptPanel::Prompt) << "a picture has no frames";
}

TEST_F(PromptPanelTest, ADeclinedDownloadChangesNothing)
{
    router.open(routes::Generate{GenerateMode::image});
    conditioning.lend(picture(Qt::red));
    const qint64 seed = generation::parameters.value().seed;
    const auto generate = [&] { panel.startGeneration(); };
    EXPECT_EQ(question(generate).headline, "Large Download");
    question(generate); // the first one is answered with a no
    QTest::qWait(0);
    presenter.dismissToast();
    QTest::qWait(0);
    EXPECT_FALSE(engine.busy());
    EXPECT_EQ(generation::parameters.value().seed, seed);
    EXPECT_FALSE(engine.startImage().isNull());
}

TEST_F(PromptPanelTest, TellsBeforeADownloadWhatMemoryTheModelNeeds)
{
    router.open(routes::Generate{GenerateMode::image});
    generation::openModel.set(DiffusionModel::sdxlTurbo);
    const QString message = question([&] { panel.startGeneration(); }).message;
    generation::openModel.reset();
    EXPECT_TRUE(message.contains("gigabyte of memory")) << message.toStdString();
    presenter.dismissToast();
}

TEST_F(PromptPanelTest, TellsHowLargeADownloadIsIfTheHostSaysSoInTime)
{
    router.open(routes::Generate{GenerateMode::image});
    const QString archive = archiveURL(defaultModel)->path();
    const std::pair<service::Fault, QString> cases[] = {
        {{}, "2.5 megabyte"}, {{.delay = 1min}, "3.6 gigabyte"}, {{.status = 500}, "3.6 gigabyte"}};
    for (const auto &[fault, size] : cases) {
        service->clearFaults();
        service->inject(archive, fault);
        const QString message = question([&] { panel.startGeneration(); }).message;
        EXPECT_TRUE(message.startsWith("A one-time " + size + " download")) << message.toStdString();
    }
    presenter.dismissToast();
}

TEST_F(PromptPanelTest, AsksNobodyWhoHasLeftThePageMeanwhile)
{
    router.open(routes::Generate{GenerateMode::image});
    panel.startGeneration();
    router.open(routes::Chat());
    QTest::qWait(500);
    EXPECT_FALSE(presenter.questionWaits());
}

TEST_F(PromptPanelTest, SaysAtOnceThatAControlImageAloneIsNoVideo)
{
    router.open(routes::Generate{GenerateMode::video, VideoMode::advanced});
    engine.setControlImage(picture(Qt::white));
    panel.confirmRender();
    EXPECT_EQ(presenter.toast().headline, "No starting image");
    presenter.dismissToast();
    generation::enableControl.set(false);
    panel.confirmRender();
    EXPECT_EQ(presenter.toast().headline, "Render Movie");
    presenter.dismissToast();
    generation::enableControl.reset();
}

TEST_F(PromptPanelTest, SaysAtOnceThatAModelMakesNoVideos)
{
    router.open(routes::Generate{GenerateMode::video, VideoMode::simple});
    generation::model.set(AIModel::stableDiffusionV1_5macOS);
    panel.confirmRender();
    generation::model.reset();
    EXPECT_EQ(presenter.toast().headline, "Stable Diffusion 1.5 can't render videos");
    presenter.dismissToast();
    EXPECT_FALSE(engine.busy());
}

TEST_F(PromptPanelTest, TheLastChoiceOfAPictureCounts)
{
    const QTemporaryDir folder;
    QImage large(6000, 4000, QImage::Format_RGB32);
    large.fill(Qt::red);
    const QStringList files{folder.filePath("large.png"), folder.filePath("small.png")};
    ASSERT_TRUE(large.save(files[0]) && picture(Qt::green).save(files[1]));
    for (const QString &file : files) {
        conditioning.pickImage();
        presenter.answerFileRequest({QUrl::fromLocalFile(file)});
    }
    ASSERT_TRUE(QTest::qWaitFor([&] { return conditioning.hasStartingImage(); }));
    threadsFor<Computing>().waitForDone(); // the large one is there, too
    QTest::qWait(100);
    EXPECT_EQ(engine.startImage().size(), QSize(64, 64));
}

TEST_F(PromptPanelTest, OnlyAPhotosOutlinesAreDrawnForAVideo)
{
    const auto sketch = [&] {
        conditioning.openSketch();
        std::get<studio::Draw>(*presenter.studio.route()).image(picture(Qt::white));
    };
    sketch();
    EXPECT_FALSE(engine.controlIsPhoto());
    conditioning.lend(picture(Qt::red));
    EXPECT_TRUE(engine.controlIsPhoto());
    sketch();
    EXPECT_FALSE(engine.controlIsPhoto());

    const QTemporaryDir folder;
    ASSERT_TRUE(picture(Qt::red).save(folder.filePath("photo.png")));
    for (const bool isRaw : {true, false}) { // its outlines are drawn when it is picked, or for the video
        generation::rawControlInput.set(isRaw);
        QSignalSpy picked(&conditioning, &Conditioning::controlPicked);
        conditioning.pickControl();
        presenter.answerFileRequest({QUrl::fromLocalFile(folder.filePath("photo.png"))});
        ASSERT_TRUE(picked.wait());
        EXPECT_EQ(engine.controlIsPhoto(), isRaw);
    }
    generation::rawControlInput.reset();
}

TEST_F(PromptPanelTest, WhatWasChosenStaysAndWhatWasLentGoes)
{
    conditioning.lend(picture(Qt::red));
    conditioning.openSketch();
    std::get<studio::Draw>(*presenter.studio.route()).image(picture(Qt::white));
    EXPECT_FALSE(presenter.studio.isOpen());
    conditioning.takeBack();
    EXPECT_TRUE(engine.startImage().isNull());
    EXPECT_EQ(engine.controlImage(), picture(Qt::white));

    conditioning.applyThreshold(0.5); // the sketch is what the lines are drawn from
    ASSERT_TRUE(QTest::qWaitFor([&] { return engine.controlImage().size() == QSize(512, 512); }));
    conditioning.invertControlImage();
    conditioning.removeControlImage();
    conditioning.applyThreshold(0.9);
    EXPECT_EQ(generation::edgeThreshold.value(), 0.5) << "nothing to draw";
}

} // namespace tindrel
