#pragma once
#include <fcntl.h>
#include <sys/ptrace.h>
#include <sys/syscall.h>
#include <sys/wait.h>
#include <unistd.h>

#include <csignal>

#include "Common.h"

namespace Mordane {

inline bool ChangesFiles(const __ptrace_syscall_info& call) {
  const auto& arguments = call.entry.args;
  switch (call.entry.nr) {
    case SYS_openat: return arguments[2] & (O_CREAT | O_TRUNC);
    case SYS_write:
    case SYS_writev: return arguments[0] > STDERR_FILENO;
#ifdef SYS_rename  // newer processors have only the calls with "at" in their names
    case SYS_rename:
    case SYS_mkdir:
    case SYS_unlink:
    case SYS_rmdir:
#endif
    case SYS_renameat:
    case SYS_renameat2:
    case SYS_mkdirat:
    case SYS_unlinkat: return true;
    default: return false;
  }
}

// Runs `work` in a child process, and kills the child after `operations` system calls that change files. Returns false
// if the work ends before that.
inline bool KillAfter(int operations, const std::function<bool()>& work) {
  std::fflush(nullptr);
  const pid_t child = fork();
  if (child == 0) _exit(ptrace(PTRACE_TRACEME, 0, 0, 0) == 0 && raise(SIGSTOP) == 0 && work() ? 0 : 1);
  int status = 0;
  waitpid(child, &status, 0);
  ptrace(PTRACE_SETOPTIONS, child, 0, PTRACE_O_TRACESYSGOOD | PTRACE_O_EXITKILL);
  while (WIFSTOPPED(status)) {
    __ptrace_syscall_info call{};
    ptrace(PTRACE_GET_SYSCALL_INFO, child, sizeof call, &call);
    if (call.op == PTRACE_SYSCALL_INFO_ENTRY && ChangesFiles(call)) --operations;
    if (call.op == PTRACE_SYSCALL_INFO_EXIT && operations == 0) {
      kill(child, SIGKILL);
      waitpid(child, &status, 0);
      return true;
    }
    const int signal = WSTOPSIG(status);
    ptrace(PTRACE_SYSCALL, child, 0, signal == SIGSTOP || signal == (SIGTRAP | 0x80) ? 0 : signal);
    waitpid(child, &status, 0);
  }
  EXPECT_EQ(status, 0) << "the work has failed, or processes may not be traced here";
  return false;
}

}  // namespace Mordane
