#include "messaging/connectors/product_store.h"

#include <algorithm>
#include <set>

#include "messaging/plain_text.h"

namespace Tanager {
namespace {

using Entries = ProductStore::Entries;

constexpr char kPayloadsPlace[] = "Products/Payloads";

std::vector<Path> GetSearchedFolders(const Path& place) {
  std::vector<Path> folders = GetSystemSharedFolders();
  if (const Path own = GetSharedFolder(); !own.empty()) folders.insert(folders.begin(), own);
  for (Path& folder : folders) folder /= place;
  return folders;
}

std::vector<std::string> ListFiles(const Path& place) {
  std::set<std::string> names;
  for (const Path& folder : GetSearchedFolders(place)) {
    for (const Path& entry : ListFolder(folder)) {
      if (!IsFolder(entry) && !entry.filename().native().starts_with('.')) names.insert(entry.filename());
    }
  }
  return {names.begin(), names.end()};
}

std::optional<Path> FindFile(const Path& place, const std::string& name) {
  for (const Path& folder : GetSearchedFolders(place)) {
    if (FileExists(folder / name)) return folder / name;
  }
  return {};
}

// Files that another one hides go before it: none of them comes to light when one can't be deleted.
bool DeleteFiles(const Path& place, const std::string& name) {
  const std::vector<Path> folders = GetSearchedFolders(place);
  return std::all_of(folders.rbegin(), folders.rend(), [&](const Path& folder) {
    return !FileExists(folder / name) || DeleteFileIfExists(folder / name);
  });
}

std::optional<Entries> ReadEntries(const Path& place, const std::string& name) {
  if (!IsEntryName(name)) return {};
  const std::optional<Path> file = FindFile(place, name);
  const std::optional<std::string> text = file ? ReadTextFile(*file) : "";
  return text ? ProductStore::Parse(*text) : std::nullopt;
}

}  // namespace

Path ProductStore::GetPlace() const {
  if (scope_ == 0) return Path(kPayloadsPlace) / "QuenbyDataCollectionActingAsADomain";
  return scope_ == 1 ? "Products" : "Products/Scope" + std::to_string(scope_);
}

std::vector<std::string> ProductStore::GetSubdomains() const { return ListFiles(GetPlace()); }

std::optional<Entries> ProductStore::ReadDomain(const std::string& name) const { return ReadEntries(GetPlace(), name); }

// A domain is changed where it lies; a new one is the user's.
bool ProductStore::WriteDomain(const std::string& name, const Entries& entries) const {
  if (scope_ == 0 || !IsEntryName(name) || GetSharedFolder().empty()) return false;
  if (entries.empty()) return DeleteFiles(GetPlace(), name);
  const Path file = FindFile(GetPlace(), name).value_or(GetSharedFolder() / GetPlace() / name);
  std::string text;
  for (const Entry& entry : entries) {
    if (Contains(entry.value, "\n")) return false;
    text += entry.key + '=' + entry.value + '\n';
  }
  return EnsureFolder(file.parent_path()) && WriteTextFile(file, text);
}

std::vector<Entries> ProductStore::GetPayloads() const {
  std::vector<Entries> payloads;
  for (const std::string& name : ListFiles(kPayloadsPlace)) {
    if (auto payload = ReadEntries(kPayloadsPlace, name)) payloads.push_back(std::move(*payload));
  }
  return payloads;
}

std::optional<Entries> ProductStore::Parse(std::string_view text) {
  if (text.find('\0') != text.npos) return {};
  Entries entries;
  while (!text.empty()) {
    std::string_view line = TakeUpTo(text, '\n');
    if (line.empty()) continue;
    if (!Contains(line, "=")) return {};
    const std::string_view key = TakeUpTo(line, '=');
    entries.push_back({std::string(key), std::string(line)});
  }
  return entries;
}

std::string ProductStore::GetValue(const Entries& entries, std::string_view key) {
  const auto entry = std::ranges::find(entries, key, &Entry::key);
  return entry == entries.end() ? "" : entry->value;
}

}  // namespace Tanager
