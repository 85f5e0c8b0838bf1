/*
 * Finds the tensors behind the parameters of a network, in published or converted weight files.
 * The constructor decides once which kind the file is; from then on each request goes through
 * find(), which translates the name if needed, checks the shape and notes the tensor as used. The
 * program gets only references to tensors, and unused() lists what no request has touched.
 */
#include "compute/weights/parameter_file.h"

#include "compute/error.h"
#include "compute/tensor_math.h"

#include <algorithm>

namespace tindrel::compute
{

namespace
{

using Shape = ProgramBuilder::Shape;

// Published parts of names, and what converted files have in their place. The first that fits counts.
constexpr std::pair<const char *, const char *> convertedParts[] = {
    {"text_model.embeddings.", ""},
    {"text_model.encoder.", ""},
    {"text_model.", ""},
    {"self_attn.q_proj", "attention.query_proj"},
    {"self_attn.k_proj", "attention.key_proj"},
    {"self_attn.v_proj", "attention.value_proj"},
    {"self_attn.", "attention."},
    {"mlp.fc", "linear"},
    {"mid_block.resnets.0", "mid_blocks.0"},
    {"mid_block.attentions.0", "mid_blocks.1"},
    {"mid_block.resnets.1", "mid_blocks.2"},
    {"downsamplers.0.conv", "downsample"},
    {"upsamplers.0.conv", "upsample"},
    {"conv_shortcut", "convShortcut"},
    {".to_q.", ".query_proj."},
    {".to_k.", ".key_proj."},
    {".to_v.", ".value_proj."},
    {".to_out.0.", ".out_proj."},
    {"ff.net.2", "linear3"},
    {"quant_conv", "quant_proj"},
};

void replace(std::string &name, const std::string &part, const std::string &by)
{
    // Only the first occurrence is replaced; a name without the part stays unchanged.
    if (const size_t place = name.find(part); place != std::string::npos)
        name.replace(place, part.size(), by);
}

// One published layer is two in converted files.
std::vector<std::string> convertedNames(std::string name)
{
    // The rules run in turn, each on the result of the last, so longer prefixes must precede
    // shorter ones. "text_model.encoder.layers.0.self_attn.q_proj.weight" becomes
    // "layers.0.attention.query_proj.weight".
    for (const auto &[published, converted] : convertedParts)
        replace(name, published, converted);
    std::vector<std::string> names;
    for (const char *layer : {"linear1", "linear2"}) {
        names.push_back(name);
        replace(names.back(), "ff.net.0.proj", layer);
    }
    // Without "ff.net.0.proj" in the name both copies are equal, and one is enough.
    if (names.front() == names.back())
        names.pop_back();
    return names;
}

// Linear layers are stored with or without the two dimensions of a kernel.
Shape withoutOnes(Shape shape)
{
    // Makes {320, 1280, 1, 1} equal to {320, 1280}.
    std::erase(shape, 1);
    return shape;
}

bool isSame(const Shape &stored, const Shape &wanted, bool isChannelsLast)
{
    if (!isChannelsLast || stored.size() != 4 || wanted.size() != 4)
        return withoutOnes(stored) == withoutOnes(wanted);
    // A kernel wanted as {320, 4, 3, 3} is stored as {320, 3, 3, 4}.
    return stored == Shape{wanted[0], wanted[2], wanted[3], wanted[1]};
}

} // namespace

ParameterFile::ParameterFile(const std::filesystem::path &path) : m_path(path), m_file(path)
{
    // Both marks are spellings that the table above produces.
    m_isConverted = std::ranges::any_of(m_file.tensors(), [](const auto &tensor) {
        return tensor.first.find("mid_blocks.") != std::string::npos || tensor.first.starts_with("layers.");
    });
}

TensorReference ParameterFile::find(const std::string &name, const Shape &shape)
{
    TensorReference reference{m_path, {name}, m_isConverted};
    if (m_isConverted)
        reference.names = convertedNames(name);
    Shape part = shape;
    // A parameter split in two has half of the first dimension in each tensor: 2560 becomes 1280
    // and 1280.
    part[0] /= int64_t(reference.names.size());
    for (const std::string &tensor : reference.names) {
        const SafetensorsFile::Stored &stored = m_file.at(tensor);
        if (!isSame(stored.shape, part, m_isConverted))
            throw ModelError(m_path.string() + ": the tensor \"" + tensor + "\" has the shape " +
                             describe(stored.shape) + ", but the network needs " + describe(part) +
                             ". This is another kind of model.");
        m_used.insert(tensor);
    }
    return reference;
}

Parameters ParameterFile::parametersOf(ProgramBuilder &program)
{
    // The function keeps the file and the program by reference, so both must outlive its use.
    return [this, &program](const std::string &name, const Shape &shape) {
        const TensorReference reference = find(name, shape);
        // The first tensor decides for both halves; any format but fp16 is declared as fp32.
        const bool isNarrow = m_file.at(reference.names.front()).format == numberFormat("fp16");
        return program.constant("weight", {{isNarrow ? "fp16" : "fp32", shape}, reference});
    };
}

std::vector<std::string> ParameterFile::unused() const
{
    // Tells something only after the network has been written, since requests fill m_used.
    std::vector<std::string> names;
    for (const auto &[name, tensor] : m_file.tensors())
        if (!m_used.contains(name))
            names.push_back(name);
    return names;
}

} // namespace tindrel::compute
