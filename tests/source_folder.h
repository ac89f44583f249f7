#pragma once

#include <filesystem>

// The root of the checkout that the tests were built from.
std::filesystem::path SourceFolder();
