#pragma once

#include "core/files.h"
#include "service/accounts.h"
#include "service/service.h"

#include <QMimeDatabase>
#include <QTemporaryDir>

namespace tindrel::service
{

// A service for one test: it knows only the samples, listens already, and is where all of the product's hosts
// lead. What a test declares in `first` goes before the usual paths.
struct FreshService {
    QTemporaryDir folder;
    Service service{folder.path()};

    explicit FreshService(const std::function<void(Service &)> &first = {})
    {
        if (first)
            first(service);
        addAllPaths(service);
        service.listen();
        qputenv("TINDREL_SERVICE", service.origin().toUtf8());
    }

    Service *operator->() { return &service; }
    QUrl address() const { return QUrl(service.origin()); }
    QString sampleAccount() { return service.state().idWhere("accounts", "email", sampleEmail); }
    QString sampleToken() { return issueToken(service.state(), sampleAccount()); }
};

// A site for one test, which everybody may read.
struct FreshSite {
    QTemporaryDir folder;
    Service service{folder.path()};

    FreshSite() { service.listen(); }

    void on(const QString &path, Service::Handler handler)
    {
        service.on("GET", path, std::move(handler), Access::everyone);
    }
    void add(const QString &path, const QByteArray &page)
    {
        on(path, [page](const Request &) { return Response{200, page, "text/html"}; });
    }
    QUrl address(const QString &path = {}) const { return QUrl(service.origin() + "/" + path); }
};

inline Response contentOf(const QString &path)
{
    return {200, readFile(path), QMimeDatabase().mimeTypeForFile(path).name().toLatin1()};
}

} // namespace tindrel::service
