/*
 * Writes the sample models from a few albums and one vocabulary. The widest album serves the
 * pictures and, through withWidth, the narrower models of the same height; each high size gets an
 * album of its own. Models passed to one call of writeModels are written in parallel, and the call
 * waits for them, so albums and forms can be temporaries. Separate calls run one after another.
 */
#include "sample_models.h"

#include "album.h"
#include "answers.h"
#include "files.h"
#include "networks.h"
#include "vocabulary.h"

#include <algorithm>
#include <cmath>
#include <future>
#include <map>
#include <string>
#include <vector>

namespace tindrel
{

namespace
{

namespace fs = std::filesystem;
using Task = UnetForm::Task;

// The name becomes both the folder and the archive, so forms written side by side need different
// names: their tasks would otherwise clear and fill the same folder at once.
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

// High pictures have fewer drawings, and no layers: each takes its time to draw.
constexpr int variantsOfHighPictures = 4;
constexpr int allVariants = 9;
constexpr std::pair<int, int> highSizes[] = {{512, 768}, {512, 1024}, {768, 1024}};

void writeModel(const fs::path &folder, const Form &form, const Album &album, const Vocabulary &vocabulary)
{
    const bool isRefiner = form.unet.task == Task::refining;
    writeUnet(folder, form.unet, album, vocabulary);
    // A refiner gets just TextEncoder2, through its isXl flag, and goes without the adapters
    // below.
    if (!isRefiner) {
        writeTextEncoder(folder / "TextEncoder.mlmodelc", album, vocabulary);
    }
    if (form.unet.isXl) {
        writeTextEncoder(folder / "TextEncoder2.mlmodelc", album, vocabulary);
    }
    writeEncoder(folder / "VAEEncoder.mlmodelc", album);
    writeDecoder(folder / "VAEDecoder.mlmodelc", album);
    if (form.unet.isXl && !isRefiner) {
        writeSketchAdapter(folder / "Sketch.mlmodelc", album);
        writeColourAdapter(folder / "Color.mlmodelc", album);
    }
}

void writeModels(const fs::path &folder, const std::vector<Form> &forms, const Album &album,
                 const Vocabulary &vocabulary)
{
    std::vector<std::future<void>> models;
    for (const auto &form : forms) {
        // The references stay valid because this function does not return before its tasks end:
        // even when get() throws, the destructor of a future from std::async waits.
        models.push_back(std::async(std::launch::async, [&] {
            // Files left from an earlier run would otherwise end up in the new archive.
            fs::remove_all(folder / form.name);
            fs::create_directories(folder / form.name);
            writeModel(folder / form.name, form, album, vocabulary);
            writeArchive(folder / form.name, folder / (form.name + ".zip"));
        }));
    }
    for (auto &model : models) {
        model.get();
    }
}

// The drawings themselves, "sea-0.ppm" and so on: sample content for whoever needs pictures.
void writePictures(const fs::path &folder, const Album &album)
{
    fs::create_directories(folder);
    std::map<std::string, int> counts;
    for (const auto &page : album.pages()) {
        // One length stands for both sides, so each page's picture has to be a square as high as
        // the album, or the header would not match the bytes.
        const auto size = std::to_string(album.height());
        std::string content = "P6 " + size + " " + size + " 255\n";
        for (const auto &colour : page.picture.pixels) {
            for (const float channel : {colour.r, colour.g, colour.b}) {
                // One byte for each channel: 0.5 gives 127.5, which is rounded to 128.
                content += static_cast<char>(std::lround(255 * drawings::clamp01(channel)));
            }
        }
        const auto number = std::to_string(counts[page.motif]++);
        writeFile(folder / (page.motif + "-" + number + ".ppm"), content);
    }
}

} // namespace

void writeSampleModels(const fs::path &folder)
{
    const Vocabulary vocabulary;
    const Album wide(1024, 512, allVariants, true);
    writePictures(folder / "pictures", wide);
    writeModels(folder, forms(), wide.withWidth(512), vocabulary);
    writeModels(folder, {{"xl-768x512", {.isXl = true}}}, wide.withWidth(768), vocabulary);
    writeModels(folder, {{"xl-1024x512", {.isXl = true}}}, wide, vocabulary);
    for (const auto &[width, height] : highSizes) {
        const auto name = "xl-" + std::to_string(width) + "x" + std::to_string(height);
        writeModels(folder, {{name, {.isXl = true}}}, Album(width, height, variantsOfHighPictures, false),
                    vocabulary);
    }
    writeUpscaler(folder / "upscaler" / "realesrgan512.mlmodelc");
    writeArchive(folder / "upscaler", folder / "upscaler.zip");
    writeAnswers(folder / "hub" / "mlx-community" / "Phi-3-mini-4k-instruct-4bit-no-q-embed");
}

} // namespace tindrel
