#pragma once

#include "core/setting.h"
#include "records/ai_model.h"
#include "services/hub_snapshot.h"

#include <QSize>

namespace tindrel
{

// What the studio needs to know of a model before it is there.

// Models with open weights, which the public hub has. Stored by name.
enum class DiffusionModel { sdxlTurbo };
BOOST_DESCRIBE_ENUM(DiffusionModel, sdxlTurbo)

const HubRepository &repositoryOf(DiffusionModel model);

// What pictures are made with: a model of the catalogue, or one with open weights.
using PictureModel = std::variant<AIModel, DiffusionModel>;

inline constexpr AIModel defaultModel = AIModel::strovian_3_0_Neural;
inline constexpr AIModel defaultForSiblingBrand = AIModel::brannow_2_2_Neural; // in the brand of that name
inline constexpr AIModel sphereModel = AIModel::strovian_3_0_1024x512_Max;     // for 360-degree images

// The control networks of three models have names of their own, which their makers choose.
inline const Setting<QString> cannyControlNet{"canny_control_net"};
inline const Setting<QString> hedControlNet{"hed_control_net"};
inline const Setting<QString> temporalControlNet{"temporal_control_net"};

QString nameOfModel(const PictureModel &model); // as people read it
QString downloadSizeOf(const PictureModel &model);
QString memoryNeedOf(const PictureModel &model); // a sentence, for who is about to download it; or nothing
QSize imageSizeOf(const PictureModel &model);    // of the pictures it makes
double aspectOf(const std::optional<AIModel> &model,
                std::optional<bool> is360); // height for width of a creation
bool rendersVideos(const PictureModel &model);

// The networks in the model's folder that take a control image: the first follows its lines, the second its
// colours. Empty when the model can't be steered.
QStringList controlNetNames(const PictureModel &model);

} // namespace tindrel
