#include "compute/pipeline/load_pipeline.h"

#include "compute/error.h"

#include <algorithm>
#include <unicode/coll.h>
#include <unistd.h>

namespace tindrel::compute
{

namespace
{

namespace fs = std::filesystem;

std::vector<fs::path> unetChunks(const fs::path &folder)
{
    const fs::path whole = folder / "Unet.mlmodelc";
    if (exists(whole))
        return {whole};
    std::vector<fs::path> chunks{folder / "UnetChunk1.mlmodelc", folder / "UnetChunk2.mlmodelc"};
    if (std::ranges::all_of(chunks, [](const fs::path &chunk) { return exists(chunk); }))
        return chunks;
    throw ModelError(folder.string() +
                     ": holds no diffusion model. It should have a folder \"Unet.mlmodelc\".");
}

double physicalMemoryGB()
{
    return static_cast<double>(sysconf(_SC_PHYS_PAGES)) * static_cast<double>(sysconf(_SC_PAGE_SIZE)) /
           (1 << 30);
}

} // namespace

std::unique_ptr<StableDiffusionPipeline> loadPipeline(const fs::path &folder, const ModelOptions &options)
{
    const auto open = [&]<typename Part>(std::unique_ptr<Part> &part, const char *name) {
        part = std::make_unique<Part>(folder / name, options);
    };
    const auto openIfThere = [&](auto &part, const char *name) {
        if (exists(folder / name))
            open(part, name);
    };

    StableDiffusionPipeline::Models models;
    models.unet = std::make_unique<Unet>(unetChunks(folder), options);
    open(models.decoder, "VAEDecoder.mlmodelc");
    openIfThere(models.safetyChecker, "SafetyChecker.mlmodelc");

    const PipelineKind *kind = &mainKind;
    switch (models.unet->description().function) {
    case Unet::Function::instructions:
        kind = &instructionKind;
        open(models.textEncoder, "TextEncoder.mlmodelc");
        open(models.encoder, "VAEEncoder.mlmodelc");
        break;
    case Unet::Function::refiner:
        kind = &xlRefinerKind;
        open(models.textEncoder, "TextEncoder2.mlmodelc");
        open(models.encoder, "VAEEncoder.mlmodelc");
        break;
    default:
        open(models.textEncoder, "TextEncoder.mlmodelc");
        openIfThere(models.textEncoder2, "TextEncoder2.mlmodelc");
        openIfThere(models.encoder, "VAEEncoder.mlmodelc");
        if (models.textEncoder2) {
            kind = &xlKind;
            models.textEncoder->tokenizer().padToken = BPETokenizer::endToken;
        }
    }
    auto pipeline = std::make_unique<StableDiffusionPipeline>(folder, *kind, std::move(models));
    pipeline->reduceMemory = physicalMemoryGB() < kind->comfortableMemoryGB;
    return pipeline;
}

std::vector<std::unique_ptr<StableDiffusionPipeline>> loadPipelines(const fs::path &folder,
                                                                    const ModelOptions &options)
{
    std::vector<std::unique_ptr<StableDiffusionPipeline>> pipelines;
    for (const fs::directory_entry &entry : fs::directory_iterator(folder)) {
        if (entry.path().filename().string().starts_with('.'))
            continue;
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
