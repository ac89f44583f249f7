#pragma once

#include <string_view>

// Letter case is folded unit by unit, the same in every locale.
bool EqualsIgnoreCase(std::u16string_view a, std::u16string_view b);

// Below 0, 0 or above 0: by the first lower-cased units that differ, else by length.
int CompareIgnoreCase(std::u16string_view a, std::u16string_view b);
inline bool LessIgnoreCase(std::u16string_view a, std::u16string_view b) { return CompareIgnoreCase(a, b) < 0; }

bool StartsWith(std::u16string_view text, std::u16string_view prefix, bool case_sensitive = true);
bool EndsWith(std::u16string_view text, std::u16string_view suffix, bool case_sensitive = true);

// Whether there are only blanks, tabs, line ends and ideographic spaces, or nothing.
bool IsBlank(std::u16string_view text);
