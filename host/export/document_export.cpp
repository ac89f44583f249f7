#include "host/export/document_export.h"

#include <list>

#include "host/suites/procedures.h"

namespace fs = std::filesystem;

namespace {

// The plug-in names its records from the other end.
constexpr VDCode kOptimizationRecord = VD_CODE('t', 'p', 'o', 'm');
constexpr VDCode kOutputRecord = VD_CODE('t', 'e', 's', 'm');

// The document as a plug-in sees it. The record points into this object, so it stays where it is.
class ExportRecord {
 public:
  ExportRecord(const Session& session, const ActionDescriptor& action) {
    const Document& document = session.document;
    const Picture& picture = document.frames[0].picture;
    const VDChannel* blue = AddChannel(MakePort(picture, kVDChannelBlue), kVDChannelBlue, "Blue", nullptr);
    const VDChannel* green = AddChannel(MakePort(picture, kVDChannelGreen), kVDChannelGreen, "Green", blue);
    document_.composite = AddChannel(MakePort(picture, kVDChannelRed), kVDChannelRed, "Red", green);
    if (document.has_transparency)
      document_.transparency =
          AddChannel(MakePort(picture, kVDChannelTransparency), kVDChannelTransparency, "Transparency", nullptr);
    for (auto alpha = document.alphas.rbegin(); alpha != document.alphas.rend(); ++alpha) {
      document_.alphas = AddChannel({alpha->mask.samples.data(), 1}, 0, alpha->name.c_str(), document_.alphas);
      channels_.back().alpha_id = alpha->id;
    }
    profile_.bytes = document.profile;
    parameters_.descriptor = MakeHandle(WriteDescriptor(action));
    Fill(document);
  }

  ~ExportRecord() {
    if (parameters_.descriptor != recorded_from_) kHandleProcs.Dispose(recorded_from_);
    kHandleProcs.Dispose(parameters_.descriptor);
  }
  ExportRecord(const ExportRecord&) = delete;
  ExportRecord& operator=(const ExportRecord&) = delete;

  VDExportRecord& record() { return record_; }

  // What the plug-in recorded; empty when it left the old recording.
  ActionDescriptor GetRecorded() const {
    if (parameters_.descriptor == recorded_from_ || parameters_.descriptor == nullptr) return {};
    return ReadDescriptor(parameters_.descriptor->bytes);
  }

 private:
  const VDChannel* AddChannel(const VDChannelPortBody& port, int32_t type, const char* name, const VDChannel* next) {
    VDChannelPort stored = &ports_.emplace_back(port);
    return &channels_.emplace_back(VDChannel{kSizeOf<VDChannel>, 1, next, stored, type, 0, name});
  }

  void Fill(const Document& document) {
    constexpr int64_t kMemoryToAskFor = 1 << 26;
    recorded_from_ = parameters_.descriptor;
    record_.size = kSizeOf<VDExportRecord>;
    record_.version = 1;
    record_.basic_suite = &kBasicSuite;
    record_.plugin = reinterpret_cast<VDPluginReference>(this);
    record_.image_mode = kVDImageModeRGB;
    record_.image_width = document.width;
    record_.image_height = document.height;
    record_.resolution = document.resolution;
    record_.transparent_index = kVDNoTransparentIndex;
    record_.document_file_name = document.name.c_str();
    record_.document = &document_;
    record_.color_profile = document.profile.empty() ? nullptr : &profile_;
    record_.color_profile_size = int64_t(document.profile.size());
    record_.color_profile_allowed = !document.profile.empty();
    record_.requested_memory = kMemoryToAskFor;
    record_.cancel_query = []() -> int32_t { return CurrentSession().is_canceled(); };
    record_.progress = [](int64_t done, int64_t total) { CurrentSession().show_progress(done, total); };
    record_.message = [](int32_t kind, const char*, const char* text) { CurrentSession().show_message(kind, text); };
    record_.buffers = &kBufferProcs;
    record_.handles = &kHandleProcs;
    record_.properties = &kPropertyProcs;
    record_.resources = &kResourceProcs;
    record_.channels = &kChannelProcs;
    record_.descriptor_parameters = &parameters_;
  }

