/*
 * Declares the gallery for videos, which fills in what Gallery leaves open: adding, publishing,
 * looking up and recording a publication.
 */
#pragma once

#include "services/creations/gallery.h"
#include "services/diffusion/libraries.h"
#include "services/uploads.h"

namespace tindrel
{

// The videos that people make and publish.
class Escape : public Gallery
{
    Q_OBJECT

public:
    Escape(VideoLibrary &library, RequestClient &client, const Session &session, Uploads &uploads);

    QCoro::Task<> add(Creation creation, QString film) override;
    void setPublication(const QUuid &id, const std::optional<Publication> &publication) override;
    // With its previews.
    QCoro::Task<Publication> publish(QUuid id, QString account) override;
    QCoro::Task<std::optional<Publication>> lookUp(QUuid id, QString account) override;

private:
    // The same object that Gallery holds as a LibraryModel, here with the type that gives whole
    // video records.
    VideoLibrary &m_library;
    Uploads &m_uploads;
};

} // namespace tindrel
