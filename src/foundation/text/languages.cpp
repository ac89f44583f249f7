/*
 * Answers questions about languages, mostly from one table that ties a locale name to its number
 * and code page. Lookups try the exact entry first and then the same language in another country.
 * Numbers written for a language go from its short code to a locale, from there to the table's
 * name, and with that to the platform's signs and NumberFormatter. Only FontLanguage keeps state,
 * a cache behind a mutex.
 */
#include "foundation/text/languages.h"

#include <algorithm>
#include <map>
#include <mutex>

#include "foundation/text/native_text.h"
#include "foundation/text/number_format.h"
#include "platform/fonts.h"
#include "platform/lookup.h"

namespace {

struct Language {
  std::string_view name;
  LanguageID id;
  int code_page;
};

// The first of a language stands for the countries that aren't listed.
constexpr Language kLanguages[] = {
    {"en_US", 1033, 1252}, {"en_GB", 2057, 1252}, {"ar_SA", 1025, 1256}, {"bg_BG", 1026, 1251}, {"ca_ES", 1027, 1252},
    {"zh_CN", 2052, 936},  {"zh_TW", 1028, 950},  {"zh_HK", 3076, 950},  {"zh_SG", 4100, 936},  {"cs_CZ", 1029, 1250},
    {"da_DK", 1030, 1252}, {"de_DE", 1031, 1252}, {"el_GR", 1032, 1253}, {"es_ES", 1034, 1252}, {"fi_FI", 1035, 1252},
    {"fr_FR", 1036, 1252}, {"he_IL", 1037, 1255}, {"hu_HU", 1038, 1250}, {"is_IS", 1039, 1252}, {"it_IT", 1040, 1252},
    {"ja_JP", 1041, 932},  {"ko_KR", 1042, 949},  {"nl_NL", 1043, 1252}, {"nb_NO", 1044, 1252}, {"pl_PL", 1045, 1250},
    {"pt_BR", 1046, 1252}, {"ro_RO", 1048, 1250}, {"ru_RU", 1049, 1251}, {"hr_HR", 1050, 1250}, {"sk_SK", 1051, 1250},
    {"sv_SE", 1053, 1252}, {"th_TH", 1054, 874},  {"tr_TR", 1055, 1254}, {"id_ID", 1057, 1252}, {"uk_UA", 1058, 1251},
    {"be_BY", 1059, 1251}, {"sl_SI", 1060, 1250}, {"et_EE", 1061, 1257}, {"lv_LV", 1062, 1257}, {"lt_LT", 1063, 1257},
    {"fa_IR", 1065, 1256}, {"vi_VN", 1066, 1258}};

// The whole table is searched for an exact match before the looser test gets its turn, and there
// the first entry wins. So 2055 isn't listed, but shares the lower bits 7 with 1031 and gets
// de_DE. The result is null when both searches fail.
template <class Exact, class Near>
const Language* FindLanguage(const Exact& is_it, const Near& is_its_language) {
  const Language* found = std::ranges::find_if(kLanguages, is_it);
  if (found == std::end(kLanguages)) found = std::ranges::find_if(kLanguages, is_its_language);
  return found != std::end(kLanguages) ? found : nullptr;
}

const Language* FindLanguage(LanguageID id) {
  // This has to come first: the lower bits of 2048 are 0, which no entry has. GetSystemLanguage
  // searches by name and never returns kSystemLanguage, so the two can't call each other without
  // end.
  if (id == kSystemLanguage) id = GetSystemLanguage();
  return FindLanguage([&](const Language& entry) { return entry.id == id; },
                      [&](const Language& entry) { return PrimaryLanguage(entry.id) == PrimaryLanguage(id); });
}

// A font for one of these has the characters of some of the others too.
LanguageID ChooseFontLanguage(const std::vector<std::string>& languages) {
  // The order is the priority: a font that lists both "ja" and "zh-cn" counts as Japanese.
  constexpr std::pair<std::string_view, LanguageID> kChoices[] = {
      {"ja", kJapanese}, {"zh-cn", kSimplifiedChinese}, {"zh-tw", kTraditionalChinese}};
  for (const auto& [name, id] : kChoices)
    if (std::ranges::count(languages, name) > 0) return id;
  return kEnglishUS;
}

}  // namespace

