/*
 * Writes a language model of one layer whose weights are set by hand, so that it recognises a
 * topic by a word and says one of its prepared answers. The constructor numbers the tokens, and
 * embedding gives those that matter a dimension of their own. At <|assistant|> attention fetches
 * the topic from the words before it, and output turns that into the first piece of an answer;
 * from there each piece leads to the next. Tokenizer, configuration and weights all rest on the
 * same list of tokens, so it must be complete before any of them is made.
 */
#include "answers.h"

#include "decoder_writer.h"
#include "files.h"

#include <boost/json.hpp>
#include <map>

namespace tindrel
{

namespace
{

// configuration() has these numbers written out in its text: change both together.
constexpr int64_t width = 256, heads = 4, headWidth = width / heads;

using Choice = std::vector<std::string>; // pieces of which one is said

struct Topic {
    std::vector<std::string> words; // that name it
    std::vector<Choice> answer;
};

// The first one is for texts that name no topic.
const std::vector<Topic> topics{
    {{"hello", "Hello", "hi", "Hi"},
     {{"Hello! "},
      {"I am a very small sample model, and run on this machine. ", "Nice to meet you. "},
      {"I know a few sentences only. "},
      {"Ask me for a **floor plan**, about the *sea*, or about this *picture* studio."}}},
    {{"floorplan", "floor", "house", "garage", "bedroom", "House"},
     {{"Here is a **floor plan**:\n\n"},
      {"```\n+---------+---------+---------+\n"},
      {"| bedroom | bedroom | bedroom |\n"},
      {"+---------+---+-----+---------+\n"},
      {"| living room | garage 2 cars |\n"},
      {"+-------------+---------------+\n```\n\n"},
      {"It has ", "As you asked, it has "},
      {"three bedrooms and a garage for two cars. "},
      {"A larger model would draw it as SVG."}}},
    {{"sea", "boat", "waves", "Sea"},
     {{"The sea "},
      {"is blue today", "is calm tonight", "has small waves"},
      {", and a boat waits for you. "},
      {"Shall I", "Do you want me to"},
      {" tell you about a house instead?"}}},
    {{"picture", "pictures", "image", "studio", "prompt"},
     {{"Pictures come from the studio:\n\n"},
      {"1. Write what you would like to see.\n"},
      {"2. Choose a seed, or leave it to chance.\n"},
      {"3. Press **Generate**.\n\n"},
      {"Try \"the sea at night\".", "Try \"a pink flower\"."}}},
};

struct Token {
    std::string text;
    bool isAdded = false;
    bool isSpecial = false;
    bool takesBlanksAfter = false;
    // Keeps "sea" from being found within "season".
    bool standsAlone = false;
};

class Model
{
public:
    // The order gives the ids: 0 to 2 for the first three, 3 to 258 for the bytes, then the
    // pieces. The pieces have to follow one another without a gap, as placeOf counts from the
    // first of them.
    Model()
    {
        for (const char *text : {"<unk>", "<s>", "</s>"})
            add({text, true, true});
        for (int byte = 0; byte < 256; byte++)
            add({byteToken(byte)});
        for (const Topic &topic : topics)
            for (const Choice &choice : topic.answer)
                for (const std::string &piece : choice)
                    add({piece});
        add({"<|endoftext|>", true, true});
        for (const char *text : {"<|assistant|>", "<|user|>", "<|end|>"})
            add({text, true, true, true});
        for (const Topic &topic : topics)
            for (const std::string &word : topic.words)
                add({word, true, false, false, true});
    }

    void write(const std::filesystem::path &folder) const
    {
        std::filesystem::create_directories(folder);
        writeFile(folder / "config.json", configuration());
        writeFile(folder / "tokenizer.json", tokenizer());
        writeSafetensors(folder / "model.safetensors", weights());
    }

private:
    using Matrix = std::vector<float>; // of `width` columns

    // The spelling that byte fallback looks for, with two capital hex digits: 171 gives <0xAB>.
    static std::string byteToken(int byte)
    {
        constexpr char digits[] = "0123456789ABCDEF";
        return std::string("<0x") + digits[byte / 16] + digits[byte % 16] + ">";
    }

