#pragma once

#include "host/text_hash.h"

// What plug-ins know by a number, and people by a name: the same number in every run, beyond all that are counted.
constexpr int NumberOfName(std::string_view name) {
  constexpr int kFirst = 100001, kLast = 2147483646;
  return kFirst + int(HashText(name) % (kLast - kFirst + 1));
}
