#pragma once

#include "net/live_channel.h"
#include "records/heartbeat.h"
#include "services/qml_instance.h"

namespace tindrel
{

class RequestClient;

// Keeps the session visible to the service while somebody is signed in.
class Heartbeat : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_SINGLETON
    TINDREL_PROVIDED(Heartbeat)
    Q_PROPERTY(QString status READ statusName NOTIFY statusChanged) // "connected", "offline", …

public:
    explicit Heartbeat(const RequestClient &client, Clock &clock = Clock::system(),
                       QObject *parent = nullptr);

    void open(const QUrl &address);
    void close();
    void tryNow() { m_channel.tryNow(); }

    HeartbeatStatus status() const;
    QString statusName() const { return nameOf(status()); }

    // Activity reaches the service at most every five seconds; errors go to the user instead.
    void post(const HeartbeatEvent &event);
    Q_INVOKABLE void noteActivity();

signals:
    void statusChanged();
    void failed(const QString &message);

private:
    void send(const HeartbeatEvent &event);
    void receive(const QByteArray &frame);

    const RequestClient &m_client;
    Clock &m_clock;
    LiveChannel m_channel;
    bool m_opened = false;
    bool m_resting = false; // activity was sent a moment ago
    bool m_active = false;  // and there was more of it since
};

} // namespace tindrel
