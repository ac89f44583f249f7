#pragma once

#include <span>
#include <string_view>

// The name that was probably meant; empty when none of them is near.
std::string_view FindSimilarName(std::string_view name, std::span<const std::string_view> names);
