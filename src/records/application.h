#pragma once

#include "records/app_name.h"

namespace tindrel
{

// One of the maker's applications in the registry.
struct App {
    QString baseURL;
    QString title;
    QString slogan;
    QString logoImageURL;
    QString iconImageURL;
    AppName name;
    std::optional<QString> prometheusInstance;
    std::optional<QString> prometheusURL;
    std::optional<QUuid> id;
    std::optional<QString> githubOrgName;
    std::optional<QString> githubServerRepoName;

    bool operator==(const App &) const = default;
};
BOOST_DESCRIBE_STRUCT(App, (),
                      (baseURL, title, slogan, logoImageURL, iconImageURL, name, prometheusInstance,
                       prometheusURL, id, githubOrgName, githubServerRepoName))

struct AllApps {
    static constexpr auto caseName = "all";
    bool operator==(const AllApps &) const = default;
};
BOOST_DESCRIBE_STRUCT(AllApps, (), ())

struct OneApp {
    static constexpr auto caseName = "app";
    App _0;
    bool operator==(const OneApp &) const = default;
};
BOOST_DESCRIBE_STRUCT(OneApp, (), (_0))

using AppType = std::variant<AllApps, OneApp>;

// "all", or the id of the one; empty when it has none.
QString identifier(const AppType &type);

} // namespace tindrel
