// Recorded actions in files: as text with one setting a line, or in the editor's stream form.
#pragma once

#include <filesystem>
#include <string>
#include <string_view>

#include "host/actions/action_descriptor.h"

std::string FormatAction(const EditorDescriptor& action);

// Throws a Failure that names the line.
EditorDescriptor ParseAction(std::string_view text);

// Reads either form.
EditorDescriptor ReadActionFile(const std::filesystem::path& path);

// Throws a UsageError when something else would be replaced: "--record *.png" would lose the first picture.
void RequireMayRecord(const std::filesystem::path& path);

// Writes text, or the stream form under a name that ends in .bin. Answers what is said in another way there, or "".
std::string WriteActionFile(const std::filesystem::path& path, const EditorDescriptor& action);
