/*
 * Works the picture library and the public feed through keys, clicks and the wheel, and checks
 * scrolling, focus, selection and deletion. Except for the feed, the tests call fillLibrary() and
 * then openLibrary(), so the records and picture files are in the library folder before the
 * application starts. What is on screen is read from the accessible names and places of the items,
 * through seen() and seenAtRest(), while counts come from the ImageLibrary itself. The constructor
 * empties both folders, so a test knows exactly how many pictures it began with.
 */
#include "core/files.h"
#include "journeys/journey.h"
#include "records/library_files.h"
#include "services/diffusion/model_choice.h"
#include "store/images/picture_file.h"

#include <QAccessible>
#include <QDir>

using namespace tindrel;

namespace
{

// A library that is full already.
struct ResultsJourney : tests::Journey {
    ResultsJourney()
    {
        QDir(imageLibraryFolder()).removeRecursively();
        QDir(videoLibraryFolder()).removeRecursively();
        generation::parameters.reset();
    }

    // Newest first: "picture 0", "picture 1" and so on.
    void fillLibrary(int count, const QList<AIModel> &models = {AIModel::strovian_3_0_Max})
    {
        const RecordFolder<GeneratedImage> folder(imageLibraryFolder(), "zdiff");
        QHash<AIModel, QByteArray> pictures;
        const QDateTime newest = QDateTime::currentDateTimeUtc(); // however long the drawing takes
        for (int i = 0; i < count; ++i) {
            GeneratedImage image;
            image.prompt = QString("picture %1").arg(i);
            image.negativePrompt = "blurred, dark";
            // The models take turns: with five of them, picture 0 and picture 5 share the first
            // and picture 1 has the second. The list must not be empty, as the remainder is taken
            // by its size.
            image.model = models[i % models.size()];
            // One second between neighbours gives each picture its own date, so the order by date
            // is the order of the numbers.
            image.createdDate = newest.addSecs(-i);
            // One encoded file for each model is enough: sixty pictures of one model are drawn and
            // encoded once. The reference stays valid because nothing else is inserted into the
            // hash while it is used.
            QByteArray &picture = pictures[*image.model];
            if (picture.isEmpty()) {
                QImage drawing(imageSizeOf(*image.model), QImage::Format_RGB32);
                // The lookup above has already added the entry, so size() is 1 for the first model
                // and its hue is 67; the second gets 134.
                drawing.fill(QColor::fromHsv(int(pictures.size()) * 67 % 360, 90, 190));
                picture = images::encoded(drawing, "heic", 68);
            }
            folder.save(image);
            writeFile(image.imageFile(), picture);
        }
    }

    // Call fillLibrary() before this. It waits for "picture 0", so a library without that picture
    // fails here.
    void openLibrary()
    {
        start();
        signIn();
        click("Generate");
        ASSERT_TRUE(shows("picture 0"));
    }

    // The pictures in the window, and where they are.
    QHash<QString, QPointF> seen()
    {
        // Walks the whole item tree with a list as its stack. The order of the walk doesn't
        // matter, since the result is keyed by name.
        QHash<QString, QPointF> seen;
        QList<QQuickItem *> items{window->contentItem()};
        while (!items.isEmpty()) {
            QQuickItem *item = items.takeLast();
            items.append(item->childItems());
            const QAccessibleInterface *spoken = QAccessible::queryAccessibleInterface(item);
            const QString name =
                spoken && spoken->role() == QAccessible::Button ? spoken->text(QAccessible::Name) : "";
            const QRectF place = item->mapRectToScene(item->boundingRect());
            // A picture that is only partly inside the window counts as seen. The place is its
            // upper left corner in the scene, so two results are equal only if the same pictures
            // stand in the same spots.
            if (name.startsWith("picture ") && item->isVisible() && place.intersects({{}, window->size()}))
                seen.insert(name, place.topLeft());
        }
        return seen;
    }

    QHash<QString, QPointF> seenAtRest()
    {
        // Two looks 200 ms apart must agree. std::exchange stores the new look and hands back the
        // one before, so each try compares with the last. If the list doesn't settle in time, the
        // latest look is returned all the same.
        QHash<QString, QPointF> places = seen();
        (void)comesTrue([&] {
            QTest::qWait(200);
            const auto before = std::exchange(places, seen());
            return places == before;
        });
        return places;
    }

    // Leaves the focus on the first picture, which is then out of view; two tests below depend on
    // that.
    void scrollToMiddle(const QString &first = "picture 0")
    {
        tests::named(*window, first)->forceActiveFocus(Qt::TabFocusReason);
        for (int page = 0; page < 4; ++page)
            press(Qt::Key_PageDown);
        // Nine are three rows of three, with rows that are partly visible included. Waiting for
        // the exact number also waits for the scrolling to get there.
        ASSERT_TRUE(comesTrue([&] { return seen().size() == 9 && !seen().contains(first); }));
    }

