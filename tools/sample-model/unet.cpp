#include "arrangement.h"
#include "collage.h"
#include "files.h"
#include "latents.h"
#include "layers.h"
#include "likeness.h"
#include "networks.h"
#include "sketched.h"

#include "compute/sampling/noise_schedule.h"

#include <algorithm>
#include <cmath>
#include <optional>

namespace tindrel
{

namespace
{

using Value = ProgramWriter::Value;
using Task = UnetForm::Task;

// The dice are noise, thrown once at the beginning of a run. Those after an arrangement's choose the drawing.
constexpr int64_t diceCount = diceOfArrangement + 5;

// What the Unet notes for itself: how much the words change a starting image, the dice, and the tone.
static_assert(static_cast<int64_t>(latents::Note::own) + 1 + diceCount + Collage::toneCount ==
              latents::noteCount);

// The denoiser in closed form. Words and noise choose a drawing, and which parts of its background and
// foreground are seen (decide). What isn't that picture, or the one that the run began with, is the noise
// (paint). Both can stand in one program or in two.
class UnetWriter
{
public:
    UnetWriter(const UnetForm &form, const Album &album, const Vocabulary &vocabulary)
        : m_form(form)
        , m_album(album)
        , m_vocabulary(vocabulary)
        , m_rows(form.task == Task::instructions ? 3 : 2)
        , m_pages(static_cast<int64_t>(album.pages().size()))
    {
    }

    void writeWhole(const std::filesystem::path &folder) const
    {
        ProgramWriter program(folder);
        const auto inputs = declareInputs(program);
        program.output("noise_pred", paint(program, inputs, decide(program, inputs)));
        finish(program);
    }

    void writeChunks(const std::filesystem::path &first, const std::filesystem::path &second) const
    {
        ProgramWriter deciding(first);
        deciding.output("decision", decide(deciding, declareInputs(deciding)));
        finish(deciding);

        ProgramWriter painting(second);
        const auto decision = painting.input("decision", {1, m_pages + 1 + diceCount});
        painting.output("noise_pred", paint(painting, declareInputs(painting), decision));
        finish(painting);
    }

private:
    struct Inputs {
        Value sample;
        Value timestep;
        Value text;    // [rows, topics]: how strongly the prompt names each
        Value leads;   // [pages, pages]: where the prompt leads from each drawing
        Value marks;   // [pages, 1]: of the prompts that name each drawing
        Value control; // from control adapters, XL only
        // x = α·picture + β·noise
        Value alpha;
        Value beta;
    };

    ProgramWriter::Shape latentShape(int64_t channels) const
    {
        return {m_rows, channels, m_album.rows(), m_album.columns()};
    }

    // Which row of the inputs holds what the user asks for, and which what he doesn't want.
    int64_t promptRow() const { return m_form.task == Task::instructions ? 0 : 1; }

    Inputs declareInputs(ProgramWriter &program) const
    {
        const int64_t channels = m_form.task == Task::inpainting     ? 9
                                 : m_form.task == Task::instructions ? 8
                                                                     : 4;
        const auto topics = static_cast<int64_t>(m_vocabulary.topicCount());
        const auto width = topics + m_pages * (m_pages + 1);
        const bool hasTwoEncoders = m_form.isXl && m_form.task != Task::refining;
        Inputs inputs;
        inputs.sample = program.input("sample", latentShape(channels));
        inputs.timestep = program.input("timestep", {m_rows});
        const auto states =
            program.input("encoder_hidden_states", {m_rows, hasTwoEncoders ? 2 * width : width, 1, 77});
        inputs.text = program.reshape(program.reduce("reduce_max", program.slice(states, 1, 0, topics), 3),
                                      {m_rows, topics});
        const auto first = program.slice(program.slice(states, 0, promptRow(), promptRow() + 1), 3, 0, 1);
        const auto choice = program.reshape(program.slice(first, 1, topics, width), {m_pages, m_pages + 1});
        const auto leads = program.slice(choice, 1, 0, m_pages);
        const auto sum = program.reduce("reduce_sum", leads, 1);
        inputs.leads = program.binary("real_div", leads, sum);
        inputs.marks = program.binary("real_div", program.slice(choice, 1, m_pages, m_pages + 1),
                                      program.binary("mul", sum, markUnit));
        if (m_form.isXl) {
            // Subjects from the words, moods from the pooled text.
            const auto subjects = static_cast<int64_t>(m_vocabulary.subjectCount());
            const auto pooled = program.input("text_embeds", {m_rows, topics});
            program.input("time_ids", {m_rows, m_form.task == Task::refining ? 5 : 6});
            inputs.text = program.concat(
                {program.slice(inputs.text, 1, 0, subjects), program.slice(pooled, 1, subjects, topics)}, 1);
        }
        if (hasTwoEncoders) {
            inputs.control = program.input("adapter_res_samples_00", latentShape(controlPlanes));
        }
        readNoiseLevel(program, inputs);
        return inputs;
    }

