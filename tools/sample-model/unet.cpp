#include "encoded_picture.h"
#include "files.h"
#include "networks.h"
#include "program_writer.h"
#include "resemblance.h"

#include "compute/sampling/noise_schedule.h"

#include <cmath>

namespace tindrel
{

namespace
{

using Value = ProgramWriter::Value;
using Task = UnetForm::Task;

constexpr float moodWeight = 0.2F; // beside a motif's 1

// The denoiser in closed form. A noisy picture x = α·drawing + β·noise is compared with every drawing; the
// prompt has the first word, the likeness decides among the drawings that it leaves. What isn't the drawing
// is the noise. The comparison (recognise) and the answer (paint) can stand in one program or in two.
class UnetWriter
{
public:
    UnetWriter(const UnetForm &form, const Album &album, const LatentSpace &space,
               const Vocabulary &vocabulary)
        : m_form(form)
        , m_album(album)
        , m_space(space)
        , m_vocabulary(vocabulary)
        , m_latents(album.latents(space))
        , m_rows(form.task == Task::instructions ? 3 : 2)
        , m_pages(static_cast<int64_t>(album.pages().size()))
        , m_cells(int64_t{album.latentWidth()} * album.latentHeight())
    {
    }

    void writeWhole(const std::filesystem::path &folder)
    {
        ProgramWriter program(folder);
        const auto inputs = declareInputs(program);
        const auto knowledge = program.weight(m_latents.pages, {m_pages, 4 * m_cells}, "fp16");
        const auto latents = program.cast(knowledge, "fp32");
        const auto noise = noiseLevel(program, inputs.timestep);
        const auto choice = recognise(program, inputs, latents, noise);
        program.output("noise_pred", paint(program, inputs, latents, noise, choice));
        finish(program);
    }

    void writeChunks(const std::filesystem::path &first, const std::filesystem::path &second)
    {
        ProgramWriter recognising(first);
        auto inputs = declareInputs(recognising);
        auto latents =
            recognising.cast(recognising.weight(m_latents.pages, {m_pages, 4 * m_cells}, "fp16"), "fp32");
        recognising.output("choice",
                           recognise(recognising, inputs, latents, noiseLevel(recognising, inputs.timestep)));
        finish(recognising);

        ProgramWriter painting(second);
        const auto choice = painting.input("choice", {1, m_pages + 1});
        inputs = declareInputs(painting);
        latents = painting.cast(painting.weight(m_latents.pages, {m_pages, 4 * m_cells}, "fp16"), "fp32");
        painting.output("noise_pred",
                        paint(painting, inputs, latents, noiseLevel(painting, inputs.timestep), choice));
        finish(painting);
    }

private:
    struct Inputs {
        Value sample;
        Value timestep;
        Value text;   // [rows, topics]: how strongly the prompt names each
        Value colour; // what control adapters add, XL only
    };

    // x = α·drawing + β·noise
    struct Noise {
        Value alpha;
        Value beta;
    };

    ProgramWriter::Shape latentShape(int64_t channels) const
    {
        return {m_rows, channels, m_album.latentHeight(), m_album.latentWidth()};
    }

    Inputs declareInputs(ProgramWriter &program) const
    {
        const int64_t channels = m_form.task == Task::inpainting     ? 9
                                 : m_form.task == Task::instructions ? 8
                                                                     : 4;
        const auto topics = static_cast<int64_t>(m_vocabulary.topicCount());
        const bool hasTwoEncoders = m_form.isXl && m_form.task != Task::refining;
        const auto width = hasTwoEncoders ? 2 * topics : topics;
        Inputs inputs;
        inputs.sample = program.input("sample", latentShape(channels));
        inputs.timestep = program.input("timestep", {m_rows});
        const auto states = program.input("encoder_hidden_states", {m_rows, width, 1, 77});
        const auto named = program.reshape(program.reduce("reduce_max", states, 3), {m_rows, width});
        inputs.text = program.slice(named, 1, 0, topics);
        if (m_form.isXl) {
            // Motifs from the words, moods from the pooled text.
            const auto motifs = static_cast<int64_t>(m_vocabulary.motifCount());
            const auto pooled = program.input("text_embeds", {m_rows, topics});
            program.input("time_ids", {m_rows, m_form.task == Task::refining ? 5 : 6});
            inputs.text = program.concat(
                {program.slice(named, 1, 0, motifs), program.slice(pooled, 1, motifs, topics)}, 1);
        }
        if (hasTwoEncoders) {
            inputs.colour = program.input("adapter_res_samples_00", latentShape(3));
        }
        return inputs;
    }

