#pragma once

#include "core/setting.h"
#include "records/ai_model.h"

#include <QSize>

namespace tindrel
{

// What the studio needs to know of a model before it is there.

inline constexpr AIModel defaultModel = AIModel::strovian_3_0_Neural;
inline constexpr AIModel sphereModel = AIModel::strovian_3_0_1024x512_Max; // for 360-degree images

// The control networks of three models have names of their own, which their makers choose.
inline const Setting<QString> cannyControlNet{"canny_control_net"};
inline const Setting<QString> hedControlNet{"hed_control_net"};
inline const Setting<QString> temporalControlNet{"temporal_control_net"};

QSize imageSizeOf(AIModel model); // of the pictures it makes
bool rendersVideos(AIModel model);

// The networks in the model's folder that take a control image: the first follows its lines, the second its
// colours. Empty when the model can't be steered.
QStringList controlNetNames(AIModel model);

} // namespace tindrel
