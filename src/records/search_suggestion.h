/*
 * Reads the mixed list of a web search's suggestions into typed values and writes it back. The
 * reader picks the variant's alternative by the JSON kind of the element, and the writer encodes
 * whichever is held without a tag, so the kind alone must tell the forms apart.
 */
#pragma once

#include "core/record.h"

namespace tindrel
{

enum class GoogleSuggesttype { query };
BOOST_DESCRIBE_ENUM(GoogleSuggesttype, query)
inline constexpr std::array googleSuggesttypeTexts{
    EnumText<GoogleSuggesttype>{GoogleSuggesttype::query, "QUERY"}};
constexpr const auto &enumTexts(GoogleSuggesttype)
{
    return googleSuggesttypeTexts;
}

// What a web search says about its suggestions.
struct GoogleSearchSuggestionClass {
    std::optional<QMap<QString, bool>> googleClientdata;
    std::optional<QList<qint64>> googleSuggestrelevance;
    std::optional<QList<QList<qint64>>> googleSuggestsubtypes;
    std::optional<QList<GoogleSuggesttype>> googleSuggesttype;
    std::optional<qint64> googleVerbatimrelevance;
    bool operator==(const GoogleSearchSuggestionClass &) const = default;

    // A colon cannot stand in a C++ name, so each field is paired with the key it has in JSON.
    static constexpr RenamedKey renamedKeys[] = {
        {"googleClientdata", "google:clientdata"},
        {"googleSuggestrelevance", "google:suggestrelevance"},
        {"googleSuggestsubtypes", "google:suggestsubtypes"},
        {"googleSuggesttype", "google:suggesttype"},
        {"googleVerbatimrelevance", "google:verbatimrelevance"},
    };
};
BOOST_DESCRIBE_STRUCT(GoogleSearchSuggestionClass, (),
                      (googleClientdata, googleSuggestrelevance, googleSuggestsubtypes, googleSuggesttype,
                       googleVerbatimrelevance))

// The answer is a list of these, each in its plain form: an object, a text or a list of texts.
struct GoogleSearchSuggestionElement {
    std::variant<GoogleSearchSuggestionClass, QString, QStringList> value;
    bool operator==(const GoogleSearchSuggestionElement &) const = default;
};

template <>
struct Codec<GoogleSearchSuggestionElement> {
    static GoogleSearchSuggestionElement read(const QJsonValue &json, DateForm dates)
    {
        try {
            // An empty array also lands here, as an empty list of texts.
            if (json.isArray())
                return {decode<QStringList>(json, dates)};
            if (json.isString())
                return {json.toString()};
            // What is neither list nor text is tried as an object, so a number or null fails here
            // with a CodingError.
            return {decode<GoogleSearchSuggestionClass>(json, dates)};
        } catch (const CodingError &) {
            // This replaces the inner error, so the message no longer names the key that failed.
            throw CodingError("Wrong type for GoogleSearchSuggestionElement");
        }
    }
    static QJsonValue write(const GoogleSearchSuggestionElement &element, DateForm dates)
    {
        return std::visit([dates](const auto &value) { return encode(value, dates); }, element.value);
    }
};

} // namespace tindrel
