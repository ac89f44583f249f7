/*
 * Writes a document as a web page with its images into a fresh folder, and adds a block that tells
 * the picture's facts and lists the page's source. WritePreviewPage has the export job write the
 * images and hand back the page as an element tree. CollectFacts then reads the finished job, the
 * info block is built and appended, and the page file is written last. The order counts: the byte
 * and image totals come from the job's writing, and the file has to hold the completed tree.
 */
#include "ui/output/preview/browser_preview.h"

#include "document/document_export.h"
#include "document/image_document.h"
#include "export/whole_file.h"
#include "foundation/files/unique_file.h"
#include "foundation/text/native_text.h"
#include "framework/core/progress_scope.h"
#include "html/text/output_paths.h"
#include "html/tree/html_writer.h"
#include "imaging/core/animation/animation.h"
#include "imaging/core/image/image.h"
#include "platform/lookup.h"
#include "ui/output/preview/preview_folder.h"
#include "ui/output/preview/preview_info_block.h"

namespace {

// A format that isn't in the table gives the empty string, and so an image name without an
// extension.
const char* GetPreviewExtension(FileFormat format) {
  using enum FileFormat;
  constexpr std::pair<FileFormat, const char*> kExtensions[] = {{kGIF, ".gif"},   {kJPEG, ".jpg"}, {kPNG8, ".png"},
                                                                {kPNG24, ".png"}, {kSVG, ".svg"},  {kSWF, ".swf"}};
  return platform::LookUp(kExtensions, format, "");
}

// The map is keyed by group, so slices of one group share an entry, and a later call overwrites
// what an earlier one stored for the same group.
void CollectSliceTargetSettings(const CImageDocData& data, TargetSettingsMap& targets) {
  for (const Vireo::Slice& slice : data.GetSliceLists().GetAllCells())
    targets[slice.GetGroupID()] = data.GetTargetSettings(slice.GetGroupID());
}

// Gives one size per group in the map's order, or nothing at all as soon as one group is neither
// GIF nor PNG-8. The targets must not be empty, because the first one's key is read. The settings
// are a local copy, so setting the targets doesn't change the document's own.
std::vector<size_t> GetPaletteSizes(CImageDocument& document, const TargetSettingsMap& targets) {
  COptimizationSettings settings = document.GetOptimizationSettings();
  for (const auto& [group, target] : targets) {
    if (target.file_format != FileFormat::kGIF && target.file_format != FileFormat::kPNG8) return {};
    settings.SetTargetSettings(target, group);
  }
  if (document.IsTargetUnavailable(settings, targets.begin()->first)) return {};
  std::vector<size_t> sizes;
  for (const auto& [group, target] : targets)
    sizes.push_back(size_t(document.GetColorTable(settings, group).GetCount()));
  return sizes;
}

// Called once the job has written its images, and nothing else.
PreviewFacts CollectFacts(CImageDocument& document, ExportJob& job) {
  PreviewFacts facts;
  // Runs from the last document to the first, so that for a group found in several of them the
  // settings of the lowest index remain. With three documents the indexes are 2, 1, 0; with none
  // the body never runs.
  for (size_t i = job.GetDocumentCount(); i-- > 0;) CollectSliceTargetSettings(job.GetDocument(i), facts.targets);
  if (facts.targets.empty()) CollectSliceTargetSettings(document.GetDocData(), facts.targets);  // no layer is exported
  const GRect bounds = document.GetDocData().GetImage().GetBounds();
  facts.width = bounds.Width();
  facts.height = bounds.Height();
  facts.total_size = int64_t(job.GetBytesWritten());
  facts.image_count = job.GetImageFileCount();
  // With several slices the frame count keeps its initial value.
  if (!document.HasSeveralSlices()) facts.frame_count = document.GetAnimation().GetFrameCount();
  facts.palette_sizes = GetPaletteSizes(document, facts.targets);
  return facts;
}

}  // namespace

std::string MakePreviewImageName(FileFormat format, const std::string& page_name) {
  // For "photo.html" the last dot is at 5, which leaves "photo". Without a dot rfind gives npos
  // and the whole name stays; ".html" leaves nothing, and the localized "Untitled" steps in.
  const std::string stem = page_name.substr(0, page_name.rfind('.'));
  return (stem.empty() ? NanoTrellis::LocalizeStringKey("$$$/Untitled=Untitled").UTF8() : stem) +
         GetPreviewExtension(format);
}

FilePath WritePreviewPage(CImageDocument& document, LProgressScope& progress) {
  const HTMLSettings settings = document.GetOutputSettings().html;
  const std::string stem = GetPreviewStem(document);
  const std::string extension = WStringToNativeString(GetHTMLExtension(settings.use_long_html_extension));
  const DirectoryPath folder = MakePreviewFolder(stem);
  const FilePath page_file(folder, MakeUniqueFileName(folder, stem, extension));
  // Built from the page's final name, so that the image still matches when MakeUniqueFileName had
  // to alter the stem.
  const FilePath image_file(folder,
                            MakePreviewImageName(document.GetFirstSelectedSettings().file_format, page_file.GetName()));
  progress.SetProgress(0.15);

  LProgressScope exporting(&progress, 0.9, progress.GetMessage());
  DocumentExport planned(document, image_file, {}, DocumentExport::Metadata::kOfEachImage, exporting);
  Vireo::UTreeElement page = planned.GetJob().WriteAllButPage(exporting);

  const PreviewFacts facts = CollectFacts(document, planned.GetJob());
  const bool positioned = settings.use_css || document.GetCSSLayersSettings().enabled;
  // The block is built as an argument, before the page is changed, so the source listing shows the
  // page without the block. With CSS or CSS layers the block is placed by coordinates below the
  // picture, for which it needs the height.
  AppendInfoBlock(page, BuildInfoBlock(facts, page, settings), positioned, facts.height);
  WriteWholeFile(page_file, std::endian::little, [&](SWriteStream& stream) { WriteHtml(stream, page, settings); });
  progress.SetProgress(1);
  return page_file;
}
