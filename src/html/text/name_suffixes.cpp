#include "html/text/name_suffixes.h"

#include "foundation/text/native_text.h"
#include "foundation/text/number_format.h"
#include "webdoc/output/file_name_components.h"

std::u16string MakeNumberSuffix(int32_t number, int32_t behavior) {
  auto digits = [=](const char* pattern) {
    return NativeToWString("-" + NumberFormatter(pattern).FormatInteger(number));
  };
  if (number <= 0) return {};
  switch (behavior) {
    case 0:
    case 1:
    case 3:
      return digits("%02u");
    case 2:
      return digits("%u");
    case 4:
      return digits("%03u");
    case 5:
      return MakeLetterSequence(u'A', number);
    case 6:
      return MakeLetterSequence(u'a', number);
    default:
      return {};
  }
}
