// Whether the window stays quick while a language model of usual size answers in it: the longest time for
// which it did nothing else. Needs a display; without one: xvfb-run build/release/bench/answering_window
// [LAYERS]
//
// The model's weights are made up, and so are its words (32 layers: 2.3 GB in the folder for temporary
// files).

#include "app/application.h"
#include "core/endpoints.h"
#include "core/files.h"
#include "net/file_cache.h"
#include "sample-model/decoder_writer.h"
#include "service/fresh_service.h"
#include "services/language/model_configuration.h"
#include "support/interface.h"
#include "support/main_thread_watch.h"
#include "support/outcome.h"
#include "support/secret_service.h"

#include <QApplication>
#include <QJsonArray>
#include <QJsonDocument>
#include <QJsonObject>

using namespace tindrel;

static void writeModel(const QString &folder, int layers)
{
    const DecoderForm form = fullSizeDecoder(layers);
    writeDecoder(folder.toStdString(), form, 1);
    QJsonObject vocabulary;
    for (int i = 0; i < form.vocabulary; ++i)
        vocabulary[QString(i % 40 == 0 ? ".\n\n**▁word%1**" : "▁word%1").arg(i)] = i;
    vocabulary["e"] = 0; // a letter that prompts have
    const QJsonObject model{{"type", "BPE"}, {"vocab", vocabulary}, {"merges", QJsonArray()}};
    writeFile(folder + "/tokenizer.json", QJsonDocument(QJsonObject{{"model", model}}).toJson());
}

static void waitUntil(const Application &application, const std::function<bool()> &condition)
{
    if (QTest::qWaitFor(condition, 120'000))
        return;
    for (const JobEntry &job : application.jobs.items())
        qWarning() << job.title << job.status.text;
    qFatal("The application stays at %s", qPrintable(application.router.path()));
}

// By the clock, on which a busy machine counts too, and by what the window itself had to do.
static void tellOfPauses(const char *when)
{
    std::chrono::nanoseconds longest{0};
    auto last = std::chrono::steady_clock::now();
    QTimer clock;
    clock.callOnTimeout([&] {
        const auto now = std::chrono::steady_clock::now();
        longest = std::max(longest, now - last);
        last = now;
    });
    clock.start(1);
    const tests::MainThreadWatch watch;
    constexpr int milliseconds = 15'000;
    QTest::qWait(milliseconds);
    std::printf("%s: the window paused for %lld ms at most, and worked on one thing for %lld ms\n", when,
                (long long)(longest.count() / 1'000'000), (long long)watch.longest().count());
}

int main(int argc, char **argv)
{
    const QTemporaryDir folder;
    for (const char *variable : {"HOME", "XDG_DATA_HOME", "XDG_CONFIG_HOME", "XDG_CACHE_HOME"})
        qputenv(variable, folder.path().toUtf8());
    QCoreApplication::setAttribute(Qt::AA_ShareOpenGLContexts);
    const QApplication application(argc, argv);
    tests::useKeychain();
    const service::FreshService service;
    const QString hub = Endpoints::current().modelHub.toString(QUrl::StripTrailingSlash);
    writeModel(file_cache::folderOf(QUrl(hub + '/' + phi3Preset().id)), argc > 1 ? std::atoi(argv[1]) : 32);

    Application tindrel;
    QQuickWindow &window = *tindrel.open();
    tests::outcome(tindrel.network.session.signIn(service::sampleEmail, service::samplePassword));
    waitUntil(tindrel, [&] { return tindrel.router.path().startsWith("explore"); }); // where a session begins
    tindrel.router.open("chat/onDevice");
    tellOfPauses("While nothing happens");
    tests::click(window, "generate");
    const auto isAnswer = [](const JobEntry &job) { return job.status.text == "Answering"; };
    waitUntil(tindrel, [&] { return std::ranges::any_of(tindrel.jobs.items(), isAnswer); });

    tellOfPauses("While the model answers");
    tests::picture(window, "answering-window");
}
