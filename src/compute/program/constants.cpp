/*
 * Turns the constant statements of a program into arrays, or into readers that expand a large
 * weight part by part. Plain constants have to pass through remember() first, since later
 * statements refer to them by name and literal() looks them up there. stored() then resolves a
 * literal to numbers that are inline or lie in a weight file, and open() picks the decoder that
 * fits the statement's operation. Files are opened on first use and kept in maps, because Stored
 * has only a view of their bytes.
 */
#include "compute/program/constants.h"

#include "compute/error.h"
#include "compute/program/threads.h"
#include "compute/weights/tensor_reader.h"

#include <algorithm>
#include <array>
#include <bit>

namespace tindrel::compute
{

namespace
{

// 65,536 numbers, so that a buffer of floats for one piece takes at most 256 KiB.
constexpr int64_t pieceSize = 1 << 16;
constexpr std::string_view modelPath = "@model_path/";

void require(bool condition, const std::string &what)
{
    if (!condition)
        throw ModelError(what);
}

// Weights may be cut into equal blocks, each with a scale or table of its own. Finds the block of an element.
class Blocks
{
public:
    // Walks from the last dimension to the first. inner is how many elements one step along a
    // dimension passes over, step is how many blocks one block along it passes over. For a {4, 6}
    // weight with {2, 3} blocks, the last dimension gets inner 1, size 6, block size 2 and step 1,
    // the first gets 6, 4, 2 and 3.
    Blocks(const Sizes &shape, const Sizes &blocks)
    {
        require(shape.size() == blocks.size(), "the scales or tables don't fit the weight");
        int64_t inner = 1, step = 1;
        for (size_t i = shape.size(); i-- > 0; inner *= shape[i], step *= blocks[i]) {
            require(blocks[i] > 0 && shape[i] % blocks[i] == 0, "the scales or tables don't fit the weight");
            // A dimension with a single block would add 0 to each result, so it is left out.
            if (blocks[i] > 1)
                m_axes.push_back({inner, shape[i], shape[i] / blocks[i], step});
        }
    }

