#pragma once

#include "net/request.h"
#include "records/open_ai.h"

namespace tindrel
{

// Holds the application's own key for the chat-completion service. It is read when a request leaves, and goes
// nowhere else.
inline constexpr auto chatServiceKeyVariable = "TINDREL_CHAT_SERVICE_KEY";

// Asks the service to answer a conversation. With a key of the user's own, that is sent along.
Request relayChat(const OpenAI::ChatRequest &chat, const QString &openAIKey);

// The one that begins every conversation.
OpenAI::ChatRequest defaultChat();

} // namespace tindrel
