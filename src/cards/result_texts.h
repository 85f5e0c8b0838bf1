#pragma once

#include "records/creation.h"

namespace tindrel
{

// The engine ends a prompt with a comma, behind which its styles follow. Here it goes where there are none.
PromptSet withoutStyleMark(PromptSet texts);

// How it was made, a line for each fact that is known. What comes from a feed says when, too.
QString renderDetails(const Creation &creation);

// The name of its file, without an ending.
QString fileTitle(const QString &prompt);

// What goes along when it is passed on.
QString shareSubject(const Creation &creation);
QString shareText(const Creation &creation, bool isOwn, bool withPrompt);

} // namespace tindrel
