/*
 * Catalogues the image models as an enumeration and gives reflection code their names. The Codec
 * at the end uses those names to turn an optional model into JSON text and back. Reading forgives
 * an unknown name, so the record around it still loads, but the name isn't kept: writing that
 * record again leaves the model out.
 */
#pragma once

#include "core/record.h"

namespace tindrel
{

// The image models that can be downloaded, each one build of a network.
enum class AIModel {
    stableDiffusionV1_5macOS,
    riffusionV1_0original,
    stableDiffusionV2_1macOS,
    riffusionV1_0NeuralEngine,
    stableDiffusionV2_1NeuralEngine,
    realESRGAN,
    stableDiffusionV2_1OriginalIMG2,
    stableDiffusionV2_1NeuralEngineIMG2,
    stableDiffusionV2DepthOriginal,
    stableDiffusionV2DepthANE,
    stableDiffusionV2_1ControlnetCannyMax,
    stableDiffusionV2_1ControlnetScribbleMax,
    stableDiffusionV2_1ControlnetHEDMax,
    sd_2_ControlScribbleMax,
    sd_2_ControlScribbleNeural,
    sd_1_5_TemporalCannyMax,
    sd_2_1_PalettizedNeural,
    sd_2_1_PalettizedMax,
    sd_2_1_ControlScribblePalettizedNeural,
    sd_2_1_ControlScribblePalettizedMax,
    strovian_1_0_Max,
    strovian_1_0_Neural,
    brannow_2_2_Max,
    brannow_2_2_Neural,
    strovian_3_0_Max,
    strovian_3_0_Neural,
    strovian_3_0_512x768_Max,
    strovian_3_0_512x1024_Max,
    strovian_3_0_768x512_Max,
    strovian_3_0_768x1024_Max,
    strovian_3_0_1024x512_Max,
    strovian_3_0_1024x512_Neural,
    strovian_3_0_512x1024_Neural
};
// Boost.Describe can't find the enumerators by itself. One that is added above but left out here
// still compiles, yet reflection doesn't see it, so its name would read as none.
BOOST_DESCRIBE_ENUM(AIModel, stableDiffusionV1_5macOS, riffusionV1_0original, stableDiffusionV2_1macOS,
                    riffusionV1_0NeuralEngine, stableDiffusionV2_1NeuralEngine, realESRGAN,
                    stableDiffusionV2_1OriginalIMG2, stableDiffusionV2_1NeuralEngineIMG2,
                    stableDiffusionV2DepthOriginal, stableDiffusionV2DepthANE,
                    stableDiffusionV2_1ControlnetCannyMax, stableDiffusionV2_1ControlnetScribbleMax,
                    stableDiffusionV2_1ControlnetHEDMax, sd_2_ControlScribbleMax, sd_2_ControlScribbleNeural,
                    sd_1_5_TemporalCannyMax, sd_2_1_PalettizedNeural, sd_2_1_PalettizedMax,
                    sd_2_1_ControlScribblePalettizedNeural, sd_2_1_ControlScribblePalettizedMax,
                    strovian_1_0_Max, strovian_1_0_Neural, brannow_2_2_Max, brannow_2_2_Neural,
                    strovian_3_0_Max, strovian_3_0_Neural, strovian_3_0_512x768_Max,
                    strovian_3_0_512x1024_Max, strovian_3_0_768x512_Max, strovian_3_0_768x1024_Max,
                    strovian_3_0_1024x512_Max, strovian_3_0_1024x512_Neural, strovian_3_0_512x1024_Neural)

QString displayNameOf(AIModel model);
std::optional<QUrl> archiveURL(AIModel model); // strovian_1_0_Neural was never published

// A model that this catalogue doesn't know reads as none: the picture it made is still worth showing.
template <>
struct Codec<std::optional<AIModel>> {
    static std::optional<AIModel> read(const QJsonValue &json, DateForm)
    {
        // A missing key and an explicit null both mean no model, and are settled before the value
        // is read as text.
        if (json.isNull() || json.isUndefined())
            return std::nullopt;
        return valueNamed<AIModel>(detail::readText(json));
    }
    static QJsonValue write(const std::optional<AIModel> &model, DateForm)
    {
        // Undefined rather than null, because a QJsonObject drops a key that is set to Undefined:
        // a record without a model gets no key instead of a null one.
        return model ? QJsonValue(nameOf(*model)) : QJsonValue(QJsonValue::Undefined);
    }
};

} // namespace tindrel
