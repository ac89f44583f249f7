#pragma once

#include <cstdint>
#include <span>
#include <string_view>

// Something that reads data from outside: an image file, a record of a document, a text of the user.
struct FuzzTarget {
  std::string_view name;
  void (*read)(std::span<const uint8_t> data);
};

std::span<const FuzzTarget> GetFuzzTargets();

// Feeds a target. It may refuse the data with one of our own failures; any other exception is a fault and comes out.
void Feed(const FuzzTarget& target, std::span<const uint8_t> data);
