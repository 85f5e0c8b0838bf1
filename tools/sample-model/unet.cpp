#include "arrangement.h"
#include "files.h"
#include "latents.h"
#include "layers.h"
#include "likeness.h"
#include "networks.h"

#include "compute/sampling/noise_schedule.h"

#include <algorithm>
#include <cmath>

namespace tindrel
{

namespace
{

using Value = ProgramWriter::Value;
using Task = UnetForm::Task;

// The dice are noise, thrown once at the beginning of a run. Those after an arrangement's choose the drawing.
constexpr int64_t diceCount = diceOfArrangement + 5;

// What the Unet notes for itself: how much the words change a starting image, and the dice.
static_assert(static_cast<int64_t>(latents::Note::own) + 1 + diceCount == latents::noteCount);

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
        Value text;   // [rows, topics]: how strongly the prompt names each
        Value leads;  // [pages, pages]: where the prompt leads from each drawing
        Value colour; // what control adapters add, XL only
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
        const auto width = topics + m_pages * m_pages;
        const bool hasTwoEncoders = m_form.isXl && m_form.task != Task::refining;
        Inputs inputs;
        inputs.sample = program.input("sample", latentShape(channels));
        inputs.timestep = program.input("timestep", {m_rows});
        const auto states =
            program.input("encoder_hidden_states", {m_rows, hasTwoEncoders ? 2 * width : width, 1, 77});
        inputs.text = program.reshape(program.reduce("reduce_max", program.slice(states, 1, 0, topics), 3),
                                      {m_rows, topics});
        const auto first = program.slice(program.slice(states, 0, promptRow(), promptRow() + 1), 3, 0, 1);
        const auto leads = program.reshape(program.slice(first, 1, topics, width), {m_pages, m_pages});
        inputs.leads = program.binary("real_div", leads, program.reduce("reduce_sum", leads, 1));
        if (m_form.isXl) {
            // Motifs from the words, moods from the pooled text.
            const auto motifs = static_cast<int64_t>(m_vocabulary.motifCount());
            const auto pooled = program.input("text_embeds", {m_rows, topics});
            program.input("time_ids", {m_rows, m_form.task == Task::refining ? 5 : 6});
            inputs.text = program.concat(
                {program.slice(inputs.text, 1, 0, motifs), program.slice(pooled, 1, motifs, topics)}, 1);
        }
        if (hasTwoEncoders) {
            inputs.colour = program.input("adapter_res_samples_00", latentShape(3));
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

    // What earlier steps have noted, and at first the noise in its place.
    struct Memory {
        Value isWritten; // 0 or 1
        Value change;
        Value dice;
    };

    static Memory recall(ProgramWriter &program, const Inputs &inputs)
    {
        const auto notes = latents::notes(program, latentsOf(program, inputs));
        const auto written = latents::note(program, notes, latents::Note::written);
        const auto own = latents::note(program, notes, latents::Note::own, 1 + diceCount);
        constexpr float little = 0.0005F;
        const auto isWritten = isAbove(program, written, little);
        const auto noted = program.binary("real_div", own, program.binary("maximum", written, little));

        const auto sigma = program.reshape(program.binary("real_div", inputs.beta, inputs.alpha), {1, 1});
        const auto noise =
            program.binary("mul", program.binary("real_div", program.slice(own, 1, 1, 1 + diceCount), sigma),
                           latents::given);
        const auto before = program.binary("mul", program.slice(noted, 1, 1, 1 + diceCount), 1 / diceUnit);
        // In late steps σ is next to nothing, and such numbers huge: a difference to them would lose the noted
        // ones.
        const auto dice =
            program.binary("add", program.binary("mul", noise, program.binary("sub", 1.0F, isWritten)),
                           program.binary("mul", before, isWritten));
        // All steps must read the very same: hence the few faces. None of them is 0, which has no side.
        constexpr float face = 0x1p-4;
        const auto fallen =
            program.binary("add", program.unary("floor", program.binary("mul", dice, 1 / face)), 0.5F);
        return {isWritten, program.slice(noted, 1, 0, 1), program.binary("mul", fallen, face)};
    }

    // How much of each drawing is to be seen, how much it changes a starting image, and the dice:
    // [1, pages + 1 + diceCount].
    Value decide(ProgramWriter &program, const Inputs &inputs) const
    {
        const auto memory = recall(program, inputs);
        const auto start = startOf(program, inputs);
        const Likeness likeness(program, m_album, latents::colours(program, start));
        const auto different = likeness.differences();

        // How much of each drawing the words name.
        const auto named =
            program.reduce("reduce_sum", program.binary("mul", inputs.leads, identity(program)), 1);
        const auto directions = program.weight(directionsOfPages(), {diceCount - diceOfArrangement, m_pages});
        const auto thrown =
            program.matmul(program.slice(memory.dice, 1, diceOfArrangement, diceCount), directions);
        const auto liking = program.binary("add", thrown, preference(program, start, named, different));
        const auto drawing = choose(program, inputs, liking);

        auto change = program.weight(std::vector{1.0F}, {1, 1});
        if (m_form.task != Task::instructions) {
            const auto agreeing = agreement(program, likeness.differenceFromPairs(named),
                                            program.reduce("reduce_min", different, 1));
            change =
                mixed(program, changeAt(program, inputs.timestep, agreeing), memory.change, memory.isWritten);
        }
        // Later steps find the dice as the choice has left them.
        constexpr float firmly = 4;
        const auto turned = program.binary("mul", program.matmul(drawing, directions, true), firmly);
        return program.concat({drawing, change, program.slice(memory.dice, 1, 0, diceOfArrangement), turned},
                              1);
    }

    // A starting image speaks for what it shows. Without one all that the words name is as good.
    Value preference(ProgramWriter &program, const Value &start, const Value &named,
                     const Value &different) const
    {
        const auto given = latents::isGiven(program, latents::strokes(program, start));
        const auto hasStart = program.reshape(
            isAbove(program, program.reduce("reduce_mean", given, std::vector<int32_t>{2, 3}), 0.1F), {1, 1});
        constexpr float weightOfNames = 20;
        constexpr float weightOfDifference = -2000;
        return mixed(program, program.binary("mul", program.reshape(named, {1, m_pages}), weightOfNames),
                     program.binary("mul", different, weightOfDifference), hasStart);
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
        return program.binary("mul", share(difference, 0.015F, 0.035F), share(further, 0.0015F, 0.005F));
    }

    // Noise, or a picture, likes one of the drawings best; the words lead on from there. Where they leave a
    // choice, emphasis and the negative prompt count before the liking. Between two pictures of a film the
    // choice changes gently.
    Value choose(ProgramWriter &program, const Inputs &inputs, const Value &liking) const
    {
        const auto row = [&](int64_t index) { return program.slice(inputs.text, 0, index, index + 1); };
        const auto wishes =
            program.binary("sub", row(promptRow()), program.binary("mul", row(1 - promptRow()), 0.5F));
        const auto topics = static_cast<int64_t>(m_vocabulary.topicCount());
        const auto fitting =
            program.matmul(wishes, program.weight(topicsOfPages(m_album, m_vocabulary), {topics, m_pages}));
        const auto asWished = program.matmul(fitting, inputs.leads, true);
        constexpr float weightOfWishes = 200;
        const auto score = program.binary("add", liking, program.binary("mul", asWished, weightOfWishes));
        constexpr float firm = 400;
        constexpr float gentleness = 300;
        const auto between = program.reduce("reduce_mean", mixtureOf(program, inputs.leads), 0);
        const auto gently = program.binary("add", program.binary("mul", between, gentleness), 1.0F);
        const auto firmness = program.binary("real_div", firm, gently);
        const auto best = program.operation(
            "softmax", {{"axis", -1}, {"x", program.binary("mul", score, firmness)}}, {1, m_pages});
        return program.matmul(best, inputs.leads);
    }

    Value identity(ProgramWriter &program) const
    {
        std::vector<float> table(static_cast<size_t>(m_pages * m_pages));
        for (int64_t i = 0; i < m_pages; ++i) {
            table[static_cast<size_t>(i * m_pages + i)] = 1;
        }
        return program.weight(table, {m_pages, m_pages});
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
                at(i) = 2 * drawings::random(static_cast<int>(page), static_cast<int>(i), 7) - 1;
                square += at(i) * at(i);
            }
            for (int64_t i = 0; i < dimensions; ++i) {
                at(i) /= std::sqrt(square);
            }
        }
        return table;
    }

