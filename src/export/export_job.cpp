#include "export/export_job.h"

#include "export/target_exporter.h"
#include "export/whole_file.h"
#include "foundation/text/native_text.h"
#include "foundation/text/text_editing.h"
#include "framework/core/progress_scope.h"
#include "html/page/hot_spot_lookups.h"
#include "html/page/side_files.h"
#include "html/text/output_paths.h"
#include "html/tree/element_names.h"
#include "html/tree/html_writer.h"
#include "webdoc/image_doc_data.h"

namespace {

constexpr double kEndOfImages = 0.99;  // of the progress

FilePath MoveInto(const DirectoryPath& folder, const FilePath& path) {
  return path.IsEmpty() ? path : FilePath(folder, path.GetName());
}

}  // namespace

void ExportJob::WriteInto(const DirectoryPath& folder, LProgressScope& progress) {
  {
    LProgressScope images(&progress, kEndOfImages, progress.GetMessage());
    WriteImages(folder, images);
  }
  LProgressScope pages(&progress, 1, progress.GetMessage());
  WriteHtml(folder, pages);
}

Vireo::UTreeElement ExportJob::WriteAllButPage(LProgressScope& progress) {
  WriteImages(destination_.GetParentDirectory(), progress);
  return BuildPageTree(destination_.GetParentDirectory());
}

void ExportJob::WritePlannedImages(Vireo::TargetGenerationContext& context, const OutputFilePlan& plan,
                                   CTargetManager& manager, const DirectoryPath& folder, LProgressScope& progress) {
  OutputFilePlan::Files files = plan.GetFilesToWrite();
  if (files.empty()) return;
  if (hook_) hook_->WillWriteImages(files);
  const OutputFolder images = plan.GetFolder().SeenFrom(folder);
  images.Create();
  for (auto& [key, file] : files)
    file = {MoveInto(images.GetPath(), file.path), MoveInto(images.GetPath(), file.xmp_path)};

  LProgressScope writing(&progress, 1, progress.GetMessage());
  bytes_written_ += TargetExporter(context, manager).ExportTargets(files, writing);
  for (const auto& [key, file] : files) {
    if (key == SpacerFileKey()) WriteSpacerGIF(file.path);
    if (key == BackgroundFileKey())
      CopyBackgroundImage(context.GetImageDocData().GetOutputSettings(), plan.GetFilesToWrite().at(key).path,
                          file.path);
    image_file_count_ += !OutputFilePlan::IsSideFile(key);
  }
  if (hook_) hook_->DidWriteImages(plan.GetFilesToWrite());
}

void ExportJob::AddScriptFile(Vireo::UTreeElement& page, const FilePath& page_path, const DirectoryPath& folder) const {
  Vireo::UTreeElement* head = scripts_ ? FindElement(page, Tag::kHead) : nullptr;
  if (!head) return;
  const OutputFolder images(folder, settings_.file_saving, true);
  const std::u16string name = StripExtension(NativeToWString(page_path.GetName())) + u".js";
  images.Create();
  scripts_->WriteScriptFile(FilePath(images.GetPath(), WStringToNativeString(name)), settings_);
  head->AppendText(MakeScriptSrcTag(MakeFileURL(images.GetURLPrefix() + name, settings_)));
}

void ExportJob::WritePage(const Vireo::UTreeElement& page, const FilePath& path, const DirectoryPath& folder) {
  bytes_written_ += WriteWholeFile(MoveInto(folder, path), std::endian::little,
                                   [&](SWriteStream& stream) { Vireo::WriteHtml(stream, page, settings_); });
}

FilePath ExportJob::GetMapPath(size_t document) const {
  return FilePath(destination_.GetParentDirectory(), WStringToNativeString(MakeMapFileName(destination_, document)));
}

void ExportJob::WriteMapFile(std::u16string_view text, const DirectoryPath& folder, size_t document) {
  if (text.empty()) return;
  bytes_written_ += WriteWholeFile(MoveInto(folder, GetMapPath(document)), std::endian::little,
                                   [&](SWriteStream& stream) { stream.WriteCString(WStringToNativeString(text)); });
}
