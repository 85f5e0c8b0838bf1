#pragma once

#include "records/market/bars.h"
#include "records/market/composites.h"
#include "services/record_list.h"
#include "services/value_loader.h"

#include <QTimer>

namespace tindrel
{

class Network;

// What is known about one symbol. Research, prices and the snapshot load apart, each with one request.
class Ticker : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("Market brings it")
    Q_PROPERTY(QString symbol READ symbol CONSTANT)
    Q_PROPERTY(QUrl logo READ logo CONSTANT)
    Q_PROPERTY(bool favorite READ favorite NOTIFY favoriteChanged)
    Q_PROPERTY(tindrel::Loading *research READ research CONSTANT)
    Q_PROPERTY(tindrel::Loading *prices READ prices CONSTANT)
    Q_PROPERTY(bool unknown READ unknown NOTIFY unknownChanged)      // to the service
    Q_PROPERTY(QVariant details READ details NOTIFY researchChanged) // TickerDetails
    Q_PROPERTY(tindrel::RecordModel *news READ news CONSTANT)
    Q_PROPERTY(QVariant chart READ chart NOTIFY pricesChanged) // PriceChart

public:
    Ticker(QString symbol, Network &network, QObject *parent);

    Q_INVOKABLE void refresh(); // unless it is on its way; what is known stays until the answers have come
    void forget();              // what belongs to the session that has ended

    const QString &symbol() const { return m_symbol; }
    QUrl logo() const;
    bool favorite() const;
    Q_INVOKABLE void toggleFavorite();

    Loading *research() { return &m_research; }
    Loading *prices() { return &m_bars; }
    Loading *snapshot() { return &m_snapshot; }
    bool unknown() const;
    const QVariant &details() const { return m_details; }
    RecordModel *news() { return &m_news; }
    const QVariant &chart() const { return m_chart; }

signals:
    void favoriteChanged();
    void researchChanged();
    void pricesChanged();
    void unknownChanged();

private:
    void takeResearch();
    void takePrices();

    const QString m_symbol;
    Network &m_network;
    ValueLoader<TickerComposite::Global> m_research;
    ValueLoader<ALPBars> m_bars;
    ValueLoader<ALPSnapshot> m_snapshot;
    QVariant m_details;
    QVariant m_chart;
    RecordList<News::Global> m_news;
    QTimer m_minute;
};

} // namespace tindrel