    size_t operator()(int64_t element) const
    {
        int64_t result = 0;
        // In the {4, 6} example, element 15 is in row 2, column 3. The last dimension adds 15 / 1
        // % 6 / 2 * 1 = 1 and the first 15 / 6 % 4 / 2 * 3 = 3, which makes block 4.
        for (const Axis &axis : m_axes)
            result += element / axis.inner % axis.size / axis.blockSize * axis.step;
        return size_t(result);
    }

private:
    struct Axis {
        int64_t inner, size, blockSize, step;
    };
    std::vector<Axis> m_axes;
};

bool isTensor(const Literal &literal)
{
    return std::holds_alternative<TensorReference>(literal.value);
}

} // namespace

Constants::Constants(std::filesystem::path modelFolder) : m_folder(std::move(modelFolder)) {}
Constants::~Constants() = default;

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

Array makeArray(Kind kind, Sizes shape)
{
    Array result{kind, std::move(shape), {}, nullptr};
    // At least one byte, so that an empty array has a data pointer too. The memory is not
    // initialised; callers must write each element.
    result.data = std::shared_ptr<char[]>(new char[std::max<size_t>(result.bytes(), 1)]);
    return result;
}

int64_t toInteger(double number)
{
    // 2^62 is exact as a double and fits int64_t, while converting a number beyond int64_t would
    // be undefined. 1e30 gives 2^62; NaN fails both comparisons and gives -2^62.
    constexpr double limit = 0x1p62;
    return number > limit ? int64_t(limit) : number > -limit ? int64_t(number) : -int64_t(limit);
}

bool Constants::isConstant(const Statement &statement)
{
    return statement.operation == "const" || statement.operation.starts_with("constexpr_");
}

void Constants::remember(const Statement &statement)
{
    // Compressed constants are not noted, so literal() gives null for an argument that names one.
    if (statement.operation != "const")
        return;
    const Literal *value = literal(statement, "val");
    require(value && value->type.shape == statement.results.front().type.shape,
            "a constant without a value of its type");
    // If val itself names an earlier constant, literal() has already followed the name, so the
    // entry leads straight to the literal.
    m_named[statement.results.front().name] = value;
}

Array Constants::evaluate(const Statement &statement)
{
    if (statement.operation == "const" && !isTensor(*literal(statement, "val")))
        return evaluate(*literal(statement, "val"));
    // What gets here is expanded as reals, whatever element type the result declares.
    const NumberReader read = open(statement);
    Array result = makeArray(Kind::real, statement.results.front().type.shape);
    inPieces(result.count(), pieceSize,
             [&](int64_t first, int64_t count) { read(first, count, result.reals() + first); });
    return result;
}

Array Constants::evaluate(const Literal &literal)
{
    const Kind kind = kindOf(literal.type.element);
    if (kind == Kind::text) {
        const auto *texts = std::get_if<std::vector<std::string>>(&literal.value);
        return {kind, {}, {}, nullptr, texts && !texts->empty() ? texts->front() : std::string()};
    }
    const Stored numbers = stored(literal);
    Array result = makeArray(kind, literal.type.shape);
    // Integers from a file don't go through float, which holds whole numbers exactly only up to
    // 2^24: 16,777,217 would come back as 16,777,216.
    if (kind == Kind::integer && !numbers.data.empty()) {
        readIntegers(numbers.format, numbers.data.data(), 0, numbers.count(), result.integers());
        return result;
    }
    const auto keep = [&](int64_t place, auto number) {
        if (kind == Kind::real)
            result.reals()[place] = float(number);
        else if (kind == Kind::integer)
            result.integers()[place] = toInteger(double(number));
        else
            result.booleans()[place] = number != 0;
    };
    // No data means that the numbers are inline, or that there are none.
    if (numbers.data.empty()) {
        for (size_t i = 0; i < numbers.inlined.size(); i++)
            keep(int64_t(i), numbers.inlined[i]);
        return result;
    }
    // Only reals and booleans from a file get this far. They share one small buffer: 150,000
    // numbers go through it in pieces of 65,536, 65,536 and 18,928.
    std::vector<float> piece(size_t(std::min(pieceSize, numbers.count())));
    for (int64_t first = 0; first < numbers.count(); first += pieceSize) {
        const int64_t count = std::min(pieceSize, numbers.count() - first);
        numbers.read(first, count, piece.data());
        for (int64_t i = 0; i < count; i++)
            keep(first + i, piece[size_t(i)]);
    }
    return result;
}

NumberReader Constants::open(const Statement &statement)
{
    const std::string &operation = statement.operation;
    if (operation == "constexpr_lut_to_dense")
        return lookUp(statement);
    if (operation == "constexpr_affine_dequantize" || operation == "constexpr_blockwise_shift_scale")
        return dequantize(statement);
    if (operation == "constexpr_sparse_to_dense")
        return fillSparse(statement);
    require(operation == "const" || operation == "constexpr_cast",
            "constants that are compressed in this way are not supported");
    const std::string name = operation == "const" ? "val" : "source_val";
    // Tensor references need a reader of their own, since stored() takes only blobs and inline
    // numbers.
    if (const Literal *value = literal(statement, name); value && isTensor(*value))
        return openTensors(*value);
    const Stored numbers = argument(statement, name);
    // The source of a cast may have another shape than the result, but the count must agree, as
    // the reader goes by flat positions.
    require(numbers.count() == elementCount(statement.results.front().type.shape),
            "the constant has another size than the program says");
    // The copy owns inline numbers but only views those of a file, which m_files keeps open.
    return [numbers](int64_t first, int64_t count, float *to) { numbers.read(first, count, to); };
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

const Literal *Constants::literal(const Statement &statement, const std::string &name) const
{
    // Attributes win over arguments. An argument counts only if it holds a single value, either a
    // literal or the name of a remembered constant. Null is no error here: callers also use it to
    // see whether an optional argument is present.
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

Constants::Stored Constants::stored(const Literal &literal)
{
    Stored result{literal.type, numberFormat(literal.type.element), {}, {}};
    // Has to come before count(), which is meaningless with a negative size.
    require(std::ranges::none_of(literal.type.shape, [](int64_t size) { return size < 0; }),
            "a constant of unknown size");
    if (const auto *reference = std::get_if<BlobReference>(&literal.value)) {
        result.data = file(reference->path).constant(reference->offset, result.format, result.count());
        return result;
    }
    const auto *numbers = std::get_if<std::vector<double>>(&literal.value);
    // Texts and tensor references fail here too, as get_if() gives null for them.
    require(numbers && int64_t(numbers->size()) == result.count(),
            "a constant has another number of values than its type says");
    result.inlined = *numbers;
    return result;
}

Constants::Stored Constants::argument(const Statement &statement, const std::string &name)
{
    const Literal *value = literal(statement, name);
    require(value, "\"" + name + "\" is missing or no constant");
    return stored(*value);
}

// Older files hold bare bytes, and say beside them what shape the numbers in them have.
void Constants::useShape(const Statement &statement, Stored &bareNumbers, int bits)
{
    bareNumbers.type.shape.clear();
    for (float size : argument(statement, "shape").all())
        bareNumbers.type.shape.push_back(toInteger(double(size)));
    bareNumbers.format = {NumberFormat::Family::natural, bits};
    // Keeps readers within the bytes: a {10, 20} weight with 4 bits per number has 200 numbers and
    // needs 100 bytes.
    require(bareNumbers.type.shape == statement.results.front().type.shape &&
                bareNumbers.format.bytes(bareNumbers.count()) <= bareNumbers.data.size(),
            "there are fewer numbers than the weight has");
}

NumberReader Constants::openTensors(const Literal &literal)
{
    const auto &reference = std::get<TensorReference>(literal.value);
    std::unique_ptr<SafetensorsFile> &file = m_tensorFiles[reference.path];
    // If opening throws, the entry stays null and the next call tries again.
    if (!file)
        file = std::make_unique<SafetensorsFile>(reference.path);
    return compute::openTensors(*file, reference, literal.type.shape);
}

// Each index picks from a table; in newer files each block of the weight has a table of its own.
NumberReader Constants::lookUp(const Statement &statement)
{
    Stored indices = argument(statement, "indices");
    const Stored table = argument(statement, "lut");
    const std::vector<float> values = table.all();
    const Sizes &shape = statement.results.front().type.shape;
    size_t entries = values.size();
    Sizes blocks(shape.size(), 1);
    if (literal(statement, "shape")) {
        // The number of entries gives the width of an index: 16 entries make 4 bits. A number that
        // is no power of two is refused below.
        useShape(statement, indices, std::countr_zero(entries));
    } else {
        const Sizes &tables = table.type.shape;
        require(indices.type.shape == shape && tables.size() == shape.size() + 2 && tables.back() == 1,
                "the tables don't fit the indices");
        // The tables' shape is the blocks, then the entries, then 1. Tables of {4, 1, 16, 1} cut a
        // {64, 32} weight into 4 blocks of 16 rows. Row 20 is in block 1, where index 5 picks
        // values[1 * 16 + 5].
        blocks.assign(tables.begin(), tables.end() - 2);
        entries = size_t(tables[shape.size()]);
    }
    require(std::has_single_bit(entries) && entries <= 256,
            "a table has " + std::to_string(entries) + " values");
    const Blocks blockOf(shape, blocks);
    // Indices are read into the output and replaced there, which saves a buffer. The limit keeps
    // an index within the table of its block; entries is at least 1 after the check above, so
    // entries - 1 can't wrap.
    return [=](int64_t first, int64_t count, float *to) {
        indices.read(first, count, to);
        for (int64_t i = 0; i < count; i++)
            to[i] = values[blockOf(first + i) * entries + std::min(size_t(to[i]), entries - 1)];
    };
}

// (value - zero point) * scale: one for all, one per channel on an axis, or one for each block.
NumberReader Constants::dequantize(const Statement &statement)
{
    const bool isBlockwise = statement.operation == "constexpr_blockwise_shift_scale";
    const Stored data = argument(statement, isBlockwise ? "data" : "quantized_data");
    const Stored scale = argument(statement, "scale");
    const std::string zeroName = isBlockwise ? "offset" : "zero_point";
    std::vector<float> scales = scale.all();
    std::vector<float> zeros{0.0F};
    if (literal(statement, zeroName))
        zeros = argument(statement, zeroName).all();

    const Sizes &shape = data.type.shape;
    Sizes blocks(shape.size(), 1);
    if (isBlockwise) {
        blocks = scale.type.shape;
    } else if (scales.size() > 1 || zeros.size() > 1) {
        const std::vector<float> axes = argument(statement, "axis").all();
        // A negative axis counts from the end: -1 becomes 3 for a weight of rank 4. An empty list
        // leaves -1, which the check refuses.
        const int64_t axis =
            axes.empty() ? -1
                         : toInteger(double(axes.front())) + (axes.front() < 0 ? int64_t(shape.size()) : 0);
        require(axis >= 0 && axis < int64_t(shape.size()), "\"axis\" is out of range");
        blocks[size_t(axis)] = int64_t(std::max(scales.size(), zeros.size()));
    }
    const auto count = size_t(elementCount(blocks));
    // A single number is repeated for each block, so that one block index serves both lists. With
    // 8 scales and one zero point, the zero point is stored 8 times.
    for (std::vector<float> *numbers : {&scales, &zeros}) {
        if (numbers->size() == 1)
            numbers->resize(count, numbers->front());
        require(numbers->size() == count && shape == statement.results.front().type.shape,
                "the scales don't fit the weight");
    }
    const Blocks blockOf(shape, blocks);
    return [=](int64_t first, int64_t count, float *to) {
        data.read(first, count, to);
        for (int64_t i = 0; i < count; i++) {
            const size_t block = blockOf(first + i);
            to[i] = (to[i] - zeros[block]) * scales[block];
        }
    };
}

// What the mask marks comes from a list, the rest is 0.
NumberReader Constants::fillSparse(const Statement &statement)
{
    const std::vector<float> present = argument(statement, "nonzero_data").all();
    Stored mask = argument(statement, "mask");
    if (literal(statement, "shape"))
        useShape(statement, mask, 1);
    require(mask.type.shape == statement.results.front().type.shape, "the mask doesn't fit the weight");
    std::vector<float> all = mask.all();
    // Counts the marked places so far: mask 0 1 0 1 with values 7 and 9 gives 0 7 0 9. Which value
    // a place gets depends on all marks before it, so the whole weight is expanded here and the
    // reader only copies.
    size_t next = 0;
    for (float &value : all) {
        require(value == 0 || next < present.size(), "the mask has more places than there are values");
        value = value == 0 ? 0 : present[next++];
    }
    return [all = std::move(all)](int64_t first, int64_t count, float *to) {
        std::copy_n(all.begin() + first, count, to);
    };
}

const WeightFile &Constants::file(const std::string &path)
{
    std::unique_ptr<WeightFile> &file = m_files[path];
    if (!file) {
        const std::string inside = path.starts_with(modelPath) ? path.substr(modelPath.size()) : path;
        // Normalising first makes a look at the first part enough: "weights/../../x" becomes
        // "../x" and is refused.
        const std::filesystem::path relative = std::filesystem::path(inside).lexically_normal();
        require(!relative.is_absolute() && !relative.empty() && *relative.begin() != "..",
                "the weight file \"" + path + "\" lies outside the model's folder");
        file = std::make_unique<WeightFile>(m_folder / relative);
    }
    return *file;
}

} // namespace tindrel::compute
