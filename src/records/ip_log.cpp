#include "records/ip_log.h"

#include "core/numbers.h"

#include <QLocale>

namespace tindrel
{

namespace
{

// 13 as "13.0"
QString decimal(double number)
{
    const QString text = QString::number(number, 'f', QLocale::FloatingPointShortest);
    return text.contains('.') || !std::isfinite(number) ? text : text + ".0";
}

QString text(const QString &value)
{
    return value;
}
QString text(double value)
{
    return decimal(value);
}
QString text(qint64 value)
{
    return QString::number(value);
}
QString text(bool value)
{
    return value ? "true" : "false";
}

std::optional<double> number(const std::optional<QString> &text)
{
    return text ? numberFromText(text->toStdString()) : std::nullopt;
}

} // namespace

DisplayRows IPLog::displayRows() const
{
    DisplayRows rows;
    const auto add = [&rows](const char *title, const auto &value) {
        if (value)
            rows.append({title, text(*value)});
    };
    add("Status", status);
    add("Continent", continent);
    add("Continent Code", continentCode);
    add("Country", country);
    add("Country Code", countryCode);
    add("Region", region);
    add("Region Name", regionName);
    add("City", city);
    add("District", district);
    add("ZIP Code", zip);
    add("Latitude", lat);
    add("Longitude", lon);
    add("Timezone", timezone);
    add("UTC Offset", offset);
    add("Currency", currency);
    add("ISP", isp);
    add("Organization", org);
    add("AS Number", ipLogAs);
    add("AS Name", asname);
    add("Reverse DNS", reverse);
    add("Mobile", mobile);
    add("Proxy", proxy);
    add("Hosting", hosting);
    add("Query IP", query);
    return rows;
}

DisplayRows IPLog::summaryRows() const
{
    const auto piece = [](const char *before, const auto &value, const char *after = "") {
        return value ? before + text(*value) + after : QString();
    };
    return {{"Location", piece("", city, ", ") + piece("", regionName, ", ") + piece("", country) +
                             piece(", ", zip) + piece(". Lat: ", lat) + piece(", Lon: ", lon)},
            {"ISP", piece("Log As: ", ipLogAs, ", ") + piece("Reverse: ", reverse)}};
}

IPLog QWSIPLog::asIPLog() const
{
    IPLog log;
    log.continent = continent;
    log.country = country;
    log.city = city;
    log.lat = number(latitude);
    log.lon = number(longitude);
    log.timezone = timezone;
    if (asn)
        log.ipLogAs = QString::number(*asn);
    log.asname = asnOrganization;
    log.reverse = reverse;
    log.query = query;
    return log;
}

} // namespace tindrel
