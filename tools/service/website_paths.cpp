#include "service/paths.h"
#include "service/sample_pictures.h"

#include <QBuffer>
#include <QFile>
#include <QPdfWriter>
#include <QRegularExpression>
#include <QTextDocument>
#include <QTextDocumentFragment>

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
      "The command palette finds commands, people and the web: press Ctrl+K."}},
    {"design", "Design", {"Calm pages, clear words, pictures first."}},
};

QString article(const Page &page)
{
    return "<h1>" + page.title + "</h1><p>" + page.paragraphs.join("</p><p>") + "</p>";
}

Response web(const QString &title, const QString &body)
{
    const QString html =
        "<!doctype html><html lang=en><meta charset=utf-8><title>" + title.toHtmlEscaped() +
        "</title><link rel=stylesheet href=/website/style.css><link rel=icon href=/website/icon.png>"
        "<header><a href=/website>Tindrel</a><a href=/website/guestbook>Guestbook</a>"
        "<a href=/website/support>Help</a><form action=/website/search>"
        "<input name=q type=search placeholder=Search aria-label=Search></form></header>" +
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

QByteArray fileOfSite(const QString &name)
{
    QFile file(SERVICE_FILES "/website/" + name);
    return file.open(QFile::ReadOnly) ? file.readAll() : QByteArray();
}

// A page that lies in the folder "website": its title, then what follows it.
struct Sheet {
    QString path;
    QString title;
    QString body;
};

QList<Sheet> sheets()
{
    static const QRegularExpression parts("<title>(.*)</title>(.*)",
                                          QRegularExpression::DotMatchesEverythingOption);
    QList<Sheet> sheets;
    for (const QString &file : QDir(SERVICE_FILES "/website").entryList({"*.html"})) {
        const QString name = file.chopped(qstrlen(".html"));
        const auto found = parts.match(QString::fromUtf8(fileOfSite(file)));
        sheets.append(
            {name == "index" ? "/website" : "/website/" + name, found.captured(1), found.captured(2)});
    }
    return sheets;
}

// The pages of the site that hold every word of a query.
Response searchResults(const QString &query)
{
    QList<Sheet> all = sheets();
    for (const Page &page : pages)
        all.append({"/website/" + page.name, page.title, article(page)});

    QString found;
    const QStringList words = query.split(' ', Qt::SkipEmptyParts);
    for (const Sheet &sheet : all) {
        const QString text = sheet.title + " " +
                             QTextDocumentFragment::fromHtml(sheet.body)
                                 .toPlainText()
                                 .remove(QChar::ObjectReplacementCharacter);
        const bool matches =
            !words.isEmpty() && std::all_of(words.begin(), words.end(), [&](const QString &word) {
                return text.contains(word, Qt::CaseInsensitive);
            });
        if (matches)
            found += QString("<h2><a href=\"%1\">%2</a></h2><p>%3 …</p>")
                         .arg(sheet.path, sheet.title,
                              text.mid(sheet.title.size(), 160).simplified().toHtmlEscaped());
    }
    if (found.isEmpty())
        found = "<p>Nothing was found on this site. The local service searches no others.</p>";
    return web(query, "<h1>" + query.toHtmlEscaped() + "</h1>" + found);
}

Response guestbook(const State &state)
{
    QString entries;
    for (const QJsonValue &entry : state.collection("guestbook"))
        entries +=
            QString("<blockquote>%1<br><small>%2</small></blockquote>")
                .arg(entry["words"].toString().toHtmlEscaped(), entry["name"].toString().toHtmlEscaped());
    return web("Guestbook", "<h1>Guestbook</h1><form class=guestbook method=post>"
                            "<input name=name placeholder=\"Your name\" aria-label=\"Your name\" required>"
                            "<textarea name=words rows=4 placeholder=\"What you would like to say\" "
                            "aria-label=Words required></textarea><button>Sign</button></form>" +
                                entries);
}

Response signGuestbook(State &state, const Request &request)
{
    const QUrlQuery form(QString::fromUtf8(request.body).replace('+', "%20"));
    const auto field = [&form](const QString &name) { return form.queryItemValue(name, QUrl::FullyDecoded); };
    state.put("guestbook", QDateTime::currentDateTimeUtc().toString(Qt::ISODateWithMs),
              {{"name", field("name")}, {"words", field("words")}});
    return {303, {}, "text/plain", {{"Location", "/website/guestbook"}}};
}

// The site that a browser starts with: pages to read, a form, and an icon.
void addSite(Service &service)
{
    for (const Sheet &sheet : sheets())
        service.on(
            "GET", sheet.path, [sheet](const Request &) { return web(sheet.title, sheet.body); },
            Access::everyone);
    service.on(
        "GET", "/website/style.css",
        [](const Request &) { return Response{200, fileOfSite("style.css"), "text/css"}; }, Access::everyone);
    service.on(
        "GET", "/website/icon.png",
        [](const Request &) {
            QByteArray png;
            QBuffer buffer(&png);
            samplePicture(0, {64, 64}).save(&buffer, "PNG");
            return Response{200, png, "image/png"};
        },
        Access::everyone);
    service.on(
        "GET", "/website/guestbook", [&service](const Request &) { return guestbook(service.state()); },
        Access::everyone);
    service.on(
        "POST", "/website/guestbook",
        [&service](const Request &request) { return signGuestbook(service.state(), request); },
        Access::everyone);
    service.on(
        "GET", "/website/search",
        [](const Request &request) {
            return searchResults(request.query.queryItemValue("q", QUrl::FullyDecoded));
        },
        Access::everyone);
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
    addSite(service);
}

} // namespace tindrel::service
