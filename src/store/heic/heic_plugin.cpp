/*
 * Offers HeicHandler to Qt for the formats heic and heif, and for reading alone when no format is
 * named but the device's first bytes are those of a HEIC file.
 */
#include "store/heic/heic_plugin.h"

#include "store/heic/heic_handler.h"

QImageIOPlugin::Capabilities HeicPlugin::capabilities(QIODevice *device, const QByteArray &format) const
{
    if (format == "heic" || format == "heif")
        return CanRead | CanWrite;
    return format.isEmpty() && device && tindrel::HeicHandler::isHeic(*device) ? CanRead : Capabilities();
}

QImageIOHandler *HeicPlugin::create(QIODevice *device, const QByteArray &format) const
{
    auto *handler = new tindrel::HeicHandler;
    handler->setDevice(device);
    handler->setFormat(format);
    return handler;
}
