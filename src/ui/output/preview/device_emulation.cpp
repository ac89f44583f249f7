/*
 * Exports a document's images without a page into a new folder, and words the script that has the
 * emulator open one of them. The path from ExportImageForEmulation is meant for
 * MakeEmulationScript, which chooses the script by file format and, for SVG, by profile.
 */
#include "ui/output/preview/device_emulation.h"

#include "document/document_export.h"
#include "document/image_document.h"
#include "foundation/files/unique_file.h"
#include "html/text/emulator_scripts.h"
#include "target_settings/vector_options.h"
#include "ui/output/preview/preview_folder.h"

namespace {

// The values go to MakeEmulateVersionScript, so the order of the names, which fixes them as 0 to
// 3, matters.
enum SvgKind { kFull, kBasic, kTiny, kTinyPlus };

// Translates the dtd number of the SVG options into the kind and version for the script: 4 becomes
// kTiny with "1.2".
constexpr struct {
  int32_t dtd;
  SvgKind kind;
  const char16_t* version;
} kSvgProfiles[] = {
    {-1, kFull, u"1.0"},    {0, kFull, u"1.1"},  {1, kTiny, u"1.1"},
    {2, kTinyPlus, u"1.1"}, {3, kBasic, u"1.1"}, {4, kTiny, u"1.2"},
};

// The plan has cleaned the names, and knows the folder.
FilePath FindFirstImage(const ExportJob& job) {
  for (size_t index = 0; index < job.GetDocumentCount(); ++index) {
    for (const auto& [key, file] : job.GetPlan(index).GetFilesToWrite()) {
      // Side files are passed over, also when they come first in the plan, since the emulator is
      // to show an image.
      if (!OutputFilePlan::IsSideFile(key)) return file.path;
    }
  }
  return {};
}

}  // namespace

FilePath ExportImageForEmulation(CImageDocument& document, LProgressScope& progress) {
  // This is a copy, so the changed name rule below doesn't reach the document's settings.
  HTMLSettings settings = document.GetOutputSettings().html;
  // The file goes to no server, so its name may keep its blanks.
  settings.file_saving.name_compatibility.unix_like = false;
  const std::string stem = GetPreviewStem(document);
  const DirectoryPath folder = MakePreviewFolder(stem);
  const FilePath target(folder, MakeUniqueFileName(folder, stem, document.GetDefaultExtension().UTF8()));
  DocumentExport planned(document, target, std::move(settings), {.write_html = false},
                         DocumentExport::Metadata::kOfEachImage, progress);
  planned.GetJob().Write(progress);
  return FindFirstImage(planned.GetJob());
}

std::string MakeEmulationScript(const FilePath& file, const TargetSettings& settings) {
  const std::u16string path = file.GetUnicodePath().UTF16();
  // Only SVG needs a kind and a version; other formats are opened by path alone.
  if (settings.file_format != FileFormat::kSVG) return NanoTrellis::UnicodeString(MakeEmulateScript(path)).UTF8();
  const int32_t dtd = SVGExportOptions(settings.extra_options).dtd;
  for (const auto& profile : kSvgProfiles) {
    if (profile.dtd == dtd)
      return NanoTrellis::UnicodeString(MakeEmulateVersionScript(profile.kind, profile.version, path)).UTF8();
  }
  return {};
}
