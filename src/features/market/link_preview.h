#pragma once

#include "core/task.h"

#include <QNetworkReply>
#include <QtQml/qqmlregistration.h>

namespace tindrel
{

// What a page on the web offers for a link to it. Addresses are http or https, or empty.
struct PagePreview {
    QUrl video; // a file or a playlist; a player with a page of its own doesn't count
    QUrl image;
    QUrl icon;
    bool operator==(const PagePreview &) const = default;

    // Copes with broken pages and with the beginning of one.
    static PagePreview of(const QByteArray &html, const QUrl &page);
};

// Fetches the beginning of a page, for a limited time, and tells when there is something to show.
class LinkPreview : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("Market brings it")
    Q_PROPERTY(QUrl video READ video NOTIFY changed)
    Q_PROPERTY(QUrl image READ image NOTIFY changed)
    Q_PROPERTY(QUrl icon READ icon NOTIFY changed)

public:
    LinkPreview(const QUrl &page, QNetworkAccessManager &manager, QObject *parent = nullptr);

    const QUrl &video() const { return m_preview.video; }
    const QUrl &image() const { return m_preview.image; }
    const QUrl &icon() const { return m_preview.icon; }

signals:
    void changed();
    void failed(); // it may be there the next time

private:
    void receive();
    QCoro::Task<> read(QUrl page);

    QNetworkReply *m_reply;
    QByteArray m_html;
    PagePreview m_preview;
};

} // namespace tindrel
