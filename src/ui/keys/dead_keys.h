#pragma once

#include <QObject>
#include <memory>

class QKeyEvent;
struct xkb_compose_state;

namespace tindrel
{

// Input methods such as ibus stay away from hidden text. Dead keys and Compose work there nevertheless, ^ and a make â:
// in our fields and those of web pages.
class DeadKeys : public QObject
{
public:
    DeadKeys();

    bool takes(QObject &receiver, QEvent &event);

private:
    bool composes(const QKeyEvent &key);
    void write();        // what has come together
    void writeWaiting(); // by itself
    void forget();       // what waits for its letter

    struct Release {
        void operator()(xkb_compose_state *keys) const;
    };
    std::unique_ptr<xkb_compose_state, Release> m_keys; // made with the first one in a hidden field
    quint32 m_waiting = 0;                              // the last dead key
};

} // namespace tindrel
