#include "service/paths.h"

#include "core/files.h"
#include "records/inference_ensemble.h"

#include <QFileInfo>

#include <QRegularExpression>

namespace tindrel::service
{

// The sample model that stands in for the one published under this name.
static QString archiveFor(const QString &name)
{
    if (name.contains("realesrgan"))
        return "upscaler.zip";
    if (!name.startsWith("Strovian"))
        return "main.zip";
    // Only the "MAX" builds make pictures of the size in their name.
    static const QRegularExpression size("(\\d+x\\d+)-MAX");
    const auto match = size.match(name);
    return match.hasMatch() ? "xl-" + match.captured(1) + ".zip" : "xl.zip";
}

static Response sendModel(const Request &request)
{
    const QString archive = QString(SAMPLE_MODELS "/") + archiveFor(request.arguments.last());
    return Response::file(request, readFile(archive), "application/zip");
}

static Response sendEnsembles(const Request &request)
{
    const QString archive = "/content/ai/models/Strovian-3-0-Neural.zip";
    const InferenceModel model{.remoteURL = "http://" + request.headers.value("host") + archive,
                               .title = "Strovian 3.0",
                               .description = "Pictures and videos",
                               .architecture = InferenceModel::Architecture::stableDiffusionXL,
                               .bytes = QFileInfo(SAMPLE_MODELS "/xl.zip").size()};
    return Response::json(QList<InferenceEnsemble>{{.title = "Strovian", .models = {model}}});
}

// All hosts of models lead here.
void addModelPaths(Service &service)
{
    service.on("GET", "/*/ai/models/*", sendModel, Access::everyone);
    service.on("GET", "/v1/modelhub/ensembles", sendEnsembles, Access::everyone);
    service.on("GET", "/*/user/*/zip/*", sendModel, Access::everyone);
}

} // namespace tindrel::service
