#include "app/file_panel.h"

#include "services/presenter.h"
#include "support/outcome.h"

#include <QApplication>
#include <QClipboard>
#include <QFileSystemModel>
#include <QLineEdit>
#include <QMessageBox>
#include <QPushButton>
#include <QSignalSpy>
#include <QTemporaryDir>
#include <QTest>
#include <QTimer>
#include <QWindow>
#include <gtest/gtest.h>

using namespace tindrel;

namespace
{

// Qt's own panel: the tests' desktop has none.
struct OwnPanel : testing::Test {
    OwnPanel() { window.show(); }

    static void type(const QString &name)
    {
        auto *field = QApplication::activeModalWidget()->findChild<QLineEdit *>("fileNameEdit");
        field->setText(name);
        QTest::keyClick(field, Qt::Key_Return);
    }

    Presenter presenter;
    QWindow window;
    FilePanel panel{presenter, window};
};

} // namespace

TEST_F(OwnPanel, TakesEachNameAsItIsTyped)
{
    const std::pair<QString, QString> files[] = {
        {"Take #3 100% sea?.png", QDir::homePath() + "/Take #3 100% sea?.png"},
        {"/data/sea 1%.png", "/data/sea 1%.png"},
        {"~/sea.png", QDir::homePath() + "/sea.png"},
    };
    for (const auto &[typed, file] : files) {
        auto choice = presenter.chooseFile({.title = "Save As", .newName = "boat.png"});
        type(typed);
        EXPECT_EQ(tests::outcome(std::move(choice)).value(0).toLocalFile(), file);
    }
}

TEST_F(OwnPanel, OffersEachKindOfFileInAnyCase)
{
    const auto choice = presenter.chooseFile({.nameFilters = {"Image (*.png)", "PDF (*.pdf)"}});
    const auto *dialog = qobject_cast<QFileDialog *>(QApplication::activeModalWidget());
    EXPECT_EQ(dialog->nameFilters(), (QStringList{"Image (*.[pP][nN][gG])", "PDF (*.[pP][dD][fF])"}));
}

TEST_F(OwnPanel, APastedNameLeavesItsLineBreakBehind)
{
    auto choice = presenter.chooseFile({.title = "Save As", .newName = "boat.png"});
    auto *field = QApplication::activeModalWidget()->findChild<QLineEdit *>("fileNameEdit");
    field->selectAll();
    QGuiApplication::clipboard()->setText("sea.png\n");
    field->paste();
    QTest::keyClick(field, Qt::Key_Return);
    EXPECT_EQ(tests::outcome(std::move(choice)).value(0).fileName(), "sea.png");
}

TEST_F(OwnPanel, AsksOnceBeforeAFileIsReplaced)
{
    const QTemporaryDir folder;
    const QString file = folder.filePath("sail, 100%.png");
    ASSERT_TRUE(QFile(file).open(QIODevice::WriteOnly));
    int questions = 0;
    const auto answerBy = [&](QMessageBox::StandardButton button) {
        QTimer::singleShot(0, [&questions, button] {
            if (auto *question = qobject_cast<QMessageBox *>(QApplication::activeModalWidget())) {
                ++questions;
                question->button(button)->click();
            }
        });
    };
    auto choice = presenter.chooseFile({.title = "Save As", .newName = "boat.png"});
    answerBy(QMessageBox::No);
    type(file);
    answerBy(QMessageBox::Yes);
    type(file);
    EXPECT_EQ(tests::outcome(std::move(choice)), QList{QUrl::fromLocalFile(file)});
    EXPECT_EQ(questions, 2); // one for each try
}

TEST_F(OwnPanel, TakesItsSuggestionsAlong)
{
    const QTemporaryDir folder;
    ASSERT_TRUE(QFile(folder.filePath("boat.png")).open(QIODevice::WriteOnly));
    auto choice = presenter.chooseFile({.title = "Save As", .newName = "sea.png"});
    auto *dialog = qobject_cast<QFileDialog *>(QApplication::activeModalWidget());
    const QSignalSpy isRead(dialog->findChild<QFileSystemModel *>(), &QFileSystemModel::directoryLoaded);
    dialog->setDirectory(folder.path());
    ASSERT_TRUE(QTest::qWaitFor([&] { return isRead.contains(QList<QVariant>{folder.path()}); }));
    auto *field = dialog->findChild<QLineEdit *>("fileNameEdit");
    field->clear();
    QTest::keyClicks(field, "boa");
    ASSERT_TRUE(QApplication::activePopupWidget());
    QTest::keyClick(QApplication::activePopupWidget(), Qt::Key_Return);
    EXPECT_EQ(tests::outcome(std::move(choice)).value(0).fileName(), "boa");
    EXPECT_FALSE(QApplication::activePopupWidget());
}
