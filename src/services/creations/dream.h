#pragma once

#include "services/creations/gallery.h"
#include "services/uploads.h"

#include <QImage>

namespace tindrel
{

class DiffusionEngine;

// The pictures that people make and publish.
class Dream : public Gallery
{
    Q_OBJECT

public:
    Dream(DiffusionEngine &engine, RequestClient &client, const Session &session, Uploads &uploads);

    QCoro::Task<> add(Creation creation, QString file) override;
    void setPublication(const QUuid &id, const std::optional<Publication> &publication) override;
    // One that can be enlarged is, before it goes up.
    QCoro::Task<Publication> publish(QUuid id, QString account) override;
    QCoro::Task<std::optional<Publication>> lookUp(QUuid id, QString account) override;

    // Once for each picture, which takes the place of the smaller one.
    bool canEnlarge(const QUuid &id) const;
    QCoro::Task<QImage> enlarge(QUuid id);

private:
    QCoro::Task<Publication> uploadGeneratedImage(GeneratedImage image, QString account);

    DiffusionEngine &m_engine;
    Uploads &m_uploads;
};

} // namespace tindrel
