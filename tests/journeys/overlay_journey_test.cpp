#include "journeys/journey.h"

#include "services/report_request.h"

#include <QProcess>

using namespace tindrel;

namespace
{

struct OverlayJourney : tests::Journey {
    QTemporaryDir folder;

    void SetUp() override
    {
        start();
        signIn();
    }

    QUrl clip()
    {
        const QString path = folder.filePath("clip.mp4");
        const QStringList colours{"-loglevel", "error",   "-f", "lavfi", "-i", "testsrc=s=640x360:d=3",
                                  "-pix_fmt",  "yuv420p", path};
        EXPECT_EQ(QProcess::execute("ffmpeg", colours), 0);
        return QUrl::fromLocalFile(path);
    }

    void openReport()
    {
        const Reportable photo{{"photo"}, {.title = "Harbour at dusk"}, QUuid::createUuid()};
        tindrel::openReport(app->presenter, {photo});
        ASSERT_TRUE(shows("Spam"));
    }
};

} // namespace

TEST_F(OverlayJourney, EscapeClosesWhateverCoversThePage)
{
    const QUrl files = service.address();
    Presenter &presenter = app->presenter;
    const std::pair<const char *, std::function<void()>> overlays[] = {
        {"web-page", [&] { presenter.showWebsite(files.resolved(QUrl("/website/terms"))); }},
        {"document", [&] { presenter.showPdf(files.resolved(QUrl("/content/terms.pdf"))); }},
        {"picture",
         [&] { presenter.showPicture(QImage(":/qt-project.org/imports/Tindrel/Ui/gallery/landscape.jpg")); }},
        {"video", [&] { presenter.showVideo(clip()); }},
    };
    for (const auto &[name, open] : overlays) {
        open();
        ASSERT_TRUE(shows("Close"));
        QTest::qWait(1500);
        QTest::mouseClick(window, Qt::LeftButton, {},
                          {window->width() / 2, window->height() / 2}); // takes the focus
        look(QString("30-") + name);
        press(Qt::Key_Escape);
        EXPECT_FALSE(presenter.overlayShown()) << name;
        EXPECT_TRUE(hides("Close")) << name;
        EXPECT_FALSE(app->router.canGoBack());
    }
}

TEST_F(OverlayJourney, ThanksForAReportThatWasTaken)
{
    openReport();
    EXPECT_TRUE(hides("Additional information"));
    click("Spam");
    type("Twice a day"); // where it belongs, without another click
    look("31-report");
    click("Report");
    ASSERT_TRUE(comesTrue([this] { return app->presenter.notificationShown(); }));
    EXPECT_EQ(app->presenter.notification().message, "Your report was received. Thank you.");
    const QJsonObject reports = service.service.state().collection("reports");
    ASSERT_EQ(reports.size(), 1);
    EXPECT_EQ(reports.begin()->toObject()["additionalInformation"], "Twice a day");
}

TEST_F(OverlayJourney, SaysThatAReportWasRefused)
{
    service.service.inject("/v1/moderate/report", {.status = 500});
    openReport();
    click("Other");
    click("Report");
    ASSERT_TRUE(comesTrue([this] { return app->presenter.notificationShown(); }));
    EXPECT_EQ(app->presenter.notification().notificationType, NotificationItem::error);
}
