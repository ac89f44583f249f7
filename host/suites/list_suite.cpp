#include "api/list_suite.h"

#include "host/suites/procedures.h"

namespace {

VDError GetCount(VDList list, uint32_t* count) {
  *count = uint32_t(list->values.size());
  return kVDNoError;
}

VDError GetInteger(VDList list, uint32_t index, int32_t* value) {
  if (index >= list->values.size()) return kVDErrorBadParameter;
  const int32_t* number = std::get_if<int32_t>(&list->values[index]);
  if (number == nullptr) return kVDErrorWrongType;
  *value = *number;
  return kVDNoError;
}

VDError PutInteger(VDList list, int32_t value) {
  return Guard([&] { list->values.emplace_back(value); });
}

}  // namespace

const VDListSuite kListSuite = {
    kSizeOf<VDListSuite>, 1, MakeObject<VDListBody>, FreeObject<VDListBody>, GetCount, GetInteger, PutInteger};
