#pragma once

#include <cstddef>
#include <functional>
#include <set>
#include <string>
#include <vector>

#include "foundation/files/file_path.h"

// Names that differ in letter case only are the same on some systems.
std::u16string GetNameInLowerCase(const FilePath& path);

// Finds numbers that make equal names different. `make_name` gives the name of the thing at an index with a number in
// it, or without one for 0. The first of several equal names stays as it is if that is possible; the others get their
// place in the list as number, counted from `first_number`; so do all whose name is `taken`. Fails when no numbers
// help.
std::vector<int> NumberEqualNames(size_t count,
                                  const std::function<std::u16string(size_t index, int number)>& make_name,
                                  const std::set<std::u16string>& taken = {}, int first_number = 1);
