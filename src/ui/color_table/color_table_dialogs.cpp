#include "ui/color_table/color_table_dialogs.h"

#include "document/host_services.h"
#include "document/settings/color_table_provider.h"
#include "formats/color_table_file.h"
#include "foundation/files/app_folders.h"
#include "framework/dialogs/files/file_dialogs.h"

using NanoTrellis::UnicodeString;

namespace {

constexpr uint32_t kColorTableType = FourCC("7QCT"), kSwatchType = FourCC("7QCO");

bool ChoosePaletteToSave(FilePath& file, const FileTypeFilter& type, const char* name, const char* title,
                         const DirectoryPath& folder) {
  int32_t type_index = 0;
  return ChooseFileToSaveWithTypes(file, type_index, {&type, 1}, NanoTrellis::LocalizeStringKey(name), FourCC("ctbo"),
                                   title, folder);
}

}  // namespace

DirectoryPath GetColorTableFolder() {
  return ThrowIfNull(HostServices::GetInstance())->GetOptimizedColorsFolder(false);
}

bool OpenColorTableDialog(const KVXText& title, const DirectoryPath& folder, FilePath& file) {
  const FileTypeFilter types[] = {
      {"$$$/ColorTable/VandelCT=Vandel Color Table File", kColorTableType, UnicodeString(u"act")},
      {"$$$/ColorTable/VandelSwatch=Vandel Swatch File", kSwatchType, UnicodeString(u"aco")},
      {"$$$/ColorTable/RIFFPalette=RIFF Palette File", FourCC("PAL "), UnicodeString(u"pal")},
      {"$$$/Format/GIF=GIF", FourCC("GIFf"), UnicodeString(u"gif")}};
  return ChooseFileToOpen(file, types, FourCC("ctbi"), title, folder);
}

bool SaveColorTable(const ColorTable& colors) {
  FilePath file;
  if (!ChoosePaletteToSave(file,
                           {"$$$/ColorTable/CoppiceCT=Orvane Color Table File", kColorTableType, UnicodeString(u"act")},
                           "$$$/ColorTable/SaveDefaultName=table.act", "$$$/ColorTable/SaveTitle=Save Color Table",
                           GetColorTableFolder()))
    return false;
  SaveColorTableFile(file, colors);
  if (CCLUTJuggler* palettes = CCLUTJuggler::Instance()) palettes->AddSavedFile(file);
  return true;
}

bool SaveSwatches(std::span<const NativeQuad> colors) {
  FilePath file;
  if (!ChoosePaletteToSave(
          file, {"$$$/ColorTable/VandelSwatchFile=Vandel Swatch File", kSwatchType, UnicodeString(u"aco")},
          "$$$/ColorTable/SaveSwatchDefaultName=Swatches.aco", "$$$/ColorTable/SaveSwatchTitle=Save Swatches",
          GetColorSwatchesFolder(ThrowIfNull(HostServices::GetInstance())->GetHostFolder(), false)))
    return false;
  SaveSwatchFile(colors, file);
  return true;
}
