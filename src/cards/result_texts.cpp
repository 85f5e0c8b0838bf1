#include "cards/result_texts.h"

#include "core/endpoints.h"
#include "core/formats.h"

#include <QRegularExpression>

namespace tindrel
{
namespace
{

QDateTime createdDateOf(const GeneratedImage &image)
{
    return image.createdDate;
}

QDateTime createdDateOf(const GeneratedVideo::Micro &video)
{
    return video.createdDate;
}

QString secondsPerFrame(const GeneratedImage &)
{
    return {};
}

QString secondsPerFrame(const GeneratedVideo::Micro &video)
{
    constexpr double framesPerSecond = 12;
    if (!video.generationTimeSeconds || video.durationSeconds <= 0)
        return {};
    const double frames = video.durationSeconds * framesPerSecond;
    return "Seconds Per Frame: " + fixedDecimalText(std::abs(*video.generationTimeSeconds) / frames, 2);
}

template <typename Record>
QString details(const Record &record, bool ofFeed)
{
    QStringList lines{QString("Steps: %1").arg(record.stepCount)};
    if (record.scheduler)
        lines.append("Scheduler: " + *record.scheduler);
    if (record.guidanceScale)
        lines.insert(ofFeed ? 1 : lines.size(),
                     "Guidance Scale: " + fixedDecimalText(*record.guidanceScale, 2));
    if (record.generationTimeSeconds) // older records hold negative times
        lines.append("Generation Time: " + durationText(std::abs(*record.generationTimeSeconds)));
    if (!ofFeed)
        lines.append(secondsPerFrame(record));
    if (record.deviceModel)
        lines.append("Device: " + *record.deviceModel);
    if (ofFeed)
        lines.append(styledText(createdDateOf(record), DateStyle::mediumStyle, DateStyle::shortStyle));
    lines.removeAll(QString());
    return lines.join('\n');
}

} // namespace

PromptSet withoutStyleMark(PromptSet texts)
{
    for (QString *text : {&texts.prompt, &texts.negativePrompt}) {
        while (text->endsWith(", "))
            text->chop(2);
    }
    return texts;
}

QString renderDetails(const GeneratedImage &image, bool ofFeed)
{
    return details(image, ofFeed);
}

QString renderDetails(const GeneratedVideo::Micro &video, bool ofFeed)
{
    return details(video, ofFeed);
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

QString shareSubject(const GeneratedImage &)
{
    return "Check out this AI art from Tindrel!";
}

QString shareSubject(const GeneratedVideo::Micro &)
{
    return "Check out this AI video from Tindrel!";
}

QString shareText(const GeneratedImage &, bool, bool)
{
    return "This AI art was made with the Tindrel App.\n\nDownload it and let's see what you create!\n" +
           Endpoints::current().website.toString();
}

QString shareText(const GeneratedVideo::Micro &video, bool isOwn, bool withPrompt)
{
    QString text =
        isOwn ? "I made this AI video with the Tindrel App!" : "This AI video was made with the Tindrel App!";
    if (withPrompt) {
        QStringList prompts;
        for (const PromptSet &texts : video.prompts)
            prompts.append(withoutStyleMark(texts).prompt);
        text += "\n\nHere's the prompts:\n" + prompts.join('\n') + '.';
    }
    return text + "\n\nGet the Tindrel app, let's see what you create!";
}

} // namespace tindrel
