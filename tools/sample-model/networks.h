#pragma once

#include "album.h"
#include "vocabulary.h"

#include <filesystem>

// The networks of the sample models. None of them was trained: each is written down in closed form from the
// drawings.
namespace tindrel
{

// What a Unet is asked for in each step, apart from the latents.
struct UnetForm {
    enum class Task { pictures, refining, inpainting, instructions };

    Task task = Task::pictures;
    bool isXl = false; // reads moods from the pooled text, takes size values and control adapters
    bool isInChunks = false;
};

// "Unet.mlmodelc", or "UnetChunk1.mlmodelc" and "UnetChunk2.mlmodelc".
void writeUnet(const std::filesystem::path &modelFolder, const UnetForm &form, const Album &album,
               const Vocabulary &vocabulary);

void writeTextEncoder(const std::filesystem::path &folder, const Album &album, const Vocabulary &vocabulary);
void writeEncoder(const std::filesystem::path &folder, const Album &album);
void writeDecoder(const std::filesystem::path &folder, const Album &album);

// How well each of a prompt's topics fits each drawing: [topics, pages].
std::vector<float> topicsOfPages(const Album &album, const Vocabulary &vocabulary);

// Control adapters of XL models: the lines of a sketch, the colours of a picture.
void writeSketchAdapter(const std::filesystem::path &folder, const Album &album);
void writeColourAdapter(const std::filesystem::path &folder, const Album &album);

// Four times as large: "input" [1, 3, 512, 512] to "activation_out" [1, 3, 2048, 2048], both 0 … 255.
void writeUpscaler(const std::filesystem::path &folder);

} // namespace tindrel
