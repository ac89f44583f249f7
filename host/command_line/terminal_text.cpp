#include "host/command_line/terminal_text.h"

#include <cstdint>
#include <ostream>

#include "platform/text/code_units.h"

std::string MakeTerminalText(std::string_view text) {
  constexpr char kDigits[] = "0123456789abcdef";
  std::string result;
  while (!text.empty()) {
    const std::string_view before = text;
    const char32_t character = platform::TakeCharacter(text).value_or(uint8_t(before[0]));
    if (character < ' ' || (character >= 0x7F && character < 0xA0))
      result.append("\\x") += {kDigits[character >> 4], kDigits[character & 15]};
    else
      result += before.substr(0, before.size() - text.size());
  }
  return result;
}

void Tell(std::ostream& errors, const std::string& text) {
  errors << "trimwell: " + MakeTerminalText(text) + '\n';  // in one piece: others may write to the same log
}
