#pragma once

#include <cstddef>
#include <functional>
#include <string>
#include <vector>

// Finds numbers that make equal names different. `make_name` gives the name of the thing at an index with a number in
// it, or without one for 0. The first of several equal names stays as it is if that is possible; the others get their
// place in the list as number. Fails when no numbers help.
std::vector<int> NumberEqualNames(size_t count,
                                  const std::function<std::u16string(size_t index, int number)>& make_name);
