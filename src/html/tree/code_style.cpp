#include "html/tree/code_style.h"

#include <cstdlib>

#include "foundation/text/char_classes.h"
#include "foundation/text/native_text.h"
#include "foundation/text/text_editing.h"

TreeWriterSettings GetCodeStyle(const HTMLSettings& html) {
  TreeWriterSettings settings = html;
  if (!html.output_xhtml) return settings;
  settings.close_all_tags = settings.quote_all_attributes = true;
  settings.tag_case = settings.attribute_case = LetterCase::kLower;
  return settings;
}

std::u16string MakeLineBreak(LineEndings line_endings) {
  switch (line_endings) {
    case LineEndings::kMac:
      return u"\r";
    case LineEndings::kUnix:
      return u"\n";
    default:
      return u"\r\n";
  }
}

std::u16string MakeIndent(int32_t depth, int32_t indent) {
  constexpr int32_t kWidest = 100;  // what settings files may ask for beyond it would only fill the disk
  if (indent < -kWidest || indent > kWidest) indent = TreeWriterSettings::kIndentWithTabs;
  if (depth <= 0) return {};
  return std::u16string(size_t(depth) * size_t(std::abs(indent)), indent < 0 ? u'\t' : u' ');
}

std::u16string ApplyCase(std::string_view name, LetterCase letter_case) {
  std::u16string text = NativeToWString(name);
  switch (letter_case) {
    case LetterCase::kUpper:
      return ToUpperString(text);
    case LetterCase::kMixed:
      return text;
    case LetterCase::kMixedLowerInitial:
      if (!text.empty()) text[0] = ToLowerChar(text[0]);
      return text;
    default:
      return ToLowerString(text);
  }
}
