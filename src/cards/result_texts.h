#pragma once

#include "records/generated_image.h"
#include "records/generated_video.h"

namespace tindrel
{

// The engine ends a prompt with a comma, behind which its styles follow. Here it goes where there are none.
PromptSet withoutStyleMark(PromptSet texts);

// How a result was made, a line for each fact that is known. Those of the feed say when, too.
QString renderDetails(const GeneratedImage &image, bool ofFeed);
QString renderDetails(const GeneratedVideo::Micro &video, bool ofFeed);

// The name of its file, without an ending.
QString fileTitle(const QString &prompt);

// What goes along when a result is passed on.
QString shareSubject(const GeneratedImage &);
QString shareSubject(const GeneratedVideo::Micro &);
QString shareText(const GeneratedImage &image, bool isOwn, bool withPrompt);
QString shareText(const GeneratedVideo::Micro &video, bool isOwn, bool withPrompt);

} // namespace tindrel
