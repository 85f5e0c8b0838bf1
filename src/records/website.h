/*
 * Models sites and pages as plain values in which each level owns the next through a list, so a
 * copied page is independent of the first. Website holds the host, the stylesheet and the menus,
 * while WebPage::Micro describes a page and WebPage::Global adds its sections and editors. The
 * enums come with titles, and isAccessible compares a page's visibility with an access level.
 */
#pragma once

// Sites and their pages: a page has sections, these have rows, these have columns, and they hold the content.

#include "core/cyclic.h"
#include "records/account.h"
#include "records/admin_hub.h"

namespace tindrel
{

// The same with an id of its own; what it holds keeps its ids.
template <typename T>
T duplicate(T element)
{
    // The argument is a copy, so the original keeps its id; a duplicated row gets a new one while
    // its columns share theirs with the original's.
    element.id = QUuid::createUuid();
    return element;
}

// A text, a picture, a button or a video.
struct WebContent {
    // A nested enum is described inside the struct, and codesAsObject is a friend so that lookup
    // by the argument's type finds it.
    enum class ModuleType { text, image, button, video };
    BOOST_DESCRIBE_NESTED_ENUM(ModuleType, text, image, button, video)
    friend constexpr bool codesAsObject(ModuleType) { return true; }

    QUuid id;
    ModuleType type = ModuleType::text;
    QString value;
    std::optional<QString> link;
    // Content, rows and sections all start disabled, so a new one has to be enabled explicitly;
    // columns have no such switch.
    bool enabled = false;
    std::optional<QString> rawHTML;
    std::optional<bool> doubleWidth;
    std::optional<QString> style;

    bool operator==(const WebContent &) const = default;
};
BOOST_DESCRIBE_STRUCT(WebContent, (), (id, type, value, link, enabled, rawHTML, doubleWidth, style))

QString titleOf(WebContent::ModuleType type);
QString symbolNameOf(WebContent::ModuleType type);

struct WebColumn {
    QUuid id;
    QList<WebContent> contents;

    bool operator==(const WebColumn &) const = default;
};
BOOST_DESCRIBE_STRUCT(WebColumn, (), (id, contents))

struct WebRow {
    QUuid id;
    QList<WebColumn> columns;
    bool enabled = false;

    bool operator==(const WebRow &) const = default;
};
BOOST_DESCRIBE_STRUCT(WebRow, (), (id, columns, enabled))

struct WebSection {
    enum class SectionType { standard, fullWidth, fullWidthAndHeight };
    BOOST_DESCRIBE_NESTED_ENUM(SectionType, standard, fullWidth, fullWidthAndHeight)
    friend constexpr bool codesAsObject(SectionType) { return true; }

    QUuid id;
    QList<WebRow> rows;
    bool enabled = false;
    // Empty means that no type was given, which is not the same value as standard; next and
    // previous need an actual type.
    std::optional<SectionType> type;

    bool operator==(const WebSection &) const = default;
};
BOOST_DESCRIBE_STRUCT(WebSection, (), (id, rows, enabled, type))

QString titleOf(WebSection::SectionType type);
inline WebSection::SectionType next(WebSection::SectionType type)
{
    // The order in which the enum is declared is the order of the steps: standard is followed by
    // fullWidth, and the last leads back to standard.
    return cyclicCase(type, 1);
}
inline WebSection::SectionType previous(WebSection::SectionType type)
{
    return cyclicCase(type, -1);
}

struct WebMenu {
    struct Element {
        QUuid id;
        QString title;
        QString link;

        bool operator==(const Element &) const = default;
    };

    QList<Element> elements;
    std::optional<QString> lightLogoImageURL;
    std::optional<QString> darkLogoImageURL;

    bool operator==(const WebMenu &) const = default;
};
// The nested struct needs its own description; describing WebMenu does not cover it.
BOOST_DESCRIBE_STRUCT(WebMenu::Element, (), (id, title, link))
BOOST_DESCRIBE_STRUCT(WebMenu, (), (elements, lightLogoImageURL, darkLogoImageURL))

struct Website {
    QUuid id;
    QString host;
    QString title;
    std::optional<QString> slogan;
    std::optional<QString> faviconURL;
    std::optional<WebMenu> headerMenu;
    std::optional<WebMenu> footerMenu;
    std::optional<QString> stylesheetURL;

    bool operator==(const Website &) const = default;
};
BOOST_DESCRIBE_STRUCT(Website, (),
                      (id, host, title, slogan, faviconURL, headerMenu, footerMenu, stylesheetURL))

// What kind of content a page belongs to.
enum class WebTaxonomy { article, devlog, documentation, internal, onboarding };
BOOST_DESCRIBE_ENUM(WebTaxonomy, article, devlog, documentation, internal, onboarding)
QString titleOf(WebTaxonomy taxonomy);

namespace WebPage
{

enum class Visibility { published, draft, userAuthenticated, internal, confidential, restricted };
BOOST_DESCRIBE_ENUM(Visibility, published, draft, userAuthenticated, internal, confidential, restricted)
QString titleOf(Visibility visibility);
bool isAccessible(Visibility visibility, AccessLevel level);

struct Micro {
    std::optional<QUuid> id;
    QString title;
    QString slug;
    std::optional<QDateTime> createdDate;
    std::optional<QDateTime> updatedDate;
    // A new page is a draft until something else is chosen.
    Visibility visibility = Visibility::draft;
    std::optional<WebTaxonomy> taxonomy;
    std::optional<bool> isTaxonomyBase;
    std::optional<QString> featuredImageURL;

    bool operator==(const Micro &) const = default;
};
BOOST_DESCRIBE_STRUCT(Micro, (),
                      (id, title, slug, createdDate, updatedDate, visibility, taxonomy, isTaxonomyBase,
                       featuredImageURL))

struct Global {
    Micro micro;
    QList<WebSection> sections;
    std::optional<OrbiskUserRepresentable::Micro> createdBy;
    std::optional<OrbiskUserRepresentable::Micro> updatedBy;

    bool operator==(const Global &) const = default;
};
BOOST_DESCRIBE_STRUCT(Global, (), (micro, sections, createdBy, updatedBy))

} // namespace WebPage

} // namespace tindrel
