#pragma once

#include "service/accounts.h"
#include "service/service.h"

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

} // namespace tindrel::service
