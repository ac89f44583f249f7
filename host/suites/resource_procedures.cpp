#include "api/resource_procedures.h"

#include "host/suites/procedures.h"

namespace {

using Records = std::vector<std::unique_ptr<VDHandleBody>>;

Records& GetRecords(VDCode type) { return CurrentSession().records[type]; }

int32_t Count(VDCode type) { return int32_t(GetRecords(type).size()); }

VDHandle Get(VDCode type, int32_t index) {
  const Records& records = GetRecords(type);
  return index >= 1 && size_t(index) <= records.size() ? records[size_t(index) - 1].get() : nullptr;
}

void Delete(VDCode type, int32_t index) {
  Records& records = GetRecords(type);
  if (index >= 1 && size_t(index) <= records.size()) records.erase(records.begin() + (index - 1));
}

VDError Add(VDCode type, VDHandle handle) {
  if (handle == nullptr) return kVDErrorBadParameter;
  return Guard(
      [&] { GetRecords(type).push_back(std::make_unique<VDHandleBody>(VDHandleBody{.bytes = handle->bytes})); });
}

}  // namespace

const VDResourceProcs kResourceProcs = {kSizeOf<VDResourceProcs>, 1, Count, Get, Delete, Add};
