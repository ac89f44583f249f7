#include <set>

#include "document/settings/settings_manager.h"
#include "foundation/files/file_system.h"
#include "plugin/editor/editor_host_services.h"
#include "target_settings/settings_comparison.h"
#include "tests/foundation/files/test_folder.h"

namespace {

using ShippedPresets = TestFolder;

TEST_F(ShippedPresets, AreListedOnceAndStayAsTheUserChangedThem) {
  setenv("XDG_CONFIG_HOME", folder_.GetText().c_str(), 1);
  const VDExportRecord record{};
  const EditorHostServices services(record);
  CSettingsManager manager(FindNamedSettingsFolders());
  const std::vector<ZString> names = manager.ListNames();
  ASSERT_EQ(names.size(),
            ListFolder(MakeDirectoryPath(services.GetHostFolder().GetText() + "Presets/Optimized Settings")).size());
  std::set<FileFormat> formats;
  for (const ZString& name : names) {
    formats.insert(manager.GetSettings(name).file_format);
    for (const ZString& other : names)
      EXPECT_EQ(TargetSettingsEqualForFormat(manager.GetSettings(name), manager.GetSettings(other)), name == other);
  }
  EXPECT_EQ(formats.size(), 5u);

  const TargetSettings changed = manager.GetSettings(names.back());
  manager.SaveSettings(manager.PathOf(names.front()), changed);
  EXPECT_EQ(CSettingsManager(FindNamedSettingsFolders()).GetSettings(names.front()), changed);

  DeleteFile(manager.PathOf(names.back()));
  EXPECT_EQ(CSettingsManager(FindNamedSettingsFolders()).ListNames().size(), names.size() - 1) << "what was deleted";
}

}  // namespace
