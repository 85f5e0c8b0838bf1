#include "services/diffusion/model_choice.h"

#include "compute/program/huge_memory.h"

namespace tindrel
{

const HubRepository &repositoryOf(DiffusionModel)
{
    static const HubRepository sdxlTurbo{
        "stabilityai/sdxl-turbo",
        {"unet/config.json", "unet/diffusion_pytorch_model.fp16.safetensors", "vae/config.json",
         "vae/diffusion_pytorch_model.fp16.safetensors", "text_encoder/config.json",
         "text_encoder/model.fp16.safetensors", "text_encoder_2/config.json",
         "text_encoder_2/model.fp16.safetensors", "tokenizer/vocab.json", "tokenizer/merges.txt",
         "tokenizer_2/vocab.json", "tokenizer_2/merges.txt", "scheduler/scheduler_config.json"}};
    return sdxlTurbo;
}

QString nameOfModel(const PictureModel &model)
{
    const auto *catalogued = std::get_if<AIModel>(&model);
    return catalogued ? displayNameOf(*catalogued) : QString("SDXL Turbo");
}

QString downloadSizeOf(const PictureModel &model)
{
    return std::holds_alternative<AIModel>(model) ? "3.6 gigabyte" : "6.9 gigabyte";
}

QString memoryNeedOf(const PictureModel &model)
{
    if (std::holds_alternative<AIModel>(model))
        return {};
    return QString(
               "The model takes 5.5 to 8.5 gigabyte of memory while it draws. This machine has %1 free now.")
        .arg(double(compute::availableMemory()) / 1e9, 0, 'f', 1);
}

QSize imageSizeOf(const PictureModel &model)
{
    const auto *catalogued = std::get_if<AIModel>(&model);
    if (!catalogued)
        return {512, 512};
    switch (*catalogued) {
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

double aspectOf(const std::optional<AIModel> &model, std::optional<bool> is360)
{
    if (!model)
        return is360.value_or(false) ? 0.5 : 1;
    const QSizeF size = imageSizeOf(*model);
    return size.height() / size.width();
}

bool rendersVideos(const PictureModel &model)
{
    const auto *catalogued = std::get_if<AIModel>(&model);
    return catalogued && nameOf(*catalogued).startsWith("strovian_3_0");
}

static QStringList configured(const Setting<QString> &name)
{
    const QString value = name.value();
    return value.isEmpty() ? QStringList() : QStringList(value);
}

QStringList controlNetNames(const PictureModel &model)
{
    const auto *catalogued = std::get_if<AIModel>(&model);
    if (!catalogued)
        return {};
    switch (*catalogued) {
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
