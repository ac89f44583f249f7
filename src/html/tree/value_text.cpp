#include "html/tree/value_text.h"

#include "foundation/exceptions.h"
#include "foundation/text/native_text.h"
#include "foundation/text/number_format.h"
#include "foundation/values/value.h"

std::u16string ValueToText(const Value& value) {
  switch (value.GetType()) {
    case ValueType::kVoid:
      return {};
    case ValueType::kLong:
      return NativeToWString(std::to_string(value.GetLong()));
    case ValueType::kBool:
      return value.GetBool() ? u"1" : u"0";
    case ValueType::kDouble:
      return NativeToWString(NumberFormatter("%.6f").FormatDouble(value.GetDouble()));
    case ValueType::kString:
      return value.GetString().AsWString();
    case ValueType::kStdString:
      return NativeToWString(value.GetStdString());
    case ValueType::kBytes:
    case ValueType::kList:
    case ValueType::kDictionary:
      break;
  }
  NanoTrellis::ThrowOperationFailedText("$$$/Err/ValueUtils/NotCompatString=value can not be converted to a string");
}
