#include "net/live_channel.h"

#include "net/log.h"

namespace tindrel
{

using namespace std::chrono_literals;

static constexpr auto pulseInterval = 5s;
static constexpr auto longestSilence = 15s;
static constexpr auto firstRetry = 5s;
static constexpr auto longestRetry = 60s;
static constexpr quint64 largestMessage = 8 * 1024 * 1024;
static constexpr int mostFrames = 10'000; // between two beats; one that sends without end holds up the window

LiveChannel::LiveChannel(Clock &clock, QObject *parent) : QObject(parent), m_clock(clock), m_retry(firstRetry)
{
}

LiveChannel::~LiveChannel()
{
    drop();
}

void LiveChannel::open(const QUrl &address, Greeting greeting)
{
    m_address = address;
    m_greeting = std::move(greeting);
    m_retry = firstRetry;
    connectNow();
}

void LiveChannel::close()
{
    drop();
    setState(State::closed);
}

void LiveChannel::tryNow()
{
    if (m_state == State::offline)
        connectNow();
}

void LiveChannel::trySoon()
{
    m_pause = 0s;
}

void LiveChannel::accepted()
{
    m_retry = firstRetry;
    setState(State::connected);
}

bool LiveChannel::send(const QByteArray &frame)
{
    return m_socket && m_socket->isValid() && m_socket->sendBinaryMessage(frame) == frame.size();
}

void LiveChannel::connectNow()
{
    drop();
    const auto ticket = m_connection.next();
    m_silence = 0s;
    m_frames = 0;
    m_socket = std::make_unique<QWebSocket>();
    m_socket->setMaxAllowedIncomingMessageSize(largestMessage);
    connect(m_socket.get(), &QWebSocket::connected, this, [this] { send(m_greeting()); });
    connect(m_socket.get(), &QWebSocket::disconnected, this, [this] { lose("the connection was closed"); });
    connect(m_socket.get(), qOverload<QAbstractSocket::SocketError>(&QWebSocket::error), this,
            [this] { lose(m_socket->errorString()); });
    connect(m_socket.get(), &QWebSocket::pong, this, [this] { m_silence = 0s; });
    connect(m_socket.get(), &QWebSocket::binaryMessageReceived, this, [this](const QByteArray &frame) {
        m_silence = 0s;
        if (++m_frames > mostFrames)
            lose("the peer sends without end");
        else
            emit received(frame);
    });
    setState(State::connecting);
    m_socket->open(m_address);
    m_clock.after(pulseInterval, this, [this, ticket] { beat(ticket); });
}

// Also ends an attempt to connect that takes too long.
void LiveChannel::beat(Latest::Ticket ticket)
{
    if (!m_connection.isCurrent(ticket))
        return;
    m_silence += pulseInterval;
    m_frames = 0;
    if (m_silence > longestSilence) {
        lose("the peer fell silent");
        return;
    }
    if (m_socket->isValid()) {
        m_socket->ping();
        emit pulse();
    }
    m_clock.after(pulseInterval, this, [this, ticket] { beat(ticket); });
}

void LiveChannel::lose(const QString &reason)
{
    qCInfo(lcNetwork).noquote() << m_address.path() << "was lost:" << reason << "- next try in"
                                << m_retry / 1s << "seconds";
    drop();
    m_pause = std::exchange(m_retry, std::min<std::chrono::milliseconds>(2 * m_retry, longestRetry));
    wait(m_connection.next());
    setState(State::offline);
}

void LiveChannel::wait(Latest::Ticket ticket)
{
    m_clock.after(firstRetry, this, [this, ticket] {
        if (!m_connection.isCurrent(ticket))
            return;
        m_pause -= firstRetry;
        if (m_pause > 0s)
            wait(ticket);
        else
            connectNow();
    });
}

// The socket may be the one whose signal brought us here: it goes once that signal is done.
void LiveChannel::drop()
{
    m_connection.cancel();
    if (!m_socket)
        return;
    m_socket->disconnect(this);
    m_socket->close(QWebSocketProtocol::CloseCodeGoingAway);
    m_socket.release()->deleteLater();
}

void LiveChannel::setState(State state)
{
    if (state == m_state)
        return;
    m_state = state;
    emit stateChanged();
}

} // namespace tindrel
