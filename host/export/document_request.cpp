#include "host/export/document_request.h"

#include <algorithm>
#include <cmath>

#include "host/actions/term_values.h"
#include "host/documents/document_file.h"
#include "host/documents/stored_background.h"

namespace fs = std::filesystem;

namespace {

// Pictures keep their proportions. Both sides together are a frame, into which small ones fit as they are.
void ScaleToPixels(const Document& document, ExportSettings& settings) {
  const int32_t* width = std::get_if<int32_t>(settings.Find(kTextKeyWidth));
  const int32_t* height = std::get_if<int32_t>(settings.Find(kTextKeyHeight));
  if (width == nullptr && height == nullptr) return;
  const double across = width == nullptr ? 0 : 100.0 * *width / document.width;
  const double down = height == nullptr ? 0 : 100.0 * *height / document.height;
  const bool is_frame = width != nullptr && height != nullptr;
  const double scale = is_frame ? std::min({across, down, 100.0}) : std::max(across, down);
  settings.AskForScale(scale, scale);
}

bool IsNameForSlices(const DocumentRequest& request, const Document& document) {
  const bool is_asked = !request.asked.out.empty() && !request.file_name.empty() && request.asked.name_owner.empty();
  return is_asked && IsCut(document) && request.settings.WritesFiles() && !IsPageName(request.file_name);
}

// This happens to a drawing that is exported beside itself. The images of pages lie in a folder of their own, unless
// the user wants another.
bool WouldReplaceSourceAsPNG(const DocumentRequest& request, const Document& document, const OutputFiles& output) {
  const bool lies_apart = request.settings.WritesPage() && !request.asked.output.IsChosen("image-folder");
  return request.file_name.empty() && !IsCut(document) && !lies_apart &&
         output.IsSource(request.asked.folder / NameResult(document.name, ".png"));
}

SaveRules MakeRules(const DocumentRequest& request, const Document& document) {
  const ExportRequest& asked = request.asked;
  SaveRules rules{.is_place_named = !asked.out.empty(),
                  .is_image_folder_chosen = request.follows_window || asked.output.IsChosen("image-folder")};
  // Images of slices have names of their own.
  const bool is_named = request.settings.WritesPage() || !IsCut(document);
  if (is_named && !asked.output.IsChosen("name-rules")) rules.typed_name = request.file_name;
  if (asked.IsNameOfOther(document.name)) rules.reserved_file = (asked.folder / asked.file_name).lexically_normal();
  return rules;
}

}  // namespace

DeepColors GetDeepColors(const ExportRequest& request) {
  if (request.convert_to_srgb == 0) return DeepColors::kKeepSpace;
  const std::optional<bool> embeds_profile = request.settings.EmbedsProfile();
  if (!embeds_profile) return DeepColors::kAsStored;
  return *embeds_profile ? DeepColors::kKeepSpace : DeepColors::kBecomeSRGB;
}

void PrepareDocument(Document& document, const ExportRequest& request, const ExportWatcher& watcher) {
  if (!request.output.IsChosen("background-image")) FindBackground(document, document.GetSource().parent_path());
  for (const std::string& warning : document.warnings) watcher.show_warning(warning);
  document.loops = request.loops.value_or(document.loops);
  for (Frame& frame : document.frames) frame.delay = request.delay.value_or(frame.delay);
}

void RecordPixels(const Document& document, const ExportSettings& settings, EditorDescriptor& recorded) {
  constexpr double kRounding = 0.51;  // to whole pixels
  const auto is_changed = [&](int side, Key scale) {
    const double asked = GetScaledSide(side, settings.GetAsked().Find(scale));
    return std::abs(asked - GetScaledSide(side, recorded.Find(scale))) > kRounding;
  };
  if (is_changed(document.width, kVDKeyHorizontalScale) || is_changed(document.height, kVDKeyVerticalScale)) return;
  for (Key key : {kTextKeyWidth, kTextKeyHeight})
    if (const ActionValue* pixels = settings.Find(key)) recorded.Put(key, *pixels);
}

DocumentRequest MakeWindowRequest(const ExportRequest& asked, const Document& document, const ExportWatcher& watcher) {
  DocumentRequest request{.asked = asked,
                          .settings = asked.settings,
                          .output = asked.output,
                          .file_name = asked.GetFileName(document.name),
                          .rules = {.is_place_named = true,  // the user is asked
                                    .is_image_folder_chosen = asked.output.IsChosen("image-folder"),
                                    .followers = asked.followers},
                          .updates_file = asked.UpdatesFile(document.GetSource(), true)};
  ExportSettings& settings = request.settings;
  try {
    ScaleToPixels(document, settings);
    settings.CheckSize(document);
    const std::string warning = settings.CheckSlices(document);
    if (!warning.empty()) watcher.show_warning(warning);
  } catch (const Failure& failure) {
    throw Failure(document.GetSource().string() + ": " + failure.what());
  }
  if (!asked.page_extension.empty()) request.output.Suggest("page-extension", asked.page_extension);
  // A recording holds the settings of one slice, which aren't meant for all. With a new format no slice keeps its own.
  const bool has_settings = HasStoredSettings(document) || asked.model.has_different_slices;
  const bool keeps_slices =
      settings.WritesFiles() && has_settings && IsCut(document) && settings.GetAsked().Find(kVDKeyFormat) == nullptr;
  request.passes_over_recording = keeps_slices && settings.PassOverRecordedTargetSettings();
  return request;
}

DocumentRequest MakeDocumentRequest(const ExportRequest& asked, const Document& document, const OutputFiles& output,
                                    const ExportWatcher& watcher) {
  DocumentRequest request = MakeWindowRequest(asked, document, watcher);
  ExportSettings& settings = request.settings;
  request.updates_file = asked.UpdatesFile(document.GetSource(), false);
  std::string& name = request.file_name;
  const std::string source = document.GetSource().string();
  if (settings.WritesFiles() && !fs::is_directory(asked.folder))
    throw Failure(source + ": the folder " + asked.folder.string() + " is gone");
  // A recorded name may have the end of another format than was asked for beside it, or chosen in the window.
  const std::string_view extension = name.empty() || IsPageName(name) ? "" : settings.GetExtensionFor(document);
  if (GetFormatOfExtension(extension) != GetFormatOfExtension(GetLowerExtension(name)))
    name = fs::path(name).replace_extension(extension);
  if (IsNameForSlices(request, document))
    throw Failure(source + ": its slices become images with names of their own, so there would be no " + name +
                  ": choose a folder with --out");
  // A picture that has a name lies there, and not in the folder for a page's images.
  if (settings.WritesPage() && !IsCut(document) && !name.empty() && !IsPageName(name))
    request.output.Suggest("image-folder", "none");
  if (WouldReplaceSourceAsPNG(request, document, output)) settings.AvoidPNG8();
  request.follows_window = !document.records.contains(kOutputRecord) && asked.model.records.contains(kOutputRecord);
  request.rules = MakeRules(request, document);
  return request;
}
