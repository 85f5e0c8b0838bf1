#pragma once

#include "records/market/composites.h"

namespace tindrel
{

enum class ColorIndicator { green, red, neutral };
BOOST_DESCRIBE_ENUM(ColorIndicator, green, red, neutral)

// One line of the page: a key and its value, coloured when it says that something rises or falls.
struct Figure {
    QString key; // empty where it goes on from the line above
    QString value;
    ColorIndicator colorIndicator = ColorIndicator::neutral;
    QUrl url = {}; // that it leads to
    bool operator==(const Figure &) const = default;
};
BOOST_DESCRIBE_STRUCT(Figure, (), (key, value, colorIndicator, url))

ColorIndicator indicatorOf(const std::optional<double> &change);

// "+1.23% | +1.50"
QString changeText(const IEXQuote &quote);

// What is absent has no line.
QList<QList<Figure>> figuresOf(const IEXQuote &quote); // in four columns
QList<Figure> figuresOf(const IEXDividend &dividend);
QList<Figure> classificationOf(const IEXCompany &company);
QList<Figure> contactOf(const IEXCompany &company);

// The company's site: as it can be opened (empty when it can't), and as it is shown.
QUrl websiteOf(const IEXCompany &company);
QString shortAddress(const QString &website);

// The research of a symbol as its page shows it.
struct TickerDetails {
    bool hasQuote = false;
    QString quoteName; // as the quote calls the company
    QString exchange;
    QString price;
    QString change;
    ColorIndicator colorIndicator = ColorIndicator::neutral; // of the price and its change
    QList<QList<Figure>> quote;

    QList<Figure> dividend;

    bool hasCompany = false;
    QString companyName;
    QString companyDescription;
    QList<Figure> classification;
    QList<Figure> contact;

    static TickerDetails of(const TickerComposite::Global &research);
};
BOOST_DESCRIBE_STRUCT(TickerDetails, (),
                      (hasQuote, quoteName, exchange, price, change, colorIndicator, quote, dividend,
                       hasCompany, companyName, companyDescription, classification, contact))

QString ageText(const QDateTime &published, const QDateTime &now); // "3 hours ago"

} // namespace tindrel
