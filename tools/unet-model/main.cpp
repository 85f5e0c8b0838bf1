// tindrel-unet-model FOLDER.mlmodelc [OPTION VALUE]...
//   type      fp16 | fp32     how weights are stored
//   heads     whole | split   the two ways in which archives spell attention
//   channels  N               320 is the full size
//   size      N               height and width of the latents

#include "unet-model/unet_writer.h"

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
            if (option == "type")
                form.type = value;
            else if (option == "heads")
                form.hasSplitHeads = value == "split";
            else if (option == "channels")
                form.channels = std::stoll(value);
            else if (option == "size")
                form.height = form.width = std::stoll(value);
            else
                throw std::invalid_argument("there is no option \"" + option + "\"");
        }
        tindrel::writeUnet(words[1], form);
    } catch (const std::exception &error) {
        std::fprintf(stderr, "tindrel-unet-model: %s\n", error.what());
        return 1;
    }
}
