#include "compute/program/tensor_library.h"

#include "compute/error.h"

#include <dlfcn.h>

namespace tindrel::compute
{

const Operations &tensorLibrary()
{
    static const Operations *operations = [] {
        void *library = dlopen("libtensor_operations.so", RTLD_NOW | RTLD_LOCAL);
        if (!library)
            throw ModelError(std::string("The tensor library cannot be opened: ") + dlerror());
        return reinterpret_cast<const Operations *(*)()>(dlsym(library, "tindrelOperations"))();
    }();
    return *operations;
}

} // namespace tindrel::compute
