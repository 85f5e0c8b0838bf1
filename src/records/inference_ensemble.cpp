#include "records/inference_ensemble.h"

#include <numeric>

namespace tindrel
{

qint64 InferenceEnsemble::totalBytes() const
{
    return std::accumulate(models.begin(), models.end(), qint64(0),
                           [](qint64 sum, const InferenceModel &model) { return sum + model.bytes; });
}

} // namespace tindrel
