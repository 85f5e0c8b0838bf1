/*
 * Names the states of a relationship and answers the questions asked of it. A single value holds
 * the state, so a user cannot be both followed and blocked, and a newly added state gives false in
 * the three tests.
 */
#pragma once

#include "core/record.h"

namespace tindrel
{

// How the signed-in user stands to another user.
enum class RelationshipStatus { following, blocked, muted, suspended, banned, none };
BOOST_DESCRIBE_ENUM(RelationshipStatus, following, blocked, muted, suspended, banned, none)

constexpr bool isFollowing(RelationshipStatus status)
{
    return status == RelationshipStatus::following;
}
constexpr bool isBlocked(RelationshipStatus status)
{
    return status == RelationshipStatus::blocked;
}
constexpr bool isSuspendedOrBanned(RelationshipStatus status)
{
    return status == RelationshipStatus::suspended || status == RelationshipStatus::banned;
}

} // namespace tindrel
