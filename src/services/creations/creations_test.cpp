/*
 * Drives Creations against a test service of its own and real library folders, then checks what
 * the service holds, what the library holds and what the user was told. The calls on Creations
 * only start a run, so a test waits for its end with finish() before it looks at the result. Lost
 * answers and refusals come from faults injected into the service ahead of the call. An
 * application that dies in the middle is played by a second Creations that is destroyed while its
 * request is open, after which the one of the fixture takes the part of the next run.
 */
#include "services/creations/creations.h"

#include "core/files.h"
#include "core/id.h"
#include "core/paths.h"
#include "records/library_files.h"
#include "service/fresh_service.h"
#include "services/diffusion/diffusion_engine.h"
#include "services/diffusion/vision_models.h"
#include "services/downloads.h"
#include "services/heavy_models.h"
#include "services/network.h"
#include "services/presenter.h"
#include "store/images/picture_file.h"
#include "store/video/video_writer.h"
#include "support/outcome.h"
#include "support/secret_service.h"

#include <QDir>
#include <QTest>
#include <gtest/gtest.h>

namespace tindrel
{
namespace
{

// One flat colour, so only the side makes a difference: 64 is quick to handle, 3000 keeps a
// publication busy for a while.
QImage picture(int side)
{
    QImage image(side, side, QImage::Format_RGB32);
    image.fill(Qt::darkCyan);
    return image;
}

// The members are built in the order they stand in, before the body of the constructor runs, and
// destroyed in reverse. So creations, which is given references to most of the others, has to stay
// the last one.
struct CreationsTest : testing::Test {
    CreationsTest()
    {
        tests::usePrivateBus();
        // The folders outlast a test, so whatever an earlier one left is cleared. Removing takes
        // the folder itself too, which is why it is made again.
        for (const QString &folder : {imageLibraryFolder(), videoLibraryFolder()}) {
            QDir(folder).removeRecursively();
            QDir().mkpath(folder);
        }
        // A note left by an earlier test would be looked up in this one. The folder is not made
        // again here, and one test relies on that to put a file in its place.
        QDir(changes).removeRecursively();
        tests::outcome(network.session.signIn(service::sampleEmail, service::samplePassword));
    }

    // Gives back a copy from before any publication, which never gets a remoteID. What became of
    // the picture since is seen through image().
    GeneratedImage makeImage(int side = 64)
    {
        GeneratedImage image;
        image.prompt = "a boat";
        writeFile(image.imageFile(), images::encoded(picture(side), "heic", 68));
        engine.images()->save(image);
        return image;
    }

    // The 12 frames, with 12 given to the writer, come out as one second, and the word
    // "equirectangular" in the prompt makes it a 360° video. AVideoGoesUpWithItsPreviewsOrNotAtAll
    // checks both in the published record, so changes here show up there.
    GeneratedVideo::Micro makeVideo()
    {
        GeneratedVideo::Micro video;
        video.id = QUuid::createUuid();
        video.prompts = QList{PromptSet{"equirectangular boats", {}}};
        VideoWriter writer({{64, 64}, 12, *video.videoFile()});
        for (int frame = 0; frame < 12; ++frame)
            writer.append(picture(64));
        writer.finish();
        writeFile(*video.thumbnailFile(), images::encoded(picture(64), "jpeg", 80));
        writeFile(*video.initThumbnailFile(), images::encoded(picture(64), "jpeg", 80));
        engine.videos()->save(video);
        return video;
    }

