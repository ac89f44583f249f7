/*
 * Chooses where the page goes by trying the user's name with ever higher numbers until the
 * settings accept the path. The folder is kept, while the typed extension gives way to the one for
 * pages.
 */
#include "export/page_path.h"

#include <algorithm>

#include "export/numbering.h"
#include "foundation/files/file_system.h"
#include "foundation/text/native_text.h"
#include "foundation/text/text_editing.h"
#include "html/text/output_paths.h"

namespace {

// The first component that speaks of the extension says how it is spelled.
bool HasUpperCaseExtension(const FileNameComponents& components) {
  const auto found = std::find_if(components.begin(), components.end(), [](const FileNameComponent& component) {
    return component.GetType() == EFileNameComponent::kLowerExtension ||
           component.GetType() == EFileNameComponent::kUpperExtension;
  });
  // Without an extension component the search stops at end(), which counts as lower case.
  return found != components.end() && found->GetType() == EFileNameComponent::kUpperExtension;
}

}  // namespace

FilePath PlanPagePath(const FilePath& destination, const HTMLSettings& settings) {
  const FileSavingSettings& saving = settings.file_saving;
  std::u16string extension = u'.' + GetHTMLExtension(settings.use_long_html_extension);
  if (HasUpperCaseExtension(saving.html_names)) extension = ToUpperString(extension);
  const std::u16string base = StripExtension(NativeToWString(destination.GetName()));
  for (int32_t number = 0;; ++number) {
    const FilePath path =
        MakeOutputFilePath(destination.GetParentDirectory(), base, MakeNumberSuffix(number, GetNumbering(saving)),
                           extension, saving.name_compatibility);
    // Settings that replace existing files leave on the first round, with number 0; the disk is
    // asked only when a free name is wanted.
    if (!AvoidsExistingFiles(saving) || !Exists(path)) return path;
  }
}
