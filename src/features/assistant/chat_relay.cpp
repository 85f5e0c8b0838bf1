/*
 * Builds the request that carries a conversation to the service, and the conversation a new chat
 * starts from. Both functions keep no state; the application's key is looked up in the environment
 * at each call.
 */
#include "features/assistant/chat_relay.h"

namespace tindrel
{

static constexpr auto persona =
    "You are the assistant of Tindrel, an application with which people make pictures and videos from "
    "prompts on their "
    "own machine. Answer briefly and kindly, in Markdown. Help with prompts above all: name a subject, a "
    "place, the "
    "light and a style. Explain a setting in plain words. Say so when you don't know something.";

Request relayChat(const OpenAI::ChatRequest &chat, const QString &openAIKey)
{
    const OpenAI::AuthenticatedChatRequest body{chat, qEnvironmentVariable(chatServiceKeyVariable)};
    const Request request =
        Request::post("/v1/llm/chat").with(body).needsToken().waiting(std::chrono::minutes(5));
    // Without a key the header is left out altogether instead of being sent blank.
    return openAIKey.isEmpty() ? request : request.header("X-Openaikey", openAIKey.toUtf8());
}

OpenAI::ChatRequest defaultChat()
{
    // The persona sits at index 0 as a system message, so what people say begins at index 1.
    return {
        .model = "gpt-3.5-turbo",
        .messages = {{OpenAI::ChatMessage::Role::system, persona}},
        .temperature = 1.0,
        .topP = 1.0,
        .n = 1,
        .presencePenalty = 0.0,
        .frequencyPenalty = 0.0,
    };
}

} // namespace tindrel
