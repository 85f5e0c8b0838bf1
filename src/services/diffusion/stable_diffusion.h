#pragma once

#include "core/task.h"
#include "services/diffusion/model_choice.h"
#include "services/job_board.h"

#include <QImage>

namespace tindrel
{

class HeavyModels;

// Pictures from one prompt with a model from the public hub, without the studio's settings and libraries:
//
//   StableDiffusion diffusion(jobs, models);
//   diffusion.setPrompt("a city at night");
//   co_await alive(this, diffusion.generate());
//   show(diffusion.generatedImage());
class StableDiffusion : public QObject
{
    Q_OBJECT
    Q_PROPERTY(bool loaded READ loaded NOTIFY changed)
    Q_PROPERTY(QString error READ error NOTIFY changed)
    Q_PROPERTY(QString prompt READ prompt WRITE setPrompt NOTIFY changed)
    Q_PROPERTY(QImage generatedImage READ generatedImage NOTIFY changed)

public:
    using ProgressHandler = std::function<void(const TransferProgress &)>; // called on any thread

    StableDiffusion(JobBoard &jobs, HeavyModels &models, QObject *parent = nullptr);
    ~StableDiffusion() override;

    DiffusionModel model() const { return DiffusionModel::sdxlTurbo; }
    const std::optional<TransferProgress> &progress() const { return m_progress; } // of the download
    const QString &error() const { return m_error; } // of the last load that failed
    bool loaded() const { return m_loaded; }         // every parameter has its tensor
    const QString &prompt() const { return m_prompt; }
    void setPrompt(const QString &prompt);
    const QImage &generatedImage() const { return m_generatedImage; }

    const std::optional<QString> &modelDirectory() const { return m_modelDirectory; }
    std::optional<QString> unetWeights() const;

    // Fetches the model where it is missing, and checks it. Who asks meanwhile waits for the same. Without a
    // handler, progress() follows the download. Throws what went wrong.
    QCoro::Task<> load(ProgressHandler handler = {});
    // The picture of the prompt, after a load where there was none.
    QCoro::Task<> generate();

signals:
    void changed();

private:
    QCoro::Task<> fetch(ProgressHandler handler);
    void publish(const TransferProgress &progress);

    JobBoard &m_jobs;
    HeavyModels &m_models;
    std::optional<TransferProgress> m_progress;
    QString m_error;
    bool m_loaded = false;
    QString m_prompt;
    QImage m_generatedImage;
    std::optional<QString> m_modelDirectory;
    std::shared_ptr<QCoro::Task<>> m_loading;
    std::stop_source m_end;
};

} // namespace tindrel
