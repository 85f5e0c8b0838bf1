#include "core/text.h"

#include "core/error.h"

#include <QStringList>
#include <gtest/gtest.h>

namespace tindrel
{

TEST(Text, NamesAddressesAndWords)
{
    EXPECT_EQ(camelCased("user name"), "userName");
    EXPECT_EQ(camelCased("_private"), "Private");
    EXPECT_EQ(spacedWords("newYork"), "New York");
    EXPECT_EQ(withoutHtmlTagsAndScheme("<a href=\"#\">http://a.org</a> or <i>b.org</i>"), "a.org or b.org");
    EXPECT_EQ(phoneNumberText("5551234567"), "(555) 123-4567");
    EXPECT_TRUE(isValidEmail("a@b.cd"));
    for (const char *text : {"a@b.c", " a@b.cd", "a@b.cd\n", "a b@c.de"})
        EXPECT_FALSE(isValidEmail(text)) << text;
    EXPECT_EQ(hmacText("what do ya want for nothing?", "Jefe", QCryptographicHash::Sha256),
              "5bdcc146bf60754e6a042426089575c75a003f089d2739839dec58b964ec3843");
}

TEST(Text, CharactersAreWhatPeopleSee)
{
    EXPECT_EQ(characters("é👍🏽🇳🇴1️⃣नि"), QStringList({"é", "👍🏽", "🇳🇴", "1️⃣", "नि"}));
    EXPECT_EQ(characters(""), QStringList());
}

TEST(Text, JsonIsIndentedForPeople)
{
    EXPECT_EQ(prettyPrintedJson(R"({"a":[1]})"), "{\n    \"a\": [\n        1\n    ]\n}\n");
    EXPECT_THROW(prettyPrintedJson("no JSON"), Error);
}

} // namespace tindrel
