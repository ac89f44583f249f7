#include "plugin/action/action_descriptor.h"

#include <algorithm>
#include <memory>

#include "framework/core/editor/host_errors.h"
#include "plugin/editor/host_handle.h"
#include "plugin/editor/host_suites.h"

namespace {

const VDDescriptorSuite& Suite() { return *GetDescriptorSuite().operator->(); }

// What a procedure gives that fills a single value.
template <class Value, class Stored = Value>
std::optional<Value> Read(VDError (*get)(VDDescriptor, VDCode, Stored*), VDDescriptor descriptor, VDCode key) {
  Stored value{};
  return CheckOptional(get(descriptor, key, &value)) ? std::optional<Value>(value) : std::nullopt;
}

struct FreeList {
  void operator()(VDList list) const { GetListSuite()->Free(list); }
};
using List = std::unique_ptr<VDListBody, FreeList>;

}  // namespace

ActionDescriptor::ActionDescriptor() { CheckHostError(Suite().Make(&descriptor_)); }
ActionDescriptor::ActionDescriptor(VDHandle recorded) { CheckHostError(Suite().FromHandle(recorded, &descriptor_)); }
ActionDescriptor::~ActionDescriptor() { Suite().Free(descriptor_); }

VDHandle ActionDescriptor::MakeHandle() const {
  VDHandle handle = nullptr;
  CheckHostError(Suite().ToHandle(descriptor_, &handle));
  return handle;
}

std::optional<int32_t> ActionDescriptor::GetInteger(VDCode key) const {
  return Read<int32_t>(Suite().GetInteger, descriptor_, key);
}

std::optional<double> ActionDescriptor::GetFloat(VDCode key) const {
  return Read<double>(Suite().GetFloat, descriptor_, key);
}

std::optional<double> ActionDescriptor::GetUnitFloat(VDCode key) const {
  VDCode unit = 0;
  double value = 0;
  return CheckOptional(Suite().GetUnitFloat(descriptor_, key, &unit, &value)) ? std::optional(value) : std::nullopt;
}

std::optional<bool> ActionDescriptor::GetBoolean(VDCode key) const {
  return Read<bool, uint8_t>(Suite().GetBoolean, descriptor_, key);
}

std::optional<std::string> ActionDescriptor::GetString(VDCode key) const {
  const std::optional<int64_t> length = Read<int64_t>(Suite().GetStringLength, descriptor_, key);
  if (!length) return std::nullopt;
  std::string text(size_t(*length), '\0');
  if (!CheckOptional(Suite().GetString(descriptor_, key, text.data(), *length + 1))) return std::nullopt;
  return text;
}

std::optional<VDCode> ActionDescriptor::GetEnumerated(VDCode key) const {
  VDCode type = 0, value = 0;
  return CheckOptional(Suite().GetEnumerated(descriptor_, key, &type, &value)) ? std::optional(value) : std::nullopt;
}

std::optional<std::vector<uint8_t>> ActionDescriptor::GetData(VDCode key) const {
  const std::optional<int64_t> length = Read<int64_t>(Suite().GetDataLength, descriptor_, key);
  if (!length) return std::nullopt;
  std::vector<uint8_t> bytes(static_cast<size_t>(*length));
  if (!CheckOptional(Suite().GetData(descriptor_, key, bytes.data()))) return std::nullopt;
  return bytes;
}

std::optional<std::string> ActionDescriptor::GetAlias(VDCode key) const {
  StHostHandle alias(*GetHandleSuite().operator->());
  if (!CheckOptional(Suite().GetAlias(descriptor_, key, alias.Receive()))) return std::nullopt;
  const std::vector<uint8_t> bytes = alias.GetBytes();
  return std::string(bytes.begin(), std::ranges::find(bytes, 0));
}

std::optional<std::vector<int32_t>> ActionDescriptor::GetIntegers(VDCode key) const {
  VDList received = nullptr;
  if (!CheckOptional(Suite().GetList(descriptor_, key, &received))) return std::nullopt;
  const List list(received);
  uint32_t count = 0;
  CheckHostError(GetListSuite()->GetCount(list.get(), &count));
  std::vector<int32_t> values;
  for (uint32_t i = 0; i < count; ++i) {
    int32_t value = 0;
    if (CheckOptional(GetListSuite()->GetInteger(list.get(), i, &value))) values.push_back(value);
  }
  return values;
}

void ActionDescriptor::PutInteger(VDCode key, int32_t value) {
  CheckOptional(Suite().PutInteger(descriptor_, key, value));
}
void ActionDescriptor::PutFloat(VDCode key, double value) { CheckOptional(Suite().PutFloat(descriptor_, key, value)); }
void ActionDescriptor::PutBoolean(VDCode key, bool value) {
  CheckOptional(Suite().PutBoolean(descriptor_, key, value));
}

void ActionDescriptor::PutPercent(VDCode key, double value) {
  CheckOptional(Suite().PutUnitFloat(descriptor_, key, kVDUnitPercent, value));
}

void ActionDescriptor::PutString(VDCode key, const std::string& text) {
  CheckOptional(Suite().PutString(descriptor_, key, text.c_str()));
}

void ActionDescriptor::PutEnumerated(VDCode key, VDCode type, VDCode value) {
  CheckOptional(Suite().PutEnumerated(descriptor_, key, type, value));
}

void ActionDescriptor::PutData(VDCode key, std::span<const uint8_t> bytes) {
  CheckOptional(Suite().PutData(descriptor_, key, int64_t(bytes.size()), bytes.data()));
}

void ActionDescriptor::PutAlias(VDCode key, const std::string& path) {
  const auto* characters = reinterpret_cast<const uint8_t*>(path.c_str());
  const StHostHandle alias(*GetHandleSuite().operator->(), std::span(characters, path.size() + 1));
  CheckOptional(Suite().PutAlias(descriptor_, key, alias.Get()));
}

void ActionDescriptor::PutIntegers(VDCode key, std::span<const int32_t> values) {
  VDList made = nullptr;
  if (!CheckOptional(GetListSuite()->Make(&made))) return;
  const List list(made);
  for (int32_t value : values)
    if (!CheckOptional(GetListSuite()->PutInteger(list.get(), value))) return;
  CheckOptional(Suite().PutList(descriptor_, key, list.get()));
}
