#include "services/heartbeat.h"

#include "net/request_client.h"
#include "services/log.h"

namespace tindrel
{

using namespace std::chrono_literals;

Heartbeat::Heartbeat(const RequestClient &client, Clock &clock, QObject *parent)
    : QObject(parent)
    , m_client(client)
    , m_clock(clock)
    , m_channel(clock)
{
    connect(&m_channel, &LiveChannel::stateChanged, this, &Heartbeat::statusChanged);
    connect(&m_channel, &LiveChannel::received, this, &Heartbeat::receive);
    connect(&m_channel, &LiveChannel::pulse, this, [this] { send(heartbeat::Pulse{}); });
    connect(&client, &RequestClient::answered, &m_channel, &LiveChannel::trySoon);
}

void Heartbeat::open(const QUrl &address)
{
    m_opened = true;
    m_channel.open(address,
                   [this] { return toJson(HeartbeatEvent(heartbeat::Authenticate{m_client.token()})); });
}

void Heartbeat::close()
{
    m_channel.close();
}

HeartbeatStatus Heartbeat::status() const
{
    switch (m_channel.state()) {
    case LiveChannel::State::connecting:
        return HeartbeatStatus::connecting;
    case LiveChannel::State::connected:
        return HeartbeatStatus::connected;
    case LiveChannel::State::offline:
        return HeartbeatStatus::offline;
    case LiveChannel::State::closed:
        break;
    }
    return m_opened ? HeartbeatStatus::offline : HeartbeatStatus::initializing;
}

void Heartbeat::post(const HeartbeatEvent &event)
{
    if (const auto *failure = std::get_if<heartbeat::Failure>(&event))
        emit failed(failure->message);
    else if (std::holds_alternative<heartbeat::Activity>(event))
        noteActivity();
    else if (!std::holds_alternative<heartbeat::Pulse>(event)) // only the channel's own rhythm sends those
        send(event);
}

// The first activity goes out at once; what follows within five seconds goes out together at their end.
void Heartbeat::noteActivity()
{
    m_active = true;
    if (m_resting)
        return;
    m_active = false;
    m_resting = true;
    send(heartbeat::Activity{});
    m_clock.after(5s, this, [this] {
        m_resting = false;
        if (m_active)
            noteActivity();
    });
}

void Heartbeat::send(const HeartbeatEvent &event)
{
    m_channel.send(toJson(event));
}

void Heartbeat::receive(const QByteArray &frame)
{
    try {
        if (std::holds_alternative<heartbeat::Connected>(fromJson<HeartbeatEvent>(frame)))
            m_channel.accepted();
    } catch (const CodingError &error) {
        qCWarning(lcHeartbeat).noquote() << "Skipped an unknown event:" << error.message();
    }
}

} // namespace tindrel
