#pragma once

#include <QDBusConnection>
#include <QObject>
#include <QVariantMap>
#include <optional>

namespace tindrel::images
{

// The desktop's answer to what a sandboxed or plain application asks of it.
class DesktopRequest : public QObject
{
    Q_OBJECT

public:
    enum Answer : uint { done = 0, cancelled = 1 };

    DesktopRequest(QDBusConnection bus, const QString &token);

    const std::optional<uint> &answer() const { return m_answer; }

signals:
    void answered();

private slots:
    void onResponse(uint answer, const QVariantMap &)
    {
        m_answer = answer;
        emit answered();
    }

private:
    std::optional<uint> m_answer;
};

} // namespace tindrel::images
