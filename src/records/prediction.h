/*
 * Describes the JSON that goes to and comes from the service as plain structs. Boost.Describe
 * lists their members for the coder, while `renamedKeys` and `enumTexts` supply the words that
 * differ from the C++ names. A kind is a compile-time parameter of `Prediction`: its `Create` goes
 * out with the kind's version and input already set, and the run comes back as the `Prediction`
 * itself, with empty optionals for what is not there yet. The aliases at the end bind the kinds to
 * the template.
 */
#pragma once

// Runs of models on the outside prediction service, started and read through the product's API.
//
// What all kinds share stands in `Prediction`. A kind gives its input with the values that a new run starts
// with, its output, the version of its model, and the word by which the API's paths know it.

#include "core/record.h"

namespace tindrel::Replicate
{

// The enumerators' own names are the words read from JSON, so renaming one changes what is
// accepted: "canceled" reads, while "cancelled" with two l's throws a `CodingError`.
enum class Status { starting, processing, succeeded, failed, canceled };
BOOST_DESCRIBE_ENUM(Status, starting, processing, succeeded, failed, canceled)

constexpr bool isFinal(Status status)
{
    // A run that is starting or processing gives false. A status added to the enum counts as
    // unfinished until it is named here too.
    return status == Status::succeeded || status == Status::failed || status == Status::canceled;
}

// Models, written as the service's identifiers of their versions.
enum class Version {
    material,
    stableDiffusion,
    stableDiffusionV1_5,
    latentTraverse,
    fractal,
    clipInterrogator
};
BOOST_DESCRIBE_ENUM(Version, material, stableDiffusion, stableDiffusionV1_5, latentTraverse, fractal,
                    clipInterrogator)
inline constexpr std::array versionTexts{
    EnumText<Version>{Version::material, "56f26876a159c10b429c382f66ccda648c1d5678d7ce15ed010734b715be5ab9"},
    EnumText<Version>{Version::stableDiffusion,
                      "a9758cbfbd5f3c2094457d996681af52552901775aa2d6dd0b17fd15df959bef"},
    EnumText<Version>{Version::stableDiffusionV1_5,
                      "f370727477aa04d12d8c0b5c4e3a22399296c21cd18ff67cd7619710630fe3cb"},
    EnumText<Version>{Version::latentTraverse,
                      "e22e77495f2fb83c34d5fae2ad8ab63c0a87b6b573b6208e1535b23b89ea66d6"},
    EnumText<Version>{Version::fractal, "a2527c5074fc0cf9fa6015a40d75d080d1ddf7082fabe142f1ccd882c18fce61"},
    EnumText<Version>{Version::clipInterrogator,
                      "41fdb702d3fbe06c9835e39ac6ddfb8dee872835b22d6e8a7e0a467c793155f9"},
};
// The argument only selects the overload by its type; its value is not read. A new `Version` needs
// an entry in the table, because its C++ name is not what the service knows.
constexpr const auto &enumTexts(Version)
{
    return versionTexts;
}

// An empty object is valid and leaves `predictTime` empty, which is not the same as 0 seconds.
struct Metrics {
    std::optional<double> predictTime; // seconds
    bool operator==(const Metrics &) const = default;
    static constexpr RenamedKey renamedKeys[] = {{"predictTime", "predict_time"}};
};
BOOST_DESCRIBE_STRUCT(Metrics, (), (predictTime))

struct Urls {
    // Travels as "get"; `cancel` keeps its own name and so needs no entry in `renamedKeys`.
    QString urlsGet;
    QString cancel;
    bool operator==(const Urls &) const = default;
    static constexpr RenamedKey renamedKeys[] = {{"urlsGet", "get"}};
};
BOOST_DESCRIBE_STRUCT(Urls, (), (urlsGet, cancel))

template <typename Kind>
struct Prediction {
    using Input = typename Kind::Input;
    using Output = typename Kind::Output;
    // Repeated here so that code which holds only the finished type, such as `Replicate::Fractal`,
    // reaches the word without naming the kind.
    static constexpr auto pathWord = Kind::pathWord;

    // What starts a run.
    struct Create {
        // Goes out as its text from `versionTexts`. A default `Create` of a kind thus already
        // names the right model, and only the input is left to fill.
        Version version = Kind::version;
        // Left out of the JSON when empty, not written as null.
        std::optional<QString> webhookCompleted;
        Input input;
        bool operator==(const Create &) const = default;
        BOOST_DESCRIBE_CLASS(Create, (), (version, webhookCompleted, input), (), ())
    };

