#pragma once

#include "services/diffusion/generation_parameter.h"
#include "services/diffusion/keyframe_settings.h"
#include "services/diffusion/model_choice.h"

// The settings of the studio. A run takes them when it starts; changing them steers the next one.
namespace tindrel::generation
{

inline const Setting<AIModel> model{"diffusion_model1", defaultModel};
// A model with open weights in its place; none: the one above.
inline const Setting<std::optional<DiffusionModel>> openModel{"open_diffusion_model"};
PictureModel chosenModel();
inline const Setting<int> modelResetEpoch{"model_reset_epoch", 3}; // see moveToCurrentModel
inline const Setting<GenerationParameter> parameters{"generation_parameters4"};
inline const Setting<std::optional<int>> activePromptIndex{"active_prompt_index5"};

inline const Setting<bool> reduceMemory{"diffusion_reduce_memory", false};

inline const Setting<bool> enableControl{"enable_control1", true};
inline const Setting<bool> rawControlInput{"raw_control_input1", false}; // the control image is used as it is
inline const Setting<bool> sphereControl{"sphere_control", true};
inline const Setting<double> controlStrength{"diffusion_control_strength1", 0.5, {{0, 1}}};
inline const Setting<double> colorControlStrength{"diffusion_color_control_strength", 0.5, {{0, 1}}};
inline const Setting<double> identityControlStrength{"diffusion_identity_control_strength", 0.5, {{0, 1}}};

inline const Setting<int> fps{"diffusion_fps1", 24};
inline const Setting<int> frameCount{"frame_count1", 68};
inline const Setting<KeyframeSettings> keyframeSettings{"keyframe_settings"};

// What a run makes.
enum class Mode { image, latentVideo };
BOOST_DESCRIBE_ENUM(Mode, image, latentVideo)
QString titleOf(Mode mode);

// The prompt that is being edited; none when the stored position is beyond the list.
std::optional<int> activePrompt();
// The stored prompt with this id, or else the one being edited. A picture takes the seed of the settings.
GenerationPrompt promptOfPicture(const QUuid &id = {});
void setSeed(qint64 seed);
inline void randomizeSeed()
{
    setSeed(randomSeed());
}

// Once, for settings of a time whose models are gone.
void moveToCurrentModel();

} // namespace tindrel::generation
