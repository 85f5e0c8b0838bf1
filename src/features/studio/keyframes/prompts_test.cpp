/*
 * Drives the list of prompts through its public calls and reads the outcome back from the list's
 * rows and the global generation settings. Each test starts on a video route with three keyframes,
 * the second of them active, so "edited" first means "noon". Tests that change the route or the
 * active index show which prompt a call reaches; the others follow the way back to typed words,
 * the bounds of the list and the question before clearing.
 */
#include "features/studio/keyframes/prompts.h"

#include "services/presenter.h"
#include "services/router.h"
#include "support/outcome.h"

#include <QAbstractItemModelTester>
#include <QTest>
#include <gtest/gtest.h>

namespace tindrel
{
namespace
{

GenerationPrompt promptOf(const QString &text, qint64 seed)
{
    GenerationPrompt prompt;
    prompt.promptSet.prompt = text;
    prompt.seed = seed;
    return prompt;
}

// The members are built before the constructor's body runs, so the list and its model tester are
// there already when the parameters are set and must take that in as a change. The list is given
// the router and the presenter, which is why both are declared before it.
struct PromptsTest : testing::Test {
    PromptsTest()
    {
        GenerationParameter parameters;
        parameters.prompts = {promptOf("dawn", 1), promptOf("noon", 2), promptOf("dusk", 3)};
        generation::parameters.set(parameters);
        generation::activePromptIndex.set(1);
        router.open(routes::Generate{GenerateMode::video});
    }

    // Ids are looked up by row at the moment of the call; after a removal the same row may hold
    // another keyframe.
    QUuid id(int row) const { return prompts.value(row, "promptID").toUuid(); }
    QStringList texts() const
    {
        QStringList texts;
        for (int row = 0; row < prompts.count(); ++row)
            texts.append(prompts.value(row, "prompt").toString());
        return texts;
    }

