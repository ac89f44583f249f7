#include "export/plan/output_file_plan.h"

#include <algorithm>

#include "export/plan/file_name_builder.h"
#include "export/plan/file_name_clashes.h"
#include "export/plan/numbering.h"
#include "export/plan/rollover_files.h"
#include "foundation/file_exceptions.h"
#include "foundation/files/file_name_rules.h"
#include "foundation/files/file_system.h"
#include "foundation/text/native_text.h"
#include "foundation/text/text_editing.h"
#include "framework/core/progress_scope.h"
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

bool HasSeveralImages(const CImageDocData& document) {
  return document.HasRollovers() || document.GetSliceLists().GetAllCells().size() > 1;
}

// An animation that ends would be over before it is seen.
bool NeedsPreloading(const OutputFileKey& key, const CImageDocData& document, CTargetManager& manager) {
  if (key.frame_set == kDocumentFrameSet || OutputFilePlan::IsSideFile(key)) return false;
  return document.GetAnimation().GetLoopCount(key.frame_set) == 0 ||
         manager.CountDistinctFrames(key.frame_set, key.slice.GetGroupID()) == 1;
}

}  // namespace

OutputFilePlan::OutputFilePlan(const Vireo::TargetGenerationContext& context, const HTMLSettings& settings,
                               const ExportChoice& choice, const ReservedNames& reserved, CTargetManager& manager,
                               LProgressScope& progress)
    : settings_(settings),
      folder_(context.GetDestination().GetParentDirectory(), settings.file_saving,
              choice.write_html || HasSeveralImages(context.GetImageDocData())) {
  const CImageDocData& document = context.GetImageDocData();
  PlanFiles(context, choice, manager, progress);
  // A page that is written alone shows the images that are there.
  AssignPaths(choice.write_images && AvoidsExistingFiles(settings.file_saving), reserved);
  AssignXmpPaths(document.GetOutputSettings().metadata);
  MakePageReferences(document, reserved, manager);
  progress.SetProgress(1);
}

void OutputFilePlan::PlanFiles(const Vireo::TargetGenerationContext& context, const ExportChoice& choice,
                               CTargetManager& manager, LProgressScope& progress) {
  const CImageDocData& document = context.GetImageDocData();
  const std::u16string file_name = NativeToWString(context.GetDestination().GetName());
  const std::vector<Vireo::Slice> cells = MakeSliceListForSave(document.GetSliceLists(), file_name, choice.slices);
  PlanSideFiles(document, cells, choice);

  const bool has_several = HasSeveralImages(document);
  const Vireo::ImageDocDataSliceNameHelper names(document);
  FileNameInputs inputs{.slice_name = {}, .document_name = StripExtension(file_name)};
  for (const Vireo::Slice& cell : cells) {
    if (cell.GetType() == ESliceType::kNoImage && (has_several || choice.write_html)) continue;
    const OutputFileKey key{cell, kDocumentFrameSet};
    inputs.format = document.GetTargetSettings(cell.GetGroupID()).file_format;
    if (has_several) {
      inputs.slice_name = cell.GetName(names).UTF16();
      planned_.Add(key, BuildFileName(inputs, settings_.file_saving));
      ++inputs.number;
    } else if (choice.write_html) {
      planned_.Add(
          key, {inputs.document_name, MakeFormatExtension(inputs.format, settings_.file_saving.use_long_extensions)});
    } else {
      planned_.Add(key, file_name);  // as it was typed
    }
  }
  if (document.HasRollovers())
    PlanRolloverFiles(context, settings_.file_saving, cells, inputs, manager, planned_, progress);
}

void OutputFilePlan::PlanSideFiles(const CImageDocData& document, const std::vector<Vireo::Slice>& cells,
                                   const ExportChoice& choice) {
  if (!choice.write_html) return;
  const HTMLBackgroundSettings& background = document.GetOutputSettings().background;
  const FilePath background_image = FindBackgroundImage(background);
  if (!background.use_image_as_background && settings_.file_saving.copy_background && !background_image.IsEmpty())
    planned_.Add(BackgroundFileKey(), NativeToWString(background_image.GetName()));
  if (NeedsSpacerImage(settings_, document.GetSliceLists(), cells, choice.slices))
    planned_.Add(SpacerFileKey(), {NanoTrellis::LocalizeStringKey(kSpacerName).UTF16(), u".gif"});
}

