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
  std::string list_separator = ",";
  std::string percent_sign = "%";
  std::string currency_symbol = {};
  bool currency_before_number = true;
  bool leading_zero = true;  // 0.5, not .5
  // Where the sign of a debt stands: 0 brackets, 1 in front, 2 at the end, 3 before the symbol, 4 behind it.
  int negative_currency_mode = 1;
  bool metric = true;
};

NumberSigns GetUserNumberSigns();
NumberSigns GetNumberSigns(const std::string& language);  // of "de_DE"; the defaults where that isn't installed

std::string GetUserLanguage();  // "de_DE" or "de", as the environment names it; empty when it doesn't
bool UsesMetricUnits();
bool WritesRightToLeft();

// Below 0, 0 or above 0: the order in which dictionaries of the user's language have two UTF-8 texts.
int CompareTexts(const std::string& a, const std::string& b);

// A moment in seconds since 1970-01-01 00:00 UTC, by the user's clock.
std::string FormatDate(int64_t unix_seconds, bool long_form);
std::string FormatTime(int64_t unix_seconds, bool with_seconds);

// The same for a reading of the user's clock, counted as if it were UTC.
std::string FormatWallDate(int64_t wall_seconds, bool long_form);
std::string FormatWallTime(int64_t wall_seconds, bool with_seconds);

}  // namespace platform
