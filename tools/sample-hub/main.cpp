/*
 * Writes one small picture model below the folder given on the command line; a wrong number of
 * arguments returns 2, an exception 1.
 */
#include "sample-hub/sample_hub.h"

#include <cstdio>
#include <exception>

int main(int argc, char **argv)
{
    if (argc != 2) {
        std::fputs("Usage: sample-hub FOLDER\nWrites small models with open weights to FOLDER/OWNER/NAME.\n",
                   stderr);
        return 2;
    }
    try {
        const std::filesystem::path folder = argv[1];
        tindrel::writePictureModel(folder / "stabilityai" / "sdxl-turbo");
    } catch (const std::exception &error) {
        std::fprintf(stderr, "%s\n", error.what());
        return 1;
    }
}
