#include "messaging/command_line.h"

#include "messaging/plain_text.h"
#include "platform/programs/processes.h"

namespace Tanager {

std::vector<std::string> SplitArguments(std::string_view text) {
  std::vector<std::string> arguments;
  bool is_quoted = false;
  bool is_between = true;
  for (const char byte : text) {
    if (byte == ' ' && !is_quoted) {
      is_between = true;
      continue;
    }
    if (is_between) arguments.emplace_back();
    is_between = false;
    if (byte == '"') {
      is_quoted = !is_quoted;
    } else {
      arguments.back() += byte;
    }
  }
  return arguments;
}

std::string GetCommandLineTail() {
  std::string text;
  for (const std::string& argument : platform::GetOwnArguments()) {
    if (!text.empty()) text += ' ';
    text += argument.empty() || Contains(argument, " ") ? '"' + argument + '"' : argument;
  }
  return text;
}

bool StartProcess(std::string_view path, std::string_view arguments) {
  if (path.starts_with('"')) path = path.substr(1, path.find('"', 1) - 1);
  return !path.empty() && platform::StartProgram(std::string(path), SplitArguments(arguments));
}

}  // namespace Tanager
