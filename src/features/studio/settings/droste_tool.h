#pragma once

#include "core/latest.h"
#include "core/task.h"
#include "services/qml_instance.h"

#include <QImage>

namespace tindrel
{

class DiffusionEngine;
class Presenter;

// Shows what the fractal effect of the keyframe settings does to the engine's starting image, which itself
// stays as it is.
class DrosteTool : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_SINGLETON
    TINDREL_PROVIDED(DrosteTool)
    Q_PROPERTY(QImage processedImage READ processedImage NOTIFY processedImageChanged)

public:
    DrosteTool(DiffusionEngine &engine, Presenter &presenter, QObject *parent = nullptr);

    Q_INVOKABLE void open();  // the page for it
    Q_INVOKABLE void begin(); // what the page shows and edits is there then
    Q_INVOKABLE void applyEffect();

    const QImage &processedImage() const { return m_processedImage; }

signals:
    void processedImageChanged();

private:
    void show(const QImage &image);
    QCoro::Task<> process();

    DiffusionEngine &m_engine;
    Presenter &m_presenter;
    QImage m_processedImage;
    Latest m_latest;
};

} // namespace tindrel
