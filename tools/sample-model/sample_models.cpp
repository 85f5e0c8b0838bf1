#include "sample_models.h"

#include "album.h"
#include "networks.h"
#include "vocabulary.h"

#include <future>
#include <string>
#include <vector>

namespace tindrel
{

namespace
{

namespace fs = std::filesystem;
using Task = UnetForm::Task;

struct Form {
    std::string name;
    UnetForm unet;
};

const std::vector<Form> &forms()
{
    static const std::vector<Form> list{
        {"main", {}},
        {"chunked", {.isInChunks = true}},
        {"inpainting", {.task = Task::inpainting}},
        {"instructions", {.task = Task::instructions}},
        {"xl", {.isXl = true}},
        {"refiner", {.task = Task::refining, .isXl = true}},
    };
    return list;
}

// Other sizes come as XL only, with fewer drawings: each takes its time to draw.
struct OtherSize {
    int width;
    int height;
    int variants;
};
constexpr OtherSize otherSizes[] = {
    {1024, 512, 4}, {768, 512, 2}, {512, 768, 2}, {512, 1024, 2}, {768, 1024, 2}};

void writeModel(const fs::path &folder, const Form &form, const Album &album, const Strokes &strokes,
                const Vocabulary &vocabulary)
{
    const auto &space = form.unet.isXl ? xlSpace : stableDiffusionSpace;
    const bool isRefiner = form.unet.task == Task::refining;
    writeUnet(folder, form.unet, album, space, vocabulary);
    if (!isRefiner) {
        writeTextEncoder(folder / "TextEncoder.mlmodelc", vocabulary);
    }
    if (form.unet.isXl) {
        writeTextEncoder(folder / "TextEncoder2.mlmodelc", vocabulary);
    }
    writeEncoder(folder / "VAEEncoder.mlmodelc", album, space);
    writeDecoder(folder / "VAEDecoder.mlmodelc", album, strokes, space);
    if (form.unet.isXl && !isRefiner) {
        writeSketchAdapter(folder / "Sketch.mlmodelc", album);
        writeColourAdapter(folder / "Color.mlmodelc", album);
    }
}

void writeModels(const fs::path &folder, const std::vector<Form> &forms, const Album &album,
                 const Vocabulary &vocabulary)
{
    const Strokes strokes = strokesOf(album);
    std::vector<std::future<void>> models;
    for (const auto &form : forms) {
        models.push_back(std::async(std::launch::async, [&] {
            fs::remove_all(folder / form.name);
            fs::create_directories(folder / form.name);
            writeModel(folder / form.name, form, album, strokes, vocabulary);
            writeArchive(folder / form.name, folder / (form.name + ".zip"));
        }));
    }
    for (auto &model : models) {
        model.get();
    }
}

} // namespace

void writeSampleModels(const fs::path &folder)
{
    const Vocabulary vocabulary;
    writeModels(folder, forms(), Album(512, 512, 8), vocabulary);
    for (const auto &[width, height, variants] : otherSizes) {
        const auto name = "xl-" + std::to_string(width) + "x" + std::to_string(height);
        writeModels(folder, {{name, {.isXl = true}}}, Album(width, height, variants), vocabulary);
    }
    writeUpscaler(folder / "upscaler" / "realesrgan512.mlmodelc");
    writeArchive(folder / "upscaler", folder / "upscaler.zip");
}

} // namespace tindrel
