/*
 * Checks the two forms that Markdown gives a text: rich text for display, in which typed HTML,
 * pictures and script links must come out as words or plain links, and the bare words for reading
 * aloud. Deeply nested quotes and lists must stay within a bound. The last test shows a
 * MarkdownText in a window and clicks its link.
 */
#include "ui/text/markdown.h"

#include "support/interface.h"

#include <QSignalSpy>
#include <QTest>
#include <gtest/gtest.h>

namespace tindrel
{

TEST(Markdown, ShowsNothingButText)
{
    // The img stands within a paragraph and the script in a block of its own, so both ways that
    // Markdown takes HTML are tried.
    const QString html =
        Markdown::html("a <img src='http://a.example/1'> b\n\n<script>alert(1)</script>\n\n"
                       "![cat](http://a.example/2) ![](http://a.example/3) [x](javascript:alert)");
    EXPECT_FALSE(html.contains("<img"));
    EXPECT_FALSE(html.contains("<script"));
    EXPECT_FALSE(html.contains("javascript:"));
    EXPECT_TRUE(html.contains("&lt;img src='http://a.example/1'&gt;"));
    EXPECT_TRUE(html.contains("&lt;script&gt;alert(1)&lt;/script&gt;"));
    EXPECT_TRUE(html.contains("<a href=\"http://a.example/2\">cat</a>"));
    // A picture without a description has its address as the link's text; an empty link could be
    // neither seen nor clicked.
    EXPECT_TRUE(html.contains("<a href=\"http://a.example/3\">http://a.example/3</a>"));
}

TEST(Markdown, IsReadAloudWithoutItsMarks)
{
    const std::pair<QString, QString> cases[] = {
        {"# Seeds\nA **seed** is a `number`.", "Seeds.\nA seed is a number."},
        {"- one\n- *two*!", "one.\ntwo!"},
        {"| a | b |\n|---|---|\n| 1 | 2 |", "a, b.\n1, 2."},
        {"[here](http://a.example) and\n![a cat](http://a.example/cat)", "here and a cat."},
        {"", ""},
    };
    for (const auto &[markdown, spoken] : cases)
        EXPECT_EQ(Markdown::spoken(markdown), spoken);
}

// The time that a layout takes doubles with each table in another, and grows with the square of any other depth.
TEST(Markdown, IsNeverDeeperThanItCanBeLaidOut)
{
    // The mark to repeat, the tag to count, and the most of them allowed: "> " a thousand times
    // over may give at most 3 tables.
    const std::tuple<QString, const char *, int> cases[] = {
        {"> ", "<table", 3}, {"> - ", "<table", 3}, {"- ", "<ul", 30}, {"* > 1. ", "<table", 3}};
    for (const auto &[mark, tag, most] : cases) {
        for (const int times : {1, 10, 20, 1000}) {
            const QString html = Markdown::html(mark.repeated(times) + "deep down");
            EXPECT_LE(html.count(tag), most) << mark.toStdString() << times;
            // What lies too deep loses its nesting, but never its words.
            EXPECT_TRUE(html.contains("deep down"));
        }
    }
}

TEST(MarkdownText, ReportsAChosenLink)
{
    tests::QmlView view("MarkdownText { width: 300; markdown: \"[there](https://example.org)\" }");
    const QSignalSpy chosen(view.rootObject(), SIGNAL(linkActivated(QString)));
    QTest::mouseClick(&view, Qt::LeftButton, {}, {12, 10});
    ASSERT_EQ(chosen.size(), 1);
    EXPECT_EQ(chosen[0][0].toString(), "https://example.org");
}

} // namespace tindrel
