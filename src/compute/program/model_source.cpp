/*
 * Describes a model folder: its inputs, outputs, user fields and kind of attention, along with a
 * function that reads the program later. compiledModel() takes the description from metadata.json
 * if there is one, and otherwise parses the program and lets describe() gather the same from its
 * statements. The metadata keeps shapes and flags as texts, so feature() passes them through
 * text(), numberLists() and elementType(). Malformed entries mostly turn into empty values, while
 * a file of the wrong form or a huge input throws ModelError.
 */
#include "compute/program/model_source.h"

#include "compute/error.h"
#include "compute/read_text.h"

#include <algorithm>
#include <boost/json.hpp>
#include <charconv>
#include <limits>

namespace json = boost::json;

namespace tindrel::compute
{

namespace
{

// A missing key and a value of another type both give an empty text, so callers need no check of
// their own.
std::string text(const json::object &object, std::string_view key)
{
    const json::value *value = object.if_contains(key);
    return value && value->is_string() ? std::string(value->get_string()) : std::string();
}

// Shapes are texts: "[2, 4, 64, 64]", ranges and lists of shapes "[[1, 1], [64, 128]]".
std::vector<std::vector<int64_t>> numberLists(std::string_view text)
{
    // Each opening bracket starts a list and each number joins the latest one. "[[1, 1], [64,
    // 128]]" first gives {}, {1, 1}, {64, 128}, and the empty one from the outer bracket goes at
    // the end. A lone "[]" stays as one empty list.
    std::vector<std::vector<int64_t>> result;
    for (size_t i = 0; i < text.size(); i++) {
        if (text[i] == '[')
            result.emplace_back();
        int64_t number = 0;
        const auto [end, error] = std::from_chars(text.data() + i, text.data() + text.size(), number);
        if (error == std::errc::invalid_argument)
            continue;
        // Digits beyond 64 bits become the largest number instead of being dropped, so that
        // checkInputs() still sees a size that is too large.
        if (error == std::errc::result_out_of_range)
            number = std::numeric_limits<int64_t>::max();
        if (result.empty())
            result.emplace_back();
        result.back().push_back(number);
        // To the last character of the number, as the loop adds one: in "[64, 128]" the 64 starts
        // at 1 and ends before 3, so i becomes 2. Otherwise the 4 would be read again as a number.
        i = size_t(end - text.data()) - 1;
    }
    if (result.size() > 1 && result.front().empty()) // the outer bracket
        result.erase(result.begin());
    return result;
}

// "Float16" here is "fp16" in the program.
std::string elementType(std::string_view dataType)
{
    if (dataType.starts_with("Float"))
        return "fp" + std::string(dataType.substr(5));
    // Other types only lose their capitals, "Int32" becoming "int32". The cast is needed because
    // tolower() is undefined for negative characters.
    std::string result(dataType);
    for (char &c : result)
        c = char(std::tolower(static_cast<unsigned char>(c)));
    return result;
}

Feature feature(const json::object &object)
{
    Feature result;
    result.name = text(object, "name");
    result.type = elementType(text(object, "dataType"));
    result.isOptional = text(object, "isOptional") == "1";
    if (const auto lists = numberLists(text(object, "shape")); !lists.empty())
        result.shape = lists.front();
    // Without flexibility, ranges and shapes stay empty, even if the record has texts for them.
    if (text(object, "hasShapeFlexibility") != "1")
        return result;
    for (const auto &range : numberLists(text(object, "shapeRange")))
        if (range.size() == 2)
            result.ranges.emplace_back(range[0], range[1]);
    result.shapes = numberLists(text(object, "enumeratedShapes"));
    return result;
}

std::vector<Feature> features(const json::object &record, std::string_view key)
{
    std::vector<Feature> result;
    if (const json::value *list = record.if_contains(key); list && list->is_array())
        for (const json::value &value : list->get_array())
            if (value.is_object())
                result.push_back(feature(value.get_object()));
    return result;
}

// Too large ones would take all memory before anything else could refuse them.
void checkInputs(const std::vector<Feature> &inputs, const std::filesystem::path &file)
{
    constexpr double most = 1e8; // numbers
    for (const Feature &input : inputs) {
        // A double, because a product of large sizes would overflow an integer. Sizes below 1,
        // such as -1 for a flexible one, count as 1, or they would make the product zero or
        // negative. {1, 20000, 20000} gives 4e8 and is refused.
        double count = 1;
        for (const int64_t size : input.shape)
            count *= double(std::max<int64_t>(size, 1));
        if (count > most)
            throw ModelError(file.string() + ": the size of \"" + input.name +
                             "\" is too large. Download the model again.");
    }
}

Description fromMetadata(const std::filesystem::path &file)
{
    json::error_code error;
    // With an error code, parse() reports bad syntax there instead of throwing, so that the
    // message below can name the file. Only the first record of the array is used.
    const json::value value = json::parse(readText(file), error);
    if (error || !value.is_array() || value.get_array().empty() || !value.get_array().front().is_object())
        throw ModelError(file.string() + ": is no model description. Download the model again.");
    const json::object &record = value.get_array().front().get_object();
    Description result{features(record, "inputSchema"), features(record, "outputSchema"), {}, {}};
    checkInputs(result.inputs, file);
    if (const json::value *fields = record.if_contains("userDefinedMetadata"); fields && fields->is_object())
        for (const auto &field : fields->get_object())
            if (field.value().is_string())
                result.userFields.emplace(field.key(), field.value().get_string());
    // The presence of the key decides; the number stored with it is not looked at.
    const json::value *counts = record.if_contains("mlProgramOperationTypeHistogram");
    if (counts && counts->is_object() && counts->get_object().contains("Ios16.einsum"))
        result.attention = AttentionImplementation::splitEinsum;
    return result;
}

} // namespace

// No input is marked optional here, so Model requires them all. Outputs keep the program's order,
// and one that no statement produces is left out.
Description describe(const Program &program)
{
    Description result;
    for (const Variable &input : program.inputs)
        result.inputs.push_back({input.name, input.type.element, input.type.shape, {}, {}, false});
    if (std::ranges::count(program.statements, "einsum", &Statement::operation) > 0)
        result.attention = AttentionImplementation::splitEinsum;
    for (const std::string &output : program.outputs)
        for (const Statement &statement : program.statements)
            for (const Variable &variable : statement.results)
                if (variable.name == output)
                    result.outputs.push_back(
                        {output, variable.type.element, variable.type.shape, {}, {}, false});
    return result;
}

ModelSource compiledModel(const std::filesystem::path &folder)
{
    if (!std::filesystem::is_directory(folder))
        throw ModelError(folder.string() + ": there is no such model folder");
    // Only the existence of the file decides: one that cannot be understood throws and does not
    // fall back on the program.
    const std::filesystem::path metadata = folder / "metadata.json";
    return {folder,
            std::filesystem::exists(metadata) ? fromMetadata(metadata) : describe(readProgram(folder)),
            [folder] { return readProgram(folder); }};
}

} // namespace tindrel::compute
