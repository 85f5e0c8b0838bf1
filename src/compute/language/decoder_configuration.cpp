#include "compute/language/decoder_configuration.h"

#include "compute/error.h"
#include "compute/program/kernels/packed_kernels.h"
#include "compute/read_text.h"

#include <boost/json.hpp>

namespace json = boost::json;

namespace tindrel::compute
{

namespace
{

class Reader
{
public:
    Reader(const std::filesystem::path &file, const json::object &object) : m_file(file), m_object(object) {}

    const json::value *find(const char *key) const
    {
        const json::value *value = m_object.if_contains(key);
        return value && !value->is_null() ? value : nullptr;
    }

    int64_t size(const char *key, std::optional<int64_t> otherwise = {}) const
    {
        constexpr int64_t largest = 1 << 24;
        const json::value *value = find(key);
        if (!value && otherwise)
            return *otherwise;
        const int64_t result = value && value->is_int64() ? value->get_int64() : 0;
        require(result >= 1 && result <= largest, key, "a positive whole number");
        return result;
    }

    double number(const char *key, double otherwise) const
    {
        const json::value *value = find(key);
        if (!value)
            return otherwise;
        require(value->is_number(), key, "a number");
        return value->to_number<double>();
    }

    void require(bool condition, const char *key, const char *wanted) const
    {
        if (!condition)
            throw ModelError(m_file.string() + ": \"" + key + "\" should be " + wanted);
    }

    Reader inside(const char *key) const
    {
        const json::value *value = find(key);
        static const json::object none;
        require(!value || value->is_object(), key, "an object");
        return {m_file, value ? value->get_object() : none};
    }

private:
    const std::filesystem::path &m_file;
    const json::object &m_object;
};

// One number or a list of them.
std::vector<int> numbersIn(const json::value *value)
{
    std::vector<int> result;
    const auto add = [&](const json::value &number) {
        if (number.is_int64())
            result.push_back(int(number.get_int64()));
    };
    if (value && value->is_array())
        std::ranges::for_each(value->get_array(), add);
    else if (value)
        add(*value);
    return result;
}

} // namespace

DecoderConfiguration DecoderConfiguration::fromFile(const std::filesystem::path &file)
{
    json::error_code error;
    const json::value value = json::parse(readText(file), error);
    if (error || !value.is_object())
        throw ModelError(file.string() + ": is no description of a model. Download the model again.");
    const Reader reader(file, value.get_object());
    DecoderConfiguration result;
    result.layers = reader.size("num_hidden_layers");
    result.width = reader.size("hidden_size");
    result.innerWidth = reader.size("intermediate_size");
    result.heads = reader.size("num_attention_heads");
    result.keyHeads = reader.size("num_key_value_heads", result.heads);
    result.headWidth = reader.size("head_dim", std::max<int64_t>(result.width / result.heads, 1));
    result.vocabulary = reader.size("vocab_size");
    result.epsilon = float(reader.number("rms_norm_eps", 1e-5));
    result.turnBase = reader.number("rope_theta", 10000);
    if (reader.find("sliding_window"))
        result.window = reader.size("sliding_window");
    result.endTokens = numbersIn(reader.find("eos_token_id"));

    reader.require(result.heads % result.keyHeads == 0, "num_key_value_heads",
                   "a divisor of \"num_attention_heads\"");
    reader.require(result.headWidth % 2 == 0, "head_dim", "even");
    const Reader scaling = reader.inside("rope_scaling");
    if (const json::value *type = scaling.find("type"); type && *type != "default") {
        scaling.require(*type == "linear", "type", "\"linear\"");
        result.turnScale = 1 / scaling.number("factor", 1);
    }
    const Reader packing = reader.inside("quantization");
    packing.require(packing.size("group_size", packedGroup) == packedGroup, "group_size", "64");
    packing.require(packing.size("bits", 4) == 4, "bits", "4");
    return result;
}

} // namespace tindrel::compute
