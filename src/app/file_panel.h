#pragma once

#include "services/presentation.h"

#include <QDBusServiceWatcher>
#include <QFileDialog>
#include <memory>

namespace tindrel
{

class Presenter;

// The desktop's panel for files and folders, for whoever asks the presenter for one; Qt's own where a desktop has none.
class FilePanel : public QObject
{
public:
    FilePanel(Presenter &presenter, QWindow &window);
    void closeOwn(); // Qt's, which blocks the window

private:
    void open(const FileRequest &request);
    void answer(int result);

    Presenter &m_presenter;
    QWindow &m_window;
    QUrl m_folder; // the one that was chosen from last
    std::unique_ptr<QFileDialog> m_panel;
    QDBusServiceWatcher m_portal; // behind a desktop's panel
};

} // namespace tindrel
