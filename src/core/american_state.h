/*
 * Declares the states and the capital's district as an enumeration that can be walked at compile
 * time, with conversions to and from text.
 */
#pragma once

#include <QString>
#include <boost/describe/enum.hpp>
#include <optional>

namespace tindrel
{

// The cases count from 0 without gaps and index the table in american_state.cpp, so a case added
// or moved here needs the same change there.
BOOST_DEFINE_ENUM_CLASS(AmericanState, alabama, alaska, arizona, arkansas, california, colorado, connecticut,
                        delaware, districtOfColumbia, florida, georgia, hawaii, idaho, illinois, indiana,
                        iowa, kansas, kentucky, louisiana, maine, maryland, massachusetts, michigan,
                        minnesota, mississippi, missouri, montana, nebraska, nevada, newHampshire, newJersey,
                        newMexico, newYork, northCarolina, northDakota, ohio, oklahoma, oregon, pennsylvania,
                        rhodeIsland, southCarolina, southDakota, tennessee, texas, utah, vermont, virginia,
                        washington, westVirginia, wisconsin, wyoming)

QString abbreviation(AmericanState state); // "DC"
// Empty for a text that is not exactly one of the abbreviations, the empty text included.
std::optional<AmericanState> americanState(const QString &abbreviation);
QString displayName(AmericanState state); // "District of Columbia"

} // namespace tindrel
