/*
 * Holds the outcome of a report, with who decided it and an optional remark. `codesAsObject` marks
 * the outcome for coding as an object, unlike enums that travel as a bare name or number.
 */
#pragma once

#include "records/user_micro.h"

namespace tindrel
{

enum class ResolutionType { noAction, contentRemoved, contentHidden, userSuspended, userBanned };
BOOST_DESCRIBE_ENUM(ResolutionType, noAction, contentRemoved, contentHidden, userSuspended, userBanned)
constexpr bool codesAsObject(ResolutionType)
{
    return true;
}

// What came of a report.
struct Resolution {
    ResolutionType resolutionType = ResolutionType::noAction;
    User::Micro resolvedBy;
    std::optional<QString> additionalComments;
    bool operator==(const Resolution &) const = default;
};
BOOST_DESCRIBE_STRUCT(Resolution, (), (resolutionType, resolvedBy, additionalComments))

} // namespace tindrel
