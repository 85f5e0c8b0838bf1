/*
 * Checks that a whole answer survives reading and writing, and that elements of a wrong kind are
 * refused.
 */
#include "records/search_suggestion.h"

#include <gtest/gtest.h>

namespace tindrel
{

TEST(SearchSuggestion, KeepsEachPlainForm)
{
    // The keys are in alphabetical order, as QJsonObject keeps them, so the written text can match
    // byte for byte.
    const QByteArray answer =
        R"(["te",["tea","tent"],[],{"google:clientdata":{"bpc":false},"google:suggestrelevance":[601,600],)"
        R"("google:suggestsubtypes":[[512],[]],"google:suggesttype":["QUERY"],"google:verbatimrelevance":1300}])";
    const auto elements = fromJson<QList<GoogleSearchSuggestionElement>>(answer);
    ASSERT_EQ(elements.size(), 4);
    EXPECT_EQ(elements[0].value.index(), 1);
    EXPECT_EQ(elements[1].value.index(), 2);
    EXPECT_EQ(elements[2].value.index(), 2);
    EXPECT_EQ(elements[3].value.index(), 0);
    EXPECT_EQ(toJson(elements), answer);

    // The last one fails on case: the value is spelled "QUERY" in JSON.
    for (const QByteArray wrong : {"1", "null", "[1]", R"({"google:suggesttype":["query"]})"})
        EXPECT_THROW(fromJson<GoogleSearchSuggestionElement>(wrong), CodingError) << wrong.constData();
}

} // namespace tindrel