    // ln σ from a table; samplers ask for times between its entries too.
    static void readNoiseLevel(ProgramWriter &program, Inputs &inputs)
    {
        std::vector<float> logarithms;
        for (const float alpha : compute::NoiseSchedule{}.alphasCumProd()) {
            logarithms.push_back(0.5F * std::log((1 - alpha) / alpha));
        }
        const auto last = static_cast<float>(logarithms.size() - 1);
        const auto table = program.weight(logarithms, {static_cast<int64_t>(logarithms.size())});
        const auto lookUp = [&](const Value &index) {
            return program.operation(
                "gather", {{"axis", 0}, {"indices", program.cast(index, "int32")}, {"x", table}}, {1});
        };
        const auto time = program.binary(
            "maximum", program.binary("minimum", program.slice(inputs.timestep, 0, 0, 1), last), 0.0F);
        const auto before = program.unary("floor", time);
        const auto after = program.binary("minimum", program.binary("add", before, 1.0F), last);
        const auto logarithm =
            mixed(program, lookUp(before), lookUp(after), program.binary("sub", time, before));
        const auto sigma = program.unary("exp", logarithm);
        const auto variance = program.binary("add", program.binary("mul", sigma, sigma), 1.0F);
        inputs.alpha =
            program.operation("rsqrt", {{"epsilon", 0.0F}, {"x", variance}}, variance.shape, variance.type);
        inputs.beta = program.binary("mul", sigma, inputs.alpha);
    }

    // All rows show the same noise.
    static Value latentsOf(ProgramWriter &program, const Inputs &inputs)
    {
        const auto sample = program.slice(program.slice(inputs.sample, 0, 0, 1), 1, 0, 4);
        return latents::levelled(program, program.binary("real_div", sample, inputs.alpha));
    }

    // The picture that the run began with, or that is to be edited; elsewhere nothing is given.
    Value startOf(ProgramWriter &program, const Inputs &inputs) const
    {
        return m_form.task == Task::instructions
                   ? program.slice(program.slice(inputs.sample, 0, 0, 1), 1, 4, 8)
                   : latentsOf(program, inputs);
    }

    // What earlier steps have noted.
    struct Memory {
        Value isWritten; // 0 or 1: before, the rest means nothing
        Value change;
        Value dice;
        Value tone;
    };

    static Memory recall(ProgramWriter &program, const Value &seen)
    {
        const auto notes = latents::notes(program, seen);
        const auto written = latents::note(program, notes, latents::Note::written);
        const auto own =
            latents::note(program, notes, latents::Note::own, 1 + diceCount + Collage::toneCount);
        constexpr float little = 0.0005F;
        const auto noted = program.binary("real_div", own, program.binary("maximum", written, little));
        constexpr auto afterDice = 1 + diceCount;
        return {isAbove(program, written, little), program.slice(noted, 1, 0, 1),
                program.binary("mul", program.slice(noted, 1, 1, afterDice), 1 / diceUnit),
                program.slice(noted, 1, afterDice, afterDice + Collage::toneCount)};
    }

    // Thrown by the noise that a run begins with.
    static Value diceOf(ProgramWriter &program, const Inputs &inputs, const Value &seen, const Memory &memory)
    {
        const auto own =
            latents::note(program, latents::notes(program, seen), latents::Note::own, 1 + diceCount);
        const auto sigma = program.reshape(program.binary("real_div", inputs.beta, inputs.alpha), {1, 1});
        const auto noise =
            program.binary("mul", program.binary("real_div", program.slice(own, 1, 1, 1 + diceCount), sigma),
                           latents::given);
        // In late steps σ is next to nothing, and such numbers huge: a difference to them would lose the noted
        // ones.
        const auto dice =
            program.binary("add", program.binary("mul", noise, program.binary("sub", 1.0F, memory.isWritten)),
                           program.binary("mul", memory.dice, memory.isWritten));
        // All steps must read the very same; wider faces make films flicker. None is 0, which has no side.
        constexpr float face = 0x1p-7;
        const auto fallen = program.unary("floor", program.binary("mul", dice, 1 / face));
        return program.binary("mul", program.binary("add", fallen, 0.5F), face);
    }

