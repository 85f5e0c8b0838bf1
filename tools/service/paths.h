#pragma once

#include "service/service.h"

namespace tindrel::service
{

// One file and one function a topic; addAllPaths() calls them all.
void addAccountPaths(Service &service);
void addAssistantPaths(Service &service);
void addContentPaths(Service &service);
void addHubPaths(Service &service);
void addMarketPaths(Service &service);
void addMapPaths(Service &service);
void addMediaPaths(Service &service);
void addModelPaths(Service &service);
void addModerationPaths(Service &service);
void addPredictionPaths(Service &service);
void addSpeechPaths(Service &service);
void addWebsitePaths(Service &service);

// Plays the public hub of models with the folders OWNER/NAME of `folder`.
void addHub(Service &service, const QString &folder);

} // namespace tindrel::service
