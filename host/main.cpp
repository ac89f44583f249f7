#include <iostream>
#include <vector>

#include "host/command_line/program.h"
#include "host/interrupt.h"

int main(int count, char** arguments) {
  CatchInterrupts();
  return RunProgram(std::vector<std::string>(arguments + 1, arguments + count), std::cout, std::cerr);
}
