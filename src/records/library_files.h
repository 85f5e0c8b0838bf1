#pragma once

#include <QString>
#include <QUuid>

namespace tindrel
{

// Where a generated item's files lie: a folder of the user's documents, each file named by the item's id.
QString imageLibraryFolder();
QString videoLibraryFolder();
QString fileNameOf(const QUuid &id);

} // namespace tindrel
