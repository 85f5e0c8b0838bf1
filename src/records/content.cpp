/*
 * Supplies English texts for content kinds and report reasons. The switches have no default
 * branch, so a compiler can warn when an enumerator is added without a text.
 */
#include "records/content.h"

namespace tindrel
{

QString titleOf(ContentType type)
{
    switch (type) {
    case ContentType::video:
        return "Video";
    case ContentType::photo:
        return "Photo";
    case ContentType::comment:
        return "Comment";
    case ContentType::appreciation:
        return "Appreciation";
    case ContentType::photoCollection:
        return "Photo Collection";
    case ContentType::series:
        return "Series";
    }
    // A value outside the enumeration ends here and gives a null QString, which also counts as
    // empty.
    return {};
}

QString titleOf(ReportReason reason)
{
    switch (reason) {
    case ReportReason::personalPreference:
        return "Personal";
    case ReportReason::inappropriate:
        return "Inappropriate";
    case ReportReason::spam:
        return "Spam";
    case ReportReason::other:
        return "Other";
    }
    return {};
}

// The reason as a sentence of the person who reports, to go with the short title from titleOf:
// spam gives "Spam" there and "It's spam" here.
QString subtitleOf(ReportReason reason)
{
    switch (reason) {
    case ReportReason::personalPreference:
        return "I don't like it";
    case ReportReason::inappropriate:
        return "It's inappropriate";
    case ReportReason::spam:
        return "It's spam";
    case ReportReason::other:
        return "Other reason";
    }
    return {};
}

} // namespace tindrel
