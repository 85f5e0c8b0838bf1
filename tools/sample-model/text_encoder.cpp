#include "networks.h"
#include "program_writer.h"

namespace tindrel
{

namespace
{

constexpr int64_t tokensOfPrompt = 77;

}

// Looks up what each token means.
void writeTextEncoder(const std::filesystem::path &folder, const Vocabulary &vocabulary)
{
    ProgramWriter program(folder);
    const auto width = static_cast<int64_t>(vocabulary.topicCount());
    const auto tokenCount = static_cast<int64_t>(vocabulary.tokenCount());
    const auto tokens = program.input("input_ids", {1, tokensOfPrompt});
    const auto meanings = program.weight(vocabulary.meanings(), {tokenCount, width});
    const auto states = program.operation(
        "gather", {{"axis", 0}, {"indices", program.cast(tokens, "int32")}, {"x", meanings}},
        {1, tokensOfPrompt, width});
    program.output("last_hidden_state", states);
    program.output("pooled_outputs", program.reshape(program.reduce("reduce_max", states, 1), {1, width}));
    program.userField("hidden_size", std::to_string(width));
    program.finish();
    vocabulary.write(folder);
}

} // namespace tindrel
