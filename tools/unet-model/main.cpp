// tindrel-unet-model FOLDER.mlmodelc [OPTION VALUE]...
//   type      fp16 | fp32     how weights are stored
//   heads     whole | split   the two ways in which archives spell attention
//   channels  N               320 is the full size
//   size      N               height and width of the latents

#include "unet-model/unet_writer.h"

#include "compute/parse_number.h"

#include <cstdio>
#include <stdexcept>

int main(int count, char **words)
{
    try {
        tindrel::UnetForm form;
        if (count < 2 || count % 2 == 1)
            throw std::invalid_argument("usage: tindrel-unet-model FOLDER.mlmodelc [OPTION VALUE]...");
        for (int i = 2; i < count; i += 2) {
            const std::string option = words[i], value = words[i + 1];
            const auto number = tindrel::compute::parseNumber<int64_t>(value);
            if (option == "type" && (value == "fp16" || value == "fp32"))
                form.type = value;
            else if (option == "heads" && (value == "whole" || value == "split"))
                form.hasSplitHeads = value == "split";
            else if (option == "channels" && number)
                form.channels = *number;
            else if (option == "size" && number)
                form.height = form.width = *number;
            else
                throw std::invalid_argument("there is no option \"" + option + " " + value + "\"");
        }
        tindrel::writeUnet(words[1], form);
    } catch (const std::exception &error) {
        std::fprintf(stderr, "tindrel-unet-model: %s\n", error.what());
        return 1;
    }
}
