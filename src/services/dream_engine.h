#pragma once

#include "core/latest.h"
#include "net/request_client.h"
#include "records/prediction.h"

#include <QCoroTimer>

namespace tindrel
{

// What a page follows while its prediction runs.
class DreamEngine : public QObject
{
    Q_OBJECT

public:
    using QObject::QObject;

signals:
    void responseChanged();
};

// Runs one kind of remote prediction for the page that shows it:
//
//   ReplicateDreamEngine<Replicate::ClipInterrogator> m_engine{client};
//   m_engine.create.input.image = address;
//   co_await alive(this, m_engine.predict());
//   const QString prompt = outputOf(*m_engine.response());
template <typename P>
class ReplicateDreamEngine : public DreamEngine
{
public:
    using Create = typename P::Create;

    explicit ReplicateDreamEngine(RequestClient &client, Create defaultCreate = {}, QObject *parent = nullptr)
        : DreamEngine(parent)
        , create(defaultCreate)
        , m_client(client)
        , m_defaultCreate(std::move(defaultCreate))
    {
    }

    Create create; // what the next run starts with

    // The run as the service last described it.
    const std::optional<P> &response() const { return m_response; }

    // Starts a run and follows it to its end, whatever that is. Throws what keeps it from getting there. A
    // newer run ends the one before, with Cancelled.
    QCoro::Task<> predict();

    // Asks for the run once a second until it is over; also for one that a lost connection left behind.
    QCoro::Task<> checkResponse();

    // Forgets the run, and follows it no longer.
    void clearResponse()
    {
        m_run.cancel();
        setResponse({});
    }

    void reset()
    {
        clearResponse();
        create = m_defaultCreate;
    }

private:
    QCoro::Task<P> ask(Request request, Latest::Ticket run);
    void setResponse(std::optional<P> response)
    {
        m_response = std::move(response);
        emit responseChanged();
    }
    static QString path() { return QString("/v1/dream/predictions/") + P::pathWord; }

    RequestClient &m_client;
    Create m_defaultCreate;
    std::optional<P> m_response;
    Latest m_run;
};

template <typename P>
QCoro::Task<> ReplicateDreamEngine<P>::predict()
{
    const Request createPrediction = Request::post(path()).with(create).needsToken();
    co_await alive(this, ask(createPrediction, m_run.next()));
    co_await alive(this, checkResponse());
}

template <typename P>
QCoro::Task<> ReplicateDreamEngine<P>::checkResponse()
{
    if (!m_response)
        throw Error("No Response");
    const Latest::Ticket run = m_run.next();
    P prediction = *m_response;
    while (!isFinal(prediction.status)) {
        co_await alive(this, QCoro::sleepFor(std::chrono::seconds(1)));
        const Request fetchPrediction = Request::get(path() + "/{id}", {prediction.id}).needsToken();
        prediction = co_await alive(this, ask(fetchPrediction, run));
    }
}

template <typename P>
QCoro::Task<P> ReplicateDreamEngine<P>::ask(Request request, Latest::Ticket run)
{
    if (!m_run.isCurrent(run))
        throw Cancelled();
    const P prediction = co_await alive(this, m_client.request<P>(request));
    if (!m_run.isCurrent(run))
        throw Cancelled();
    setResponse(prediction);
    co_return prediction;
}

// What a run that is over has made. Throws why there is nothing.
template <typename P>
typename P::Output outputOf(const P &prediction)
{
    if (!prediction.output)
        throw Error(prediction.error.value_or("The service gave no reason."));
    return *prediction.output;
}

} // namespace tindrel
