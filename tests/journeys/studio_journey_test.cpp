/*
 * Follows pictures, films and prompts from typing to the public feed and back, against a service
 * whose state and faults the tests control. makePicture() needs a signed-in application and an
 * empty library, and it leaves one picture named after the prompt; pointAt() or tabTo() then
 * brings up or reaches its buttons. Results are checked on both sides, in the local library
 * through remoteID and the image files, and in the service through its collections. Faults
 * injected into the service stand for refusals, lost answers and slowness.
 */
#include "journeys/journey.h"
#include "records/library_files.h"
#include "service/describe_picture.h"
#include "support/secret_service.h"

#include <QAccessible>

using namespace tindrel;
using namespace std::chrono_literals;

namespace
{

// Also the name under which the finished picture is found in the window.
const QString prompt = "the sea at night";

struct StudioJourney : tests::Journey {
    // GoogleTest calls this by its exact name, once before the first test of the suite. The
    // keychain is thus in place before an application starts.
    static void SetUpTestSuite() { tests::useKeychain(); }
    StudioJourney()
    {
        QDir(imageLibraryFolder()).removeRecursively();
        QDir(videoLibraryFolder()).removeRecursively();
        generation::parameters.reset();
    }

    ImageLibrary &images() { return *app->diffusion.images(); }
    // value(0) gives a default item for an empty library, so the answer is then false and not an
    // access out of range.
    bool isPublished() { return images().items().value(0).remoteID.has_value(); }

    void makePicture()
    {
        click("Generate");
        ASSERT_TRUE(reaches("generate/image"));
        click("Prompt"); // the tab that is open
        type(prompt);
        look("studio-prompt");
        press(Qt::Key_Return, Qt::ControlModifier);
        // The question about the download comes only when the model is not installed yet, which an
        // earlier test may have seen to.
        if (!app->diffusion.isModelInstalled()) {
            ASSERT_TRUE(shows("Confirm"));
            look("studio-download");
            click("Confirm");
        }
        ASSERT_TRUE(comesTrue([&] { return app->diffusion.status().state == JobStatus::inProgress; }));
        look("studio-steps");
        // Exactly one, so a second call in the same test would fail here.
        ASSERT_TRUE(comesTrue([&] { return images().count() == 1; }));
    }

    // The pointer over a picture brings up what can be done with it, once the list has found its place.
    void pointAt(const QString &name)
    {
        ASSERT_TRUE(comesTrue([&] {
            const QQuickItem *card = tests::named(*window, name);
            for (const int x : {150, 190}) // farther than a pointer trembles, wherever it was
                QTest::mouseMove(window, card->mapToScene({double(x), 150}).toPoint());
            QTest::qWait(200);
            // The list may have moved or rebuilt the item during the wait. Only when the same item
            // still has the name and is lit did the pointer arrive; otherwise the whole thing is
            // tried again.
            return card == tests::named(*window, name) && card->property("lit").toBool();
        }));
    }

    // As often as it takes.
    void tabTo(const QString &name)
    {
        // Looks before it presses, so an item that already has the focus needs no key at all. The
        // limit of 60 turns an item that can't be reached into a failure and not an endless loop.
        for (int presses = 0; presses < 60; ++presses) {
            const QAccessibleInterface *focus =
                QAccessible::queryAccessibleInterface(window->activeFocusItem());
            if (focus && focus->text(QAccessible::Name) == name)
                return;
            press(Qt::Key_Tab);
        }
        FAIL() << "The Tab key never comes to " << name.toStdString();
    }

    QList<QByteArray> uploadedPictures()
    {
        QList<QByteArray> pictures;
        // An upload whose file isn't there adds an empty entry, so the size of the list is the
        // number of uploads.
        const QJsonObject uploads = service.service.state().collection("uploads");
        for (const QString &id : uploads.keys())
            pictures.append(
                service.service.state().file(id).value_or(std::pair<QByteArray, QByteArray>()).first);
        return pictures;
    }
};

} // namespace

