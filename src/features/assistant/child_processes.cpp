#include "features/assistant/child_processes.h"

#include <csignal>
#include <sys/prctl.h>
#include <unistd.h>

namespace tindrel
{

// Runs in the new process before the program takes its place, and leaves a guard beside it: only calls that
// are safe after a fork. The application waits until the program has taken over.
static void leaveGuard()
{
    const pid_t program = getpid();
    setpgid(0, 0);
    prctl(PR_SET_PDEATHSIG, SIGKILL); // with the application
    if (_Fork() != 0)
        return;

    close_range(0, ~0U, 0); // or its output would seem to go on
    sigset_t end;
    sigemptyset(&end);
    sigaddset(&end, SIGTERM);
    sigprocmask(SIG_BLOCK, &end, nullptr);
    prctl(PR_SET_PDEATHSIG, SIGTERM); // with the program
    if (getppid() == program)
        sigwaitinfo(&end, nullptr);
    kill(-program, SIGKILL); // the guard too
    _exit(0);
}

void headFamily(QProcess &process)
{
    process.setChildProcessModifier(leaveGuard);
}

void endFamily(const QProcess &process)
{
    if (process.processId() > 0)
        kill(-pid_t(process.processId()), SIGKILL);
}

} // namespace tindrel
