#include <malloc.h>
#include <pthread.h>
#include <sys/resource.h>

#include <iostream>
#include <vector>

#include "host/command_line/program.h"
#include "host/interrupt.h"

namespace {

// Each thread would take 64 MB of addresses for a heap of its own and 8 MB for its stack. To share one heap takes time,
// so that is for those whose addresses are limited.
void LetThreadsTakeLittle() {
  rlimit addresses;
  if (getrlimit(RLIMIT_AS, &addresses) != 0 || addresses.rlim_cur == RLIM_INFINITY) return;
  constexpr size_t kStackSize = 1 << 20;
  mallopt(M_ARENA_MAX, 1);
  pthread_attr_t attributes;
  pthread_attr_init(&attributes);
  pthread_attr_setstacksize(&attributes, kStackSize);
  pthread_setattr_default_np(&attributes);
  pthread_attr_destroy(&attributes);
}

}  // namespace

int main(int count, char** arguments) {
  LetThreadsTakeLittle();
  CatchInterrupts();
  return RunProgram(std::vector<std::string>(arguments + 1, arguments + count), std::cout, std::cerr);
}
