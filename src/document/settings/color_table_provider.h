#pragma once

#include <vector>

#include "document/settings/settings_source.h"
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
class CCLUTJuggler : public SBroadcaster, public SListener, public TargetSettingsCLUTProvider {
 public:
  // Broadcast when a palette was added.
  static constexpr MessageId kListChangedMessage{FourCC("ralg")};
  // Heard from whoever watches the folders; the list is scanned again.
  static const MessageId kFileModifiedMessage;

  explicit CCLUTJuggler(const CSettingsSource& source);
  ~CCLUTJuggler() override;

  static CCLUTJuggler* Instance();  // the list of the run; null outside of one

  const std::vector<CCLUTEntry>& GetEntries() const { return entries_; }
  const CCLUTEntry* FindById(int32_t id) const;  // null when there is none
  const CCLUTEntry* FindByName(const NanoTrellis::UnicodeString& name) const;
  // The one that settings mean: a name with a label that nobody knows stands for the palette without it, and "&" may be
  // written once, or twice as in menus.
  const CCLUTEntry* FindForSettings(const NanoTrellis::UnicodeString& name) const;

  void Rescan();  // adds files that are new
  // Gives its colours to the entry of that file, or adds one if the name is free. A file that can't be read changes
  // nothing.
  void AddSavedFile(const FilePath& file);
  void ListenToMessage(MessageId message, void* parameter) override;

  bool HasPalette(const NanoTrellis::UnicodeString& name) const override { return FindForSettings(name); }
  ColorTable GetPalette(const NanoTrellis::UnicodeString& name) const override;

 private:
  NanoTrellis::UnicodeString MakeListName(const FilePath& file) const;
  bool AddFile(const FilePath& file);

  CSettingsSource source_;
  std::vector<CCLUTEntry> entries_;
};

// The folders of palettes of the running application.
CSettingsSource FindColorTableFolders();
