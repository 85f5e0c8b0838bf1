#pragma once

#include "services/qml_instance.h"
#include "services/router.h"

namespace tindrel
{

// What a view of the sphere will start from.
struct Spatial {
    float sphereRadius = 157;
    std::optional<GeneratedVideo::Global> activeSphereVideo;
    bool showSeats = true;
};

// The sphere preview: a route brings the picture or the video.
class SphereScene : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_SINGLETON
    Q_PROPERTY(bool showsImage READ showsImage NOTIFY changed)

public:
    explicit SphereScene(const Router &router) : m_router(router)
    {
        connect(&router, &Router::routeChanged, this, &SphereScene::changed);
    }
    static SphereScene *create(QQmlEngine *engine, QJSEngine *)
    {
        return new SphereScene(*provided<Router>(engine));
    }

    bool showsImage() const
    {
        const auto *page = m_router.routeAs<routes::SpherePreview>();
        return page && page->image;
    }

    Spatial spatial;

signals:
    void changed();

private:
    const Router &m_router;
};

} // namespace tindrel
