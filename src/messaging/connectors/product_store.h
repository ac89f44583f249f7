#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "messaging/shared_files.h"

namespace Tanager {

// What installers have recorded, in "Orvane/Products" of the data folders. A file of the user's hides one of the same
// name in the system's. Each has lines of key, "=" and value:
//
//   pocketlab-1.0    the domain of a program:  Path=/opt/pocketlab/pocketlab
//   groups           that of the groups:       Group000=/orvane/hubline/groups/qv/3/pocketlab-1.0
//   Payloads/ANY     an installed package:     HublineCode=/orvane/hubline/pocketlab-1.0, Location=a file of it
//
// That is scope 1. The domains of scopes 2 to 4 lie in "Scope2" and so on; in scope 0, payloads stand in for them,
// which can't be written.
class ProductStore {
 public:
  struct Entry {
    std::string key;
    std::string value;
  };
  using Entries = std::vector<Entry>;

  explicit ProductStore(int scope) : scope_(scope) {}

  std::vector<std::string> GetSubdomains() const;                    // in byte order
  std::optional<Entries> ReadDomain(const std::string& name) const;  // none when it can't be read; missing is empty
  // Without entries the domain is removed, from all data folders; false when one of them keeps it.
  bool WriteDomain(const std::string& name, const Entries& entries) const;
  std::vector<Entries> GetPayloads() const;

  static std::optional<Entries> Parse(std::string_view text);  // none when a line has no "=", or holds a zero byte
  static std::string GetValue(const Entries& entries, std::string_view key);

 private:
  Path GetPlace() const;

  int scope_;
};

}  // namespace Tanager
