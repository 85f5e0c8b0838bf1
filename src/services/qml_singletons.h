#pragma once

// Long-lived objects that can be made without arguments, as QML knows them. See qml_instance.h.

#include "services/job_board.h"
#include "services/network.h"
#include "services/pages.h"
#include "services/presenter.h"
#include "services/qml_instance.h"
#include "services/router.h"

namespace tindrel
{

struct NetworkInQml {
    Q_GADGET
    QML_FOREIGN(tindrel::Network)
    QML_NAMED_ELEMENT(Network)
    QML_SINGLETON

public:
    static Network *create(QQmlEngine *engine, QJSEngine *) { return provided<Network>(engine); }
};

struct RouterInQml {
    Q_GADGET
    QML_FOREIGN(tindrel::Router)
    QML_NAMED_ELEMENT(Router)
    QML_SINGLETON

public:
    static Router *create(QQmlEngine *engine, QJSEngine *) { return provided<Router>(engine); }
};

struct PresenterInQml {
    Q_GADGET
    QML_FOREIGN(tindrel::Presenter)
    QML_NAMED_ELEMENT(Presenter)
    QML_SINGLETON

public:
    static Presenter *create(QQmlEngine *engine, QJSEngine *) { return provided<Presenter>(engine); }
};

struct PagesInQml {
    Q_GADGET
    QML_FOREIGN(tindrel::Pages)
    QML_NAMED_ELEMENT(Pages)
    QML_SINGLETON

public:
    static Pages *create(QQmlEngine *engine, QJSEngine *) { return provided<Pages>(engine); }
};

struct JobBoardInQml {
    Q_GADGET
    QML_FOREIGN(tindrel::JobBoard)
    QML_NAMED_ELEMENT(JobBoard)
    QML_SINGLETON

public:
    static JobBoard *create(QQmlEngine *engine, QJSEngine *) { return provided<JobBoard>(engine); }
};

} // namespace tindrel
