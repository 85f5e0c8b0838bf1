#include "app/commands.h"

#include "app/application.h"
#include "core/web_address.h"
#include "records/search_result.h"

#include <QRegularExpression>

namespace tindrel
{

static void toggleProjectorMode(Presenter &presenter)
{
    blackMode.set(!blackMode.value());
    const QString state = blackMode.value() ? "enabled" : "disabled";
    presenter.showNotification({NotificationItem::notification, {}, "Projector mode " + state});
}

// The page of a listed company, for a text that may be its symbol. Nobody is asked whether it is one. In
// capitals it is meant, and goes before the web.
static std::optional<PaletteEntry> market(Application &app, const QString &text)
{
    static const QRegularExpression symbol("^[A-Za-z]{1,5}(\\.[A-Za-z])?$");
    const QString word = text.trimmed();
    if (!symbol.match(word).hasMatch())
        return std::nullopt;
    const QString ticker = word.toUpper();
    return PaletteEntry{.id = "market " + ticker,
                        .title = ticker,
                        .description = "Market",
                        .image = "chart.line.uptrend.xyaxis",
                        .action = [&app, ticker] { app.router.open(routes::Asset{ticker}); },
                        .priority = word == ticker ? PaletteEntry::lower : PaletteEntry::lowest};
}

QList<PaletteEntry> commands(Application &app, const QString &query)
{
    const auto openStudio = [&app](const char *page) {
        return [&app, page] { app.presenter.studio.open(page); };
    };
    const auto openPage = [&app](const char *path) {
        return [&app, path] { app.router.open(QString(path)); };
    };
    QList<PaletteEntry> offered{
        {.id = "assistant",
         .title = "Assistant",
         .image = "text.bubble",
         .action = openPage("chat/assistant")},
        {.id = "aiSettings", .title = "AI Settings", .image = "cpu", .action = openStudio("aiSettings")},
        {.id = "settings", .title = "Settings", .image = "gear", .action = openStudio("settings")},
        {.id = "editProfile",
         .title = "Edit Profile",
         .image = "pencil.circle",
         .action = openPage("editProfile")},
        {.id = "logOut",
         .title = "Log Out",
         .image = "rectangle.righthalf.inset.fill.arrow.right",
         .action = [&app] { app.network.session.signOut(); }},
        {.id = "simpleVideo",
         .title = "Simple Video",
         .image = "circles",
         .action = openPage("generate/video/simple")},
        {.id = "simpleSphereVideo",
         .title = "Simple Sphere Video",
         .image = "rotate.3d",
         .action = openPage("generate/sphereVideo/simple")},
        {.id = "browser", .title = "Browser", .image = "globe", .action = openPage("browser")},
        {.id = "adventure",
         .title = "Adventure Map",
         .image = "mappin.and.ellipse",
         .action = openPage("adventure/park")},
        {.id = "projector",
         .title = "Projector Mode",
         .description = "Turn the interface entirely black",
         .image = "videoprojector",
         .action = [&app] { toggleProjectorMode(app.presenter); }},
    };
    // At once, so that Return doesn't miss it.
    if (const auto entry = market(app, query); entry && entry->priority == PaletteEntry::lower)
        offered.append(*entry);
    return offered;
}

QCoro::Task<QList<PaletteEntry>> searchResults(Application &app, QString text)
{
    const QList<SearchResult> results = co_await app.search.search(text);
    QList<PaletteEntry> entries;
    for (const SearchResult &result : results) {
        const bool isSearch = std::holds_alternative<WebCompletion>(result.payload);
        const bool isAddress = std::holds_alternative<WebURL>(result.payload);
        const bool isPerson = std::holds_alternative<UserFound>(result.payload);
        PaletteEntry entry;
        entry.id = result.id().value_or(result.title());
        entry.title = isAddress ? entry.id : result.title(); // which is only its path
        entry.description = result.subtitle().value_or(QString());
        entry.image = isPerson ? "person.crop.circle" : "globe";
        entry.imageUrl = webAddressOrEmpty(result.imageURLString());
        entry.action = [&app, result] { app.search.openSearchResult(result); };
        entry.priority = isSearch ? PaletteEntry::lowest : PaletteEntry::low;
        entries.append(entry);
    }
    // Behind the search for it: a short word is rarely a symbol.
    if (const auto entry = market(app, text); entry && entry->priority == PaletteEntry::lowest)
        entries.append(*entry);
    co_return entries;
}

} // namespace tindrel