LanguageID GetSystemLanguage() {
  // The underscore is added back so that only a whole language part can match. "de_AT" and a bare
  // "de" both give "de_", which finds de_DE. A name that matches nothing ends as US English.
  const std::string name = platform::GetUserLanguage(), start = name.substr(0, name.find('_')) + '_';
  const Language* const found = FindLanguage([&](const Language& entry) { return entry.name == name; },
                                             [&](const Language& entry) { return entry.name.starts_with(start); });
  return found ? found->id : kEnglishUS;
}

LanguageID LanguageCodeToLocale(std::string_view code) {
  // Codes must match to the letter, including the blank in "zhc ". Some numbers carry no country:
  // FindLanguage turns 25 into ru_RU and 33 into id_ID by their lower bits.
  constexpr std::pair<std::string_view, LanguageID> kCodes[] = {{"ar", kArabic},
                                                                {"cy", 25},
                                                                {"de", 1031},
                                                                {"en", kEnglishUS},
                                                                {"enuk", 2057},
                                                                {"es", 1034},
                                                                {"fr", 1036},
                                                                {"he", kHebrew},
                                                                {"id", 33},
                                                                {"it", 1040},
                                                                {"ja", kJapanese},
                                                                {"ko", kKorean},
                                                                {"zh", kTraditionalChinese},
                                                                {"zhc ", kSimplifiedChinese}};
  for (const auto& [known, id] : kCodes)
    if (known == code) return id;
  return kSystemLanguage;
}

// Comparing without the country covers 1028 and 2052 alike, as both have 4 in the lower bits.
// kSystemLanguage isn't resolved here and counts as non-CJK, so callers pass GetSystemLanguage()
// for the user's language.
bool IsNonCJKLanguage(LanguageID language) {
  const LanguageID primary = PrimaryLanguage(language);
  return primary != kJapanese && primary != kChinese && primary != kKorean;
}

bool IsRightToLeftLanguage(LanguageID language) {
  return PrimaryLanguage(language) == kHebrew || PrimaryLanguage(language) == kArabic;
}

int CodePageOfLocale(LanguageID locale) {
  const Language* const found = FindLanguage(locale);
  return found ? found->code_page : 0;
}

// Goes by code page, so languages that share one share the charset: Russian and Bulgarian both
// have 1251 and get 204.
int CharsetOfLocale(LanguageID locale) {
  constexpr std::pair<int, int> kCharsets[] = {{932, 128},  {936, 134},  {949, 129},  {950, 136},
                                               {1250, 238}, {1251, 204}, {1253, 161}, {1254, 162},
                                               {1255, 177}, {1256, 178}, {1257, 186}};
  return platform::LookUp(kCharsets, CodePageOfLocale(locale));
}

LanguageID FontLanguage(const std::string& face_name) {
  static std::mutex mutex;
  static std::map<std::string, LanguageID> known;
  // The lock is held during the platform call too, so each face is asked for once, while other
  // threads wait. An answer stays for the life of the process, even if the installed fonts change.
  const std::lock_guard lock(mutex);
  if (!known.contains(face_name)) known[face_name] = ChooseFontLanguage(platform::GetFontLanguages(face_name));
  return known[face_name];
}

platform::NumberSigns GetNumberFormatInfo(std::string_view language_code) {
  const LanguageID locale = LanguageCodeToLocale(language_code);
  // An empty or unknown code ends here with the user's own signs.
  if (locale == kSystemLanguage) return platform::GetUserNumberSigns();
  // The pointer isn't tested because each number in LanguageCodeToLocale's list finds an entry in
  // kLanguages. A code added there needs its language in the table as well.
  return platform::GetNumberSigns(std::string(FindLanguage(locale)->name));
}

std::u16string FormatToWString(int32_t value, std::string_view pattern, std::string_view language_code) {
  return NativeToWString(NumberFormatter(pattern, GetNumberFormatInfo(language_code)).FormatInteger(value));
}

std::u16string FormatDoubleToWString(double value, std::string_view pattern, std::string_view language_code) {
  return NativeToWString(NumberFormatter(pattern, GetNumberFormatInfo(language_code)).FormatDouble(value));
}

int CompareStringsForLocale(std::u16string_view a, std::u16string_view b) {
  // Callers are promised -1, 0 or 1, so a larger difference from the comparison is cut down to its
  // sign.
  return std::clamp(platform::CompareTexts(WStringToNativeString(a), WStringToNativeString(b)), -1, 1);
}
