/*
 * Runs Xvfb as a child process and points Qt at it. The constructor blocks until the server has
 * written its display number into a pipe; the destructor ends the server and waits for it.
 */
#include "support/private_display.h"

#include <QByteArray>
#include <csignal>
#include <cstdio>
#include <cstdlib>
#include <fcntl.h>
#include <sys/prctl.h>
#include <sys/wait.h>
#include <unistd.h>

namespace tindrel::tests
{

PrivateDisplay::PrivateDisplay()
{
    int channel[2];
    if (pipe(channel) != 0)
        std::abort();
    m_server = fork();
    if (m_server == 0) {
        // Ends the server even when the tests crash.
        prctl(PR_SET_PDEATHSIG, SIGTERM);
        close(channel[0]);
        const int silence = open("/dev/null", O_WRONLY);
        dup2(silence, STDERR_FILENO);
        const std::string descriptor = std::to_string(channel[1]);
        execlp("Xvfb", "Xvfb", "-displayfd", descriptor.c_str(), "-screen", "0", "2560x1440x24", "-nolisten",
               "tcp", nullptr);
        _exit(127);
    }
    // Otherwise the read below would never end if the server failed, as this process itself kept
    // the pipe open.
    close(channel[1]);
    // To the end of the line: a server that cannot write all of it gives up.
    QByteArray number;
    char character;
    while (read(channel[0], &character, 1) == 1 && character != '\n')
        number += character;
    if (number.isEmpty()) {
        std::fputs("Xvfb did not start; tools/install-packages installs it.\n", stderr);
        std::exit(1);
    }
    close(channel[0]);
    // The number 7 gives :7.
    qputenv("DISPLAY", ":" + number);
    qputenv("QT_QPA_PLATFORM", "xcb");
}

PrivateDisplay::~PrivateDisplay()
{
    kill(pid_t(m_server), SIGTERM);
    waitpid(pid_t(m_server), nullptr, 0);
}

} // namespace tindrel::tests
