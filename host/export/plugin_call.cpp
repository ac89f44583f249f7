#include "host/export/plugin_call.h"

#include <list>

#include "api/export_terms.h"
#include "host/documents/stored_background.h"
#include "host/suites/procedures.h"

namespace fs = std::filesystem;

namespace {

constexpr VDCode kResamplingRecord = VD_CODE('w', 'm', 't', 'm');  // "mtmw" to the plug-in

// The document as a plug-in sees it. The record points into this object, so it stays where it is.
class ExportRecord {
 public:
  ExportRecord(const Session& session, const EditorDescriptor& action) {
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
    if (session.save != nullptr) record_.save = &kSaveProcs;
    if (session.window != nullptr) OfferWindow();
  }

  ~ExportRecord() {
    if (parameters_.descriptor != recorded_from_) kHandleProcs.Dispose(recorded_from_);
    kHandleProcs.Dispose(parameters_.descriptor);
  }
  ExportRecord(const ExportRecord&) = delete;
  ExportRecord& operator=(const ExportRecord&) = delete;

  VDExportRecord& record() { return record_; }

  // What the plug-in recorded; empty when it left the old recording.
  EditorDescriptor GetRecorded() const {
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

  void OfferWindow() {
    parameters_.play = kVDPlayWithDialog;
    record_.color_services = AnswerColorRequest;
    record_.display_pixels = DisplayPixels;
  }

  std::list<VDChannelPortBody> ports_;
  std::list<VDChannel> channels_;
  VDDocument document_ = {kSizeOf<VDDocument>, 1, nullptr, nullptr, nullptr};
  VDHandleBody profile_;
  VDDescriptorParameters parameters_ = {kSizeOf<VDDescriptorParameters>, 1, kVDPlaySilently, 0, nullptr};
  VDHandle recorded_from_ = nullptr;
  VDExportRecord record_ = {};
};

// The property tells of one selected slice only.
EditorDescriptor AddSelectedSlices(EditorDescriptor action, const Document& document) {
  const ActionValue* named = action.Find(kVDKeySelectedSlices);
  if (named != nullptr && *named != ActionValue(ActionList())) return action;
  ActionList selected;
  for (const Slice& slice : document.slices)
    if (slice.is_selected) selected.emplace_back(slice.id);
  if (!selected.empty()) action.Put(kVDKeySelectedSlices, selected);
  return action;
}

}  // namespace

PluginAnswer CallPlugin(VDEntryPoint plugin, Session& session, const EditorDescriptor& action) {
  TakeRecords(session);
  ExportRecord record(session, AddSelectedSlices(action, session.document));
  intptr_t data = 0;
  int16_t result = kVDResultDone;
  {
    const SessionScope scope(session);
    for (int16_t selector : {kVDSelectorPrepare, kVDSelectorStart, kVDSelectorContinue, kVDSelectorFinish}) {
      plugin(selector, &record.record(), &data, &result);
      if (result != kVDResultDone) break;
    }
  }
  StoreRecords(session);
  return {result, record.GetRecorded(), record.record().document_changed != 0};
}

std::string DescribeResult(int16_t result) {
  if (result == kVDResultMemoryFull) return "there is not enough memory";
  if (result == kVDResultCanceled) return "nothing was saved";
  return "the export failed (" + std::to_string(result) + ")";
}

void PutDestination(EditorDescriptor& action, const fs::path& folder, const std::string& file_name) {
  action.Put(kVDKeyDestinationIsFolder, file_name.empty());
  action.Put(kVDKeyDestination, MakeAlias(fs::absolute(folder / file_name).native()));
}

void PutOutputSettings(Document& document, const OutputChoices& output) {
  if (output.IsEmpty()) return;
  std::vector<Bytes>& records = document.records[kOutputRecord];
  records.resize(1);
  records[0] = output.ApplyTo(records[0]);
}

void AddMissingRecords(DocumentRecords& records, const DocumentRecords& model) {
  if (model.contains(kResamplingRecord)) records.erase(kResamplingRecord);  // it comes with the model's size
  const Bytes bicubic = {0, 0, 0, 2};
  for (const auto& [type, usual] :
       {std::pair(kOutputRecord, OutputChoices().ApplyTo({})), {kResamplingRecord, bicubic}})
    records.try_emplace(type, model.contains(type) ? model.at(type) : std::vector<Bytes>{usual});
}

bool IsResampledAsInReplay(const Document& document) {
  DocumentRecords records = document.stored_records;
  AddMissingRecords(records, {});
  return !document.records.contains(kResamplingRecord) ||
         document.records.at(kResamplingRecord) == records.at(kResamplingRecord);
}