    // A text that is there already is left out and keeps its first id, so ids and places in
    // m_tokens agree. Two answers must not share a piece: it would have one state and lead on to
    // the next pieces of both.
    void add(Token token)
    {
        if (m_ids.emplace(token.text, m_tokens.size()).second)
            m_tokens.push_back(std::move(token));
    }

    size_t id(const std::string &text) const { return m_ids.at(text); }

    // ---- What the dimensions of a state mean ----

    size_t placeOf(const std::string &piece) const { return 1 + id(piece) - id(topics[0].answer[0][0]); }
    // The pieces take the dimensions from 1 on, 29 of them with these topics, and have to end
    // before `named`. The distances between the next three leave room for 20 topics.
    static constexpr size_t asked = 0;   // an answer begins
    static constexpr size_t named = 100; // the topic that this word names
    static constexpr size_t found = 120; // the topic that attention found
    static constexpr size_t other = 140; // a state must not be empty

    // Rows are tokens or outputs, columns the dimensions of the state that comes in. The column is
    // not checked: 256 would be the first of the next row.
    static float &at(Matrix &matrix, size_t row, size_t column) { return matrix[row * width + column]; }

    Matrix embedding() const
    {
        Matrix result(m_tokens.size() * width);
        for (size_t token = 0; token < m_tokens.size(); token++)
            at(result, token, other) = 1;
        const auto mean = [&](const std::string &text, size_t dimension, float size) {
            at(result, id(text), other) = 0;
            at(result, id(text), dimension) = size;
        };
        mean("<|assistant|>", asked, 1);
        for (size_t topic = 0; topic < topics.size(); topic++) {
            for (const Choice &choice : topics[topic].answer)
                for (const std::string &piece : choice)
                    mean(piece, placeOf(piece), 1);
            for (const std::string &word : topics[topic].words)
                mean(word, named + topic, 1);
        }
        // A weak hint at the first topic, for texts that begin with this token and name none. Its
        // `other` stays 1, which makes the hint weaker still once the state is normalized; a real
        // topic word outweighs it by far.
        at(result, id("<s>"), named) = 0.3F;
        return result;
    }

    Matrix output() const
    {
        constexpr float likely = 2;
        Matrix result(m_tokens.size() * width);
        for (size_t topic = 0; topic < topics.size(); topic++) {
            const std::vector<Choice> &answer = topics[topic].answer;
            // All answers may begin after <|assistant|>, but the topic found adds as much again,
            // so its first piece wins.
            for (const std::string &piece : answer.front()) {
                at(result, id(piece), asked) = likely;
                at(result, id(piece), found + topic) = likely;
            }
            // Choices of one step get the same weight and so the same chance. After the last step
            // comes <|end|>.
            for (size_t i = 0; i < answer.size(); i++)
                for (const std::string &piece : answer[i])
                    for (const std::string &next : i + 1 < answer.size() ? answer[i + 1] : Choice{"<|end|>"})
                        at(result, id(next), placeOf(piece)) = likely;
        }
        return result;
    }

    // Queries, keys and values of all heads, one after the other.
    static Matrix attention()
    {
        constexpr size_t slowest = headWidth / 2 - 1; // channel of the first head
        Matrix result(3 * width * width);
        // Only <|assistant|> asks. Normalizing turns a lone 1 among 256 dimensions into about 16,
        // so its query is 128 and the key of a topic word 32: the score is 128 * 32 / 8 = 512,
        // against 0 for plain text. Rotary positions turn this channel by only about 0.00013
        // radians a token, so words far back are still found.
        at(result, slowest, asked) = 8;
        for (size_t topic = 0; topic < topics.size(); topic++) {
            at(result, width + slowest, named + topic) = 2;
            at(result, 2 * width + topic, named + topic) = 1;
        }
        return result;
    }

    static Matrix attended()
    {
        Matrix result(width * width);
        // Undoes the 16 that normalizing made of the 1 in a topic word: the topic arrives with 1,
        // as strong as `asked`.
        for (size_t topic = 0; topic < topics.size(); topic++)
            at(result, found + topic, topic) = 1 / 16.0F;
        return result;
    }

