#include "app/commands.h"

#include "app/application.h"
#include "core/id.h"
#include "core/setting.h"
#include "core/web_address.h"
#include "records/search_result.h"

namespace tindrel
{

static const Setting<bool> blackMode{"black_mode", false};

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

QCoro::Task<QList<PaletteEntry>> findPeople(Application &app, QString text)
{
    QList<PaletteEntry> people;
    if (!app.pages.has("user"))
        co_return people;
    const auto results =
        co_await app.network.client.request<QList<SearchResult>>(Request::get("/search/{text}", {text}));
    for (const SearchResult &result : results) {
        const auto *user = std::get_if<UserFound>(&result.payload);
        if (!user || !user->_0.id)
            continue;
        const QUuid id = *user->_0.id;
        people.append({.id = idText(id),
                       .title = result.title(),
                       .description = result.subtitle().value_or(QString()),
                       .imageUrl = webAddress(result.imageURLString().value_or(QString())).value_or(QUrl()),
                       .action = [&app, id] { app.router.open(routes::User{id}); }});
    }
    co_return people;
}

} // namespace tindrel
