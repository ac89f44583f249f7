#pragma once

#include <string_view>
#include <vector>

#include "html/text/output_charset.h"

struct MarkupPart {
  std::u16string_view text;
  TextPlace place;
};

// Cuts markup where a browser stops reading it as such: what stands in script and style elements has rules of its own.
// The parts in a row are the whole text.
std::vector<MarkupPart> SplitTypedMarkup(std::u16string_view markup);
