/*
 * Finds a model's weights by name in its files and lays them out in memory for fast products.
 * DecoderWeights looks names up and unpacks single rows; WeightMatrix joins one or several
 * matrices and regroups their rows into blocks, packed ones as 4-bit numbers with scales and
 * biases, others as 16-bit floats. ProductInput holds the other factor, whose rows must be
 * written, then prepared, before multiply reads them. Source::check tests names and shapes and
 * gives the size in memory, and the constructor of WeightMatrix relies on it before it copies
 * anything.
 */
#include "compute/language/decoder_weights.h"

#include "compute/error.h"
#include "compute/language/memory_use.h"
#include "compute/program/threads.h"

#include <algorithm>
#include <cstring>

namespace tindrel::compute
{

namespace
{

using Stored = SafetensorsFile::Stored;
// A packed number takes 4 bits, the lowest bits of a word holding the first one.
constexpr int64_t wordNumbers = 8; // in 32 bits

int64_t rowsOf(const Stored &matrix)
{
    return matrix.shape.empty() ? 0 : matrix.shape.front();
}

// The files that a matrix consists of.
struct Parts {
    const Stored *weight, *scales, *biases; // the last two only of packed ones
};

// Throws when the weight itself is missing. Null scales are what marks a matrix as not packed.
Parts partsOf(const DecoderWeights &weights, const std::string &name)
{
    return {&weights.at(name + ".weight"), weights.find(name + ".scales"), weights.find(name + ".biases")};
}

// A packed matrix of 4096 columns needs 512 words, 64 scales and 64 biases in each row. Scales
// without biases don't fit, as a null part never matches.
void check(const Parts &parts, const std::string &name, int64_t columns)
{
    const auto has = [&](const Stored *part, int64_t width) {
        return part && part->shape == Shape{rowsOf(*parts.weight), width};
    };
    const bool isPacked = parts.scales != nullptr;
    const bool fits =
        isPacked ? has(parts.weight, columns / wordNumbers) && parts.weight->format.bits == 32 &&
                       has(parts.scales, columns / packedGroup) && has(parts.biases, columns / packedGroup)
                 : has(parts.weight, columns);
    // Whole groups are asked of unpacked matrices too, because ProductInput keeps one sum per
    // group for either kind.
    if (!fits || columns % packedGroup != 0)
        throw ModelError("the weights \"" + name + "\" don't fit the model's description");
}

// The place to start is counted in numbers, not in bytes, whatever the stored format.
void read(const Stored &from, int64_t first, std::span<float> to)
{
    readNumbers(from.format, from.data.data(), first, int64_t(to.size()), to.data());
}

// Copied byte by byte, so the word needn't be aligned in the file's data.
uint32_t wordAt(const Stored &packed, int64_t index)
{
    uint32_t result;
    std::memcpy(&result, packed.data.data() + index * int64_t(sizeof result), sizeof result);
    return result;
}

// Rounds up to an even number of blocks, since multiply hands packed blocks out in pairs. With 16
// rows in a block, 40 rows take (40 + 31) / 32 * 2 = 4 blocks, which is room for 64.
int64_t blocksOf(int64_t rows)
{
    return (rows + 2 * packedRows - 1) / (2 * packedRows) * 2;
}

// Unpacked blocks spend two bytes on a number: 4096 columns of 16 rows make 131072 bytes.
size_t blockBytes(int64_t columns, bool isPacked)
{
    return size_t(isPacked ? columns / packedGroup * packedGroupBytes : columns * packedRows * 2);
}

void storeHalf(float number, uint8_t *to)
{
    const auto half = _Float16(number);
    std::memcpy(to, &half, sizeof half);
}

} // namespace

DecoderWeights::DecoderWeights(const std::filesystem::path &folder) : m_folder(folder)
{
    for (const auto &entry : std::filesystem::directory_iterator(folder))
        if (entry.path().extension() == ".safetensors")
            m_files.push_back(std::make_unique<SafetensorsFile>(entry.path()));
    if (m_files.empty())
        throw ModelError(folder.string() + ": holds no weights. Download the model again.");
}

// Null when no file has the name. Callers use this to tell packed from unpacked weights and joined
// from separate ones.
const Stored *DecoderWeights::find(const std::string &name) const
{
    for (const auto &file : m_files)
        if (const Stored *found = file->find(name))
            return found;
    return nullptr;
}

const Stored &DecoderWeights::at(const std::string &name) const
{
    if (const Stored *found = find(name))
        return *found;
    throw ModelError(m_folder.string() + ": the weights \"" + name +
                     "\" are missing. Download the model again.");
}

// The length of the target is taken as the number of columns, so it must be the matrix's full
// width. The row isn't checked against the shape; callers do that first.
void DecoderWeights::readRow(const std::string &name, int64_t row, std::span<float> to) const
{
    const Parts parts = partsOf(*this, name);
    const auto columns = int64_t(to.size());
    if (!parts.scales)
        return read(*parts.weight, row * columns, to);
    const int64_t groups = columns / packedGroup;
    std::vector<float> scales(static_cast<size_t>(groups)), biases(scales.size());
    read(*parts.scales, row * groups, scales);
    read(*parts.biases, row * groups, biases);
    for (int64_t i = 0; i < columns; i++) {
        // Column 70 lies in word 8 of its row, shifted by 4 * 6 = 24 bits, and uses the scale and
        // bias of group 1.
        const uint32_t word = wordAt(*parts.weight, (row * columns + i) / wordNumbers);
        const auto group = size_t(i / packedGroup);
        to[size_t(i)] = scales[group] * float(word >> (4 * (i % wordNumbers)) & 15) + biases[group];
    }
}

std::vector<float> DecoderWeights::readAll(const std::string &name, int64_t count) const
{
    const Stored &stored = at(name);
    // Just the total number is compared, not the shape.
    if (stored.count() != count)
        throw ModelError("the weights \"" + name + "\" don't fit the model's description");
    std::vector<float> result(static_cast<size_t>(count));
    read(stored, 0, result);
    return result;
}

ProductInput::ProductInput(int64_t rows, int64_t columns)
    : m_columns(columns)
    , m_values(size_t(rows * columns))
    , m_pairs(size_t(rows * columns / 2))
    , m_sums(size_t(rows * columns / packedGroup))
{
}

// Works out the pairs and sums from the row's values, so a later change to the row needs another
// call. Rows have separate places in the arrays, which lets threads prepare different rows at
// once.
void ProductInput::prepare(int64_t index)
{
    packedKernels().prepare(row(index), m_columns, m_pairs.data() + index * m_columns / 2,
                            m_sums.data() + index * m_columns / packedGroup);
}

// Points into this object's arrays and is valid no longer than they are.
PackedInput ProductInput::from(int64_t row) const
{
    return {m_values.data() + row * m_columns, m_pairs.data() + row * m_columns / 2,
            m_sums.data() + row * m_columns / packedGroup, m_columns};
}

// Joined matrices share one block layout, so the first name decides whether all must be packed.
// The size includes the rows added to fill up the blocks.
size_t WeightMatrix::Source::check(const DecoderWeights &weights) const
{
    const bool isPacked = partsOf(weights, names.front()).scales != nullptr;
    int64_t found = 0;
    for (const std::string &name : names) {
        const Parts parts = partsOf(weights, name);
        compute::check(parts, name, columns);
        found += rowsOf(*parts.weight);
        if (isPacked != (parts.scales != nullptr))
            throw ModelError("the weights \"" + name + "\" are packed in another way than their neighbours");
    }
    if (found != rows)
        throw ModelError("the weights \"" + names.front() + "\" don't fit the model's description");
    return size_t(blocksOf(rows)) * blockBytes(columns, isPacked);
}

// The members are set in the order of their declaration: m_blockBytes needs m_isPacked, and the
// check within m_data's initializer throws before pack or arrange touches the weights.
WeightMatrix::WeightMatrix(const DecoderWeights &weights, const Source &source)
    : m_columns(source.columns)
    , m_blocks(blocksOf(source.rows))
    , m_isPacked(partsOf(weights, source.names.front()).scales != nullptr)
    , m_blockBytes(blockBytes(source.columns, m_isPacked))
    , m_data(weightMemory(source.check(weights)))
{
    m_isPacked ? pack(weights, source.names) : arrange(weights, source.names);
}

const uint8_t *WeightMatrix::block(int64_t index) const
{
    return reinterpret_cast<const uint8_t *>(m_data.get()) + size_t(index) * m_blockBytes;
}

// Puts the same word of 16 rows side by side, group by group, followed by their scales and biases.
// Row 37 of the joined matrix goes to block 2 at place 5, so word i of a group lands at byte (i *
// 16 + 5) * 4 of that group.
void WeightMatrix::pack(const DecoderWeights &weights, const std::vector<std::string> &names)
{
    const int64_t groups = m_columns / packedGroup;
    int64_t first = 0;
    for (const std::string &name : names) {
        const Parts parts = partsOf(weights, name);
        const int64_t rows = rowsOf(*parts.weight);
        // Rows go to separate bytes even within a block, so the threads need no lock.
        inParallel(rows, [&](int64_t row) {
            std::vector<float> scales(static_cast<size_t>(groups)), biases(scales.size());
            read(*parts.scales, row * groups, scales);
            read(*parts.biases, row * groups, biases);
            const int64_t place = (first + row) % packedRows;
            auto *to = const_cast<uint8_t *>(block((first + row) / packedRows));
            for (int64_t group = 0; group < groups; group++, to += packedGroupBytes) {
                for (int64_t i = 0; i < packedGroup / wordNumbers; i++) {
                    const uint32_t word =
                        wordAt(*parts.weight, (row * groups + group) * packedGroup / wordNumbers + i);
                    std::memcpy(to + (i * packedRows + place) * int64_t(sizeof word), &word, sizeof word);
                }
                storeHalf(scales[size_t(group)], to + packedScalesAt + 2 * place);
                storeHalf(biases[size_t(group)], to + packedBiasesAt + 2 * place);
            }
        });
        // The next matrix continues right after this one, possibly in the middle of a block.
        first += rows;
    }
}

// The unpacked layout goes column by column within a block. For row 37 and column 3, that is byte
// 2 * (3 * 16 + 5) = 106 of block 2.
void WeightMatrix::arrange(const DecoderWeights &weights, const std::vector<std::string> &names)
{
    int64_t first = 0;
    for (const std::string &name : names) {
        const Stored &matrix = weights.at(name + ".weight");
        inParallel(rowsOf(matrix), [&](int64_t row) {
            std::vector<float> numbers(static_cast<size_t>(m_columns));
            read(matrix, row * m_columns, numbers);
            auto *to = const_cast<uint8_t *>(block((first + row) / packedRows));
            for (int64_t i = 0; i < m_columns; i++)
                storeHalf(numbers[size_t(i)], to + 2 * (i * packedRows + (first + row) % packedRows));
        });
        first += rowsOf(matrix);
    }
}

// The target needs count * step() numbers, as whole blocks are written, including rows beyond
// those of the source. Each block fills its own 16 numbers of a result row, so threads don't
// collide.
void WeightMatrix::multiply(const ProductInput &x, int64_t count, float *y) const
{
    const PackedKernels &kernels = packedKernels();
    if (m_isPacked && count > 1)
        return inPieces(m_blocks, 2, [&](int64_t i, int64_t) {
            // The kernel gets the first of two adjoining blocks, and scratch space of its own for
            // each pair, because pairs run at the same time.
            const std::unique_ptr<std::byte[]> notes(new std::byte[packedNotes]);
            kernels.multiplyMany(block(i), x.from(0), count, y + i * packedRows, step(), notes.get());
        });
    constexpr int64_t together = 4; // blocks
    // The last piece may hold fewer than four blocks. Going through the input rows within a block
    // uses its weights again while they are likely still in the cache.
    inPieces(m_blocks, together, [&](int64_t first, int64_t blocks) {
        for (int64_t i = first; i < first + blocks; i++)
            for (int64_t row = 0; row < count; row++)
                (m_isPacked
                     ? kernels.multiply(block(i), x.from(row), y + row * step() + i * packedRows)
                     : kernels.multiplyHalves(block(i), x.from(row), y + row * step() + i * packedRows));
    });
}

} // namespace tindrel::compute
