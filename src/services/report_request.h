#pragma once

#include "records/report.h"
#include "services/presenter.h"

#include <functional>

namespace tindrel
{

// What the report form is about: openReport(presenter, {photo.reportable()})
struct ReportRequest {
    Reportable item;
    std::function<void(bool isTaken)> completion = {}; // learns the service's answer, if one comes
};

inline void openReport(Presenter &presenter, const ReportRequest &request)
{
    presenter.openSheet("report", QVariant::fromValue(request));
}

} // namespace tindrel
