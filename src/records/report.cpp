/*
 * Turns a report category into its English title, which may differ from the C++ name:
 * `personalPreference` gives "Not interested". Without a default in the switch, a compiler can
 * warn of a category that has no title; a value outside the enum gives a null `QString`.
 */
#include "records/report.h"

namespace tindrel
{

QString titleOf(ReportCategory category)
{
    switch (category) {
    case ReportCategory::personalPreference:
        return "Not interested";
    case ReportCategory::nsfw:
        return "Nudity or sexualized content";
    case ReportCategory::harassment:
        return "Harassment";
    case ReportCategory::violence:
        return "Violence";
    case ReportCategory::illegalSubstance:
        return "Illegal substance use";
    case ReportCategory::offensive:
        return "Offensive";
    case ReportCategory::misinformation:
        return "Misinformation";
    case ReportCategory::infringement:
        return "Copyright infringement";
    case ReportCategory::spam:
        return "Spam";
    case ReportCategory::other:
        return "Other";
    }
    return {};
}

} // namespace tindrel
