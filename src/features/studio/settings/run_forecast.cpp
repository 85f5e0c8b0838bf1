#include "features/studio/settings/run_forecast.h"

#include "core/formats.h"
#include "services/diffusion/diffusion_engine.h"
#include "services/diffusion/run_settings.h"

namespace tindrel
{

RunForecast::RunForecast(DiffusionEngine &engine, QObject *parent) : QObject(parent), m_engine(engine)
{
    connect(&engine, &DiffusionEngine::modelChanged, this, &RunForecast::changed);
    generation::parameters.onChange(this, [this] { emit changed(); });
    generation::fps.onChange(this, [this] { emit changed(); });
    generation::frameCount.onChange(this, [this] { emit changed(); });
    connect(engine.images(), &LibraryModel::countChanged, this, &RunForecast::changed);
}

QString RunForecast::modelName() const
{
    return nameOfModel(generation::chosenModel());
}

QString RunForecast::settings() const
{
    const auto steps = generation::parameters.value().stepCount;
    return QString(steps == 1 ? "%1, %2 step" : "%1, %2 steps").arg(modelName()).arg(steps);
}

QString RunForecast::scheduler() const
{
    return titleOf(RunSettings().scheduler());
}

QString RunForecast::timeFor(int pictures) const
{
    const std::optional<double> perStep = m_engine.averageSecondsPerStep();
    if (!perStep)
        return {};
    return durationText(*perStep * double(generation::parameters.value().stepCount) * pictures);
}

QString RunForecast::secondOfVideo() const
{
    return timeFor(generation::fps.value());
}

QString RunForecast::video() const
{
    return timeFor(generation::frameCount.value());
}

QString RunForecast::videoLength() const
{
    return durationText(double(generation::frameCount.value()) / std::max(1, generation::fps.value()));
}

} // namespace tindrel
