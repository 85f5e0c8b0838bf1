/*
 * Checks that the four kinds of prediction read, write and compare in the JSON form that the API
 * uses. One template, `expectKind`, holds the checks and is run with each kind's own samples, so a
 * new kind needs only another call with a `Case`. A separate test holds the status words to their
 * exact spelling.
 */
#include "records/prediction.h"

#include <gtest/gtest.h>

namespace tindrel
{
namespace
{

// The members of a run that do not depend on its kind, without braces, so that `run` can join the
// rest to them. "a27" is no known `Version`, which shows that a run's version is read as plain
// text.
const char envelope[] =
    R"("id": "q3k7", "version": "a27", "urls": {"get": "https://a", "cancel": "https://b"})";

struct Case {
    const char *input;
    const char *output; // of a finished run
    // Well-formed JSON of another shape, such as a list where the kind gives a text.
    const char *wrongOutput;
    const char *usual; // what starts a run
};

template <typename P>
void expectKind(const char *pathWord, const Case &kind)
{
    const auto run = [&](const QByteArray &rest) {
        return QByteArray("{") + envelope + R"(, "input": )" + kind.input + ", " + rest + "}";
    };
    const QByteArray begun = run(R"("status": "starting", "metrics": {})");
    // Parsed values are compared, so spaces and the order of keys do not count, but an empty
    // optional written as null would fail.
    EXPECT_EQ(encode(fromJson<P>(begun)), parseJson(begun)) << pathWord;
    EXPECT_FALSE(fromJson<P>(begun).output);

    const QByteArray over = run(R"("status": "succeeded", "metrics": {"predict_time": 3.5}, "output": )" +
                                QByteArray(kind.output));
    EXPECT_EQ(encode(fromJson<P>(over)), parseJson(over)) << pathWord;
    EXPECT_EQ(fromJson<P>(over).metrics.predictTime, 3.5);
    // All but the output is valid here, so the throw can come only from its shape.
    EXPECT_THROW(fromJson<P>(run(R"("status": "succeeded", "metrics": {}, "output": )" +
                                 QByteArray(kind.wrongOutput))),
                 CodingError);
    EXPECT_EQ(encode(typename P::Create()), parseJson(kind.usual)) << pathWord;
    // Compares the characters; `EXPECT_EQ` would compare two pointers.
    EXPECT_STREQ(P::pathWord, pathWord);
}

} // namespace

TEST(Predictions, EachKindTravelsInItsOwnForm)
{
    using namespace Replicate;
    expectKind<ClipInterrogator>(
        "clipinterrogator",
        {R"({"image": "https://a/fox.jpg", "clip_model_name": "ViT"})", R"("a fox")", R"(["a fox"])",
         R"({"version": "41fdb702d3fbe06c9835e39ac6ddfb8dee872835b22d6e8a7e0a467c793155f9",
             "input": {"image": "", "clip_model_name": "ViT-H-14/laion2b_s32b_b79k", "mode": "fast"}})"});
    expectKind<StableDiffusion>(
        "stablediffusion",
        {R"({"prompt": "a fox", "width": 512, "height": 768, "prompt_strength": 0.8, "num_outputs": 2,
             "num_inference_steps": 30, "guidance_scale": 7.5, "seed": "0042", "init_image": "https://a",
             "mask": "https://b"})",
         R"(["https://a", "https://b"])", R"("https://a")",
         R"({"version": "a9758cbfbd5f3c2094457d996681af52552901775aa2d6dd0b17fd15df959bef",
             "input": {"prompt": ""}})"});
    expectKind<Fractal>("fractal",
                        {R"({"prompt": "a fox", "output_format": "mp4", "inpaint_iter": 3})",
                         R"({"mp4": "https://a"})", R"("https://a")",
                         R"({"version": "a2527c5074fc0cf9fa6015a40d75d080d1ddf7082fabe142f1ccd882c18fce61",
                    "input": {"prompt": "", "output_format": "mp4", "inpaint_iter": 1}})"});
    // A seed of 0 must survive the round trip, while the usual start has no seed at all.
    expectKind<LatentTraverse>(
        "latenttraverse",
        {R"({"max_frames": 60, "angle": "0.5", "zoom": "1.1", "translation_x": "0.0", "translation_y": "2.0",
             "color_coherence": "Match Frame 0 HSV", "sampler": "dpm2_ancestral", "fps": 12, "seed": 0})",
         R"("https://a")", R"({"mp4": "https://a"})",
         R"({"version": "e22e77495f2fb83c34d5fae2ad8ab63c0a87b6b573b6208e1535b23b89ea66d6",
             "input": {"max_frames": 120, "angle": "1.005", "zoom": "1.005", "translation_x": "0.0",
                       "translation_y": "0.0", "color_coherence": "Match Frame 0 LAB", "sampler": "klms",
                       "fps": 18}})"});
}

TEST(Predictions, AnUnknownStatusIsAnError)
{
    EXPECT_THROW(decode<Replicate::Status>("cancelled"), CodingError);
    EXPECT_EQ(decode<Replicate::Status>("canceled"), Replicate::Status::canceled);
}

} // namespace tindrel
