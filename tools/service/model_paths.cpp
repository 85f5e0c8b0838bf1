#include "service/paths.h"

#include "core/files.h"

namespace tindrel::service
{

// The sample model that stands in for the one published under this name.
static QString archiveFor(const QString &name)
{
    if (name.contains("realesrgan"))
        return "upscaler.zip";
    if (!name.startsWith("Strovian"))
        return "main.zip";
    return name.contains("1024x512") ? "xl-1024x512.zip" : "xl.zip";
}

static Response sendModel(const Request &request)
{
    const QString archive = QString(SAMPLE_MODELS "/") + archiveFor(request.arguments.last());
    return Response::file(request, readFile(archive), "application/zip");
}

// All hosts of models lead here.
void addModelPaths(Service &service)
{
    service.on("GET", "/*/ai/models/*", sendModel, Access::everyone);
    service.on("GET", "/*/user/*/zip/*", sendModel, Access::everyone);
}

} // namespace tindrel::service