    ImageLibrary &images() { return *app->diffusion.images(); }
};

} // namespace

TEST_F(ResultsJourney, AListInItsMiddleStaysThereWhileTenPicturesAreMade)
{
    fillLibrary(60);
    GenerationParameter parameters = generation::parameters.value();
    // Two steps keep each picture short, as eleven are made here. It is set before the application
    // starts.
    parameters.stepCount = 2;
    generation::parameters.set(parameters);
    openLibrary();
    type("the sea at night");
    click("Autopilot");
    ASSERT_TRUE(shows("Confirm"));
    click("Confirm"); // the model is fetched
    // Sixty from the folder and the first new one. From here on the model is there and the
    // pictures follow one another.
    ASSERT_TRUE(comesTrue([&] { return images().count() == 61; }));

    scrollToMiddle();
    look("results-1-middle");
    const auto before = seenAtRest();
    // New pictures are named after the prompt, not "picture N", so seen() leaves them out. They
    // enter above, and without a correction each would push the older ones on by a place. The
    // count may already be ahead of the loop, hence >= and not ==.
    for (int count = 62; count <= 71; ++count) {
        ASSERT_TRUE(comesTrue([&] { return images().count() >= count; }));
        EXPECT_EQ(seen(), before) << count;
    }
    look("results-2-ten-more");
    click("Autopilot");

    app->router.open("explore/image");
    ASSERT_TRUE(card());
    press(Qt::Key_Left, Qt::AltModifier);
    // Coming back has to restore the scroll position itself, not merely the page.
    EXPECT_TRUE(comesTrue([&] { return seen() == before; }));
    look("results-3-back-again");

    // Signing out has to end the autopilot, even one that was started from code and not by the
    // button.
    app->diffusion.startAutopilot();
    app->network.session.signOut();
    EXPECT_TRUE(comesTrue([&] { return !app->diffusion.autopilot(); })) << "nobody could stop it there";
}

TEST_F(ResultsJourney, WhatThePanelCoversHearsNeitherKeysNorClicks)
{
    fillLibrary(12);
    openLibrary();
    click("Image"); // the tab, where no field takes the keys
    const QQuickItem *tile = tests::named(*window, "Noise");
    ASSERT_TRUE(tile);
    // A point 200 to the right of the tile, which the panel covers and which has a picture beneath
    // it.
    const QPoint ground = tile->mapToScene({tile->width() + 200, 30}).toPoint();
    const auto covered = seenAtRest();
    // Without a picture below the point the test would pass for the wrong reason, so this is made
    // sure of first.
    ASSERT_TRUE(std::ranges::any_of(
        covered, [&](QPointF place) { return QRectF(place, QSizeF(300, 300)).contains(ground); }));
    // Two moves, so that the pointer travels onto the spot wherever it was before.
    QTest::mouseMove(window, ground - QPoint(20, 0));
    QTest::mouseMove(window, ground);
    QTest::mouseClick(window, Qt::RightButton, {}, ground);
    press(Qt::Key_Delete);
    press(Qt::Key_O, Qt::ControlModifier);
    EXPECT_TRUE(hides("Render Details"));
    EXPECT_EQ(images().count(), 12);
    EXPECT_FALSE(app->presenter.overlayShown());
}

TEST_F(ResultsJourney, AFeedIsFoundWhereItWasLeft)
{
    start();
    signIn();
    app->router.open("explore/image");
    ASSERT_TRUE(card());
    press(Qt::Key_Down); // to the first card
    for (int page = 0; page < 3; ++page)
        press(Qt::Key_PageDown);
    // Reads the place from the paginator and not from the page, so it can still be asked for after
    // the page has been left.
    const auto shown = [&] {
        const RecordModel::Place &place = app->feeds.generatedImagePaginator.place;
        return std::pair(place.first.row(), place.y);
    };
    ASSERT_TRUE(comesTrue([&] { return shown().first > 3; }));
    look("results-8-feed");
    click("Generate");
    ASSERT_TRUE(shows("Prompt"));
    const auto left = shown(); // it may have moved on until then
    // At the top of the feed the comparison at the end would prove nothing.
    ASSERT_GT(left.first, 3);
    press(Qt::Key_Escape);
    ASSERT_TRUE(reaches("explore/image"));
    ASSERT_TRUE(card());
    look("results-9-feed-again");
    EXPECT_EQ(shown(), left);
}

