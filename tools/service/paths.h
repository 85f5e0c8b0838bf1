#pragma once

#include "service/service.h"

namespace tindrel::service
{

// One file and one function a topic; addAllPaths() calls them all.
void addAccountPaths(Service &service);
void addContentPaths(Service &service);
void addMediaPaths(Service &service);
void addModelPaths(Service &service);
void addModerationPaths(Service &service);
void addSpeechPaths(Service &service);
void addWebsitePaths(Service &service);

} // namespace tindrel::service
