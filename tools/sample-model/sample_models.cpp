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
    bool isWide = false;
};

const std::vector<Form> &forms()
{
    static const std::vector<Form> list{
        {"main", {}},
        {"chunked", {.isInChunks = true}},
        {"inpainting", {.task = Task::inpainting}},
        {"instructions", {.task = Task::instructions}},
        {"xl", {.isXl = true}},
        {"xl-1024x512", {.isXl = true}, true},
        {"refiner", {.task = Task::refining, .isXl = true}},
    };
    return list;
}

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

} // namespace

void writeSampleModels(const fs::path &folder)
{
    const Vocabulary vocabulary;
    for (const bool isWide : {false, true}) {
        const Album album(isWide ? 1024 : 512, 512);
        const Strokes strokes = strokesOf(album);
        std::vector<std::future<void>> models;
        for (const auto &form : forms()) {
            if (form.isWide == isWide) {
                models.push_back(std::async(std::launch::async, [&] {
                    fs::remove_all(folder / form.name);
                    fs::create_directories(folder / form.name);
                    writeModel(folder / form.name, form, album, strokes, vocabulary);
                    writeArchive(folder / form.name, folder / (form.name + ".zip"));
                }));
            }
        }
        for (auto &model : models) {
            model.get();
        }
    }
    writeUpscaler(folder / "upscaler" / "realesrgan512.mlmodelc");
    writeArchive(folder / "upscaler", folder / "upscaler.zip");
}

} // namespace tindrel
