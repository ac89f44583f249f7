#pragma once

#include <cstdint>
#include <string>

// How the user's language and country write things. For dialogs and lists only: files and pages never depend on it.
namespace platform {

// The characters that numbers are written with. The defaults are those of files and pages.
struct NumberSigns {
  std::string decimal_point = ".";
  std::string thousands_separator = ",";
  std::string positive_sign = "+";
  std::string negative_sign = "-";
};

NumberSigns GetUserNumberSigns();
bool UsesMetricUnits();
bool WritesRightToLeft();

// Below 0, 0 or above 0: the order in which dictionaries of the user's language have two UTF-8 texts.
int CompareTexts(const std::string& a, const std::string& b);

// A moment in seconds since 1970-01-01 00:00 UTC, by the user's clock.
std::string FormatDate(int64_t unix_seconds, bool long_form);
std::string FormatTime(int64_t unix_seconds, bool with_seconds);

}  // namespace platform
