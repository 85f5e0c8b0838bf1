#include "features/account/onboarding.h"

#include "services/router.h"

namespace tindrel
{

Onboarding::Onboarding(Router &router, QObject *parent) : QObject(parent), m_router(router)
{
    connect(&router, &Router::routeChanged, this, &Onboarding::changed);
}

Onboarding *Onboarding::create(QQmlEngine *engine, QJSEngine *)
{
    return new Onboarding(*provided<Router>(engine));
}

bool Onboarding::shown() const
{
    return m_router.routeAs<routes::Onboarding>();
}

OnboardingPage Onboarding::page() const
{
    const auto *route = m_router.routeAs<routes::Onboarding>();
    return route ? route->page : OnboardingPage();
}

void Onboarding::openNext()
{
    const auto next = page().nextRoute;
    if (next)
        m_router.open(next->route);
}

} // namespace tindrel
