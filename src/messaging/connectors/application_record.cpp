#include "messaging/connectors/application_record.h"

#include <algorithm>

#include "messaging/plain_text.h"
#include "messaging/specifier.h"

namespace Tanager {

std::string HLConnectorAppInfo::GetExecutableName() const {
  return executable_extension.empty() ? executable_basename : executable_basename + '.' + executable_extension;
}

std::optional<GroupEntry> GroupEntry::Parse(std::string_view text) {
  const size_t first = text.find('/');
  const size_t last = text.rfind('/');
  if (first == text.npos) return {};
  const std::string_view version = first == last ? "" : text.substr(first + 1, last - first - 1);
  return GroupEntry{std::string(text.substr(0, first)), std::string(version), std::string(text.substr(last + 1))};
}

std::string GroupEntry::Join() const {
  return ToLowerASCII(group) + '/' + (version.empty() ? "" : version + '/') +
         SpecifierParts::Of(member).GetNameAndVersion();
}

std::string MakeGroupKey(size_t number) { return "Group" + PadWithZeros(number, 3); }

bool ApplicationLists::Add(const HLConnectorAppInfo& record) {
  if (std::ranges::count(records, record) != 0) return false;
  records.push_back(record);
  return true;
}

void ApplicationLists::AddGroupEntry(const std::string& entry) {
  if (std::ranges::count(groups, entry) != 0) return;
  auto place = groups.end();
  while (place != groups.begin() && place[-1] > entry) --place;
  groups.insert(place, entry);
}

}  // namespace Tanager
