/*
 * Gives each mode of an announcement an English label.
 */
#include "records/announcement.h"

namespace tindrel
{

QString titleOf(Announcement::Mode mode)
{
    switch (mode) {
    case Announcement::Mode::announcement:
        return "Announcement";
    case Announcement::Mode::article:
        return "Article";
    case Announcement::Mode::guide:
        return "Guide";
    }
    // Reached only by a value outside the enumeration.
    return {};
}

} // namespace tindrel
