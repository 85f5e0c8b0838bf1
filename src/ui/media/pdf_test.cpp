/*
 * Drives a PdfView with mouse and keys: it selects a line by dragging, copies it, then follows a
 * link to the web and one within the document.
 */
#include "support/interface.h"

#include <QClipboard>
#include <QGuiApplication>
#include <QTest>
#include <gtest/gtest.h>

namespace tindrel
{

TEST(PdfView, TextCanBeCopiedAndLinksLeadSomewhere)
{
    tests::QmlView window(R"(PdfView {
        property url chosen
        url: "qrc:/qt-project.org/imports/Tindrel/Ui/gallery/document.pdf"
        width: 360; height: 240
        onLinkActivated: link => chosen = link
    })");
    // Nothing below makes sense without the loaded pages, so the test ends here if this fails.
    ASSERT_TRUE(window.named("Page 3"));
    const auto *pages = window.value("document").value<QQuickItem *>();

    // Along the first line, which stands 60 points below the top.
    QTest::mousePress(&window, Qt::LeftButton, {}, {34, 50});
    for (const int x : {60, 120, 183, 188, 300})
        QTest::mouseMove(&window, {x, 60});
    QTest::mouseRelease(&window, Qt::LeftButton, {}, {300, 60});
    EXPECT_EQ(pages->property("selectedText"), "A document");
    QTest::keySequence(&window, QKeySequence::Copy);
    EXPECT_EQ(QGuiApplication::clipboard()->text(), "A document");
    // Dragging must select text and not scroll the pages as well.
    EXPECT_EQ(pages->property("contentY"), 0);

    window.click("https://example.com/");
    EXPECT_EQ(window.value("chosen"), QUrl("https://example.com/"));
    window.click("Page 3");
    // The view is 240 high, so the first screenful must have gone out of sight entirely.
    EXPECT_GT(pages->property("contentY").toReal(), 240);
}

} // namespace tindrel
