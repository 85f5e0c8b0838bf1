#include "service/paths.h"

#include "service/game.h"
#include "service/sample_account.h"

namespace tindrel::service
{

void addAllPaths(Service &service)
{
    if (service.state().collection("accounts").isEmpty())
        addSampleAccount(service.state());
    addAccountPaths(service);
    addAssistantPaths(service);
    addContentPaths(service);
    addHubPaths(service);
    addMarketPaths(service);
    addMapPaths(service);
    addMediaPaths(service);
    addModelPaths(service);
    addModerationPaths(service);
    addPredictionPaths(service);
    addSpeechPaths(service);
    addWebsitePaths(service);
    new Game(service);
}

} // namespace tindrel::service
