/*
 * Resizes a picture to the network's input size, normalises it, and calls it safe when the verdict
 * is zero.
 */
#pragma once

#include "compute/image.h"
#include "compute/model.h"

namespace tindrel::compute
{

// Judges finished pictures.
class SafetyChecker
{
public:
    explicit SafetyChecker(Model model);

    bool isSafe(const Image &image);

    Model &model() { return m_model; }

private:
    Model m_model;
    Size m_inputSize;
};

} // namespace tindrel::compute
