#include "plugin/startup.h"

#include <mutex>

#include "document/settings/default_output_settings.h"
#include "framework/core/properties/property_file.h"
#include "framework/dialogs/color_picker.h"
#include "framework/dialogs/framework_constants.h"
#include "framework/layout/constant_table.h"
#include "imaging/filters/filter_registry.h"
#include "imaging/filters/register_filters.h"
#include "imaging/geometry/paths/path_suite.h"
#include "imaging/persistence/imaging_startup.h"
#include "plugin/preference_defaults.h"
#include "ui/register_ui.h"
#include "webdoc/register_webdoc.h"
#include "webdoc/slices/slice.h"

void RegisterFolders() {
  RegisterTrellisColorPicker();
  RegisterPathSuite();
  static std::once_flag imaging_started;  // its start-ups are counted
  std::call_once(imaging_started, InitImagingForRGBModes);
  RegisterFilters();
  RegisterWebDoc();
  RegisterUI();
  SetSliceListsEnabled(false);  // the editor can't draw tables within tables
}

InitializerList& GetInitializers() {
  static InitializerList& initializers = *[] {
    auto* list = new InitializerList;
    list->Add(MakePropertyInitializer(InitPreferenceDefaults));
    list->Add(MakeUnitConstantsInitializer());
    list->Add(MakeFrameworkConstantsInitializer());
    list->Add(MakeDefaultOutputSettingsInitializer());
    list->Add(MakeFilterInitializer());
    return list;
  }();
  return initializers;
}
