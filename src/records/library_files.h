#pragma once

#include <QString>

namespace tindrel
{

// Where generated items lie, in the user's documents. Each file is named by idText() of its item.
QString imageLibraryFolder();
QString videoLibraryFolder();

} // namespace tindrel
