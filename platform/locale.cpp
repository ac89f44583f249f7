#include "platform/locale.h"

#include <langinfo.h>
#include <locale.h>
#include <string.h>
#include <time.h>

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

std::string Format(int64_t unix_seconds, const char* pattern) {
  time_t moment = unix_seconds;
  tm local{};
  if (!localtime_r(&moment, &local)) return {};
  char text[256];
  return std::string(text, strftime_l(text, sizeof text, pattern, &local, UserLocale()));
}

}  // namespace

NumberSigns GetUserNumberSigns() {
  NumberSigns signs;
  signs.decimal_point = nl_langinfo_l(RADIXCHAR, UserLocale());
  signs.thousands_separator = nl_langinfo_l(THOUSEP, UserLocale());
  return signs;
}

bool UsesMetricUnits() { return nl_langinfo_l(_NL_MEASUREMENT_MEASUREMENT, UserLocale())[0] != 2; }

bool WritesRightToLeft() {
  std::string language = nl_langinfo_l(_NL_IDENTIFICATION_LANGUAGE, UserLocale());
  for (const char* name : {"Arabic", "Hebrew", "Persian", "Urdu", "Yiddish"}) {
    if (language.find(name) != language.npos) return true;
  }
  return false;
}

int CompareTexts(const std::string& a, const std::string& b) { return strcoll_l(a.c_str(), b.c_str(), UserLocale()); }

std::string FormatDate(int64_t unix_seconds, bool long_form) {
  return Format(unix_seconds, long_form ? "%A, %e %B %Y" : "%x");
}
std::string FormatTime(int64_t unix_seconds, bool with_seconds) {
  return Format(unix_seconds, with_seconds ? "%X" : "%H:%M");
}

}  // namespace platform
