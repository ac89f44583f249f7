#include "imaging/core/styles/pattern_reference.h"

#include <string>

#include "foundation/values/descriptor.h"

using NanoTrellis::UnicodeString;
using Tamarind::VDPattern;

namespace {

constexpr char kPatternClass[] = "_Ptrn";
constexpr char kPatternNameKey[] = "_Nm__";
constexpr char kIDKey[] = "_Idnt";

}  // namespace

Value WritePatternReference(const VDPattern& pattern) {
  ValueDictionary descriptor = NewDescriptor(kPatternClass);
  SetDescriptorString(descriptor, kPatternNameKey, pattern.GetName());
  SetDescriptorString(descriptor, kIDKey, UnicodeString(UUIDToString(pattern.GetID())));
  return descriptor;
}

VDPattern ReadPatternReference(const Value& value) {
  const ValueDictionary& descriptor = value.GetDictionary();
  VDPattern pattern;
  UnicodeString text;
  if (ReadDescriptorKey(descriptor, kPatternNameKey, text)) pattern.SetName(text);
  if (ReadDescriptorKey(descriptor, kIDKey, text)) {
    std::string low_bytes;
    for (const char16_t unit : text.UTF16()) low_bytes += char(unit);
    pattern.SetID(UUIDFromString(low_bytes));
  }
  return pattern;
}
