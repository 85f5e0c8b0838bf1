#pragma once

#include <QUrl>
#include <optional>

namespace tindrel
{

// Every fixed host of the application is declared here and nowhere else. Each can be set in the environment,
// for example TINDREL_WEBSITE=https://…; TINDREL_SERVICE leads all of them to one local service.
struct Endpoints {
    // Named in texts, never called.
    static constexpr auto appleAccounts = "https://appleid.apple.com";
    static constexpr auto chatServiceKeys = "https://platform.openai.com";

    QUrl api;         // origin of the REST API and of both websockets
    QUrl content;     // the content-delivery network: models, documents, media
    QUrl brannow;     // a second one, for the models of that brand
    QUrl bucket;      // object storage with further models
    QUrl website;     // terms, privacy, credits
    QUrl support;     // the help page
    QUrl designer;    // the page of the interface's designer
    QUrl tickerLogos; // pictures of listed companies
    QUrl broker;      // named for the records of the market; nothing calls these three
    QUrl brokerData;
    QUrl equityData;
    QUrl webSearch; // takes what was typed as its query "q"
    QUrl modelHub;  // the public hub of models with open weights
    QUrl map;       // a TileJSON document: where the pictures of the world are
    QUrl places;    // finds what lies around a point

    // Read from the environment at each call: a test may lead it elsewhere. None ends with a slash. Throws an
    // Error naming the host whose address is no secure one, unless it is on this machine.
    static Endpoints current();

    std::optional<QUrl> tickerLogo(const QString &symbol) const; // none without a symbol
    QUrl apiPath(const QString &path) const;                     // "/v1/users" below the API's origin
    QUrl socketPath(const QString &path) const;                  // the same for a websocket
};

} // namespace tindrel
