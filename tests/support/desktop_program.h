/*
 * Stands in for the desktop's handler and records what it is asked to open. The constructor writes
 * a script, its desktop entry and the list of defaults below XDG_DATA_HOME; the script appends its
 * argument to a file, which opened() reads until enough lines are there.
 */
#pragma once

#include "core/files.h"

#include <QDir>
#include <QTest>

namespace tindrel::tests
{

// The desktop's program for folders and for pages by https. No program is found by its name meanwhile, as xdg-open.
class DesktopProgram
{
public:
    DesktopProgram()
    {
        const QString applications = qEnvironmentVariable("XDG_DATA_HOME") + "/applications";
        QDir().mkpath(applications);
        const QString program = applications + "/program";
        // echo is built into the shell, so the script works with an empty PATH; $0 puts the record
        // beside it.
        writeFile(program, "#!/bin/sh\necho \"$1\" >>\"$0.opened\"\n");
        QFile::setPermissions(program, QFile::ReadOwner | QFile::WriteOwner | QFile::ExeOwner);
        writeFile(applications + "/program.desktop",
                  "[Desktop Entry]\nType=Application\nName=Program\nExec=" + program.toUtf8() + " %u\n");
        writeFile(applications + "/mimeapps.list", "[Default Applications]\ninode/directory=program.desktop\n"
                                                   "x-scheme-handler/https=program.desktop\n");
        m_opened = program + ".opened";
        QFile::remove(m_opened);
        qputenv("PATH", "");
    }
    // m_path was read before the constructor's body emptied PATH.
    ~DesktopProgram() { qputenv("PATH", m_path); }

    // Waits for as many as are expected.
    QStringList opened(int count) const
    {
        QStringList addresses;
        (void)QTest::qWaitFor([&] {
            addresses.clear();
            if (QFile::exists(m_opened))
                addresses = QString::fromUtf8(readFile(m_opened)).split('\n', Qt::SkipEmptyParts);
            return addresses.size() >= count;
        });
        // After a timeout this holds fewer than count.
        return addresses;
    }

private:
    QByteArray m_path = qgetenv("PATH");
    QString m_opened;
};

} // namespace tindrel::tests
