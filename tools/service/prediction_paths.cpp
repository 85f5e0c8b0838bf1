#include "service/paths.h"

#include "records/prediction.h"
#include "service/describe_picture.h"

#include <QUuid>

// Runs of models on the outside prediction service. Here, pictures that were uploaded are described.
namespace tindrel::service
{
namespace
{

using Run = Replicate::ClipInterrogator;
constexpr auto collection = "predictions";

void keep(State &state, const QString &account, const Run &run)
{
    state.put(collection, run.id, {{"account", account}, {"run", encode(run)}});
}

Response begin(Service &service, const Request &request)
{
    const auto wanted = request.read<Run::Create>();
    if (wanted.version != Replicate::Version::clipInterrogator)
        return Response::refuse(422, "This version belongs to another model");
    const QString id = idText(QUuid::createUuid());
    const QString address = service.origin() + "/v1/dream/predictions/clipinterrogator/" + id;
    Run run;
    run.id = id;
    run.version = nameOf(wanted.version);
    run.urls = {address, address + "/cancel"};
    run.createdAt = QDateTime::currentDateTimeUtc().toString(Qt::ISODateWithMs);
    run.input = wanted.input;
    keep(service.state(), request.account, run);
    return Response::json(run);
}

void finish(const Service &service, Run &run)
{
    const auto file = service.state().file(QUrl(run.input.image).fileName());
    const QImage picture = QImage::fromData(file ? file->first : QByteArray());
    run.completedAt = QDateTime::currentDateTimeUtc().toString(Qt::ISODateWithMs);
    if (picture.isNull()) {
        run.status = Replicate::Status::failed;
        run.error = "The picture could not be read.";
    } else {
        run.status = Replicate::Status::succeeded;
        run.output = describePicture(picture);
    }
}

// A run is one step further each time somebody asks for it.
Response advance(Service &service, const Request &request)
{
    const auto entry = service.state().find(collection, request.arguments.first());
    if (!entry || entry->value("account") != request.account)
        return Response::refuse(404, "No such prediction");
    auto run = decode<Run>(entry->value("run"));
    if (run.status == Replicate::Status::starting)
        run.status = Replicate::Status::processing;
    else if (run.status == Replicate::Status::processing)
        finish(service, run);
    keep(service.state(), request.account, run);
    return Response::json(run);
}

} // namespace

void addPredictionPaths(Service &service)
{
    const QString path = "/v1/dream/predictions/clipinterrogator";
    service.on("POST", path, [&service](const Request &request) { return begin(service, request); });
    service.on("GET", path + "/*", [&service](const Request &request) { return advance(service, request); });
}

} // namespace tindrel::service
