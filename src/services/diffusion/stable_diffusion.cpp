#include "services/diffusion/stable_diffusion.h"

#include "compute/error.h"
#include "compute/pipeline/load_pipeline.h"
#include "services/diffusion/image_run.h"
#include "services/diffusion/model_folder.h"
#include "services/diffusion/pictures.h"
#include "services/heavy_models.h"

#include <QCoreApplication>

namespace tindrel
{
namespace
{

QImage draw(const QString &folder, const std::string &prompt, LoadedModels &models, Job &job)
{
    constexpr int steps = 4;
    const auto model = models.get<ModelInUse>(folder.toStdString());
    const auto picture = model->prepare(RunSettings())
                             .generate({.prompt = prompt,
                                        .seed = quint32(randomSeed()),
                                        .stepCount = steps,
                                        .scheduler = compute::Schedulers::lcm},
                                       reportTo(job));
    if (!picture)
        throw Cancelled();
    return fromModel(*picture);
}

// Installed files may be damaged since. Without them the next attempt fetches the model anew.
void checkModel(const QString &folder)
{
    try {
        compute::loadPipeline(folder.toStdString());
    } catch (const compute::ModelError &) {
        removeDamagedPictureModel(folder);
        throw;
    }
}

} // namespace

StableDiffusion::StableDiffusion(JobBoard &jobs, HeavyModels &models, QObject *parent)
    : QObject(parent)
    , m_jobs(jobs)
    , m_models(models)
{
}

StableDiffusion::~StableDiffusion()
{
    m_end.request_stop();
}

void StableDiffusion::setPrompt(const QString &prompt)
{
    m_prompt = prompt;
    emit changed();
}

std::optional<QString> StableDiffusion::unetWeights() const
{
    if (!m_modelDirectory)
        return std::nullopt;
    return *m_modelDirectory + "/unet/diffusion_pytorch_model.fp16.safetensors";
}

QCoro::Task<> StableDiffusion::load(ProgressHandler handler)
{
    if (!m_loading)
        m_loading = std::make_shared<QCoro::Task<>>(fetch(std::move(handler)));
    const std::shared_ptr<QCoro::Task<>> loading = m_loading;
    co_await *loading;
}

QCoro::Task<> StableDiffusion::fetch(ProgressHandler handler)
{
    const QPointer<StableDiffusion> self(this);
    if (!handler)
        handler = [self](const TransferProgress &progress) {
            QMetaObject::invokeMethod(qApp, [self, progress] {
                if (self)
                    self->publish(progress);
            });
        };
    auto fetching = inBackground(
        [model = model(), handler, stop = m_end.get_token()] { return installModel(model, {handler, stop}); },
        &threadsFor<StableDiffusion, 8>());
    std::exception_ptr failure;
    try {
        const QString folder = co_await alive(this, std::move(fetching));
        m_modelDirectory = folder;
        auto checking = inBackground([folder] { checkModel(folder); });
        co_await alive(this, std::move(checking));
        m_loaded = true;
    } catch (const std::exception &error) {
        failure = std::current_exception();
        if (self)
            m_error = QString::fromUtf8(error.what());
    }
    if (self) {
        m_loading.reset();
        emit changed();
    }
    if (failure)
        std::rethrow_exception(failure);
}

void StableDiffusion::publish(const TransferProgress &progress)
{
    m_progress = progress;
    emit changed();
    if (progress.done < progress.total)
        return;
    m_progress.reset();
    emit changed();
}

QCoro::Task<> StableDiffusion::generate()
{
    if (!m_loaded) {
        auto loading = load();
        co_await alive(this, std::move(loading));
    }
    const auto job = std::make_shared<Job>(m_jobs.start("Initializing", true, JobBoard::Work, "A picture"));
    auto drawing =
        m_models.run(job, [folder = *m_modelDirectory, prompt = m_prompt.toStdString(),
                           job](LoadedModels &models) { return draw(folder, prompt, models, *job); });
    m_generatedImage = co_await alive(this, std::move(drawing));
    emit changed();
}

} // namespace tindrel