TEST_F(StudioJourney, FromAPromptToThePublicFeedAndBack)
{
    start();
    signIn();
    makePicture();
    pointAt(prompt);
    look("studio-card");

    click("Full Size");
    ASSERT_TRUE(comesTrue([&] { return app->presenter.overlayShown(); }));
    EXPECT_EQ(app->presenter.overlay().image.size(), QSize(512, 512));
    look("studio-full-size");
    press(Qt::Key_Escape);
    ASSERT_TRUE(comesTrue([&] { return !app->presenter.covered(); }));

    pointAt(prompt);
    click("Publish");
    ASSERT_TRUE(comesTrue([&] { return isPublished(); }));
    // Kept as a copy: the identifier is gone from the library after unpublishing, but the service
    // is asked about it then.
    const QUuid published = *images().items().first().remoteID;
    EXPECT_TRUE(service.service.state().find("images", idText(published)));
    ASSERT_EQ(uploadedPictures().size(), 1);
    EXPECT_EQ(QImage::fromData(uploadedPictures().first(), "heic").size(), QSize(512, 512));

    app->router.open("explore/image");
    ASSERT_TRUE(shows(prompt));
    look("studio-feed");
    click("Profile");
    EXPECT_TRUE(shows(prompt));
    EXPECT_TRUE(reads("9")) << "it counts";
    EXPECT_TRUE(hides("Actions")) << "nobody can block themselves";
    look("studio-own-page");

    quit();
    // There is no signing in this time: the session has to survive the restart, and so does the
    // picture's remoteID, without which the card would not offer "Unpublish".
    start();
    ASSERT_TRUE(reaches("explore/video"));
    click("Generate");
    ASSERT_TRUE(shows(prompt));
    pointAt(prompt);
    click("Unpublish");
    ASSERT_TRUE(comesTrue([&] { return !isPublished(); }));
    EXPECT_FALSE(service.service.state().find("images", idText(published)));

    pointAt(prompt);
    // Taken before the deletion, because afterwards there is no item left to ask for its file.
    const QString file = images().items().first().imageFile();
    click("Actions");
    look("studio-menu");
    click("Delete");
    ASSERT_TRUE(comesTrue([&] { return images().count() == 0; }));
    EXPECT_FALSE(QFile::exists(file));
}

TEST_F(StudioJourney, FromSigningInToAPublishedPictureWithoutAPointer)
{
    start();
    signIn();
    press(Qt::Key_2, Qt::ControlModifier);
    ASSERT_TRUE(reaches("generate/image"));
    type(prompt);
    press(Qt::Key_Return, Qt::ControlModifier);
    if (!app->diffusion.isModelInstalled()) {
        ASSERT_TRUE(shows("Confirm"));
        press(Qt::Key_Home); // Return has just asked for the picture
        press(Qt::Key_Return, Qt::ControlModifier);
    }
    ASSERT_TRUE(comesTrue([&] { return images().count() == 1; }));
    tabTo("Publish");
    look("keyboard-publish");
    press(Qt::Key_Return);
    EXPECT_TRUE(comesTrue([&] { return isPublished(); }));

    app->router.open("generate/video/advanced");
    // Adds a keyframe and gives its field the keys, so the text below belongs to the new one.
    press(Qt::Key_N, Qt::ControlModifier);
    type("the sea at dawn");
    EXPECT_EQ(app->studio.prompts.prompt(), "the sea at dawn");
    tabTo("More for keyframes");
    press(Qt::Key_Space);
    ASSERT_TRUE(shows("Clear All"));
    press(Qt::Key_Down);
    press(Qt::Key_Return);
    ASSERT_TRUE(reads("Delete all keyframes"));
    ASSERT_TRUE(hides("Clear All")); // which gives the keys back, but not from under a question
    press(Qt::Key_Home);             // Return has just chosen
    press(Qt::Key_Return, Qt::ControlModifier);
    // Deleting all keyframes still leaves one prompt to write in.
    EXPECT_TRUE(comesTrue([&] { return app->studio.prompts.count() == 1; }));

    press(Qt::Key_Escape);
    press(Qt::Key_1, Qt::ControlModifier);
    ASSERT_TRUE(reaches("explore/video"));
}

