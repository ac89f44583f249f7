/*
 * Decides which image files an export writes, what they are called and how the page refers to
 * them. The constructor runs three steps whose order matters: PlanFiles collects the files under
 * their keys, AssignPaths turns the names into distinct paths, and MakePageReferences reads those
 * paths to make addresses and script names. The key of slice and frame set ties the results
 * together. Later the list of files can shrink through RemoveFiles while the page references stay
 * as they are.
 */
#include "export/plan/output_file_plan.h"

#include <algorithm>

#include "export/plan/file_name_builder.h"
#include "export/plan/file_name_clashes.h"
#include "export/plan/half_transparent_images.h"
#include "export/plan/numbering.h"
#include "export/plan/rollover_files.h"
#include "foundation/file_exceptions.h"
#include "foundation/files/file_name_rules.h"
#include "foundation/files/file_system.h"
#include "foundation/text/native_text.h"
#include "foundation/text/text_editing.h"
#include "framework/core/progress_scope.h"
#include "html/builders/page_body.h"
#include "html/hot_spots/rollover_library.h"
#include "html/page/page_slices.h"
#include "html/page/side_files.h"
#include "html/text/escaping.h"
#include "html/text/output_paths.h"
#include "imaging/core/animation/animation.h"
#include "optimise/targets/target_manager.h"
#include "target_settings/target_settings.h"
#include "webdoc/image_doc_data.h"
#include "webdoc/slices/slice_name_helper.h"

namespace {

constexpr int kMaxRenamings = 999;
const NanoTrellis::StringKey kSpacerName("$$$/Html/SinglePixelGifName=spacer");

// An animation that ends would be over before it is seen.
bool NeedsPreloading(const OutputFileKey& key, const CImageDocData& document, CTargetManager& manager) {
  // A slice's own look and the side files are never preloaded.
  if (key.frame_set == kDocumentFrameSet || OutputFilePlan::IsSideFile(key)) return false;
  return document.GetAnimation().GetLoopCount(key.frame_set) == 0 ||
         manager.CountDistinctFrames(key.frame_set, key.slice.GetGroupID()) == 1;
}

using NamedFiles = std::vector<std::pair<OutputFileKey, OutputFilePlan::FileToWrite>>;

// Readers look for photo.xmp beside photo.gif. Where that name is taken within the export it becomes photo.jpg.xmp, and
// then photo.jpg-2.xmp.
FilePath MakeXmpPath(const FilePath& image, int attempt) {
  std::string name = image.GetName();
  // Only the first attempt cuts off the extension, and not from a name whose last dot comes first,
  // such as ".gif", as nothing would be left.
  if (const size_t dot = name.rfind('.'); attempt == 0 && dot != 0) name = name.substr(0, dot);
  const std::string ending = (attempt > 1 ? '-' + std::to_string(attempt) : std::string()) + ".xmp";
  return FilePath(image.GetParentDirectory(), SanitizeName(name, ending.size()) + ending);
}

void AddXmpPaths(std::set<std::u16string> taken, NamedFiles& files) {
  for (auto& [key, file] : files) {
    if (OutputFilePlan::IsSideFile(key)) continue;
    int attempt = 0;
    do {
      file.xmp_path = MakeXmpPath(file.path, attempt++);
    } while (!taken.insert(GetNameInLowerCase(file.xmp_path)).second);
  }
}

}  // namespace

bool OutputFilePlan::HasSeveralImages(const CImageDocData& document) {
  return document.HasRollovers() || document.GetSliceLists().GetAllCells().size() > 1;
}

OutputFilePlan::OutputFilePlan(const Vireo::TargetGenerationContext& context, const HTMLSettings& settings,
                               const ExportChoice& choice, const ReservedNames& reserved, CTargetManager& manager,
                               LProgressScope& progress)
    : settings_(settings),
      folder_(context.GetDestination().GetParentDirectory(), settings.file_saving,
              choice.write_html || HasSeveralImages(context.GetImageDocData())) {
  const CImageDocData& document = context.GetImageDocData();
  // Takes the progress of the second planning below, so that the caller's doesn't run twice.
  LProgressScope unheard;
  planned_ = PlanFiles(context, choice, manager, progress);
  // Names for a part come from a plan of the whole document. If only the third of three image
  // slices is saved, its number is 3 as in the full export; a plan of the part alone would count
  // it as 1.
  const bool is_part = HasSeveralImages(document) && (!choice.write_html || !choice.slices.empty());
  // A page that is written alone shows the images that are there.
  AssignPaths(is_part ? PlanFiles(context, {}, manager, unheard) : planned_,
              choice.write_images && AvoidsExistingFiles(settings.file_saving), reserved,
              document.GetOutputSettings().metadata);
  MakePageReferences(document, reserved, manager);
  progress.SetProgress(1);
}

