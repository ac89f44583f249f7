#pragma once

#include <span>
#include <string>
#include <string_view>

// The name that was probably meant; empty when none of them is near.
std::string_view FindSimilarName(std::string_view name, std::span<const std::string_view> names);

// "a, b, c"
template <typename Names>
std::string JoinNames(const Names& names) {
  std::string text;
  for (const auto& name : names) text.append(text.empty() ? "" : ", ").append(name);
  return text;
}
