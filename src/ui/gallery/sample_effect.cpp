#include "ui/gallery/sample_effect.h"

#include "core/background.h"
#include "store/images/droste.h"
#include "store/images/lines.h"
#include "store/images/normal_map.h"
#include "store/images/shape.h"
#include "store/images/tone.h"

#include <functional>

namespace tindrel
{

namespace
{

using namespace images;

const QList<std::pair<QString, std::function<QImage(const QImage &)>>> &effects()
{
    static const QList<std::pair<QString, std::function<QImage(const QImage &)>>> all{
        {"Zoom", [](const QImage &image) { return zoomedIn(image, 2); }},
        {"Straighten", [](const QImage &image) { return straightened(image, 10); }},
        {"Rotate", [](const QImage &image) { return rotated(image, 10); }},
        {"Offset", [](const QImage &image) { return wrappedOffset(image, image.width() / 3, 0); }},
        {"Bump", [](const QImage &image) { return bumpDistorted(image, 0.8); }},
        {"Perspective", [](const QImage &image) { return perspectiveRotated(image, 0.5, 0.5, 0); }},
        {"Bubbles", [](const QImage &image) { return bubbleDistorted(image, 100); }},
        {"Droste",
         [](const QImage &image) {
             const QPointF middle(image.width() * 0.5, image.height() * 0.5);
             return Droste{.insetPoint0 = middle * 0.5, .insetPoint1 = middle * 1.5}.apply(image);
         }},
        {"Droste, no spiral",
         [](const QImage &image) {
             const QPointF middle(image.width() * 0.6, image.height() * 0.6);
             return Droste{.insetPoint0 = middle * 0.5, .insetPoint1 = middle * 1.5, .strands = 0}.apply(
                 image);
         }},
        {"Line art", [](const QImage &image) { return lineArt(image, 100, 0.42F); }},
        {"Edges", [](const QImage &image) { return edges(image, 4); }},
        {"Dilated edges", edgeMapDilated},
        {"Normal map", normalMap},
        {"Inverted", inverted},
        {"Desaturated", desaturatedBrightened},
        {"Quartiles", quartileClipped},
    };
    return all;
}

} // namespace

QStringList SampleEffect::names()
{
    QStringList names;
    for (const auto &[name, effect] : effects())
        names.append(name);
    return names;
}

void SampleEffect::componentComplete()
{
    if (!m_source.isEmpty())
        launch(apply(), "sample effect");
}

QCoro::Task<> SampleEffect::apply()
{
    auto applying = inBackground([file = m_source, wanted = m_name] {
        const QImage source = resizedToLongestSide(QImage(file), 360);
        for (const auto &[name, effect] : effects()) {
            if (name == wanted)
                return effect(source);
        }
        return source;
    });
    m_image = co_await alive(this, std::move(applying));
    emit applied();
}

} // namespace tindrel
