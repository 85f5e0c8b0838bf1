/*
 * Uses the assistant as a person would: asking, correcting, changing conversations, dictating,
 * listening and running a program of one's own. Answers are recognized by a few of their words,
 * and what was said is read from the LLMEngine that the interface itself uses. Tests of long
 * conversations save one with ChatLibrary before the start, then watch where the list stands and
 * how long the main thread is held.
 */
#include "core/background.h"
#include "core/files.h"
#include "features/assistant/llm_engine.h"
#include "features/assistant/user_program.h"
#include "journeys/journey.h"
#include "net/transfer.h"
#include "support/main_thread_watch.h"
#include "support/outcome.h"
#include "support/sound_devices.h"

#include <QClipboard>
#include <QProcess>
#include <QSignalSpy>

using namespace tindrel;

namespace
{

struct AssistantJourney : tests::Journey {
    // An ASSERT in here ends only this method. The test goes on, with the failure recorded.
    void openAssistant()
    {
        press(Qt::Key_K, Qt::ControlModifier);
        click("Assistant");
        ASSERT_TRUE(reaches("chat/assistant"));
        ASSERT_TRUE(shows("Tindrel Assistant"));
    }
    void ask(const QString &question)
    {
        fill("Tindrel Assistant", question);
        press(Qt::Key_Return);
    }
    // Climbs from a message's edit button to the first item that has a contentY, which is the
    // list. A message that can be edited must therefore be there before the call.
    QQuickItem *conversation() // the list of its messages
    {
        QQuickItem *item = tests::named(*window, "Edit message");
        while (!item->property("contentY").isValid())
            item = item->parentItem();
        return item;
    }
    QString draft() { return tests::named(*window, "Tindrel Assistant")->property("text").toString(); }

    // Some message of the conversation, whether it is scrolled into the window or not.
    bool isSaid(const QString &text)
    {
        // An item made by QML leads to its engine, and that to the one LLMEngine it holds. A new
        // object made here would know nothing of the conversation.
        const auto *engine = qmlEngine(window->contentItem()->childItems().first());
        auto *assistant = const_cast<QQmlEngine *>(engine)->singletonInstance<LLMEngine *>(
            qmlTypeId("Tindrel.Assistant", 1, 0, "LLMEngine"));
        const auto &messages = assistant->activeChat().request.messages;
        // The first message is passed over, so words that stand only there do not count as said.
        // The list must have at least that one.
        return std::any_of(messages.begin() + 1, messages.end(),
                           [&](const auto &message) { return message.content.contains(text); });
    }
    bool hears(const QString &text)
    {
        return comesTrue([&] { return isSaid(text); });
    }
};

} // namespace

