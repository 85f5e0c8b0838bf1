#pragma once

#include "core/task.h"
#include "services/diffusion/generation_settings.h"
#include "services/qml_instance.h"
#include "services/record_list.h"

namespace tindrel
{

class Presenter;
class Router;

// Whether the editor of the prompt shows what should not be in the picture.
inline const Setting<bool> enableNegative{"enable_negative_prompt_input", false};

// The prompts of the next run. A picture is made from the first; a video leads through all of them, its
// keyframes. One of them is edited in the panel: the active one where videos are made, else the first.
class Prompts : public TINDREL_LIST_OF(GenerationPrompt)
{
    Q_OBJECT
    QML_ELEMENT
    QML_SINGLETON
    TINDREL_PROVIDED(Prompts)
    Q_PROPERTY(int activeIndex READ activeIndex NOTIFY changed) // -1 without one
    Q_PROPERTY(QString prompt READ prompt WRITE setPrompt NOTIFY changed)
    Q_PROPERTY(QString negativePrompt READ negativePrompt WRITE setNegativePrompt NOTIFY changed)
    Q_PROPERTY(double seed READ seed WRITE setSeed NOTIFY changed)
    Q_PROPERTY(QStringList swizzles READ swizzles NOTIFY changed) // texts of the chosen styles
    Q_PROPERTY(QString inForce READ inForce NOTIFY changed) // the styles by name, and the negative prompt
    Q_PROPERTY(QVariantList styles READ styles CONSTANT)    // all there are: { title, text }

public:
    Prompts(const Router &router, Presenter &presenter, QObject *parent = nullptr);

    GenerationPrompt edited() const;
    void change(const QUuid &id, const std::function<void(GenerationPrompt &)> &change); // if it still exists

    QString prompt() const { return edited().promptSet.prompt; }
    void setPrompt(const QString &text);
    QString negativePrompt() const { return edited().promptSet.negativePrompt; }
    void setNegativePrompt(const QString &text);
    double seed() const { return double(edited().seed); }
    void setSeed(double seed);
    QStringList swizzles() const { return edited().swizzles; }
    QString inForce() const;
    static QVariantList styles();
    Q_INVOKABLE void toggleSwizzle(const QString &text);
    Q_INVOKABLE void explainNegativePrompts();

    // What was used before, for the prompt that is edited. Outside the studio that is the next picture's.
    void useSeed(qint64 seed);
    void useTexts(const PromptSet &texts);
    void useDescription(const QString &text); // the negative prompt and the styles stay
    Q_INVOKABLE void takeBackTexts(); // the words before them return, unless something was typed since
    void forgetTexts();               // those before: they are no business of another account
    void replaceAll(const QList<PromptSet> &texts); // an empty list changes nothing
    void startFrom(const GeneratedImage &image);    // with every prompt there is; the first becomes active
    int writtenCount() const;

    // The keyframes
    int activeIndex() const { return generation::activePrompt().value_or(-1); }
    Q_INVOKABLE void select(const QUuid &id);
    Q_INVOKABLE void selectFirst() { generation::activePromptIndex.set(0); }
    Q_INVOKABLE void useSeedOf(const QUuid &id);
    Q_INVOKABLE void useSettingsOf(const QUuid &id);
    Q_INVOKABLE void add();
    Q_INVOKABLE void duplicate();             // the active one, or the last
    Q_INVOKABLE void remove(const QUuid &id); // the first becomes active where the active one goes
    Q_INVOKABLE void clearAll();              // but the first, once the user has agreed

signals:
    void changed();
    void begun(); // a keyframe, which waits for its words

private:
    int editedIndex() const;
    void changeEdited(const std::function<void(GenerationPrompt &)> &change);
    void replaceTexts(GenerationPrompt &prompt, const PromptSet &texts, const QStringList &swizzles);
    void append(const GenerationPrompt &prompt);
    QCoro::Task<> askAndClear();
    void update();

    const Router &m_router;
    Presenter &m_presenter;
    GenerationPrompt m_typed; // before the words of others took its place
    GenerationPrompt m_used;  // with these
};

} // namespace tindrel