    // Turns the event loop until the run has ended, and returns at once if there is none. A
    // timeout ends only this function: the failure is recorded, but the test goes on. Faults with
    // a delay of one minute outlast these 30 seconds on purpose, so a run that waits for such an
    // answer fails here.
    void finish(const Creation &creation)
    {
        ASSERT_TRUE(QTest::qWaitFor([&] { return !creations.isWorkingOn(creation); }, 30'000));
    }

    // Looks into the library anew with each call and needs at least one item there. A test that
    // wants an earlier state later on has to copy it first.
    const GeneratedImage &image() { return engine.images()->items().first(); }
    const GeneratedVideo::Micro &video() { return engine.videos()->items().first(); }
    // Counts what has arrived, even while its answer is held back. The path is a prefix:
    // "/v1/dream/images" also covers the deletion of a single picture below it, and "/v1/" covers
    // both feeds.
    int requests(const QByteArray &method, const QString &path)
    {
        return int(std::ranges::count_if(service->received(), [&](const service::Request &request) {
            return request.method == method && request.path.startsWith(path);
        }));
    }

    // Both are needed even if a test has only pictures, as open changes are settled only once the
    // libraries are read and somebody is signed in.
    void readLibraries() // as after a start
    {
        tests::outcome(engine.images()->load());
        tests::outcome(engine.videos()->load());
    }

    // Loading after the removal empties the lists in memory as well, otherwise the engine would
    // still know what is gone from the disk.
    void forgetLibraries() // as on another machine
    {
        for (const QString &folder : {imageLibraryFolder(), videoLibraryFolder()})
            QDir(folder).removeRecursively();
        readLibraries();
    }

    // Holds a note for each change of the feed whose end isn't known yet. When it is empty,
    // nothing is left to look up.
    const QString changes = paths::state() + "/feed-changes";
    service::FreshService service;
    Network network;
    JobBoard jobs;
    Uploads uploads{network.client, jobs};
    Downloads downloads{jobs};
    Presenter presenter;
    HeavyModels models;
    DiffusionEngine engine{jobs, models};
    Creations creations{network.client, network.session, uploads, downloads, engine, presenter};
};

} // namespace

// All three calls come before the event loop turns again, so the first must have entered its run
// by the time it returns. If the deletion got through, image() would have nothing to give.
TEST_F(CreationsTest, APictureIsPublishedOnceHoweverOftenItIsAsked)
{
    const GeneratedImage made = makeImage();
    creations.publish(made);
    creations.publish(made);
    creations.remove({made}); // not while it is on its way
    finish(made);
    EXPECT_EQ(requests("POST", "/v1/dream/images"), 1);
    ASSERT_TRUE(image().remoteID);
    const auto published = service->state().find("images", idText(*image().remoteID));
    ASSERT_TRUE(published);
    EXPECT_EQ(published->value("record")["remoteImageURL"].toString(), *image().remoteImageURL);
}

// The service takes the picture in although its answer is cut off, so sending it again would make
// it public twice. The first look at the feed fails as well, and success may be told only when a
// later look finds the picture.
TEST_F(CreationsTest, APictureWhoseAnswerIsLostIsPublicOnce)
{
    const GeneratedImage made = makeImage();
    service->inject("/v1/dream/images", {.cutOff = true, .times = 1});
    service->inject("/v1/aiart/user/*",
                    {.cutOff = true, .times = 1}); // and the line stays broken for a while
    creations.publish(made);
    finish(made);
    EXPECT_EQ(presenter.notification().headline, "Published to the public feed");
    ASSERT_TRUE(image().remoteID);
    EXPECT_TRUE(service->state().find("images", idText(*image().remoteID)));
    EXPECT_EQ(requests("POST", "/v1/dream/images"), 1);
}

// The search has to begin at the moment the answer got lost. Counted from the time of the note,
// which is set back by an hour here, the picture would seem too new or the wait long over.
TEST_F(CreationsTest, ALostPublicationIsLookedForFromWhenItGotLost)
{
    const GeneratedImage made = makeImage();
    // The half second leaves time to change the note while the request is still open.
    service->inject("/v1/dream/images",
                    {.delay = std::chrono::milliseconds(500), .cutOff = true, .times = 1});
    service->inject("/v1/aiart/user/*", {.cutOff = true, .times = 2});
    creations.publish(made);
    ASSERT_TRUE(QTest::qWaitFor([&] { return requests("POST", "/v1/dream/images") == 1; }));
    for (const QFileInfo &note : QDir(changes).entryInfoList(QDir::Files)) { // the upload took a long time
        QFile file(note.filePath());
        // Setting the time needs an open file, and ReadWrite leaves the content as it is, where
        // WriteOnly alone would empty it.
        ASSERT_TRUE(file.open(QIODevice::ReadWrite));
        file.setFileTime(note.lastModified().addSecs(-3600), QFileDevice::FileModificationTime);
    }
    finish(made);
    EXPECT_EQ(presenter.notification().headline, "Published to the public feed");
    EXPECT_TRUE(image().remoteID);
}

TEST_F(CreationsTest, ABrokenUpscalerEndsThePublicationWithItsReason)
{
    const QString upscaler = vision::modelFolder("realesrgan512");
    // An empty folder passes for an installed model that can't be loaded.
    QDir().mkpath(upscaler);
    const GeneratedImage made = makeImage(512);
    creations.publish(made);
    finish(made);
    EXPECT_EQ(presenter.notification().headline, "Could not publish image");
    // A null QString equals an empty one, so this asks for a message with words in it.
    EXPECT_NE(presenter.notification().message, QString());
    QDir(upscaler).removeRecursively();
}

// Two things are checked at once: the notes survive the Creations that wrote them, and they are
// settled although somebody else is signed in by then.
TEST_F(CreationsTest, WhatWasOnItsWayWhenARunEndedIsLookedUpByTheNext)
{
    const GeneratedImage image = makeImage();
    const GeneratedVideo::Micro video = makeVideo();
    {
        Creations killed{network.client, network.session, uploads, downloads, engine, presenter};
        for (const QString &feed : {"/v1/dream/images", "/v1/escape/videos"})
            service->inject(feed, {.delay = std::chrono::minutes(1), .times = 1});
        killed.publish(image);
        killed.publish(video);
        ASSERT_TRUE(QTest::qWaitFor([&] {
            return requests("POST", "/v1/dream/images") + requests("POST", "/v1/escape/videos") == 2;
        }));
    }
    network.session.signOut();
    tests::outcome(network.session.signUp({.email = "other@tindrel.app", .password = "a password"}));

    readLibraries();
    // The local image and video hide the functions of the fixture, hence this->.
    ASSERT_TRUE(QTest::qWaitFor([&] { return this->image().remoteID && this->video().remoteID; }));
    finish(image);
    finish(video);
    // The picture is known to be public by now, so this must not send it a second time.
    creations.publish(this->image());
    finish(image);
    EXPECT_EQ(requests("POST", "/v1/dream/images"), 1);
    EXPECT_TRUE(QDir(changes).isEmpty());
}

TEST_F(CreationsTest, WhatSomebodyPublishesNeverGoesOutUnderTheNextName)
{
    const GeneratedImage made = makeImage(3000); // which takes its time
    creations.publish(made);
    network.session.signOut();
    tests::outcome(network.session.signUp({.email = "other@tindrel.app", .password = "a password"}));
    // Guards the premise: if the publication were over before the account changed, the rest would
    // prove nothing.
    ASSERT_TRUE(creations.isWorkingOn(made));
    finish(made);
    EXPECT_EQ(requests("POST", "/v1/dream/images"), 0);
    EXPECT_FALSE(image().remoteID);
}

// Only the author may withdraw a picture, but the answer that says so never arrives. The next run
// has to ask the feed instead of taking the deletion for done, and then drop the note.
TEST_F(CreationsTest, APictureOfSomebodyElseIsStillPublicWhenTheRefusalIsLost)
{
    const GeneratedImage made = makeImage();
    creations.publish(made);
    finish(made);
    network.session.signOut();
    tests::outcome(network.session.signUp({.email = "other@tindrel.app", .password = "a password"}));
    {
        Creations killed{network.client, network.session, uploads, downloads, engine, presenter};
        service->inject("/v1/dream/images/*", {.delay = std::chrono::minutes(1), .times = 1});
        killed.withdraw(image());
        ASSERT_TRUE(QTest::qWaitFor([&] { return requests("DELETE", "/v1/dream/images") == 1; }));
    }
    readLibraries();
    finish(made);
    EXPECT_TRUE(image().remoteID);
    EXPECT_TRUE(QDir(changes).isEmpty());
}

TEST_F(CreationsTest, WhatIsWithdrawnBeforeTheLibraryIsReadIsRightThereToo)
{
    const GeneratedImage made = makeImage();
    creations.publish(made);
    finish(made);
    // A second engine whose libraries haven't been read, so the withdrawal has only the creation
    // it is given to go by. The record on disk is put right after the loading below.
    DiffusionEngine next{jobs, models};
    Creations fromFeed{network.client, network.session, uploads, downloads, next, presenter};
    fromFeed.withdraw(image());
    // finish() would ask the Creations of the fixture, which has no part in this run.
    ASSERT_TRUE(QTest::qWaitFor([&] { return !fromFeed.isWorkingOn(made); }));
    tests::outcome(next.images()->load());
    tests::outcome(next.videos()->load());
    EXPECT_TRUE(QTest::qWaitFor([&] { return !next.images()->items().first().remoteID; }));
}

TEST_F(CreationsTest, NothingIsSentThatCannotBeWrittenDown)
{
    const GeneratedImage made = makeImage();
    // A file where the folder belongs keeps any note from being written. It has to be removed at
    // the end, because the constructor clears only a folder of that name.
    writeFile(changes, "in the way");
    creations.publish(made);
    finish(made);
    EXPECT_EQ(presenter.notification().headline, "Could not publish image");
    EXPECT_EQ(requests("POST", "/v1/dream/images"), 0);
    QFile::remove(changes);
}

TEST_F(CreationsTest, APublicPictureThatTheLibraryCannotStoreIsShownAsPublicAndLookedUpAgain)
{
    const GeneratedImage made = makeImage();
    QFile::remove(made.recordFile());
    // A folder with something in it takes the place of the record, so the library can't write the
    // remoteID to disk. It still has to show it from memory.
    QDir().mkpath(made.recordFile() + "/in the way");
    creations.publish(made);
    finish(made);
    EXPECT_TRUE(image().remoteID);

    QDir(made.recordFile()).removeRecursively();
    // Puts back a record without remoteID. Only the note can tell the next reading that the
    // picture is public.
    engine.images()->save(made); // as it was before
    readLibraries();
    ASSERT_TRUE(QTest::qWaitFor([&] { return image().remoteID.has_value(); }));
    finish(made);
    EXPECT_TRUE(QDir(changes).isEmpty());

    creations.remove({image()});
    finish(made);
    EXPECT_EQ(engine.images()->count(), 0);
    EXPECT_EQ(requests("DELETE", "/v1/dream/images"), 1);
}

// A refusal alone decides nothing, not even a 404: as long as the feed still shows the picture,
// its files here must stay. Only when it is gone from there as well may they be deleted.
TEST_F(CreationsTest, OnlyWhatTheServiceGaveUpIsDeletedHere)
{
    const GeneratedImage made = makeImage();
    creations.publish(made);
    finish(made);
    const QString place = "/v1/dream/images/*";

    for (const int refusal : {409, 404}) { // not there, it says, and shows it all the same
        service->inject(place, {.status = refusal, .times = 1});
        creations.remove({image()});
        finish(made);
        EXPECT_EQ(presenter.notification().headline, "Could not delete image");
        ASSERT_EQ(engine.images()->count(), 1) << refusal;
        EXPECT_TRUE(image().remoteID);
        EXPECT_TRUE(QFile::exists(made.imageFile()));
    }

    service->state().remove("images", idText(*image().remoteID)); // from another machine
    creations.remove({image()});
    finish(made);
    EXPECT_EQ(presenter.notification().headline, "Image was deleted.");
    EXPECT_EQ(engine.images()->count(), 0);
    EXPECT_FALSE(QFile::exists(made.imageFile()));
}

// The answer would take a minute and finish() waits half of that, so the run has to end with the
// sign-out itself. With the outcome unknown, the picture stays here.
TEST_F(CreationsTest, ADeletionEndsWithItsSession)
{
    const GeneratedImage made = makeImage();
    creations.publish(made);
    finish(made);
    service->inject("/v1/dream/images/*", {.delay = std::chrono::minutes(1), .times = 1});
    creations.remove({image()});
    ASSERT_TRUE(creations.isWorkingOn(made));
    network.session.signOut();
    finish(made);
    EXPECT_EQ(engine.images()->count(), 1);
}

TEST_F(CreationsTest, ADeletionThatOutlastsItsSessionAsksNothingOfTheService)
{
    const QList<GeneratedImage> made{makeImage(), makeImage()};
    creations.publish(made[0]);
    finish(made[0]);
    // Clears the message about the publication, so that the last check sees only what the deletion
    // has told.
    presenter.dismissNotification();
    // made[0] is the copy from before its publication. It must still be treated as public, which
    // only the library knows.
    creations.remove({made[0], made[1]});
    ASSERT_TRUE(QTest::qWaitFor([&] { return presenter.questionWaits(); }));
    // Connected only once the question waits, so that no earlier changed() signs out too soon.
    QObject::connect(&creations, &Creations::changed, &network.session, &Session::signOut,
                     Qt::SingleShotConnection); // while the files of the other one are going
    presenter.answerToast();
    ASSERT_TRUE(QTest::qWaitFor([&] { return engine.images()->count() == 1; }));
    finish(made[0]);
    EXPECT_TRUE(image().remoteID);
    EXPECT_EQ(requests("DELETE", "/v1/dream/images"), 0);
    EXPECT_FALSE(presenter.notificationShown());
}

TEST_F(CreationsTest, WhatAnotherAccountPublishedGoesOnlyHereAndAfterAQuestion)
{
    const GeneratedImage made = makeImage();
    creations.publish(made);
    finish(made);
    // Kept now, as image() has nothing left to give after the deletion.
    const QString remoteID = idText(*image().remoteID);
    network.session.signOut();
    tests::outcome(network.session.signUp({.email = "other@tindrel.app", .password = "a password"}));
    // Refusing comes first, since agreeing leaves no picture to ask about.
    for (const bool agrees : {false, true}) {
        creations.remove({image()});
        ASSERT_TRUE(QTest::qWaitFor([&] { return presenter.questionWaits(); }, 30'000));
        agrees ? presenter.answerToast() : presenter.dismissToast();
        EXPECT_TRUE(QTest::qWaitFor([&] { return engine.images()->count() == (agrees ? 0 : 1); }));
    }
    EXPECT_TRUE(service->state().find("images", remoteID));
}

// The second account asks for a deletion it has no right to and leaves before the answer. Whoever
// signs in next, a stranger or the author, may only look up what became of it. For the author this
// matters most: a deletion sent again under that name would be granted and take the picture off
// the feed.
TEST_F(CreationsTest, APictureStaysPublicWhoeverComesAfterAnUnansweredDeletionBySomebodyElse)
{
    const char *password = "a password";
    for (const char *email : {"second@tindrel.app", "third@tindrel.app"})
        service::addAccount(service->state(), email, password);
    const GeneratedImage made = makeImage();
    creations.publish(made);
    finish(made);
    readLibraries();
    for (const QString next : {"third@tindrel.app", service::sampleEmail}) {
        tests::outcome(network.session.signIn("second@tindrel.app", password));
        service->inject("/v1/dream/images/*", {.delay = std::chrono::minutes(1), .times = 1});
        // The requests of both rounds add up, so each round waits for one more than it started
        // with.
        const int before = requests("DELETE", "/v1/dream/images");
        creations.remove({image()});
        ASSERT_TRUE(QTest::qWaitFor([&] { return requests("DELETE", "/v1/dream/images") > before; }));
        network.session.signOut();
        finish(made);
        const bool isAuthor = next == service::sampleEmail;
        tests::outcome(network.session.signIn(next, isAuthor ? service::samplePassword : password));
        EXPECT_TRUE(QTest::qWaitFor([&] { return QDir(changes).isEmpty(); })) << qPrintable(next);
        finish(made);
        EXPECT_TRUE(image().remoteID) << qPrintable(next);
    }
    creations.publish(image());
    finish(made);
    EXPECT_EQ(requests("POST", "/v1/dream/images"), 1);
}

TEST_F(CreationsTest, SeveralAreDeletedAfterOneQuestionAndWhatStaysIsTold)
{
    const QList<GeneratedImage> made{makeImage(), makeImage(), makeImage()};
    creations.publish(made[1]);
    finish(made[1]);
    const auto all = [&]() -> const QList<GeneratedImage> & { return engine.images()->items(); };
    // Asks for the deletion of everything the library holds and answers the question. The older
    // message is dismissed first, so that one shown later belongs to this deletion.
    const auto answer = [&](bool agrees) {
        creations.remove(QList<Creation>(all().begin(), all().end()));
        ASSERT_TRUE(QTest::qWaitFor([&] { return presenter.questionWaits(); }));
        presenter.dismissNotification();
        agrees ? presenter.answerToast() : presenter.dismissToast();
    };
    answer(false);
    EXPECT_EQ(all().size(), 3);

    // The refusal takes two seconds. In that time the two unpublished pictures have to go, and
    // nothing may be told until the third has its answer.
    service->inject("/v1/dream/images/*", {.delay = std::chrono::seconds(2), .status = 409, .times = 1});
    answer(true);
    EXPECT_TRUE(QTest::qWaitFor([&] { return all().size() == 1; })) << "what is only here waits for nobody";
    EXPECT_FALSE(presenter.notificationShown());
    ASSERT_TRUE(QTest::qWaitFor([&] { return presenter.notificationShown(); }, 30'000));
    EXPECT_EQ(presenter.notification().headline, "1 of 3 images could not be deleted");
    ASSERT_EQ(all().size(), 1);
    EXPECT_EQ(image().id, made[1].id);
    EXPECT_TRUE(image().remoteID);
}

TEST_F(CreationsTest, AVideoGoesUpWithItsPreviewsOrNotAtAll)
{
    const GeneratedVideo::Micro made = makeVideo();
    service->inject("/v1/escape/videos", {.status = 500, .times = 1});
    creations.publish(made);
    finish(made);
    EXPECT_EQ(presenter.notification().headline, "Could not publish video");
    // Nothing of the failed attempt may stay in the record, not even the address of a part that
    // was already uploaded.
    EXPECT_EQ(video(), made);

    creations.publish(made);
    finish(made);
    ASSERT_TRUE(video().remoteID);
    const auto published = service->state().find("videos", idText(*video().remoteID));
    const auto record = decode<GeneratedVideo::Micro>(published->value("record"));
    EXPECT_EQ(record.durationSeconds, 1);
    EXPECT_TRUE(record.is360 == true);
    EXPECT_EQ(record.hlsURL, video().hlsURL);
    // Both previews are made from the same picture with the same settings, and still each needs
    // its own place.
    EXPECT_NE(record.thumbnailURL, record.initThumbnailURL);

    creations.withdraw(video());
    finish(made);
    EXPECT_FALSE(video().remoteID);
    // The id comes from the published record, as the one in the library is gone by now.
    EXPECT_FALSE(service->state().find("videos", idText(*record.remoteID)));
}

TEST_F(CreationsTest, TheLastCopyIsHereBeforeItLeavesTheFeed)
{
    creations.publish(makeImage());
    creations.publish(makeVideo());
    // Copied while the uploads are still under way, so without a remoteID. The picture that comes
    // back from the feed is compared with this one below.
    const GeneratedImage picture = image();
    const GeneratedVideo::Micro film = video();
    finish(picture);
    finish(film);
    const Creation published[]{image(), video()};
    forgetLibraries();

    for (const Creation &creation : published) {
        creations.withdraw(creation);
        finish(creation);
    }
    readLibraries();
    ASSERT_TRUE(engine.images()->count() == 1 && engine.videos()->count() == 1);
    EXPECT_EQ(image(), picture);
    EXPECT_FALSE(video().remoteID);
    EXPECT_EQ(requests("DELETE", "/v1/"), 2);

    // Publishing once more shows that what was brought here is whole enough to be sent again.
    creations.publish(image());
    creations.publish(video());
    finish(picture);
    finish(film);
    EXPECT_TRUE(image().remoteID && video().remoteID);
}

TEST_F(CreationsTest, WhatCannotComeHereLeavesTheFeedOnlyAfterAQuestion)
{
    const GeneratedImage made = makeImage();
    creations.publish(made);
    finish(made);
    const GeneratedImage published = image();
    forgetLibraries();
    // Without a number of times, as each of the three withdrawals below has to find the file
    // missing.
    service->inject("/media/*", {.status = 404});

    creations.withdraw(published);
    network.session.signOut();
    finish(made);
    EXPECT_FALSE(presenter.questionWaits()) << "who asked is gone";

    tests::outcome(network.session.signIn(service::sampleEmail, service::samplePassword));
    for (const bool agrees : {false, true}) {
        creations.withdraw(published);
        ASSERT_TRUE(QTest::qWaitFor([&] { return presenter.questionWaits(); }));
        agrees ? presenter.answerToast() : presenter.dismissToast();
        finish(made);
        EXPECT_EQ(service->state().find("images", idText(*published.remoteID)).has_value(), !agrees);
    }
}

// The library knows the id of the first publication, which is off the feed already, while the same
// picture is public under a second one. Withdrawing by the known id alone would leave the newer
// one public.
TEST_F(CreationsTest, WhatAnotherMachineHasPublishedAnewLeavesTheFeedToo)
{
    const GeneratedImage made = makeImage();
    creations.publish(made);
    finish(made);
    const GeneratedImage known = image();
    creations.withdraw(known);
    finish(made);
    creations.publish(made);
    finish(made);
    const QString newer = idText(*image().remoteID);
    ASSERT_NE(image().remoteID, known.remoteID);

    engine.images()->save(known); // as here nobody has heard of it
    creations.withdraw(known);
    finish(made);
    EXPECT_FALSE(service->state().find("images", newer));
    EXPECT_FALSE(image().remoteID);
}

} // namespace tindrel
