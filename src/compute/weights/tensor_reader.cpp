/*
 * Turns the tensors behind a constant into one reader that fills a requested range of its numbers.
 * Each named tensor gets a reader of its own, which either reads straight through or reorders a
 * kernel stored with its channels last. Several readers are then joined end to end. They hold
 * views into the file, so the SafetensorsFile has to outlive them.
 */
#include "compute/weights/tensor_reader.h"

#include "compute/error.h"

#include <algorithm>

namespace tindrel::compute
{

namespace
{

using Stored = SafetensorsFile::Stored;

NumberReader open(const Stored &tensor)
{
    return [tensor](int64_t first, int64_t count, float *to) {
        readNumbers(tensor.format, tensor.data.data(), first, count, to);
    };
}

// Gives kernels [outputs, inputs, height, width] that are stored as [outputs, height, width, inputs].
NumberReader openChannelsLast(const Stored &tensor, const Sizes &shape)
{
    const int64_t inputs = shape[1], pixels = shape[2] * shape[3], rowSize = inputs * pixels;
    return [=](int64_t first, int64_t count, float *to) {
        std::vector<float> row(static_cast<size_t>(rowSize));
        for (const int64_t end = first + count; first < end;) {
            // A row is all the numbers of one output. It is read whole even when only a part is
            // wanted, because the wanted numbers lie scattered over it.
            const int64_t start = first / rowSize * rowSize, stop = std::min(end, start + rowSize);
            readNumbers(tensor.format, tensor.data.data(), start, rowSize, row.data());
            for (; first < stop; first++) {
                // The quotient by pixels is the input and the remainder is the pixel. With 2
                // inputs and 4 pixels, place 5 is pixel 1 of input 1, stored at 1 * 2 + 1 = 3.
                const int64_t place = first - start;
                *to++ = row[size_t(place % pixels * inputs + place / pixels)];
            }
        }
    };
}

} // namespace

NumberReader openTensors(const SafetensorsFile &file, const TensorReference &reference, const Sizes &shape)
{
    std::vector<NumberReader> readers;
    int64_t total = 0;
    for (const std::string &name : reference.names) {
        const Stored &tensor = file.at(name);
        total += tensor.count();
        // With a single pixel both orders are the same, so such kernels are read straight.
        const bool isTurned = reference.isChannelsLast && shape.size() == 4 && shape[2] * shape[3] > 1;
        readers.push_back(isTurned ? openChannelsLast(tensor, shape) : open(tensor));
    }
    // Only the count is compared, so a tensor stored as {2, 3} can serve as {2, 3, 1, 1}. The
    // reference needs at least one name.
    if (total != elementCount(shape))
        throw ModelError("\"" + reference.names.front() + "\" has another size than the network needs");
    if (readers.size() == 1)
        return readers.front();
    const int64_t part = total / int64_t(readers.size()); // all are equally large
    return [=](int64_t first, int64_t count, float *to) {
        for (const int64_t end = first + count; first < end;) {
            // A range may cross from one part to the next. With parts of 2 numbers, the range 1 to
            // 2 takes number 1 of the first reader, then number 0 of the second.
            const int64_t reader = first / part, stop = std::min(end, (reader + 1) * part);
            readers[size_t(reader)](first - reader * part, stop - first, to);
            to += stop - first;
            first = stop;
        }
    };
}

} // namespace tindrel::compute
