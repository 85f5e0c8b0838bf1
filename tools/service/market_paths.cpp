/*
 * Plays a stock exchange with its companies, their web sites and their press. Each answer is
 * worked out at request time from a company's fixed data, its daily bars and the clock; nothing is
 * stored here. ofCompany turns the symbol in the path into a company and hands it to the builders,
 * which make JSON for quotes, research and bars, a PNG for the logo, and HTML for the pages. Links
 * in the news lead back to paths registered at the end, so addresses and paths must change
 * together.
 */
#include "records/market/composites.h"
#include "service/companies.h"
#include "service/paths.h"
#include "service/sample_pictures.h"

#include <QBuffer>
#include <QPainter>

// Quotes, bars and news of invented companies, with their sites and the pages of the articles.
namespace tindrel::service
{
namespace
{

// Also the limit for article numbers in a path. Above 20, the pictures of one company would run
// into those of the next.
constexpr int articlesEach = 10;

struct Headline {
    const char *headline; // %1 is the company's name
    const char *summary;
    const char *outlet;
};

constexpr Headline headlines[articlesEach] = {
    {"%1 opens its doors for a day",
     "Visitors could look behind every door but one. What lies behind that one will "
     "be shown in spring, says the company.",
     "www.marketlantern.com"},
    {"What %1 learned from its slowest year",
     "Fewer meetings, more tea, and a rule that nobody may answer a letter "
     "on the day it comes.",
     "The Almery Post"},
    {"Analysts argue over %1, then agree on lunch",
     "Some see a price that has run ahead of the figures, others "
     "figures that have yet to catch up with the price.",
     "Ticker & Thread"},
    {"%1 names a new head of quiet things",
     "The office has one chair, a window to the north, and no telephone.", "www.dailyquarter.com"},
    {"A walk through the warehouse of %1",
     "Eleven kilometres of shelves, four cats, and a map that is redrawn each "
     "Monday.",
     "Harbour Business"},
    {"Suppliers speak well of %1", "Bills are paid within a week, and the cake at Christmas is famous.",
     "The Almery Post"},
    {"%1 moves a factory without closing it",
     "Every machine travelled by night and was back at work in the morning.", "www.marketlantern.com"},
    {"Why %1 gives its engineers Fridays off",
     "The best ideas of the last three years were had on a bicycle.", "Ticker & Thread"},
    {"Letters: our readers on %1",
     "“My grandmother still uses the first one”, writes a reader from Cape Lorne.", "Harbour Business"},
    {"%1 in ten pictures", "From the first workshop to the new quay: what a hundred years look like.",
     "www.dailyquarter.com"},
};

// How an article is illustrated, by its number: with it, only on its page, by a video there, or not at all.
bool bringsPicture(int number)
{
    // True for 0, 3, 6 and 9. Articles 1, 2, 5 and 7 show a picture only on their page, and so
    // does 4, next to its video.
    return number % 3 == 0;
}
bool hasVideo(int number)
{
    return number == 4;
}
// Must not be a multiple of three, or the news would bring a picture that the page lacks.
bool isPlain(int number)
{
    return number == 8;
}

// The company's place in the list is read from its address, so it must be a reference into
// companies() and not a copy. Article 4 of the third company gets picture 20 * 2 + 4 = 44.
QString pictureOf(const Service &service, const Company &company, int number)
{
    const auto first = 20 * (&company - companies().data());
    return QString("%1/content/samples/%2.jpg").arg(service.origin()).arg(first + number);
}

QString pageOf(const Service &service, const Company &company, int number)
{
    return QString("%1/market/%2/news/%3").arg(service.origin(), company.symbol).arg(number);
}

// The first is minutes old, the last some days. All come on the hour.
IEXNews article(const Service &service, const Company &company, int number, const QDateTime &now)
{
    // Whole-number division gives ages of 0, 0, 1, 4, 10, 20, 36, 57, 85 and 121 hours: crowded at
    // first, then thinning out to five days. As they count from the current hour, all articles
    // move on together when it changes.
    const qint64 hour = now.toSecsSinceEpoch() / 3600 - number * number * number / 6;
    const Headline &text = headlines[number];
    IEXNews article{.datetime = QDateTime::fromSecsSinceEpoch(hour * 3600, Qt::UTC),
                    .headline = QString(text.headline).arg(company.name),
                    .source = text.outlet,
                    .url = pageOf(service, company, number),
                    .summary = text.summary,
                    .related = company.symbol,
                    .image = {},
                    .lang = "en"};
    // For the others the image stays empty, and a picture can be found only through the article's
    // page.
    if (bringsPicture(number))
        article.image = pictureOf(service, company, number);
    return article;
}

// Needs at least two bars, the oldest first: the last is today's, the one before it gives the
// previous close.
IEXQuote quoteOf(const Company &company, const QList<ALPBar> &bars, const QDateTime &now)
{
    const ALPBar &today = bars.last();
    const ALPBar &before = bars.at(bars.size() - 2);
    const auto isLastYear = [&](const ALPBar &bar) { return bar.t.date().year() < today.t.date().year(); };
    // With the bars in order, the number of those from earlier years is also the position just
    // behind the last of them.
    const qsizetype lastYear = std::ranges::count_if(bars, isLastYear);

    IEXQuote quote;
    quote.symbol = company.symbol;
    quote.companyName = company.name;
    quote.primaryExchange = "Almery Stock Exchange";
    quote.quoteOpen = today.o;
    quote.high = today.h;
    quote.low = today.l;
    // While the exchange is open, today has no close yet, and the one before stands in for it.
    quote.close = isExchangeOpen(now) ? before.c : today.c;
    quote.latestPrice = today.c;
    quote.latestUpdate = now.toMSecsSinceEpoch();
    quote.previousClose = before.c;
    quote.change = today.c - before.c;
    // A fraction, not a percentage: from 100 to 102 it is 0.02. It reads the change set one line
    // earlier, so the order matters.
    quote.changePercent = *quote.change / before.c;
    quote.volume = double(today.v.value_or(0));
    // Shares are counted in millions: 250 of them at a price of 40 make 10,000,000,000.
    quote.marketCap = std::round(company.shares * 1e6 * today.c);
    // The highest high and the lowest low of all bars handed in, so how far back they look is up
    // to dailyBars.
    quote.week52High = std::ranges::max(bars, {}, &ALPBar::h).h;
    quote.week52Low = std::ranges::min(bars, {}, &ALPBar::l).l;
    // Compares with the last close of the year before: 110 after 100 gives 0.1. Without a bar from
    // then, the value stays unset.
    if (lastYear > 0)
        quote.ytdChange = today.c / bars[lastYear - 1].c - 1;
    quote.isUSMarketOpen = isExchangeOpen(now);
    return quote;
}

IEXCompany profileOf(const Service &service, const Company &company)
{
    IEXCompany profile;
    profile.symbol = company.symbol;
    profile.companyName = company.name;
    profile.exchange = "Almery Stock Exchange";
    profile.industry = company.industry;
    profile.sector = company.sector;
    profile.website = QString("%1/market/%2/").arg(service.origin(), company.symbol);
    profile.companyDescription =
        QString("%1 %2. It is at home in %3, and publishes its figures each quarter.")
            .arg(company.name, company.business, company.city);
    profile.issueType = company.isFund() ? "et" : "cs";
    profile.tags = QList<QString>{company.sector, company.industry};
    profile.address = "1 Exchange Quay";
    profile.city = company.city;
    profile.country = company.country;
    profile.phone = "+00 555 0100";
    // A fund has neither a chief nor staff, so both fields stay unset for it.
    if (!company.isFund()) {
        profile.ceo = company.ceo;
        profile.employees = company.employees;
    }
    return profile;
}

IEXDividend dividendOf(const Company &company, const QDate &today)
{
    // The 15th of the latest month that divides by three. In May that is 15 March, in January 15
    // December of the year before. In the first half of such a month, the day of payment still
    // lies ahead.
    const QDate paid = QDate(today.year(), today.month(), 15).addMonths(-(today.month() % 3));
    IEXDividend dividend;
    dividend.symbol = company.symbol;
    dividend.amount = company.dividend;
    dividend.currency = "USD";
    dividend.frequency = "quarterly";
    // Both dates are counted back from the payment: for 15 June, declared on 6 May and without
    // dividend from 26 May.
    dividend.declaredDate = paid.addDays(-40).toString(Qt::ISODate);
    dividend.exDate = paid.addDays(-20).toString(Qt::ISODate);
    dividend.paymentDate = paid.toString(Qt::ISODate);
    dividend.dividendDescription = "Ordinary Shares";
    return dividend;
}

// Meant for companies with a split in the past; researchOf asks only when splitMonthsAgo is above
// 0.
IEXSplit splitOf(const Company &company, const QDate &today)
{
    IEXSplit split;
    split.symbol = company.symbol;
    // Counted back from today, so the split stays equally long ago and its date moves on with the
    // calendar.
    split.exDate = today.addMonths(-company.splitMonthsAgo).toString(Qt::ISODate);
    split.splitDescription = "2-for-1 split";
    split.fromFactor = 1;
    split.toFactor = 2;
    // From 1 share to 2, so a price from before the split is multiplied by 0.5 to compare with
    // later ones.
    split.ratio = 0.5;
    return split;
}

// Gathers all that is told about a company in one answer. The same moment goes to each part, so
// that quote, dates and news can't disagree about the hour or the day.
TickerComposite::Global researchOf(const Service &service, const Company &company, const QDateTime &now)
{
    TickerComposite::Global research;
    research.quote = quoteOf(company, dailyBars(company, now), now);
    research.company = profileOf(service, company);
    // The list is there even for a company that pays nothing: empty, not unset. Splits are treated
    // alike.
    research.dividends.emplace();
    if (company.dividend > 0)
        research.dividends->append(dividendOf(company, now.date()));
    research.splits.emplace();
    if (company.splitMonthsAgo > 0)
        research.splits->append(splitOf(company, now.date()));
    research.news.emplace();
    for (int number = 0; number < articlesEach; ++number)
        research.news->append(article(service, company, number, now));
    research.stats.emplace();
    research.stats->companyName = company.name;
    // Copied from the quote, which therefore has to be made first; the figures are then the same
    // in both.
    research.stats->marketcap = research.quote->marketCap;
    research.stats->week52High = research.quote->week52High;
    research.stats->week52Low = research.quote->week52Low;
    research.favorite = false;
    return research;
}

// The short form of a quote, from the same daily bars as in quoteOf, so the trade's price is that
// quote's latest price. It too needs two bars.
ALPSnapshot snapshotOf(const Company &company, const QDateTime &now)
{
    const QList<ALPBar> bars = dailyBars(company, now);
    ALPSnapshot snapshot;
    snapshot.symbol = company.symbol;
    snapshot.latestTrade.emplace();
    snapshot.latestTrade->t = now.toUTC().toString(Qt::ISODate);
    snapshot.latestTrade->p = bars.last().c;
    snapshot.dailyBar = bars.last();
    snapshot.prevDailyBar = bars.at(bars.size() - 2);
    return snapshot;
}

// A letter on a colour of its own.
QByteArray logoOf(const Company &company)
{
    constexpr int size = 160;
    QImage logo(size, size, QImage::Format_ARGB32_Premultiplied);
    // Steps of 37 degrees keep neighbours in the list apart: the first company has 200, the sixth
    // (185 + 200) % 360 = 25. As in pictureOf, the company must lie in companies() itself.
    const int hue = int(37 * (&company - companies().data()) + 200) % 360;
    logo.fill(QColor::fromHsl(hue, 150, 105));
    QPainter painter(&logo);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(Qt::NoPen);
    painter.setBrush(QColor::fromHsl((hue + 30) % 360, 170, 150));
    // The centre is the lower right corner, so only a quarter of the disc is seen.
    painter.drawEllipse(QPoint(size, size), size * 3 / 4, size * 3 / 4);
    QFont font("Noto Serif");
    font.setPixelSize(size * 5 / 8);
    painter.setFont(font);
    painter.setPen(Qt::white);
    painter.drawText(logo.rect(), Qt::AlignCenter, QString(QChar(company.symbol[0])));
    // The painter has to let go of the image before it is saved.
    painter.end();
    QByteArray png;
    QBuffer buffer(&png);
    logo.save(&buffer, "png");
    return png;
}

// Both parts go in as they are, markup included; nothing is escaped here.
Response html(const QString &head, const QString &body)
{
    const QString text =
        "<!doctype html><html lang=en><meta charset=utf-8>" + head +
        "<style>:root{color-scheme:light dark}body{max-width:40rem;margin:4rem auto;padding:0 "
        "1.5rem;font:1.1rem/1.6 Georgia,serif}h1{font-weight:400}img,video{width:100%}</style>" +
        body;
    return {200, text.toUtf8(), "text/html"};
}

QString meta(const char *property, const QString &content)
{
    return QString("<meta property=\"%1\" content=\"%2\">").arg(property, content);
}

Response articlePage(const Service &service, const Company &company, int number)
{
    // The article is made again from its number, so headline and summary match the news that
    // linked here, even hours later.
    const IEXNews news = article(service, company, number, QDateTime::currentDateTimeUtc());
    const QString icon = QString("/logos/iex/api/logos/%1.png").arg(company.symbol);
    const QString picture = pictureOf(service, company, number);
    const QString video = service.origin() + "/content/introduction.mp4";
    QString head =
        "<title>" + news.headline.toHtmlEscaped() + "</title><link rel=\"icon\" href=\"" + icon + "\">";
    QString body = "<h1>" + news.headline.toHtmlEscaped() + "</h1>";
    // Video and picture don't exclude each other: article 4 names both, 8 neither. Each stands in
    // the head as an Open Graph property, for programs that preview links, and in the body for
    // readers.
    if (hasVideo(number)) {
        head += meta("og:video", video);
        body += "<video controls src=\"" + video + "\"></video>";
    }
    if (!isPlain(number)) {
        head += meta("og:image", picture);
        body += "<img src=\"" + picture + "\">";
    }
    return html(head, body + "<p>" + news.summary.toHtmlEscaped() + "</p>");
}

Response sitePage(const Company &company)
{
    return html("<title>" + QString(company.name) + "</title>",
                QString("<h1>%1</h1><p>%1 %2.</p>").arg(company.name, company.business));
}

// Answers for the company that the path names, and nobody else.
template <typename Answer>
Service::Handler ofCompany(Answer answer)
{
    // The answer is copied into the handler, since the handler is called long after this function
    // has returned.
    return [answer](const Request &request) {
        // Logos are asked for as SYMBOL.png, the other paths have the bare symbol; taking the
        // ending off serves both. What findCompany returns is passed on by reference, never
        // copied, as pictureOf and logoOf rely on its address.
        const Company *company = findCompany(QString(request.arguments.first()).remove(".png"));
        return company ? answer(request, *company) : Response::refuse(404, "Unknown symbol");
    };
}

} // namespace

// The paths under /v1 name no access and get the default of Service::on. Logos, sites and articles
// are open to everyone, as they are loaded through plain links. The service is captured by
// reference, because its origin is known only once it listens.
void addMarketPaths(Service &service)
{
    service.on("GET", "/v1/research/stock/*", ofCompany([&service](const Request &, const Company &company) {
                   return Response::json(researchOf(service, company, QDateTime::currentDateTimeUtc()));
               }));
    service.on("GET", "/v1/brokerage/stock/*/snapshot",
               ofCompany([](const Request &, const Company &company) {
                   return Response::json(snapshotOf(company, QDateTime::currentDateTimeUtc()));
               }));
    service.on("GET", "/v1/brokerage/stock/*/bars",
               ofCompany([](const Request &request, const Company &company) {
                   // A request that names no timeframe is refused too, as the empty text isn't the
                   // name of the daily one.
                   if (request.query.queryItemValue("timeframe") != nameOf(Alpaca::Timeframe::daily))
                       return Response::refuse(400, "There are daily bars only");
                   return Response::json(
                       ALPBars{dailyBars(company, QDateTime::currentDateTimeUtc()), company.symbol, {}});
               }));
    service.on("GET", "/logos/iex/api/logos/*", ofCompany([](const Request &request, const Company &company) {
                   return Response::file(request, logoOf(company), "image/png");
               }),
               Access::everyone);
    service.on("GET", "/market/*",
               ofCompany([](const Request &, const Company &company) { return sitePage(company); }),
               Access::everyone);
    service.on("GET", "/market/*/news/*",
               ofCompany([&service](const Request &request, const Company &company) {
                   const int number = numberFrom(request.arguments.last());
                   // Checked before the page is made, since the number is used as an index into
                   // the headlines: 9 is the last that works.
                   return number < articlesEach ? articlePage(service, company, number)
                                                : Response::refuse(404, "No such article");
               }),
               Access::everyone);
}

} // namespace tindrel::service
