/*
 * Turns market records into the texts, colours and links that a page shows. Figures gathers the
 * lines and drops those without a value, so the functions built on it can list their fields
 * without checking each one. TickerDetails::of() brings the parts together for one symbol, and two
 * flags tell whether a quote and a company were there at all. The remaining helpers format web
 * addresses and the age of an article.
 */
#include "features/market/figures.h"

#include "core/formats.h"
#include "core/web_address.h"

#include <QRegularExpression>

namespace tindrel
{
namespace
{

QString twoDecimals(double value)
{
    return fixedDecimalText(value, 2);
}

QString withPlus(double value)
{
    // A negative number brings its own sign, and zero gets none.
    return (value > 0 ? "+" : "") + twoDecimals(value);
}

QString percent(double fraction)
{
    return twoDecimals(fraction * 100) + '%';
}

// The lines of a record, one after the other.
class Figures
{
public:
    // An absent value adds nothing and never reaches the formatter; the chain goes on either way.
    template <typename T, typename Text>
    Figures &add(const QString &key, const std::optional<T> &value, Text text,
                 ColorIndicator indicator = ColorIndicator::neutral)
    {
        return value ? add({key, text(*value), indicator}) : *this;
    }
    // An absent text becomes an empty one, which the overload for a whole figure then drops.
    Figures &add(const QString &key, const std::optional<QString> &value)
    {
        return add({key, value.value_or("")});
    }
    Figures &add(const Figure &figure)
    {
        // Trimming is just for the test: a value of blanks is dropped, while any other is stored
        // as it came.
        if (!figure.value.trimmed().isEmpty())
            m_figures.append(figure);
        return *this;
    }

    // Lets a chain of add() calls be returned or listed directly as a QList.
    operator QList<Figure>() const { return m_figures; }

private:
    QList<Figure> m_figures;
};

} // namespace

ColorIndicator indicatorOf(const std::optional<double> &change)
{
    if (!change || *change == 0)
        return ColorIndicator::neutral;
    return *change < 0 ? ColorIndicator::red : ColorIndicator::green;
}

QString changeText(const IEXQuote &quote)
{
    // changePercent is a fraction, so 0.0123 is shown as +1.23%, while change is shown as it is.
    // Absent values count as 0.
    return withPlus(quote.changePercent.value_or(0) * 100) + "% | " + withPlus(quote.change.value_or(0));
}

QList<QList<Figure>> figuresOf(const IEXQuote &quote)
{
    // A column whose values are all absent stays as an empty list, so the others keep their index.
    return {Figures().add("Open", quote.quoteOpen, twoDecimals).add("High", quote.high, twoDecimals),
            Figures().add("Low", quote.low, twoDecimals).add("Close", quote.close, twoDecimals),
            Figures()
                .add("52 week high", quote.week52High, twoDecimals)
                .add("52 week low", quote.week52Low, twoDecimals),
            Figures()
                .add("Year to date", quote.ytdChange, percent, indicatorOf(quote.ytdChange))
                .add("Market Cap", quote.marketCap, abbreviatedText)};
}

QList<Figure> figuresOf(const IEXDividend &dividend)
{
    return Figures()
        .add("Amount", dividend.amount, twoDecimals)
        .add("Frequency", dividend.frequency)
        .add("Declared Date", dividend.declaredDate)
        .add("Payment Date", dividend.paymentDate)
        .add("Description", dividend.dividendDescription);
}

QList<Figure> classificationOf(const IEXCompany &company)
{
    // An empty list of tags joins to an empty text and so gets no line.
    const auto oneALine = [](const QList<QString> &tags) { return tags.join('\n'); };
    return Figures()
        .add("Sector", company.sector)
        .add("Industry", company.industry)
        .add("Employees", company.employees, abbreviatedText)
        .add("CEO", company.ceo)
        .add("Tags", company.tags, oneALine);
}

QList<Figure> contactOf(const IEXCompany &company)
{
    QStringList place{company.city.value_or(""), company.state.value_or("")};
    // Without this, a missing city or state would leave a stray comma.
    place.removeAll("");
    // An empty key continues the address above. When the address itself is absent, the first of
    // these lines stands without a heading.
    return Figures()
        .add({"Website", shortAddress(company.website.value_or("")), ColorIndicator::neutral,
              websiteOf(company)})
        .add("Address", company.address)
        .add("", company.address2)
        .add("", place.join(", "))
        .add("", company.country)
        .add("Phone", company.phone);
}

// The record's own name, or else the other's.
static QString nameOf(const auto &record, const auto &other)
{
    // An empty name counts as a missing one, so the other record is asked in both cases.
    const QString name = record.companyName.value_or(QString());
    return name.isEmpty() ? other.companyName.value_or(QString()) : name;
}

TickerDetails TickerDetails::of(const TickerComposite::Global &research)
{
    // Empty records stand in for absent ones, so that the functions below need no case of their
    // own. The change then reads "0.00% | 0.00", which is why hasQuote is needed to tell the
    // difference.
    const IEXQuote quote = research.quote.value_or(IEXQuote());
    const IEXCompany company = research.company.value_or(IEXCompany());
    // first() must not be called on an empty list; of several dividends just the first is shown.
    const bool paysDividend = research.dividends && !research.dividends->isEmpty();
    return {.hasQuote = research.quote.has_value(),
            .quoteName = nameOf(quote, company),
            .exchange = quote.primaryExchange.value_or(QString()),
            .price = quote.latestPrice ? twoDecimals(*quote.latestPrice) : QString(),
            .change = changeText(quote),
            .colorIndicator = indicatorOf(quote.change),
            .quote = figuresOf(quote),
            .dividend = paysDividend ? figuresOf(research.dividends->first()) : QList<Figure>(),
            .hasCompany = research.company.has_value(),
            .companyName = nameOf(company, quote),
            .companyDescription = company.companyDescription.value_or(QString()),
            .classification = classificationOf(company),
            .contact = contactOf(company)};
}

QUrl websiteOf(const IEXCompany &company)
{
    const QString website = company.website.value_or(QString()).trimmed();
    // A bare "acme.com" gets https in front. An address that names a scheme keeps it, and
    // webAddressOrEmpty() decides whether it can be opened. A blank one stays empty, since a
    // prefix would make it look like an address.
    const bool hasScheme = website.contains("://");
    return webAddressOrEmpty(hasScheme || website.isEmpty() ? website : "https://" + website);
}

QString shortAddress(const QString &website)
{
    static const QRegularExpression ends(R"(^(?:https?://)?(?:www\.)?|/+$)");
    return QString(website).remove(ends);
}

QString ageText(const QDateTime &published, const QDateTime &now)
{
    // A time in the future counts as now. Divisions round down throughout: 90 minutes are 1 hour,
    // and 49 hours are 2 days.
    const qint64 minutes = std::max<qint64>(0, published.secsTo(now) / 60);
    if (minutes >= 24 * 60)
        return QString("%1 days ago").arg(minutes / (24 * 60));
    if (minutes >= 60)
        return QString("%1 hours ago").arg(minutes / 60);
    return QString("%1 minutes ago").arg(minutes);
}

} // namespace tindrel
