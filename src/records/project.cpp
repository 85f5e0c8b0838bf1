/*
 * Maps priorities and statuses to English titles, one fixed text for each enumerator. The switches
 * have no default, so a compiler that warns about unhandled enumerators points here when one is
 * added; a value outside the enum falls through to a null `QString`.
 */
#include "records/project.h"

namespace tindrel
{

QString titleOf(PMPriority priority)
{
    switch (priority) {
    case PMPriority::low:
        return "Low";
    case PMPriority::medium:
        return "Medium";
    case PMPriority::high:
        return "High";
    case PMPriority::urgent:
        return "Urgent";
    case PMPriority::none:
        return "None";
    }
    return {};
}

QString titleOf(PMStatus status)
{
    switch (status) {
    case PMStatus::backlog:
        return "Backlog";
    case PMStatus::todo:
        return "Todo";
    case PMStatus::stalled:
        return "Stalled";
    case PMStatus::inProgress:
        return "In Progress";
    case PMStatus::inReview:
        return "In Review";
    case PMStatus::done:
        return "Done";
    case PMStatus::canceled:
        return "Canceled";
    case PMStatus::triage:
        return "Triage";
    }
    return {};
}

} // namespace tindrel
