#pragma once

#include "compute/program/program_builder.h"

#include <functional>
#include <optional>

namespace tindrel::compute
{

// Gives a parameter of a network, known by its published name, as a constant of the program.
using Parameters =
    std::function<ProgramBuilder::Value(const std::string &name, const ProgramBuilder::Shape &shape)>;

// The layers that the networks of image models share. Each takes the name below which its parameters lie.
// Images are [batch, channels, height, width], tokens [batch, channels, 1, tokens]: a linear layer is a
// convolution with a kernel of 1 × 1.
class Layers
{
public:
    using Value = ProgramBuilder::Value;
    using Shape = ProgramBuilder::Shape;

    Layers(ProgramBuilder &program, Parameters parameters)
        : program(program)
        , parameter(std::move(parameters))
    {
    }

    ProgramBuilder &program;
    Parameters parameter;
    bool attendsByHead = false; // the other of two spellings that compiled models have

    Value conv(const Value &x, const std::string &name, int64_t channels, int64_t kernel = 3);
    // Half as large; `before` and `after` are the rows and columns of zeros around the image.
    Value downsampled(const Value &x, const std::string &name, int32_t before, int32_t after = 1);
    Value upsampled(const Value &x, const std::string &name);
    Value linear(const Value &x, const std::string &name, int64_t channels, bool hasBias = true);
    Value groupNorm(const Value &x, const std::string &name, int64_t groups);
    Value layerNorm(const Value &x, const std::string &name);

    // Heads lie one after the other among the channels. The mask is added to the scores.
    Value attend(const Value &queries, const Value &keys, const Value &values, int64_t heads,
                 const std::optional<Value> &mask = {});

    // `time` has been through its activation already.
    Value resnet(const Value &x, const std::string &name, int64_t channels, int64_t groups,
                 const std::optional<Value> &time = {});

private:
    Value convolved(const Value &x, const std::string &name, int64_t channels, int64_t kernel, int64_t stride,
                    const std::vector<int32_t> &padding, bool hasBias = true);
    Value attendHeadByHead(const Value &queries, const Value &keys, const Value &values, int64_t heads);
    Value softmax(const Value &x, int axis);
};

} // namespace tindrel::compute
