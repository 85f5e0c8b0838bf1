#include "services/open_with_desktop.h"

#include "support/desktop_program.h"

#include <QDesktopServices>
#include <QTemporaryDir>
#include <gtest/gtest.h>

namespace tindrel
{

class Mailer : public QObject
{
    Q_OBJECT

public:
    Mailer() { QDesktopServices::setUrlHandler("mailto", this, "write"); }
    ~Mailer() override { QDesktopServices::unsetUrlHandler("mailto"); }
    Q_INVOKABLE void write(const QUrl &mail) { written.append(mail); }

    QList<QUrl> written;
};

// Which may know programs that GLib doesn't find.
TEST(OpenWithDesktop, LeavesTheProgramToXdgOpenWhereThereIsOne)
{
    const tests::DesktopProgram notForMail;
    const Mailer mailer;
    const QUrl mail("mailto:a@example.org");
    EXPECT_FALSE(openWithDesktop(mail));

    const QTemporaryDir programs;
    const QString xdgOpen = programs.filePath("xdg-open");
    writeFile(xdgOpen, {});
    QFile::setPermissions(xdgOpen, QFile::ReadOwner | QFile::ExeOwner);
    qputenv("PATH", programs.path().toUtf8());
    EXPECT_TRUE(openWithDesktop(mail));
    EXPECT_EQ(mailer.written, QList{mail});
}

} // namespace tindrel

#include "open_with_desktop_test.moc"
