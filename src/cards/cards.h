#pragma once

#include "cards/sharing.h"
#include "services/creations/creations.h"

namespace tindrel
{

class Feeds;
class Network;
class Router;
class StudioActions;

// What the cards of creations act through, made once by the application and provided to QML.
class Cards : public QObject
{
    Q_OBJECT

public:
    // Without a studio, cards offer only what needs none.
    Cards(Network &network, Uploads &uploads, Downloads &downloads, Feeds &feeds, DiffusionEngine &engine,
          Presenter &presenter, Router &router, StudioActions *studio = nullptr);

    Network &network;
    DiffusionEngine &engine;
    Presenter &presenter;
    Router &router;
    StudioActions *const studio;

    Creations creations;
    Sharing sharing;
};

} // namespace tindrel
