#include "service/paths.h"

#include <QUuid>

namespace tindrel::service
{

// Step one registers a file and hands out the address for step two, which stores the bytes for everyone to
// read.
static Response registerMedia(Service &service, const Request &request)
{
    const QJsonObject upload = request.read<QJsonValue>().toObject();
    const QString filename = decode<QString>(upload["filename"]);
    const QString mediaType = decode<QString>(upload["mediaType"]);
    const QString id = idText(QUuid::createUuid());
    QJsonObject media{{"id", id},
                      {"filename", filename},
                      {"mediaURL", service.origin() + "/media/" + id},
                      {"mediaType", mediaType}};
    if (upload.contains("totalBytes"))
        media.insert("totalBytes", upload["totalBytes"]);
    const QString signature = QUuid::createUuid().toString(QUuid::Id128);
    service.state().put("uploads", id, {{"signature", signature}, {"media", media}});
    const QString address = service.origin() + "/store/" + id + "?signature=" + signature;
    return Response::json(QJsonValue(QJsonObject{{"putUploadRequestURL", address}, {"global", media}}));
}

static Response storeMedia(Service &service, const Request &request)
{
    const QString id = request.arguments.first();
    const auto upload = service.state().find("uploads", id);
    if (!upload || upload->value("signature").toString() != request.query.queryItemValue("signature"))
        return Response::refuse(403, "The signature does not match");
    if (request.headers.contains("authorization"))
        return Response::refuse(400, "A signed address takes no other authorization");
    if (request.headers.value("x-amz-acl") != "public-read")
        return Response::refuse(403, "The access rule does not match the signature");
    service.state().putFile(id, request.body, request.headers.value("content-type"));
    return {};
}

static Response sendMedia(Service &service, const Request &request)
{
    const auto file = service.state().file(request.arguments.first());
    return file ? Response::file(request, file->first, file->second) : Response::refuse(404, "Not Found");
}

void addMediaPaths(Service &service)
{
    service.on("POST", "/v1/media", [&](const Request &request) { return registerMedia(service, request); });
    service.on(
        "PUT", "/store/*", [&](const Request &request) { return storeMedia(service, request); },
        Access::everyone);
    service.on(
        "GET", "/media/*", [&](const Request &request) { return sendMedia(service, request); },
        Access::everyone);
}

} // namespace tindrel::service
