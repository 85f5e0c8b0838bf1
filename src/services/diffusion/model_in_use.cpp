#include "services/diffusion/model_in_use.h"

#include "compute/pipeline/load_pipeline.h"
#include "services/diffusion/pictures.h"
#include "store/images/shape.h"

namespace tindrel
{

ModelInUse::ModelInUse(const std::filesystem::path &folder)
    : m_pipeline(compute::loadPipeline(folder))
    , m_savesMemory(m_pipeline->reduceMemory)
{
}

compute::StableDiffusionPipeline &ModelInUse::prepare(const RunSettings &run)
{
    m_pipeline->reduceMemory = m_savesMemory || run.reduceMemory;
    m_pipeline->disableSafety = run.parameters.disableSafety;
    m_pipeline->removeConditioningModules();
    if (!run.controlImage.isNull())
        addControl(run);
    const bool startsFromImage = !run.startImage.isNull();
    m_pipeline->fitIntoMemory(startsFromImage);
    m_pipeline->loadResources(startsFromImage);
    return *m_pipeline;
}

void ModelInUse::addControl(const RunSettings &run)
{
    const QStringList names = controlNetNames(run.model);
    const compute::Image image = toModel(fitted(run.controlImage, pictureSize(*m_pipeline, run.model), run));
    const double strengths[] = {run.controlStrength, run.colorControlStrength};
    for (size_t i = 0; i < std::size(strengths) && qsizetype(i) < names.size(); ++i) {
        const QString network = names[qsizetype(i)] + ".mlmodelc";
        auto &input = m_pipeline->addConditioningModule(
            std::make_unique<compute::T2IAdapter>(m_pipeline->folder() / network.toStdString()));
        input.setImage(image);
        input.conditioningScale = float(strengths[i]);
    }
}

QSize pictureSize(const compute::StableDiffusionPipeline &pipeline, const PictureModel &model)
{
    const QSize size = imageSizeOf(model);
    if (compute::Size{size.width(), size.height()}.isWithin(pipeline.minimumSize(), pipeline.maximumSize()))
        return size;
    return {pipeline.sampleSize().width, pipeline.sampleSize().height};
}

QImage fitted(const QImage &picture, QSize size, const RunSettings &run)
{
    const bool showsAllDirections = run.is360 == true && picture.width() == 2 * picture.height();
    return showsAllDirections ? images::resized(picture, size) : images::scaledToCoverCentred(picture, size);
}

compute::SampleInput sampleInput(const compute::StableDiffusionPipeline &pipeline, const RunSettings &run,
                                 const PromptSet &texts, qint64 seed)
{
    constexpr qint64 mostSteps = 1000; // already more than any sampler takes
    const QSize size = pictureSize(pipeline, run.model);
    compute::SampleInput input{.size = compute::Size{size.width(), size.height()},
                               .prompt = texts.prompt.toStdString(),
                               .negativePrompt = texts.negativePrompt.toStdString(),
                               .strength = run.parameters.imageStrength,
                               .seed = quint32(seed),
                               .stepCount = int(std::min(run.parameters.stepCount, mostSteps)),
                               .guidanceScale = run.parameters.guidanceScale,
                               .imageGuidanceScale = 1,
                               .scheduler = pipelineScheduler(run.scheduler())};
    if (!run.startImage.isNull())
        input.initImage = toModel(fitted(run.startImage, size, run));
    return input;
}

} // namespace tindrel
