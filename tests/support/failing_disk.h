#pragma once

#include <QFile>
#include <QProcess>
#include <QTemporaryDir>
#include <fcntl.h>
#include <sys/ioctl.h>
#include <unistd.h>

namespace tindrel::tests
{

// A disk of its own, whose power can fail: then only that is left which was written through to it. Needs the
// right to mount one.
class FailingDisk
{
public:
    FailingDisk()
    {
        QFile image(m_image);
        m_isThere = image.open(QIODevice::WriteOnly) && image.resize(16 << 20) &&
                    run("mkfs.ext4", {"-q", "-F", m_image}) && mount();
    }
    ~FailingDisk() { unmount(); }

    bool isThere() const { return m_isThere; }
    QString filePath(const QString &name) const { return m_place.filePath(name); }

    // And it comes back.
    void failPower()
    {
        constexpr unsigned long shutDown = 0x8004587d; // EXT4_IOC_SHUTDOWN
        int withoutFlush = 2;
        const int disk = open(m_place.path().toLocal8Bit(), O_RDONLY | O_DIRECTORY);
        m_isThere = ioctl(disk, shutDown, &withoutFlush) == 0;
        close(disk);
        unmount();
        m_isThere = m_isThere && mount();
    }

private:
    static bool run(const QString &program, const QStringList &arguments)
    {
        QProcess process;
        process.start(program, arguments);
        return process.waitForFinished() && process.exitStatus() == QProcess::NormalExit &&
               process.exitCode() == 0;
    }

    bool mount() const { return run("mount", {"-o", "loop", m_image, m_place.path()}); }
    void unmount() const { run("umount", {m_place.path()}); }

    QTemporaryDir m_folder;
    QString m_image = m_folder.filePath("image");
    QTemporaryDir m_place; // outside the folder of the image, which is removed after it
    bool m_isThere = false;
};

} // namespace tindrel::tests
