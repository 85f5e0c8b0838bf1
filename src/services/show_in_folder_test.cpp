#include "services/show_in_folder.h"

#include "support/desktop_program.h"
#include "support/outcome.h"

#include <QTemporaryDir>
#include <gtest/gtest.h>

namespace tindrel
{

TEST(ShowInFolder, AFolderIsOpenedItself)
{
    const QTemporaryDir folder;
    const QString file = folder.filePath("picture.png");
    writeFile(file, {});
    const tests::DesktopProgram manager;
    tests::outcome(showInFolder(file));
    tests::outcome(showInFolder(folder.path()));
    EXPECT_EQ(manager.opened(2), (QStringList{folder.path(), folder.path()}));
}

} // namespace tindrel
