#pragma once

#include <QApplication>

namespace tindrel
{

// Qt's application, for desktops as they are: their drivers, touchpads, screen readers and sessions.
class DesktopProgram : public QApplication
{
public:
    static void prepare(); // before it is made
    DesktopProgram(int &argc, char **argv);

protected:
    bool event(QEvent *event) override;
};

} // namespace tindrel
