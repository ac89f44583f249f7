#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <vector>

#include "api/descriptor_suite.h"

// A recording of the editor while it is read or made: typed values by key. Reading gives nothing for a value that is
// missing or of another type; a value that the editor refuses is left out. A lack of memory or a cancel is thrown.
class ActionDescriptor {
 public:
  ActionDescriptor();                            // empty
  explicit ActionDescriptor(VDHandle recorded);  // out of its stream form; the handle stays the caller's
  ~ActionDescriptor();
  ActionDescriptor(const ActionDescriptor&) = delete;
  ActionDescriptor& operator=(const ActionDescriptor&) = delete;

  VDHandle MakeHandle() const;  // the stream form; belongs to the caller

  std::optional<int32_t> GetInteger(VDCode key) const;
  std::optional<double> GetFloat(VDCode key) const;
  std::optional<double> GetUnitFloat(VDCode key) const;  // in whatever unit
  std::optional<bool> GetBoolean(VDCode key) const;
  std::optional<std::string> GetString(VDCode key) const;
  std::optional<VDCode> GetEnumerated(VDCode key) const;  // of whatever type
  std::optional<std::vector<uint8_t>> GetData(VDCode key) const;
  std::optional<std::string> GetAlias(VDCode key) const;  // the path that it holds
  std::optional<std::vector<int32_t>> GetIntegers(VDCode key) const;

  void PutInteger(VDCode key, int32_t value);
  void PutFloat(VDCode key, double value);
  void PutPercent(VDCode key, double value);
  void PutBoolean(VDCode key, bool value);
  void PutString(VDCode key, const std::string& text);
  void PutEnumerated(VDCode key, VDCode type, VDCode value);
  void PutData(VDCode key, std::span<const uint8_t> bytes);
  void PutAlias(VDCode key, const std::string& path);
  void PutIntegers(VDCode key, std::span<const int32_t> values);

 private:
  VDDescriptor descriptor_ = nullptr;
};
