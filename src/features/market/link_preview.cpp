#include "features/market/link_preview.h"

#include "core/background.h"
#include "core/web_address.h"

#include <QMimeDatabase>
#include <QTimer>
#include <libxml/HTMLparser.h>
#include <memory>

namespace tindrel
{
namespace
{

using namespace std::chrono_literals;

constexpr qsizetype mostBytes = 512 * 1024;
constexpr auto mostTime = 10s;

QString attribute(xmlNode *element, const char *name)
{
    xmlChar *text = xmlGetProp(element, reinterpret_cast<const xmlChar *>(name));
    const QString value = QString::fromUtf8(reinterpret_cast<const char *>(text)).trimmed();
    xmlFree(text);
    return value;
}

// In the order of the text; a page may be nested too deep for a function that calls itself.
xmlNode *nodeAfter(xmlNode *node)
{
    if (node->children)
        return node->children;
    while (node && !node->next)
        node = node->parent;
    return node ? node->next : nullptr;
}

bool isVideoFile(const QUrl &address)
{
    static const QMimeDatabase types;
    const QMimeType type = types.mimeTypeForFile(address.fileName(), QMimeDatabase::MatchExtension);
    return type.name().startsWith("video/") || address.path().endsWith(".m3u8");
}

void keepFirst(QUrl &place, const QUrl &address)
{
    if (place.isEmpty())
        place = address;
}

} // namespace

PagePreview PagePreview::of(const QByteArray &html, const QUrl &page)
{
    constexpr int options = HTML_PARSE_RECOVER | HTML_PARSE_NOERROR | HTML_PARSE_NOWARNING | HTML_PARSE_NONET;
    const std::unique_ptr<xmlDoc, decltype(&xmlFreeDoc)> document(
        htmlReadMemory(html.constData(), int(html.size()), nullptr, "UTF-8", options), &xmlFreeDoc);
    const auto resolved = [&page](const QString &address) {
        return address.isEmpty() ? QUrl() : webAddressOrEmpty(page.resolved(QUrl(address)).toString());
    };

    PagePreview preview;
    xmlNode *node = document ? xmlDocGetRootElement(document.get()) : nullptr;
    for (; node; node = nodeAfter(node)) {
        const QByteArray name =
            node->type == XML_ELEMENT_NODE ? reinterpret_cast<const char *>(node->name) : "";
        if (name == "meta") {
            const QString property = attribute(node, "property").toLower();
            const QUrl address = resolved(attribute(node, "content"));
            if (property == "og:image" || property == "og:image:url")
                keepFirst(preview.image, address);
            else if (property.startsWith("og:video") && isVideoFile(address))
                keepFirst(preview.video, address);
        } else if (name == "link" && attribute(node, "rel").toLower().split(' ').contains("icon")) {
            keepFirst(preview.icon, resolved(attribute(node, "href")));
        }
    }
    return preview;
}

LinkPreview::LinkPreview(const QUrl &page, QNetworkAccessManager &manager, QObject *parent) : QObject(parent)
{
    QNetworkRequest request(page);
    request.setAttribute(QNetworkRequest::CookieLoadControlAttribute, QNetworkRequest::Manual);
    request.setAttribute(QNetworkRequest::CookieSaveControlAttribute, QNetworkRequest::Manual);
    m_reply = manager.get(request);
    m_reply->setReadBufferSize(mostBytes);
    connect(m_reply, &QNetworkReply::readyRead, this, &LinkPreview::receive);
    connect(m_reply, &QNetworkReply::finished, this,
            [this] { launch(read(m_reply->url()), "link preview"); });
    QTimer::singleShot(mostTime, m_reply, &QNetworkReply::abort);
}

void LinkPreview::receive()
{
    m_html += m_reply->read(mostBytes - m_html.size());
    if (m_html.size() == mostBytes)
        QMetaObject::invokeMethod(m_reply, &QNetworkReply::abort, Qt::QueuedConnection);
}

QCoro::Task<> LinkPreview::read(QUrl page)
{
    const int status = m_reply->attribute(QNetworkRequest::HttpStatusCodeAttribute).toInt();
    m_reply->deleteLater();
    if (status / 100 != 2) {
        emit failed();
        co_return;
    }
    auto reading = inBackground([html = m_html, page] { return PagePreview::of(html, page); });
    m_preview = co_await alive(this, std::move(reading));
    m_html.clear();
    emit changed();
}

} // namespace tindrel
