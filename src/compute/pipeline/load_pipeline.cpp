/*
 * Builds pipelines from folders on disk. loadPipeline opens the parts, from open weights or from
 * compiled models, derives the kind from the function of the diffusion network and the presence of
 * a second text encoder, and adjusts the text encoders before the pipeline takes them over.
 * loadPipelines does this for each visible entry of a folder, drops those that fail and sorts the
 * rest by name.
 */
#include "compute/pipeline/load_pipeline.h"

#include "compute/error.h"
#include "compute/pipeline/open_model.h"

#include <algorithm>
#include <unicode/coll.h>
#include <unistd.h>

namespace tindrel::compute
{

namespace
{

namespace fs = std::filesystem;

std::vector<Model> unetChunks(const fs::path &folder, const ModelOptions &options)
{
    std::vector<Model> chunks;
    const auto open = [&](const char *name) { chunks.emplace_back(folder / name, options); };
    const auto isThere = [&](const char *name) { return exists(folder / name); };
    // A whole network wins when both forms are there. Two chunks count only as a pair and are kept
    // in this order; one alone is treated as no network.
    if (isThere("Unet.mlmodelc")) {
        open("Unet.mlmodelc");
        return chunks;
    }
    if (isThere("UnetChunk1.mlmodelc") && isThere("UnetChunk2.mlmodelc")) {
        open("UnetChunk1.mlmodelc");
        open("UnetChunk2.mlmodelc");
        return chunks;
    }
    throw ModelError(folder.string() +
                     ": holds no diffusion model. It should have a folder \"Unet.mlmodelc\".");
}

double physicalMemoryGB()
{
    // The number of pages times the bytes in each: 4194304 pages of 4096 bytes give 16.
    return static_cast<double>(sysconf(_SC_PHYS_PAGES)) * static_cast<double>(sysconf(_SC_PAGE_SIZE)) /
           (1 << 30);
}

StableDiffusionPipeline::Models openCompiledModels(const fs::path &folder, const ModelOptions &options)
{
    const auto open = [&]<typename Part>(std::unique_ptr<Part> &part, const char *name) {
        part = std::make_unique<Part>(Model(folder / name, options));
    };
    const auto openIfThere = [&](auto &part, const char *name) {
        if (exists(folder / name))
            open(part, name);
    };

    StableDiffusionPipeline::Models models;
    // The diffusion network is opened first, because its function decides below which text encoder
    // to open and whether an encoder is required.
    models.unet = std::make_unique<Unet>(unetChunks(folder, options));
    open(models.decoder, "VAEDecoder.mlmodelc");
    openIfThere(models.safetyChecker, "SafetyChecker.mlmodelc");
    switch (models.unet->description().function) {
    case Unet::Function::instructions:
        open(models.textEncoder, "TextEncoder.mlmodelc");
        open(models.encoder, "VAEEncoder.mlmodelc");
        break;
    // A refiner reads the file of the second text encoder into the first slot. `textEncoder2`
    // stays null, so later code doesn't take it for a model with two encoders.
    case Unet::Function::refiner:
        open(models.textEncoder, "TextEncoder2.mlmodelc");
        open(models.encoder, "VAEEncoder.mlmodelc");
        break;
    // A missing encoder is no error here, since the pipeline can still start from noise alone.
    default:
        open(models.textEncoder, "TextEncoder.mlmodelc");
        openIfThere(models.textEncoder2, "TextEncoder2.mlmodelc");
        openIfThere(models.encoder, "VAEEncoder.mlmodelc");
    }
    return models;
}

const PipelineKind &kindOf(const StableDiffusionPipeline::Models &models)
{
    switch (models.unet->description().function) {
    case Unet::Function::instructions:
        return instructionKind;
    case Unet::Function::refiner:
        return xlRefinerKind;
    default:
        return models.textEncoder2 ? xlKind : mainKind;
    }
}

} // namespace

std::unique_ptr<StableDiffusionPipeline> loadPipeline(const fs::path &folder, const ModelOptions &options)
{
    auto models = isOpenModel(folder) ? openImageModel(folder, options) : openCompiledModels(folder, options);
    const PipelineKind &kind = kindOf(models);
    // With two text encoders the first one pads with the end token. A refiner isn't touched by
    // this, as its only encoder sits in the first slot.
    if (models.textEncoder2)
        models.textEncoder->tokenizer().padToken = BPETokenizer::endToken;
    for (const auto &encoder : {&models.textEncoder, &models.textEncoder2})
        if (*encoder)
            (*encoder)->keepsEndToken = kind.isXl();
    auto pipeline = std::make_unique<StableDiffusionPipeline>(folder, kind, std::move(models));
    pipeline->reduceMemory = physicalMemoryGB() < kind.comfortableMemoryGB;
    return pipeline;
}

std::vector<std::unique_ptr<StableDiffusionPipeline>> loadPipelines(const fs::path &folder,
                                                                    const ModelOptions &options)
{
    std::vector<std::unique_ptr<StableDiffusionPipeline>> pipelines;
    for (const fs::directory_entry &entry : fs::directory_iterator(folder)) {
        if (entry.path().filename().string().starts_with('.'))
            continue;
        // Caught inside the loop, so that one bad folder costs only its own entry.
        try {
            pipelines.push_back(loadPipeline(entry.path(), options));
        } catch (const std::exception &) {
            // Not a model folder, or a damaged one.
        }
    }

    UErrorCode status = U_ZERO_ERROR;
    const std::unique_ptr<icu::Collator> collator(icu::Collator::createInstance(status));
    collator->setAttribute(UCOL_NUMERIC_COLLATION, UCOL_ON, status);
    std::ranges::sort(pipelines, [&](const auto &a, const auto &b) {
        const auto name = [](const auto &pipeline) { return pipeline->folder().filename().string(); };
        return collator->compareUTF8(name(a), name(b), status) == UCOL_LESS;
    });
    return pipelines;
}

} // namespace tindrel::compute
