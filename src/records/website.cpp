/*
 * Supplies the display titles for the website enums, the symbol names for modules, and the check
 * of a page's visibility against an access level. Title and symbol of a module come from one
 * private switch, so a new module type is named in a single place. The title switches have no
 * default, which lets a compiler warn when an enumerator lacks a case; a value outside the enum
 * gives a null text.
 */
#include "records/website.h"

namespace tindrel
{

namespace
{

struct ModuleName {
    QString title;
    QString symbol;
};

ModuleName nameOf(WebContent::ModuleType type)
{
    switch (type) {
    case WebContent::ModuleType::text:
        return {.title = "Text", .symbol = "character.textbox"};
    case WebContent::ModuleType::image:
        return {.title = "Image", .symbol = "photo"};
    case WebContent::ModuleType::button:
        return {.title = "Button", .symbol = "button.programmable.square"};
    case WebContent::ModuleType::video:
        return {.title = "Video", .symbol = "film"};
    }
    return {};
}

} // namespace

QString titleOf(WebContent::ModuleType type)
{
    return nameOf(type).title;
}

QString symbolNameOf(WebContent::ModuleType type)
{
    return nameOf(type).symbol;
}

QString titleOf(WebSection::SectionType type)
{
    switch (type) {
    case WebSection::SectionType::standard:
        return "Standard";
    case WebSection::SectionType::fullWidth:
        return "Full Width";
    case WebSection::SectionType::fullWidthAndHeight:
        return "Full Width + Height";
    }
    return {};
}

QString titleOf(WebTaxonomy taxonomy)
{
    switch (taxonomy) {
    case WebTaxonomy::article:
        return "Article";
    case WebTaxonomy::devlog:
        return "Developer Log";
    case WebTaxonomy::documentation:
        return "Documentation";
    case WebTaxonomy::internal:
        return "Internal";
    case WebTaxonomy::onboarding:
        return "Onboarding";
    }
    return {};
}

QString WebPage::titleOf(Visibility visibility)
{
    switch (visibility) {
    case Visibility::published:
        return "Published";
    case Visibility::draft:
        return "Draft";
    case Visibility::userAuthenticated:
        return "User Authenticated";
    case Visibility::internal:
        return "Internal";
    case Visibility::confidential:
        return "Confidential";
    case Visibility::restricted:
        return "Restricted";
    }
    return {};
}

// For AccessLevel::internal both restricted and confidential pages are refused; any other level
// opens confidential ones, but restricted ones need AccessLevel::restricted itself.
bool WebPage::isAccessible(Visibility visibility, AccessLevel level)
{
    switch (visibility) {
    case Visibility::restricted:
        return level == AccessLevel::restricted;
    case Visibility::confidential:
        return level != AccessLevel::internal;
    // The level does not matter for the rest: draft and userAuthenticated give true as well, and
    // so would a visibility added without a case.
    default:
        return true;
    }
}

} // namespace tindrel
