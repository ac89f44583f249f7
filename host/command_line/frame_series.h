// Pictures whose names count the frames of an animation.
#pragma once

#include <filesystem>
#include <vector>

// Neighbours whose names differ in nothing but numbers are a series. A shell's pattern brings frame 10 before frame 2:
// a series that stands as a shell sorts it is sorted by its numbers, from left to right. Any other stays as somebody
// typed it, but for the series of its own that each pattern has listed there.
void SortFrameSeries(std::vector<std::filesystem::path>& paths);
