#pragma once

#include "compute/program/kernels/packed_kernels.h"
#include "compute/weights/safetensors.h"

#include <memory>
#include <string>
#include <vector>

namespace tindrel::compute
{

// The weights of a published language model, in one or several files.
class DecoderWeights
{
public:
    explicit DecoderWeights(const std::filesystem::path &folder); // every "….safetensors" in it

    const SafetensorsFile::Stored *find(const std::string &name) const;
    const SafetensorsFile::Stored &at(const std::string &name) const; // throws ModelError when there is none

    // One row of a matrix "NAME.weight", packed or not.
    void readRow(const std::string &name, int64_t row, std::span<float> to) const;
    std::vector<float> readAll(const std::string &name, int64_t count) const;

private:
    std::filesystem::path m_folder;
    std::vector<std::unique_ptr<SafetensorsFile>> m_files;
};

// Rows of channels with what products want to know of them.
class ProductInput
{
public:
    ProductInput(int64_t rows, int64_t columns);

    float *row(int64_t index) { return m_values.data() + index * m_columns; }
    void prepare(int64_t index); // after the row was written
    PackedInput from(int64_t row) const;

private:
    int64_t m_columns;
    std::vector<float> m_values;
    std::vector<uint32_t> m_pairs;
    std::vector<float> m_sums;
};

// A matrix of weights in memory, in the order in which products read it. Packed weights stay packed.
class WeightMatrix
{
public:
    // Several matrices "NAME.weight" that take the same input become one, with their rows one after the
    // other.
    struct Source {
        std::vector<std::string> names;
        int64_t rows;
        int64_t columns;

        // Throws ModelError unless all are there and fit. Returns what the matrix takes in memory.
        size_t check(const DecoderWeights &weights) const;
    };
    WeightMatrix(const DecoderWeights &weights, const Source &source);

    // y has a row of `step()` numbers for each of the input's first `count` rows.
    void multiply(const ProductInput &x, int64_t count, float *y) const;
    int64_t step() const { return m_blocks * packedRows; }

private:
    void pack(const DecoderWeights &weights, const std::vector<std::string> &names);
    void arrange(const DecoderWeights &weights, const std::vector<std::string> &names);
    const uint8_t *block(int64_t index) const;

    int64_t m_columns;
    int64_t m_blocks; // of 16 rows; an even number of them
    bool m_isPacked;
    size_t m_blockBytes;
    std::shared_ptr<std::byte> m_data;
};

} // namespace tindrel::compute
