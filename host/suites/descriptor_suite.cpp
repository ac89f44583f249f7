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
  return Guard([&] {
    use(*typed);
    return kVDNoError;
  });
}

VDError Write(VDDescriptor descriptor, VDCode key, auto make_value) {
  return Guard([&] {
    descriptor->items.Put(key, make_value());
    return kVDNoError;
  });
}

VDError FromHandle(VDHandle handle, VDDescriptor* descriptor) {
  *descriptor = nullptr;
  if (handle == nullptr) return kVDErrorBadParameter;
  return Guard([&] {
    *descriptor = new VDDescriptorBody{ReadDescriptor(handle->bytes)};
    CountHeldObject(1);
    return kVDNoError;
  });
}

VDError ToHandle(VDDescriptor descriptor, VDHandle* handle) {
  return Guard([&] {
    *handle = MakeHandle(WriteDescriptor(descriptor->items));
    return kVDNoError;
  });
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

VDError GetInteger(VDDescriptor descriptor, VDCode key, int32_t* value) {
  return Read<int32_t>(descriptor, key, [&](int32_t number) { *value = number; });
}

VDError GetFloat(VDDescriptor descriptor, VDCode key, double* value) {
  return Read<double>(descriptor, key, [&](double number) { *value = number; });
}

VDError GetUnitFloat(VDDescriptor descriptor, VDCode key, VDCode* unit, double* value) {
  return Read<UnitNumber>(descriptor, key, [&](const UnitNumber& number) {
    *unit = number.unit;
    *value = number.value;
  });
}

VDError GetBoolean(VDDescriptor descriptor, VDCode key, uint8_t* value) {
  return Read<bool>(descriptor, key, [&](bool flag) { *value = flag; });
}

VDError GetStringLength(VDDescriptor descriptor, VDCode key, int64_t* length) {
  return Read<std::string>(descriptor, key, [&](const std::string& text) { *length = int64_t(text.size()); });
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

VDError GetDataLength(VDDescriptor descriptor, VDCode key, int64_t* length) {
  return Read<Bytes>(descriptor, key, [&](const Bytes& bytes) { *length = int64_t(bytes.size()); });
}

VDError GetData(VDDescriptor descriptor, VDCode key, void* data) {
  return Read<Bytes>(descriptor, key,
                     [&](const Bytes& bytes) { std::copy(bytes.begin(), bytes.end(), static_cast<uint8_t*>(data)); });
}

VDError PutInteger(VDDescriptor descriptor, VDCode key, int32_t value) {
  return Write(descriptor, key, [&] { return value; });
}

VDError PutFloat(VDDescriptor descriptor, VDCode key, double value) {
  return Write(descriptor, key, [&] { return value; });
}

VDError PutUnitFloat(VDDescriptor descriptor, VDCode key, VDCode unit, double value) {
  return Write(descriptor, key, [&] { return UnitNumber{unit, value}; });
}

VDError PutBoolean(VDDescriptor descriptor, VDCode key, uint8_t value) {
  return Write(descriptor, key, [&] { return value != 0; });
}

VDError PutString(VDDescriptor descriptor, VDCode key, const char* text) {
  return Write(descriptor, key, [&] { return std::string(text); });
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
    .GetInteger = GetInteger,
    .GetFloat = GetFloat,
    .GetUnitFloat = GetUnitFloat,
    .GetBoolean = GetBoolean,
    .GetStringLength = GetStringLength,
    .GetString = GetString,
    .GetEnumerated = GetEnumerated,
    .GetAlias = GetAlias,
    .GetList = GetList,
    .GetDataLength = GetDataLength,
    .GetData = GetData,
    .PutInteger = PutInteger,
    .PutFloat = PutFloat,
    .PutUnitFloat = PutUnitFloat,
    .PutBoolean = PutBoolean,
    .PutString = PutString,
    .PutEnumerated = PutEnumerated,
    .PutAlias = PutAlias,
    .PutList = PutList,
    .PutData = PutData,
};
