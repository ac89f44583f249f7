#include "ui/panels/optimize/named_settings_dialog.h"

#include "document/settings/settings_manager.h"
#include "foundation/as_operation.h"
#include "framework/dialogs/files/file_dialogs.h"

void SaveSettingsDialog(CSettingsManager& manager, const TargetSettings& settings) {
  ZString name = ZString::FromKey("$$$/SaveSettings/SettingsNameTemplate=^1.cps");
  name.ReplaceParam(1, DefaultSettingsName());
  const FileTypeFilter type[] = {{"$$$/OptimizePalette/SettingsFileType=Optimization Settings", FourCC("CpOS"),
                                  NanoTrellis::UnicodeString(u"cps")}};
  FilePath file;
  int32_t type_index = 0;
  if (ChooseFileToSaveWithTypes(file, type_index, type, name.GetUnicodeString(), FourCC("seto"),
                                "$$$/OptimizePalette/SaveSettingsTitle=Save Optimization Settings",
                                manager.GetUserFolder()))
    AsOperation("$$$/Oper/OptimizationSettings/Save=Could not save the optimization settings.",
                [&] { manager.SaveSettings(file, settings); });
}
