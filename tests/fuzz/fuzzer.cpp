// The search itself is libFuzzer's. The environment says which target it feeds, as its own child processes must know
// that, too.
#include <algorithm>
#include <cstdio>
#include <cstdlib>

#include "tests/fuzz/targets.h"

namespace {

const FuzzTarget& GetChosenTarget() {
  const char* name = std::getenv("TARGET");
  const std::span targets = GetFuzzTargets();
  const auto found = std::ranges::find(targets, name ? name : "", &FuzzTarget::name);
  if (found != targets.end()) return *found;
  std::fputs("TARGET must be one of these:", stderr);
  for (const FuzzTarget& target : targets) std::fprintf(stderr, " %s", target.name.data());
  std::fputs("\n", stderr);
  std::_Exit(2);
}

}  // namespace

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
  static const FuzzTarget& target = GetChosenTarget();
  Feed(target, {data, size});
  return 0;
}
