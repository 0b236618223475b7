#include "host/Interruption.h"

#include <unistd.h>

static volatile std::sig_atomic_t noted = 0;

static void Note(int signal) {
  noted = signal;
  if (signal == SIGPIPE) return;  // comes again with each line that is printed
  std::signal(signal, SIG_DFL);
  alarm(5);  // a script in an endless loop never ends its frame
}

Interruption::Interruption() {
  noted = 0;
  for (const int signal : {SIGINT, SIGTERM, SIGHUP, SIGPIPE}) {
    const auto before = std::signal(signal, Note);
    if (before == SIG_IGN && signal == SIGHUP) std::signal(signal, SIG_IGN);  // started by nohup
    handlersBefore.emplace_back(signal, before);
  }
}

Interruption::~Interruption() {
  alarm(0);
  for (const auto& [signal, handler] : handlersBefore) std::signal(signal, handler);
}

int Interruption::GetSignal() const { return noted; }
