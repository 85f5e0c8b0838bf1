#include "services/language/mlx_llm_engine.h"

#include "compute/language/language_model.h"
#include "compute/language/memory_use.h"
#include "compute/program/huge_memory.h"
#include "services/hub_snapshot.h"
#include "services/model_contents.h"

#include <QCoroFuture>
#include <QDateTime>
#include <QSemaphore>

namespace tindrel
{
namespace
{

constexpr int maxTokens = 8192;
constexpr int displayEveryNTokens = 4;

const compute::GenerateParameters generateParameters{
    .temperature = 0.98F, .topP = 1, .repetitionPenalty = 1.1F, .repetitionContextSize = 512};

quint64 newSeed()
{
    const QDateTime start({2001, 1, 1}, {0, 0}, Qt::UTC);
    return quint64(start.msecsTo(QDateTime::currentDateTimeUtc()));
}

QString reasonOf(const std::exception &error)
{
    return QString::fromUtf8(error.what());
}

// Installed files may be damaged since. Without them the next attempt fetches the model anew.
void open(const QString &folder, LoadedModels &loaded)
{
    try {
        loaded.get<compute::LanguageModel>(folder.toStdString())->load();
    } catch (const compute::TooLittleMemory &) {
        throw;
    } catch (const compute::ModelError &) {
        removeDamagedModel(folder,
                           [](const QString &model) { compute::LanguageModel::check(model.toStdString()); });
        throw;
    }
}

void acceptModel(const QString &folder)
{
    compute::LanguageModel::check(folder.toStdString());
    rememberContents(folder);
}

} // namespace

struct MLXLLMEngine::Loading {
    QPromise<void> end;
    std::exception_ptr failure;
};

MLXLLMEngine::MLXLLMEngine(JobBoard &jobs, HeavyModels &models, QObject *parent)
    : QObject(parent)
    , m_jobs(jobs)
    , m_models(models)
{
    connect(&jobs, &JobBoard::dataChanged, this, &MLXLLMEngine::statusChanged);
    connect(&jobs, &JobBoard::countChanged, this, &MLXLLMEngine::statusChanged);
}

MLXLLMEngine::~MLXLLMEngine()
{
    cancel();
    if (m_model)
        m_models.drop(m_model->path().toStdString());
}

void MLXLLMEngine::cancel()
{
    m_jobs.cancel(m_job);
}

QCoro::Task<> MLXLLMEngine::load()
{
    if (loadState() == LoadState::loaded)
        co_return;
    if (!m_loading) {
        m_loading = std::make_shared<Loading>();
        m_loading->end.start();
        launch(loadOnce(m_loading), "loading of the language model");
    }
    const auto loading = m_loading;
    const QFuture<void> end = loading->end.future();
    co_await end;
    if (loading->failure)
        std::rethrow_exception(loading->failure);
}

QCoro::Task<> MLXLLMEngine::loadOnce(std::shared_ptr<Loading> loading)
{
    const QPointer<MLXLLMEngine> self(this);
    const auto job = std::make_shared<Job>(m_jobs.start("Language Model", true));
    m_job = job->id();
    QString failure;
    try {
        const auto model = co_await alive(this, install(job));
        auto opening = m_models.run(job, [folder = model->path(), job](LoadedModels &loaded) {
            job->progress("Loading");
            open(folder, loaded);
            if (job->isCancelled()) { // the page was left meanwhile
                loaded.drop(folder.toStdString());
                throw Cancelled();
            }
            return compute::MemoryUse::now().activeMemory;
        });
        const qint64 weights = co_await alive(this, std::move(opening));
        m_model = model;
        setModelInfo(
            QString("Loaded %1.  Weights: %2M").arg(m_modelConfiguration.idText()).arg(weights >> 20));
    } catch (const Cancelled &error) {
        loading->failure = std::current_exception();
        failure = error.message();
    } catch (const std::exception &error) {
        loading->failure = std::current_exception();
        failure = reasonOf(error);
        job->fail(failure);
    }
    if (self && !failure.isEmpty())
        setModelInfo(failure);
    if (self)
        m_loading.reset();
    loading->end.finish();
}

QCoro::Task<std::shared_ptr<const FileInUse>> MLXLLMEngine::install(std::shared_ptr<Job> job)
{
    const HubRepository repository{m_modelConfiguration.id,
                                   {"config.json", "tokenizer.json", "*.safetensors"}};
    const auto reportDownloadProgress =
        [self = QPointer(this), main = &m_jobs, job,
         id = m_modelConfiguration.idText()](const TransferProgress &progress) {
            job->progress(progress);
            const QString info = QString("Downloading %1: %2%").arg(id).arg(int(progress.fraction() * 100));
            QMetaObject::invokeMethod(main, [self, info] {
                if (self)
                    self->setModelInfo(info);
            });
        };
    return inBackground(
        [repository, reportDownloadProgress, job] {
            return std::make_shared<const FileInUse>(installSnapshot(
                repository, {.progress = reportDownloadProgress, .stop = job->stopToken()}, acceptModel));
        },
        &threadsFor<MLXLLMEngine, 8>()); // the next download needn't wait until this one notices its end
}

QCoro::Task<> MLXLLMEngine::generate(QString prompt)
{
    if (m_running)
        co_return;
    setRunning(true);
    const QPointer<MLXLLMEngine> self(this);
    QString failure;
    try {
        co_await alive(this, load());
        co_await alive(this, answer(prompt));
    } catch (const std::exception &error) {
        failure = reasonOf(error);
    }
    if (!self)
        co_return;
    setRunning(false);
    if (!failure.isEmpty())
        setOutput("Failed: " + failure);
}

// A text is shown while it grows. The next tokens wait until that is done: a busy window comes first.
QCoro::Task<> MLXLLMEngine::answer(QString prompt)
{
    const auto job = std::make_shared<Job>(m_jobs.start("Language Model", true));
    m_job = job->id();
    const auto shown = std::make_shared<QSemaphore>();
    const auto show = [self = QPointer(this), main = &m_jobs, job, shown](const std::string &text) {
        QMetaObject::invokeMethod(main, [self, shown, output = QString::fromStdString(text)] {
            if (self)
                self->setOutput(output);
            shown->release();
        });
        constexpr int milliseconds = 20; // between two looks whether anybody still wants the answer
        while (!shown->tryAcquire(1, milliseconds) && !job->isCancelled()) {
        }
    };
    const std::string before = m_modelConfiguration.beforePrompt.toStdString();
    const std::string after = m_modelConfiguration.afterPrompt.toStdString();
    std::vector<std::string> ends;
    for (const QString &token : m_modelConfiguration.extraEOSTokens)
        ends.push_back(token.toStdString());
    auto answering = m_models.run(job, [=, folder = m_model->path()](LoadedModels &loaded) {
        job->progress("Answering");
        const auto model = loaded.get<compute::LanguageModel>(folder.toStdString());
        const compute::TextTokenizer &tokenizer = model->tokenizer();
        const auto onTokens = [&](std::span<const int> tokens) {
            if (!tokens.empty() && tokens.size() % displayEveryNTokens == 0)
                show(tokenizer.decode(tokens, false));
            return !job->isCancelled() && tokens.size() < maxTokens;
        };
        return model->generate(tokenizer.encode(before, prompt.toStdString(), after), generateParameters,
                               newSeed(), ends, onTokens);
    });
    const compute::LanguageModel::Answer answer = co_await alive(this, std::move(answering));
    setOutput(QString::fromStdString(answer.output));
    setStat(QString(" Tokens/second: %1").arg(answer.tokensPerSecond(), 0, 'f', 3));
}

void MLXLLMEngine::setRunning(bool running)
{
    m_running = running;
    emit runningChanged();
}

void MLXLLMEngine::setOutput(const QString &output)
{
    if (m_output == output)
        return;
    m_output = output;
    emit outputChanged();
}

void MLXLLMEngine::setModelInfo(const QString &info)
{
    m_modelInfo = info;
    emit modelInfoChanged();
}

void MLXLLMEngine::setStat(const QString &stat)
{
    m_stat = stat;
    emit statChanged();
}

} // namespace tindrel
