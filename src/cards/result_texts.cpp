#include "cards/result_texts.h"

#include "core/endpoints.h"
#include "core/formats.h"

#include <QRegularExpression>

namespace tindrel
{

static QString secondsPerFrame(const Creation &video)
{
    constexpr double framesPerSecond = 12;
    if (!video.generationTimeSeconds || video.durationSeconds <= 0)
        return {};
    const double frames = video.durationSeconds * framesPerSecond;
    return "Seconds Per Frame: " + fixedDecimalText(std::abs(*video.generationTimeSeconds) / frames, 2);
}

PromptSet withoutStyleMark(PromptSet texts)
{
    for (QString *text : {&texts.prompt, &texts.negativePrompt}) {
        while (text->endsWith(", "))
            text->chop(2);
    }
    return texts;
}

QString renderDetails(const Creation &creation)
{
    const bool ofFeed = creation.author.has_value();
    QStringList lines{QString("Steps: %1").arg(creation.stepCount)};
    if (creation.scheduler)
        lines.append("Scheduler: " + *creation.scheduler);
    if (creation.guidanceScale)
        lines.insert(ofFeed ? 1 : lines.size(),
                     "Guidance Scale: " + fixedDecimalText(*creation.guidanceScale, 2));
    if (creation.generationTimeSeconds) // older records hold negative times
        lines.append("Generation Time: " + durationText(std::abs(*creation.generationTimeSeconds)));
    if (!ofFeed)
        lines.append(secondsPerFrame(creation));
    if (creation.deviceModel)
        lines.append("Device: " + *creation.deviceModel);
    if (ofFeed)
        lines.append(styledText(creation.createdDate, DateStyle::mediumStyle, DateStyle::shortStyle));
    lines.removeAll(QString());
    return lines.join('\n');
}

QString fileTitle(const QString &prompt)
{
    static const QRegularExpression forbidden(R"([\x00-\x1f/\\:*?"<>|])"); // on one system or another
    static const QRegularExpression edges(R"(^[\s.]+|[\s.,;]+$)");
    constexpr int longest = 60;
    QString title = QString(prompt).replace(forbidden, " ").simplified();
    if (title.size() > longest) {
        const auto lastSpace = title.lastIndexOf(' ', longest);
        title.truncate(lastSpace > 0 ? lastSpace : longest);
    }
    title.remove(edges);
    return title.isEmpty() ? "Tindrel" : title;
}

QString shareSubject(const Creation &creation)
{
    return creation.kind == Creation::video ? "Check out this AI video from Tindrel!"
                                            : "Check out this AI art from Tindrel!";
}

static QString shareTextOfVideo(const Creation &video, bool isOwn, bool withPrompt)
{
    QString text =
        isOwn ? "I made this AI video with the Tindrel App!" : "This AI video was made with the Tindrel App!";
    if (withPrompt) {
        QStringList prompts;
        for (const PromptSet &texts : video.texts)
            prompts.append(withoutStyleMark(texts).prompt);
        text += "\n\nHere's the prompts:\n" + prompts.join('\n') + '.';
    }
    return text + "\n\nGet the Tindrel app, let's see what you create!";
}

QString shareText(const Creation &creation, bool isOwn, bool withPrompt)
{
    if (creation.kind == Creation::video)
        return shareTextOfVideo(creation, isOwn, withPrompt);
    return "This AI art was made with the Tindrel App.\n\nDownload it and let's see what you create!\n" +
           Endpoints::current().website.toString();
}

} // namespace tindrel
