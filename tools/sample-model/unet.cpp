#include "files.h"
#include "networks.h"
#include "program_writer.h"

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
        , m_latents(album.latents(space).pages)
        , m_rows(form.task == Task::instructions ? 3 : 2)
        , m_pages(static_cast<int64_t>(album.pages().size()))
        , m_cells(int64_t{album.latentWidth()} * album.latentHeight())
    {
    }

    void writeWhole(const std::filesystem::path &folder)
    {
        ProgramWriter program(folder);
        const auto inputs = declareInputs(program);
        const auto knowledge = program.weight(m_latents, {m_pages, 4 * m_cells}, "fp16");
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
            recognising.cast(recognising.weight(m_latents, {m_pages, 4 * m_cells}, "fp16"), "fp32");
        recognising.output("choice",
                           recognise(recognising, inputs, latents, noiseLevel(recognising, inputs.timestep)));
        finish(recognising);

        ProgramWriter painting(second);
        const auto choice = painting.input("choice", {m_rows, m_pages});
        inputs = declareInputs(painting);
        latents = painting.cast(painting.weight(m_latents, {m_pages, 4 * m_cells}, "fp16"), "fp32");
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

    Value matrix(ProgramWriter &program, const std::vector<float> &values) const
    {
        return program.weight(values, {m_rows, static_cast<int64_t>(values.size()) / m_rows});
    }

    Value compared(ProgramWriter &program, const Value &seen, const Value &latents) const
    {
        return program.matmul(program.reshape(seen, {m_rows, 4 * m_cells}), latents, true);
    }

    // How much of each drawing is in the answer: [rows, pages].
    Value recognise(ProgramWriter &program, const Inputs &inputs, const Value &latents,
                    const Noise &noise) const
    {
        const bool isEdit = m_form.task == Task::instructions;
        auto likeness = compared(program, program.slice(inputs.sample, 1, 0, 4), latents);
        if (isEdit) {
            // The picture to edit says which drawing comes closest.
            const auto original = program.binary("mul", program.slice(inputs.sample, 1, 4, 8), m_space.scale);
            likeness = program.binary("add", likeness, compared(program, original, latents));
        }
        const auto gain = program.binary("real_div", program.binary("mul", noise.alpha, 10.0F),
                                         program.binary("mul", noise.beta, noise.beta));
        const auto best = [&](const Value &fitting) {
            const auto score =
                program.binary("add", likeness, program.binary("mul", fitting, 2 * squaredLength()));
            return program.operation("softmax", {{"axis", -1}, {"x", program.binary("mul", score, gain)}},
                                     {m_rows, m_pages});
        };
        // The row of the prompt stays away from what the negative prompt names.
        const auto wishes =
            isEdit ? matrix(program, {1, -0.5F, 0, 0, 1, 0, 0, 0, 1}) : matrix(program, {1, 0, -0.5F, 1});
        const auto wanted = program.matmul(wishes, inputs.text);
        // First the motif, then its drawing: so "make it night" keeps the motif that the picture has.
        const auto motifs = pageTopics(program, true);
        const auto moods = pageTopics(program, false);
        const auto motif = program.matmul(best(program.matmul(wanted, motifs)), motifs, true);
        const auto choice =
            best(program.binary("add", program.matmul(motif, motifs), program.matmul(wanted, moods)));
        // All rows give the prompt's answer. With answers of their own guidance would overshoot: where a mask
        // keeps most of a picture, the other rows see that picture to the end.
        const auto prompts =
            isEdit ? matrix(program, {1, 0, 0, 1, 0, 0, 1, 0, 0}) : matrix(program, {0, 1, 0, 1});
        return program.matmul(prompts, choice);
    }

    // The noise that is left when the chosen drawings are taken away.
    Value paint(ProgramWriter &program, const Inputs &inputs, const Value &latents, const Noise &noise,
                const Value &choice) const
    {
        auto picture = program.reshape(program.matmul(choice, latents), latentShape(4));
        if (!inputs.colour.name.empty()) {
            std::vector<float> fromColour;
            for (const auto &row : m_space.fromColour()) {
                fromColour.insert(fromColour.end(), row.begin(), row.end());
            }
            const auto shift = program.convolution(inputs.colour, program.weight(fromColour, {4, 3, 1, 1}));
            picture = program.binary("add", picture, shift);
        }
        if (m_form.task == Task::inpainting) {
            const auto mask = program.slice(inputs.sample, 1, 4, 5);
            const auto kept = program.slice(inputs.sample, 1, 5, 9);
            picture = program.binary("add", kept,
                                     program.binary("mul", mask, program.binary("sub", picture, kept)));
        }
        const auto clean = program.binary("mul", picture, noise.alpha);
        const auto rest = program.binary("sub", program.slice(inputs.sample, 1, 0, 4), clean);
        return program.binary("real_div", rest, noise.beta);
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
            length += m_latents[i] * m_latents[i];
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
    std::vector<float> m_latents; // [pages, 4 * cells]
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
