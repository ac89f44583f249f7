// Pictures whose names count the frames of an animation.
#pragma once

#include <filesystem>
#include <vector>

// Neighbours whose names differ in one number only are a series. A shell's pattern brings frame 10 before frame 2: a
// series that stands as a shell sorts it is sorted by its numbers. Any other stays as somebody typed it.
void SortFrameSeries(std::vector<std::filesystem::path>& names);
