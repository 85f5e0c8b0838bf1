#pragma once

#include "compute/program/huge_memory.h"

#include <new>

namespace tindrel::compute
{

// Does work on a part of a model, and says of an error where it happened: "line 7, conv: …". Too little memory is
// no fault of the model's, and stays what it is.
template <typename Place, typename Work>
void namingPlace(Place place, Work work)
{
    try {
        work();
    } catch (const TooLittleMemory &) {
        throw;
    } catch (const std::bad_alloc &) {
        throw TooLittleMemory();
    } catch (const std::exception &error) {
        throw ModelError(place() + error.what());
    }
}

} // namespace tindrel::compute
