#include "api/descriptor_suite.h"

#include <algorithm>
#include <cstring>

#include "host/suites/procedures.h"

namespace {

// Hands the value under a key to `use` when it is there and of type T.
template <typename T, typename Use>
VDError Read(VDDescriptor descriptor, VDCode key, Use use) {
  const ActionValue* value = descriptor->items.Find(key);
  if (value == nullptr) return kVDErrorMissingKey;
  const T* typed = std::get_if<T>(value);
  if (typed == nullptr) return kVDErrorWrongType;
  return Guard([&] { use(*typed); });
}

VDError Write(VDDescriptor descriptor, VDCode key, auto make_value) {
  return Guard([&] { descriptor->items.Put(key, make_value()); });
}

VDError FromHandle(VDHandle handle, VDDescriptor* descriptor) {
  *descriptor = nullptr;
  if (handle == nullptr) return kVDErrorBadParameter;
  return Guard([&] {
    *descriptor = new VDDescriptorBody{ReadDescriptor(handle->bytes)};
    CountHeldObject(1);
  });
}

VDError ToHandle(VDDescriptor descriptor, VDHandle* handle) {
  return Guard([&] { *handle = MakeHandle(WriteDescriptor(descriptor->items)); });
}

VDError GetCount(VDDescriptor descriptor, uint32_t* count) {
  *count = uint32_t(descriptor->items.size());
  return kVDNoError;
}

VDError GetKey(VDDescriptor descriptor, uint32_t index, VDCode* key) {
  if (index >= descriptor->items.size()) return kVDErrorBadParameter;
  *key = descriptor->items[index].key;
  return kVDNoError;
}

template <typename Stored, typename Value>
VDError GetValue(VDDescriptor descriptor, VDCode key, Value* value) {
  return Read<Stored>(descriptor, key, [&](const Stored& stored) { *value = stored; });
}

VDError GetUnitFloat(VDDescriptor descriptor, VDCode key, VDCode* unit, double* value) {
  return Read<UnitNumber>(descriptor, key, [&](const UnitNumber& number) {
    *unit = number.unit;
    *value = number.value;
  });
}

template <typename Stored>
VDError GetLength(VDDescriptor descriptor, VDCode key, int64_t* length) {
  return Read<Stored>(descriptor, key, [&](const Stored& stored) { *length = int64_t(stored.size()); });
}

VDError GetString(VDDescriptor descriptor, VDCode key, char* buffer, int64_t capacity) {
  if (capacity < 1) return kVDErrorBadParameter;
  return Read<std::string>(descriptor, key, [&](const std::string& text) {
    const size_t length = std::min(text.size(), size_t(capacity) - 1);
    std::memcpy(buffer, text.data(), length);
    buffer[length] = '\0';
  });
}

VDError GetEnumerated(VDDescriptor descriptor, VDCode key, VDCode* type, VDCode* value) {
  return Read<Enumerated>(descriptor, key, [&](const Enumerated& enumerated) {
    *type = enumerated.type;
    *value = enumerated.value;
  });
}

VDError GetAlias(VDDescriptor descriptor, VDCode key, VDHandle* alias) {
  return Read<Alias>(descriptor, key, [&](const Alias& stored) { *alias = MakeHandle(stored.bytes); });
}

VDError GetList(VDDescriptor descriptor, VDCode key, VDList* list) {
  return Read<ActionList>(descriptor, key, [&](const ActionList& values) {
    *list = new VDListBody{values};
    CountHeldObject(1);
  });
}

VDError GetData(VDDescriptor descriptor, VDCode key, void* data) {
  return Read<Bytes>(descriptor, key,
                     [&](const Bytes& bytes) { std::copy(bytes.begin(), bytes.end(), static_cast<uint8_t*>(data)); });
}

template <typename Stored, typename Value>
VDError PutValue(VDDescriptor descriptor, VDCode key, Value value) {
  return Write(descriptor, key, [&] { return Stored(value); });
}

VDError PutUnitFloat(VDDescriptor descriptor, VDCode key, VDCode unit, double value) {
  return Write(descriptor, key, [&] { return UnitNumber{unit, value}; });
}

VDError PutEnumerated(VDDescriptor descriptor, VDCode key, VDCode type, VDCode value) {
  return Write(descriptor, key, [&] { return Enumerated{type, value}; });
}

VDError PutAlias(VDDescriptor descriptor, VDCode key, VDHandle alias) {
  if (alias == nullptr) return kVDErrorBadParameter;
  return Write(descriptor, key, [&] { return Alias{alias->bytes}; });
}

VDError PutList(VDDescriptor descriptor, VDCode key, VDList list) {
  if (list == nullptr) return kVDErrorBadParameter;
  return Write(descriptor, key, [&] { return list->values; });
}

VDError PutData(VDDescriptor descriptor, VDCode key, int64_t length, const void* data) {
  if (length < 0) return kVDErrorBadParameter;
  const auto* bytes = static_cast<const uint8_t*>(data);
  return Write(descriptor, key, [&] { return Bytes(bytes, bytes + length); });
}

}  // namespace

const VDDescriptorSuite kDescriptorSuite = {
    .size = kSizeOf<VDDescriptorSuite>,
    .version = 1,
    .Make = MakeObject<VDDescriptorBody>,
    .Free = FreeObject<VDDescriptorBody>,
    .FromHandle = FromHandle,
    .ToHandle = ToHandle,
    .GetCount = GetCount,
    .GetKey = GetKey,
    .GetInteger = GetValue<int32_t>,
    .GetFloat = GetValue<double>,
    .GetUnitFloat = GetUnitFloat,
    .GetBoolean = GetValue<bool>,
    .GetStringLength = GetLength<std::string>,
    .GetString = GetString,
    .GetEnumerated = GetEnumerated,
    .GetAlias = GetAlias,
    .GetList = GetList,
    .GetDataLength = GetLength<Bytes>,
    .GetData = GetData,
    .PutInteger = PutValue<int32_t>,
    .PutFloat = PutValue<double>,
    .PutUnitFloat = PutUnitFloat,
    .PutBoolean = PutValue<bool>,
    .PutString = PutValue<std::string>,
    .PutEnumerated = PutEnumerated,
    .PutAlias = PutAlias,
    .PutList = PutList,
    .PutData = PutData,
};
