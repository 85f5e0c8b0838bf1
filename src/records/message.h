/*
 * Describes inbox messages and the exchange that follows when a user answers one. Types and
 * actions wrap any text, so a word that is unknown here survives reading and writing, whereas the
 * priority is a closed enum with a table of its own texts. An answer names the message by its id
 * and repeats the type beside the chosen action.
 */
#pragma once

#include "records/open_text.h"

namespace tindrel
{

// Has to stay an aggregate with a QString rawValue, since the OpenText concept asks for just that.
// A constructor of its own would take away its codec.
struct MessageType {
    QString rawValue;
    bool operator==(const MessageType &) const = default;

    static MessageType notification() { return {"notification"}; }
};

struct MessageAction {
    QString rawValue;
    bool operator==(const MessageAction &) const = default;

    static MessageAction accept() { return {"accept"}; }
    static MessageAction decline() { return {"decline"}; }
};

// A message that the server keeps in a user's inbox.
struct Message {
    enum class Priority { passive, active, timeSensitive, critical };

    std::optional<QUuid> id;
    std::optional<QString> title;
    std::optional<QString> subtitle;
    std::optional<QString> body;
    std::optional<QString> imageURL;
    std::optional<QString> senderLabel;
    std::optional<QString> senderImageURL;
    MessageType type;
    bool viewed = false;
    std::optional<QDateTime> createdDate;
    QList<MessageAction> actions;
    std::optional<QUuid> associatedID;
    Priority priority = Priority::passive;
    bool operator==(const Message &) const = default;
};
// The table below is needed for timeSensitive: its text has a hyphen, which no enumerator's name
// can have.
BOOST_DESCRIBE_ENUM(Message::Priority, passive, active, timeSensitive, critical)
inline constexpr std::array messagePriorityTexts{
    EnumText<Message::Priority>{Message::Priority::passive, "passive"},
    EnumText<Message::Priority>{Message::Priority::active, "active"},
    EnumText<Message::Priority>{Message::Priority::timeSensitive, "time-sensitive"},
    EnumText<Message::Priority>{Message::Priority::critical, "critical"},
};
// The argument's value is ignored. Its type alone selects this overload, and so the table.
constexpr const auto &enumTexts(Message::Priority)
{
    return messagePriorityTexts;
}
BOOST_DESCRIBE_STRUCT(Message, (),
                      (id, title, subtitle, body, imageURL, senderLabel, senderImageURL, type, viewed,
                       createdDate, actions, associatedID, priority))

// The user's answer to a message, and what the server says to it.
struct MessageClientResponse {
    MessageAction action;
    MessageType type;
    QUuid messageID;
    bool operator==(const MessageClientResponse &) const = default;
};
BOOST_DESCRIBE_STRUCT(MessageClientResponse, (), (action, type, messageID))

struct MessageServerResponse {
    std::optional<QUuid> associatedID;
    MessageAction action;
    MessageType type;
    bool operator==(const MessageServerResponse &) const = default;
};
BOOST_DESCRIBE_STRUCT(MessageServerResponse, (), (associatedID, action, type))

} // namespace tindrel
