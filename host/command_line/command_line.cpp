#include "host/command_line/command_line.h"

#include <algorithm>

#include "host/command_line/frame_series.h"
#include "host/names.h"

const Option* FindOption(std::string_view name) {
  const std::vector<Option>& options = GetOptions();
  const auto found = std::find_if(options.begin(), options.end(), [&](const Option& option) {
    return option.name == name || (name.size() == 1 && option.letter == name[0]);
  });
  return found == options.end() ? nullptr : &*found;
}

namespace {

[[noreturn]] void ThrowUnknownOption(std::string_view name) {
  std::vector<std::string_view> names;
  for (const Option& option : GetOptions()) names.push_back(option.name);
  std::string text = "there is no option --" + std::string(name);
  const std::string_view similar = FindSimilarName(name, names);
  if (!similar.empty()) text += ": did you mean --" + std::string(similar) + "?";
  throw UsageError(text);
}

// Goes through the arguments: "--name value", "--name=value", "--flag", "--no-flag", "-x value".
class Parser {
 public:
  explicit Parser(std::span<const std::string> arguments) : rest_(arguments) {}

  CommandLine Parse() {
    bool has_options = true;
    while (!rest_.empty()) {
      const std::string& argument = Take();
      if (has_options && argument == "--") {
        has_options = false;
      } else if (has_options && argument.starts_with("--")) {
        ParseOption(std::string_view(argument).substr(2));
      } else if (has_options && argument.size() > 1 && argument[0] == '-') {
        if (argument.size() > 2) throw UsageError("there is no option " + argument);
        ParseOption(std::string_view(argument).substr(1));
      } else {
        result_.sources.push_back(argument);
      }
    }
    return std::move(result_);
  }

 private:
  const std::string& Take() {
    const std::string& argument = rest_.front();
    rest_ = rest_.subspan(1);
    return argument;
  }

  void ParseOption(std::string_view text) {
    const size_t equals = text.find('=');
    std::string_view name = text.substr(0, equals);
    const Option* option = FindOption(name);
    const bool is_negated = option == nullptr && name.starts_with("no-");
    if (is_negated) option = FindOption(name.substr(3));
    if (option == nullptr || (is_negated && !option->takes.empty())) ThrowUnknownOption(name);
    if (equals != text.npos) return Apply(*option, text.substr(equals + 1));
    if (option->takes.empty()) return Apply(*option, is_negated ? "no" : "yes");
    if (rest_.empty()) throw UsageError("--" + option->name + " takes a value: " + option->takes);
    Apply(*option, Take());
  }

  void Apply(const Option& option, std::string_view value) {
    try {
      option.apply(result_, value);
      result_.given.insert(option.name);
    } catch (const UsageError& error) {
      throw UsageError("--" + option.name + " " + error.what());
    }
  }

  std::span<const std::string> rest_;
  CommandLine result_;
};

}  // namespace

CommandLine ParseCommandLine(std::span<const std::string> arguments) {
  CommandLine command = Parser(arguments).Parse();
  if (command.wants_help) command.text = MakeHelp(command.sources.empty() ? "" : command.sources[0].native());
  if (!command.text.empty()) return command;
  if (command.sources.empty()) throw UsageError("which pictures? Try 'trimwell photo.png' or 'trimwell --help'");
  command.request.settings.UseGivenColors();
  if (!command.request.settings.WritesFiles()) {
    if (command.has_window) throw UsageError("--remember doesn't go with --window: its Done button keeps the settings");
    if (!command.request.updates_documents.value_or(true))
      throw UsageError("--remember doesn't go with --no-update: it keeps the settings in the document files");
  }
  if (command.is_animation) SortFrameSeries(command.sources);
  return command;
}
