/*
 * Pins the exact JSON of chat and completion requests and the errors for input that does not fit.
 */
#include "records/open_ai.h"

#include "support/coding.h"

#include <gtest/gtest.h>

namespace tindrel::OpenAI
{

TEST(ChatRecords, WriteWhatIsSetUnderTheirFieldNames)
{
    const ChatRequest plain{.model = "m", .messages = {{ChatMessage::Role::system, "s"}}};
    // The keys come out in alphabetical order, not in the order of declaration, so messages stands
    // before model.
    EXPECT_EQ(toJson(plain), R"({"messages":[{"content":"s","role":"system"}],"model":"m","stream":false})");
    // The zeros matter: an optional that holds 0 is written, one that is unset is not.
    const ChatRequest set{.model = "m", .topP = 1, .n = 1, .presencePenalty = 0.0, .frequencyPenalty = 0.0};
    EXPECT_EQ(
        toJson(set),
        R"({"frequencyPenalty":0,"messages":[],"model":"m","n":1,"presencePenalty":0,"stream":false,"topP":1})");
    EXPECT_EQ(tests::errorOf<ChatRequest>(R"({"model":"m","messages":[]})"), "stream: is missing");
    EXPECT_NE(tests::errorOf<ChatMessage>(R"({"role":"tool","content":""})"), "none");
}

TEST(CompletionRecords, HaveKeysInSnakeCase)
{
    CompletionRequest request{.model = "m", .prompt = "p"};
    EXPECT_EQ(toJson(request), R"({"model":"m","prompt":"p"})");
    request.maxTokens = 16;
    request.logitBias = {{"50256", -100}};
    EXPECT_EQ(toJson(request), R"({"logit_bias":{"50256":-100},"max_tokens":16,"model":"m","prompt":"p"})");
    // The error names the key as it travels, not the member finishReason.
    EXPECT_EQ(tests::errorOf<CompletionChoice>(R"({"text":"t","index":0})"), "finish_reason: is missing");
}

} // namespace tindrel::OpenAI
