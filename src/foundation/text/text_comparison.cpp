#include "foundation/text/text_comparison.h"

#include <algorithm>

#include "foundation/text/char_classes.h"

bool EqualsIgnoreCase(std::u16string_view a, std::u16string_view b) { return CompareIgnoreCase(a, b) == 0; }

int CompareIgnoreCase(std::u16string_view a, std::u16string_view b) {
  for (size_t i = 0; i < std::min(a.size(), b.size()); ++i) {
    if (int difference = ToLowerChar(a[i]) - ToLowerChar(b[i])) return difference;
  }
  return a.size() < b.size() ? -1 : a.size() > b.size();
}

bool StartsWith(std::u16string_view text, std::u16string_view prefix, bool case_sensitive) {
  std::u16string_view start = text.substr(0, prefix.size());
  return case_sensitive ? start == prefix : EqualsIgnoreCase(start, prefix);
}

bool EndsWith(std::u16string_view text, std::u16string_view suffix, bool case_sensitive) {
  return text.size() >= suffix.size() && StartsWith(text.substr(text.size() - suffix.size()), suffix, case_sensitive);
}

bool IsBlank(std::u16string_view text) { return text.find_first_not_of(u"\t\r\n \u3000") == text.npos; }
