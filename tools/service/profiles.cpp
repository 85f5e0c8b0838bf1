#include "service/profiles.h"

#include "service/accounts.h"

namespace tindrel::service
{

// People's own sites have names that every browser looks for on this machine.
static QString siteOf(const Service &service, const QString &username)
{
    QUrl site(service.origin());
    site.setHost(username + ".localhost");
    return site.toString();
}

User::Micro authorOf(const Service &service, const QString &account)
{
    User::Micro author = microOf(service.state(), account);
    complete(service, author.profilePicURL);
    if (author.websiteURL && author.websiteURL->startsWith('/'))
        author.websiteURL = siteOf(service, *author.username) + *author.websiteURL;
    return author;
}

static qint64 countOf(const State &state, const QString &collection, const QString &account)
{
    const QJsonObject entries = state.collection(collection);
    return std::ranges::count_if(entries,
                                 [&](const QJsonValue &entry) { return entry["account"] == account; });
}

User::Global profileOf(const Service &service, const QString &account)
{
    User::Global user;
    user.micro = authorOf(service, account);
    user.aiArtCount = countOf(service.state(), "images", account);
    user.aiVideoCount = countOf(service.state(), "videos", account);
    return user;
}

RelationshipStatus relationshipOf(const State &state, const QString &from, const QString &to)
{
    const auto relationship = state.find("relationships", from + ' ' + to);
    return relationship ? decode<RelationshipStatus>(relationship->value("status"))
                        : RelationshipStatus::none;
}

} // namespace tindrel::service
