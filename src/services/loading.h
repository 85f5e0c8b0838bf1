#pragma once

#include "core/latest.h"
#include "core/task.h"
#include "net/request_error.h"

#include <QVariant>
#include <QtQml/qqmlregistration.h>

namespace tindrel
{

// Content on its way from the service, for the view that waits for it: the view calls load() when it comes on
// screen, shimmers while `active`, says `error` when nothing came, and offers load() again.
//
//   m_loading.run(client.request<Page>(…), [this](Page page) { show(page); });
//
// What failed for want of a connection is worth another load() after a while. An old error stands until the
// new answer is there.
//
// What `take` throws is an answer of no use, and stands as the error. The newest run counts: an answer that
// was overtaken, or whose session has ended, is dropped.
class Loading : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("Loaders bring it")
    Q_PROPERTY(bool active READ active NOTIFY changed)
    Q_PROPERTY(bool ready READ ready NOTIFY changed)
    Q_PROPERTY(QString error READ error NOTIFY changed)
    Q_PROPERTY(QVariant record READ record NOTIFY changed)
    Q_PROPERTY(bool offline READ offline NOTIFY changed)

public:
    using QObject::QObject;

    bool active() const { return m_active; }
    bool ready() const { return m_ready; } // something has arrived
    const QString &error() const { return m_error; }
    virtual QVariant record() const { return {}; } // what a ValueLoader holds; see services/qml_record.h
    bool offline() const { return m_offline; }     // the error is that nobody answered

    template <typename T, typename Take>
    void run(QCoro::Task<T> answer, Take take)
    {
        const Latest::Ticket ticket = m_latest.next();
        m_active = true;
        emit changed();
        launch(follow(std::move(answer), std::move(take), ticket), "loading");
    }

    void reset();            // back to nothing; what is on its way is dropped
    Q_INVOKABLE void load(); // unless it is there, or on its way

signals:
    void changed();
    void wanted();

private:
    template <typename T, typename Take>
    QCoro::Task<> follow(QCoro::Task<T> answer, Take take, Latest::Ticket ticket);

    Latest m_latest;
    bool m_active = false;
    bool m_ready = false;
    bool m_offline = false;
    QString m_error;
};

template <typename T, typename Take>
QCoro::Task<> Loading::follow(QCoro::Task<T> answer, Take take, Latest::Ticket ticket)
{
    const QPointer<Loading> self(this);
    std::optional<T> value;
    QString error;
    bool offline = false;
    try {
        value.emplace(co_await answer);
    } catch (const Cancelled &) {
    } catch (const std::exception &failure) {
        error = QString::fromUtf8(failure.what());
        const auto *call = dynamic_cast<const RequestError *>(&failure);
        offline = call && call->isUnanswered();
    }
    if (!self || !m_latest.isCurrent(ticket))
        co_return;
    const bool wasReady = std::exchange(m_ready, m_ready || value);
    m_active = false;
    m_error = error;
    m_offline = offline;
    try {
        if (value)
            take(std::move(*value));
    } catch (const std::exception &refusal) {
        m_ready = wasReady;
        m_error = QString::fromUtf8(refusal.what());
    }
    emit changed();
}

} // namespace tindrel