TEST_F(AssistantJourney, AsksCorrectsAndComesBack)
{
    start();
    signIn();
    press(Qt::Key_K, Qt::ControlModifier);
    ASSERT_TRUE(shows("Assistant"));
    look("assistant-1-palette");
    press(Qt::Key_Escape);
    openAssistant();
    look("assistant-2-empty");
    fill("Tindrel Assistant", "A prompt for a picture of the sea?");
    look("assistant-3-question");
    press(Qt::Key_Return);
    ASSERT_TRUE(hears("words to vary"));
    look("assistant-4-answer");

    quit();
    start();
    ASSERT_TRUE(reaches("explore/video"));
    openAssistant();
    // Waits, since the stored conversation need not be there as soon as the page is.
    ASSERT_TRUE(hears("words to vary"));
    look("assistant-5-restarted");

    // Sending a corrected question replaces what came after the old one, so the answer about the
    // sea must vanish.
    click("Edit message");
    press(Qt::Key_A, Qt::ControlModifier);
    type("What is a seed?");
    look("assistant-6-edited");
    press(Qt::Key_Return);
    ASSERT_TRUE(hears("first noise"));
    EXPECT_FALSE(isSaid("words to vary"));
    look("assistant-7-sent-again");

    // Fails once. The question must return to the draft, so that Return alone sends it again and
    // gets its answer.
    service->inject("/v1/llm/chat", {.status = 500, .times = 1});
    ask("And steps?");
    ASSERT_TRUE(reads("The service could not do this (status 500). Please try again later."));
    EXPECT_EQ(draft(), "And steps?");
    look("assistant-8-refused");
    press(Qt::Key_Return);
    ASSERT_TRUE(hears("at twice the time"));

    click("Conversations");
    look("assistant-9-conversations");
    click("New Conversation");
    ask("And guidance?");
    ASSERT_TRUE(hears("harsh"));
    click("Conversations");
    click("What is a seed?");
    ASSERT_TRUE(hears("first noise"));
    click("Conversations");
    // The open conversation goes to the trash, and the one about guidance takes its place.
    click("Move to Trash");
    ASSERT_TRUE(hears("harsh"));
    EXPECT_FALSE(isSaid("first noise"));

    // With a username and both consents in place, the application does not stop to ask for them.
    service::addAccount(service->state(), "grace@tindrel.example", service::samplePassword,
                        {{"username", "grace"}, {"terms", true}, {"privacy", true}});
    app->network.session.signOut();
    ASSERT_TRUE(reaches("auth/checkEmail"));
    tests::outcome(app->network.session.signIn("grace@tindrel.example", service::samplePassword));
    openAssistant();
    // Conversations belong to an account: what the first one asked must not show up for the
    // second.
    EXPECT_FALSE(isSaid("harsh"));
    look("assistant-10-another-account");
}

TEST_F(AssistantJourney, ShowsTheAnswerToALongQuestion)
{
    start();
    signIn();
    openAssistant();
    const QQuickItem *field = tests::named(*window, "Tindrel Assistant");
    QQuickItem *column = conversation();
    const auto showsAnswer = [&] { // between the last question and the draft
        // Stays null as long as the list has not created that row. Its end then counts as 0, which
        // means not shown.
        QQuickItem *row = nullptr;
        QMetaObject::invokeMethod(column, "itemAtIndex", Q_RETURN_ARG(QQuickItem *, row),
                                  Q_ARG(int, column->property("count").toInt() - 2));
        const qreal end = row ? row->mapToScene({0, row->height()}).y() : 0;
        return end > 0 && end < field->mapToScene({}).y();
    };
    // 9600 characters, far more than the window can hold. They speak of the sea, so the answer is
    // known by the same words as in the first test.
    QGuiApplication::clipboard()->setText(QString("the sea ").repeated(1200));
    // Lines break at other places in a narrow window, so the question has another height in each
    // size.
    for (const QSize size : {QSize(900, 600), QSize(1280, 800)}) {
        window->resize(size);
        click("Conversations");
        click("New Conversation");
        ask("What is a seed?");
        ASSERT_TRUE(hears("first noise"));
        press(Qt::Key_V, Qt::ControlModifier);
        press(Qt::Key_Return);
        ASSERT_TRUE(hears("words to vary"));
        EXPECT_TRUE(comesTrue(showsAnswer)) << size.width();
    }
}

