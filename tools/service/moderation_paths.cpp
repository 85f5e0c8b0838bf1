#include "service/paths.h"

#include "core/id.h"
#include "records/report.h"

namespace tindrel::service
{

void addModerationPaths(Service &service)
{
    State &state = service.state();
    service.on("POST", "/v1/moderate/report", [&state](const Request &request) {
        const auto report = request.read<Report::Put>();
        state.put("reports", idText(QUuid::createUuid()), encode(report).toObject());
        return Response::json(true);
    });
}

} // namespace tindrel::service
