#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "webdoc/output/output_settings.h"

// How the source of a page looks.

// XHTML leaves no choice of letters, quotation marks and end tags.
TreeWriterSettings GetCodeStyle(const HTMLSettings& html);

std::u16string MakeLineBreak(LineEndings line_endings);  // CR LF for "automatic"

// Tabs for a negative `indent`, else that many blanks a level.
std::u16string MakeIndent(int32_t depth, int32_t indent);

std::u16string ApplyCase(std::string_view name, LetterCase letter_case);
