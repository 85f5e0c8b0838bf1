#pragma once

#include "services/onboarding_page.h"
#include "services/qml_instance.h"

namespace tindrel
{

class Router;

// The page of an introduction that the route carries.
class Onboarding : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_SINGLETON
    Q_PROPERTY(bool shown READ shown NOTIFY changed)
    Q_PROPERTY(tindrel::OnboardingPage page READ page NOTIFY changed)

public:
    explicit Onboarding(Router &router, QObject *parent = nullptr);
    static Onboarding *create(QQmlEngine *engine, QJSEngine *);

    Q_INVOKABLE void openNext();

    bool shown() const;
    OnboardingPage page() const;

signals:
    void changed();

private:
    Router &m_router;
};

} // namespace tindrel
