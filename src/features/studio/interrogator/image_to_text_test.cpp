/*
 * Runs the page against a local service with sample pictures, from the file request to the text.
 * The fixture signs in, opens the page in the studio panel and answers each file request with the
 * path in file. It gathers the texts that appear, and requests() counts what the service was
 * asked, so tests can tell at which stage a run stands.
 */
#include "features/studio/interrogator/image_to_text.h"

#include "features/studio/keyframes/prompts.h"
#include "service/fresh_service.h"
#include "service/sample_pictures.h"
#include "services/network.h"
#include "services/presenter.h"
#include "services/router.h"
#include "services/uploads.h"
#include "support/outcome.h"
#include "support/secret_service.h"

#include <gtest/gtest.h>

namespace tindrel
{
namespace
{

struct ImageToTextTest : testing::Test {
    static void SetUpTestSuite() { tests::usePrivateBus(); }

    ImageToTextTest()
    {
        tests::outcome(network.session.signIn(service::sampleEmail, service::samplePassword));
        presenter.studio.open(studio::ClipInterrogator{});
        QObject::connect(&presenter, &Presenter::fileRequested, &presenter,
                         [this] { presenter.answerFileRequest({QUrl::fromLocalFile(file)}); });
        QObject::connect(&page, &ImageToText::changed, &page, [this] {
            // begin() emits changed() too, with no text yet; those are left out.
            if (!page.result().isEmpty())
                texts.append(page.result());
        });
    }

    void select(int number)
    {
        // File and path must be ready before selectImage(), since the request is answered straight
        // from its signal.
        file = service.folder.filePath(QString("%1.png").arg(number));
        service::samplePicture(number, {400, 400}).save(file);
        page.selectImage();
    }

    qsizetype requests() const
    {
        return std::ranges::count_if(service.service.received(), [](const service::Request &request) {
            // Whatever follows this prefix counts as well.
            return request.path.startsWith("/v1/dream/predictions");
        });
    }

    service::FreshService service;
    Network network;
    JobBoard jobs;
    Uploads uploads{network.client, jobs};
    Router router;
    Presenter presenter;
    Prompts prompts{router, presenter};
    ImageToText page{network.client, uploads, presenter, prompts};
    QString file;
    QStringList texts;
};

} // namespace

TEST_F(ImageToTextTest, ThePictureChosenLastCounts)
{
    select(3);
    // Picture 3 has got as far as a prediction, while 4 is overtaken right after its choice, so
    // two stages are covered.
    ASSERT_TRUE(QTest::qWaitFor([&] { return requests() == 1; }));
    select(4);
    select(5);
    ASSERT_TRUE(QTest::qWaitFor([&] { return page.loading()->ready(); }, 20'000));
    // A late text for 3 or 4 would be appended and make the list longer than one.
    QTest::qWait(1500); // for a slower answer
    EXPECT_EQ(texts, QStringList{service::samplePrompt(5)});
}

TEST_F(ImageToTextTest, TheTextIsForTheKeyframeThatIsEdited)
{
    generation::parameters.reset();
    prompts.setPrompt("dawn");
    // Only on the video page does the edited prompt follow the active keyframe; elsewhere it is
    // the first.
    router.open(routes::Generate{GenerateMode::video});
    prompts.add();
    prompts.setNegativePrompt("rain");
    prompts.toggleSwizzle("Vaporwave Art");
    select(3);
    ASSERT_TRUE(QTest::qWaitFor([&] { return page.loading()->ready(); }, 20'000));
    page.usePrompt();
    // The first keyframe, the negative prompt and the style stay as they were; only the words of
    // the second are replaced.
    EXPECT_EQ(prompts.value(0, "prompt"), "dawn");
    EXPECT_EQ(prompts.edited().promptSet, (PromptSet{service::samplePrompt(3), "rain"}));
    EXPECT_EQ(prompts.swizzles(), QStringList{"Vaporwave Art"});
    EXPECT_FALSE(presenter.studio.isOpen());
}

TEST_F(ImageToTextTest, AFileThatIsNoPictureIsNamedAsTheReason)
{
    file = service.folder.filePath("notes.png");
    // Creates an empty file, a picture by its name only.
    ASSERT_TRUE(QFile(file).open(QFile::WriteOnly));
    page.selectImage();
    ASSERT_TRUE(QTest::qWaitFor([&] { return presenter.notificationShown(); }));
    EXPECT_EQ(presenter.notification().headline, "Could not open image");
    EXPECT_TRUE(page.image().isNull());
    EXPECT_FALSE(page.loading()->active());
}

TEST_F(ImageToTextTest, NobodyAsksAnyMoreOnceThePageIsLeft)
{
    select(3);
    ASSERT_TRUE(QTest::qWaitFor([&] { return requests() == 2; }));
    presenter.studio.close();
    QTest::qWait(1500);
    // A run that went on asking would have raised the count during the wait.
    EXPECT_EQ(requests(), 2);
    EXPECT_TRUE(page.image().isNull());
    EXPECT_FALSE(page.loading()->active());
}

} // namespace tindrel
