#include "program_writer.h"

#include "files.h"

#include <algorithm>
#include <bit>
#include <cstdio>
#include <cstring>
#include <stdexcept>

namespace tindrel
{

namespace
{

constexpr uint32_t floatHalf = 1;
constexpr uint32_t floatSingle = 2;
constexpr uint32_t byte = 3;
constexpr uint64_t alignment = 64;

template <typename List>
std::string listed(const List &values)
{
    std::string text = "[";
    for (const auto &value : values) {
        text += (text.size() > 1 ? ", " : "") + std::to_string(value);
    }
    return text + "]";
}

std::string typeText(const std::string &type, const ProgramWriter::Shape &shape)
{
    return "tensor<" + type + ", " + listed(shape) + ">";
}

std::string hexadecimal(float value)
{
    char text[32];
    std::snprintf(text, sizeof text, "%a", static_cast<double>(value));
    return text;
}

// "reduce_mean" is counted as "Ios16.reduceMean".
std::string histogramKey(const std::string &kind)
{
    std::string key = "Ios16.";
    for (size_t i = 0; i < kind.size(); ++i) {
        const bool startsWord = i > 0 && kind[i - 1] == '_';
        if (kind[i] != '_') {
            key += startsWord ? static_cast<char>(std::toupper(kind[i])) : kind[i];
        }
    }
    return key;
}

ProgramWriter::Shape broadcast(const ProgramWriter::Shape &a, const ProgramWriter::Shape &b)
{
    const auto &longer = a.size() >= b.size() ? a : b;
    const auto &shorter = a.size() >= b.size() ? b : a;
    auto result = longer;
    for (size_t i = 0; i < shorter.size(); ++i) {
        auto &size = result[result.size() - 1 - i];
        const auto other = shorter[shorter.size() - 1 - i];
        if (size != other && size != 1 && other != 1) {
            throw std::invalid_argument("Shapes " + listed(a) + " and " + listed(b) + " don't fit together");
        }
        size = std::max(size, other);
    }
    return result;
}

const ProgramWriter::Value *asValue(const ProgramWriter::Argument &argument)
{
    return std::get_if<ProgramWriter::Value>(&argument);
}

} // namespace

ProgramWriter::ProgramWriter(std::filesystem::path folder) : m_folder(std::move(folder))
{
    std::filesystem::create_directories(m_folder / "weights");
    m_weights.exceptions(std::ios::failbit | std::ios::badbit);
    m_weights.open(m_folder / "weights" / "weight.bin", std::ios::binary);
    m_weights.write(std::string(alignment, '\0').data(), alignment);
}

ProgramWriter::Value ProgramWriter::input(const std::string &name, const Shape &shape,
                                          const std::string &type, const Range &range)
{
    m_inputs.push_back({{name, type, shape}, range});
    return m_inputs.back().value;
}

void ProgramWriter::output(const std::string &name, const Value &value)
{
    const auto type = typeText(value.type, value.shape);
    m_body += "            " + type + " " + name + " = identity(x = " + value.name +
              ")[name = tensor<string, []>(" + inQuotes(name) + ")];\n";
    ++m_operationCounts["Ios16.identity"];
    m_outputs.push_back({{name, value.type, value.shape}, {}});
}

void ProgramWriter::userField(const std::string &key, const std::string &text)
{
    m_userFields[key] = text;
}

ProgramWriter::Value ProgramWriter::weight(std::span<const float> values, const Shape &shape,
                                           const std::string &type)
{
    uint64_t offset = 0;
    if (type == "fp16") {
        const std::vector<_Float16> halves(values.begin(), values.end());
        offset = store(floatHalf, std::as_bytes(std::span(halves)));
    } else {
        offset = store(floatSingle, std::as_bytes(values));
    }
    const auto literal = typeText(type, shape) +
                         "(BLOBFILE(path = tensor<string, []>(\"@model_path/weights/weight.bin\"), "
                         "offset = tensor<uint64, []>(" +
                         std::to_string(offset) + ")))";
    return {constant("weight", typeText(type, shape), literal), type, shape};
}

ProgramWriter::Value ProgramWriter::palette(std::span<const uint8_t> indices, std::span<const float> table,
                                            const Shape &shape)
{
    const auto bits = static_cast<size_t>(std::bit_width(table.size()) - 1);
    std::vector<uint8_t> packed((indices.size() * bits + 7) / 8);
    for (size_t i = 0; i < indices.size(); ++i) {
        const size_t position = i * bits;
        const auto shifted = static_cast<unsigned>(indices[i]) << (position % 8);
        packed[position / 8] |= static_cast<uint8_t>(shifted);
        if (shifted > 0xFF) {
            packed[position / 8 + 1] |= static_cast<uint8_t>(shifted >> 8);
        }
    }
    const std::vector<_Float16> halves(table.begin(), table.end());
    const auto file = [](const std::string &type, size_t size, uint64_t offset) {
        return "tensor<" + type + ", [" + std::to_string(size) +
               "]>(BLOBFILE(path = tensor<string, []>(\"@model_path/weights/weight.bin\"), "
               "offset = tensor<uint64, []>(" +
               std::to_string(offset) + ")))";
    };
    const auto indexText = file("uint8", packed.size(), store(byte, std::as_bytes(std::span(packed))));
    const auto tableText = file("fp16", halves.size(), store(floatHalf, std::as_bytes(std::span(halves))));
    const auto name = newName("palette");
    m_body += "            " + typeText("fp16", shape) + " " + name +
              " = constexpr_lut_to_dense()[indices = " + indexText + ", lut = " + tableText +
              ", name = tensor<string, []>(" + inQuotes(name) + "), shape = tensor<uint32, [" +
              std::to_string(shape.size()) + "]>(" + listed(shape) + ")];\n";
    ++m_operationCounts["Ios16.constexprLutToDense"];
    return {name, "fp16", shape};
}

ProgramWriter::Value ProgramWriter::operation(const std::string &kind, const Arguments &arguments,
                                              const Shape &shape, const std::string &type)
{
    return operation(kind, arguments, std::vector<Shape>{shape}, type).front();
}

std::vector<ProgramWriter::Value> ProgramWriter::operation(const std::string &kind,
                                                           const Arguments &arguments,
                                                           const std::vector<Shape> &shapes,
                                                           const std::string &type)
{
    const auto floatType = type == "fp16" ? "fp16" : "fp32";
    std::string argumentList;
    for (const auto &[name, argument] : arguments) {
        argumentList += (argumentList.empty() ? "" : ", ") + name + " = ";
        argumentList += argumentText(kind + "_" + name, argument, floatType);
    }
    std::vector<Value> results;
    std::string resultList;
    for (const auto &shape : shapes) {
        results.push_back({newName(kind), type, shape});
        resultList += (resultList.empty() ? "" : ", ") + typeText(type, shape) + " " + results.back().name;
    }
    m_body += "            " + resultList + " = " + kind + "(" + argumentList +
              ")[name = tensor<string, []>(" + inQuotes(results.front().name) + ")];\n";
    ++m_operationCounts[histogramKey(kind)];
    return results;
}

ProgramWriter::Value ProgramWriter::unary(const std::string &kind, const Value &x)
{
    return operation(kind, {{"x", x}}, x.shape, x.type);
}

ProgramWriter::Value ProgramWriter::binary(const std::string &kind, const Argument &x, const Argument &y)
{
    const auto *left = asValue(x);
    const auto *right = asValue(y);
    const auto shape = broadcast(left ? left->shape : Shape{}, right ? right->shape : Shape{});
    return operation(kind, {{"x", x}, {"y", y}}, shape, left ? left->type : right->type);
}

ProgramWriter::Value ProgramWriter::matmul(const Value &x, const Value &y, bool transposeY)
{
    const auto rank = static_cast<std::ptrdiff_t>(x.shape.size());
    const Shape batchX(x.shape.begin(), x.shape.begin() + rank - 2);
    const Shape batchY(y.shape.begin(), y.shape.end() - 2);
    auto shape = broadcast(batchX, batchY);
    shape.push_back(x.shape[x.shape.size() - 2]);
    shape.push_back(y.shape[y.shape.size() - (transposeY ? 2 : 1)]);
    return operation("matmul", {{"transpose_x", false}, {"transpose_y", transposeY}, {"x", x}, {"y", y}},
                     shape, x.type);
}

ProgramWriter::Value ProgramWriter::convolution(const Value &x, const Value &weight, int padding)
{
    const auto reach = [&](size_t axis) { return x.shape[axis] + 2 * padding - weight.shape[axis] + 1; };
    return operation("conv",
                     {{"dilations", std::vector<int32_t>{1, 1}},
                      {"groups", 1},
                      {"pad", std::vector<int32_t>(4, padding)},
                      {"pad_type", std::string("custom")},
                      {"strides", std::vector<int32_t>{1, 1}},
                      {"weight", weight},
                      {"x", x}},
                     {x.shape[0], weight.shape[0], reach(2), reach(3)}, x.type);
}

ProgramWriter::Value ProgramWriter::reshape(const Value &x, const Shape &shape)
{
    return operation("reshape", {{"shape", std::vector<int32_t>(shape.begin(), shape.end())}, {"x", x}},
                     shape, x.type);
}

ProgramWriter::Value ProgramWriter::transpose(const Value &x, const std::vector<int32_t> &order)
{
    Shape shape;
    for (const auto axis : order) {
        shape.push_back(x.shape[static_cast<size_t>(axis)]);
    }
    return operation("transpose", {{"perm", order}, {"x", x}}, shape, x.type);
}

ProgramWriter::Value ProgramWriter::concat(const std::vector<Value> &values, int axis)
{
    auto shape = values.front().shape;
    const auto index = static_cast<size_t>(axis);
    shape[index] = 0;
    for (const auto &value : values) {
        shape[index] += value.shape[index];
    }
    return operation("concat", {{"axis", axis}, {"interleave", false}, {"values", values}}, shape,
                     values.front().type);
}

ProgramWriter::Value ProgramWriter::slice(const Value &x, int axis, int64_t begin, int64_t end)
{
    std::vector<int32_t> first(x.shape.size(), 0);
    std::vector<int32_t> last(x.shape.begin(), x.shape.end());
    auto shape = x.shape;
    const auto index = static_cast<size_t>(axis);
    first[index] = static_cast<int32_t>(begin);
    last[index] = static_cast<int32_t>(end);
    shape[index] = end - begin;
    return operation("slice_by_index", {{"begin", first}, {"end", last}, {"x", x}}, shape, x.type);
}

ProgramWriter::Value ProgramWriter::reduce(const std::string &kind, const Value &x, int axis)
{
    auto shape = x.shape;
    shape[static_cast<size_t>(axis)] = 1;
    return operation(kind, {{"axes", std::vector<int32_t>{axis}}, {"keep_dims", true}, {"x", x}}, shape,
                     x.type);
}

ProgramWriter::Value ProgramWriter::cast(const Value &x, const std::string &type)
{
    return operation("cast", {{"dtype", type}, {"x", x}}, x.shape, type);
}

std::string ProgramWriter::newName(const std::string &stem)
{
    return stem + "_" + std::to_string(m_nextName++);
}

std::string ProgramWriter::constant(const std::string &stem, const std::string &type,
                                    const std::string &literal)
{
    const auto name = newName(stem);
    m_body += "            " + type + " " + name + " = const()[name = tensor<string, []>(" + inQuotes(name) +
              "), val = " + literal + "];\n";
    return name;
}

std::string ProgramWriter::argumentText(const std::string &stem, const Argument &argument,
                                        const std::string &floatType)
{
    const auto scalar = [&](const std::string &type, const std::string &text) {
        const auto full = typeText(type, {});
        return constant(stem, full, full + "(" + text + ")");
    };
    if (const auto *value = asValue(argument)) {
        return value->name;
    }
    if (const auto *values = std::get_if<std::vector<Value>>(&argument)) {
        std::string names;
        for (const auto &value : *values) {
            names += (names.empty() ? "" : ", ") + value.name;
        }
        return "(" + names + ")";
    }
    if (const auto *flag = std::get_if<bool>(&argument)) {
        return scalar("bool", *flag ? "true" : "false");
    }
    if (const auto *number = std::get_if<int32_t>(&argument)) {
        return scalar("int32", std::to_string(*number));
    }
    if (const auto *number = std::get_if<float>(&argument)) {
        return scalar(floatType, hexadecimal(*number));
    }
    if (const auto *text = std::get_if<std::string>(&argument)) {
        return scalar("string", inQuotes(*text));
    }
    const auto &list = std::get<std::vector<int32_t>>(argument);
    const auto type = typeText("int32", {static_cast<int64_t>(list.size())});
    return constant(stem, type, type + "(" + listed(list) + ")");
}

// Each blob is a record of 64 bytes followed by its data, both aligned. Returns the record's place.
uint64_t ProgramWriter::store(uint32_t elementType, std::span<const std::byte> data)
{
    const auto pad = [this] {
        const auto position = static_cast<uint64_t>(m_weights.tellp());
        m_weights.write(std::string(alignment, '\0').data(),
                        static_cast<std::streamsize>((alignment - position % alignment) % alignment));
    };
    pad();
    const auto place = static_cast<uint64_t>(m_weights.tellp());
    struct Record {
        uint32_t mark = 0xDEADBEEF;
        uint32_t elementType = 0;
        uint64_t size = 0;
        uint64_t offset = 0;
        uint64_t reserved[5] = {};
    };
    static_assert(sizeof(Record) == alignment);
    const Record record{.elementType = elementType, .size = data.size(), .offset = place + sizeof(Record)};
    m_weights.write(reinterpret_cast<const char *>(&record), sizeof record);
    m_weights.write(reinterpret_cast<const char *>(data.data()), static_cast<std::streamsize>(data.size()));
    ++m_weightCount;
    return place;
}

std::string ProgramWriter::describe(const Port &port) const
{
    const auto &[name, type, shape] = port.value;
    const std::map<std::string, std::string> dataTypes{
        {"fp16", "Float16"}, {"fp32", "Float32"}, {"int32", "Int32"}, {"bool", "Boolean"}};
    std::string text = "{\"name\": " + inQuotes(name) +
                       ", \"type\": \"MultiArray\", \"dataType\": " + inQuotes(dataTypes.at(type)) +
                       ", \"isOptional\": \"0\", \"shape\": " + inQuotes(listed(shape)) +
                       ", \"hasShapeFlexibility\": " + inQuotes(port.range.empty() ? "0" : "1");
    if (!port.range.empty()) {
        std::string ranges;
        for (const auto &[low, high] : port.range) {
            ranges += (ranges.empty() ? "" : ", ") + listed(std::vector{low, high});
        }
        text += ", \"shapeRange\": " + inQuotes("[" + ranges + "]");
    }
    return text + "}";
}

void ProgramWriter::finish()
{
    const uint32_t header[] = {m_weightCount, 2};
    m_weights.seekp(0);
    m_weights.write(reinterpret_cast<const char *>(header), sizeof header);
    m_weights.close();

    const auto joined = [](const auto &items, const auto &toText) {
        std::string text;
        for (const auto &item : items) {
            text += (text.empty() ? "" : ", ") + toText(item);
        }
        return text;
    };
    // A flexible dimension is a question mark; the metadata holds its default.
    const auto declaration = [](const Port &port) {
        std::string sizes;
        for (size_t i = 0; i < port.value.shape.size(); ++i) {
            const bool isFlexible = !port.range.empty() && port.range[i].first != port.range[i].second;
            sizes += (i ? ", " : "") + (isFlexible ? "?" : std::to_string(port.value.shape[i]));
        }
        return "tensor<" + port.value.type + ", [" + sizes + "]> " + port.value.name;
    };
    const auto name = [](const Port &port) { return port.value.name; };
    const std::string head = "program(1.0)\n[buildInfo = dict<tensor<string, []>, tensor<string, []>>({})]\n";
    writeFile(m_folder / "model.mil", head + "{\n    func main<ios16>(" + joined(m_inputs, declaration) +
                                          ") {\n" + m_body + "        } -> (" + joined(m_outputs, name) +
                                          ");\n}\n");

    const auto describePort = [this](const Port &port) { return describe(port); };
    const auto count = [](const auto &item) {
        return inQuotes(item.first) + ": " + std::to_string(item.second);
    };
    const auto field = [](const auto &item) { return inQuotes(item.first) + ": " + inQuotes(item.second); };
    writeFile(m_folder / "metadata.json",
              "[{\n  \"specificationVersion\": 7,\n  \"inputSchema\": [" + joined(m_inputs, describePort) +
                  "],\n  \"outputSchema\": [" + joined(m_outputs, describePort) +
                  "],\n  \"mlProgramOperationTypeHistogram\": {" + joined(m_operationCounts, count) +
                  "},\n  \"userDefinedMetadata\": {" + joined(m_userFields, field) + "}\n}]\n");
}

} // namespace tindrel
