/*
 * Writes the program that turns a prompt's token ids into topic strengths, with a table of where
 * the prompt leads from each drawing. Tables worked out here from the album and vocabulary become
 * constant weights; the written program only looks up, multiplies and takes a softmax. The order
 * of album.pages() numbers the rows and columns of these tables, so they must all use the same
 * one. The Unet cuts the output apart by position and calls topicsOfPages too, so a change of
 * layout must be made on both sides.
 */
#include "likeness.h"
#include "networks.h"
#include "program_writer.h"

#include <algorithm>
#include <cmath>

namespace tindrel
{

namespace
{

constexpr int32_t tokensOfPrompt = 77;

// How close two drawings are when the words leave a choice: less than any word counts.
float kinship(const Album &album, const Album::Page &from, const Album::Page &to)
{
    const auto ofFrom = bandsOf(album, from);
    const auto ofTo = bandsOf(album, to);
    float difference = 0;
    for (size_t i = 0; i < ofFrom.size(); ++i) {
        difference += std::abs(ofFrom[i] - ofTo[i]) / static_cast<float>(ofFrom.size());
    }
    const auto shared = std::ranges::count_if(
        from.moods, [&](const std::string &mood) { return std::ranges::count(to.moods, mood) > 0; });
    return (from.motif == to.motif ? 0.05F : 0) + 0.01F * static_cast<float>(shared) - 0.05F * difference;
}

// The same for all drawings, in steps that tell them clearly apart: two nearly as close would be mixed.
std::vector<float> closeness(const Album &album, const Album::Page &from)
{
    // Sorted by kinship, least first, with equal ones in album order. Only the place in this order
    // is kept, not the kinship itself.
    std::vector<std::pair<float, size_t>> order;
    for (const auto &to : album.pages()) {
        order.emplace_back(kinship(album, from, to), order.size());
    }
    std::ranges::sort(order);
    std::vector<float> result(order.size());
    // Neighbours end up 0.0005 × 100,000 = 50 apart in the softmax of writeTextEncoder, so the
    // runner-up gets about e^-50. With fewer than 400 drawings the largest value stays below the
    // 0.2 of a mood.
    constexpr float step = 0.0005F;
    for (size_t place = 0; place < order.size(); ++place) {
        result[order[place].second] = step * static_cast<float>(place);
    }
    return result;
}

// Their sum is a prompt's own.
std::vector<float> numbersOfTopics(int64_t count)
{
    std::vector<float> numbers;
    for (int topic = 0; topic < count; ++topic) {
        numbers.push_back(markUnit * drawings::random(topic, 0, 12));
    }
    return numbers;
}

} // namespace

std::vector<float> topicsOfPages(const Album &album, const Vocabulary &vocabulary)
{
    constexpr float moodWeight = 0.2F; // beside a motif's 1
    const auto &pages = album.pages();
    // One row for each topic, one column for each drawing: with 10 drawings, topic 2 of drawing 3
    // is at 2 · 10 + 3 = 23. Entries are set, not added, so a mood listed twice counts once.
    std::vector<float> table(vocabulary.topicCount() * pages.size());
    for (size_t i = 0; i < pages.size(); ++i) {
        table[vocabulary.topicIndex(pages[i].motif) * pages.size() + i] = 1;
        if (!pages[i].subject.empty()) {
            table[vocabulary.topicIndex(pages[i].subject) * pages.size() + i] = 1;
        }
        for (const auto &mood : pages[i].moods) {
            table[vocabulary.topicIndex(mood) * pages.size() + i] = moodWeight;
        }
    }
    return table;
}

// Looks up what each token means. The first token also says where the whole prompt leads from each drawing:
// noise, or a picture, prefers one of them. A film between two prompts then shows what either leads to, and
// nothing else.
void writeTextEncoder(const std::filesystem::path &folder, const Album &album, const Vocabulary &vocabulary)
{
    ProgramWriter program(folder);
    const auto width = static_cast<int64_t>(vocabulary.topicCount());
    const auto tokenCount = static_cast<int64_t>(vocabulary.tokenCount());
    const auto tokens = program.input("input_ids", {1, tokensOfPrompt});
    const auto meanings = program.weight(vocabulary.meanings(), {tokenCount, width});
    const auto states = program.operation(
        "gather", {{"axis", 0}, {"indices", program.cast(tokens, "int32")}, {"x", meanings}},
        {1, tokensOfPrompt, width});
    // The strongest over all tokens, so neither the order of words nor their repetition matters.
    const auto topics = program.reshape(program.reduce("reduce_max", states, 1), {1, width});

    const auto &pages = album.pages();
    const auto count = static_cast<int64_t>(pages.size());
    std::vector<float> kinships;
    for (const auto &from : pages) {
        const auto row = closeness(album, from);
        kinships.insert(kinships.end(), row.begin(), row.end());
    }
    constexpr float decided = 100'000;
    const auto fitting =
        program.matmul(topics, program.weight(topicsOfPages(album, vocabulary), {width, count}));
    // The fitting is a single row of one number per drawing, added alike to each row of kinships:
    // rows are where one comes from, columns where one may go.
    const auto scores = program.binary("add", program.weight(kinships, {count, count}), fitting);
    const auto leads = program.operation(
        "softmax", {{"axis", -1}, {"x", program.binary("mul", scores, decided)}}, scores.shape);
    const auto number = program.matmul(topics, program.weight(numbersOfTopics(width), {width, 1}));
    const auto marks = program.binary("mul", namedBy(program, leads), number);
    // Each row is a drawing's leads followed by its mark. With 3 drawings that makes 3 · 4 = 12
    // numbers, which the Unet reshapes back row by row.
    const auto choice = program.concat({leads, marks}, 1);
    const auto size = count * (count + 1);
    // Zeros for the 76 other tokens, since joining with the states needs equal lengths; the Unet
    // reads this part from the first token only.
    const auto all = program.operation("pad",
                                       {{"constant_val", 0.0F},
                                        {"mode", std::string("constant")},
                                        {"pad", std::vector<int32_t>{0, tokensOfPrompt - 1, 0, 0}},
                                        {"x", program.reshape(choice, {1, 1, size})}},
                                       {1, tokensOfPrompt, size});
    // Topics must come first: the Unet takes the choice from behind them.
    program.output("last_hidden_state", program.concat({states, all}, 2));
    program.output("pooled_outputs", topics);
    program.userField("hidden_size", std::to_string(width + size));
    program.finish();
    vocabulary.write(folder);
}

} // namespace tindrel
