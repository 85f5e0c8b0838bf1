/*
 * Ties the HEIC handler to Qt's plugin interface for image formats, with heic.json as its
 * metadata.
 */
#pragma once

#include <QImageIOPlugin>

class HeicPlugin : public QImageIOPlugin
{
    Q_OBJECT
    Q_PLUGIN_METADATA(IID QImageIOHandlerFactoryInterface_iid FILE "heic.json")

public:
    Capabilities capabilities(QIODevice *device, const QByteArray &format) const override;
    QImageIOHandler *create(QIODevice *device, const QByteArray &format) const override;
};
