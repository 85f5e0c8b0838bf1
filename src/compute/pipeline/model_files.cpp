/*
 * Answers questions about a model's declared features and free texts. The lookups differ in how
 * they treat absence: findFeature and numberField return nothing, while requireFeature throws and
 * names the model. sizeRange relies on four dimensions, which requireFeature can secure
 * beforehand.
 */
#include "compute/pipeline/model_files.h"

#include "compute/error.h"
#include "compute/parse_number.h"
#include "compute/read_text.h"

#include <algorithm>
#include <boost/json.hpp>

namespace tindrel::compute
{

const Feature *findFeature(const std::vector<Feature> &features, std::string_view name)
{
    // The pointer leads into `features` and lasts only as long as that vector stays unchanged.
    const auto found = std::ranges::find(features, name, &Feature::name);
    return found == features.end() ? nullptr : &*found;
}

const Feature &requireFeature(const std::vector<Feature> &features, std::string_view name, size_t dimensions,
                              const std::filesystem::path &model)
{
    const Feature *feature = findFeature(features, name);
    if (!feature || feature->shape.size() < dimensions)
        throw ModelError(model.string() + ": \"" + std::string(name) + "\" is missing or has fewer than " +
                         std::to_string(dimensions) + " dimensions. This is another kind of model.");
    // Looks at each dimension, also those beyond the required number, so callers get sizes of at
    // least 1.
    if (std::ranges::any_of(feature->shape, [](int64_t size) { return size < 1; }))
        throw ModelError(model.string() + ": the size of \"" + std::string(name) +
                         "\" is not known. Download the model again.");
    return *feature;
}

SizeRange sizeRange(const Feature &feature)
{
    const auto sizeOf = [](const Shape &shape) {
        return Size{static_cast<int>(shape.at(3)), static_cast<int>(shape.at(2))};
    };
    // Width and height are bounded separately. With a usual size of 512 x 512 and listed shapes of
    // 768 x 512 and 512 x 768, the maximum is 768 x 768, though no shape says so.
    SizeRange range{sizeOf(feature.shape), sizeOf(feature.shape), sizeOf(feature.shape)};
    for (const Shape &shape : feature.shapes) {
        const auto [width, height] = sizeOf(shape);
        range.minimum = {std::min(range.minimum.width, width), std::min(range.minimum.height, height)};
        range.maximum = {std::max(range.maximum.width, width), std::max(range.maximum.height, height)};
    }
    // Ranges replace the bounds gathered from the shapes instead of widening them. Entries 2 and 3
    // are height and width, as in a shape.
    if (feature.ranges.size() >= 4) {
        const auto [leastHeight, mostHeight] = feature.ranges[2];
        const auto [leastWidth, mostWidth] = feature.ranges[3];
        range.minimum = {static_cast<int>(leastWidth), static_cast<int>(leastHeight)};
        range.maximum = {static_cast<int>(mostWidth), static_cast<int>(mostHeight)};
    }
    return range;
}

std::optional<float> numberField(const Model &model, const std::string &key)
{
    const auto found = model.userFields().find(key);
    return found == model.userFields().end() ? std::nullopt : parseNumber<float>(found->second);
}

std::optional<std::map<std::string, std::string>> readInfo(const std::filesystem::path &file)
{
    if (!std::filesystem::exists(file))
        return std::nullopt;
    boost::json::error_code error;
    const boost::json::value value = boost::json::parse(readText(file), error);
    if (error || !value.is_object())
        return std::nullopt;
    std::map<std::string, std::string> fields;
    // A field that is no string keeps its key with an empty text, so the result still shows that
    // it was there.
    for (const auto &[key, field] : value.get_object())
        fields.emplace(key, field.is_string() ? std::string(field.get_string()) : std::string());
    return fields;
}

} // namespace tindrel::compute
