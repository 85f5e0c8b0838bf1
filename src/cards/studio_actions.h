#pragma once

#include "records/generated_image.h"
#include "records/preset.h"

#include <QCoroTask>

namespace tindrel
{

// What the studio can do with an earlier creation. Cards are given it, and offer these actions only
// then.
class StudioActions
{
public:
    virtual void useSeed(qint64 seed) = 0;
    virtual void useTexts(const PromptSet &texts) = 0; // for the prompt that is edited
    // All there are, after a question where that loses any. Whether it was done.
    virtual QCoro::Task<bool> replacePrompts(QList<PromptSet> texts) = 0;
    virtual void useAsStartingImage(const QString &file) = 0;
    virtual void useAsControl(const QString &file) = 0;
    virtual void createVideo(const GeneratedImage &image) = 0;

protected:
    ~StudioActions() = default;
};

} // namespace tindrel
