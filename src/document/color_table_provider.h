#pragma once

#include <vector>

#include "document/settings_source.h"
#include "foundation/text/four_char_code.h"
#include "framework/core/listener.h"
#include "target_settings/target_settings.h"

// A palette of the preset folders.
struct CCLUTEntry {
  int32_t id;  // of its menu item; no other palette of the process ever gets it
  NanoTrellis::UnicodeString name;
  FilePath file;
  ColorTable colors;
};

// The palettes in the application's and the user's preset folders. As long as the object lives, settings find them by
// name. The list is read when the object is made; files that hold no palette are left out.
class CCLUTJuggler : public SBroadcaster, public TargetSettingsCLUTProvider {
 public:
  // Broadcast when a palette was added.
  static constexpr MessageId kListChangedMessage{FourCC("ralg")};

  explicit CCLUTJuggler(const CSettingsSource& source);

  const std::vector<CCLUTEntry>& GetEntries() const { return entries_; }
  const CCLUTEntry* FindById(int32_t id) const;  // null when there is none
  const CCLUTEntry* FindByName(const NanoTrellis::UnicodeString& name) const;

  void Rescan();                            // adds files that are new
  void AddSavedFile(const FilePath& file);  // or takes over its colours when it is known

  // Names with a label that nobody knows stand for the palette without it.
  bool HasPalette(const NanoTrellis::UnicodeString& name) const override { return FindWithOrWithoutLabel(name); }
  ColorTable GetPalette(const NanoTrellis::UnicodeString& name) const override;

 private:
  const CCLUTEntry* FindWithOrWithoutLabel(const NanoTrellis::UnicodeString& name) const;
  bool AddFile(const FilePath& file);

  CSettingsSource source_;
  std::vector<CCLUTEntry> entries_;
};

// The folders of palettes of the running application.
CSettingsSource FindColorTableFolders();
