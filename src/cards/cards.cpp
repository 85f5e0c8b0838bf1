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
    , creations(network.client, network.session, uploads, engine, presenter)
    , sharing(downloads, presenter)
{
    connect(&creations, &Creations::published, &feeds, [&feeds] {
        for (PagedModel *feed : {static_cast<PagedModel *>(&feeds.generatedImagePaginator),
                                 static_cast<PagedModel *>(&feeds.generatedVideoPaginator)}) {
            if (feed->loading()->ready())
                feed->refresh();
        }
    });
}

} // namespace tindrel