TEST_F(StudioJourney, ARefusedUploadLosesNothingAndALostAnswerDoublesNothing)
{
    // Without a number of times the fault lasts until clearFaults(), so repeated attempts fail as
    // well.
    service.service.inject("/store/*", {.status = 500});
    start();
    signIn();
    makePicture();
    pointAt(prompt);
    // The pointer is on the picture, but these keys belong to the text field. The picture has to
    // survive them, which the check for its file shows.
    press(Qt::Key_Delete); // the prompt has the focus
    press(Qt::Key_Backspace, Qt::ControlModifier);
    click("Publish");
    ASSERT_TRUE(comesTrue([&] { return app->presenter.notificationShown(); }));
    EXPECT_EQ(app->presenter.notification().headline, "Could not publish image");
    look("studio-refused");
    EXPECT_FALSE(isPublished());
    EXPECT_TRUE(QFile::exists(images().items().first().imageFile()));
    EXPECT_TRUE(shows("Publish"));

    service.service.clearFaults();
    // Removes the old notice, so that the headline read at the end can only be the new one.
    app->presenter.dismissNotification();
    const qsizetype before = service.service.state().collection("images").size();
    // The service cuts off a single answer. The client can't tell whether its picture was
    // registered and has to ask again; before + 1 shows that this made no second one.
    service.service.inject("/v1/dream/images", {.cutOff = true, .times = 1});
    pointAt(prompt);
    click("Publish");
    ASSERT_TRUE(comesTrue([&] { return isPublished(); }));
    EXPECT_EQ(service.service.state().collection("images").size(), before + 1);
    pointAt(prompt);
    EXPECT_TRUE(shows("Unpublish"));
    EXPECT_EQ(app->presenter.notification().headline, "Published to the public feed");
    look("studio-lost-answer");
}

TEST_F(StudioJourney, AWindowThatClosesByItselfWaitsForAPublication)
{
    QGuiApplication::setQuitOnLastWindowClosed(false); // the test goes on
    start();
    signIn();
    makePicture();
    pointAt(prompt);
    // The first delay keeps the upload's job alive long enough for the question to name it. The
    // second holds the registration for 4 s after that job has ended, when the window would
    // otherwise be free to close. That the picture is published in the end shows that the window
    // waited.
    service.service.inject("/store/*", {.delay = 500ms});
    service.service.inject("/v1/dream/images", {.delay = 4s}); // without a job
    click("Publish");
    ASSERT_TRUE(comesTrue([this] { return app->jobs.busy(); }));
    window->close();
    ASSERT_TRUE(reads("Still running, and lost if you quit: Uploading AI Art."));
    EXPECT_TRUE(comesTrue([this] { return !window->isVisible(); }));
    EXPECT_TRUE(isPublished());
}

