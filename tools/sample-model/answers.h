#pragma once

#include <filesystem>

namespace tindrel
{

// A language model of a published one's structure that answers in whole sentences, in the folder of its
// repository. Nobody trained it: its weights are written by hand.
//
//   1. Each piece of an answer is one token. The output matrix says which pieces may follow the last one;
//      where there are several, chance decides.
//   2. The first piece depends on the topic. One attention head looks back for a word that names one; without
//      any, the start token stands for a greeting.
//   3. Positions turn queries and keys pair by pair. The head uses the last pair, which they hardly turn: so
//   it
//      finds its word also in a long text.
void writeAnswers(const std::filesystem::path &folder);

} // namespace tindrel
