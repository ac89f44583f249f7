#include "webdoc/output/file_name_components.h"

#include "foundation/text/number_format.h"
#include "platform/clock.h"

using enum EFileNameComponent;
using NanoTrellis::UnicodeString;

FileNameComponents DefaultImageNameComponents() {
  return {kSliceName, kHyphen, kTriggerName, kUnderscore, kRolloverState, kNone, kNone, kNone, kLowerExtension};
}

FileNameComponents DefaultHtmlNameComponents() { return {kTriggerName, kNone, kNone, kNone, kNone, kLowerExtension}; }

FileNameComponents DefaultSliceNameComponents() {
  return {kDocName, kUnderscore, kLayerNameOrSliceNumber, kNone, kNone, kNone};
}

bool IsSeparatorComponent(EFileNameComponent type) { return type == kUnderscore || type == kHyphen || type == kSpace; }

std::u16string MakeLetterSequence(char16_t first_letter, int32_t number) {
  std::u16string letters;
  for (; number > 0; number = (number - 1) / 26)
    letters.insert(letters.begin(), char16_t(first_letter + (number - 1) % 26));
  return letters;
}

namespace {

UnicodeString FormatNumber(int32_t number, const char* pattern) {
  if (number == -1) return {};
  return UnicodeString(NumberFormatter(pattern).FormatInteger(uint32_t(number)));
}

std::chrono::year_month_day GetToday() {
  std::chrono::sys_seconds now(std::chrono::seconds(platform::UnixNanoseconds() / 1'000'000'000));
  std::chrono::seconds offset(platform::LocalTimeOffset(now.time_since_epoch().count()));
  return std::chrono::floor<std::chrono::days>(now + offset);
}

}  // namespace

UnicodeString FormatDateComponent(EFileNameComponent type, std::chrono::year_month_day date) {
  NumberFormatter two_digits("%02u");
  std::string day = two_digits.FormatInteger(unsigned(date.day()));
  std::string month = two_digits.FormatInteger(unsigned(date.month()));
  std::string year = two_digits.FormatInteger(int(date.year()) % 100);
  std::string long_year = NumberFormatter("%04u").FormatInteger(int(date.year()) % 10000);
  switch (type) {
    case kMonthDayYear:
      return UnicodeString(month + day + year);
    case kMonthDay:
      return UnicodeString(month + day);
    case kDayMonthYear:
      return UnicodeString(day + month + year);
    case kDayMonth:
      return UnicodeString(day + month);
    case kLongYearMonthDay:
      return UnicodeString(long_year + month + day);
    case kYearMonthDay:
      return UnicodeString(year + month + day);
    case kYearDayMonth:
      return UnicodeString(year + day + month);
    case kMonthDayLongYear:
      return UnicodeString(month + day + long_year);
    default:
      return {};
  }
}

UnicodeString FormatFileNameComponent(EFileNameComponent type, int32_t number, EFileNameComponent previous) {
  if (IsSeparatorComponent(type) && IsSeparatorComponent(previous)) return {};
  switch (type) {
    case kUnderscore:
      return u"_";
    case kHyphen:
      return u"-";
    case kSpace:
      return u" ";
    case kNumber:
    case kLayerNumber:
    case kFrameNumber:
      return FormatNumber(number, "%u");
    case kTwoDigits:
    case kLayerTwoDigits:
    case kFrameTwoDigits:
      return FormatNumber(number, "%02u");
    case kLowerLetters:
    case kLayerLowerLetters:
    case kFrameLowerLetters:
      return MakeLetterSequence(u'a', number);
    case kUpperLetters:
    case kLayerUpperLetters:
    case kFrameUpperLetters:
      return MakeLetterSequence(u'A', number);
    default:
      return FormatDateComponent(type, GetToday());
  }
}
