#include "cards/cards.h"

#include "services/feeds.h"
#include "services/network.h"

namespace tindrel
{

Cards::Cards(Network &network, Uploads &uploads, Downloads &downloads, Feeds &feeds, DiffusionEngine &engine,
             Presenter &presenter, Router &router, StudioActions *studio)
    : network(network)
    , engine(engine)
    , presenter(presenter)
    , router(router)
    , studio(studio)
    , creations(network.client, network.session, uploads, downloads, engine, presenter)
    , sharing(downloads, presenter)
{
    connect(&creations, &Creations::publicationsChanged, &feeds, [&feeds, &session = network.session] {
        feeds.renew();
        launch(session.refreshUser(), "count of what is published");
    });
}

} // namespace tindrel
