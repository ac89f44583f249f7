#pragma once

#include <map>
#include <vector>

#include "document/settings/settings_source.h"
#include "framework/core/listener.h"
#include "framework/core/texts/zstring.h"
#include "target_settings/target_settings.h"

// The named settings in the application's and the user's preset folders, a file each. Names are as menus take them,
// with "&" doubled. The list is read when the object is made; files that can't be read are left out.
class CSettingsManager : public SBroadcaster {
 public:
  static const MessageId kListChangedMessage;  // settings were saved or deleted

  explicit CSettingsManager(const CSettingsSource& source);
  ~CSettingsManager() override;

  static CSettingsManager* Instance();  // of the run's window; null without one

  std::vector<ZString> ListNames() const;  // in the order of the user's language
  // For a name that isn't listed: settings of no format, and the empty path.
  TargetSettings GetSettings(const ZString& name) const;
  FilePath PathOf(const ZString& name) const;
  const DirectoryPath& GetUserFolder() const { return source_.GetUserFolder(); }

  void Rescan();  // without a message
  // Writes the file, and lists it if it stands in the user's folder.
  void SaveSettings(const FilePath& file, const TargetSettings& settings);
  void AddSavedSettings(const FilePath& file, const TargetSettings& settings);
  // Moves the file into the trash. Of a file that is locked the user is told, and it stays.
  void DeleteSettings(const ZString& name);

 private:
  struct Entry {
    FilePath file;
    TargetSettings settings;
  };
  struct ByName {
    bool operator()(const ZString& a, const ZString& b) const;
  };

  void Store(const FilePath& file, const TargetSettings& settings);

  CSettingsSource source_;
  std::map<ZString, Entry, ByName> entries_;
};

// The folders of named settings of the running application.
CSettingsSource FindNamedSettingsFolders();

// What a save of the current document's settings proposes: "JPEG Settings".
ZString DefaultSettingsName();
