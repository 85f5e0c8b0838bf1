#pragma once

#include "core/latest.h"
#include "net/request_client.h"
#include "records/prediction.h"

#include <QCoroTimer>

namespace tindrel
{

// Runs one kind of remote prediction for the page that shows it:
//
//   ReplicateDreamEngine<Replicate::ClipInterrogator> m_engine{client};
//   m_engine.create.input.image = address;
//   const QString prompt = co_await alive(this, m_engine.predict());
template <typename P>
class ReplicateDreamEngine : public QObject
{
public:
    explicit ReplicateDreamEngine(RequestClient &client, QObject *parent = nullptr)
        : QObject(parent)
        , m_client(client)
    {
    }

    typename P::Create create; // what the next run starts with

    // Starts a run and asks for it once a second until it is over. Throws why there is no output. A newer run
    // ends the one before.
    QCoro::Task<typename P::Output> predict();

    // Ends the run that is under way, with Cancelled. The next one starts from the usual values.
    void reset()
    {
        m_run.cancel();
        create = {};
    }

private:
    RequestClient &m_client;
    Latest m_run;
};

template <typename P>
QCoro::Task<typename P::Output> ReplicateDreamEngine<P>::predict()
{
    const Latest::Ticket run = m_run.next();
    const QString path = QString("/v1/dream/predictions/") + P::pathWord;
    const Request start = Request::post(path).with(create).needsToken();
    P prediction = co_await alive(this, m_client.request<P>(start));
    while (m_run.isCurrent(run) && !isFinal(prediction.status)) {
        co_await alive(this, QCoro::sleepFor(std::chrono::seconds(1)));
        if (!m_run.isCurrent(run))
            break;
        const Request look = Request::get(path + "/{id}", {prediction.id}).needsToken();
        prediction = co_await alive(this, m_client.request<P>(look));
    }
    if (!m_run.isCurrent(run))
        throw Cancelled();
    if (!prediction.output)
        throw Error(prediction.error.value_or("The service gave no reason."));
    co_return *prediction.output;
}

} // namespace tindrel