    // How much of a starting image gives way to the words when a run begins at this time. One that looks like
    // what they ask for stays, so that a camera can move over it.
    static Value changeAt(ProgramWriter &program, const Value &timestep, const Value &agreement)
    {
        const auto rise = [&](float from, float to) {
            const auto part = program.binary(
                "mul", program.binary("sub", program.slice(timestep, 0, 0, 1), from), 1 / (to - from));
            return program.reshape(limited(program, part), {1, 1});
        };
        return mixed(program, rise(320, 790), rise(900, 1000), agreement);
    }

    // The noise that is left when what was decided is taken away.
    Value paint(ProgramWriter &program, const Inputs &inputs, const Value &decision) const
    {
        const auto drawing = program.slice(decision, 1, 0, m_pages);
        const auto dice = program.slice(decision, 1, m_pages + 1, m_pages + 1 + diceCount);
        const auto drawn = arranged(program, m_album, drawing, program.slice(dice, 1, 0, diceOfArrangement));
        const auto change = program.slice(decision, 1, m_pages, m_pages + 1);
        const auto seen = latentsOf(program, inputs);
        auto picture = withStart(program, seen, drawn, change);
        if (!inputs.colour.name.empty()) {
            // Lines are added to every picture, tints to what is new in it.
            const auto added = program.slice(inputs.colour, 0, 0, 1);
            const auto lines = program.reduce("reduce_mean", added, 1);
            const auto tint = program.binary("sub", added, lines);
            const auto kept = program.binary("sub", 1.0F, newnessOf(program, seen, change));
            const auto colour = program.binary("sub", added, program.binary("mul", kept, tint));
            picture.colours = program.binary("add", picture.colours, program.binary("mul", colour, 0.5F));
        }
        if (m_form.task == Task::inpainting) {
            const auto sample = program.slice(inputs.sample, 0, 0, 1);
            const auto mask = isAbove(program, program.slice(sample, 1, 4, 5), 0.5F);
            const auto surroundings = program.slice(sample, 1, 5, 9);
            picture = {mixed(program, latents::colours(program, surroundings), picture.colours, mask),
                       mixed(program, latents::strokes(program, surroundings), picture.strokes, mask)};
        }
        const auto page = program.reshape(program.cast(mostOf(program, drawing), "fp32"), {1, 1});
        const auto notes = program.concat({program.weight(std::vector{1.0F, 0.0F}, {1, 2}),
                                           program.binary("mul", page, 1.0F / latents::mostDrawings), change,
                                           program.binary("mul", dice, diceUnit)},
                                          1);
        const auto clean = latents::joined(program, picture.colours, picture.strokes, notes);
        const auto difference = program.binary("sub", program.slice(inputs.sample, 1, 0, 4),
                                               program.binary("mul", clean, inputs.alpha));
        return program.binary("real_div", difference, inputs.beta);
    }