    Router router;
    Presenter presenter;
    Prompts prompts{router, presenter};
    QAbstractItemModelTester tester{&prompts};
};

} // namespace

TEST_F(PromptsTest, AVideoBeginsWithAPictureThatWasMadeInAStyle)
{
    // The first prompt ends in a separator with no style behind it, the second names one. Either
    // way the first row must offer a picture.
    for (const QString prompt : {"a fox, ", "a fox, Vaporwave Art"}) {
        GeneratedImage image;
        image.prompt = prompt;
        image.seed = 7;
        prompts.startFrom(image);
        EXPECT_FALSE(prompts.value(0, "pictureURL").toUrl().isEmpty()) << prompt.toStdString();
    }
}

TEST_F(PromptsTest, EditsTheActiveKeyframeOfAVideoAndElsewhereTheFirstPrompt)
{
    EXPECT_EQ(prompts.prompt(), "noon");
    prompts.setPrompt("high noon");
    EXPECT_EQ(texts(), (QStringList{"dawn", "high noon", "dusk"}));

    // The active index is still 1 on these routes, yet only the first text may change and "high
    // noon" has to survive.
    const Route others[] = {routes::Generate{GenerateMode::image},
                            routes::Generate{GenerateMode::sphereImage}, routes::Explore{ExploreMode::image}};
    for (const Route &route : others) {
        router.open(route);
        prompts.setPrompt("dawn");
        // The trailing separator is dropped on the way in: "a fox, " is stored as "a fox".
        prompts.useTexts({"a fox, ", "blurry"});
        prompts.useSeed(42);
        EXPECT_EQ(texts(), (QStringList{"a fox", "high noon", "dusk"})) << router.path().toStdString();
        EXPECT_EQ(prompts.edited().seed, 42);
        // The seed of the parameters as a whole follows that of the first prompt.
        EXPECT_EQ(generation::parameters.value().seed, 42);
    }
}

TEST_F(PromptsTest, TypedWordsComeBackAfterThoseOfPictures)
{
    const QString style = Prompts::styles().first().toMap()["text"].toString();
    // Two uses in a row, because what returns must be the typed "noon" and not "a fox", the words
    // of the first use.
    const auto useTwo = [&] {
        prompts.setPrompt("noon");
        prompts.useTexts({"a fox", "blurry"});
        prompts.useTexts({"a wolf", "dark"});
    };
    prompts.toggleSwizzle(style);
    prompts.setNegativePrompt("clouds");
    useTwo();
    prompts.takeBackTexts();
    EXPECT_EQ(prompts.edited().promptSet, (PromptSet{"noon", "clouds"}));
    EXPECT_EQ(prompts.swizzles(), QStringList{style});
    // The words were handed back already, so a second call leaves the prompt as it is.
    prompts.takeBackTexts();
    EXPECT_EQ(prompts.prompt(), "noon") << "once";

    // The style is switched off between two descriptions. Only the words go back to "noon"; the
    // style stays off, although it was on when they were typed.
    prompts.useDescription("a boat");
    prompts.toggleSwizzle(style); // off
    prompts.useDescription("a fox");
    prompts.takeBackTexts();
    EXPECT_EQ(prompts.prompt(), "noon");
    EXPECT_EQ(prompts.swizzles(), QStringList()) << "as chosen in between";

    GeneratedImage image;
    image.prompt = "a boat, ";
    const std::pair<const char *, std::function<void()>> uses[] = {
        {"a video begins", [&] { prompts.startFrom(image); }},
        {"a picture is described", [&] { prompts.useDescription("a boat"); }},
        {"one after the other",
         [&] { prompts.startFrom(image), prompts.startFrom(image), prompts.useDescription("a fox"); }},
    };
    for (const auto &[use, happens] : uses) {
        // The words return only to the prompt that is edited, and startFrom() makes the first one
        // active, so "dawn" has to be typed there.
        prompts.select(id(0));
        prompts.setPrompt("dawn");
        happens();
        EXPECT_NE(prompts.prompt(), "dawn") << use;
        prompts.takeBackTexts();
        EXPECT_EQ(prompts.prompt(), "dawn") << use;
    }
    // startFrom() wrote "a boat" into all three keyframes, and taking back undoes that in the
    // first alone.
    EXPECT_EQ(texts(), (QStringList{"dawn", "a boat", "a boat"})) << "only the first one's";

    const std::pair<const char *, std::function<void()>> reasons[] = {
        {"something was typed since", [&] { prompts.setPrompt("a wolf at night"); }},
        {"another prompt is edited", [&] { prompts.select(id(0)); }},
        {"another account is signed in", [&] { prompts.forgetTexts(); }},
    };
    // Each reason comes after the words were replaced and must close the way back, so the texts
    // are compared from just before the call.
    for (const auto &[reason, happens] : reasons) {
        prompts.select(id(1));
        useTwo();
        happens();
        const QStringList before = texts();
        prompts.takeBackTexts();
        EXPECT_EQ(texts(), before) << reason;
    }
}

TEST_F(PromptsTest, KeyframesComeAndGo)
{
    // The copy of the active "noon" goes to the end as row 3, with an id of its own, and becomes
    // active.
    prompts.duplicate();
    EXPECT_EQ(texts(), (QStringList{"dawn", "noon", "dusk", "noon"}));
    EXPECT_EQ(prompts.activeIndex(), 3);
    EXPECT_NE(id(3), id(1));

    // The active keyframe moves up from row 3 to row 2, and the index has to move with it to stay
    // on the same one.
    prompts.remove(id(1)); // before the active one
    EXPECT_EQ(texts(), (QStringList{"dawn", "dusk", "noon"}));
    EXPECT_EQ(prompts.activeIndex(), 2);

    prompts.select(id(1));
    prompts.remove(id(2)); // behind it
    EXPECT_EQ(prompts.activeIndex(), 1);

    prompts.remove(id(1)); // itself
    EXPECT_EQ(prompts.activeIndex(), 0);
    prompts.remove(id(0));
    EXPECT_EQ(texts(), QStringList{"dawn"}) << "one stays";
}

TEST_F(PromptsTest, ClearsAllButTheFirstOnceTheUserAgrees)
{
    // Refusal is tried first, since agreeing leaves nothing to clear. The wait of zero lets the
    // event loop run, so that the answer can reach the waiting task.
    for (const bool agrees : {false, true}) {
        prompts.clearAll();
        ASSERT_TRUE(presenter.questionWaits());
        presenter.answerToast(agrees);
        QTest::qWait(0);
        EXPECT_EQ(prompts.count(), agrees ? 1 : 3);
    }
    EXPECT_EQ(prompts.activeIndex(), 0);
}

TEST_F(PromptsTest, AVideosTextsReplaceAllKeyframesButNeverByNothing)
{
    prompts.replaceAll({});
    EXPECT_EQ(prompts.count(), 3);
    // Index 2 would lie behind the end of the new list of two, so it must fall back to 0.
    generation::activePromptIndex.set(2);
    prompts.replaceAll({{"one, ", {}}, {"two", "three"}});
    EXPECT_EQ(texts(), (QStringList{"one", "two"}));
    EXPECT_EQ(prompts.activeIndex(), 0) << "one of them can be previewed at once";
}

// Reading an empty list gives empty words and duplicating does nothing; the first text that is set
// creates the prompt.
TEST_F(PromptsTest, AnEmptyListIsFilledByTheFirstWord)
{
    GenerationParameter none;
    none.prompts.clear();
    generation::parameters.set(none);
    EXPECT_EQ(prompts.prompt(), "");
    prompts.duplicate();
    prompts.setPrompt("a start");
    EXPECT_EQ(texts(), QStringList{"a start"});
}

} // namespace tindrel
