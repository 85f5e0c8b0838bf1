#include "features/studio/keyframes/prompts.h"

#include "cards/result_texts.h"
#include "core/numbers.h"
#include "services/diffusion/prompt_style.h"
#include "services/presenter.h"
#include "services/router.h"

#include <QUrl>

namespace tindrel
{

using generation::activePromptIndex;
using generation::parameters;

Prompts::Prompts(const Router &router, Presenter &presenter, QObject *parent)
    : QAbstractListModel(parent)
    , m_router(router)
    , m_presenter(presenter)
    , m_prompts(parameters.value().prompts)
{
    parameters.onChange(this, [this] { update(); });
    activePromptIndex.onChange(this, [this] { update(); });
    connect(&router, &Router::routeChanged, this, &Prompts::changed);
}

int Prompts::editedIndex() const
{
    const auto *page = m_router.routeAs<routes::Generate>();
    if (page && page->mode == GenerateMode::image)
        return 0;
    return generation::activePrompt().value_or(0);
}

GenerationPrompt Prompts::edited() const
{
    return m_prompts.value(editedIndex());
}

void Prompts::change(const QUuid &id, const std::function<void(GenerationPrompt &)> &change)
{
    GenerationParameter changed = parameters.value();
    const auto found = std::ranges::find(changed.prompts, id, &GenerationPrompt::id);
    if (found == changed.prompts.end())
        return;
    change(*found);
    parameters.set(changed);
}

void Prompts::changeEdited(const std::function<void(GenerationPrompt &)> &change)
{
    GenerationParameter changed = parameters.value();
    if (changed.prompts.isEmpty())
        changed.prompts.append(GenerationPrompt());
    change(changed.prompts[std::min(editedIndex(), int(changed.prompts.size()) - 1)]);
    parameters.set(changed);
}

void Prompts::setPrompt(const QString &text)
{
    if (text != prompt())
        changeEdited([&](GenerationPrompt &prompt) { prompt.promptSet.prompt = text; });
}

void Prompts::setNegativePrompt(const QString &text)
{
    if (text != negativePrompt())
        changeEdited([&](GenerationPrompt &prompt) { prompt.promptSet.negativePrompt = text; });
}

void Prompts::setSeed(double seed)
{
    if (const auto whole = wholeNumber(seed))
        changeEdited([&](GenerationPrompt &prompt) { prompt.seed = *whole; });
}

QVariantList Prompts::styles()
{
    QVariantList styles;
    for (const Swizzle &swizzle : allSwizzles())
        styles.append(QVariantMap{{"title", swizzle.title}, {"text", swizzle.text}});
    return styles;
}

void Prompts::toggleSwizzle(const QString &text)
{
    changeEdited([&](GenerationPrompt &prompt) {
        if (prompt.swizzles.removeAll(text) == 0)
            prompt.swizzles.append(text);
    });
}

void Prompts::explainNegativePrompts()
{
    m_presenter.explain(
        {"Negative Prompts",
         "Define what you don't want to appear in the image. eg: \"black & white, art, blurry, "
         "daytime\"",
         "circle.tophalf.filled"});
}

void Prompts::useSeed(qint64 seed)
{
    changeEdited([&](GenerationPrompt &prompt) { prompt.seed = seed; });
    GenerationParameter changed = parameters.value();
    changed.seed = seed;
    parameters.set(changed);
}

void Prompts::useTexts(const PromptSet &texts)
{
    changeEdited([&](GenerationPrompt &prompt) {
        prompt.promptSet = withoutStyleMark(texts);
        prompt.swizzles.clear();
    });
}

void Prompts::replaceAll(const QList<PromptSet> &texts)
{
    if (texts.isEmpty())
        return;
    GenerationParameter changed = parameters.value();
    changed.prompts.clear();
    for (const PromptSet &set : texts) {
        GenerationPrompt prompt;
        prompt.promptSet = withoutStyleMark(set);
        changed.prompts.append(prompt);
    }
    parameters.set(changed);
}

void Prompts::startFrom(const GeneratedImage &image)
{
    GenerationParameter changed = parameters.value();
    changed.seed = image.seed;
    for (GenerationPrompt &prompt : changed.prompts) {
        prompt.seed = image.seed;
        prompt.promptSet = withoutStyleMark({image.prompt, image.negativePrompt});
        prompt.swizzles.clear();
        prompt.generatedImage = image;
    }
    parameters.set(changed);
    activePromptIndex.set(0);
}

int Prompts::writtenCount() const
{
    return int(std::ranges::count_if(m_prompts, [](const GenerationPrompt &prompt) {
        return !prompt.promptSet.prompt.trimmed().isEmpty();
    }));
}

void Prompts::select(const QUuid &id)
{
    const auto found = std::ranges::find(m_prompts, id, &GenerationPrompt::id);
    if (found != m_prompts.end())
        activePromptIndex.set(int(found - m_prompts.begin()));
}

void Prompts::useSeedOf(const QUuid &id)
{
    const auto source = std::ranges::find(m_prompts, id, &GenerationPrompt::id);
    if (source != m_prompts.end())
        useSeed(source->seed);
}

void Prompts::useSettingsOf(const QUuid &id)
{
    const auto source = std::ranges::find(m_prompts, id, &GenerationPrompt::id);
    if (source == m_prompts.end())
        return;
    changeEdited([from = *source](GenerationPrompt &prompt) {
        prompt.promptSet = from.promptSet;
        prompt.seed = from.seed;
        prompt.generatedImage = from.generatedImage;
    });
}

void Prompts::append(const GenerationPrompt &prompt)
{
    GenerationParameter changed = parameters.value();
    changed.prompts.append(prompt);
    parameters.set(changed);
    activePromptIndex.set(int(changed.prompts.size()) - 1);
}

void Prompts::add()
{
    append(GenerationPrompt());
}

void Prompts::duplicate()
{
    if (m_prompts.isEmpty())
        return;
    GenerationPrompt copy = m_prompts.at(generation::activePrompt().value_or(count() - 1));
    copy.id = QUuid::createUuid();
    append(copy);
}

void Prompts::remove(const QUuid &id)
{
    const auto found = std::ranges::find(m_prompts, id, &GenerationPrompt::id);
    if (found == m_prompts.end() || count() == 1)
        return;
    if (activeIndex() >= found - m_prompts.begin())
        activePromptIndex.set(std::nullopt);
    GenerationParameter changed = parameters.value();
    changed.prompts.removeIf([&](const GenerationPrompt &prompt) { return prompt.id == id; });
    parameters.set(changed);
}

void Prompts::clearAll()
{
    launch(askAndClear(), "clearing of keyframes");
}

QCoro::Task<> Prompts::askAndClear()
{
    const ToastItem question{"Delete all keyframes",
                             "All keyframes will be reset to default.  This cannot be undone.", "trash"};
    const bool agreed = co_await alive(this, m_presenter.confirm(question));
    if (!agreed)
        co_return;
    activePromptIndex.set(0);
    GenerationParameter changed = parameters.value();
    changed.prompts = changed.prompts.mid(0, 1);
    parameters.set(changed);
}

// Tells the views by the fewest changes, so that what stays keeps its place.
void Prompts::update()
{
    const QList<GenerationPrompt> prompts = parameters.value().prompts;
    for (int row = count() - 1; row >= 0; --row) {
        if (std::ranges::find(prompts, m_prompts[row].id, &GenerationPrompt::id) != prompts.end())
            continue;
        beginRemoveRows({}, row, row);
        m_prompts.removeAt(row);
        endRemoveRows();
    }
    if (prompts.size() > m_prompts.size()) {
        beginInsertRows({}, count(), int(prompts.size()) - 1);
        m_prompts = prompts;
        endInsertRows();
    }
    m_prompts = prompts;
    if (!m_prompts.isEmpty())
        emit dataChanged(index(0), index(count() - 1));
    emit changed();
}

QVariant Prompts::data(const QModelIndex &index, int role) const
{
    const GenerationPrompt prompt = m_prompts.value(index.row());
    switch (role) {
    case IdRole:
        return prompt.id;
    case PromptRole:
        return prompt.promptSet.prompt;
    case NegativePromptRole:
        return prompt.promptSet.negativePrompt;
    case SeedRole:
        return QString::number(prompt.seed);
    case PictureRole: {
        const auto image = prompt.matchingImage();
        return image ? QUrl::fromLocalFile(image->imageFile()) : QUrl();
    }
    case ActiveRole:
        return index.row() == activeIndex();
    }
    return {};
}

QHash<int, QByteArray> Prompts::roleNames() const
{
    return {{IdRole, "promptID"}, {PromptRole, "prompt"},      {NegativePromptRole, "negativePrompt"},
            {SeedRole, "seed"},   {PictureRole, "pictureURL"}, {ActiveRole, "active"}};
}

} // namespace tindrel
