#include "host/command_line/terminal_text.h"

#include <cstdint>
#include <ostream>

#include "platform/text/code_units.h"

std::string MakeTerminalText(std::string_view text) {
  constexpr char kDigits[] = "0123456789abcdef";
  constexpr char kLatinLead = '\xC2';  // in UTF-8, the byte before a control character above ASCII
  std::string result;
  for (size_t i = 0; i < text.size(); ++i) {
    const uint8_t byte = uint8_t(text[i]);
    const bool is_inside = i > 0 && platform::IsContinuationByte(text[i]) && uint8_t(text[i - 1]) >= 0x80;
    const bool is_latin = is_inside && text[i - 1] == kLatinLead;
    const bool is_high_control = byte >= 0x80 && byte < 0xA0 && (!is_inside || is_latin);
    if (byte >= ' ' && byte != 0x7F && !is_high_control) {
      result += text[i];
      continue;
    }
    if (is_latin) result.pop_back();
    result.append("\\x") += {kDigits[byte >> 4], kDigits[byte & 15]};
  }
  return result;
}

void Tell(std::ostream& errors, const std::string& text) {
  errors << "trimwell: " + MakeTerminalText(text) + '\n' << std::flush;  // at once: others may write to the same log
}