    // How much of each drawing is to be seen, how much it changes a starting image, and the dice:
    // [1, pages + 1 + diceCount].
    Value decide(ProgramWriter &program, const Inputs &inputs) const
    {
        const auto seen = latentsOf(program, inputs);
        const auto memory = recall(program, seen);
        const auto dice = diceOf(program, inputs, seen, memory);
        const auto start = startOf(program, inputs);
        const Likeness likeness(program, m_album, latents::colours(program, start));
        const auto different = likeness.differences();

        // The drawing that the words lead on from. The dice, which all steps read alike, speak for where they
        // lead: so a film meets few drawings. A starting image speaks for the origin that it is most like, as
        // long as no step has changed it: later ones find the dice turned to that side.
        const auto directions = program.weight(directionsOfPages(), {diceCount - diceOfArrangement, m_pages});
        const auto choosing = program.slice(dice, 1, diceOfArrangement, diceCount);
        const auto hasStart = hasPicture(program, start);
        const auto likeStart = program.binary("mul", program.binary("mul", different, -5000.0F), hasStart);
        const auto isDecided = program.binary("mul", memory.isWritten, hasStart);
        const auto reasons = program.binary("mul", program.binary("add", likeStart, wishes(program, inputs)),
                                            program.binary("sub", 1.0F, isDecided));
        const auto liking = program.matmul(choosing, directions);
        const auto chance = mixed(program, program.matmul(liking, inputs.leads, true), liking, hasStart);
        const auto score = program.binary("add", chance, reasons);
        const auto origin = program.operation(
            "softmax",
            {{"axis", -1}, {"x", program.binary("mul", score, firmness(program, inputs, hasStart))}},
            {1, m_pages});
        const auto drawing = program.matmul(origin, inputs.leads);
        const auto turned = program.matmul(origin, directions, true);

        auto change = program.weight(std::vector{1.0F}, {1, 1});
        if (m_form.task != Task::instructions) {
            const auto agreeing =
                agreement(program, likeness.differenceFromPairs(namedBy(program, inputs.leads), inputs.marks),
                          program.reduce("reduce_min", different, 1));
            change =
                mixed(program, changeAt(program, inputs.timestep, agreeing), memory.change, memory.isWritten);
        }
        return program.concat({drawing, change, program.slice(dice, 1, 0, diceOfArrangement),
                               mixed(program, choosing, turned, hasStart)},
                              1);
    }

    // Whether a good part of the latents was given: [1, 1].
    static Value hasPicture(ProgramWriter &program, const Value &latents)
    {
        const auto given = isAbove(program, latents::contours(program, latents), 0.5F);
        const auto share = program.reduce("reduce_mean", given, std::vector<int32_t>{2, 3});
        return program.reshape(isAbove(program, share, 0.1F), {1, 1});
    }

    // How clearly one origin is preferred to the others. Between two prompts of a film the dice turn from
    // picture to picture, and the choice follows them gently: the more so, the further the prompts are mixed.
    static Value firmness(ProgramWriter &program, const Inputs &inputs, const Value &hasStart)
    {
        constexpr float firmest = 100'000; // a single picture is never a mixture
        constexpr float gentle = 2;
        const auto between =
            program.binary("mul", program.reduce("reduce_mean", mixtureOf(program, inputs.leads), 0),
                           program.binary("sub", 1.0F, hasStart));
        return program.binary("real_div", gentle, program.binary("add", between, gentle / firmest));
    }

    // Whether a picture shows what the words name, 0 … 1. That it is more like something else speaks against
    // it.
    static Value agreement(ProgramWriter &program, const Value &difference, const Value &nearest)
    {
        const auto share = [&](const Value &value, float alike, float strange) {
            return limited(
                program, program.binary("mul", program.binary("sub", strange, value), 1 / (strange - alike)));
        };
        const auto further = program.binary("sub", difference, nearest);
        return program.binary("mul", share(difference, 0.006F, 0.014F), share(further, 0.0015F, 0.005F));
    }