    // For each cell, how much of it comes from the drawing.
    static Value newnessOf(ProgramWriter &program, const Value &seen, const Value &change)
    {
        const auto given = latents::isGiven(program, latents::strokes(program, seen));
        return program.binary("maximum", program.binary("sub", 1.0F, given),
                              program.reshape(change, {1, 1, 1, 1}));
    }

    // The drawing, with what is left of a starting image.
    Arrangement withStart(ProgramWriter &program, const Value &seen, const Arrangement &drawn,
                          const Value &change) const
    {
        const auto strokes = latents::strokes(program, seen);
        const auto newness = newnessOf(program, seen, change);
        // Earlier steps have brought in some of the drawing already.
        const auto written = latents::note(program, latents::notes(program, seen), latents::Note::written);
        const auto brought = program.reshape(program.binary("mul", written, change), {1, 1, 1, 1});
        const auto left = program.binary("maximum", program.binary("sub", 1.0F, brought), 0.2F);
        const auto start = program.binary("real_div",
                                          program.binary("sub", latents::colours(program, seen),
                                                         program.binary("mul", drawn.colours, brought)),
                                          left);
        const auto brushes =
            program.unary("round", program.binary("mul", program.binary("sub", strokes, latents::given),
                                                  1 / latents::brushStep));
        const auto startStrokes =
            program.binary("add", program.binary("mul", brushes, latents::brushStep), latents::given);
        return {mixed(program, start, drawn.colours, newness),
                mixed(program, startStrokes, drawn.strokes, isAbove(program, newness, 0.5F))};
    }

    void finish(ProgramWriter &program) const
    {
        program.userField("prediction_type", "epsilon");
        program.userField("timestep_spacing", "trailing");
        program.userField("set_alpha_to_one", "true"); // the last step leaves no noise
        program.userField("requires_aesthetics_score", m_form.task == Task::refining ? "true" : "false");
        program.finish();
    }

    static constexpr float diceUnit = 0x1p-6; // of a note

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
