#include "services/diffusion/model_choice.h"

namespace tindrel
{

QSize imageSizeOf(AIModel model)
{
    switch (model) {
    case AIModel::strovian_3_0_512x768_Max:
        return {512, 768};
    case AIModel::strovian_3_0_512x1024_Max:
        return {512, 1024};
    case AIModel::strovian_3_0_768x512_Max:
        return {768, 512};
    case AIModel::strovian_3_0_768x1024_Max:
        return {768, 1024};
    case AIModel::strovian_3_0_1024x512_Max:
        return {1024, 512};
    default:
        return {512, 512};
    }
}

bool rendersVideos(AIModel model)
{
    return nameOf(model).startsWith("strovian_3_0");
}

static QStringList configured(const Setting<QString> &name)
{
    const QString value = name.value();
    return value.isEmpty() ? QStringList() : QStringList(value);
}

QStringList controlNetNames(AIModel model)
{
    switch (model) {
    case AIModel::stableDiffusionV2_1ControlnetCannyMax:
        return configured(cannyControlNet);
    case AIModel::stableDiffusionV2_1ControlnetHEDMax:
        return configured(hedControlNet);
    case AIModel::sd_1_5_TemporalCannyMax:
        return configured(temporalControlNet);
    case AIModel::stableDiffusionV2_1ControlnetScribbleMax:
    case AIModel::sd_2_ControlScribbleMax:
    case AIModel::sd_2_ControlScribbleNeural:
    case AIModel::sd_2_1_ControlScribblePalettizedNeural:
    case AIModel::sd_2_1_ControlScribblePalettizedMax:
    case AIModel::strovian_1_0_Max:
    case AIModel::strovian_1_0_Neural:
    case AIModel::strovian_3_0_Max:
    case AIModel::strovian_3_0_Neural:
    case AIModel::strovian_3_0_512x768_Max:
    case AIModel::strovian_3_0_512x1024_Max:
    case AIModel::strovian_3_0_768x512_Max:
    case AIModel::strovian_3_0_768x1024_Max:
    case AIModel::strovian_3_0_1024x512_Max:
    case AIModel::strovian_3_0_1024x512_Neural:
    case AIModel::strovian_3_0_512x1024_Neural:
        return {"Sketch", "Color", "Identity"};
    case AIModel::brannow_2_2_Max:
    case AIModel::brannow_2_2_Neural:
        return {"Scribble"};
    default:
        return {};
    }
}

} // namespace tindrel