    // What speaks against an origin: that the words lead from it to a drawing which lacks what emphasis asks for,
    // or has what the negative prompt names. Between two prompts each drawing lacks something of both, which
    // must not count: the choice would leap from one picture of a film to the next.
    Value wishes(ProgramWriter &program, const Inputs &inputs) const
    {
        const auto row = [&](int64_t index) { return program.slice(inputs.text, 0, index, index + 1); };
        const auto wishes =
            program.binary("sub", row(promptRow()), program.binary("mul", row(1 - promptRow()), 0.5F));
        const auto topics = static_cast<int64_t>(m_vocabulary.topicCount());
        const auto fitting =
            program.matmul(wishes, program.weight(topicsOfPages(m_album, m_vocabulary), {topics, m_pages}));
        const auto asWished = program.matmul(fitting, inputs.leads, true);
        const auto lacking = program.binary("sub", program.reduce("reduce_max", asWished, 1), asWished);
        constexpr float allowance = 1.5F;
        const auto mixture = program.reshape(mixtureOf(program, inputs.leads), {1, m_pages});
        const auto counted = program.binary(
            "maximum", program.binary("sub", lacking, program.binary("mul", mixture, allowance)), 0.0F);
        constexpr float weight = -500; // slight emphasis counts more than any dice
        return program.binary("mul", counted, weight);
    }

    // One for each drawing, of length 1, so that dice prefer none of them: [dimensions, pages].
    std::vector<float> directionsOfPages() const
    {
        constexpr auto dimensions = diceCount - diceOfArrangement;
        std::vector<float> table(static_cast<size_t>(dimensions * m_pages));
        for (int64_t page = 0; page < m_pages; ++page) {
            float square = 0;
            const auto at = [&](int64_t i) -> float & {
                return table[static_cast<size_t>(i * m_pages + page)];
            };
            for (int64_t i = 0; i < dimensions; ++i) {
                at(i) = 2 * drawings::random(static_cast<int>(page), static_cast<int>(i), 11) - 1;
                square += at(i) * at(i);
            }
            for (int64_t i = 0; i < dimensions; ++i) {
                at(i) /= std::sqrt(square);
            }
        }
        return table;
    }

    // How much of a starting image gives way to the words, told as the noise 0 … 1 that the run begins with. One
    // that looks like what they ask for stays, so that a camera can move over it.
    static Value changeAt(ProgramWriter &program, const Value &timestep, const Value &agreement)
    {
        const auto noise =
            program.reshape(program.binary("mul", program.slice(timestep, 0, 0, 1), 0.001F), {1, 1});
        const auto little = program.binary("mul", rise(program, noise, 0.9F, 1), 0.95F);
        return mixed(program, noise, little, agreement);
    }

    // From 0 to 1 between two values.
    static Value rise(ProgramWriter &program, const Value &value, float from, float to)
    {
        return limited(program, program.binary("mul", program.binary("sub", value, from), 1 / (to - from)));
    }

    // The noise that is left when what was decided is taken away.
    Value paint(ProgramWriter &program, const Inputs &inputs, const Value &decision) const
    {
        const auto drawing = program.slice(decision, 1, 0, m_pages);
        const auto change = program.slice(decision, 1, m_pages, m_pages + 1);
        const auto dice = program.slice(decision, 1, m_pages + 1, m_pages + 1 + diceCount);
        const auto drawn = arranged(program, m_album, drawing, program.slice(dice, 1, 0, diceOfArrangement));
        const auto seen = latentsOf(program, inputs);
        const auto memory = recall(program, seen);
        const auto tone = mixed(program,
                                Collage::toneOf(program, latents::colours(program, seen),
                                                drawn.background.colours, rise(program, change, 0.2F, 0.5F)),
                                memory.tone, memory.isWritten);
        auto picture = layTogether(program, inputs, Collage(program, seen, tone), drawn,
                                   newnessOf(program, seen, change));
        if (m_form.task == Task::inpainting) {
            const auto sample = program.slice(inputs.sample, 0, 0, 1);
            const auto mask = isAbove(program, program.slice(sample, 1, 4, 5), 0.5F);
            const auto surroundings = program.slice(sample, 1, 5, 9);
            picture = {mixed(program, latents::colours(program, surroundings), picture.colours, mask),
                       mixed(program, latents::contours(program, surroundings), picture.contours, mask),
                       mixed(program, latents::strokes(program, surroundings), picture.strokes, mask)};
        }
        const auto faintness =
            program.binary("mul", program.binary("sub", 1.0F, drawn.clarity), latents::faintest);
        const auto page = program.binary(
            "add", program.reshape(program.cast(mostOf(program, drawing), "fp32"), {1, 1}), faintness);
        const auto notes = program.concat({program.weight(std::vector{1.0F, 0.0F}, {1, 2}),
                                           program.binary("mul", page, 1.0F / latents::mostDrawings), change,
                                           program.binary("mul", dice, diceUnit), tone},
                                          1);
        const auto clean = latents::joined(program, picture, notes);
        const auto difference = program.binary("sub", program.slice(inputs.sample, 1, 0, 4),
                                               program.binary("mul", clean, inputs.alpha));
        return program.binary("real_div", difference, inputs.beta);
    }

