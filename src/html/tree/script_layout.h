#pragma once

#include <string>
#include <string_view>

#include "webdoc/output/output_settings.h"

// Scripts and style sheets come without line breaks. These set them in lines, indented by their braces, between the
// marks that hide them from browsers which don't know them. What was laid out before comes out the same. In XML these
// marks would make it all a comment: there a script is marked as text without markup, and rules need no marks.

// A script must come with the marks.
std::u16string FormatScript(std::u16string_view script, const TreeWriterSettings& settings, bool is_xml);
std::u16string FormatStyle(std::u16string_view style, const TreeWriterSettings& settings, bool is_xml);
