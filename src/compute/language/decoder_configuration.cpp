/*
 * Turns the JSON description of a language model into a DecoderConfiguration and refuses values
 * that the decoder has no way to compute. fromFile parses the object and hands it to read, which
 * takes the required fields, fills absent ones from defaults or from fields read before, and then
 * checks how they fit together. The helpers name just the key in their ModelError; fromFile
 * catches it and puts the file's path in front.
 */
#include "compute/language/decoder_configuration.h"

#include "compute/program/kernels/packed_kernels.h"
#include "compute/weights/published_json.h"

#include <algorithm>

namespace json = boost::json;

namespace tindrel::compute
{

namespace
{

void require(bool condition, const char *key, const std::string &wanted)
{
    if (!condition)
        throw ModelError("\"" + std::string(key) + "\" should be " + wanted);
}

// One number or a list of them.
std::vector<int> numbersIn(const json::value *value)
{
    std::vector<int> result;
    const auto add = [&](const json::value &number) {
        // Anything but a signed integer is passed over without an error, so an absent key, null or
        // a string gives an empty list.
        if (number.is_int64())
            result.push_back(int(number.get_int64()));
    };
    if (value && value->is_array())
        std::ranges::for_each(value->get_array(), add);
    else if (value)
        add(*value);
    return result;
}

// How far apart positions are for a text that is longer than those of the training. Older files name the kind
// "type".
double turnScaleOf(const json::object &scaling)
{
    // The first key with a kind other than "default" decides. A linear factor of 4 gives 0.25, so
    // position 8 is turned like position 2 without scaling.
    for (const char *key : {"rope_type", "type"}) {
        const auto kind = optionalField<std::string>(scaling, key);
        if (!kind || *kind == "default")
            continue;
        require(*kind == "linear", key, "\"linear\", but is \"" + *kind + "\"");
        const auto factor = field<double>(scaling, "factor");
        require(factor > 0, "factor", "positive");
        return 1 / factor;
    }
    return 1;
}

DecoderConfiguration read(const json::object &object)
{
    const auto inside = [&](const char *key) {
        // Absent and null both become an empty object, in which later lookups find nothing and
        // take their defaults.
        const json::value *value = object.if_contains(key);
        require(!value || value->is_null() || value->is_object(), key, "an object");
        return value && value->is_object() ? value->get_object() : json::object();
    };
    const auto sizeOr = [&](const char *key, int64_t otherwise) {
        return optionalField<int64_t>(object, key).value_or(otherwise);
    };
    DecoderConfiguration result;
    result.layers = field<int64_t>(object, "num_hidden_layers");
    result.width = field<int64_t>(object, "hidden_size");
    result.innerWidth = field<int64_t>(object, "intermediate_size");
    result.heads = field<int64_t>(object, "num_attention_heads");
    result.keyHeads = sizeOr("num_key_value_heads", result.heads);
    // 4096 channels and 32 heads give heads of 128, unless the file sets another width.
    result.headWidth = sizeOr("head_dim", std::max<int64_t>(result.width / result.heads, 1));
    result.vocabulary = field<int64_t>(object, "vocab_size");
    result.epsilon = optionalField<float>(object, "rms_norm_eps").value_or(result.epsilon);
    result.turnBase = optionalField<double>(object, "rope_theta").value_or(result.turnBase);
    result.turnScale = turnScaleOf(inside("rope_scaling"));
    result.window = optionalField<int64_t>(object, "sliding_window");
    result.endTokens = numbersIn(object.if_contains("eos_token_id"));

    // Attention gives each key head the same number of queries: 32 heads with 8 key heads make
    // groups of 4.
    require(result.heads % result.keyHeads == 0, "num_key_value_heads",
            "a divisor of \"num_attention_heads\"");
    // Positions are told by turning channel i together with channel i + headWidth / 2, so no
    // channel may be left over.
    require(result.headWidth % 2 == 0, "head_dim", "even");
    const json::object packing = inside("quantization");
    require(optionalField<int64_t>(packing, "group_size").value_or(packedGroup) == packedGroup, "group_size",
            "64");
    require(optionalField<int64_t>(packing, "bits").value_or(4) == 4, "bits", "4");
    return result;
}

} // namespace

DecoderConfiguration DecoderConfiguration::fromFile(const std::filesystem::path &file)
{
    const json::object object = readObject(file);
    try {
        return read(object);
    } catch (const ModelError &error) {
        throw ModelError(file.string() + ": " + error.what());
    }
}

} // namespace tindrel::compute
