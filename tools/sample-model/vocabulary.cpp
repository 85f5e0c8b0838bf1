#include "vocabulary.h"

#include "drawings/drawings.h"
#include "files.h"

#include <algorithm>
#include <stdexcept>

namespace tindrel
{

namespace
{

const std::vector<std::pair<std::string, std::vector<std::string>>> &moodWords()
{
    static const std::vector<std::pair<std::string, std::vector<std::string>>> list{
        {"dawn", {"dawn", "morning", "sunrise"}},
        {"evening", {"evening", "sunset", "dusk", "twilight", "golden", "romantic"}},
        {"night", {"night", "midnight", "moonlight", "moonlit", "moon", "dark", "nocturnal"}},
        {"day", {"day", "noon", "sunny", "bright", "summer"}},
        {"winter", {"winter", "snow", "snowy", "ice", "icy", "cold", "frozen"}},
        {"autumn", {"autumn", "fall", "october"}},
        {"spring", {"spring", "fresh"}},
        {"fog", {"fog", "foggy", "mist", "misty", "haze", "hazy"}},
        {"storm", {"storm", "stormy", "rain", "rainy", "wild", "dramatic", "thunder"}},
        {"red", {"red", "scarlet", "crimson"}},
        {"orange", {"orange", "amber", "warm"}},
        {"yellow", {"yellow", "gold"}},
        {"green", {"green", "emerald", "teal"}},
        {"blue", {"blue", "azure", "indigo"}},
        {"violet", {"violet", "purple", "lilac", "lavender", "magenta"}},
        {"pink", {"pink", "pastel"}},
        {"white", {"white", "pale", "pure"}},
    };
    return list;
}

// The letters as the tokenizer begins with them: the last one marked as the word's end.
std::vector<std::string> letters(const std::string &word)
{
    std::vector<std::string> symbols;
    for (const char letter : word) {
        symbols.emplace_back(1, letter);
    }
    symbols.back() += "</w>";
    return symbols;
}

} // namespace

Vocabulary::Vocabulary()
{
    for (const std::string ending : {"", "</w>"}) {
        for (char symbol = '!'; symbol <= '~'; ++symbol) {
            addToken(symbol + ending);
        }
    }
    const auto addWords = [this](const std::vector<std::string> &words, float strength) {
        for (const auto &word : words) {
            const Meaning meaning{m_topics.size() - 1, strength};
            addWord(word, meaning);
            addWord(drawings::pluralOf(word), meaning);
        }
    };
    for (const auto &motif : drawings::motifs()) {
        m_topics.push_back(motif.name);
        addWords(motif.words, 1);
        addWords(motif.hints, 0.8F);
    }
    m_motifCount = m_topics.size();
    for (const auto &motif : drawings::motifs()) {
        for (const auto &[moods, prompt, subject] : motif.variants) {
            if (!subject.empty() && std::ranges::count(m_topics, subject) == 0) {
                for (const auto &word : {subject, drawings::pluralOf(subject)}) {
                    m_subjects.emplace(word + "</w>", m_topics.size());
                }
                m_topics.push_back(subject);
            }
        }
    }
    m_subjectCount = m_topics.size();
    for (const auto &[name, words] : moodWords()) {
        m_topics.push_back(name);
        addWords(words, 1);
    }
    addToken("<|startoftext|>");
    addToken("<|endoftext|>");
}

size_t Vocabulary::topicIndex(const std::string &name) const
{
    const auto found = std::ranges::find(m_topics, name);
    if (found == m_topics.end()) {
        throw std::invalid_argument("The sample model has no words for \"" + name + "\"");
    }
    return static_cast<size_t>(found - m_topics.begin());
}

std::vector<float> Vocabulary::meanings() const
{
    std::vector<float> table(m_tokens.size() * m_topics.size());
    for (size_t id = 0; id < m_tokens.size(); ++id) {
        if (const auto found = m_meanings.find(m_tokens[id]); found != m_meanings.end()) {
            table[id * m_topics.size() + found->second.topic] = found->second.strength;
        }
        if (const auto found = m_subjects.find(m_tokens[id]); found != m_subjects.end()) {
            table[id * m_topics.size() + found->second] = 1;
        }
    }
    return table;
}

// Merges come in the order of the words. So a word's own merges join it whatever later words add.
void Vocabulary::addWord(const std::string &word, Meaning meaning)
{
    auto symbols = m_pairs.merge(letters(word));
    while (symbols.size() > 1) {
        m_pairs.add(symbols[0], symbols[1], static_cast<int>(m_merges.size()));
        m_merges.emplace_back(symbols[0], symbols[1]);
        addToken(symbols[0] + symbols[1]);
        symbols = m_pairs.merge(letters(word));
    }
    m_meanings.emplace(symbols.front(), meaning);
}

void Vocabulary::addToken(const std::string &token)
{
    if (std::ranges::find(m_tokens, token) == m_tokens.end()) {
        m_tokens.push_back(token);
    }
}

void Vocabulary::write(const std::filesystem::path &folder) const
{
    std::string vocabulary;
    for (size_t id = 0; id < m_tokens.size(); ++id) {
        vocabulary += (id ? ",\n" : "{\n") + inQuotes(m_tokens[id]) + ": " + std::to_string(id);
    }
    writeFile(folder / "vocab.json", vocabulary + "\n}\n");
    std::string merges = "#version: 0.2\n";
    for (const auto &[first, second] : m_merges) {
        merges += first + " " + second + "\n";
    }
    writeFile(folder / "merges.txt", merges);
}

} // namespace tindrel
