// build/drive: works Trimwell's window without a screen, by steps given as text or at random.
#include <iostream>
#include <iterator>

#include "tests/window/driver/monkey.h"
#include "tests/window/driver/steps.h"
#include "tests/window/program_driver.h"

namespace fs = std::filesystem;

namespace {

constexpr char kUsage[] =
    R"(Usage: drive STEPS SOURCE [OPTION…]                      takes the steps; "-" reads them from the input
       drive --random SEED [--steps COUNT] SOURCE [OPTION…]  takes random ones on a copy, and prints them

The options are trimwell's. Settings start afresh, unless --preferences names some, and dialogs that stay open are
closed. QT_SCALE_FACTOR=2 doubles the resolution. Steps are parted by ";" or lines, and a CONTROL is an ID or a name.
A name with blanks goes in quotes when more words follow:  choose "Optimized file format" PNG-24
A colour does, too, since a comment begins with #:  enter HTML "#ff8000"

)";

using Arguments = std::vector<std::string>;

std::string Take(Arguments& arguments) {
  if (arguments.empty()) throw std::runtime_error("an argument is missing; see --help");
  const std::string first = arguments.front();
  arguments.erase(arguments.begin());
  return first;
}

int FollowSteps(std::string steps, const Arguments& arguments) {
  if (steps == "-") steps.assign(std::istreambuf_iterator<char>(std::cin), {});
  const ProgramResult result =
      TemporaryHome().RunWindow(arguments, [&](Driver& driver) { RunSteps(driver, steps, std::cout); });
  std::cout << result.out;
  std::cerr << result.err;
  return result.status;
}

// Whenever the monkey has ended the program, it is started again, with what it has left behind.
int PlayAtRandom(Arguments arguments) {
  const uint32_t seed = uint32_t(std::stoul(Take(arguments)));
  int steps = 2000;
  if (!arguments.empty() && arguments[0] == "--steps") {
    Take(arguments);
    steps = std::stoi(Take(arguments));
  }
  const TemporaryHome home;
  const fs::path copy = home.Copy(Take(arguments));
  arguments.push_back(copy);
  fs::current_path(home.path());
  for (Monkey monkey(seed, steps, std::cout); !monkey.IsTired();) {
    std::cout << "# the program starts" << std::endl;
    const ProgramResult result = home.RunWindow(arguments, [&](Driver& driver) { monkey.Play(driver); });
    std::cerr << result.err;
    if (result.status != 0) return result.status;
  }
  return 0;
}

}  // namespace

int main(int count, char** words) {
  if (count < 2 || std::string_view(words[1]) == "--help") {
    std::cout << kUsage << DescribeSteps();
    return count < 2;
  }
  try {
    const Arguments rest(words + 2, words + count);
    return std::string_view(words[1]) == "--random" ? PlayAtRandom(rest) : FollowSteps(words[1], rest);
  } catch (const std::exception& failure) {
    std::cerr << "drive: " << failure.what() << std::endl;
    return 1;
  }
}
