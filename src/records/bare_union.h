#pragma once

#include "core/record.h"

namespace tindrel
{

// A tagged union whose key holds the payload itself, without the usual object around it: {"emoji":"x"}.
// Each case is a described struct of one member. Of several known keys the first case counts.
template <typename Union>
struct BareUnion;

template <typename... Cases>
struct BareUnion<std::variant<Cases...>> {
    using Union = std::variant<Cases...>;

    static Union read(const QJsonValue &json, DateForm dates, const char *noKnownKey)
    {
        if (!json.isObject())
            detail::failType("an object", json);
        const QJsonObject object = json.toObject();
        Union result;
        if (!(readCase<Cases>(object, dates, result) || ...))
            throw CodingError(noKnownKey);
        return result;
    }

    static QJsonValue write(const Union &value, DateForm dates)
    {
        return std::visit(
            [dates]<typename Case>(const Case &payload) {
                return QJsonObject{{Case::caseName, encode(payload.*member<Case>(), dates)}};
            },
            value);
    }

private:
    template <typename Case>
    static constexpr auto member()
    {
        return boost::mp11::mp_first<detail::Members<Case>>::pointer;
    }

    template <typename Case>
    static bool readCase(const QJsonObject &object, DateForm dates, Union &result)
    {
        const QJsonValue json = object.value(QLatin1String(Case::caseName));
        if (json.isUndefined())
            return false;
        Case payload;
        using Payload = std::remove_cvref_t<decltype(payload.*member<Case>())>;
        payload.*member<Case>() =
            detail::at(QString(Case::caseName), [&] { return decode<Payload>(json, dates); });
        result = std::move(payload);
        return true;
    }
};

} // namespace tindrel
