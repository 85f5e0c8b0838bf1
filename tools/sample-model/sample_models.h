#pragma once

#include <filesystem>

// Small models in the archives' own format that make real pictures, for a first start, the tests and the
// local service. The target `sample_models` writes them to `sample-models` in the build folder:
//
//     main           pictures from a prompt, 512 × 512
//     chunked        the same with its Unet in two parts
//     inpainting     paints what a mask shows
//     instructions   edits a picture as the prompt says
//     xl             two text encoders, and the control adapters "Sketch" and "Color"
//     xl-1024x512    the same for wide pictures; also 768x512, 512x768, 512x1024 and 768x1024
//     refiner        the second half of an XL run
//     upscaler       "realesrgan512.mlmodelc"
//     hub            repositories OWNER/NAME of the public model hub, which the local service plays
//
// Each model has its ZIP archive beside it ("main.zip"), with the model's files at its root. The drawings
// themselves are in `pictures`.
//
// A prompt picks one of the motifs in drawings/ and, with words such as "night" or "pink", one of its
// variants. Its foreground and background are laid together as the noise says, so each seed gives another
// picture.
namespace tindrel
{

void writeSampleModels(const std::filesystem::path &folder);

// Packs a folder's content; the entries are named from the folder.
void writeArchive(const std::filesystem::path &folder, const std::filesystem::path &archive);

} // namespace tindrel
