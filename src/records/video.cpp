/*
 * Gives each kind of reaction its emoji, and a null text for a value that is none of the
 * enumerators.
 */
#include "records/video.h"

namespace tindrel
{

QString emojiOf(AppreciationType type)
{
    switch (type) {
    case AppreciationType::funny:
        return "😂";
    case AppreciationType::celebrate:
        return "🥳";
    case AppreciationType::insane:
        return "🤯";
    case AppreciationType::love:
        return "😍";
    }
    return {};
}

} // namespace tindrel
