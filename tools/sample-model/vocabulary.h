#pragma once

#include "compute/tokenizer/byte_pairs.h"

#include <filesystem>
#include <map>
#include <string>
#include <utility>
#include <vector>

namespace tindrel
{

// The words that the sample's text encoders understand. Each names a topic: a motif, or a mood such as
// "night". Some also name what only a few of the motif's drawings show. All other text is read letter by letter
// and means nothing.
class Vocabulary
{
public:
    Vocabulary();

    size_t topicCount() const { return m_topics.size(); }
    size_t motifCount() const { return m_motifCount; }     // motifs are the first topics
    size_t subjectCount() const { return m_subjectCount; } // with the subjects, which follow them
    size_t topicIndex(const std::string &name) const;

    // For each token a row of topics, with 1 for the one that it names, or less where it only hints at it.
    std::vector<float> meanings() const;
    size_t tokenCount() const { return m_tokens.size(); }

    // vocab.json and merges.txt, as tokenizers read them.
    void write(const std::filesystem::path &folder) const;

private:
    struct Meaning {
        size_t topic;
        float strength;
    };

    void addWord(const std::string &word, Meaning meaning);
    void addToken(const std::string &token);

    std::vector<std::string> m_topics;
    size_t m_motifCount = 0;
    size_t m_subjectCount = 0;
    std::vector<std::string> m_tokens;         // by id
    std::map<std::string, Meaning> m_meanings; // of tokens that are whole words
    std::map<std::string, size_t> m_subjects;  // topics that such words name beside their motif
    std::vector<std::pair<std::string, std::string>> m_merges;
    compute::BytePairs m_pairs;
};

} // namespace tindrel