  std::list<VDChannelPortBody> ports_;
  std::list<VDChannel> channels_;
  VDDocument document_ = {kSizeOf<VDDocument>, 1, nullptr, nullptr, nullptr};
  VDHandleBody profile_;
  VDDescriptorParameters parameters_ = {kSizeOf<VDDescriptorParameters>, 1, kVDPlaySilently, 0, nullptr};
  VDHandle recorded_from_ = nullptr;
  VDExportRecord record_ = {};
};

void PutDestination(ActionDescriptor& action, const fs::path& folder, const std::string& file_name) {
  action.Put(export_terms::kDestinationIsFolder, file_name.empty());
  action.Put(export_terms::kDestination, MakeAlias(fs::absolute(folder / file_name).native()));
}

// A recording can also just store settings in the document.
bool MustWriteFiles(const ActionDescriptor& action) {
  const ActionValue save = Enumerated{export_terms::kOperationType, export_terms::kOperations[0].id};
  return *action.Find(export_terms::kOperation) == save;
}

// Stored settings of each slice go before recorded ones. They step back when the command line asks for others, unless
// these are to be stored as well.
void PrepareRecords(Document& document, const ExportRequest& request, const ActionDescriptor& action) {
  if (request.settings.AsksForTargetSettings() && MustWriteFiles(action)) document.records.erase(kOptimizationRecord);
  if (request.output.IsEmpty()) return;
  std::vector<Bytes>& records = document.records[kOutputRecord];
  records.resize(1);
  records[0] = request.output.ApplyTo(records[0]);
}

std::string DescribeResult(int16_t result) {
  switch (result) {
    case kVDResultMemoryFull:
      return "there is not enough memory";
    case kVDResultCanceled:
      return "nothing was saved";
    default:
      return "the export failed (" + std::to_string(result) + ")";
  }
}

int16_t CallPlugin(VDEntryPoint plugin, VDExportRecord& record) {
  intptr_t data = 0;
  int16_t result = kVDResultDone;
  for (int16_t selector : {kVDSelectorPrepare, kVDSelectorStart, kVDSelectorContinue, kVDSelectorFinish}) {
    plugin(selector, &record, &data, &result);
    if (result != kVDResultDone) break;
  }
  return result;
}

// Only the plug-in knows the settings that the document has stored, and so whether the profile would get lost.
int ChooseConversion(const Document& document, const ExportRequest& request) {
  if (request.convert_to_srgb) return *request.convert_to_srgb;
  return document.profile.empty() ? 0 : kVDConvertUnlessEmbedded;
}

// Messages speak of the place that the user knows.
std::string Replace(std::string text, const std::string& from, const std::string& to) {
  for (size_t at = 0; (at = text.find(from, at)) != text.npos; at += to.size()) text.replace(at, from.size(), to);
  return text;
}

}  // namespace

ExportResult ExportDocument(VDEntryPoint plugin, Document& document, const ExportRequest& request,
                            const ExportWatcher& watcher, OutputFiles& output) {
  ActionDescriptor action = request.settings.MakeAction(document);
  std::optional<StagingFolder> staging;
  if (MustWriteFiles(action)) staging.emplace(fs::absolute(request.folder));
  const fs::path folder = staging ? staging->path() : request.folder;
  PrepareRecords(document, request, action);
  PutDestination(action, folder, request.file_name);

  std::string errors;
  Session session{.document = document,
                  .crop_frames = request.crop_frames,
                  .remove_redundant_pixels = request.remove_redundant_pixels,
                  .convert_to_srgb = ChooseConversion(document, request),
                  .applies_recorded_settings =
                      request.settings.HasTargetSettings() || !document.records.contains(kOptimizationRecord),
                  .is_canceled = watcher.is_canceled};
  session.show_progress = [&](int64_t done, int64_t total) {
    if (total > 0) watcher.show_progress(double(done) / double(total));
  };
  session.show_message = [&](int32_t kind, const std::string& message) {
    const std::string text = Replace(message, folder, request.folder);
    if (kind != kVDMessageError) return watcher.show_warning(text);
    errors += (errors.empty() ? "" : " ") + text;
  };
  TakeRecords(session);
  ExportRecord record(session, action);
  int16_t result;
  {
    const SessionScope scope(session);
    result = CallPlugin(plugin, record.record());
  }
  StoreRecords(session);

  if (result == kVDResultCanceled && watcher.is_canceled()) throw Canceled();
  if (result != kVDResultDone && errors.empty()) errors = DescribeResult(result);
  if (!errors.empty()) throw Failure(document.name + ": " + errors);
  ExportResult done{{}, record.GetRecorded()};
  if (staging) done.files = output.Accept(*staging, request.folder, request.output.IsChosen("image-folder"));
  if (staging && done.files.empty()) throw Failure(document.name + ": nothing was saved");
  if (done.recorded.size() > 0) PutDestination(done.recorded, request.folder, request.file_name);
  return done;
}
