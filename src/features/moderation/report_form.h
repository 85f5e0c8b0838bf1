#pragma once

#include "records/report.h"
#include "services/qml_instance.h"
#include "services/user_action.h"

namespace tindrel
{

class Network;
class Presenter;

// The form for reporting an item. Pages open it with the item as its subject:
//
//   presenter.openSheet("report", QVariant::fromValue(photo.reportable()));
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

    QString title() const { return m_item.metadata.title.value_or(QString()); }
    QStringList categories() const;

signals:
    void itemChanged();
    void changed();

private:
    void followSheet();
    QCoro::Task<> report(Reportable item, ReportCategory category, QString additionalInformation);

    Network &m_network;
    Presenter &m_presenter;
    Reportable m_item;
    int m_category = -1;
    QString m_additionalInformation;
    UserAction m_sending;
};

} // namespace tindrel
