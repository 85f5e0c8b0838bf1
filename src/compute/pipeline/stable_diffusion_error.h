#pragma once

#include <stdexcept>

namespace tindrel::compute
{

// Why a pipeline can't serve a request. `what()` is fit to be shown to the user.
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
    };

    explicit StableDiffusionError(Kind kind);

    Kind kind() const { return m_kind; }

private:
    Kind m_kind;
};

} // namespace tindrel::compute
