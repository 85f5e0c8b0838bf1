#pragma once

#include "records/account.h"
#include "services/qml_instance.h"
#include "services/user_action.h"

#include <QUrl>

namespace tindrel
{

class Network;
class Presenter;

// The document that the user has to accept before going on: the terms, then the privacy policy. The sheet
// shows whichever the presenter asks for, and goes once the service has taken the acceptance.
class Compliance : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_SINGLETON
    Q_PROPERTY(bool loaded READ loaded NOTIFY documentChanged)
    Q_PROPERTY(QString title READ title NOTIFY documentChanged)
    Q_PROPERTY(QString effectiveDate READ effectiveDate NOTIFY documentChanged)
    Q_PROPERTY(QUrl pdf READ pdf NOTIFY documentChanged)
    Q_PROPERTY(QUrl page READ page NOTIFY documentChanged)
    Q_PROPERTY(tindrel::UserAction *load READ load CONSTANT)
    Q_PROPERTY(tindrel::UserAction *accept READ accept CONSTANT)

public:
    Compliance(Network &network, Presenter &presenter, QObject *parent = nullptr);
    static Compliance *create(QQmlEngine *engine, QJSEngine *);

    bool loaded() const { return m_document.has_value(); }
    QString title() const { return loaded() ? m_document->title : QString(); }
    QString effectiveDate() const { return loaded() ? m_document->effectiveDate : QString(); }
    QUrl pdf() const;
    QUrl page() const;
    UserAction *load() { return &m_load; }
    UserAction *accept() { return &m_accept; }

signals:
    void documentChanged();

private:
    enum class Document { none, terms, privacy };

    void followSheet();
    QCoro::Task<> fetch();
    QCoro::Task<> sendAcceptance();

    Network &m_network;
    Presenter &m_presenter;
    Document m_asked = Document::none;
    std::optional<ComplianceResponse> m_document;
    UserAction m_load;
    UserAction m_accept;
};

} // namespace tindrel
