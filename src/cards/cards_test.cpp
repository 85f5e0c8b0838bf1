#include "cards/cards.h"

#include "cards/generated_item.h"
#include "cards/studio_actions.h"
#include "service/fresh_service.h"
#include "services/diffusion/diffusion_engine.h"
#include "services/downloads.h"
#include "services/feeds.h"
#include "services/heavy_models.h"
#include "services/network.h"
#include "services/presenter.h"
#include "services/router.h"
#include "support/interface.h"
#include "support/outcome.h"
#include "support/secret_service.h"

#include <QTest>
#include <gtest/gtest.h>

namespace tindrel
{
namespace
{

struct SampleStudio : StudioActions {
    void useSeed(qint64) override {}
    void useTexts(const PromptSet &texts) override { prompt = texts.prompt; }
    QCoro::Task<bool> replacePrompts(QList<PromptSet>) override { co_return true; }
    void useAsStartingImage(const QString &) override {}
    void useAsControl(const QString &) override {}
    void createVideo(const GeneratedImage &) override {}

    QString prompt;
};

struct ResultCards : testing::Test {
    static void SetUpTestSuite() { tests::usePrivateBus(); }

    ResultCards() { tests::outcome(network.session.signIn(service::sampleEmail, service::samplePassword)); }

    std::unique_ptr<tests::QmlView> show(const QString &qml, StudioActions *studio,
                                         const QVariantMap &properties = {})
    {
        cards =
            std::make_unique<Cards>(network, uploads, downloads, feeds, engine, presenter, router, studio);
        return std::make_unique<tests::QmlView>("import Tindrel.Cards\n" + qml, properties,
                                                [this](QQmlEngine &qml) {
                                                    provide(qml, cards.get());
                                                    provide(qml, &feeds);
                                                    provide(qml, &router);
                                                });
    }

    service::FreshService service;
    Network network;
    JobBoard jobs;
    Downloads downloads{jobs};
    Uploads uploads{network.client, jobs};
    Router router;
    Presenter presenter;
    Feeds feeds{network.client, network.session, router};
    HeavyModels heavyModels;
    DiffusionEngine engine{jobs, heavyModels};
    std::unique_ptr<Cards> cards;
};

} // namespace

TEST_F(ResultCards, OfferWhatNeedsNoStudioWhereThereIsNone)
{
    const auto view = show("DreamImageFeedView { width: 900; height: 600 }", nullptr);
    const auto &published = feeds.generatedImagePaginator.items();
    ASSERT_TRUE(QTest::qWaitFor([&] { return !published.isEmpty(); }, 20'000));
    const QQuickItem *card = view->named(published.first().generatedImage.prompt);
    ASSERT_TRUE(card);
    for (const int x : {80, 100})
        QTest::mouseMove(view.get(), card->mapToScene({double(x), 100}).toPoint());
    view->click("Actions");
    const QQuickItem *offered = view->named("Report");
    ASSERT_TRUE(offered);
    for (const QQuickItem *action : offered->parentItem()->childItems())
        EXPECT_FALSE(action->isVisible() && action->property("text") == "Use Seed");
}

TEST_F(ResultCards, KeepAHiddenPromptForItsAuthor)
{
    struct Case {
        std::optional<bool> hidden;
        bool isOwn;
        bool showsPrompt; // in the card
        bool tells;       // in details and for reuse
    };
    const Case cases[] = {
        {{}, false, false, true},
        {false, false, true, true},
        {true, false, false, false},
        {true, true, false, true},
    };
    for (const Case &it : cases) {
        UserGeneratedImage published;
        published.generatedImage.prompt = "a fox, ";
        published.generatedImage.hidePrompt = it.hidden;
        published.user.id = it.isOwn ? QUuid(network.session.userId()) : QUuid::createUuid();
        SampleStudio studio;
        const auto view = show("Item {\nproperty var given\nproperty GeneratedItem item: "
                               "GeneratedItem { record: given }\n}",
                               &studio, {{"given", QVariant::fromValue(published)}});
        auto *item = view->value("item").value<GeneratedItem *>();
        ASSERT_TRUE(item);
        EXPECT_EQ(item->isOwn(), it.isOwn);
        EXPECT_EQ(item->showsPrompt(), it.showsPrompt);
        EXPECT_EQ(item->detailsQuotePrompt(), it.tells);
        EXPECT_EQ(item->name(), it.tells ? "a fox" : "Image by Anonymous");
        item->useSettings();
        EXPECT_EQ(studio.prompt, it.tells ? "a fox" : "");
    }
}

} // namespace tindrel
