#include "app/commands.h"

#include "app/application.h"
#include "core/web_address.h"
#include "records/search_result.h"

namespace tindrel
{

static void toggleProjectorMode(Presenter &presenter)
{
    blackMode.set(!blackMode.value());
    const QString state = blackMode.value() ? "enabled" : "disabled";
    presenter.showNotification({NotificationItem::notification, {}, "Projector mode " + state});
}

QList<PaletteEntry> commands(Application &app)
{
    struct Command {
        QString place; // that must exist for it
        PaletteEntry entry;
    };
    const auto openStudio = [&app](const char *page) {
        return [&app, page] { app.presenter.openStudio(page); };
    };
    const auto openPage = [&app](const char *path) {
        return [&app, path] { app.router.open(QString(path)); };
    };
    const Command all[] = {
        {"chat/assistant",
         {.id = "assistant",
          .title = "Assistant",
          .image = "text.bubble",
          .action = openPage("chat/assistant")}},
        {"studio/aiSettings",
         {.id = "aiSettings", .title = "AI Settings", .image = "cpu", .action = openStudio("aiSettings")}},
        {"studio/settings",
         {.id = "settings", .title = "Settings", .image = "gear", .action = openStudio("settings")}},
        {"editProfile",
         {.id = "editProfile",
          .title = "Edit Profile",
          .image = "pencil.circle",
          .action = openPage("editProfile")}},
        {"auth",
         {.id = "logOut",
          .title = "Log Out",
          .image = "rectangle.righthalf.inset.fill.arrow.right",
          .action = [&app] { app.network.session.signOut(); }}},
        {"generate",
         {.id = "simpleVideo",
          .title = "Simple Video",
          .image = "circles",
          .action = openPage("generate/video/simple")}},
        {"generate",
         {.id = "simpleSphereVideo",
          .title = "Simple Sphere Video",
          .image = "rotate.3d",
          .action = openPage("generate/sphereVideo/simple")}},
        {"browser", {.id = "browser", .title = "Browser", .image = "globe", .action = openPage("browser")}},
        {"explore/explore",
         {.id = "projector",
          .title = "Projector Mode",
          .description = "Turn the interface entirely black",
          .image = "videoprojector",
          .action = [&app] { toggleProjectorMode(app.presenter); }}},
    };
    QList<PaletteEntry> offered;
    for (const Command &command : all)
        if (app.pages.has(command.place))
            offered.append(command.entry);
    return offered;
}

QCoro::Task<QList<PaletteEntry>> searchResults(Application &app, QString text)
{
    const QList<SearchResult> results = co_await app.search.search(text);
    QList<PaletteEntry> entries;
    for (const SearchResult &result : results) {
        const bool isPerson = std::holds_alternative<UserFound>(result.payload);
        if (isPerson && !app.pages.has("user"))
            continue;
        PaletteEntry entry;
        entry.id = result.id().value_or(result.title());
        entry.title = result.title();
        entry.description = result.subtitle().value_or(QString());
        entry.image = isPerson ? "person.crop.circle" : "globe";
        entry.imageUrl = webAddressOrEmpty(result.imageURLString());
        entry.action = [&app, result] { app.search.openSearchResult(result); };
        entries.append(entry);
    }
    co_return entries;
}

} // namespace tindrel
