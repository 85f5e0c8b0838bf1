#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace tindrel::compute
{

struct WeightedText {
    std::string text;
    float weight = 1;

    bool operator==(const WeightedText &) const = default;
};

// Reads emphasis out of a prompt: "(more)", "((much more))", "[less]", "(exactly:1.5)"; a backslash takes the
// next bracket as it stands. Brackets that nothing closes hold to the end. Never empty.
std::vector<WeightedText> parseWeightedText(std::string_view prompt);

} // namespace tindrel::compute
