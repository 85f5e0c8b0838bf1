#pragma once

#include "net/request_client.h"
#include "records/inference_ensemble.h"

namespace tindrel
{

// Models to choose from: those on this machine, one file each in the folder "modelhub" of the documents, and
// those on offer.
class ModelHub : public QObject
{
    Q_OBJECT

public:
    explicit ModelHub(RequestClient &client, QObject *parent = nullptr);

    const QList<InferenceEnsemble> &localEnsembles() const { return m_localEnsembles; }
    const QList<InferenceEnsemble> &remoteEnsembles() const { return m_remoteEnsembles; }

    QCoro::Task<> refresh(); // what is on offer; a failed call changes nothing

signals:
    void changed();

private:
    RequestClient &m_client;
    QList<InferenceEnsemble> m_localEnsembles;
    QList<InferenceEnsemble> m_remoteEnsembles;
};

} // namespace tindrel
