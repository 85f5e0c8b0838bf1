/*
 * Passes the one folder argument to writeSampleModels() and turns an exception into a message on
 * stderr and exit code 1; a wrong argument count gives 2.
 */
#include "sample_models.h"

#include <cstdio>
#include <exception>

int main(int argc, char **argv)
{
    if (argc != 2) {
        std::fputs("Usage: sample-model FOLDER\nWrites the sample models, and their archives, to FOLDER.\n",
                   stderr);
        return 2;
    }
    try {
        tindrel::writeSampleModels(argv[1]);
    } catch (const std::exception &error) {
        std::fprintf(stderr, "%s\n", error.what());
        return 1;
    }
}
