/*
 * Turns a choice of applications into text by testing which alternative the variant holds.
 */
#include "records/application.h"

namespace tindrel
{

QString identifier(const AppType &type)
{
    const auto *one = std::get_if<OneApp>(&type);
    if (!one)
        return "all";
    return one->_0.id ? idText(*one->_0.id) : QString();
}

} // namespace tindrel
