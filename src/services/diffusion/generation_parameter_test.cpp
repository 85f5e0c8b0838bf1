/*
 * Checks the rules that stored settings, prompts, cyclic choices and keyframe moves have to keep.
 * Most cases build a value, change one part of it and look at the effect. The GenerationSettings
 * cases write to settings outside the test itself, so they reset what they would otherwise leave
 * behind for later cases.
 */
#include "core/cyclic.h"
#include "services/diffusion/generation_settings.h"
#include "services/diffusion/prompt_style.h"

#include <QPainter>
#include <gtest/gtest.h>

namespace tindrel
{

static GenerationPrompt lighthouse()
{
    GenerationPrompt prompt;
    prompt.promptSet = {"a lighthouse", "people"};
    prompt.seed = 7;
    return prompt;
}

TEST(GenerationParameter, StoredOnesMayLackTheStrengthOnly)
{
    QJsonObject json = encode(GenerationParameter()).toObject();
    // The strength is optional, so its absence decodes to none and not to the default of 0.8.
    json.remove("imageStrength");
    EXPECT_FALSE(decode<GenerationParameter>(json).imageStrength);
    // The strength is already gone from json, which was just shown to be harmless; what throws
    // here is the lack of the second key.
    for (const char *key : {"prompts", "seed", "stepCount", "scheduler"}) {
        QJsonObject incomplete = json;
        incomplete.remove(key);
        EXPECT_THROW(decode<GenerationParameter>(incomplete), CodingError) << key;
    }
    // The scheduler is stored by name, and a name outside the enumeration must fail instead of
    // falling back to a default.
    json["scheduler"] = "ddim";
    EXPECT_THROW(decode<GenerationParameter>(json), CodingError);
}

TEST(GenerationPrompt, QuotesItsStyles)
{
    GenerationPrompt prompt = lighthouse();
    EXPECT_EQ(prompt.fullPromptSet(), (PromptSet{"a lighthouse, ", "people"}));
    prompt.swizzles = {"x", "y"};
    EXPECT_EQ(prompt.fullPromptSet().prompt, "a lighthouse, x,y");
}

TEST(GenerationPrompt, KeepsItsResultUntilItSaysSomethingElse)
{
    GenerationPrompt prompt = lighthouse();
    EXPECT_FALSE(prompt.matchingImage());
    GeneratedImage image;
    // Ends in the separator that fullPromptSet adds even without styles; without it the texts
    // would differ and nothing would match.
    image.prompt = "a lighthouse, ";
    image.negativePrompt = "people";
    image.seed = 7;
    prompt.generatedImage = image;
    EXPECT_EQ(prompt.matchingImage(), image);

    // Each change starts from the matching prompt again, so seed, styles and negative text are
    // each shown to break the match alone.
    GenerationPrompt changed = prompt;
    changed.seed = 8;
    EXPECT_FALSE(changed.matchingImage());
    changed = prompt;
    changed.swizzles = {"x"};
    EXPECT_FALSE(changed.matchingImage());
    changed = prompt;
    changed.promptSet.negativePrompt.clear();
    EXPECT_FALSE(changed.matchingImage());
}

TEST(GenerationSettings, TheEditedPromptIsOneOfTheList)
{
    // The stored list is expected to hold one prompt, so 0 is the one valid position, with -1 and
    // 1 just outside on either side.
    for (const int index : {-1, 1}) {
        generation::activePromptIndex.set(index);
        EXPECT_FALSE(generation::activePrompt());
    }
    generation::activePromptIndex.set(0);
    EXPECT_EQ(generation::activePrompt(), 0);
    generation::activePromptIndex.reset();
}

TEST(GenerationSettings, OldOnesMoveToTheCurrentModelOnce)
{
    // An epoch other than 1 leaves the chosen model alone. With 1 the model goes back to the
    // default and the epoch moves to 2, which makes a second call do nothing.
    generation::model.set(AIModel::brannow_2_2_Max);
    generation::moveToCurrentModel();
    EXPECT_EQ(generation::model.value(), AIModel::brannow_2_2_Max);
    generation::modelResetEpoch.set(1);
    generation::moveToCurrentModel();
    EXPECT_EQ(generation::model.value(), defaultModel);
    EXPECT_EQ(generation::modelResetEpoch.value(), 2);
    generation::modelResetEpoch.reset();
}

TEST(PromptStyle, EveryStyleHasItsText)
{
    // Holds while none is the last enumerator and the values count up from 0.
    EXPECT_EQ(allSwizzles().size(), int(DreamAppendage::none) + 1);
    EXPECT_EQ(swizzleOf(DreamAppendage::oilCanvas).text, "Oil Canvas");
    EXPECT_EQ(swizzleOf(DreamAppendage::none).text, "");
    EXPECT_EQ(cyclicCase(DreamAppendage::none, 1), DreamAppendage::photoRealisticWideAngle);
}

TEST(Mode, StepsInACircle)
{
    using generation::Mode;
    EXPECT_EQ(cyclicCase(Mode::latentVideo, 1), Mode::image);
    EXPECT_EQ(titleOf(cyclicCase(Mode::image, 1)), "Latent Video");
}

TEST(KeyframeSettings, StoredOnesMayLackRotationAndDroste)
{
    const auto settings = fromJson<KeyframeSettings>(
        R"({"offset": [3, 4], "zoom": 1.5, "incrementSeed": true, "bubbleDistortion": 0, "skew": [0, 0]})");
    EXPECT_EQ(settings.offset, QSizeF(3, 4));
    EXPECT_FALSE(settings.rotationDegrees);
    EXPECT_THROW(fromJson<KeyframeSettings>(R"({"offset": [3, 4]})"), CodingError);
}

TEST(KeyframeSettings, MovesAddUp)
{
    KeyframeSettings move;
    move.offset = {3, -2};
    move.zoom = 2;
    move.rotationDegrees = 10;
    const KeyframeSettings both = move.after(move);
    EXPECT_EQ(both.offset, QSizeF(6, -4));
    EXPECT_EQ(both.zoom, 4);
    EXPECT_EQ(both.rotationDegrees, 20);
}

TEST(KeyframeSettings, SkewingKeepsTheMiddle)
{
    QImage image(100, 60, QImage::Format_RGB32);
    image.fill(Qt::red);
    // Covers x 47 to 52 and y 27 to 32, so the point (50, 30) checked below lies well inside it.
    QPainter(&image).fillRect(47, 27, 6, 6, Qt::blue);
    KeyframeSettings skew;
    skew.skew = {10, 0};
    const QImage skewed = skew.apply(image);
    EXPECT_EQ(skewed.size(), image.size());
    // Shearing leaves empty triangles at the corners; strong red there shows that they were cut
    // away.
    for (const QPoint corner : {QPoint(0, 0), QPoint(99, 0), QPoint(0, 59), QPoint(99, 59)})
        EXPECT_GT(skewed.pixelColor(corner).red(), 240) << corner.x() << ", " << corner.y();
    EXPECT_GT(skewed.pixelColor(50, 30).blue(), 240);
    EXPECT_EQ(KeyframeSettings().apply(image), image);
}

} // namespace tindrel
