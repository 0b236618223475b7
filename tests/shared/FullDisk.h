#pragma once
#include <sys/resource.h>

#include <csignal>

#include "mordane/engine/Log.h"
#include "mordane/foundation/Modules.h"

namespace Mordane {

// Imitates a full disk: while this object lives, the process can't write a file beyond `room` bytes. The log may go to
// a file, too, so nothing is printed meanwhile.
struct FullDisk {
  explicit FullDisk(rlim_t room) {
    getrlimit(RLIMIT_FSIZE, &limit);
    const rlimit small{room, limit.rlim_max};
    setrlimit(RLIMIT_FSIZE, &small);
  }
  ~FullDisk() {
    setrlimit(RLIMIT_FSIZE, &limit);
    std::signal(SIGXFSZ, handler);
    lowestPrintedLevel = level;
  }
  FullDisk(const FullDisk&) = delete;

 private:
  rlimit limit;
  const sighandler_t handler = std::signal(SIGXFSZ, SIG_IGN);
  const LogLevel level = std::exchange(lowestPrintedLevel, LogLevel{static_cast<int>(LogLevel::Exception) + 1});
};

// While this object lives, the process can't open a file, as if too many were open already.
struct TooManyOpenFiles {
  TooManyOpenFiles() {
    getrlimit(RLIMIT_NOFILE, &limit);
    const rlimit none{0, limit.rlim_max};
    setrlimit(RLIMIT_NOFILE, &none);
  }
  ~TooManyOpenFiles() { setrlimit(RLIMIT_NOFILE, &limit); }
  TooManyOpenFiles(const TooManyOpenFiles&) = delete;

 private:
  rlimit limit;
};

}  // namespace Mordane