PlannedFiles OutputFilePlan::PlanFiles(const Vireo::TargetGenerationContext& context, const ExportChoice& choice,
                                       CTargetManager& manager, LProgressScope& progress) const {
  const CImageDocData& document = context.GetImageDocData();
  const std::u16string file_name = NativeToWString(context.GetDestination().GetName());
  const std::vector<Vireo::Slice> cells = MakeSliceListForSave(document.GetSliceLists(), file_name, choice.slices);
  PlannedFiles planned;
  PlanSideFiles(document, cells, choice, planned);

  const bool has_several = HasSeveralImages(document);
  const Vireo::ImageDocDataSliceNameHelper names(document);
  FileNameInputs inputs{.slice_name = {}, .document_name = StripExtension(file_name)};
  for (const Vireo::Slice& cell : cells) {
    // A cell passed over here uses up no number. Only a single image saved without a page is
    // planned whatever its type.
    if (cell.GetType() == ESliceType::kNoImage && (has_several || choice.write_html)) continue;
    const OutputFileKey key{cell, kDocumentFrameSet};
    inputs.format = document.GetTargetSettings(cell.GetGroupID()).file_format;
    // The components name files only if there are several. A single image beside a page takes the
    // document's name with the extension of its format.
    if (has_several) {
      inputs.slice_name = cell.GetName(names).UTF16();
      planned.Add(key, BuildFileName(inputs, settings_.file_saving));
      ++inputs.number;
    } else if (choice.write_html) {
      planned.Add(
          key, {inputs.document_name, MakeFormatExtension(inputs.format, settings_.file_saving.use_long_extensions)});
    } else {
      planned.Add(key, file_name);  // as it was typed
    }
  }
  // A document with rollovers counts as having several images, so `inputs` arrives here with the
  // number after that of the last planned cell.
  if (document.HasRollovers())
    PlanRolloverFiles(context, settings_.file_saving, cells, inputs, manager, planned, progress);
  return planned;
}

void OutputFilePlan::PlanSideFiles(const CImageDocData& document, const std::vector<Vireo::Slice>& cells,
                                   const ExportChoice& choice, PlannedFiles& planned) const {
  if (choice.write_html && NeedsSpacerImage(settings_, document.GetSliceLists(), cells, choice.slices))
    planned.Add(SpacerFileKey(), {NanoTrellis::LocalizeStringKey(kSpacerName).UTF16(), u".gif"});
  const FilePath background_image = FindBackgroundImage(document.GetOutputSettings().background);
  if ((choice.write_html || HasSeveralImages(document)) && !Vireo::IsBackgroundPage(document) &&
      settings_.file_saving.copy_background && !background_image.IsEmpty())
    planned.Add(BackgroundFileKey(), NativeToWString(background_image.GetName()));
}

void OutputFilePlan::AssignPaths(const PlannedFiles& everything, bool avoid_existing, const ReservedNames& reserved,
                                 const MetadataOutputSettings& metadata) {
  const int32_t numbering = GetNumbering(settings_.file_saving);
  auto list = everything.ListInOrder();
  // Only a part may need a spacer: last, it takes no other file's name.
  for (const auto& file : planned_.ListInOrder())
    if (!everything.Has(file.first)) list.push_back(file);

  // Pages count only if they lie in the same folder; elsewhere an equal name does no harm.
  std::set<std::u16string> taken = reserved.files;
  for (const FilePath& page : reserved.pages)
    if (page.GetParentDirectory() == folder_.GetPath()) taken.insert(GetNameInLowerCase(page));
  // Each round gives all files the same extra suffix, none in round 0, until no file to be written
  // exists already.
  for (int renaming = 0; renaming <= kMaxRenamings; ++renaming) {
    const auto make_path = [&](size_t index, int number) {
      const PlannedFile& file = list[index].second;
      return MakeOutputFilePath(folder_.GetPath(), file.base_name,
                                MakeNumberSuffix(number, numbering) + MakeNumberSuffix(renaming, numbering),
                                file.extension, settings_.file_saving.name_compatibility);
    };
    // Compares the names as MakeOutputFilePath returns them, so that names which become equal only
    // there are told apart as well.
    const auto make_name = [&](size_t index, int number) { return GetNameInLowerCase(make_path(index, number)); };
    const std::vector<int> numbers =
        NumberEqualNames(list.size(), make_name, taken, std::max(1, int(reserved.files.size())));
    NamedFiles named;
    for (size_t i = 0; i < list.size(); ++i)
      named.emplace_back(list[i].first, FileToWrite{make_path(i, numbers[i]), {}});
    if (metadata.add_xmp && metadata.write_xmp_to_sidecar_files) AddXmpPaths(reserved.metadata_files, named);
    const std::map<OutputFileKey, FileToWrite> files(named.begin(), named.end());
    files_to_write_.clear();
    // A look in the part takes the path of the file that it has in the whole plan, which may
    // belong to another look. at() throws if that file got no path.
    for (const auto& [key, file] : planned_.GetFiles()) files_to_write_[key] = files.at(everything.GetFileOf(key));
    // GetExistingFiles reads files_to_write_, which must be filled before. Only files of this
    // export count, not those of slices that were not chosen.
    if (!avoid_existing || GetExistingFiles().empty()) return;
  }
  throw DuplicateNameException(folder_.GetPath().GetUnicodePath());
}

