#pragma once

#include "core/file_in_use.h"
#include "core/task.h"
#include "services/heavy_models.h"
#include "services/language/model_configuration.h"

namespace tindrel
{

// Answers one prompt at a time with a language model that runs on this machine: no word leaves it. The model
// comes from the public hub when it is first needed, and stays in memory as long as this engine lives.
//
//   MLXLLMEngine engine(jobs, models);
//   co_await engine.generate("Hello");    // never fails: `output` says what went wrong
//
// Both the download and the answer stand on the job board and can be cancelled there.
class MLXLLMEngine : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("An engine belongs to its page")
    Q_PROPERTY(bool running READ running NOTIFY runningChanged)
    Q_PROPERTY(QString output READ output NOTIFY outputChanged)
    Q_PROPERTY(QString modelInfo READ modelInfo NOTIFY modelInfoChanged)
    Q_PROPERTY(QString stat READ stat NOTIFY statChanged)
    Q_PROPERTY(tindrel::JobStatus status READ status NOTIFY statusChanged)

public:
    enum class LoadState { idle, loaded };

    MLXLLMEngine(JobBoard &jobs, HeavyModels &models, QObject *parent = nullptr);
    ~MLXLLMEngine() override; // ends an answer, and frees the memory

    bool running() const { return m_running; }
    const QString &output() const { return m_output; } // the answer so far, or why there is none
    const QString &modelInfo() const { return m_modelInfo; }
    const QString &stat() const { return m_stat; }
    JobStatus status() const { return m_jobs.status(m_job); } // of what runs now; idle without it
    LoadState loadState() const { return m_model ? LoadState::loaded : LoadState::idle; }

    // Fetches the model and brings it into memory, once: whoever asks meanwhile waits for the same.
    QCoro::Task<> load();
    QCoro::Task<> generate(QString prompt);
    void cancel(); // what runs now

signals:
    void runningChanged();
    void outputChanged();
    void modelInfoChanged();
    void statChanged();
    void statusChanged();

private:
    struct Loading;

    QCoro::Task<std::shared_ptr<const FileInUse>> install(std::shared_ptr<Job> job);
    QCoro::Task<> loadOnce(std::shared_ptr<Loading> loading);
    QCoro::Task<> answer(QString prompt);
    void setRunning(bool running);
    void setOutput(const QString &output);
    void setModelInfo(const QString &info);
    void setStat(const QString &stat);

    JobBoard &m_jobs;
    HeavyModels &m_models;
    const ModelConfiguration &m_modelConfiguration = phi3Preset();
    std::shared_ptr<Loading> m_loading;
    std::shared_ptr<const FileInUse> m_model; // its folder, once it was loaded
    qint64 m_job = 0;
    bool m_running = false;
    QString m_output;
    QString m_modelInfo;
    QString m_stat;
};

} // namespace tindrel