    // ---- Files ----

    std::vector<TensorToWrite> weights() const
    {
        const auto count = int64_t(m_tokens.size());
        const std::vector<float> ones(width, 1.0F);
        std::vector<TensorToWrite> result{
            TensorToWrite::reals("model.embed_tokens.weight", {count, width}, embedding(), "F16"),
            TensorToWrite::reals("model.norm.weight", {width}, ones, "F16")};
        const std::string layer = "model.layers.0.";
        for (const char *norm : {"input_layernorm", "post_attention_layernorm"})
            result.push_back(TensorToWrite::reals(layer + norm + ".weight", {width}, ones, "F16"));
        appendPacked(layer + "self_attn.qkv_proj", width, attention(), result);
        appendPacked(layer + "self_attn.o_proj", width, attended(), result);
        // With zeros this part adds nothing, and the state passes as attention left it. Gate and
        // up share one matrix, hence twice the rows.
        appendPacked(layer + "mlp.gate_up_proj", width, Matrix(2 * width * width), result);
        appendPacked(layer + "mlp.down_proj", width, Matrix(width * width), result);
        appendPacked("lm_head", width, output(), result);
        return result;
    }

    // The ids and the size of the vocabulary are taken from the tokens, so new topics need no
    // change here. Group size and bits have to fit what appendPacked writes.
    std::string configuration() const
    {
        return R"({"model_type": "phi3", "hidden_size": 256, "intermediate_size": 256, "num_hidden_layers": 1,
 "num_attention_heads": 4, "num_key_value_heads": 4, "rms_norm_eps": 1e-05, "rope_theta": 10000.0,
 "quantization": {"group_size": 64, "bits": 4}, "eos_token_id": )" +
               std::to_string(id("<|endoftext|>")) + ", \"vocab_size\": " + std::to_string(m_tokens.size()) +
               "}\n";
    }

    std::string tokenizer() const
    {
        std::string vocabulary, added;
        for (size_t i = 0; i < m_tokens.size(); i++) {
            const Token &token = m_tokens[i];
            const auto flag = [](bool value) { return value ? "true" : "false"; };
            // Pieces and bytes go to the vocabulary, the others to the added tokens, which are cut
            // out of a text whole before the rest is split. Serializing escapes the line breaks
            // and quotes that pieces contain.
            if (!token.isAdded)
                vocabulary += (vocabulary.empty() ? "" : ", ") +
                              boost::json::serialize(boost::json::string(token.text)) + ": " +
                              std::to_string(i);
            else
                added += (added.empty() ? "" : ",\n  ") + std::string("{\"id\": ") + std::to_string(i) +
                         ", \"content\": " + boost::json::serialize(boost::json::string(token.text)) +
                         ", \"single_word\": " + flag(token.standsAlone) +
                         ", \"lstrip\": false, \"rstrip\": " + flag(token.takesBlanksAfter) +
                         ", \"normalized\": false, \"special\": " + flag(token.isSpecial) + "}";
        }
        // Without merges, and with no single characters in the vocabulary, other text falls back
        // to bytes: "a" becomes <0x61>. Such tokens have only `other` in their state, so attention
        // passes over them.
        return "{\"version\": \"1.0\", \"added_tokens\": [\n  " + added +
               "],\n"
               " \"normalizer\": {\"type\": \"Sequence\", \"normalizers\": [{\"type\": \"Prepend\", "
               "\"prepend\": "
               "\"▁\"},\n"
               "  {\"type\": \"Replace\", \"pattern\": {\"String\": \" \"}, \"content\": \"▁\"}]},\n"
               " \"pre_tokenizer\": null, \"post_processor\": null,\n"
               " \"model\": {\"type\": \"BPE\", \"unk_token\": \"<unk>\", \"byte_fallback\": true, "
               "\"merges\": [],\n"
               "  \"vocab\": {" +
               vocabulary + "}}}\n";
    }

    std::vector<Token> m_tokens;
    std::map<std::string, size_t> m_ids;
};

} // namespace

// One Model writes all three files, as their ids have to agree.
void writeAnswers(const std::filesystem::path &folder)
{
    Model().write(folder);
}

} // namespace tindrel
