#include <malloc.h>

#include <iostream>
#include <vector>

#include "host/command_line/program.h"
#include "host/interrupt.h"

int main(int count, char** arguments) {
  mallopt(M_ARENA_MAX, 1);  // each further one takes 64 MB of addresses, which may be limited
  CatchInterrupts();
  return RunProgram(std::vector<std::string>(arguments + 1, arguments + count), std::cout, std::cerr);
}
