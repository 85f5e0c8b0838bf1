#pragma once

#include <stdexcept>

namespace tindrel::compute
{

// Why a request can't be served. `what()` is fit to be shown to the user.
class StableDiffusionError : public std::runtime_error
{
public:
    enum class Kind {
        encoderMissing,
        inputMissing,
        incompatibleSize,
        incompatibleTextEncoder,
        incompatibleAdapter,
        incompatibleControlNet,
        missingInputs,
        invalidRequest, // a step count or strength that gives no schedule
        invalidModel,   // a folder that holds no diffusion model, or a damaged one
    };

    explicit StableDiffusionError(Kind kind);
    StableDiffusionError(Kind kind, const std::string &message);

    Kind kind() const { return m_kind; }

private:
    Kind m_kind;
};

} // namespace tindrel::compute