void OutputFilePlan::MakePageReferences(const CImageDocData& document, const ReservedNames& reserved,
                                        CTargetManager& manager) {
  const auto make_url = [&](const FilePath& path) {
    // Files without metadata get an empty address instead of the bare folder prefix.
    if (path.IsEmpty()) return std::u16string();
    return MakeFileURL(folder_.GetURLPrefix() + NativeToWString(path.GetName()), settings_);
  };
  const auto list = planned_.ListInOrder();
  std::vector<std::u16string> identifiers;
  for (const auto& [key, file] : list) identifiers.push_back(MakeScriptIdentifier(file.base_name));
  constexpr int32_t kThreeDigits = 4;
  const auto make_name = [&](size_t index, int number) {
    const std::u16string suffix = MakeNumberSuffix(number, kThreeDigits);
    return identifiers[index] + (suffix.empty() ? suffix : suffix.substr(1));  // a hyphen would end the identifier
  };
  // Unlike file names, these are compared with their letter case, since scripts tell it apart.
  std::set<std::u16string> taken = reserved.identifiers;
  if (document.HasRollovers()) taken.insert(std::begin(Vireo::kNamesOfScripts), std::end(Vireo::kNamesOfScripts));
  const std::vector<int> numbers = NumberEqualNames(identifiers.size(), make_name, taken);
  HalfTransparentImages half_transparent(document, manager);
  for (size_t i = 0; i < list.size(); ++i) {
    const OutputFileKey& key = list[i].first;
    const FileToWrite& file = files_to_write_.at(key);
    // The look at the pixels is costly and comes last, so it runs only for slices on a page with
    // CSS.
    const bool adds_up = settings_.use_css && !IsSideFile(key) && half_transparent.Contain(key);
    page_references_[key] = {.js_name = make_name(i, numbers[i]),
                             .url = make_url(file.path),
                             .xmp_url = make_url(file.xmp_path),
                             .preload = NeedsPreloading(key, document, manager),
                             .half_transparent = adds_up};
  }
  // Runs after the loop because the entry of the shared file must exist to be copied. That entry
  // alone decides on preloading, so the same file isn't asked for twice.
  for (const auto& [key, file] : planned_.GetShared())
    (page_references_[key] = page_references_.at(file)).preload = false;
}

bool OutputFilePlan::HasLongFileNames() const {
  // Counted in UTF-16 units with the dot: a base of 27 and ".gif" make 31 and pass, 28 are too
  // long. Numbers added against clashes are not included.
  constexpr size_t kLongestShortName = 31;
  return std::ranges::any_of(planned_.GetFiles(), [](const auto& entry) {
    return entry.second.base_name.size() + entry.second.extension.size() > kLongestShortName;
  });
}

std::vector<FilePath> OutputFilePlan::GetExistingFiles() const {
  std::vector<FilePath> existing;
  for (const auto& [key, file] : files_to_write_)
    for (const FilePath& path : {file.path, file.xmp_path})
      if (Exists(path)) existing.push_back(path);
  return existing;
}

// An image that is removed takes its metadata file out of the plan, too. If only the metadata file
// is listed, the image stays and loses its xmp_path.
void OutputFilePlan::RemoveFiles(const std::vector<FilePath>& paths) {
  const auto is_listed = [&](const FilePath& path) { return std::ranges::count(paths, path) > 0; };
  std::erase_if(files_to_write_, [&](const auto& entry) { return is_listed(entry.second.path); });
  for (auto& [key, file] : files_to_write_)
    if (is_listed(file.xmp_path)) file.xmp_path = {};
}
