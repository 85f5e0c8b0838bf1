#pragma once

#include "records/ai_model.h"
#include "services/job_board.h"

namespace tindrel
{

// A downloaded model is a folder of the cache. It gets its name when it is complete and was checked: whatever
// happened before, a folder with this name can be used.
bool isModelInstalled(AIModel model);

// The model's folder, fetched and unpacked first where it is missing. What an interrupted download left is
// used by the next one. Throws an Error or Cancelled, and blocks: not for the main thread.
QString installModel(AIModel model, Job &job);

} // namespace tindrel
