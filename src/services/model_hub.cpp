/*
 * Holds the ensembles from two sources. Those on disk are read once, before the constructor
 * returns; those of the service are requested right then and again with each refresh, and are
 * announced by a signal.
 */
#include "services/model_hub.h"

#include "core/files.h"
#include "core/log.h"
#include "core/paths.h"

#include <QDir>

namespace tindrel
{

static QList<InferenceEnsemble> readLocalEnsembles()
{
    QList<InferenceEnsemble> ensembles;
    const QDir folder(paths::documents() + "/modelhub");
    for (const QString &name : folder.entryList(QDir::Files)) {
        // A file that can't be read or understood costs only its own entry.
        try {
            ensembles.append(
                fromJson<InferenceEnsemble>(readFile(folder.filePath(name)), DateForm::secondsSince2001));
        } catch (const Error &error) {
            qCWarning(lcRecords).noquote() << "Skipped" << name + ":" << error.message();
        }
    }
    return ensembles;
}

ModelHub::ModelHub(RequestClient &client, QObject *parent)
    : QObject(parent)
    , m_client(client)
    , m_localEnsembles(readLocalEnsembles())
{
    launch(refresh(), "model hub");
}

QCoro::Task<> ModelHub::refresh()
{
    auto request =
        m_client.request<QList<InferenceEnsemble>>(Request::get("/v1/modelhub/ensembles").withoutToken());
    // An error leaves here, so the earlier list stays and no signal is sent.
    m_remoteEnsembles = co_await alive(this, std::move(request));
    emit changed();
}

} // namespace tindrel
