#include "compute/program/constants.h"

#include "compute/error.h"

#include <algorithm>
#include <bit>

namespace tindrel::compute
{

namespace
{

constexpr int64_t pieceSize = 4096;
constexpr std::string_view modelPath = "@model_path/";

template <class Function>
void inPieces(int64_t count, Function function)
{
    for (int64_t first = 0; first < count; first += pieceSize)
        function(first, std::min(pieceSize, count - first));
}

} // namespace

Kind kindOf(std::string_view elementType)
{
    if (elementType == "string")
        return Kind::text;
    if (elementType == "bool")
        return Kind::boolean;
    const auto family = numberFormat(elementType).family;
    const bool isReal = family == NumberFormat::Family::real || family == NumberFormat::Family::brainReal;
    return isReal ? Kind::real : Kind::integer;
}

Array makeArray(Kind kind, std::vector<int64_t> shape)
{
    Array result{kind, std::move(shape), {}, nullptr};
    result.data = std::shared_ptr<char[]>(new char[std::max<size_t>(result.bytes(), 1)]);
    return result;
}

bool Constants::isConstant(const Statement &statement)
{
    return statement.operation == "const" || statement.operation.starts_with("constexpr_");
}

void Constants::remember(const Statement &statement)
{
    if (statement.operation != "const")
        return;
    const Literal *value = literal(statement, "val");
    if (!value || value->type.shape != statement.results.front().type.shape)
        throw ModelError("a constant without a value of its type");
    m_named[statement.results.front().name] = value;
}

void Constants::read(const Statement &statement, int64_t first, int64_t count, float *to)
{
    if (statement.operation == "const")
        return stored(*literal(statement, "val")).read(first, count, to);
    const Array whole = evaluate(statement);
    std::copy_n(whole.reals() + first, count, to);
}

Array Constants::evaluate(const Statement &statement)
{
    Array result = expand(statement);
    if (result.count() != elementCount(statement.results.front().type.shape))
        throw ModelError("the constant has another size than the program says");
    return result;
}

Array Constants::expand(const Statement &statement)
{
    const std::string &operation = statement.operation;
    if (operation == "const")
        return value(*literal(statement, "val"));
    if (operation == "constexpr_lut_to_dense")
        return lookUp(statement);
    if (operation == "constexpr_affine_dequantize" || operation == "constexpr_blockwise_shift_scale")
        return dequantize(statement);
    if (operation == "constexpr_sparse_to_dense")
        return fillSparse(statement);
    if (operation == "constexpr_cast") {
        const Literal *source = literal(statement, "source_val");
        if (!source)
            throw ModelError("\"source_val\" is missing");
        return value(*source);
    }
    throw ModelError("this way to compress constants is not supported");
}

Array Constants::value(const Literal &literal)
{
    const Kind kind = kindOf(literal.type.element);
    if (kind == Kind::text) {
        const auto *texts = std::get_if<std::vector<std::string>>(&literal.value);
        return {kind, {}, {}, nullptr, texts && !texts->empty() ? texts->front() : std::string()};
    }
    const Stored numbers = stored(literal);
    Array result = makeArray(kind, literal.type.shape);
    if (kind == Kind::real) {
        numbers.read(0, numbers.count(), result.reals());
        return result;
    }
    std::array<float, pieceSize> piece;
    inPieces(numbers.count(), [&](int64_t first, int64_t count) {
        if (!numbers.inlined.empty()) { // exact where a float isn't
            for (int64_t i = first; i < first + count; i++) {
                if (kind == Kind::integer)
                    result.integers()[i] = int64_t(numbers.inlined[size_t(i)]);
                else
                    result.booleans()[i] = numbers.inlined[size_t(i)] != 0;
            }
            return;
        }
        numbers.read(first, count, piece.data());
        for (int64_t i = 0; i < count; i++) {
            if (kind == Kind::integer)
                result.integers()[first + i] = int64_t(piece[size_t(i)]);
            else
                result.booleans()[first + i] = piece[size_t(i)] != 0;
        }
    });
    return result;
}

void Constants::Stored::read(int64_t first, int64_t count, float *to) const
{
    if (data.empty())
        std::copy_n(inlined.begin() + first, count, to);
    else
        readNumbers(format, data.data(), first, count, to);
}

std::vector<float> Constants::Stored::all() const
{
    std::vector<float> result(size_t(count()), 0.0f);
    read(0, count(), result.data());
    return result;
}

Constants::Stored Constants::stored(const Literal &literal)
{
    Stored result{literal.type, numberFormat(literal.type.element), {}, {}};
    if (std::ranges::any_of(literal.type.shape, [](int64_t size) { return size < 0; }))
        throw ModelError("a constant of unknown size");
    if (const auto *reference = std::get_if<BlobReference>(&literal.value)) {
        result.data = file(reference->path).constant(reference->offset, result.format, result.count());
        return result;
    }
    const auto *numbers = std::get_if<std::vector<double>>(&literal.value);
    if (!numbers || int64_t(numbers->size()) != result.count())
        throw ModelError("a constant has another number of values than its type says");
    result.inlined = *numbers;
    return result;
}

const Literal *Constants::literal(const Statement &statement, const std::string &name) const
{
    if (const auto found = statement.attributes.find(name); found != statement.attributes.end())
        return &found->second;
    const auto found = statement.arguments.find(name);
    if (found == statement.arguments.end() || found->second.size() != 1)
        return nullptr;
    if (const auto *value = std::get_if<Literal>(&found->second.front()))
        return value;
    const auto named = m_named.find(std::get<ValueName>(found->second.front()).name);
    return named == m_named.end() ? nullptr : named->second;
}

Constants::Stored Constants::argument(const Statement &statement, const std::string &name)
{
    const Literal *value = literal(statement, name);
    if (!value)
        throw ModelError("\"" + name + "\" is missing or no constant");
    return stored(*value);
}

// Each index picks from a table; in newer files each block of the weight has a table of its own.
Array Constants::lookUp(const Statement &statement)
{
    Stored indices = argument(statement, "indices");
    const Stored table = argument(statement, "lut");
    const std::vector<float> values = table.all();
    std::vector<int64_t> blocks;
    size_t entries = values.size();
    if (literal(statement, "shape")) { // the indices are bare bytes
        indices.type.shape.clear();
        for (float size : argument(statement, "shape").all())
            indices.type.shape.push_back(int64_t(size));
        indices.format = {NumberFormat::Family::natural, std::countr_zero(entries)};
        const bool isWhole = indices.count() >= 0 && indices.count() <= int64_t(indices.data.size()) * 8;
        if (!isWhole || indices.format.bytes(indices.count()) > indices.data.size())
            throw ModelError("there are fewer indices than the weight has values");
    } else {
        const size_t rank = indices.type.shape.size();
        if (table.type.shape.size() != rank + 2 || table.type.shape.back() != 1)
            throw ModelError("the tables don't fit the indices");
        blocks.assign(table.type.shape.begin(), table.type.shape.end() - 2);
        entries = size_t(table.type.shape[rank]);
    }
    if (!std::has_single_bit(entries) || entries > 256)
        throw ModelError("a table has " + std::to_string(entries) + " values");

    Array result = makeArray(Kind::real, indices.type.shape);
    indices.read(0, indices.count(), result.reals());
    const std::vector<int64_t> &shape = indices.type.shape;
    for (size_t i = 0; i < blocks.size(); i++)
        if (blocks[i] < 1 || shape[i] % blocks[i] != 0)
            throw ModelError("the tables don't fit the indices");
    const auto tableOf = [&](int64_t position) {
        int64_t index = 0, step = 1;
        for (size_t i = blocks.size(); i-- > 0; position /= shape[i], step *= blocks[i])
            index += position % shape[i] / (shape[i] / blocks[i]) * step;
        return size_t(index) * entries;
    };
    const bool isSingle = values.size() == entries;
    for (int64_t i = 0; i < indices.count(); i++) {
        float &value = result.reals()[i];
        value = values[(isSingle ? 0 : tableOf(i)) + std::min(size_t(value), entries - 1)];
    }
    return result;
}

// (value - zero point) * scale: one for all, one per channel on an axis, or one for each block.
Array Constants::dequantize(const Statement &statement)
{
    const bool isBlockwise = statement.operation == "constexpr_blockwise_shift_scale";
    const Stored data = argument(statement, isBlockwise ? "data" : "quantized_data");
    const Stored scale = argument(statement, "scale");
    const std::string zeroName = isBlockwise ? "offset" : "zero_point";
    const std::vector<float> scales = scale.all();
    std::vector<float> zeros =
        literal(statement, zeroName) ? argument(statement, zeroName).all() : std::vector<float>{0.0f};

    const std::vector<int64_t> &shape = data.type.shape;
    std::vector<int64_t> blocks(shape.size(), 1);
    if (isBlockwise) {
        blocks = scale.type.shape;
    } else if (scales.size() > 1 || zeros.size() > 1) {
        int64_t axis = int64_t(argument(statement, "axis").all().at(0));
        axis += axis < 0 ? int64_t(shape.size()) : 0;
        if (axis < 0 || axis >= int64_t(shape.size()))
            throw ModelError("\"axis\" is out of range");
        blocks[size_t(axis)] = int64_t(std::max(scales.size(), zeros.size()));
    }
    bool fits = blocks.size() == shape.size();
    for (size_t i = 0; fits && i < shape.size(); i++)
        fits = blocks[i] > 0 && shape[i] % blocks[i] == 0;
    const size_t count = size_t(elementCount(blocks));
    if (!fits || (scales.size() != 1 && scales.size() != count) ||
        (zeros.size() != 1 && zeros.size() != count))
        throw ModelError("the scales don't fit the weight");

    Array result = makeArray(Kind::real, shape);
    data.read(0, data.count(), result.reals());
    for (int64_t i = 0; i < data.count(); i++) {
        size_t block = 0;
        int64_t position = i, step = 1;
        for (size_t k = count > 1 ? shape.size() : 0; k-- > 0; position /= shape[k], step *= blocks[k])
            block += size_t(position % shape[k] / (shape[k] / blocks[k]) * step);
        result.reals()[i] =
            (result.reals()[i] - zeros[zeros.size() > 1 ? block : 0]) * scales[scales.size() > 1 ? block : 0];
    }
    return result;
}

Array Constants::fillSparse(const Statement &statement)
{
    const Stored values = argument(statement, "nonzero_data");
    Stored mask = argument(statement, "mask");
    if (literal(statement, "shape")) {
        mask.type.shape.clear();
        for (float size : argument(statement, "shape").all())
            mask.type.shape.push_back(int64_t(size));
        mask.format = {NumberFormat::Family::natural, 1};
        if (mask.count() < 0 || mask.count() > int64_t(mask.data.size()) * 8)
            throw ModelError("the mask is shorter than the weight");
    }
    Array result = makeArray(Kind::real, mask.type.shape);
    mask.read(0, mask.count(), result.reals());
    const std::vector<float> present = values.all();
    size_t next = 0;
    for (int64_t i = 0; i < mask.count(); i++) {
        if (result.reals()[i] == 0)
            continue;
        if (next == present.size())
            throw ModelError("the mask has more places than there are values");
        result.reals()[i] = present[next++];
    }
    return result;
}

const WeightFile &Constants::file(const std::string &path)
{
    std::unique_ptr<WeightFile> &file = m_files[path];
    if (!file) {
        const std::string inside = path.starts_with(modelPath) ? path.substr(modelPath.size()) : path;
        const std::filesystem::path relative = std::filesystem::path(inside).lexically_normal();
        if (relative.is_absolute() || relative.empty() || *relative.begin() == "..")
            throw ModelError("the weight file \"" + path + "\" lies outside the model's folder");
        file = std::make_unique<WeightFile>(m_folder / relative);
    }
    return *file;
}

} // namespace tindrel::compute
