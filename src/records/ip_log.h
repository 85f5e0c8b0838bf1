#pragma once

#include "records/app_name.h"
#include "records/display_rows.h"

namespace tindrel
{

// Where an address lies and who holds it, as a look-up found it.
struct IPLog {
    std::optional<QString> status;
    std::optional<QString> continent;
    std::optional<QString> continentCode;
    std::optional<QString> country;
    std::optional<QString> countryCode;
    std::optional<QString> region;
    std::optional<QString> regionName;
    std::optional<QString> city;
    std::optional<QString> district;
    std::optional<QString> zip;
    std::optional<double> lat;
    std::optional<double> lon;
    std::optional<QString> timezone;
    std::optional<qint64> offset; // from UTC
    std::optional<QString> currency;
    std::optional<QString> isp;
    std::optional<QString> org;
    std::optional<QString> ipLogAs; // number of the autonomous system
    std::optional<QString> asname;
    std::optional<QString> reverse;
    std::optional<bool> mobile;
    std::optional<bool> proxy;
    std::optional<bool> hosting;
    std::optional<QString> query; // the address

    bool operator==(const IPLog &) const = default;
    static constexpr RenamedKey renamedKeys[] = {{"ipLogAs", "as"}};

    DisplayRows displayRows() const;
    DisplayRows summaryRows() const;
};
BOOST_DESCRIBE_STRUCT(IPLog, (),
                      (status, continent, continentCode, country, countryCode, region, regionName, city,
                       district, zip, lat, lon, timezone, offset, currency, isp, org, ipLogAs, asname,
                       reverse, mobile, proxy, hosting, query))

// The same from another source.
struct QWSIPLog {
    std::optional<QString> country;
    std::optional<QString> stateprov;
    std::optional<QString> stateprovCode;
    std::optional<QString> city;
    std::optional<QString> latitude;
    std::optional<QString> longitude;
    std::optional<QString> continent;
    std::optional<QString> timezone;
    std::optional<qint64> usMetroCode;
    std::optional<qint64> accuracyRadius;
    std::optional<qint64> asn;
    std::optional<QString> asnOrganization;
    std::optional<QString> asnNetwork;
    std::optional<QString> reverse;
    std::optional<QString> query;

    bool operator==(const QWSIPLog &) const = default;

    IPLog asIPLog() const;
};
BOOST_DESCRIBE_STRUCT(QWSIPLog, (),
                      (country, stateprov, stateprovCode, city, latitude, longitude, continent, timezone,
                       usMetroCode, accuracyRadius, asn, asnOrganization, asnNetwork, reverse, query))

// Who connected, and from where.
namespace OrbiskIPLog
{

struct Micro {
    std::optional<QUuid> id;
    std::optional<double> latitude;
    std::optional<double> longitude;
    std::optional<QString> username;
    std::optional<QString> profilePicURL;
    std::optional<QDateTime> lastConnected;
    std::optional<QString> name;
    std::optional<QUuid> userID;
    AppName appName;

    bool operator==(const Micro &) const = default;
};
BOOST_DESCRIBE_STRUCT(Micro, (),
                      (id, latitude, longitude, username, profilePicURL, lastConnected, name, userID,
                       appName))

struct Global {
    IPLog ipLog;
    Micro micro;

    bool operator==(const Global &) const = default;
};
BOOST_DESCRIBE_STRUCT(Global, (), (ipLog, micro))

} // namespace OrbiskIPLog

} // namespace tindrel