TEST_F(AssistantJourney, StaysQuickWithFiveHundredMessages)
{
    using namespace std::chrono_literals;
    OpenAI::UserChatRequest chat{.createdDate = QDateTime::currentDateTimeUtc(), .id = QUuid::createUuid()};
    // 250 questions with their answers make the 500 messages. Counting starts at 0, so "Question
    // 249" is the last.
    for (int i = 0; i < 250; ++i) {
        chat.request.messages.append({OpenAI::ChatMessage::Role::user, QString("Question %1").arg(i)});
        chat.request.messages.append(
            {OpenAI::ChatMessage::Role::assistant, "# An answer\n**Many** words of `code`, " +
                                                       QString("and so on ").repeated(60) +
                                                       "\n\n| a | b |\n|---|---|\n| 1 | 2 |"});
    }
    tests::outcome(ChatLibrary(service.sampleAccount()).saveChat(chat));
    tests::SoundDevices devices;
    // Needed for the dictation at the end of this test.
    devices.plugInMicrophone();
    start();
    signIn();
    openAssistant();
    ASSERT_TRUE(hears("Question 249"));
    // Lets the work of opening come to rest, so that it is not measured with what follows.
    QTest::qWait(1000);

    // The longest time for which the main thread was held. The 300 ms afterwards catch work that
    // was put off until the event loop runs again.
    const auto longestWhile = [](const auto &doing) {
        const tests::MainThreadWatch watch;
        doing();
        QTest::qWait(300);
        return watch.longest();
    };
    EXPECT_LT(longestWhile([&] { fill("Tindrel Assistant", "What is new?"); }), 50ms);
    const QQuickItem *column = conversation();
    const auto value = [&](const char *name) { return column->property(name).toReal(); };
    // The conversation opens at its end, so this is the lowest position; scrolling up makes
    // contentY smaller.
    const qreal end = value("contentY");
    quint64 time = 1000; // without one a wheel moves nothing
    EXPECT_LT(longestWhile([&] {
                  // A notch of a wheel is 120, so each event is two notches: 50 events go up and
                  // 10 come down again. That must leave the list well above its end.
                  for (int i = 0; i < 60; ++i) {
                      QWheelEvent wheel({400, 300}, window->mapToGlobal(QPointF(400, 300)), {},
                                        {0, i < 50 ? 240 : -240}, Qt::NoButton, Qt::NoModifier,
                                        Qt::NoScrollPhase, false);
                      wheel.setTimestamp(time += 15);
                      QCoreApplication::sendEvent(window, &wheel);
                      QTest::qWait(15);
                  }
              }),
              50ms);
    EXPECT_LT(value("contentY"), end - 100);

    // A window draws frames only while something in it changes, so fewer than 10 in a second mean
    // that the list has stopped moving.
    const auto rests = [&] {
        const QSignalSpy frames(window, &QQuickWindow::frameSwapped);
        QTest::qWait(1000);
        return frames.count() < 10;
    };
    press(Qt::Key_Tab); // away from the field
    // In the field this key would move the text cursor and not the list.
    press(Qt::Key_Home);
    EXPECT_TRUE(comesTrue(rests));
    EXPECT_LT(value("contentY"), end - 10'000);
    press(Qt::Key_End);
    EXPECT_TRUE(comesTrue(rests));
    // The lower edge of the view must meet that of the content. originY belongs in the sum because
    // a ListView guesses the height of rows it has not created, and shifts its origin once it
    // knows better.
    EXPECT_NEAR(value("contentY") + value("height"),
                value("originY") + value("contentHeight") + value("bottomMargin"), 1);
    // The first stroke starts the dictation, the second ends it. Neither opening the microphone
    // nor listening may hold up the window.
    EXPECT_LT(longestWhile([&] {
                  press(Qt::Key_L, Qt::ControlModifier);
                  QTest::qWait(2000);
                  press(Qt::Key_L, Qt::ControlModifier);
              }),
              50ms);
}

TEST_F(AssistantJourney, OpensALongConversationAtItsEnd)
{
    using Role = OpenAI::ChatMessage::Role;
    OpenAI::UserChatRequest chat{.createdDate = QDateTime::currentDateTimeUtc(), .id = QUuid::createUuid()};
    // 80 paragraphs are higher than the window, so the list has to scroll to show the question
    // below them.
    chat.request.messages = {{Role::assistant, QString("A paragraph.\n\n").repeated(80)},
                             {Role::user, "And then?"}}; // which can be edited
    tests::outcome(ChatLibrary(service.sampleAccount()).saveChat(chat));
    start();
    signIn();
    openAssistant();
    ASSERT_TRUE(hears("And then?"));
    const QQuickItem *field = tests::named(*window, "Tindrel Assistant");
    const QQuickItem *last = tests::named(*window, "Edit message");
    ASSERT_TRUE(field && last);
    const auto yOf = [](const QQuickItem *item) { return item->mapToScene({}).y(); };
    // The engine knows the question wherever the list stands, so only its place in the window,
    // above the field, proves that the end is shown.
    EXPECT_TRUE(comesTrue([&] { return yOf(last) > 0 && yOf(last) < yOf(field); }));
}

TEST_F(AssistantJourney, SlowStrokesLeaveTheEndAndAnswersAreFollowed)
{
    OpenAI::UserChatRequest chat{.createdDate = QDateTime::currentDateTimeUtc(), .id = QUuid::createUuid()};
    chat.request.messages = {{OpenAI::ChatMessage::Role::assistant, QString("A paragraph.\n\n").repeated(80)},
                             {OpenAI::ChatMessage::Role::user, "What is a seed?"}};
    tests::outcome(ChatLibrary(service.sampleAccount()).saveChat(chat));
    start();
    signIn();
    openAssistant();
    ASSERT_TRUE(hears("What is a seed?"));
    const QQuickItem *column = conversation();
    // 0 at the end of the conversation, and growing as the list is scrolled up.
    const auto fromEnd = [&] {
        return column->property("lastY").toReal() - column->property("contentY").toReal();
    };
    ASSERT_TRUE(comesTrue([&] { return fromEnd() == 0; }));

    quint64 time = 1000; // without one a wheel moves nothing
    // An event as a touchpad sends it, with a phase and a distance in pixels, where a wheel has
    // notches.
    const auto touch = [&](Qt::ScrollPhase phase, int pixels = 0) {
        QWheelEvent wheel({400, 300}, window->mapToGlobal(QPointF(400, 300)), {0, pixels}, {0, pixels},
                          Qt::NoButton, Qt::NoModifier, phase, false, Qt::MouseEventSynthesizedBySystem);
        wheel.setTimestamp(time += 15);
        QCoreApplication::sendEvent(window, &wheel);
        QTest::qWait(15);
    };
    // Five steps of 2 pixels, so 10 upwards. What is to happen meanwhile happens before ScrollEnd,
    // with the fingers still on the pad.
    const auto stroke = [&](const auto &meanwhile) {
        touch(Qt::ScrollBegin);
        for (int i = 0; i < 5; ++i)
            touch(Qt::ScrollUpdate, 2);
        meanwhile();
        touch(Qt::ScrollEnd);
        QTest::qWait(100);
    };
    // The second of delay lets the answer arrive in the middle of the stroke below.
    service->inject("/v1/llm/chat", {.delay = std::chrono::seconds(1), .times = 1});
    press(Qt::Key_Return);
    stroke([&] { ASSERT_TRUE(hears("first noise")); });
    EXPECT_TRUE(comesTrue([&] { return fromEnd() == 0; })) << "the answer came at the end";
    for (int i = 1; i <= 8; ++i) {
        stroke([] {});
        // Each stroke of 10 pixels must leave more than 5 behind, so more than 40 after the
        // eighth. A list that sprang back after small strokes would stay at 0.
        EXPECT_GT(fromEnd(), 5 * i);
    }
}

TEST_F(AssistantJourney, ListensAndSpeaks)
{
    tests::SoundDevices devices;
    devices.plugInMicrophone();
    start();
    signIn();
    openAssistant();

    // The service says it, the loudspeaker plays it, and the microphone hears that.
    const Speech::Request said{"Joanna", {Speech::Standard{"what is the weather like in the mountains"}}};
    const QStringList recordings = tests::outcome(app->network.account.synthesizeSpeech(said));
    const QString file = service.folder.filePath("said.wav");
    tests::outcome(inBackground([&] { downloadFile(QUrl(recordings.first()), file); }));
    // Dictated words must be added after what is in the draft already.
    fill("Tindrel Assistant", "Tell me");
    press(Qt::Key_L, Qt::ControlModifier);
    ASSERT_TRUE(shows("Stop dictating"));
    // The recording gets a head start, so that the first word is not lost.
    QTest::qWait(500);
    QProcess player;
    // paplay comes with PulseAudio and must be installed on the machine that runs this test.
    player.start("paplay", {file});
    EXPECT_TRUE(comesTrue([&] { return draft() == "Tell me what is the weather like in the mountains"; }))
        << draft().toStdString();
    look("assistant-voice-1-dictated");
    // One key must both end the recording and arrive in the draft, after the dictated words.
    type("?");
    EXPECT_EQ(draft(), "Tell me what is the weather like in the mountains?");
    ASSERT_TRUE(shows("Dictate")) << "typing ends the recording";

    // With this setting on, answers are read aloud. It is reset at the end, so that other tests do
    // not inherit it.
    dictate.set(true);
    ask("What is a seed?");
    ASSERT_TRUE(shows("Stop reading aloud"));
    look("assistant-voice-2-read-aloud");
    // Reading goes on while another page is open, so the key must work from there. Back at the
    // assistant, "Dictate" shows that it has ended.
    app->router.open("explore/video");
    press(Qt::Key_Period, Qt::ControlModifier); // ends it there, too
    app->router.goBack();
    EXPECT_TRUE(shows("Dictate"));
    dictate.reset();
}

TEST_F(AssistantJourney, TakesAKeyOfOnesOwnOnceSomebodyIsSignedIn)
{
    start();
    app->presenter.studio.open("assistantSettings");
    // The field bears this name only while nobody is signed in; below it is found by another.
    EXPECT_FALSE(tests::named(*window, "Sign in to use your own API key")->isEnabled());
    app->presenter.closeAll();
    signIn();
    app->presenter.studio.open("assistantSettings");
    fill("Paste your API key from " + QUrl(Endpoints::chatServiceKeys).host(), "key");
    // Typing is enough to keep the key, with no button to confirm it.
    EXPECT_EQ(app->chatKey.openAIKey(), "key");
}

TEST_F(AssistantJourney, RunsAProgramOfOnesOwn)
{
    const QString program = service.folder.filePath("main");
    // Prints its line at once and then sleeps for 1000 seconds, so it is surely still running when
    // Stop is clicked.
    writeFile(program, "#!/bin/sh\necho A fox.\nsleep 1000\n");
    // Without the right to execute it the script could not be started.
    QFile::setPermissions(program, QFile::ReadOwner | QFile::WriteOwner | QFile::ExeOwner);
    constexpr auto editor = "Write a prompt for your own program";

    start();
    signIn();
    openAssistant();
    click("Own Program");
    fill(editor, "Who lives in the forest?");
    // Nothing is chosen yet, so this must give only a message, and leave the prompt as it was
    // typed.
    click("Submit");
    ASSERT_TRUE(reads("Choose your program and its model file first."));
    ASSERT_TRUE(reads("Who lives in the forest?"));
    look("own-program-1-nothing-chosen");

    click("Dismiss");

    // The script serves as its own model file, since it never looks at its arguments. choose comes
    // before the click, so that the file is settled when the row asks for one.
    for (const char *row : {"Program", "Model file"}) {
        choose(program);
        click(row);
    }
    ASSERT_TRUE(reads(program));
    look("own-program-2-chosen");
    click("Submit");
    ASSERT_TRUE(reads("A fox.\n"));
    fill(editor, "locked");
    look("own-program-3-running");
    click("Stop");
    // What the program wrote stays, with a note of its end below it.
    ASSERT_TRUE(reads("A fox.\n\nProcess terminated"));
    ASSERT_TRUE(shows("Submit"));
    look("own-program-4-ended");
}

TEST_F(AssistantJourney, LivesWithoutSound)
{
    tests::useNoSoundDevices();
    start();
    signIn();
    openAssistant();
    click("Dictate");
    ASSERT_TRUE(reads("No microphone was found."));
    ASSERT_TRUE(shows("Dictate"));
    dictate.set(true);
    ask("What is a seed?");
    ASSERT_TRUE(reads("This machine has nothing to play sound with."));
    // The answer must arrive in writing even though it cannot be read aloud.
    EXPECT_TRUE(isSaid("first noise"));
    dictate.reset();
}
