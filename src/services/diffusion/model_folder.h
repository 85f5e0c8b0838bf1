#pragma once

#include "core/task.h"
#include "services/diffusion/model_choice.h"
#include "services/job_board.h"

namespace tindrel
{

// A downloaded model is a folder of the cache. It gets its name when it is complete and was checked: whatever
// happened before, a folder with this name can be used.
bool isModelInstalled(const PictureModel &model);

// How large a model's archive is, for people to read: as its host says, or as usual where that says nothing
// within a second.
QCoro::Task<QString> askDownloadSize(PictureModel model);

// The model's folder, fetched and unpacked first where it is missing. What an interrupted download left is
// used by the next one. Throws an Error or Cancelled, and blocks: not for the main thread.
QString installModel(const PictureModel &model, Job &job);

// The same for one with open weights, for who has no job.
QString installModel(DiffusionModel model, const TransferControl &control);

// For who can't run it: see services/model_contents.h.
bool removeDamagedPictureModel(const QString &folder);

} // namespace tindrel
