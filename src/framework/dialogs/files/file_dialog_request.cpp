#include "framework/dialogs/files/file_dialog_request.h"

#include <algorithm>

#include "foundation/files/file_name_rules.h"
#include "foundation/files/file_system.h"
#include "foundation/text/native_text.h"
#include "foundation/text/text_editing.h"
#include "framework/core/properties/property_scope.h"
#include "framework/core/texts/zstring.h"

using NanoTrellis::UnicodeString;

namespace {

constexpr size_t kMaxPathLength = 4095;

DirectoryPath last_folder;

std::string BuildExtensionPatterns(std::span<const UnicodeString> extensions) {
  std::string patterns;
  for (const UnicodeString& extension : extensions) {
    patterns += (patterns.empty() ? "*." : ";*.") + (extension.IsEmpty() ? "*" : extension.UTF8());
  }
  return patterns.empty() ? "*.*" : patterns;
}

FileDialogFilter Describe(const NanoTrellis::StringKey& description, const std::string& patterns) {
  const NanoTrellis::StringKey text("$$$/Trellis/PlatformWin/FileFilter/Template=^0 (^1)",
                                    {description, UnicodeStringFromNative(patterns)});
  return {ZString::FromKey(text).ToNativeString(), patterns};
}

bool HasExtensionOf(const FileTypeFilter& type, std::string_view name) {
  const size_t dot = name.rfind('.');
  return dot != name.npos &&
         std::ranges::count(type.extensions, UnicodeString(ToLowerString(NativeToWString(name.substr(dot + 1))))) > 0;
}

std::string AddExtension(std::string_view name, std::string_view extension) {
  return ReplaceExtension(std::string(name) + (name.ends_with('.') ? "" : "."), extension);
}

}  // namespace

std::vector<FileDialogFilter> BuildFilters(FileTypes types, bool offer_all) {
  std::vector<FileDialogFilter> filters;
  std::vector<UnicodeString> all;
  for (const FileTypeFilter& type : types) {
    const size_t shown = offer_all ? type.extensions.size() : std::min<size_t>(type.extensions.size(), 1);
    filters.push_back(Describe(type.description, BuildExtensionPatterns(std::span(type.extensions).first(shown))));
    for (const UnicodeString& extension : type.extensions) {
      if (std::ranges::find(all, extension) == all.end()) all.push_back(extension);
    }
  }
  if (offer_all && types.size() >= 2) {
    const ZString readable = ZString::FromKey("$$$/Trellis/PlatformWin/FileFilter/AllFormats=All Readable Formats");
    filters.push_back({readable.ToNativeString(), BuildExtensionPatterns(all)});
    filters.push_back(Describe("$$$/Trellis/PlatformWin/FileFilter/AllFiles=All Files", "*.*"));
  }
  return filters;
}

int32_t FindTypeIndexForName(FileTypes types, std::string_view name) {
  const auto found = std::ranges::find_if(types, [&](const auto& type) { return HasExtensionOf(type, name); });
  return found == types.end() ? -1 : int32_t(found - types.begin());
}

std::string GetTypeExtension(FileTypes types, int32_t index) {
  if (index < 0 || size_t(index) >= types.size() || types[index].extensions.empty()) return {};
  return types[index].extensions.front().UTF8();
}

std::string ReplaceExtension(std::string_view name, std::string_view extension) {
  const std::string suffix = extension.empty() ? "" : '.' + std::string(extension);
  const size_t room = kMaxNameLength - std::min(suffix.size(), kMaxNameLength);
  return std::string(TruncateNativeText(name.substr(0, name.rfind('.')), room)) + suffix;
}

std::string FollowType(std::string_view name, FileTypes types, int32_t index) {
  const std::string extension = GetTypeExtension(types, index);
  if (extension.empty() || name.empty()) return std::string(name);
  return FindTypeIndexForName(types, name) >= 0 ? ReplaceExtension(name, extension) : AddExtension(name, extension);
}

std::string MakeProposedName(std::string_view name, FileTypes types, int32_t index) {
  const ZString untitled = ZString::FromKey("$$$/PowerTrellis/UntitledFile=untitled");
  return FollowType(SanitizeName(name.empty() ? untitled.ToNativeString() : name), types, index);
}

std::string CompleteName(std::string_view name, FileTypes types, int32_t index) {
  const bool is_complete = GetTypeExtension(types, index).empty() || HasExtensionOf(types[index], name);
  return is_complete ? std::string(name) : FollowType(name, types, index);
}

bool IsPathTooLong(const DirectoryPath& folder, std::string_view name) {
  return name.size() > kMaxNameLength || folder.GetText().size() + name.size() > kMaxPathLength;
}

Atom MakeSaveDirKey(uint32_t key) {
  // Last character first, as stored preferences have it.
  std::string text = "SaveDir/";
  for (uint32_t rest = key != 0 ? key : FourCC("dflt"); (rest & 0xFF) != 0; rest >>= 8) text += char(rest & 0xFF);
  return Atom(text);
}

void RememberFolder(uint32_t key, const DirectoryPath& folder) {
  GetGlobalProperties().SetString(MakeSaveDirKey(key), folder.GetText());
  last_folder = folder;
}

DirectoryPath GetRememberedFolder(uint32_t key) {
  const DirectoryPath folder = MakeDirectoryPath(GetGlobalProperties().GetStringOrEmpty(MakeSaveDirKey(key)));
  return last_folder = Exists(folder) ? folder : GetStandardFolder(StandardFolder::kDocuments);
}

DirectoryPath GetLastDialogFolder() { return last_folder; }
