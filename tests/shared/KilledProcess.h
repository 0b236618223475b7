#pragma once
#include <fcntl.h>
#include <sys/ptrace.h>
#include <sys/syscall.h>
#include <sys/wait.h>
#include <unistd.h>

#include <csignal>
#include <filesystem>

#include "Common.h"
#include "mordane/engine/files/File.h"

namespace Mordane {

using SystemCall = __ptrace_syscall_info;

inline bool ChangesFiles(const SystemCall& call) {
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

// Runs `work` in a child process, which stands still after each of its system calls while `see` runs.
inline void WatchProcess(const std::function<bool()>& work, const std::function<void(const SystemCall&)>& see) {
  std::fflush(nullptr);
  const pid_t child = fork();
  if (child == 0) _exit(ptrace(PTRACE_TRACEME, 0, 0, 0) == 0 && raise(SIGSTOP) == 0 && work() ? 0 : 1);
  int status = 0;
  waitpid(child, &status, 0);
  ptrace(PTRACE_SETOPTIONS, child, 0, PTRACE_O_TRACESYSGOOD | PTRACE_O_EXITKILL);
  for (SystemCall begun{}; WIFSTOPPED(status); waitpid(child, &status, 0)) {
    SystemCall call{};
    ptrace(PTRACE_GET_SYSCALL_INFO, child, sizeof call, &call);
    if (call.op == PTRACE_SYSCALL_INFO_ENTRY) begun = call;
    if (call.op == PTRACE_SYSCALL_INFO_EXIT) see(begun);
    const int signal = WSTOPSIG(status);
    ptrace(PTRACE_SYSCALL, child, 0, signal == SIGSTOP || signal == (SIGTRAP | 0x80) ? 0 : signal);
  }
  EXPECT_EQ(status, 0) << "the work has failed, or processes may not be traced here";
}

// Shows what is left of a folder wherever a process is killed. Runs `work` in a child process, then calls `check` once
// for each system call of the child that has changed files. `folder` is then as a child that died there leaves it.
inline void ForEachKill(const std::string& folder, const std::function<bool()>& work,
                        const std::function<void()>& check) {
  namespace fs = std::filesystem;
  const Engine::TemporaryFolder copies;
  int count = 0;
  WatchProcess(work, [&](const SystemCall& call) {
    if (ChangesFiles(call)) fs::copy(folder, copies / std::to_string(count++), fs::copy_options::recursive);
  });
  for (int i = 0; i < count; ++i) {
    SCOPED_TRACE(fmt::format("killed after {} changes", i + 1));
    fs::remove_all(folder);
    fs::rename(copies / std::to_string(i), folder);
    check();
  }
}

}  // namespace Mordane
