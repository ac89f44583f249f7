#include "export/output_file_plan.h"

#include <algorithm>

#include "export/file_name_builder.h"
#include "export/file_name_clashes.h"
#include "export/numbering.h"
#include "foundation/file_exceptions.h"
#include "foundation/files/file_name_rules.h"
#include "foundation/files/file_system.h"
#include "foundation/text/native_text.h"
#include "foundation/text/text_editing.h"
#include "html/page/page_slices.h"
#include "html/page/side_files.h"
#include "html/text/escaping.h"
#include "html/text/output_paths.h"
#include "target_settings/target_settings.h"
#include "webdoc/image_doc_data.h"
#include "webdoc/slices/slice_name_helper.h"

namespace {

constexpr int kMaxRenamings = 999;
const NanoTrellis::StringKey kSpacerName("$$$/Html/SinglePixelGifName=spacer");

bool IsSliced(const CImageDocData& document) { return document.GetSliceLists().GetAllCells().size() > 1; }

PlannedFile MakePlannedFile(std::u16string_view name) {
  SplitName split = SplitFileName(name);
  return {std::move(split.base), std::move(split.extension)};
}

}  // namespace

OutputFilePlan::OutputFilePlan(const Vireo::TargetGenerationContext& context, const HTMLSettings& settings,
                               const ExportChoice& choice, const FilePath& page_path)
    : settings_(settings),
      folder_(context.GetDestination().GetParentDirectory(), settings.file_saving,
              choice.write_html || IsSliced(context.GetImageDocData())) {
  const PlannedFiles files = PlanFiles(context, choice);
  // A page that is written alone shows the images that are there.
  AssignPaths(files, choice.write_images && AvoidsExistingFiles(settings.file_saving), page_path);
  AssignXmpPaths(context.GetImageDocData().GetOutputSettings().metadata);
  MakePageReferences(files);
}

OutputFilePlan::PlannedFiles OutputFilePlan::PlanFiles(const Vireo::TargetGenerationContext& context,
                                                       const ExportChoice& choice) const {
  const CImageDocData& document = context.GetImageDocData();
  const std::u16string file_name = NativeToWString(context.GetDestination().GetName());
  const std::u16string document_name = StripExtension(file_name);
  const std::vector<Vireo::Slice> slices = MakeSliceListForSave(document.GetSliceLists(), file_name, choice.slices);
  const HTMLBackgroundSettings& background = document.GetOutputSettings().background;
  PlannedFiles files;

  const FilePath background_image = choice.write_html ? FindBackgroundImage(background) : FilePath();
  if (!background.use_image_as_background && settings_.file_saving.copy_background && !background_image.IsEmpty()) {
    files[BackgroundFileKey()] = MakePlannedFile(NativeToWString(background_image.GetName()));
  }
  if (choice.write_html && NeedsSpacerImage(settings_, document.GetSliceLists(), slices, choice.slices)) {
    files[SpacerFileKey()] = {NanoTrellis::LocalizeStringKey(kSpacerName).UTF16(), u".gif"};
  }

  const Vireo::ImageDocDataSliceNameHelper names(document);
  int32_t number = 1;
  for (const Vireo::Slice& slice : slices) {
    if (slice.GetType() == ESliceType::kNoImage && (IsSliced(document) || choice.write_html)) continue;
    const FileFormat format = document.GetTargetSettings(slice.GetGroupID()).file_format;
    PlannedFile& file = files[{slice, kDocumentFrameSet}];
    if (IsSliced(document)) {
      file = MakePlannedFile(
          BuildFileName({slice.GetName(names).UTF16(), document_name, format, number++}, settings_.file_saving));
    } else if (choice.write_html) {
      file = {document_name, MakeFormatExtension(format, settings_.file_saving.use_long_extensions)};
    } else {
      file = MakePlannedFile(file_name);  // as it was typed
    }
  }
  return files;
}

void OutputFilePlan::AssignPaths(const PlannedFiles& files, bool avoid_existing, const FilePath& page_path) {
  const int32_t numbering = GetNumbering(settings_.file_saving);
  const std::vector<std::pair<OutputFileKey, PlannedFile>> list(files.begin(), files.end());
  const bool is_beside_page = !page_path.IsEmpty() && page_path.GetParentDirectory() == folder_.GetPath();
  for (int renaming = 0; renaming <= kMaxRenamings; ++renaming) {
    const auto make_path = [&](size_t index, int number) {
      const PlannedFile& file = list[index].second;
      return MakeOutputFilePath(folder_.GetPath(), file.base_name,
                                MakeNumberSuffix(number, numbering) + MakeNumberSuffix(renaming, numbering),
                                file.extension, settings_.file_saving.name_compatibility);
    };
    // The page, whose name is settled, stands behind the images.
    const std::vector<int> numbers = NumberEqualNames(list.size() + is_beside_page, [&](size_t index, int number) {
      const FilePath path = index < list.size() ? make_path(index, number) : page_path;
      return ToLowerString(NativeToWString(path.GetName()));
    });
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
  std::vector<FilePath> taken;
  for (auto& [key, file] : files_to_write_) {
    if (IsSideFile(key)) continue;
    const std::string name = file.path.GetName();
    const size_t dot = name.rfind('.');
    file.xmp_path = FilePath(folder_.GetPath(), (dot == 0 ? name : name.substr(0, dot)) + extension);
    if (std::find(taken.begin(), taken.end(), file.xmp_path) != taken.end()) {
      file.xmp_path = FilePath(folder_.GetPath(), SanitizeName(name, extension.size()) + extension);
    }
    taken.push_back(file.xmp_path);
  }
}

void OutputFilePlan::MakePageReferences(const PlannedFiles& files) {
  const auto make_url = [&](const FilePath& path) {
    if (path.IsEmpty()) return std::u16string();
    return MakeFileURL(folder_.GetURLPrefix() + NativeToWString(path.GetName()), settings_);
  };
  std::vector<std::u16string> identifiers;
  for (const auto& [key, file] : files) identifiers.push_back(MakeScriptIdentifier(file.base_name));
  constexpr int32_t kThreeDigits = 4;
  const auto make_name = [&](size_t index, int number) {
    const std::u16string suffix = MakeNumberSuffix(number, kThreeDigits);
    return identifiers[index] + (suffix.empty() ? suffix : suffix.substr(1));  // a hyphen would end the identifier
  };
  const std::vector<int> numbers = NumberEqualNames(identifiers.size(), make_name);
  size_t index = 0;
  for (const auto& [key, file] : files_to_write_) {
    page_references_[key] = {make_name(index, numbers[index]), make_url(file.path), make_url(file.xmp_path)};
    ++index;
  }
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
