// Pictures whose names count the frames of an animation.
#pragma once

#include <filesystem>
#include <vector>

// Neighbours whose names differ in nothing but numbers are a series. A shell puts frame 10 before frame 2, so a series
// in a shell's order is sorted by its numbers, from left to right. Any other order is what somebody typed, and stays,
// but the files that one of the shell's patterns stands for are sorted there, too.
void SortFrameSeries(std::vector<std::filesystem::path>& paths);
