#pragma once

#include <functional>
#include <set>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "host/export/export_document.h"

// What the user asked for.
struct CommandLine {
  bool HasSeveralDocuments() const { return sources.size() > 1 && !is_animation; }

  std::vector<std::filesystem::path> sources;  // pictures, documents and folders of them
  ExportRequest request;
  std::set<std::string_view> given;               // the options, by their long names
  std::filesystem::path record;                   // where the action is recorded
  std::vector<std::filesystem::path> read_files;  // by options: no result may replace them
  std::filesystem::path settings_folder;
  bool is_animation = false;
  bool has_window = false;
  bool is_quiet = false;
  bool wants_help = false;
  std::string text;  // to show instead of an export
};

// Throws a UsageError that names the option and what it takes.
CommandLine ParseCommandLine(std::span<const std::string> arguments);

// One option, as it is parsed and as --help shows it.
struct Option {
  std::string name;
  char letter;        // 0 without a short form
  std::string takes;  // empty for a flag, which also has a --no- form
  std::string help;
  std::string group;
  std::function<void(CommandLine&, std::string_view value)> apply;
};

// In the order of --help.
const std::vector<Option>& GetOptions();

// By its name or its letter; null for others.
const Option* FindOption(std::string_view name);

// The options of a topic, "page" or "channels"; the usual ones for everything else.
std::string MakeHelp(std::string_view topic);
