#include "document/color_table_provider.h"

#include <algorithm>

#include "document/host_services.h"
#include "formats/color_table_file.h"
#include "foundation/file_exceptions.h"
#include "foundation/text/text_editing.h"

using NanoTrellis::UnicodeString;

namespace {

// Recorded exports name palettes like this: up to two parts of the file's name that look like extensions don't count.
UnicodeString MakePaletteName(const FilePath& file) {
  const UnicodeString shown = MakePresetDisplayName(file);
  return file.GetExtension() == "gif" ? shown : StripExtension(StripExtension(shown.UTF16()));
}

template <class Member, class Value>
const CCLUTEntry* Find(const std::vector<CCLUTEntry>& entries, Member member, const Value& value) {
  const auto found = std::ranges::find(entries, value, member);
  return found == entries.end() ? nullptr : &*found;
}

}  // namespace

CCLUTJuggler::CCLUTJuggler(const CSettingsSource& source) : source_(source) { Rescan(); }

const CCLUTEntry* CCLUTJuggler::FindById(int32_t id) const { return Find(entries_, &CCLUTEntry::id, id); }

const CCLUTEntry* CCLUTJuggler::FindByName(const UnicodeString& name) const {
  return Find(entries_, &CCLUTEntry::name, name);
}

const CCLUTEntry* CCLUTJuggler::FindWithOrWithoutLabel(const UnicodeString& name) const {
  if (const CCLUTEntry* entry = FindByName(name)) return entry;
  return FindByName(name.UTF16().substr(name.UTF16().rfind(u'/') + 1));
}

ColorTable CCLUTJuggler::GetPalette(const UnicodeString& name) const {
  const CCLUTEntry* entry = FindWithOrWithoutLabel(name);
  return entry ? entry->colors : ColorTable();
}

void CCLUTJuggler::Rescan() {
  const size_t before = entries_.size();
  source_.Scan([&](const FilePath& file) {
    if (!Find(entries_, &CCLUTEntry::file, file)) AddFile(file);
  });
  if (entries_.size() > before) BroadcastMessage(kListChangedMessage);
}

void CCLUTJuggler::AddSavedFile(const FilePath& file) {
  const auto known = std::ranges::find(entries_, file, &CCLUTEntry::file);
  if (known != entries_.end()) {
    known->colors = LoadColorTableFile(file);
  } else if (AddFile(file)) {
    BroadcastMessage(kListChangedMessage);
  }
}

bool CCLUTJuggler::AddFile(const FilePath& file) {
  static int32_t next_id = 19000;
  if (!IsColorTableFile(file)) return false;
  UnicodeString name = MakePaletteName(file);
  if (FindByName(name)) name = source_.GroupPrefix(file).UTF16() + name.UTF16();
  if (FindByName(name)) return false;
  try {
    const ColorTable colors = LoadColorTableFile(file);
    entries_.push_back({next_id++, name, file, colors});
    return true;
  } catch (const NanoTrellis::OperationFailedException&) {
    return false;
  }
}

// The user's folder comes first into being, with copies of what the application brings: then both are one, and palettes
// have the same names from the first run on.
CSettingsSource FindColorTableFolders() {
  const HostServices* services = HostServices::GetInstance();
  const auto find = [&](bool create) {
    try {
      return services ? services->GetOptimizedColorsFolder(create) : DirectoryPath();
    } catch (const FileException&) {  // nowhere to write
      return DirectoryPath();
    }
  };
  const DirectoryPath of_user = find(true);
  return CSettingsSource(find(false), of_user);
}