TEST_F(StudioJourney, FromAPictureToAPublishedVideo)
{
    // Eight frames keep the rendering short.
    generation::frameCount.set(8);
    start();
    signIn();
    makePicture();
    pointAt(prompt);
    click("Create Video");
    ASSERT_TRUE(reaches("generate/video/advanced"));
    click("Add a keyframe");
    click("Prompt");
    type("the sea at dawn");
    look("studio-keyframes");
    press(Qt::Key_Return, Qt::ShiftModifier);
    click("Confirm");
    ASSERT_TRUE(comesTrue([&] { return app->diffusion.busy(); }));
    // While a film is being made the shortcut can't start another, but it must not fall through to
    // the text field as a line break either.
    press(Qt::Key_Return, Qt::ShiftModifier);
    EXPECT_EQ(app->studio.prompts.prompt(), "the sea at dawn") << "and no new line";
    VideoLibrary &videos = *app->diffusion.videos();
    ASSERT_TRUE(comesTrue([&] { return !app->diffusion.currentRenderURL().isEmpty(); }));
    look("studio-render");
    ASSERT_TRUE(comesTrue([&] { return videos.count() == 1; }));
    // One prompt came with the picture and one from the added keyframe.
    EXPECT_EQ(videos.items().first().prompts.size(), 2);

    // A film is named after its prompts, with an empty line between them.
    const QString name = "the sea at night\n\nthe sea at dawn";
    tests::named(*window, name)->forceActiveFocus(Qt::TabFocusReason); // scrolls to it
    look("studio-video");
    // The button that says "Offline" is the one that publishes; remoteID has a value after it.
    click("Offline");
    ASSERT_TRUE(comesTrue([&] { return videos.items().first().remoteID.has_value(); }));
    app->router.open("explore/video");
    ASSERT_TRUE(shows(name));
    pointAt(name);
    click("Actions");
    click("Remove From Public Feed");
    // Removing it on the feed's page must also clear the mark in the local library.
    ASSERT_TRUE(comesTrue([&] { return !videos.items().first().remoteID; }));
}

TEST_F(StudioJourney, ARowOfKeyframesFollowsTheWheelAndHasAMenuEverywhere)
{
    start();
    signIn();
    app->router.open("generate/video/advanced");
    ASSERT_TRUE(reaches("generate/video/advanced"));
    for (int i = 0; i < 5; ++i)
        click("Add a keyframe");
    // One keyframe is there from the start, so five more make six.
    const QQuickItem *last = tests::named(*window, "Keyframe 6");
    ASSERT_TRUE(last);
    // A point 40 below the middle of the last keyframe, worked out anew on each call because the
    // row moves.
    const auto place = [&] { return last->mapToScene({last->width() / 2, last->height() + 40}); };
    ASSERT_TRUE(comesTrue([&] { return place().x() < window->width(); }));
    look("studio-many-keyframes");

    // 100 higher than that point is 60 above the keyframe's lower edge, so the wheel turns over
    // the keyframe itself.
    const QPointF pointer = place() - QPointF(0, 100);
    const double before = place().x();
    QWheelEvent wheel(pointer, window->mapToGlobal(pointer), {}, {0, 120}, {}, {}, Qt::NoScrollPhase, false);
    QCoreApplication::sendEvent(window, &wheel);
    // A vertical turn of 120 moves the row sideways by 120, and at once, as nothing waits here.
    EXPECT_NEAR(place().x(), before + 120, 1);
    // This point lies below the keyframes and not on one, and the menu has to open there as well.
    QTest::mouseClick(window, Qt::RightButton, {}, (place() - QPointF(100, 0)).toPoint());
    EXPECT_TRUE(shows("Use Seed"));
}

TEST_F(StudioJourney, ANumberTypedInTheSettingsIsKeptHoweverTheyAreLeft)
{
    start();
    signIn();
    ASSERT_TRUE(shows("Generate"));
    generation::fps.reset();
    // Leaves the number without Return, so only leaving the page or quitting can store it.
    const auto typeRate = [&](const QString &rate) {
        app->presenter.studio.open("aiSettings");
        tests::named(*window, "Frames Per Second")->forceActiveFocus(Qt::TabFocusReason);
        type(rate);
    };
    typeRate("25");
    app->presenter.studio.open("settings");
    EXPECT_EQ(generation::fps.value(), 25);
    typeRate("26");
    // The application goes while the field still has the focus, and the number has to be stored on
    // the way out.
    quit();
    EXPECT_EQ(generation::fps.value(), 26);
    // Puts the default back, so the setting doesn't reach into other tests.
    generation::fps.reset();
}

