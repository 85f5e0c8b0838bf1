#include "app/file_panel.h"

#include "services/presenter.h"

#include <QApplication>
#include <QDBusConnection>
#include <QLineEdit>
#include <QStandardPaths>
#include <QWindow>

namespace tindrel
{

static QString firstFolder()
{
    const QString pictures =
        QStandardPaths::locate(QStandardPaths::PicturesLocation, {}, QStandardPaths::LocateDirectory);
    return pictures.isEmpty() ? QDir::homePath() : pictures;
}

// Desktops compare names letter by letter: "Image (*.png)" becomes "Image (*.[pP][nN][gG])".
static QStringList inAnyCase(const QStringList &filters)
{
    QStringList result;
    for (const QString &filter : filters) {
        const qsizetype patterns = filter.indexOf('(');
        QString &last = result.emplaceBack(filter.left(patterns));
        for (const QChar letter : filter.sliced(patterns))
            last +=
                letter.isLetter() ? QString("[%1%2]").arg(letter.toLower()).arg(letter.toUpper()) : letter;
    }
    return result;
}

FilePanel::FilePanel(Presenter &presenter, QWindow &window)
    : m_presenter(presenter)
    , m_window(window)
    , m_folder(QUrl::fromLocalFile(firstFolder()))
    , m_portal("org.freedesktop.portal.Desktop", QDBusConnection::sessionBus(),
               QDBusServiceWatcher::WatchForUnregistration)
{
    connect(&presenter, &Presenter::fileRequested, this, &FilePanel::open);
    // It may end without an answer, for which the one who asked would wait.
    connect(&m_portal, &QDBusServiceWatcher::serviceUnregistered, this, [this] {
        if (m_panel && !m_panel->isModal())
            m_panel->reject();
    });
}

void FilePanel::closeOwn()
{
    if (m_panel && m_panel->isModal())
        m_panel->reject();
}

// Qt's own panel would make a pasted line break part of the name.
static void keepOnOneLine(QLineEdit &name)
{
    QObject::connect(&name, &QLineEdit::textEdited, &name, [&name](QString text) {
        if (text.contains('\n'))
            name.setText(text.remove('\n'));
    });
}

// Each request gets a panel of its own: a desktop's keeps the mode, name and filter with which it was first opened.
void FilePanel::open(const FileRequest &request)
{
    m_panel = std::make_unique<QFileDialog>(nullptr, request.title);
    m_panel->setOption(QFileDialog::HideNameFilterDetails);
    m_panel->setSupportedSchemes({"file"});
    m_panel->setDirectoryUrl(m_folder);
    if (!request.nameFilters.isEmpty())
        m_panel->setNameFilters(inAnyCase(request.nameFilters));
    if (request.folder)
        m_panel->setFileMode(QFileDialog::Directory);
    else if (request.newName.isEmpty())
        m_panel->setFileMode(QFileDialog::ExistingFile);
    else
        m_panel->setAcceptMode(QFileDialog::AcceptSave);
    m_panel->selectFile(request.newName);
    auto *name = m_panel->findChild<QLineEdit *>("fileNameEdit"); // a desktop's panel has its own
    if (name)
        keepOnOneLine(*name);
    connect(m_panel.get(), &QFileDialog::finished, this, &FilePanel::answer);

    m_panel->winId(); // makes its window
    m_panel->windowHandle()->setTransientParent(&m_window);
    // A desktop's panel may be slow to come, or lie behind the window, which has to answer meanwhile.
    m_panel->setWindowModality(name ? Qt::WindowModal : Qt::NonModal);
    m_panel->show();
}

void FilePanel::answer(int result)
{
    if (QWidget *suggestions = QApplication::activePopupWidget())
        suggestions->close(); // of names, which would outlast Qt's own panel and take the keys
    const QList<QUrl> files = result == QDialog::Accepted ? m_panel->selectedUrls() : QList<QUrl>();
    if (!files.isEmpty())
        m_folder = files.constFirst().adjusted(QUrl::RemoveFilename);
    m_presenter.answerFileRequest(files);
}

} // namespace tindrel
