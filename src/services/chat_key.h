#pragma once

#include "core/latest.h"
#include "services/qml_instance.h"
#include "store/keychain.h"

#include <QHash>

namespace tindrel
{

class Network;

// The user's own key for the chat-completion service. It lies in the keychain, a place for each account, and
// is there while its owner is signed in.
class ChatKey : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_SINGLETON
    TINDREL_PROVIDED(ChatKey)
    Q_PROPERTY(QString openAIKey READ openAIKey WRITE setOpenAIKey NOTIFY changed)
    Q_PROPERTY(QString problem READ problem NOTIFY problemChanged) // why it lasts for this run only

public:
    explicit ChatKey(Network &network, QObject *parent = nullptr);

    const QString &openAIKey() const { return m_key; } // empty: there is none
    void setOpenAIKey(const QString &key);
    const QString &problem() const { return m_problem; }

signals:
    void changed();
    void problemChanged();

private:
    void followSession();
    void show(const QString &text);
    void setProblem(const QString &problem);
    Keychain::Place place(const QString &account) const;
    QCoro::Task<> read(QString account);
    QCoro::Task<> keep();

    Network &m_network;
    QString m_key;
    QString m_problem;
    Latest m_newest;                     // what was typed or read
    QHash<QString, QString> m_unwritten; // the last text of each account
    bool m_isWriting = false;
};

} // namespace tindrel