void OutputFilePlan::AssignPaths(bool avoid_existing, const ReservedNames& reserved) {
  const int32_t numbering = GetNumbering(settings_.file_saving);
  const std::vector<std::pair<OutputFileKey, PlannedFile>> list(planned_.GetFiles().begin(), planned_.GetFiles().end());
  std::set<std::u16string> taken = reserved.files;
  for (const FilePath& page : reserved.pages)
    if (page.GetParentDirectory() == folder_.GetPath()) taken.insert(GetNameInLowerCase(page));
  for (int renaming = 0; renaming <= kMaxRenamings; ++renaming) {
    const auto make_path = [&](size_t index, int number) {
      const PlannedFile& file = list[index].second;
      return MakeOutputFilePath(folder_.GetPath(), file.base_name,
                                MakeNumberSuffix(number, numbering) + MakeNumberSuffix(renaming, numbering),
                                file.extension, settings_.file_saving.name_compatibility);
    };
    const auto make_name = [&](size_t index, int number) { return GetNameInLowerCase(make_path(index, number)); };
    const std::vector<int> numbers =
        NumberEqualNames(list.size(), make_name, taken, std::max(1, int(reserved.files.size())));
    files_to_write_.clear();
    for (size_t i = 0; i < list.size(); ++i) files_to_write_[list[i].first].path = make_path(i, numbers[i]);
    if (!avoid_existing || GetExistingFiles().empty()) return;
  }
  throw DuplicateNameException(folder_.GetPath().GetUnicodePath());
}

// Readers look for photo.xmp beside photo.gif; where that name is taken within the export it becomes photo.jpg.xmp.
void OutputFilePlan::AssignXmpPaths(const MetadataOutputSettings& metadata) {
  if (!metadata.add_xmp || !metadata.write_xmp_to_sidecar_files) return;
  const std::string extension = ".xmp";
  std::set<std::string> taken;
  for (auto& [key, file] : files_to_write_) {
    if (IsSideFile(key)) continue;
    const std::string name = file.path.GetName();
    const size_t dot = name.rfind('.');
    file.xmp_path = FilePath(folder_.GetPath(), (dot == 0 ? name : name.substr(0, dot)) + extension);
    if (taken.contains(file.xmp_path.GetName())) {
      file.xmp_path = FilePath(folder_.GetPath(), SanitizeName(name, extension.size()) + extension);
    }
    taken.insert(file.xmp_path.GetName());
  }
}

void OutputFilePlan::MakePageReferences(const CImageDocData& document, const ReservedNames& reserved,
                                        CTargetManager& manager) {
  const auto make_url = [&](const FilePath& path) {
    if (path.IsEmpty()) return std::u16string();
    return MakeFileURL(folder_.GetURLPrefix() + NativeToWString(path.GetName()), settings_);
  };
  std::vector<std::u16string> identifiers;
  for (const auto& [key, file] : planned_.GetFiles()) identifiers.push_back(MakeScriptIdentifier(file.base_name));
  constexpr int32_t kThreeDigits = 4;
  const auto make_name = [&](size_t index, int number) {
    const std::u16string suffix = MakeNumberSuffix(number, kThreeDigits);
    return identifiers[index] + (suffix.empty() ? suffix : suffix.substr(1));  // a hyphen would end the identifier
  };
  std::set<std::u16string> taken = reserved.identifiers;
  if (document.HasRollovers()) taken.insert(std::begin(Vireo::kNamesOfScripts), std::end(Vireo::kNamesOfScripts));
  const std::vector<int> numbers = NumberEqualNames(identifiers.size(), make_name, taken);
  size_t index = 0;
  for (const auto& [key, file] : files_to_write_) {
    page_references_[key] = {make_name(index, numbers[index]), make_url(file.path), make_url(file.xmp_path),
                             NeedsPreloading(key, document, manager)};
    ++index;
  }
  for (const auto& [key, file] : planned_.GetShared())
    (page_references_[key] = page_references_.at(file)).preload = false;
}

bool OutputFilePlan::HasLongFileNames() const {
  constexpr size_t kLongestShortName = 31;
  return std::ranges::any_of(planned_.GetFiles(), [](const auto& entry) {
    return entry.second.base_name.size() + entry.second.extension.size() > kLongestShortName;
  });
}

std::vector<FilePath> OutputFilePlan::GetExistingFiles() const {
  std::vector<FilePath> existing;
  for (const auto& [key, file] : files_to_write_)
    if (Exists(file.path)) existing.push_back(file.path);
  return existing;
}

void OutputFilePlan::RemoveFiles(const std::vector<FilePath>& paths) {
  std::erase_if(files_to_write_, [&](const auto& entry) {
    return std::find(paths.begin(), paths.end(), entry.second.path) != paths.end();
  });
}
