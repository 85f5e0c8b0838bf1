#pragma once

#include <stdexcept>

namespace tindrel::compute
{

// A model that cannot be read or run: names the file, the operation and the way out.
class ModelError : public std::runtime_error
{
public:
    using std::runtime_error::runtime_error;
};

} // namespace tindrel::compute
