#include "support/interface.h"
#include "support/outcome.h"
#include "ui/media/view_capture.h"

#include <QTest>
#include <gtest/gtest.h>

namespace tindrel
{

TEST(ViewCapture, GivesAPictureAndADocumentOfTheSameSize)
{
    tests::QmlView window("Rectangle { width: 120; height: 80; color: \"red\" }");
    const QImage image = tests::outcome(snapshotImage(window.rootObject()));
    EXPECT_EQ(image.size(), QSize(120, 80));
    EXPECT_EQ(image.pixelColor(60, 40), QColor(Qt::red));

    const QString path = tests::outcome(renderedPdf(window.rootObject()));
    QFile file(path);
    ASSERT_TRUE(file.open(QIODevice::ReadOnly));
    EXPECT_TRUE(file.readAll().contains("/MediaBox [0 0 120.000000 80.000000]"));

    tests::QmlView reader("PdfView { width: 240; height: 160 }");
    reader.rootObject()->setProperty("url", QUrl::fromLocalFile(path));
    const auto isRed = [&] { return reader.grabWindow().pixelColor(120, 80).hsvSaturation() > 200; };
    EXPECT_TRUE(QTest::qWaitFor(isRed));
    reader.rootObject()->setProperty("url", QUrl::fromLocalFile(path + ".missing"));
    EXPECT_TRUE(tests::named(reader, "Try Again"));
}

} // namespace tindrel