    // For each cell how much of a starting image gives way; where nothing was given, all is new.
    static Value newnessOf(ProgramWriter &program, const Value &seen, const Value &change)
    {
        const auto given = isAbove(program, latents::contours(program, seen), 0.5F);
        return program.binary("maximum", program.binary("sub", 1.0F, given),
                              program.reshape(change, {1, 1, 1, 1}));
    }

    // The more gives way, the more of the drawing comes: first its foreground, then its background.
    static latents::Picture layTogether(ProgramWriter &program, const Inputs &inputs, Collage collage,
                                        const Arrangement &drawn, const Value &newness)
    {
        const auto foreground = rise(program, newness, 0.515F, 0.575F);
        const auto background = rise(program, newness, 0.76F, 0.95F);
        collage.lay({program.binary("mul", drawn.background.colours, background),
                     program.binary("sub", 1.0F, background), drawn.background.strokes,
                     isAbove(program, background, 0.5F)});
        std::optional<Sketched> sketched;
        if (!inputs.control.name.empty()) {
            sketched.emplace(program, program.slice(inputs.control, 0, 0, 1), drawn.background, background);
            sketched->layBehind(collage);
        }
        const auto covered = program.binary("sub", 1.0F, drawn.through);
        collage.lay({program.binary("mul", drawn.foreground.colours, foreground),
                     program.binary("sub", 1.0F, program.binary("mul", covered, foreground)),
                     drawn.foreground.strokes,
                     program.binary("mul", isAbove(program, foreground, 0.5F), drawn.isForeground)});
        if (sketched) {
            sketched->layBefore(collage);
            const auto tints = program.slice(program.slice(inputs.control, 0, 0, 1), 1, 0, 3);
            const auto nothing = program.weight(std::vector{0.0F}, {1, 1, 1, 1});
            const auto all = program.weight(std::vector{1.0F}, {1, 1, 1, 1});
            collage.lay({program.binary("mul", tints, program.binary("mul", background, 0.5F)), all, nothing,
                         nothing});
        }
        return collage.picture();
    }

    void finish(ProgramWriter &program) const
    {
        program.userField("prediction_type", "epsilon");
        program.userField("timestep_spacing", "trailing");
        program.userField("set_alpha_to_one", "true"); // the last step leaves no noise
        program.userField("requires_aesthetics_score", m_form.task == Task::refining ? "true" : "false");
        program.finish();
    }

    static constexpr float diceUnit = 0x1p-3; // of a note

    const UnetForm &m_form;
    const Album &m_album;
    const Vocabulary &m_vocabulary;
    int64_t m_rows;
    int64_t m_pages;
};

const char *functionName(Task task)
{
    switch (task) {
    case Task::pictures:
        return "standard";
    case Task::refining:
        return "refiner";
    case Task::inpainting:
        return "inpaint";
    case Task::instructions:
        return "instructions";
    }
    return "unknown";
}

} // namespace

void writeUnet(const std::filesystem::path &modelFolder, const UnetForm &form, const Album &album,
               const Vocabulary &vocabulary)
{
    const UnetWriter writer(form, album, vocabulary);
    if (form.isInChunks) {
        writer.writeChunks(modelFolder / "UnetChunk1.mlmodelc", modelFolder / "UnetChunk2.mlmodelc");
    } else {
        writer.writeWhole(modelFolder / "Unet.mlmodelc");
    }
    writeFile(modelFolder / "ruredezo.json",
              "{\"identifier\": \"sample\", \"converter_version\": \"1\", \"function\": " +
                  inQuotes(functionName(form.task)) + ", \"prediction_type\": \"epsilon\"}\n");
}

} // namespace tindrel
