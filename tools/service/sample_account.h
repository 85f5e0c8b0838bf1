#pragma once

#include "service/state.h"

namespace tindrel::service
{

// The account of accounts.h, with its messages.
void addSampleAccount(State &state);

} // namespace tindrel::service