TEST_F(StudioJourney, TheLargeEditorShowsAllOfThePromptAndMakesWayForThePalette)
{
    start();
    signIn();
    app->studio.prompts.setPrompt("a boat with two sails, orange sunset");
    app->router.open("generate/image");
    ASSERT_TRUE(shows("Prompt"));
    type(" and a lighthouse on the rocks behind it, stars");
    click("Negative prompt and styles");
    ASSERT_TRUE(shows("Generator Settings"));
    EXPECT_TRUE(comesTrue([&] {
        // The field with the focus lies two levels below the frame that shows it. If that frame is
        // at least as high as the text, no line is scrolled out of sight.
        const QQuickItem *text = window->activeFocusItem();
        return text->parentItem()->parentItem()->height() >= text->property("contentHeight").toReal();
    }));

    const QString before = app->studio.prompts.prompt();
    // The shortcut is pressed anew on each try, and the palette is checked right after it, so the
    // tries end with the press that opens it.
    ASSERT_TRUE(comesTrue([&] {
        press(Qt::Key_K, Qt::ControlModifier); // heard once the editor has opened
        return app->presenter.paletteOpen();
    }));
    type("settings");
    EXPECT_EQ(app->palette.query(), "settings");
    ASSERT_TRUE(hides("Generator Settings"));
    press(Qt::Key_Escape);
    ASSERT_TRUE(shows("Generator Settings"));
    type("!");
    // Shows two things: "settings" went to the palette alone, and the editor has the keys back
    // with the cursor at the end.
    EXPECT_EQ(app->studio.prompts.prompt(), before + "!");
}

TEST_F(StudioJourney, APictureBecomesAPromptAndThePromptAPicture)
{
    const QString predictions = "/v1/dream/predictions/clipinterrogator";
    service::State &state = service.service.state();
    QTemporaryDir folder;
    const QString file = folder.filePath("night.png");
    start();
    signIn();
    makePicture();
    pointAt(prompt);
    click("Actions");
    click("Share...");
    choose(file);
    click("Save As...");
    ASSERT_TRUE(comesTrue([&] { return QFile::exists(file); }));

    // Refuses one request only, so the later attempts get through.
    service.service.inject(predictions, {.status = 503, .times = 1});
    click("Negative prompt and styles");
    click("Prompt from an image");
    choose(file);
    click("Select Image");
    ASSERT_TRUE(reads("This picture could not be described."));
    look("image-to-text-refused");

    click("Start Over");
    choose(file);
    click("Select Image");
    // The prediction refers to an uploaded file, so once it exists the file is there to be
    // replaced.
    ASSERT_TRUE(comesTrue([&] { return !state.collection("predictions").isEmpty(); }));
    look("image-to-text-waiting");
    const QJsonObject uploads = state.collection("uploads");
    // Replaces what was uploaded with bytes that are no picture, before the service comes to read
    // it. This is a different failure from the refusal above and has its own message.
    for (const QString &id : uploads.keys())
        state.putFile(id, "lost", "image/jpeg");
    ASSERT_TRUE(reads("The picture could not be read."));

    click("Start Over");
    choose(file);
    click("Select Image");
    const QString drawing = "A lighthouse in a clear blue night";
    ASSERT_TRUE(reads(drawing));
    look("image-to-text-result");
    click("Use Prompt");
    EXPECT_FALSE(app->presenter.studio.isOpen());
    EXPECT_EQ(app->studio.prompts.prompt(), drawing);

    press(Qt::Key_Return, Qt::ControlModifier);
    ASSERT_TRUE(comesTrue([&] { return images().count() == 2; }));
    // Closes the circle: the picture made from the description is described in the same words. The
    // first item is the newest, so it is the second picture that is read.
    EXPECT_EQ(service::describePicture(QImage(images().items().first().imageFile())), drawing);
    look("image-to-text-again");
}
