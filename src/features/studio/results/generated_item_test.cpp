#include "features/studio/results/generated_item.h"

#include "features/studio/studio.h"
#include "service/fresh_service.h"
#include "services/downloads.h"
#include "services/feeds.h"
#include "services/heavy_models.h"
#include "services/network.h"
#include "services/presenter.h"
#include "services/router.h"
#include "support/interface.h"
#include "support/outcome.h"
#include "support/secret_service.h"

#include <gtest/gtest.h>

namespace tindrel
{

TEST(GeneratedItem, KeepsAHiddenPromptForItsAuthor)
{
    tests::usePrivateBus();
    service::FreshService service;
    Network network;
    JobBoard jobs;
    Downloads downloads(jobs);
    Uploads uploads(network.client, jobs);
    Router router;
    Presenter presenter;
    Feeds feeds(network.client, network.session, router);
    HeavyModels models;
    DiffusionEngine engine(jobs, models);
    Studio studio(network, uploads, downloads, feeds, engine, presenter, router);
    tests::outcome(network.session.signIn(service::sampleEmail, service::samplePassword));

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
        tests::QmlView view("import Tindrel.Studio\nItem {\nproperty var given\nproperty GeneratedItem item: "
                            "GeneratedItem { record: given }\n}",
                            {{"given", QVariant::fromValue(published)}},
                            [&](QQmlEngine &qml) { studio.provideTo(qml); });
        auto *item = view.value("item").value<GeneratedItem *>();
        ASSERT_TRUE(item);
        EXPECT_EQ(item->isOwn(), it.isOwn);
        EXPECT_EQ(item->showsPrompt(), it.showsPrompt);
        EXPECT_EQ(item->renderDetails().contains("a fox"), it.tells);
        studio.prompts.setPrompt("");
        item->useSettings();
        EXPECT_EQ(studio.prompts.prompt(), it.tells ? "a fox" : "");
    }
}

} // namespace tindrel