TEST_F(ResultsJourney, AWheelThatTurnsFastLeadsFar)
{
    fillLibrary(60);
    openLibrary();
    const QPointF place(600, 300);
    quint64 time = 1000; // without one a wheel moves nothing
    for (int i = 0; i < 10; ++i) {
        // An angle of -120 is one notch downwards. Ten notches follow at 30 ms each, and the time
        // stamps grow by the same 30, so speed worked out from either clock agrees.
        QWheelEvent wheel(place, window->mapToGlobal(place), {}, {0, -120}, Qt::NoButton, Qt::NoModifier,
                          Qt::NoScrollPhase, false);
        wheel.setTimestamp(time += 30);
        QCoreApplication::sendEvent(window, &wheel);
        QTest::qWait(30);
    }
    // With three pictures in a row, number 12 is the first of row five.
    EXPECT_TRUE(comesTrue([&] { return seen().contains("picture 12"); })) << "the fifth row";
}

TEST_F(ResultsJourney, TenPicturesAreChosenAndDeletedTogether)
{
    fillLibrary(14);
    openLibrary();
    // Looks the picture up on each call, since its item or place may have changed since the last
    // one.
    const auto clickWithControl = [this] {
        const QPoint place = tests::named(*window, "picture 1")->mapToScene({99, 99}).toPoint();
        QTest::mouseClick(window, Qt::LeftButton, Qt::ControlModifier, place);
    };
    clickWithControl();
    ASSERT_TRUE(reads("1 selected"));
    // The first Escape only gives up the selection; the route must stay as it is.
    press(Qt::Key_Escape);
    EXPECT_TRUE(hides("Select All"));
    EXPECT_EQ(app->router.path(), "generate/image") << "a step back comes after that";

    clickWithControl();
    // The selection grows from picture 1 by nine steps to picture 10, which makes ten. Four of the
    // fourteen are left in the end.
    for (int step = 0; step < 9; ++step)
        press(Qt::Key_Right, Qt::ShiftModifier);
    ASSERT_TRUE(reads("10 selected"));
    look("results-4-chosen");
    press(Qt::Key_Delete);
    ASSERT_TRUE(reads("Delete 10 images?"));
    look("results-5-question");
    click("Confirm");
    ASSERT_TRUE(reads("10 images were deleted."));
    look("results-6-deleted");
    EXPECT_EQ(images().count(), 4);
}

TEST_F(ResultsJourney, AKeyThatIsHeldActsOnce)
{
    fillLibrary(9);
    openLibrary();
    fill("Prompt", "x");
    hold(Qt::Key_A);
    EXPECT_TRUE(reads("xaaaaaaaaaaa")) << "text is typed as ever";

    tests::named(*window, "picture 1")->forceActiveFocus(Qt::TabFocusReason);
    // Once a picture is gone the focus passes to its neighbour, so a repeated Delete that was
    // heard would take that one too. Nine must become eight and no fewer.
    hold(Qt::Key_Delete);
    ASSERT_TRUE(reads("Image was deleted."));
    EXPECT_EQ(images().count(), 8);

    // Two routes are opened so that there is more than one step to go back. A held Escape that
    // acted on each repeat would go past explore/image.
    app->router.open("explore/image");
    app->router.open("chat/assistant");
    hold(Qt::Key_Escape);
    EXPECT_EQ(app->router.path(), "explore/image");

    ASSERT_TRUE(card());
    press(Qt::Key_K, Qt::ControlModifier);
    ASSERT_TRUE(shows("search"));
    type("images");
    // The first Return runs the command and closes the palette. The repeats then arrive at the
    // page beneath, where they must not open a card.
    hold(Qt::Key_Return);
    EXPECT_FALSE(app->presenter.overlayShown());
}

