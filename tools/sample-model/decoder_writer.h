#pragma once

#include "safetensors_writer.h"

namespace tindrel
{

// A matrix in 4 bits, as published language models hold it: scale × number + bias, both for 64 numbers of a
// row. Three tensors: NAME.weight, NAME.scales and NAME.biases.
void appendPacked(const std::string &name, int64_t columns, std::vector<float> numbers,
                  std::vector<TensorToWrite> &to);

// The sizes of a language model, and how its weights are stored.
struct DecoderForm {
    int64_t layers = 2;
    int64_t width = 128;
    int64_t innerWidth = 192;
    int64_t heads = 4;
    int64_t keyHeads = 4;
    int64_t vocabulary = 100;
    int64_t window = 0;   // how far attention reaches back; 0: to the start
    bool isJoined = true; // projections of the same input in one matrix
    bool isPacked = true;
    bool hasOutput = true; // else the embeddings serve as output too
};

// As large as models that answer well: 2.3 GB with 32 layers.
DecoderForm fullSizeDecoder(int64_t layers);

// "config.json" and "model.safetensors" with made-up weights, of any size.
void writeDecoder(const std::filesystem::path &folder, const DecoderForm &form, uint32_t seed);

} // namespace tindrel
