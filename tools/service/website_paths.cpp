#include "service/paths.h"

#include <QBuffer>
#include <QFile>
#include <QPdfWriter>
#include <QTextDocument>

namespace tindrel::service
{
namespace
{

struct Page {
    QString name; // its path below "/website"
    QString title;
    QStringList paragraphs;
};

const Page pages[] = {
    {"terms",
     "Terms and Conditions",
     {"Tindrel lends you a studio. What you make in it is yours, and so is the responsibility for it.",
      "Publish only what you may publish. Pictures of real people need their consent; pictures that hurt "
      "somebody have no place here.",
      "What you publish can be seen, appreciated and reported by others. You can withdraw it at any time.",
      "Your account is for you alone. Keep its password to yourself, and tell us when somebody else knows "
      "it.",
      "We may change these terms. You will be asked again before you go on."}},
    {"privacy",
     "Privacy Policy",
     {"Your prompts and pictures are made on your machine and stay there until you publish them.",
      "We keep your name, your e-mail address and what you publish, and which devices you sign in with.",
      "We sell nothing of it, and show it to nobody who has no need to see it.",
      "Delete your account, and all of this goes with it."}},
    {"aisafety",
     "AI Safety",
     {"Generated pictures can look like photographs. Say so where it matters.",
      "A safety checker looks at each picture before it is shown."}},
    {"support",
     "Help Center",
     {"Type what you would like to see, choose a model, and press Generate.",
      "The command palette finds every page and command: press Ctrl+K."}},
    {"design", "Design", {"Calm pages, clear words, pictures first."}},
};

QString article(const Page &page)
{
    return "<h1>" + page.title + "</h1><p>" + page.paragraphs.join("</p><p>") + "</p>";
}

Response web(const QString &title, const QString &body)
{
    const QString html = "<!doctype html><html lang=en><meta charset=utf-8><title>" + title +
                         "</title><style>:root{color-scheme:light dark}body{max-width:38rem;margin:4rem auto;"
                         "padding:0 1.5rem;font:1.1rem/1.6 Georgia,serif}h1{font-weight:400}</style>" +
                         body + "</html>";
    return {200, html.toUtf8(), "text/html"};
}

QByteArray printed(const Page &page)
{
    QByteArray pdf;
    QBuffer buffer(&pdf);
    buffer.open(QIODevice::WriteOnly);
    QPdfWriter writer(&buffer);
    writer.setTitle(page.title);
    QTextDocument document;
    document.setHtml(article(page));
    document.print(&writer);
    return pdf;
}

} // namespace

// What the product's site says, for reading in the application. The documents exist as PDF too.
void addWebsitePaths(Service &service)
{
    for (const Page &page : pages) {
        service.on(
            "GET", "/website/" + page.name,
            [&page](const Request &) { return web(page.title, article(page)); }, Access::everyone);
        service.on(
            "GET", "/content/" + page.name + ".pdf",
            [&page](const Request &request) {
                return Response::file(request, printed(page), "application/pdf");
            },
            Access::everyone);
    }
    service.on(
        "GET", "/content/introduction.mp4",
        [](const Request &request) {
            QFile video(SERVICE_FILES "/introduction.mp4");
            if (!video.open(QFile::ReadOnly))
                return Response::refuse(404, "The video lies in tools/service of the sources");
            return Response::file(request, video.readAll(), "video/mp4");
        },
        Access::everyone);
    service.on(
        "GET", "/website/search",
        [](const Request &request) {
            const QString query = request.query.queryItemValue("q", QUrl::FullyDecoded).toHtmlEscaped();
            return web(query, "<h1>" + query + "</h1><p>The local service searches no other sites.</p>");
        },
        Access::everyone);
}

} // namespace tindrel::service
