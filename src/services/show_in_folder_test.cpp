#include "services/show_in_folder.h"

#include "support/outcome.h"

#include <QDesktopServices>
#include <QFile>
#include <QTemporaryDir>
#include <gtest/gtest.h>

namespace tindrel
{
namespace
{

struct FileManager : QObject {
    Q_OBJECT

public:
    FileManager() { QDesktopServices::setUrlHandler("file", this, "show"); }
    ~FileManager() override { QDesktopServices::unsetUrlHandler("file"); }
    Q_INVOKABLE void show(const QUrl &url) { shown.append(url.toLocalFile()); }

    QStringList shown;
};

} // namespace

TEST(ShowInFolder, AFolderIsOpenedItself)
{
    const QTemporaryDir folder;
    const QString file = folder.filePath("picture.png");
    QFile(file).open(QFile::WriteOnly);
    FileManager manager;
    tests::outcome(showInFolder(file));
    tests::outcome(showInFolder(folder.path()));
    EXPECT_EQ(manager.shown, (QStringList{folder.path(), folder.path()}));
}

} // namespace tindrel

#include "show_in_folder_test.moc"
