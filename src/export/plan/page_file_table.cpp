/*
 * Names the pages of an export and keeps their paths apart. PlanPages lists the hot spots whose
 * selection can be shown and hands each proposed name to one PageNamer, which adds folder and
 * extension and counts up until the path is free. That namer remembers what it gave out, so the
 * order of the calls decides which page keeps the plain name. Nothing is written here; the disk is
 * only asked whether a file exists.
 */
#include "export/plan/page_file_table.h"

#include <algorithm>

#include "export/plan/file_name_builder.h"
#include "export/plan/file_name_clashes.h"
#include "export/plan/numbering.h"
#include "foundation/files/file_system.h"
#include "foundation/text/native_text.h"
#include "foundation/text/text_editing.h"
#include "html/text/output_paths.h"
#include "webdoc/hot_spots/hot_spot_states.h"
#include "webdoc/hot_spots/synthetic_states.h"
#include "webdoc/image_doc_data.h"

namespace {

// The first component that speaks of the extension says how it is spelled.
bool HasUpperCaseExtension(const FileNameComponents& components) {
  // Without such a component the answer is false, and the extension keeps the spelling that
  // GetHTMLExtension gives it.
  const auto found = std::find_if(components.begin(), components.end(), [](const FileNameComponent& component) {
    return component.GetType() == EFileNameComponent::kLowerExtension ||
           component.GetType() == EFileNameComponent::kUpperExtension;
  });
  return found != components.end() && found->GetType() == EFileNameComponent::kUpperExtension;
}

// Gives out paths beside the destination, each once.
class PageNamer {
 public:
  PageNamer(const FilePath& destination, const HTMLSettings& settings, bool upper_case)
      : folder_(destination.GetParentDirectory()),
        saving_(settings.file_saving),
        extension_(u'.' + GetHTMLExtension(settings.use_long_html_extension)) {
    if (upper_case) extension_ = ToUpperString(extension_);
  }

  FilePath Take(std::u16string_view file_name) {
    for (int32_t number = 0;; ++number) {
      const FilePath path =
          MakeOutputFilePath(folder_, StripExtension(file_name), MakeNumberSuffix(number, GetNumbering(saving_)),
                             extension_, saving_.name_compatibility);
      // The disk is asked first, so a path refused for an existing file isn't entered in taken_.
      // Names are compared in lower case, so Index.html and index.html count as the same.
      if (!(AvoidsExistingFiles(saving_) && Exists(path)) && taken_.insert(GetNameInLowerCase(path)).second)
        return path;
    }
  }

 private:
  DirectoryPath folder_;
  const FileSavingSettings& saving_;
  std::u16string extension_;
  std::set<std::u16string> taken_;
};

}  // namespace

void SetEntryPath(PageFileTable& pages, size_t index, const FilePath& path) {
  if (index < pages.size()) std::next(pages.begin(), ptrdiff_t(index))->second = path;
}

PageFileTable PlanPages(const CImageDocData& document, const FilePath& destination, const HTMLSettings& settings) {
  const std::u16string file_name = NativeToWString(destination.GetName());
  std::vector<HotSpotID> selectable = Vireo::GetHotSpotsWithSelectedStates(document);
  std::erase_if(selectable, [&](HotSpotID hot_spot) { return !document.HasHotSpot(hot_spot); });
  PageNamer namer(destination, settings, HasUpperCaseExtension(settings.file_saving.html_names));
  PageFileTable pages;
  // Takes its name before the loop, so on a clash the hot spot's page gets the number. When the
  // default hot spot is in the list this page is left out, but then the list isn't empty, and so
  // neither is the table.
  if (std::ranges::count(selectable, document.GetDefaultSelectedHotSpot()) == 0) pages[{}] = namer.Take(file_name);
  for (HotSpotID hot_spot : selectable) {
    const int32_t number = GetHotSpotNumber(document, hot_spot);
    pages[hot_spot] = namer.Take(MakePageFileName({.slice_name = {},
                                                   .document_name = file_name,
                                                   .number = number,
                                                   .trigger_name = GetHotSpotName(document, hot_spot).UTF16(),
                                                   .trigger_number = number},
                                                  settings));
  }
  return pages;
}

FilePath PlanPagePath(const FilePath& destination, const HTMLSettings& settings) {
  // A new namer has given out nothing, so only a file on disk can raise the number.
  return PageNamer(destination, settings, false).Take(NativeToWString(destination.GetName()));
}
