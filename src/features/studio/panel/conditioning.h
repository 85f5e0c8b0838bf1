#pragma once

#include "core/latest.h"
#include "core/setting.h"
#include "services/diffusion/diffusion_engine.h"

namespace tindrel
{

class Presenter;

namespace generation
{

// How a control image is drawn as lines.
inline const Setting<double> edgeThreshold{"dream_edge_threshold", 0.42, {{0, 1}}};
inline const Setting<double> edgeContrast{"dream_edge_contrast", 100, {{-100, 100}}};

} // namespace generation

// Where the engine's starting image and control image come from: a file, a sketch, an earlier creation.
//
// What the user chose steers every run until it is removed. What "Create Video" lent is gone with the next
// picture.
class Conditioning : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_SINGLETON
    TINDREL_PROVIDED(Conditioning)
    Q_PROPERTY(bool hasStartingImage READ hasStartingImage NOTIFY imagesChanged)
    Q_PROPERTY(bool hasControlImage READ hasControlImage NOTIFY imagesChanged)

public:
    Conditioning(DiffusionEngine &engine, Presenter &presenter, QObject *parent = nullptr);

    bool hasStartingImage() const { return !m_engine.startImage().isNull(); }
    bool hasControlImage() const { return !m_engine.controlImage().isNull(); }

    Q_INVOKABLE void pickImage();
    Q_INVOKABLE void pickControl();
    Q_INVOKABLE void openSketch();
    void useFileAsStartingImage(const QString &file);
    void useFileAsControl(const QString &file);
    void lend(const QImage &image); // as both
    void takeBack();

    Q_INVOKABLE void removeStartingImage();
    Q_INVOKABLE void removeControlImage();
    Q_INVOKABLE void invertControlImage();
    Q_INVOKABLE void applyThreshold(double threshold);
    Q_INVOKABLE void applyContrast(double contrast);

signals:
    void imagesChanged();
    void startingImagePicked();
    void startingImageRemoved();
    void controlPicked();

private:
    QCoro::Task<> pickStartingImage();
    QCoro::Task<> pickControlImage();
    QCoro::Task<> useFile(QString file, Latest &choice, void (Conditioning::*use)(const QImage &));
    void setStartingImage(const QImage &image);
    void setControlPhoto(const QImage &image);
    void setControl(const QImage &shown, const QImage &original, bool isPhoto = false);
    QCoro::Task<> drawLines();

    DiffusionEngine &m_engine;
    Presenter &m_presenter;
    QImage m_originalControl; // before any filter
    bool m_startingImageIsLent = false;
    bool m_controlIsLent = false;
    // What takes its time must not replace what was chosen later.
    Latest m_startingImage;
    Latest m_control;
};

} // namespace tindrel
