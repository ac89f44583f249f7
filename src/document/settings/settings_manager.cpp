#include "document/settings/settings_manager.h"

#include <algorithm>

#include "document/host_services.h"
#include "document/image_document.h"
#include "document/settings/settings_file.h"
#include "formats/format_helper.h"
#include "foundation/files/file_system.h"
#include "foundation/files/trash.h"
#include "foundation/text/text_editing.h"
#include "framework/core/framework_host.h"

using NanoTrellis::StringKey;
using NanoTrellis::UnicodeString;

const MessageId CSettingsManager::kListChangedMessage = MessageFromString("Named Settings Changed Message");

namespace {

CSettingsManager* living_manager = nullptr;

}  // namespace

// A language may sort two names alike; they are two all the same.
bool CSettingsManager::ByName::operator()(const ZString& a, const ZString& b) const {
  const int order = a.Compare(b);
  return order != 0 ? order < 0 : a.ToStdWString() < b.ToStdWString();
}

CSettingsManager::CSettingsManager(const CSettingsSource& source) : source_(source) {
  Rescan();
  living_manager = this;
}

CSettingsManager::~CSettingsManager() {
  if (living_manager == this) living_manager = nullptr;
}

CSettingsManager* CSettingsManager::Instance() { return living_manager; }

std::vector<ZString> CSettingsManager::ListNames() const {
  std::vector<ZString> names;
  for (const auto& [name, entry] : entries_) names.push_back(name);
  return names;
}

TargetSettings CSettingsManager::GetSettings(const ZString& name) const {
  const auto found = entries_.find(name);
  return found == entries_.end() ? TargetSettings() : found->second.settings;
}

FilePath CSettingsManager::PathOf(const ZString& name) const {
  const auto found = entries_.find(name);
  return found == entries_.end() ? FilePath() : found->second.file;
}

void CSettingsManager::Rescan() {
  entries_.clear();
  source_.Scan([this](const FilePath& file) {
    try {
      if (IsSettingsFile(file)) Store(file, LoadSettingsFile(file));
    } catch (const NanoTrellis::BaseException&) {  // the others are listed
    }
  });
}

// A file keeps the name that it has in the list; a new one gets its folder's label when the plain name is taken.
void CSettingsManager::Store(const FilePath& file, const TargetSettings& settings) {
  const auto known = std::ranges::find(entries_, file, [](const auto& entry) { return entry.second.file; });
  ZString name =
      known != entries_.end() ? known->first : ZString(MakePresetDisplayName(file, "$$$/Presets/OptimizedSettings/"));
  if (known == entries_.end() && entries_.contains(name))
    name = ZString(source_.GroupPrefix(file).UTF16() + name.ToStdWString());
  entries_[name] = {file, settings};
}

void CSettingsManager::SaveSettings(const FilePath& file, const TargetSettings& settings) {
  SaveSettingsFile(file, settings);
  if (file.GetParentDirectory() == GetUserFolder()) AddSavedSettings(file, settings);
}

void CSettingsManager::AddSavedSettings(const FilePath& file, const TargetSettings& settings) {
  Store(file, settings);
  BroadcastMessageNoThrow(kListChangedMessage);
}

void CSettingsManager::DeleteSettings(const ZString& name) {
  const FilePath file = PathOf(name);
  if (file.IsEmpty()) return;
  if (Exists(file)) {
    if (GetFileInfo(file).locked) {
      const StringKey warning(
          "$$$/DeleteSettings/FileLockedWarning=The settings file ^[^0^] is locked and could not be deleted",
          UnicodeString(StripMnemonics(name.ToStdWString(), true)));
      return DisplayAlert(NanoTrellis::LocalizeStringKey(warning), false);
    }
    MoveToRecycleBin(file);
  }
  entries_.erase(name);
  BroadcastMessage(kListChangedMessage);
}

CSettingsSource FindNamedSettingsFolders() { return FindPresetFolders(&HostServices::GetOptimizedSettingsFolder); }

ZString DefaultSettingsName() {
  const CImageDocument* document = CImageDocument::GetCurrent();
  if (!document) return ZString::FromKey("$$$/OptimizationPalette/SettingsFile/DefaultName=Settings");
  StringKey name("$$$/OptimizationPalette/SaveSettings/NameTemplate=^1 Settings");
  name.SetParam(1, GetFormatNameKey(document->GetFirstSelectedSettings().file_format));
  return ZString::FromKey(name);
}
