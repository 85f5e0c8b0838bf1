/*
 * Edits the prompts of a generation and shows them to QML as a list. The truth lies in the
 * settings parameters and activePromptIndex: a method copies the parameters, alters the copy and
 * sets it whole, and the change handlers bring the rows up to date through update(). Edits of the
 * current prompt go through changeEdited(), which finds it by editedIndex(). When words are
 * borrowed from elsewhere, replaceTexts() remembers the typed ones, and takeBackTexts() can
 * restore them until forgetTexts() drops them.
 */
#include "features/studio/keyframes/prompts.h"

#include "cards/result_texts.h"
#include "services/diffusion/prompt_style.h"
#include "services/presenter.h"
#include "services/router.h"

#include <QUrl>

namespace tindrel
{

using generation::activePromptIndex;
using generation::parameters;

static QVariant pictureURL(const GenerationPrompt &prompt)
{
    const auto image = prompt.matchingImage();
    return image ? QUrl::fromLocalFile(image->imageFile()) : QUrl();
}

Prompts::Prompts(const Router &router, Presenter &presenter, QObject *parent)
    : RecordList(
          {{"promptID", [](const GenerationPrompt &prompt) { return prompt.id; }},
           {"prompt", [](const GenerationPrompt &prompt) { return prompt.promptSet.prompt; }},
           {"negativePrompt", [](const GenerationPrompt &prompt) { return prompt.promptSet.negativePrompt; }},
           {"seed", [](const GenerationPrompt &prompt) { return QString::number(prompt.seed); }},
           {"pictureURL", pictureURL},
           {"active",
            [this](const GenerationPrompt &prompt) {
                // The index can lie past the end for a moment, as replaceAll() shortens the list
                // before it sets the index. value() allows that where at() would not.
                return activeIndex() >= 0 && items().value(activeIndex()).id == prompt.id;
            }}},
          parent)
    , m_router(router)
    , m_presenter(presenter)
{
    reset(parameters.value().prompts);
    parameters.onChange(this, [this] { update(); });
    activePromptIndex.onChange(this, [this] { update(); });
    connect(&router, &Router::routeChanged, this, &Prompts::changed);
}

int Prompts::editedIndex() const
{
    const auto *page = m_router.routeAs<routes::Generate>();
    // Outside the video page the first prompt is edited, whichever keyframe is active.
    return page && page->isVideo() ? generation::activePrompt().value_or(0) : 0;
}

GenerationPrompt Prompts::edited() const
{
    // An empty list gives a default prompt.
    return items().value(editedIndex());
}

void Prompts::change(const QUuid &id, const std::function<void(GenerationPrompt &)> &change)
{
    GenerationParameter changed = parameters.value();
    const auto found = std::ranges::find(changed.prompts, id, &GenerationPrompt::id);
    // A keyframe that is gone by now is left alone, and nothing is written.
    if (found == changed.prompts.end())
        return;
    change(*found);
    parameters.set(changed);
}

void Prompts::changeEdited(const std::function<void(GenerationPrompt &)> &change)
{
    GenerationParameter changed = parameters.value();
    // The index below needs an element, so the first edit of an empty list creates one.
    if (changed.prompts.isEmpty())
        changed.prompts.append(GenerationPrompt());
    change(changed.prompts[editedIndex()]);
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
    // NaN fails both comparisons and is dropped like a value out of range. A fraction is cut off:
    // 7.9 becomes 7.
    if (seed >= 0 && seed <= double(highestSeed))
        changeEdited([&](GenerationPrompt &prompt) { prompt.seed = qint64(seed); });
}

QVariantList Prompts::styles()
{
    QVariantList styles;
    for (const Swizzle &swizzle : allSwizzles()) {
        if (!swizzle.text.isEmpty()) // that is what no style at all gives
            styles.append(QVariantMap{{"title", swizzle.title}, {"text", swizzle.text}});
    }
    return styles;
}

QString Prompts::inForce() const
{
    const GenerationPrompt prompt = edited();
    QStringList parts;
    for (const Swizzle &swizzle : allSwizzles()) {
        // Titles come in the order of allSwizzles(), not in that of choosing.
        if (prompt.swizzles.contains(swizzle.text))
            parts.append(swizzle.title);
    }
    if (!prompt.promptSet.negativePrompt.trimmed().isEmpty())
        parts.append("without " + prompt.promptSet.negativePrompt.trimmed());
    return parts.join(", ");
}

void Prompts::toggleSwizzle(const QString &text)
{
    changeEdited([&](GenerationPrompt &prompt) {
        // Zero removed means it was not chosen, so it is added; otherwise the removal was the
        // toggle.
        if (prompt.swizzles.removeAll(text) == 0)
            prompt.swizzles.append(text);
    });
}

void Prompts::explainNegativePrompts()
{
    m_presenter.explain(
        {.headline = "Negative Prompts",
         .message = "Define what you don't want to appear in the image. eg: \"black & white, art, blurry, "
                    "daytime\"",
         .iconImage = "circle.tophalf.filled"});
}

void Prompts::useSeed(qint64 seed)
{
    changeEdited([&](GenerationPrompt &prompt) { prompt.seed = seed; });
    generation::setSeed(seed);
}

// Styles are left out on purpose: choosing another style does not make borrowed words one's own.
static bool hasTextsOf(const GenerationPrompt &used, const GenerationPrompt &prompt)
{
    return prompt.id == used.id && prompt.promptSet == used.promptSet;
}

void Prompts::replaceTexts(GenerationPrompt &prompt, const PromptSet &texts, const QStringList &swizzles)
{
    // Typed words are saved only when the prompt no longer holds borrowed ones. Type "dawn",
    // borrow A, then B: "dawn" is still what comes back. Change A by hand before borrowing B, and
    // the changed A is saved instead.
    if (!hasTextsOf(m_used, prompt))
        m_typed = prompt;
    else if (prompt.swizzles != m_used.swizzles) // chosen since
        m_typed.swizzles = prompt.swizzles;
    prompt.promptSet = texts;
    prompt.swizzles = swizzles;
    // Taken after both assignments, because later comparisons ask whether the prompt still looks
    // like this.
    m_used = prompt;
}

void Prompts::useTexts(const PromptSet &texts)
{
    changeEdited([&](GenerationPrompt &prompt) { replaceTexts(prompt, withoutStyleMark(texts), {}); });
}

void Prompts::useDescription(const QString &text)
{
    changeEdited([&](GenerationPrompt &prompt) {
        // A description has only words, so the negative prompt and the styles stay.
        replaceTexts(prompt, {text, prompt.promptSet.negativePrompt}, prompt.swizzles);
    });
}

void Prompts::takeBackTexts()
{
    // Words changed since, or another prompt being edited, leave nothing to take back.
    if (!hasTextsOf(m_used, edited()))
        return;
    changeEdited([this](GenerationPrompt &prompt) {
        prompt.promptSet = m_typed.promptSet;
        // Styles chosen after the borrowing are kept.
        if (prompt.swizzles == m_used.swizzles)
            prompt.swizzles = m_typed.swizzles;
    });
    forgetTexts();
}

void Prompts::forgetTexts()
{
    m_typed = {};
    m_used = {};
}

void Prompts::replaceAll(const QList<PromptSet> &texts)
{
    // Without this an empty list would wipe out all prompts.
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
    activePromptIndex.set(0);
}

void Prompts::startFrom(const GeneratedImage &image)
{
    GenerationParameter changed = parameters.value();
    changed.seed = image.seed;
    const PromptSet texts = withoutStyleMark({image.prompt, image.negativePrompt});
    // Has to run before the loop, which overwrites the words that are to be remembered.
    if (!changed.prompts.isEmpty()) // the others' words don't come back
        replaceTexts(changed.prompts.first(), texts, {});
    for (GenerationPrompt &prompt : changed.prompts) {
        prompt.seed = image.seed;
        prompt.promptSet = texts;
        prompt.swizzles.clear();
        prompt.generatedImage = image;
        // The picture is shown as long as it has the texts of its prompt, which now hold its styles too.
        prompt.generatedImage->prompt = prompt.fullPromptSet().prompt;
    }
    parameters.set(changed);
    activePromptIndex.set(0);
}

int Prompts::writtenCount() const
{
    return int(std::ranges::count_if(items(), [](const GenerationPrompt &prompt) {
        return !prompt.promptSet.prompt.trimmed().isEmpty();
    }));
}

void Prompts::select(const QUuid &id)
{
    const auto found = std::ranges::find(items(), id, &GenerationPrompt::id);
    if (found != items().end())
        activePromptIndex.set(int(found - items().begin()));
}

void Prompts::useSeedOf(const QUuid &id)
{
    const auto source = std::ranges::find(items(), id, &GenerationPrompt::id);
    if (source != items().end())
        useSeed(source->seed);
}

void Prompts::useSettingsOf(const QUuid &id)
{
    const auto source = std::ranges::find(items(), id, &GenerationPrompt::id);
    if (source == items().end())
        return;
    changeEdited([this, from = *source](GenerationPrompt &prompt) {
        // Words, seed and picture come from the other keyframe, the styles remain those of the
        // edited one.
        replaceTexts(prompt, from.promptSet, prompt.swizzles);
        prompt.seed = from.seed;
        prompt.generatedImage = from.generatedImage;
    });
}

void Prompts::append(const GenerationPrompt &prompt)
{
    GenerationParameter changed = parameters.value();
    changed.prompts.append(prompt);
    parameters.set(changed);
    // Set after the list, so that the index names a row that exists: with three prompts before,
    // the new one is at 3.
    activePromptIndex.set(int(changed.prompts.size()) - 1);
    emit begun();
}

void Prompts::add()
{
    append(GenerationPrompt());
}

void Prompts::duplicate()
{
    if (items().isEmpty())
        return;
    // Without an active keyframe the last one is copied; the check above makes sure there is one.
    GenerationPrompt copy = items().at(generation::activePrompt().value_or(count() - 1));
    // Lookups by id stop at the first match, so a copy with the same id could not be reached.
    copy.id = QUuid::createUuid();
    append(copy);
}

void Prompts::remove(const QUuid &id)
{
    const auto found = std::ranges::find(items(), id, &GenerationPrompt::id);
    // The last remaining keyframe cannot be removed.
    if (found == items().end() || count() == 1)
        return;
    const int removed = int(found - items().begin());
    // Keeps the same keyframe active: with 3 active, removing 1 makes it 2. If the active one
    // goes, the first takes over. The index moves before the list shrinks, so it does not point
    // past the end.
    if (removed == activeIndex())
        activePromptIndex.set(0);
    else if (removed < activeIndex())
        activePromptIndex.set(activeIndex() - 1);
    GenerationParameter changed = parameters.value();
    changed.prompts.removeAt(removed);
    parameters.set(changed);
}

void Prompts::clearAll()
{
    launch(askAndClear(), "clearing of keyframes");
}

QCoro::Task<> Prompts::askAndClear()
{
    const ToastItem question{.headline = "Delete all keyframes",
                             .message = "All keyframes will be reset to default.  This cannot be undone.",
                             .iconImage = "trash",
                             .destructive = true};
    const bool agreed = co_await alive(this, m_presenter.confirm(question));
    if (!agreed)
        co_return;
    activePromptIndex.set(0);
    // Read after the answer, so changes made while the question was open are not overwritten with
    // older values.
    GenerationParameter changed = parameters.value();
    changed.prompts = changed.prompts.mid(0, 1);
    parameters.set(changed);
}

void Prompts::update()
{
    show(parameters.value().prompts);
    recompute(); // another one may be active
    emit changed();
}

} // namespace tindrel
