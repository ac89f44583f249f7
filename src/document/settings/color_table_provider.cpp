#include "document/settings/color_table_provider.h"

#include <algorithm>
#include <filesystem>
#include <optional>

#include "document/host_services.h"
#include "formats/color_table_file.h"
#include "foundation/exceptions.h"
#include "foundation/text/text_editing.h"

using NanoTrellis::UnicodeString;

const MessageId CCLUTJuggler::kFileModifiedMessage = MessageFromString("File Modified Message");

namespace {

CCLUTJuggler* living_list = nullptr;

// Recorded exports may call "Brand 2.0" so: up to two parts of a name that look like extensions don't count there.
UnicodeString MakeRecordedName(const CCLUTEntry& entry) { return StripExtension(StripExtension(entry.name.UTF16())); }

template <class Member, class Value>
const CCLUTEntry* Find(const std::vector<CCLUTEntry>& entries, Member member, const Value& value) {
  const auto found = std::ranges::find(entries, value, member);
  return found == entries.end() ? nullptr : &*found;
}

std::optional<ColorTable> TryToLoad(const FilePath& file) {
  try {
    if (IsColorTableFile(file)) return LoadColorTableFile(file);
  } catch (const NanoTrellis::OperationFailedException&) {
  }
  return std::nullopt;
}

}  // namespace

CCLUTJuggler::CCLUTJuggler(const CSettingsSource& source) : source_(source) {
  Rescan();
  living_list = this;
}

CCLUTJuggler::~CCLUTJuggler() {
  if (living_list == this) living_list = nullptr;
}

CCLUTJuggler* CCLUTJuggler::Instance() { return living_list; }

void CCLUTJuggler::ListenToMessage(MessageId message, void*) {
  if (message == kFileModifiedMessage) Rescan();
}

const CCLUTEntry* CCLUTJuggler::FindById(int32_t id) const { return Find(entries_, &CCLUTEntry::id, id); }

const CCLUTEntry* CCLUTJuggler::FindByName(const UnicodeString& name) const {
  return Find(entries_, &CCLUTEntry::name, name);
}

const CCLUTEntry* CCLUTJuggler::FindForSettings(const UnicodeString& name) const {
  for (const std::u16string& text : {name.UTF16(), EscapeAmpersands(name.UTF16())}) {
    const UnicodeString bare = text.substr(text.rfind(u'/') + 1);
    for (const CCLUTEntry* entry : {FindByName(text), FindByName(bare), Find(entries_, MakeRecordedName, bare)})
      if (entry) return entry;
  }
  return nullptr;
}

ColorTable CCLUTJuggler::GetPalette(const UnicodeString& name) const {
  const CCLUTEntry* entry = FindForSettings(name);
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
  std::error_code error;
  const auto known = std::ranges::find_if(entries_, [&](const CCLUTEntry& entry) {
    return std::filesystem::equivalent(entry.file.GetText(), file.GetText(), error);  // links may lead there
  });
  if (known != entries_.end()) {
    known->colors = TryToLoad(file).value_or(known->colors);
  } else if (AddFile(file)) {
    BroadcastMessage(kListChangedMessage);
  }
}

// May be taken all the same: only the preset folders themselves have a label.
UnicodeString CCLUTJuggler::MakeListName(const FilePath& file) const {
  const UnicodeString name = MakePresetDisplayName(file, "$$$/Presets/OptimizedColors/");
  return FindByName(name) ? UnicodeString(source_.GroupPrefix(file).UTF16() + name.UTF16()) : name;
}

bool CCLUTJuggler::AddFile(const FilePath& file) {
  static int32_t next_id = 19000;
  const UnicodeString name = MakeListName(file);
  const std::optional<ColorTable> colors = FindByName(name) ? std::nullopt : TryToLoad(file);
  if (colors) entries_.push_back({next_id++, name, file, *colors});
  return colors.has_value();
}

CSettingsSource FindColorTableFolders() { return FindPresetFolders(&HostServices::GetOptimizedColorsFolder); }
