// The settings of an export as people write them, on the command line and in recorded actions.
#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "api/export_terms.h"
#include "host/actions/action_descriptor.h"

// Reads a value of this setting. What it doesn't take gives a UsageError: "takes a number from 2 to 256, not 'many'".
ActionValue ParseTermValue(const export_terms::Term& term, std::string_view text);

// The text that ParseTermValue reads back; nothing when the value is of another type.
std::optional<std::string> FormatTermValue(const export_terms::Term& term, const ActionValue& value);

// "a number from 2 to 256"
std::string DescribeTerm(const export_terms::Term& term);

// A default of the table as a value.
ActionValue DefaultValue(const export_terms::Term& term, size_t format_row);

// The term behind a key or a plain name; null for others.
const export_terms::Term* FindTerm(Key key);
const export_terms::Term* FindTerm(std::string_view name);

// The names of formats in export_terms::kFormats and the ends of their files, with the dot and in lower case. "png"
// stands for both kinds, and its value is their list: the picture decides. Empty for what is unknown.
std::string_view GetExtensionOfFormat(std::string_view format);
std::string_view GetFormatOfExtension(std::string_view extension);

// Whole number or not, without blanks or rests. Independent of the locale.
std::optional<double> ParseNumber(std::string_view text);
std::string FormatNumber(double value);

// "#rgb" and "#rrggbb", also without "#", as 0xRRGGBB.
std::optional<uint32_t> ParseColor(std::string_view text);
std::string FormatColor(uint32_t color);
