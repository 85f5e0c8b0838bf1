#pragma once

#include "services/qml_instance.h"
#include "services/report_request.h"

namespace tindrel
{

class Network;
class Presenter;

// The form for reporting an item; see services/report_request.h.
class ReportForm : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_SINGLETON
    Q_PROPERTY(QString title READ title NOTIFY itemChanged)
    Q_PROPERTY(QStringList categories READ categories CONSTANT)
    Q_PROPERTY(int category MEMBER m_category NOTIFY changed) // its place among `categories`; -1 at first
    Q_PROPERTY(QString additionalInformation MEMBER m_additionalInformation NOTIFY changed)

public:
    ReportForm(Network &network, Presenter &presenter, QObject *parent = nullptr);
    static ReportForm *create(QQmlEngine *engine, QJSEngine *);

    Q_INVOKABLE void send(); // and close

    QString title() const { return m_request.item.metadata.title.value_or(QString()); }
    QStringList categories() const;

signals:
    void itemChanged();
    void changed();

private:
    void followSession();
    void followSheet();
    void clear();
    QCoro::Task<> report(ReportRequest reported, ReportCategory category, QString additionalInformation);

    Network &m_network;
    Presenter &m_presenter;
    ReportRequest m_request;
    int m_category = -1;
    QString m_additionalInformation;
    QString m_account; // whose words these are
};

} // namespace tindrel