    QString id;
    // Plain text and not a `Version`, so a run of a version that the enum does not know, such as
    // "a27", still reads.
    QString version; // as the service reports it
    Urls urls;
    std::optional<QString> createdAt;
    std::optional<QString> completedAt;
    Status status = Status::starting;
    Input input;
    // Absent until the run has one. Output of another shape than the kind's `Output` is a
    // `CodingError`.
    std::optional<Output> output;
    std::optional<QString> error;
    std::optional<QString> logs;
    Metrics metrics;
    bool operator==(const Prediction &) const = default;
    // A new member must be added to this list as well: Boost.Describe shows only what is listed,
    // while the defaulted comparison sees every member.
    BOOST_DESCRIBE_CLASS(Prediction, (),
                         (id, version, urls, createdAt, completedAt, status, input, output, error, logs,
                          metrics),
                         (), ())
};

namespace kinds
{

// A picture, by its address, becomes a prompt that describes it.
struct ClipInterrogator {
    struct Input {
        QString image;
        QString clipModelName = "ViT-H-14/laion2b_s32b_b79k";
        // The default serves new runs only. JSON without a mode reads as empty, not as "fast", so
        // it is written back without one.
        std::optional<QString> mode = "fast";
        bool operator==(const Input &) const = default;
        static constexpr RenamedKey renamedKeys[] = {{"clipModelName", "clip_model_name"}};
    };
    using Output = QString;
    static constexpr Version version = Version::clipInterrogator;
    static constexpr auto pathWord = "clipinterrogator";
};
BOOST_DESCRIBE_STRUCT(ClipInterrogator::Input, (), (image, clipModelName, mode))

// A prompt becomes pictures.
struct StableDiffusion {
    // Empty optionals are left out, so an untouched input is written as {"prompt": ""} and nothing
    // more.
    struct Input {
        QString prompt;
        std::optional<qint64> width;
        std::optional<qint64> height;
        std::optional<double> promptStrength;
        std::optional<qint64> numOutputs;
        std::optional<qint64> numInferenceSteps;
        std::optional<double> guidanceScale;
        // A text, so that leading zeros last: "0042" comes back as "0042", where a number would
        // give 42.
        std::optional<QString> seed;
        std::optional<QString> initImage;
        std::optional<QString> mask;
        bool operator==(const Input &) const = default;
        static constexpr RenamedKey renamedKeys[] = {
            {"promptStrength", "prompt_strength"},
            {"numOutputs", "num_outputs"},
            {"numInferenceSteps", "num_inference_steps"},
            {"guidanceScale", "guidance_scale"},
            {"initImage", "init_image"},
        };
    };
    using Output = QStringList; // their addresses
    static constexpr Version version = Version::stableDiffusion;
    static constexpr auto pathWord = "stablediffusion";
};
BOOST_DESCRIBE_STRUCT(StableDiffusion::Input, (),
                      (prompt, width, height, promptStrength, numOutputs, numInferenceSteps, guidanceScale,
                       seed, initImage, mask))

// A prompt becomes a video that leads into itself.
struct Fractal {
    struct Input {
        QString prompt;
        QString outputFormat = "mp4";
        qint64 inpaintIter = 1;
        bool operator==(const Input &) const = default;
        static constexpr RenamedKey renamedKeys[] = {{"outputFormat", "output_format"},
                                                     {"inpaintIter", "inpaint_iter"}};
    };
    // An object with one key; a bare address in its place is refused.
    struct Output {
        std::optional<QString> mp4; // its address
        bool operator==(const Output &) const = default;
    };
    static constexpr Version version = Version::fractal;
    static constexpr auto pathWord = "fractal";
};
BOOST_DESCRIBE_STRUCT(Fractal::Input, (), (prompt, outputFormat, inpaintIter))
BOOST_DESCRIBE_STRUCT(Fractal::Output, (), (mp4))

// An animation that moves through what a model knows.
struct LatentTraverse {
    // These need `colorCoherenceTexts`, since their texts hold spaces, which no C++ name can.
    enum class ColorCoherence { matchFrame0LAB, matchFrame0HSV, matchFrame0RGB };
    // Without a table the names themselves travel, underscores included, as in "dpm2_ancestral".
    enum class Sampler { klms, dpm2, dpm2_ancestral, heun, euler, euler_ancestral, plms, ddim };

    struct Input {
        qint64 maxFrames = 120;
        // Decimal texts, not numbers: "1.005" and "0.0" go out digit for digit, with no rounding
        // and no dropped zeros.
        QString angle = "1.005";
        QString zoom = "1.005";
        QString translationX = "0.0";
        QString translationY = "0.0";
        ColorCoherence colorCoherence = ColorCoherence::matchFrame0LAB;
        Sampler sampler = Sampler::klms;
        qint64 fps = 18;
        // 0 is a seed like other numbers and is written; only an empty one is left out.
        std::optional<qint64> seed;
        bool operator==(const Input &) const = default;
        static constexpr RenamedKey renamedKeys[] = {
            {"maxFrames", "max_frames"},
            {"translationX", "translation_x"},
            {"translationY", "translation_y"},
            {"colorCoherence", "color_coherence"},
        };
    };
    using Output = QString;
    static constexpr Version version = Version::latentTraverse;
    static constexpr auto pathWord = "latenttraverse";
};
BOOST_DESCRIBE_ENUM(LatentTraverse::ColorCoherence, matchFrame0LAB, matchFrame0HSV, matchFrame0RGB)
BOOST_DESCRIBE_ENUM(LatentTraverse::Sampler, klms, dpm2, dpm2_ancestral, heun, euler, euler_ancestral, plms,
                    ddim)
inline constexpr std::array colorCoherenceTexts{
    EnumText<LatentTraverse::ColorCoherence>{LatentTraverse::ColorCoherence::matchFrame0LAB,
                                             "Match Frame 0 LAB"},
    EnumText<LatentTraverse::ColorCoherence>{LatentTraverse::ColorCoherence::matchFrame0HSV,
                                             "Match Frame 0 HSV"},
    EnumText<LatentTraverse::ColorCoherence>{LatentTraverse::ColorCoherence::matchFrame0RGB,
                                             "Match Frame 0 RGB"},
};
// Stands in `kinds` because lookup by argument type searches the namespace around
// `LatentTraverse`, the class that encloses the enum.
constexpr const auto &enumTexts(LatentTraverse::ColorCoherence)
{
    return colorCoherenceTexts;
}
BOOST_DESCRIBE_STRUCT(LatentTraverse::Input, (),
                      (maxFrames, angle, zoom, translationX, translationY, colorCoherence, sampler, fps,
                       seed))

} // namespace kinds

using ClipInterrogator = Prediction<kinds::ClipInterrogator>;
using StableDiffusion = Prediction<kinds::StableDiffusion>;
using Fractal = Prediction<kinds::Fractal>;
using LatentTraverse = Prediction<kinds::LatentTraverse>;

} // namespace tindrel::Replicate
