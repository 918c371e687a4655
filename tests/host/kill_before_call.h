// Ends a piece of work at any of its steps, or fills the disk there: what it leaves behind can be looked at.
#pragma once
#include <cerrno>
#include <csignal>
#include <fcntl.h>
#include <initializer_list>
#include <string>
#include <sys/ptrace.h>
#include <sys/syscall.h>
#include <sys/user.h>
#include <sys/wait.h>
#include <unistd.h>

// Starts `work` as a process of its own that stops before and after each of its system calls.
template <class Work>
pid_t start_traced(Work work) {
    const pid_t pid = fork();
    if (pid == 0) {
        if (ptrace(PTRACE_TRACEME, 0, nullptr, nullptr) != 0) _exit(1);
        raise(SIGSTOP);
        _exit(work() ? 0 : 1);
    }
    waitpid(pid, nullptr, WUNTRACED);
    return pid;
}

inline int traced_next_stop(pid_t pid) {
    int status = 0;
    ptrace(PTRACE_SYSCALL, pid, nullptr, nullptr);
    waitpid(pid, &status, 0);
    return status;
}

inline void traced_kill(pid_t pid) {
    kill(pid, SIGKILL);
    waitpid(pid, nullptr, 0);
}

// Kills `work` before one of its system calls, counted from 1. Nothing changes on the disk between two of them: so all
// calls in turn are all the moments there are. False: it came to its end first.
template <class Work>
bool kill_before_call(int call, Work work) {
    const pid_t pid = start_traced([&] { return work(), true; });
    for (int stop = 1; stop < 2 * call; ++stop)
        if (!WIFSTOPPED(traced_next_stop(pid))) return false;
    traced_kill(pid);
    return true;
}

// --- The same for the calls alone that change something on the disk -------------------------------------------------

inline bool call_changes_disk(const user_regs_struct& call) {
    const auto is = [&](std::initializer_list<long> numbers) {
        for (const long number : numbers)
            if (call.orig_rax == (unsigned long long)(number)) return true;
        return false;
    };
    constexpr int kMakes = O_CREAT | O_TRUNC;
    return is({SYS_write, SYS_writev, SYS_rename, SYS_renameat, SYS_link, SYS_linkat, SYS_mkdir, SYS_mkdirat, SYS_rmdir,
               SYS_unlink, SYS_unlinkat, SYS_fsync, SYS_sendfile, SYS_copy_file_range}) ||
           (is({SYS_open}) && (call.rsi & kMakes)) || (is({SYS_openat}) && (call.rdx & kMakes));
}

// The address sanitizer tries memory out with a pipe of its own.
inline bool call_goes_to_pipe(pid_t pid, const user_regs_struct& call) {
    if (call.orig_rax != SYS_write) return false;
    char target[8]{};
    const std::string name = "/proc/" + std::to_string(pid) + "/fd/" + std::to_string(call.rdi);
    return readlink(name.c_str(), target, 5) == 5 && std::string(target) == "pipe:";
}

// Stops `work` before such a call, counted from 1. False: it came to its end first.
inline bool traced_reach_write(pid_t pid, int write, user_regs_struct& call) {
    for (bool entering = true; WIFSTOPPED(traced_next_stop(pid)); entering = !entering) {
        ptrace(PTRACE_GETREGS, pid, nullptr, &call);
        if (entering && call_changes_disk(call) && !call_goes_to_pipe(pid, call) && --write == 0) return true;
    }
    return false;
}

template <class Work>
bool kill_before_write(int write, Work work) {
    const pid_t pid = start_traced([&] { return work(), true; });
    user_regs_struct call;
    if (!traced_reach_write(pid, write, call)) return false;
    traced_kill(pid);
    return true;
}

// The disk is full for that one call.
enum class FullDisk { told_by_work, survived, never_met };
template <class Work>
FullDisk fill_disk_at_write(int write, Work work) {
    const pid_t pid = start_traced(work);
    user_regs_struct call;
    if (!traced_reach_write(pid, write, call)) return FullDisk::never_met;
    call.orig_rax = (unsigned long long)(-1);  // no such call
    ptrace(PTRACE_SETREGS, pid, nullptr, &call);
    traced_next_stop(pid);
    call.rax = (unsigned long long)(-ENOSPC);
    ptrace(PTRACE_SETREGS, pid, nullptr, &call);
    ptrace(PTRACE_CONT, pid, nullptr, nullptr);
    int status;
    waitpid(pid, &status, 0);
    return WIFEXITED(status) && WEXITSTATUS(status) == 0 ? FullDisk::survived : FullDisk::told_by_work;
}
