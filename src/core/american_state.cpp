/*
 * Turns a state into its two-letter abbreviation or its full name, and an abbreviation back into a
 * state. One table serves all three functions: the number of an enumerator is its index there. The
 * two functions that take a state index the table directly, while the search goes through it and
 * casts the index back.
 */
#include "core/american_state.h"

#include <QObject>

#include <array>

namespace tindrel
{

struct StateTexts {
    const char *abbreviation;
    const char *name;
};

// In the order of the cases.
static constexpr std::array<StateTexts, 51> texts{{
    {"AL", "Alabama"},        {"AK", "Alaska"},         {"AZ", "Arizona"},
    {"AR", "Arkansas"},       {"CA", "California"},     {"CO", "Colorado"},
    {"CT", "Connecticut"},    {"DE", "Delaware"},       {"DC", "District of Columbia"},
    {"FL", "Florida"},        {"GA", "Georgia"},        {"HI", "Hawaii"},
    {"ID", "Idaho"},          {"IL", "Illinois"},       {"IN", "Indiana"},
    {"IA", "Iowa"},           {"KS", "Kansas"},         {"KY", "Kentucky"},
    {"LA", "Louisiana"},      {"ME", "Maine"},          {"MD", "Maryland"},
    {"MA", "Massachusetts"},  {"MI", "Michigan"},       {"MN", "Minnesota"},
    {"MS", "Mississippi"},    {"MO", "Missouri"},       {"MT", "Montana"},
    {"NE", "Nebraska"},       {"NV", "Nevada"},         {"NH", "New Hampshire"},
    {"NJ", "New Jersey"},     {"NM", "New Mexico"},     {"NY", "New York"},
    {"NC", "North Carolina"}, {"ND", "North Dakota"},   {"OH", "Ohio"},
    {"OK", "Oklahoma"},       {"OR", "Oregon"},         {"PA", "Pennsylvania"},
    {"RI", "Rhode Island"},   {"SC", "South Carolina"}, {"SD", "South Dakota"},
    {"TN", "Tennessee"},      {"TX", "Texas"},          {"UT", "Utah"},
    {"VT", "Vermont"},        {"VA", "Virginia"},       {"WA", "Washington"},
    {"WV", "West Virginia"},  {"WI", "Wisconsin"},      {"WY", "Wyoming"},
}};

// The state must be one of the declared cases, since its number goes into the table unchecked.
QString abbreviation(AmericanState state)
{
    return texts[std::size_t(state)].abbreviation;
}

// The comparison is exact: "DC" is found at index 8, while "dc" or " DC" finds nothing. Inside,
// the parameter hides the function of the same name.
std::optional<AmericanState> americanState(const QString &abbreviation)
{
    for (std::size_t i = 0; i < texts.size(); ++i) {
        if (abbreviation == texts[i].abbreviation)
            return AmericanState(i);
    }
    return std::nullopt;
}

// Looks the name up at run time in the translation context "QObject"; without a translation, the
// English text of the table comes back.
QString displayName(AmericanState state)
{
    return QObject::tr(texts[std::size_t(state)].name);
}

} // namespace tindrel
