#pragma once
#include <csignal>
#include <sys/ptrace.h>
#include <sys/wait.h>
#include <unistd.h>

// Runs `work` as a process of its own and kills it before one of its system calls, counted from 1. Nothing changes on
// the disk between two of them: so all calls in turn are all the moments there are. False: it came to its end first.
template <class Work>
bool kill_before_call(int call, Work work) {
    const pid_t pid = fork();
    if (pid == 0) {
        if (ptrace(PTRACE_TRACEME, 0, nullptr, nullptr) != 0) _exit(1);
        raise(SIGSTOP);
        work();
        _exit(0);
    }
    int status;
    waitpid(pid, &status, WUNTRACED);
    for (int stop = 1; stop < 2 * call && WIFSTOPPED(status); ++stop) {  // it stops before and after each
        ptrace(PTRACE_SYSCALL, pid, nullptr, nullptr);
        waitpid(pid, &status, 0);
    }
    if (!WIFSTOPPED(status)) return false;
    kill(pid, SIGKILL);
    waitpid(pid, &status, 0);
    return true;
}