    // ln σ from a table; samplers ask for times between its entries too.
    Noise noiseLevel(ProgramWriter &program, const Value &timestep) const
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
            "maximum", program.binary("minimum", program.slice(timestep, 0, 0, 1), last), 0.0F);
        const auto before = program.unary("floor", time);
        const auto after = program.binary("minimum", program.binary("add", before, 1.0F), last);
        const auto from = lookUp(before);
        const auto rise = program.binary("sub", lookUp(after), from);
        const auto part = program.binary("sub", time, before);
        const auto logarithm = program.binary("add", from, program.binary("mul", part, rise));
        const auto sigma = program.unary("exp", logarithm);
        const auto variance = program.binary("add", program.binary("mul", sigma, sigma), 1.0F);
        const auto alpha =
            program.operation("rsqrt", {{"epsilon", 0.0F}, {"x", variance}}, variance.shape, variance.type);
        return {alpha, program.binary("mul", sigma, alpha)};
    }

    // How much of each drawing is in the answer, and how much of the picture that the run began with:
    // [1, pages + 1].
    Value recognise(ProgramWriter &program, const Inputs &inputs, const Value &latents,
                    const Noise &noise) const
    {
        const auto sample = sampleOf(program, inputs);
        const EncodedPicture start(program, program.binary("real_div", sample, noise.alpha), m_space);
        const auto compared = [&](const Value &seen) {
            return program.matmul(program.reshape(seen, {1, 4 * m_cells}), latents, true);
        };
        auto likeness = compared(start.withMark(sample, program.binary("mul", noise.alpha, m_latents.mark)));
        if (m_form.task == Task::instructions) {
            // The picture to edit says which drawing comes closest.
            const auto given = program.slice(program.slice(inputs.sample, 0, 0, 1), 1, 4, 8);
            const auto original = program.binary("mul", given, m_space.scale);
            const auto mark = program.weight(std::vector{m_latents.mark}, {1});
            likeness =
                program.binary("add", likeness,
                               compared(EncodedPicture(program, original, m_space).withMark(original, mark)));
        }
        const auto gain = program.binary("real_div", program.binary("mul", noise.alpha, 10.0F),
                                         program.binary("mul", noise.beta, noise.beta));
        const auto best = [&](const Value &fitting) {
            const auto score =
                program.binary("add", likeness, program.binary("mul", fitting, 2 * squaredLength()));
            return program.operation("softmax", {{"axis", -1}, {"x", program.binary("mul", score, gain)}},
                                     {1, m_pages});
        };
        const auto wanted = wishes(program, inputs);
        // First the motif, then its drawing: so "make it night" keeps the motif that the picture has.
        const auto motifs = pageTopics(program, true);
        const auto moods = pageTopics(program, false);
        const auto motif = program.matmul(best(program.matmul(wanted, motifs)), motifs, true);
        const auto mood = program.matmul(wanted, moods);
        const auto choice = best(program.binary("add", program.matmul(motif, motifs), mood));

        const auto fitting = program.binary("add", program.matmul(wanted, motifs), mood);
        const auto change =
            start.change(changeAt(program, inputs.timestep, agreement(program, start, fitting)));
        const auto kept = program.reshape(program.binary("sub", 1.0F, change), {1, 1});
        return program.concat({choice, kept}, 1);
    }

    // All rows show the same noise.
    Value sampleOf(ProgramWriter &program, const Inputs &inputs) const
    {
        return program.slice(program.slice(inputs.sample, 0, 0, 1), 1, 0, 4);
    }

    // What the prompt names, away from what the negative prompt names: [1, topics]. The answer is the same
    // for all rows. With answers of their own guidance would overshoot: where a mask keeps most of a picture,
    // the other rows see that picture to the end.
    Value wishes(ProgramWriter &program, const Inputs &inputs) const
    {
        const int64_t prompt = m_form.task == Task::instructions ? 0 : 1;
        const auto row = [&](int64_t index) { return program.slice(inputs.text, 0, index, index + 1); };
        return program.binary("sub", row(prompt), program.binary("mul", row(1 - prompt), 0.5F));
    }

    // Whether the picture shows what the words ask for, 0 … 1. Words without a meaning agree with all.
    Value agreement(ProgramWriter &program, const EncodedPicture &start, const Value &fitting) const
    {
        constexpr float steepness = 2 / moodWeight;
        const auto most = program.reduce("reduce_max", fitting, 1);
        const auto missing = program.concat({program.binary("sub", most, fitting), most}, 1);
        const auto fits = program.binary(
            "maximum", program.binary("sub", 1.0F, program.binary("mul", missing, steepness)), 0.0F);
        const auto shown = resemblance(program, m_album, start.colours());
        return program.reduce("reduce_sum", program.binary("mul", shown, fits), 1);
    }

