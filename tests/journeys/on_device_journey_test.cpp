#include "journeys/journey.h"

#include <QClipboard>
#include <QGuiApplication>
#include <QSemaphore>

using namespace tindrel;

using OnDeviceJourney = tests::Journey;

TEST_F(OnDeviceJourney, APromptItsAnswerAndTheSameAfterARestart)
{
    start();
    signIn();
    QSemaphore filmIsReady;
    launch(app->heavyModels.run(std::make_shared<Job>(app->jobs.start("Film")),
                                [&](LoadedModels &) { filmIsReady.acquire(); }));
    app->router.open("chat/onDevice");
    EXPECT_TRUE(reads("Waiting for another model"));
    filmIsReady.release();
    ASSERT_TRUE(reads("Loaded id(\"mlx-community/Phi-3-mini-4k-instruct-4bit-no-q-embed\").  Weights: 0M"));
    look("on-device-empty");
    click("generate");
    ASSERT_TRUE(comesTrue([&] { return tests::named(*window, "Copy Output")->isEnabled(); }));
    ASSERT_TRUE(comesTrue([&] { return tests::named(*window, "generate")->isEnabled(); }));
    look("on-device-answer");
    click("Plain");
    look("on-device-plain");
    click("Copy Output");
    const QString answer = QGuiApplication::clipboard()->text();
    EXPECT_TRUE(answer.startsWith("Here is a **floor plan**:")) << answer.toStdString();
    EXPECT_TRUE(reads(answer));

    window->setMinimumSize({});
    window->resize(640, 400);
    ASSERT_TRUE(comesTrue([this] { return window->contentItem()->height() == 400; }));
    const QQuickItem *button = tests::named(*window, "generate");
    const QQuickItem *tab = tests::named(*window, "On Device");
    EXPECT_LT(button->mapToScene({0, button->height()}).y(), tab->mapToScene({}).y());
    const QQuickItem *text = tests::named(*window, answer);
    const qreal place = text->mapToItem(button, QPointF()).y();
    press(Qt::Key_PageDown);
    EXPECT_LT(text->mapToItem(button, QPointF()).y(), place) << "the keys scroll the answer";
    look("on-device-small");

    const auto isThere = [&] { return tests::named(*window, "Copy Output")->isEnabled(); };
    app->router.open("explore/image");
    ASSERT_TRUE(shows("Explore"));
    app->router.goBack();
    EXPECT_TRUE(isThere());

    quit();
    const qsizetype before = service.service.received().size();
    start();
    ASSERT_TRUE(reaches("explore/video"));
    app->router.open("chat/onDevice");
    ASSERT_TRUE(reads("Loaded id(\"mlx-community/Phi-3-mini-4k-instruct-4bit-no-q-embed\").  Weights: 0M"));
    const auto isFromHub = [](const service::Request &request) { return request.path.startsWith("/hub"); };
    EXPECT_TRUE(std::ranges::none_of(service.service.received().mid(before), isFromHub));

    click("generate");
    ASSERT_TRUE(comesTrue(isThere));
    app->network.session.signOut();
    ASSERT_TRUE(reaches("auth/checkEmail"));
    signIn();
    app->router.open("chat/onDevice");
    EXPECT_FALSE(isThere()) << "it was another account's";
}
