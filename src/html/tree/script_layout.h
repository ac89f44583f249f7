#pragma once

#include <string>
#include <string_view>

#include "webdoc/output/output_settings.h"

// Scripts and style sheets come without line breaks. These set them in lines, indented by their braces, between the
// marks that hide them from browsers which don't know them. What was laid out before comes out the same.

std::u16string FormatScript(std::u16string_view script, const TreeWriterSettings& settings);  // must have the marks
// Without the marks in XML, where they would make the rules a comment.
std::u16string FormatStyle(std::u16string_view style, const TreeWriterSettings& settings, bool is_xml);
