#include "platform/locale.h"

#include <langinfo.h>
#include <locale.h>
#include <string.h>
#include <time.h>

#include <cstdlib>
#include <initializer_list>

namespace platform {
namespace {

// The user's locale beside the process's own, which stays as it is.
locale_t UserLocale() {
  static const locale_t locale = [] {
    locale_t user = newlocale(LC_ALL_MASK, "", locale_t());
    return user ? user : newlocale(LC_ALL_MASK, "C", locale_t());
  }();
  return locale;
}

std::string Format(time_t moment, tm* (*split)(const time_t*, tm*), const char* pattern) {
  tm parts{};
  if (!split(&moment, &parts)) return {};
  char text[256];
  return std::string(text, strftime_l(text, sizeof text, pattern, &parts, UserLocale()));
}

const char* DatePattern(bool long_form) { return long_form ? "%A, %e %B %Y" : "%x"; }
const char* TimePattern(bool with_seconds) { return with_seconds ? "%X" : "%H:%M"; }

NumberSigns ReadSigns(locale_t locale) {
  NumberSigns signs;
  signs.decimal_point = nl_langinfo_l(RADIXCHAR, locale);
  signs.thousands_separator = nl_langinfo_l(THOUSEP, locale);
  if (signs.decimal_point == ",") signs.list_separator = ";";
  signs.currency_symbol = nl_langinfo_l(CURRENCY_SYMBOL, locale);
  signs.currency_before_number = nl_langinfo_l(P_CS_PRECEDES, locale)[0] != 0;
  if (const int place = uint8_t(nl_langinfo_l(N_SIGN_POSN, locale)[0]); place <= 4)
    signs.negative_currency_mode = place;
  signs.metric = nl_langinfo_l(_NL_MEASUREMENT_MEASUREMENT, locale)[0] != 2;
  return signs;
}

}  // namespace

NumberSigns GetUserNumberSigns() { return ReadSigns(UserLocale()); }

NumberSigns GetNumberSigns(const std::string& language) {
  const locale_t locale = newlocale(LC_ALL_MASK, (language + ".UTF-8").c_str(), locale_t());
  if (!locale) return {};
  const NumberSigns signs = ReadSigns(locale);
  freelocale(locale);
  return signs;
}

std::string GetUserLanguage() {
  for (const char* variable : {"LC_ALL", "LC_MESSAGES", "LANG"}) {
    const char* const value = std::getenv(variable);
    if (value && *value) return std::string(value, strcspn(value, ".@"));
  }
  return {};
}

bool UsesMetricUnits() { return GetUserNumberSigns().metric; }

bool WritesRightToLeft() {
  std::string language = nl_langinfo_l(_NL_IDENTIFICATION_LANGUAGE, UserLocale());
  for (const char* name : {"Arabic", "Hebrew", "Persian", "Urdu", "Yiddish"}) {
    if (language.find(name) != language.npos) return true;
  }
  return false;
}

int CompareTexts(const std::string& a, const std::string& b) { return strcoll_l(a.c_str(), b.c_str(), UserLocale()); }

std::string FormatDate(int64_t unix_seconds, bool long_form) {
  return Format(unix_seconds, localtime_r, DatePattern(long_form));
}
std::string FormatTime(int64_t unix_seconds, bool with_seconds) {
  return Format(unix_seconds, localtime_r, TimePattern(with_seconds));
}
std::string FormatWallDate(int64_t wall_seconds, bool long_form) {
  return Format(wall_seconds, gmtime_r, DatePattern(long_form));
}
std::string FormatWallTime(int64_t wall_seconds, bool with_seconds) {
  return Format(wall_seconds, gmtime_r, TimePattern(with_seconds));
}

}  // namespace platform
