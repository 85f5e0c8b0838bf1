/*
 * Models two exchanges, chat and text completion, as records that are turned to and from JSON by
 * their described members. The chat records use their field names as keys, while completion
 * records list the keys that differ in renamedKeys. One ChatRequest is the core of both the
 * relayed form, which adds a key, and the kept form, which adds a title, a date and an id.
 * Optional fields that are unset are left out of the JSON; plain ones are always written.
 */
#pragma once

#include "core/record.h"

// The exchange with the chat-completion service, which the product's API relays, and conversations as they
// are kept.
namespace tindrel::OpenAI
{

struct ChatMessage {
    enum class Role { system, assistant, user };

    // Set explicitly because a zeroed role would be system, the first enumerator.
    Role role = Role::user;
    QString content;
    bool operator==(const ChatMessage &) const = default;
};
BOOST_DESCRIBE_ENUM(ChatMessage::Role, system, assistant, user)
BOOST_DESCRIBE_STRUCT(ChatMessage, (), (role, content))

// The whole conversation so far, and how to go on.
struct ChatRequest {
    QString model;
    QList<ChatMessage> messages;
    std::optional<double> temperature;
    std::optional<double> topP;
    std::optional<qint64> n;
    // Not optional, so it is written even when false. The default serves only code that builds a
    // request: JSON without this key is refused on reading.
    bool stream = false;
    // A list of texts here, but a single text in CompletionRequest, so the two cannot be copied
    // across as they are.
    std::optional<QStringList> stop;
    std::optional<double> presencePenalty;
    std::optional<double> frequencyPenalty;
    std::optional<QString> user;
    bool operator==(const ChatRequest &) const = default;
};
BOOST_DESCRIBE_STRUCT(ChatRequest, (),
                      (model, messages, temperature, topP, n, stream, stop, presencePenalty, frequencyPenalty,
                       user))

struct AuthenticatedChatRequest {
    ChatRequest request;
    QString key; // of the application, for the service behind the relay
    bool operator==(const AuthenticatedChatRequest &) const = default;
};
BOOST_DESCRIBE_STRUCT(AuthenticatedChatRequest, (), (request, key))

// A conversation in the user's library.
struct UserChatRequest {
    ChatRequest request;
    QDateTime createdDate;
    std::optional<QString> title;
    // Starts as the null QUuid, so whoever makes a new conversation has to assign an id.
    QUuid id;
    bool operator==(const UserChatRequest &) const = default;
};
BOOST_DESCRIBE_STRUCT(UserChatRequest, (), (request, createdDate, title, id))

struct ChatChoice {
    qint64 index = 0;
    ChatMessage message;
    // May be absent here, whereas CompletionChoice refuses JSON without its reason.
    std::optional<QString> finishReason;
    bool operator==(const ChatChoice &) const = default;
};
BOOST_DESCRIBE_STRUCT(ChatChoice, (), (index, message, finishReason))

struct ChatUsage {
    qint64 promptTokens = 0;
    qint64 completionTokens = 0;
    // Taken as it was received: nothing here checks it against the sum of the other two.
    qint64 totalTokens = 0;
    bool operator==(const ChatUsage &) const = default;
};
BOOST_DESCRIBE_STRUCT(ChatUsage, (), (promptTokens, completionTokens, totalTokens))

struct ChatResponse {
    QString id;
    QString object;
    // A date here, but a plain integer in CompletionResponse.
    QDateTime created;
    QList<ChatChoice> choices;
    ChatUsage usage;
    bool operator==(const ChatResponse &) const = default;
};
BOOST_DESCRIBE_STRUCT(ChatResponse, (), (id, object, created, choices, usage))

// Text completion: one prompt in, continued texts out. Unlike a chat it travels with keys in snake case.
struct CompletionRequest {
    QString model;
    QString prompt;
    std::optional<QString> suffix;
    std::optional<qint64> maxTokens;
    std::optional<double> temperature;
    std::optional<double> topP;
    std::optional<qint64> n;
    std::optional<bool> stream;
    std::optional<qint64> logprobs;
    std::optional<bool> echo;
    std::optional<QString> stop;
    std::optional<double> presencePenalty;
    std::optional<double> frequencyPenalty;
    std::optional<qint64> bestOf;
    // Keys of a JSON object are texts, so a token's number is stored as one: {"50256", -100} is
    // written as "50256":-100.
    std::optional<QMap<QString, qint64>> logitBias;
    std::optional<QString> user;

    // Lists only members whose key differs from their name; model, n or echo need no pair. A new
    // member of several words needs its own pair here as well as its place in the describe macro,
    // or it travels in camel case.
    static constexpr RenamedKey renamedKeys[] = {{"maxTokens", "max_tokens"},
                                                 {"topP", "top_p"},
                                                 {"presencePenalty", "presence_penalty"},
                                                 {"frequencyPenalty", "frequency_penalty"},
                                                 {"bestOf", "best_of"},
                                                 {"logitBias", "logit_bias"}};
};
BOOST_DESCRIBE_STRUCT(CompletionRequest, (),
                      (model, prompt, suffix, maxTokens, temperature, topP, n, stream, logprobs, echo, stop,
                       presencePenalty, frequencyPenalty, bestOf, logitBias, user))

struct CompletionChoice {
    QString text;
    qint64 index = 0;
    QString finishReason;
    bool operator==(const CompletionChoice &) const = default;
    static constexpr RenamedKey renamedKeys[] = {{"finishReason", "finish_reason"}};
};
BOOST_DESCRIBE_STRUCT(CompletionChoice, (), (text, index, finishReason))

struct CompletionUsage {
    qint64 promptTokens = 0;
    qint64 completionTokens = 0;
    qint64 totalTokens = 0;
    bool operator==(const CompletionUsage &) const = default;
    static constexpr RenamedKey renamedKeys[] = {{"promptTokens", "prompt_tokens"},
                                                 {"completionTokens", "completion_tokens"},
                                                 {"totalTokens", "total_tokens"}};
};
BOOST_DESCRIBE_STRUCT(CompletionUsage, (), (promptTokens, completionTokens, totalTokens))

struct CompletionResponse {
    QString id;
    QString object;
    qint64 created = 0;
    QString model;
    QList<CompletionChoice> choices;
    CompletionUsage usage;
    bool operator==(const CompletionResponse &) const = default;
};
BOOST_DESCRIBE_STRUCT(CompletionResponse, (), (id, object, created, model, choices, usage))

} // namespace tindrel::OpenAI
