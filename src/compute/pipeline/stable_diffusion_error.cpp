/*
 * Turns each kind of error into a fixed sentence, which the constructor hands to
 * std::runtime_error, so what() gives the sentence and kind() the value to branch on.
 */
#include "compute/pipeline/stable_diffusion_error.h"

namespace tindrel::compute
{

namespace
{

const char *text(StableDiffusionError::Kind kind)
{
    switch (kind) {
    case StableDiffusionError::Kind::encoderMissing:
        return "No encoder was found";
    case StableDiffusionError::Kind::inputMissing:
        return "Some required inputs were missing";
    case StableDiffusionError::Kind::incompatibleSize:
        return "Incompatible output size";
    case StableDiffusionError::Kind::incompatibleTextEncoder:
        return "This text encoder is not compatible with this model";
    case StableDiffusionError::Kind::incompatibleAdapter:
        return "This Adapter is not compatible with this model";
    case StableDiffusionError::Kind::incompatibleControlNet:
        return "This ControlNet is not compatible with this model";
    case StableDiffusionError::Kind::missingInputs:
        return "Necessary inputs missing";
    }
    // With no default label above, a compiler can warn about a kind that lacks a case; only values
    // outside these cases get here.
    return "";
}

} // namespace

StableDiffusionError::StableDiffusionError(Kind kind) : std::runtime_error(text(kind)), m_kind(kind) {}

} // namespace tindrel::compute
