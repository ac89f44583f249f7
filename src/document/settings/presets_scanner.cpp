#include "document/settings/presets_scanner.h"

#include <algorithm>

#include "foundation/text/native_text.h"
#include "framework/core/framework_host.h"

using NanoTrellis::LocalizeStringKey;

namespace {

bool IsSwitchedOn(const FilePath& path) {
  const std::u16string name = NativeToWString(path.GetName());
  return !name.starts_with(u'~') && !name.starts_with(u'\u00AC');
}

bool IsForAnotherApplication(const DirectoryPath& folder) {
  const std::u16string name = NativeToWString(folder.GetName());
  return name.starts_with(LocalizeStringKey("$$$/Directory/Win/OtherAppOnlyPrefix=").UTF16()) &&
         name.ends_with(LocalizeStringKey("$$$/Directory/Win/OtherAppOnlySuffix= Only").UTF16()) &&
         name.find(GetPluginDisplayName().UTF16()) == name.npos;
}

}  // namespace

void PresetsFolderScanner::HandleFile(const FilePath& file) {
  const auto matches = [&](const FileTypeFilter& kind) { return kind.Matches(file); };
  if (IsSwitchedOn(file) && std::ranges::any_of(kinds_, matches)) files_.insert(file);
}

bool PresetsFolderScanner::ShouldFollowShortcut(const FilePath& link) { return IsSwitchedOn(link); }

bool PresetsFolderScanner::ShouldEnterFolder(const DirectoryPath& folder) {
  return IsSwitchedOn(folder) && !IsForAnotherApplication(folder);
}
