/*
 * Collects a program through its base class while large constants go straight to
 * "weights/weight.bin"; the other two files follow at the end. weight() and palette() hand their
 * bytes to store(), which appends an aligned record and returns a reference with its offset, and
 * that reference stands in the program in place of the numbers. input() with a range and
 * userField() fill maps that metadata() reads. finish() must come last and only once, because it
 * completes and closes the weight file and then changes the shapes of the inputs.
 */
#include "program_writer.h"

#include "files.h"
#include "program_text.h"

#include <bit>
#include <stdexcept>

namespace tindrel
{

namespace
{

constexpr uint64_t alignment = 64;
constexpr auto weightFile = "@model_path/weights/weight.bin";

uint32_t recordType(const std::string &type)
{
    return type == "fp16" ? 1 : type == "fp32" ? 2 : 3; // bytes
}

} // namespace

ProgramWriter::ProgramWriter(std::filesystem::path folder) : m_folder(std::move(folder))
{
    // The folder must exist before the file is opened, and exceptions are switched on before that
    // too, so a failing open throws here. The 64 zero bytes keep room for the header, whose count
    // is known only in finish().
    std::filesystem::create_directories(m_folder / "weights");
    m_weights.exceptions(std::ios::failbit | std::ios::badbit);
    m_weights.open(m_folder / "weights" / "weight.bin", std::ios::binary);
    m_weights.write(std::string(alignment, '\0').data(), alignment);
}

ProgramWriter::Value ProgramWriter::input(const std::string &name, const Shape &shape,
                                          const std::string &type, const Range &range)
{
    // An empty range leaves the input at its fixed shape. Otherwise metadata() and finish() find
    // the bounds again by the input's name.
    if (!range.empty())
        m_ranges[name] = range;
    return input(name, shape, type);
}

void ProgramWriter::userField(const std::string &key, const std::string &text)
{
    m_userFields[key] = text;
}

ProgramWriter::Value ProgramWriter::weight(std::span<const float> values, const Shape &shape,
                                           const std::string &type)
{
    // Any type but "fp16" is stored as the four bytes of each float, unchanged; "fp16" is narrowed
    // first.
    if (type != "fp16")
        return constant("weight", store(type, shape, std::as_bytes(values)));
    const std::vector<_Float16> halves(values.begin(), values.end());
    return constant("weight", store(type, shape, std::as_bytes(std::span(halves))));
}

ProgramWriter::Value ProgramWriter::palette(std::span<const uint8_t> indices, std::span<const float> table,
                                            const Shape &shape)
{
    // For a power of two, bit_width - 1 is the number of bits of an index: 16 values give 5 - 1 =
    // 4. The byte count is rounded up, so three indices of 6 bits, 18 in all, take 3 bytes.
    const auto bits = static_cast<size_t>(std::bit_width(table.size()) - 1);
    std::vector<uint8_t> packed((indices.size() * bits + 7) / 8);
    for (size_t i = 0; i < indices.size(); ++i) {
        const size_t position = i * bits;
        // Indices are packed from the lowest bit upwards and may cross into the next byte. With 6
        // bits, a second index of 5 is shifted by 6 to 0x140: byte 0 receives 0x40 and byte 1
        // receives 0x01. Each index must be smaller than the table, or its upper bits would run
        // into its neighbour.
        const auto shifted = static_cast<unsigned>(indices[i]) << (position % 8);
        packed[position / 8] |= static_cast<uint8_t>(shifted);
        // Touching the next byte only when bits spill over keeps the last index from writing past
        // the end.
        if (shifted > 0xFF)
            packed[position / 8 + 1] |= static_cast<uint8_t>(shifted >> 8);
    }
    const std::vector<_Float16> halves(table.begin(), table.end());
    const auto sizeOf = [](const auto &list) { return Shape{static_cast<int64_t>(list.size())}; };
    const Value result{newName("palette"), "fp16", shape};
    add({{{result.name, {result.type, shape}}},
         "constexpr_lut_to_dense",
         {},
         {{"indices", store("uint8", sizeOf(packed), std::as_bytes(std::span(packed)))},
          {"lut", store("fp16", sizeOf(halves), std::as_bytes(std::span(halves)))},
          {"shape", {{"uint32", sizeOf(shape)}, std::vector<double>(shape.begin(), shape.end())}}}});
    return result;
}

// Each blob is a record of 64 bytes followed by its data, both aligned.
compute::Literal ProgramWriter::store(const std::string &type, const Shape &shape,
                                      std::span<const std::byte> data)
{
    const auto position = static_cast<uint64_t>(m_weights.tellp());
    // Zeros up to the next multiple of 64: at position 130 there are 62 of them, at 128 none,
    // thanks to the second remainder.
    m_weights.write(std::string(alignment, '\0').data(),
                    static_cast<std::streamsize>((alignment - position % alignment) % alignment));
    // Taken after the padding. The program refers to this place, where the record starts, while
    // the record itself holds the place of the data, 64 bytes further on.
    const auto place = static_cast<uint64_t>(m_weights.tellp());
    struct Record {
        uint32_t mark = 0xDEADBEEF;
        uint32_t elementType = 0;
        uint64_t size = 0;
        uint64_t offset = 0;
        uint64_t reserved[5] = {};
    };
    static_assert(sizeof(Record) == alignment);
    const Record record{
        .elementType = recordType(type), .size = data.size(), .offset = place + sizeof(Record)};
    m_weights.write(reinterpret_cast<const char *>(&record), sizeof record);
    m_weights.write(reinterpret_cast<const char *>(data.data()), static_cast<std::streamsize>(data.size()));
    ++m_weightCount;
    return {{type, shape}, compute::BlobReference{weightFile, place}};
}

std::string ProgramWriter::metadata() const
{
    const auto joined = [](const auto &items, const auto &toText) {
        std::string text;
        for (const auto &item : items)
            text += (text.empty() ? "" : ", ") + toText(item);
        return text;
    };
    const auto describe = [&](const compute::Variable &port) {
        // These are the types a port may have; at() throws for any other.
        const std::map<std::string, std::string> dataTypes{
            {"fp16", "Float16"}, {"fp32", "Float32"}, {"int32", "Int32"}, {"bool", "Boolean"}};
        const auto range = m_ranges.find(port.name);
        const bool isFlexible = range != m_ranges.end();
        std::string text =
            "{\"name\": " + inQuotes(port.name) +
            ", \"type\": \"MultiArray\", \"dataType\": " + inQuotes(dataTypes.at(port.type.element)) +
            ", \"isOptional\": \"0\", \"shape\": " + inQuotes(listed(port.type.shape)) +
            ", \"hasShapeFlexibility\": " + inQuotes(isFlexible ? "1" : "0");
        if (isFlexible)
            text += ", \"shapeRange\": " +
                    inQuotes("[" +
                             joined(range->second,
                                    [](const auto &bounds) {
                                        return listed(std::vector{bounds.first, bounds.second});
                                    }) +
                             "]");
        return text + "}";
    };
    std::vector<compute::Variable> outputs;
    std::map<std::string, int> counts;
    for (const compute::Statement &statement : m_program.statements) {
        if (statement.operation != "const")
            ++counts[histogramKey(statement.operation)];
        // Outputs are found by the first result of each statement and so appear in the order of
        // the statements. The whole variable is needed here, because the program's outputs are
        // only names.
        for (const std::string &output : m_program.outputs)
            if (statement.results.front().name == output)
                outputs.push_back(statement.results.front());
    }
    const auto count = [](const auto &item) {
        return inQuotes(item.first) + ": " + std::to_string(item.second);
    };
    const auto field = [](const auto &item) { return inQuotes(item.first) + ": " + inQuotes(item.second); };
    return "[{\n  \"specificationVersion\": 7,\n  \"inputSchema\": [" + joined(m_program.inputs, describe) +
           "],\n  \"outputSchema\": [" + joined(outputs, describe) +
           "],\n  \"mlProgramOperationTypeHistogram\": {" + joined(counts, count) +
           "},\n  \"userDefinedMetadata\": {" + joined(m_userFields, field) + "}\n}]\n";
}

void ProgramWriter::finish()
{
    // Overwrites the first 8 of the zero bytes that the constructor wrote.
    const uint32_t header[] = {m_weightCount, 2};
    m_weights.seekp(0);
    m_weights.write(reinterpret_cast<const char *>(header), sizeof header);
    m_weights.close();
    // The metadata must be written before the loop below replaces sizes by -1, since it states the
    // default shape.
    writeFile(m_folder / "metadata.json", metadata());

    // A flexible dimension is a question mark; the metadata holds its default.
    for (compute::Variable &input : m_program.inputs)
        if (const auto range = m_ranges.find(input.name); range != m_ranges.end())
            for (size_t i = 0; i < input.type.shape.size(); ++i)
                if (range->second[i].first != range->second[i].second)
                    input.type.shape[i] = -1;
    writeFile(m_folder / "model.mil", programText(m_program));
}

} // namespace tindrel
