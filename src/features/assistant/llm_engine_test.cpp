/*
 * Tests the engine against a service that answers every question with "to " and the question, so
 * the expected texts follow from what was typed. The fixture signs in and builds an engine; open()
 * does both again and so plays a restart or a change of account. Refusals and delays are injected
 * for one request at a time. The tests then compare messages, chat names, files on disk and the
 * requests the service received.
 */
#include "features/assistant/llm_engine.h"

#include "core/paths.h"
#include "features/assistant/chat_relay.h"
#include "service/fresh_service.h"
#include "services/chat_key.h"
#include "services/job_board.h"
#include "services/local_content.h"
#include "services/network.h"
#include "services/presenter.h"
#include "support/outcome.h"
#include "support/secret_service.h"

#include <QDirIterator>
#include <gtest/gtest.h>

namespace tindrel
{
namespace
{

using namespace std::chrono_literals;
using tests::outcome;

constexpr auto relay = "/v1/llm/chat";

struct Conversations : testing::Test {
    Conversations()
    {
        tests::useKeychain();
        open(service::sampleEmail);
    }

    void open(const QString &account)
    {
        // The engine goes before the sign-out, so its destructor has to store pending edits, as
        // when the application closes.
        engine.reset();
        if (network.session.state() == Session::SignedIn)
            network.session.signOut();
        outcome(network.session.signIn(account, service::samplePassword));
        engine = std::make_unique<LLMEngine>(network, key, presenter, content);
        QTest::qWait(200); // the library is read
    }