TEST_F(ResultsJourney, DeleteMeansThePictureThatWasTurnedToLast)
{
    fillLibrary(30);
    openLibrary();
    const auto pointAt = [this](const QString &name) {
        const QPoint place = tests::named(*window, name)->mapToScene({99, 99}).toPoint();
        QTest::mouseMove(window, place - QPoint(20, 0));
        QTest::mouseMove(window, place);
    };
    // The count is read last, after the list has come to rest, so that a second picture lost along
    // the way would show as well.
    const auto deletes = [this](const QString &name) {
        const int count = images().count();
        press(Qt::Key_Delete);
        return hides(name) && !seenAtRest().isEmpty() && images().count() == count - 1;
    };
    // There is no change to wait for here, so the list is given time to rest before the count is
    // compared.
    const auto deletesNothing = [this] {
        const int count = images().count();
        press(Qt::Key_Delete);
        (void)seenAtRest();
        return images().count() == count;
    };

    // Pointer and focus compete, and the later of the two decides. The pointer went to picture 1
    // first and the focus to picture 0 afterwards, so Delete means 0.
    pointAt("picture 1");
    tests::named(*window, "picture 0")->forceActiveFocus(Qt::TabFocusReason);
    EXPECT_TRUE(deletes("picture 0"));
    EXPECT_TRUE(deletes("picture 1")) << "which has the focus now, not the one below the pointer";
    // Now the pointer is on 3 and the focus on 2. Leaving the list and returning by key makes the
    // focus the later one again.
    pointAt("picture 3");
    press(Qt::Key_Backtab, Qt::ShiftModifier); // beyond the page, and back
    press(Qt::Key_Tab);
    EXPECT_TRUE(deletes("picture 2"));

    pointAt("picture 4");
    QWindow other;
    other.create();
    other.show();
    // Goes to another window and back, as Alt+Tab does. The release of Tab that reaches the window
    // afterwards must not count as turning to the keys, so the pointer still decides and picture 4
    // goes.
    for (QWindow *next : {&other, static_cast<QWindow *>(window)}) {
        next->requestActivate();
        ASSERT_TRUE(QTest::qWaitForWindowActive(next));
    }
    (void)seenAtRest();
    QTest::keyRelease(window, Qt::Key_Tab); // of Alt+Tab
    EXPECT_TRUE(deletes("picture 4"));
    EXPECT_TRUE(deletesNothing()) << "the next one has slid below the pointer by itself";
    // Picture 5 has taken the place of picture 4, where the pointer stood at 99. Going to 102 is a
    // move of 3, too little to count as pointing at something.
    QTest::mouseMove(window, tests::named(*window, "picture 5")->mapToScene({102, 99}).toPoint());
    EXPECT_TRUE(deletesNothing()) << "which trembles";

    // Pictures 0, 1, 2 and 4 are gone by now, so picture 3 is the first in the list.
    scrollToMiddle("picture 3");
    EXPECT_TRUE(deletesNothing()) << "the one with the focus is out of view";
}

TEST_F(ResultsJourney, PicturesGoByRightClickInOnePlaceWhileTheRingIsElsewhere)
{
    fillLibrary(30);
    openLibrary();
    scrollToMiddle(); // away from the ring
    const QPoint place(window->width() - 200, window->height() / 3);
    // Gives the number of the picture under the fixed point, 13 for "picture 13", or -1 when none
    // is there.
    const auto pictureThere = [&] {
        const auto places = seenAtRest();
        const auto isThere = [&](const QString &name) {
            return QRectF(places[name], tests::named(*window, name)->size()).contains(place);
        };
        const QStringList names = places.keys();
        const auto found = std::ranges::find_if(names, isThere);
        return found == names.end() ? -1 : found->section(' ', 1).toInt();
    };
    const int first = pictureThere();
    // Rules out -1 and also picture 0, which holds the focus.
    ASSERT_GT(first, 0);
    // Each deletion moves the following picture into the same spot. If 13 was there, 14 to 17
    // follow, and 30 less four are 26.
    for (int next = first + 1; next <= first + 4; ++next) {
        QTest::mouseClick(window, Qt::RightButton, {}, place);
        click("Delete");
        EXPECT_EQ(pictureThere(), next);
    }
    EXPECT_EQ(images().count(), 26);
}

TEST_F(ResultsJourney, EachPictureHasItsShape)
{
    fillLibrary(12, {AIModel::strovian_3_0_Max, AIModel::strovian_3_0_512x768_Max,
                     AIModel::strovian_3_0_1024x512_Max, AIModel::strovian_3_0_768x512_Max,
                     AIModel::strovian_3_0_Max});
    openLibrary();
    // Picture 1 has the second model of the list, 512 wide and 768 high: 768 / 512 = 1.5.
    const QSizeF size = tests::named(*window, "picture 1")->size();
    EXPECT_NEAR(size.height() / size.width(), 1.5, 0.01);
    tests::named(*window, "picture 1")->forceActiveFocus(Qt::TabFocusReason);
    look("results-7-shapes");
}

TEST_F(ResultsJourney, ATypedNameIsEnoughToSaveAPicture)
{
    fillLibrary(1);
    openLibrary();
    tests::named(*window, "picture 0")->forceActiveFocus(Qt::TabFocusReason);
    click("Actions");
    click("Share...");
    // The answer for the file dialog is given before the click that asks for it. It has no suffix
    // and no folder, and ends up as boat.png in the home folder.
    choose("boat");
    click("Save As...");
    ASSERT_TRUE(reads("Saved"));
    EXPECT_TRUE(QFile::exists(QDir::home().filePath("boat.png")));
}
