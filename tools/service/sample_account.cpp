#include "service/sample_account.h"

#include "records/message.h"
#include "service/accounts.h"

namespace tindrel::service
{
namespace
{

Message welcome()
{
    Message message;
    message.title = "Welcome to Tindrel";
    message.body =
        "Describe a picture, and this machine makes it. The sample model draws hills, the sea, flowers, "
        "cities, stars and forests, by day or by night and in many colours. Try \"the sea at night\".";
    message.senderLabel = "Tindrel";
    return message;
}

Message invitation()
{
    Message message;
    message.title = "Mirel Kasto invites you";
    message.subtitle = "Pictures of the coast";
    message.body = "Show your pictures beside those of eleven others.";
    message.imageURL = "/content/samples/26.jpg";
    message.senderLabel = "mirel";
    message.actions = {MessageAction::accept(), MessageAction::decline()};
    return message;
}

Message news()
{
    Message message;
    message.title = "Your pictures are on the feed";
    message.body = "Everybody can see the twelve that you have published.";
    message.senderLabel = "Tindrel";
    message.viewed = true;
    return message;
}

} // namespace

void addSampleAccount(State &state)
{
    const QString account = addAccount(state, sampleEmail, samplePassword,
                                       {{"username", "ada"},
                                        {"name", "Ada"},
                                        {"profilePicURL", "/content/samples/1006.jpg"},
                                        {"terms", true},
                                        {"privacy", true}});
    int hours = 0;
    for (Message message : {welcome(), invitation(), news()}) {
        message.id = QUuid::createUuid();
        message.type = MessageType::notification();
        message.createdDate = QDateTime::currentDateTimeUtc().addSecs(-3600LL * hours);
        hours += 20;
        state.put("messages", idText(*message.id), {{"account", account}, {"message", encode(message)}});
    }
}

} // namespace tindrel::service