    void ask(const QString &question)
    {
        engine->setPrompt(question);
        engine->submit();
        EXPECT_TRUE(ends());
    }
    // Waits at most 20 seconds for the task to stop running. A refused or stopped request ends it
    // too, so true does not mean that there is an answer.
    bool ends()
    {
        return QTest::qWaitFor([&] { return !engine->chatTask()->running(); }, 20'000);
    }

    QStringList texts() const
    {
        QStringList texts;
        // Leaves out the persona at index 0 but keeps the draft, which is why a list ends with ""
        // after an answered question.
        for (const LLMEngine::Message &message : engine->activeChat().request.messages.sliced(1))
            texts.append(message.content.left(12));
        return texts;
    }
    QStringList names() const
    {
        QStringList names;
        for (int row = 0; row < engine->chatRequests()->count(); ++row)
            names.append(engine->chatRequests()->value(row, "name").toString());
        return names;
    }
    OpenAI::AuthenticatedChatRequest sent() const
    {
        return service.service.received().last().read<OpenAI::AuthenticatedChatRequest>();
    }

    service::FreshService service{[](service::Service &fresh) {
        fresh.on("POST", relay, [](const service::Request &request) {
            const auto chat = request.read<OpenAI::AuthenticatedChatRequest>().request;
            const OpenAI::ChatMessage answer{OpenAI::ChatMessage::Role::assistant,
                                             "to " + chat.messages.last().content};
            return service::Response::json(OpenAI::ChatResponse{.created = QDateTime::currentDateTimeUtc(),
                                                                .choices = {{0, answer, std::nullopt}}});
        });
    }};
    Network network;
    ChatKey key{network};
    Presenter presenter;
    JobBoard jobs;
    LocalContent content{jobs, presenter};
    // Declared last and so destroyed first, while the network, key, presenter and content it
    // refers to still exist.
    std::unique_ptr<LLMEngine> engine;
};

} // namespace

TEST_F(Conversations, CanBeDeletedWhereNoneAreKept)
{
    // Signed out, the engine has no library: the deletion has to work on the list alone and put a
    // fresh chat in place of the only one.
    network.session.signOut();
    engine->setPrompt("begun");
    engine->deleteChat();
    EXPECT_EQ(engine->prompt(), "");
}

TEST_F(Conversations, GoOnFromACorrectedQuestion)
{
    ask("one");
    ask("two");
    ask("one");
    engine->setPrompt("begun");
    EXPECT_EQ(texts(), (QStringList{"one", "to one", "two", "to two", "one", "to one", "begun"}));

    // Rows count the persona: 0 is the persona, 1 "one", 2 "to one" and 3 "two".
    engine->edit(3, "zwei");
    service->inject(relay, {.status = 500, .times = 1});
    engine->resubmit(3);
    EXPECT_TRUE(ends());
    EXPECT_TRUE(presenter.notificationShown());
    EXPECT_EQ(texts().size(), 7) << "a refusal loses nothing";

    engine->resubmit(3);
    EXPECT_TRUE(ends());
    // The draft was not what was asked, so "begun" moves behind the new answer, while the second
    // "one" and its answer are gone.
    EXPECT_EQ(texts(), (QStringList{"one", "to one", "zwei", "to zwei", "begun"}));
    // Persona, "one", "to one" and "zwei" make four.
    EXPECT_EQ(sent().request.messages.size(), 4); // with the persona, without what followed
}

TEST_F(Conversations, KeepAQuestionThatGotNoAnswer)
{
    ask("  \n");
    EXPECT_NE(service->received().last().path, relay) << "blank texts aren't sent";

    service->inject(relay, {.status = 500, .times = 1});
    ask("why?");
    EXPECT_EQ(engine->prompt(), "why?");
    // Far longer than the 20 seconds of ends(), so the test passes only if stopWaiting() ends the
    // task.
    service->inject(relay, {.delay = 60s, .times = 1});
    engine->submit();
    QTest::qWait(100);
    engine->stopWaiting();
    EXPECT_TRUE(ends());
    EXPECT_EQ(engine->prompt(), "why?");
    engine->submit();
    // Comes while the first question is still on its way; the texts below show that it adds no
    // second answer.
    engine->submit();
    EXPECT_TRUE(ends());
    EXPECT_EQ(texts(), (QStringList{"why?", "to why?", ""}));
}

TEST_F(Conversations, GetTheirOwnAnswers)
{
    ask("first");
    // Leaves time to open another chat before the answer arrives.
    service->inject(relay, {.delay = 300ms, .times = 1});
    engine->setPrompt("late");
    engine->submit();
    // The new chat takes index 0 and moves the asking one to 1, so an answer delivered by index
    // would end up in the wrong chat.
    engine->beginChat();
    EXPECT_TRUE(ends());
    EXPECT_EQ(texts(), QStringList{""});
    EXPECT_EQ(names(), (QStringList{"New Conversation", "first"}));
    engine->openChat(1);
    EXPECT_EQ(texts(), (QStringList{"first", "to first", "late", "to late", ""}));
}

TEST_F(Conversations, BelongToTheirAccountAndOutliveARestart)
{
    service::addAccount(service->state(), "grace@tindrel.example", service::samplePassword,
                        {{"username", "grace"}});
    ask("older");
    engine->beginChat();
    ask("newer");
    const QString folder =
        paths::documents() + "/com.tindrel.ops.llm.chat.library/" + network.session.userId();

    open("grace@tindrel.example");
    EXPECT_EQ(names(), QStringList{"New Conversation"});

    // Not valid JSON. The names below show that such a file is passed over and does not keep the
    // others from being read.
    writeFile(folder + "/damaged.tchat", "{");
    open(service::sampleEmail);
    EXPECT_EQ(names(), (QStringList{"newer", "older"}));
    EXPECT_EQ(texts(), (QStringList{"newer", "to newer", ""}));

    engine->deleteChat();
    EXPECT_EQ(names(), QStringList{"older"});
    // Reads the folder anew, to show that the chat has left the disk and not just the list.
    open(service::sampleEmail);
    EXPECT_EQ(names(), QStringList{"older"});

    // The engine hears of the removal and goes through followSession(), which leaves a fresh chat.
    outcome(content.removeDocuments());
    EXPECT_EQ(names(), QStringList{"New Conversation"});
}

TEST_F(Conversations, KeepWhatWasTypedAndNotSent)
{
    ask("one");
    engine->edit(1, "eins");
    engine->setPrompt("begun");
    // Follows the edits at once, so it is the destructor that stores them and not the delayed
    // keepEdits().
    open(service::sampleEmail);
    EXPECT_EQ(texts(), (QStringList{"eins", "to one", "begun"}));

    const QDir folder(paths::documents() + "/com.tindrel.ops.llm.chat.library/" + network.session.userId());
    const auto keeps = [&](int chats) { // also for the next start after a kill
        return QTest::qWaitFor([&] { return int(folder.entryList({"*.tchat"}).size()) == chats; });
    };
    engine->beginChat();
    engine->setPrompt("new");
    // No chat is opened or sent here, so the file can come only from the delayed keepEdits(). The
    // wait of up to five seconds covers its delay of one.
    EXPECT_TRUE(keeps(2));
    open(service::sampleEmail);
    EXPECT_EQ(names(), (QStringList{"new", "eins"}));
    // A blank draft makes the chat empty again, so its file is removed and one of two is left.
    engine->setPrompt(" ");
    EXPECT_TRUE(keeps(1));
    open(service::sampleEmail);
    EXPECT_EQ(names(), QStringList{"eins"});

    for (const char *typed : {"one", "two"}) {
        engine->beginChat();
        engine->setPrompt(typed);
    }
    // The list is now "two", "one", "eins", so index 1 is "one". Once emptied, it is what
    // beginChat() opens instead of adding a fourth.
    engine->openChat(1);
    engine->setPrompt({});
    engine->beginChat();
    EXPECT_EQ(names(), (QStringList{"two", "New Conversation", "eins"})) << "the one that was emptied";
}

TEST_F(Conversations, CarryTheKeysAndLeaveThemNowhere)
{
    // Static, because a lambda that is to serve as a plain function pointer cannot capture a local
    // variable.
    static QByteArray traces;
    const auto previous = qInstallMessageHandler(
        [](QtMsgType, const QMessageLogContext &, const QString &line) { traces += line.toUtf8() + '\n'; });
    qputenv(chatServiceKeyVariable, "service-key");
    ask("without");
    EXPECT_FALSE(service->received().last().headers.contains("x-openaikey"));
    EXPECT_EQ(sent().key, "service-key");

    // Typed step by step as in a field; the header must carry the last state, without the line
    // break.
    for (const char *typed : {"o", "ow", "own-key\n"})
        key.setOpenAIKey(typed);
    ask("with");
    EXPECT_EQ(service->received().last().headers["x-openaikey"], "own-key");
    QTest::qWait(300); // the keychain has it
    network.session.signOut();
    EXPECT_EQ(key.openAIKey(), "");
    open(service::sampleEmail);
    // Signing in brings the key back from the keychain, though not at once, hence the wait.
    EXPECT_TRUE(QTest::qWaitFor([&] { return key.openAIKey() == "own-key"; }));
    qunsetenv(chatServiceKeyVariable);

    qInstallMessageHandler(previous);
    // Puts settings that are still in memory on disk, so that the search covers them too.
    SettingsStore::standard().flush();
    for (const char *folder : {"XDG_DATA_HOME", "XDG_CONFIG_HOME", "XDG_STATE_HOME", "XDG_CACHE_HOME"}) {
        QDirIterator files(qEnvironmentVariable(folder), QDir::Files, QDirIterator::Subdirectories);
        while (files.hasNext())
            traces += readFile(files.next());
    }
    // Shows that the search does find things; with empty traces the next check would pass without
    // proving anything.
    EXPECT_TRUE(traces.contains(relay) && traces.contains("without")); // the log and the conversation
    EXPECT_FALSE(traces.contains("service-key") || traces.contains("own-key"));
}

} // namespace tindrel