    // How much of a picture gives way to the words when a run begins at this time. One that agrees with them
    // stays, so that a camera can move over it.
    static Value changeAt(ProgramWriter &program, const Value &timestep, const Value &agreement)
    {
        const auto rise = [&](float from, float to) {
            const auto part = program.binary(
                "mul", program.binary("sub", program.slice(timestep, 0, 0, 1), from), 1 / (to - from));
            return program.binary("minimum", program.binary("maximum", part, 0.0F), 1.0F);
        };
        const auto usual = rise(250, 700);
        const auto agreeing = rise(850, 1000);
        return program.binary("add", usual,
                              program.binary("mul", agreement, program.binary("sub", agreeing, usual)));
    }

    // The noise that is left when what was chosen is taken away.
    Value paint(ProgramWriter &program, const Inputs &inputs, const Value &latents, const Noise &noise,
                const Value &choice) const
    {
        const auto toLatents = [&](const Value &colours) {
            std::vector<float> fromColour;
            for (const auto &row : m_space.fromColour()) {
                fromColour.insert(fromColour.end(), row.begin(), row.end());
            }
            return program.convolution(colours, program.weight(fromColour, {4, 3, 1, 1}));
        };
        const auto drawing = program.matmul(program.slice(choice, 1, 0, m_pages), latents);
        auto picture = program.reshape(drawing, {1, 4, m_album.latentHeight(), m_album.latentWidth()});
        const EncodedPicture start(
            program, program.binary("real_div", sampleOf(program, inputs), noise.alpha), m_space);
        const auto kept = program.reshape(program.slice(choice, 1, m_pages, m_pages + 1), {1, 1, 1, 1});
        const auto left = program.binary("mul", kept, start.isThere());
        const auto rest = program.binary("sub", toLatents(start.colours()), picture);
        picture = program.binary("add", picture, program.binary("mul", left, rest));
        picture = start.withChange(picture, program.binary("sub", 1.0F, kept));
        if (!inputs.colour.name.empty()) {
            // Lines are added to every picture, tints to what is new in it.
            const auto lines = program.reduce("reduce_mean", inputs.colour, 1);
            const auto tint = program.binary("sub", inputs.colour, lines);
            const auto added = program.binary("sub", inputs.colour, program.binary("mul", left, tint));
            picture = program.binary("add", picture, toLatents(added));
        }
        if (m_form.task == Task::inpainting) {
            const auto mask = program.slice(inputs.sample, 1, 4, 5);
            const auto surroundings = program.slice(inputs.sample, 1, 5, 9);
            picture =
                program.binary("add", surroundings,
                               program.binary("mul", mask, program.binary("sub", picture, surroundings)));
        }
        const auto clean = program.binary("mul", picture, noise.alpha);
        const auto difference = program.binary("sub", program.slice(inputs.sample, 1, 0, 4), clean);
        return program.binary("real_div", difference, noise.beta);
    }

    // Which motif, or which moods, each drawing has: [topics, pages].
    Value pageTopics(ProgramWriter &program, bool isMotif) const
    {
        const auto pages = m_album.pages().size();
        std::vector<float> table(m_vocabulary.topicCount() * pages);
        for (size_t i = 0; i < pages; ++i) {
            const auto &page = m_album.pages()[i];
            for (const auto &topic : isMotif ? std::vector{page.motif} : page.moods) {
                table[m_vocabulary.topicIndex(topic) * pages + i] = isMotif ? 1 : moodWeight;
            }
        }
        return program.weight(table, {static_cast<int64_t>(m_vocabulary.topicCount()), m_pages});
    }

    // Of each drawing's latents: they are all equally long.
    float squaredLength() const
    {
        float length = 0;
        for (size_t i = 0; i < static_cast<size_t>(4 * m_cells); ++i) {
            length += m_latents.pages[i] * m_latents.pages[i];
        }
        return length;
    }

    void finish(ProgramWriter &program) const
    {
        program.userField("prediction_type", "epsilon");
        program.userField("timestep_spacing", "trailing");
        program.userField("set_alpha_to_one", "true"); // the last step leaves no noise
        program.userField("requires_aesthetics_score", m_form.task == Task::refining ? "true" : "false");
        program.finish();
    }

    const UnetForm &m_form;
    const Album &m_album;
    const LatentSpace &m_space;
    const Vocabulary &m_vocabulary;
    Latents m_latents;
    int64_t m_rows;
    int64_t m_pages;
    int64_t m_cells;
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
               const LatentSpace &space, const Vocabulary &vocabulary)
{
    UnetWriter writer(form, album, space, vocabulary);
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
