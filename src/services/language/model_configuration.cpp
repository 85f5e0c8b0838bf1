/*
 * Each preset is a static of its function: built at the first call and kept until the program
 * ends, so a caller may hold the reference, as MLXLLMEngine does. Fields that aren't named keep
 * the empty defaults of the struct.
 */
#include "services/language/model_configuration.h"

namespace tindrel
{

const ModelConfiguration &phi3Preset()
{
    // With this frame "Hi" becomes "<s><|user|>\nHi<|end|>\n<|assistant|>\n"; the mark that closes
    // the prompt also ends an answer.
    static const ModelConfiguration preset{.id = "mlx-community/Phi-3-mini-4k-instruct-4bit-no-q-embed",
                                           .extraEOSTokens = {"<|end|>"},
                                           .beforePrompt = "<s><|user|>\n",
                                           .afterPrompt = "<|end|>\n<|assistant|>\n"};
    return preset;
}

const ModelConfiguration &h2oDanubePreset()
{
    static const ModelConfiguration preset{.id = "mlx-community/h2o-danube2-1.8b-chat-4bit",
                                           .defaultPrompt = "hello"};
    return preset;
}

const ModelConfiguration &wizardLMPreset()
{
    static const ModelConfiguration preset{
        .id = "mlx-community/WizardLM-2-7B-4bit",
        .defaultPrompt = "hello",
        .beforePrompt =
            "A chat between a curious user and an artificial intelligence assistant. The assistant "
            "gives helpful, detailed, and polite answers to the user's questions.\n"
            "USER:\n",
        .afterPrompt = "\nASSISTANT:"};
    return preset;
}

} // namespace tindrel
