/*
 * Fills the size structs of three kinds of network from JSON and writes them back, in two
 * dialects. The program's own dialect is symmetric: configFromJson and toJson walk the described
 * fields of a struct and derive each key from the member's name, so what one writes the other
 * reads. Published files have other keys, so readPublishedConfig hands the object to the translate
 * overload for the struct, which starts from the struct's defaults and overwrites what the file
 * gives. Failures come out as ModelError.
 */
#include "compute/weights/model_configs.h"

#include "compute/weights/published_json.h"

#include <algorithm>
#include <boost/mp11/algorithm.hpp>
#include <cctype>

namespace json = boost::json;

namespace tindrel::compute
{

namespace
{

// "numLayers" is written "num_layers".
std::string keyOf(std::string_view member)
{
    // An underscore goes before each capital, so "upBlockTypes" gives "up_block_types". A name
    // that began with a capital would get a leading underscore.
    std::string key;
    for (const char letter : member) {
        // The cast matters: std::isupper and std::tolower are undefined for negative values, which
        // a plain char can have.
        if (std::isupper(static_cast<unsigned char>(letter)))
            key += '_';
        key += char(std::tolower(static_cast<unsigned char>(letter)));
    }
    return key;
}

// Calls `visit` with a descriptor (name and member pointer) for each field listed in
// BOOST_DESCRIBE_STRUCT, in that order. A field left out of that list is neither read nor written.
template <typename Config, typename Visit>
void forEachField(Visit visit)
{
    boost::mp11::mp_for_each<boost::describe::describe_members<Config, boost::describe::mod_public>>(visit);
}

// Published lists may be one number for all levels.
std::vector<int64_t> perLevel(const json::object &object, std::string_view key, size_t levels,
                              std::optional<int64_t> otherwise = {})
{
    // A list is taken as it stands: its length isn't compared with `levels` here. A single number
    // is repeated, so 2 for three levels gives {2, 2, 2}.
    const json::value *value = object.if_contains(key);
    if (value && value->is_array())
        return valueAs<std::vector<int64_t>>(*value, key);
    const auto number = optionalField<int64_t>(object, key);
    if (!number && !otherwise)
        throw ModelError("\"" + std::string(key) + "\" is missing");
    // The inner 0 never reaches the result, since one of the two is set by now; it only keeps the
    // expression valid when `otherwise` is empty.
    return std::vector<int64_t>(levels, number.value_or(otherwise.value_or(0)));
}

// For keys that a published file may omit: `to` then keeps the default of its struct. Keys without
// which the sizes mean nothing go through field() instead.
template <typename T>
void take(const json::object &object, std::string_view key, T &to)
{
    if (auto value = optionalField<T>(object, key))
        to = std::move(*value);
}

void translate(const json::object &published, CLIPTextModelConfig &config)
{
    config.numLayers = field<int64_t>(published, "num_hidden_layers");
    config.modelDims = field<int64_t>(published, "hidden_size");
    config.numHeads = field<int64_t>(published, "num_attention_heads");
    take(published, "max_position_embeddings", config.maxLength);
    take(published, "vocab_size", config.vocabSize);
    take(published, "hidden_act", config.hiddenAct);
    // Every text model names a width to project to; only this kind does it.
    const auto kinds = optionalField<std::vector<std::string>>(published, "architectures")
                           .value_or(std::vector<std::string>());
    // Without "architectures" the list is empty, so projectionDim stays unset and the output
    // counts as not projected.
    if (std::ranges::count(kinds, "CLIPTextModelWithProjection") > 0)
        config.projectionDim = field<int64_t>(published, "projection_dim");
}

void translate(const json::object &published, UNetConfig &config)
{
    take(published, "in_channels", config.inChannels);
    take(published, "out_channels", config.outChannels);
    take(published, "conv_in_kernel", config.convInKernel);
    take(published, "conv_out_kernel", config.convOutKernel);
    config.blockOutChannels = field<std::vector<int64_t>>(published, "block_out_channels");
    // The number of levels comes from the channels just read, so this has to stay ahead of the
    // perLevel calls.
    const size_t levels = config.blockOutChannels.size();
    config.layersPerBlock = perLevel(published, "layers_per_block", levels, 2);
    config.transformerLayersPerBlock = perLevel(published, "transformer_layers_per_block", levels, 1);
    // An old mistake of the publishers: "attention_head_dim" is how many heads there are.
    const json::value *count = published.if_contains("num_attention_heads");
    // The better-named key wins unless it is absent or null; files may hold it as null beside a
    // filled "attention_head_dim".
    config.numAttentionHeads = perLevel(
        published, count && !count->is_null() ? "num_attention_heads" : "attention_head_dim", levels, 8);
    config.crossAttentionDim = field<int64_t>(published, "cross_attention_dim");
    take(published, "norm_num_groups", config.normNumGroups);
    config.downBlockTypes = field<std::vector<std::string>>(published, "down_block_types");
    config.upBlockTypes = field<std::vector<std::string>>(published, "up_block_types");
    // Assigned directly, not by take(), because an absent key has to leave these empty.
    // midBlockLayers isn't read at all and keeps its default.
    config.additionEmbedType = optionalField<std::string>(published, "addition_embed_type");
    config.additionTimeEmbedDim = optionalField<int64_t>(published, "addition_time_embed_dim");
    config.projectionClassEmbeddingsInputDim =
        optionalField<int64_t>(published, "projection_class_embeddings_input_dim");
}

void translate(const json::object &published, AutoencoderConfig &config)
{
    take(published, "in_channels", config.inChannels);
    take(published, "out_channels", config.outChannels);
    take(published, "latent_channels", config.latentChannelsIn);
    // Derived, not read: means and logarithms of variances need a channel each, so 4 latent
    // channels give 8. It must follow the line that reads latentChannelsIn.
    config.latentChannelsOut = 2 * config.latentChannelsIn;
    config.blockOutChannels = field<std::vector<int64_t>>(published, "block_out_channels");
    take(published, "layers_per_block", config.layersPerBlock);
    take(published, "norm_num_groups", config.normNumGroups);
    take(published, "scaling_factor", config.scalingFactor);
}

} // namespace

template <typename Config>
Config configFromJson(std::string_view text)
{
    // With an error code, malformed text is reported here as a ModelError instead of an exception
    // of the JSON library.
    json::error_code error;
    const json::value value = json::parse({text.data(), text.size()}, error);
    if (error || !value.is_object())
        throw ModelError("The sizes of a model are no JSON object");
    Config config;
    forEachField<Config>([&](auto member) {
        auto &to = config.*member.pointer;
        using Type = std::decay_t<decltype(to)>;
        // An absent optional is fine, but any other absent field throws, even though the struct
        // has a default for it. Keys that match no field are ignored.
        if constexpr (isOptional<Type>)
            to = optionalField<typename Type::value_type>(value.get_object(), keyOf(member.name));
        else
            to = field<Type>(value.get_object(), keyOf(member.name));
    });
    return config;
}

template <typename Config>
std::string toJson(const Config &config)
{
    json::object object;
    forEachField<Config>([&](auto member) {
        const auto &value = config.*member.pointer;
        if constexpr (isOptional<std::decay_t<decltype(value)>>) {
            // An empty optional leaves no key behind, which configFromJson reads as empty again.
            if (value)
                object[keyOf(member.name)] = json::value_from(*value);
        } else {
            object[keyOf(member.name)] = json::value_from(value);
        }
    });
    return json::serialize(object);
}

template <typename Config>
Config readPublishedConfig(const std::filesystem::path &file)
{
    // Outside the try block, so a failure to read the file isn't reported as another kind of
    // model.
    const json::object published = readObject(file);
    Config config;
    try {
        translate(published, config);
    } catch (const ModelError &error) {
        throw ModelError(file.string() + ": " + error.what() + ". This is another kind of model.");
    }
    return config;
}

// The header only declares these templates, so each struct needs its instantiations here. A new
// struct also needs a description and a translate overload.
template CLIPTextModelConfig configFromJson(std::string_view);
template UNetConfig configFromJson(std::string_view);
template AutoencoderConfig configFromJson(std::string_view);
template std::string toJson(const CLIPTextModelConfig &);
template std::string toJson(const UNetConfig &);
template std::string toJson(const AutoencoderConfig &);
template CLIPTextModelConfig readPublishedConfig(const std::filesystem::path &);
template UNetConfig readPublishedConfig(const std::filesystem::path &);
template AutoencoderConfig readPublishedConfig(const std::filesystem::path &);

} // namespace tindrel::compute
