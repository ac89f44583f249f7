#include "webdoc/output/output_settings.h"

#include "foundation/exceptions.h"
#include "foundation/text/string_key.h"

FileSavingSettings::FileSavingSettings()
    : image_subfolder_name(NanoTrellis::LocalizeStringKey("$$$/HtmlUtilities/Subfolder/Images=images")) {}

FilePath HTMLBackgroundSettings::GetImagePath() const {
  try {
    return MakeFilePath(image_path);
  } catch (const NanoTrellis::BaseException&) {
    return {};
  }
}
