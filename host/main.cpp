#include <fcntl.h>
#include <malloc.h>
#include <pthread.h>
#include <sys/resource.h>
#include <unistd.h>

#include <iostream>
#include <vector>

#include "host/command_line/program.h"
#include "host/interrupt.h"
#include "platform/memory.h"

namespace {

// Threads come and go with each loop. The system keeps 40 MB of their stacks for the next ones, and each would take 8.
void GiveThreadsSmallStacks() {
  constexpr size_t kStackSize = 1 << 20;
  pthread_attr_t attributes;
  pthread_attr_init(&attributes);
  pthread_attr_setstacksize(&attributes, kStackSize);
  pthread_setattr_default_np(&attributes);
  pthread_attr_destroy(&attributes);
}

// Each thread would take 64 MB of addresses for a heap of its own. To share one heap takes time, so that is for those
// whose addresses are limited.
void ShareHeapIfAddressesAreLimited() {
  rlimit addresses;
  if (getrlimit(RLIMIT_AS, &addresses) == 0 && addresses.rlim_cur != RLIM_INFINITY) mallopt(M_ARENA_MAX, 1);
}

// The next file, or the connection to the screen, would take the place of a closed one and get the messages.
void OpenClosedOutputs() {
  int file;
  do file = open("/dev/null", O_RDWR);
  while (file >= 0 && file <= STDERR_FILENO);
  close(file);
}

// Each thread's heap keeps large blocks that were freed, for the next ones. That saves time where there is memory.
void GiveBlocksBackIfMemoryIsShort() {
  constexpr uint64_t kShort = 1 << 30;
  constexpr int kLargeBlock = 1 << 17;
  if (platform::GetAvailableMemory() < kShort) mallopt(M_MMAP_THRESHOLD, kLargeBlock);
}

}  // namespace

int main(int count, char** arguments) {
  OpenClosedOutputs();
  GiveThreadsSmallStacks();
  ShareHeapIfAddressesAreLimited();
  GiveBlocksBackIfMemoryIsShort();
  CatchInterrupts();
  return RunProgram(std::vector<std::string>(arguments + 1, arguments + count), std::cout, std::cerr);
}
