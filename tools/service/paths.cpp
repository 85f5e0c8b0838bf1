#include "service/paths.h"

#include "service/accounts.h"
#include "service/game.h"

namespace tindrel::service
{

void addAllPaths(Service &service)
{
    if (service.state().collection("accounts").isEmpty())
        addAccount(service.state(), sampleEmail, samplePassword,
                   {{"username", "ada"}, {"name", "Ada"}, {"terms", true}, {"privacy", true}});
    addAccountPaths(service);
    addAssistantPaths(service);
    addContentPaths(service);
    addHubPaths(service);
    addMarketPaths(service);
    addMapPaths(service);
    addMediaPaths(service);
    addModelPaths(service);
    addModerationPaths(service);
    addSpeechPaths(service);
    addWebsitePaths(service);
    new Game(service);
}

} // namespace tindrel::service
