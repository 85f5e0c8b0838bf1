#pragma once

#include <QString>

namespace tindrel
{

// Where creations lie, in the user's documents. Each file is named by idText() of its creation.
QString imageLibraryFolder();
QString videoLibraryFolder();

} // namespace tindrel
