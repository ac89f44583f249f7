#include "document/image_document.h"

#include <algorithm>

#include "document/frames_player.h"
#include "document/optimization_manager.h"
#include "document/recorded_slices.h"
#include "document/slice_preview_indicator.h"
#include "formats/format_helper.h"
#include "foundation/regions/rect_fitting.h"
#include "framework/core/progress_scope.h"
#include "framework/core/properties/property_scope.h"
#include "html/text/output_paths.h"
#include "imaging/colors/srgb_choice.h"
#include "imaging/core/animation/animation.h"
#include "imaging/core/image/image.h"
#include "imaging/persistence/image_resources.h"
#include "imaging/persistence/vm_buffer.h"
#include "platform/text/text_cutting.h"
#include "target_settings/last_used_settings.h"
#include "target_settings/settings_comparison.h"
#include "webdoc/slices/reconcile.h"
#include "webdoc/slices/slice_iterator.h"
#include "webdoc/slices/slice_transform.h"

using NanoTrellis::UnicodeString;
using Vireo::Slice;
using Vireo::SliceList;

const MessageId CImageDocument::kTargetSettingsChangedMessage = MessageFromString("Target Settings Changed");
const MessageId CImageDocument::kSliceListChangedMessage = MessageFromString("Slice List Changed");
const MessageId CImageDocument::kSliceSelectionChangedMessage = MessageFromString("Slice Selection Changed");
const MessageId CImageDocument::kSettingsRememberedMessage = MessageFromString("Settings Remembered");
const MessageId CImageDocument::kOptimizedImageValidatedMessage = MessageFromString("OptimizedImageValidated");

namespace {

CImageDocument* current_document = nullptr;

// Files are named after it, and one without a name would be hidden.
UnicodeString GetNameWithoutExtension(const ImageSource& source) {
  const std::string name = source.GetDocumentName().UTF8();
  const UnicodeString base(platform::CutExtension(name));
  return base.IsEmpty() ? NanoTrellis::LocalizeStringKey("$$$/Untitled=Untitled") : base;
}

UnicodeString GetExtension(const TargetSettings& settings) {
  return UnicodeString(GetFormatDescription(settings.file_format).extension);
}

// Of a document without any: one that covers everything.
SliceList MakeFirstSliceList(const ImageSource& source, const GRect& bounds) {
  SliceList slices;
  slices.SetBaseName(GetNameWithoutExtension(source));
  slices.SetBounds(bounds);
  return slices;
}

// The user's slices at the places that they have in another list.
SliceList MoveToPlacesOf(const SliceList& places, SliceList slices) {
  slices.SetBounds(places.GetBounds());
  for (const Slice& place : SliceIterator(places, SliceDepth::kAll, SliceMask::kNotSets)) {
    const Slice* old = slices.FindSlice(place.GetSliceID());
    if (!old || old->IsAutomatic()) continue;
    Slice moved = *old;
    moved.SetBounds(place.GetBounds());
    slices.ReplaceSliceAnywhere(moved);
  }
  slices.Update();
  return slices;
}

// Automatic slices have new IDs once they were cut anew: each is the one that lies where its middle was.
std::vector<SliceID> FindSlicesAgain(const std::vector<SliceID>& ids, const SliceList& before, const SliceList& after) {
  const double scale_x = double(after.GetBounds().Width()) / std::max(before.GetBounds().Width(), 1);
  const double scale_y = double(after.GetBounds().Height()) / std::max(before.GetBounds().Height(), 1);
  std::vector<SliceID> found;
  const auto add = [&](SliceID id) {
    if (std::ranges::count(found, id) == 0) found.push_back(id);
  };
  for (SliceID id : ids) {
    const Slice* old = before.FindSlice(id);
    if (after.ContainsSlice(id)) add(id);
    if (after.ContainsSlice(id) || !old || !old->IsAutomatic()) continue;
    const GPoint middle = CenterOf(old->GetBounds());
    const GPoint now{int32_t(middle.x * scale_x), int32_t(middle.y * scale_y)};
    for (const Slice& slice : SliceIterator(after, SliceDepth::kAll, SliceMask::kAutomatic | SliceMask::kNotNull))
      if (slice.GetBounds().Contains(now)) add(slice.GetSliceID());
  }
  return found;
}

}  // namespace

CImageDocument::CurrentDocument::CurrentDocument(CImageDocument* document)
    : before_(std::exchange(current_document, document)) {}

CImageDocument::CurrentDocument::~CurrentDocument() { current_document = before_; }

CImageDocument* CImageDocument::GetCurrent() { return current_document; }

CImageDocument::CImageDocument(ImageSource& source, FirstSettings first)
    : source_(source),
      current_(this),
      stored_(ImageDocumentRecords::Read(source)),
      first_(std::move(first)),
      interpolation_(stored_.interpolation.value_or(first_.interpolation)),
      color_profile_(source.GetColorProfile()) {
  // The slices are fitted to the image, so it must have its size before it has its pixels.
  const ImageSize size = source.GetScaledSize();
  data_.SetImage(CImage(size.width, size.height));
  TakeOverStoredSlices(stored_.slices);
  data_.SetOptimizationSettings(stored_.optimization.value_or(COptimizationSettings(first_.target)));
  // The source's palette is where its settings begin. Another reduction that has been chosen since stays.
  TargetSettings settings = GetTargetSettings(kDefaultSliceGroup);
  const bool has_palette = !stored_.optimization || settings.reduction_algorithm == ReductionAlgorithm::kCustom;
  if (const ColorTable* colors = source.GetColorTable(); colors && has_palette) {
    settings.EditPalette();
    settings.color_table = *colors;
    data_.SetTargetSettings(settings, kDefaultSliceGroup);
  }
  data_.SetOutputSettings(GetOpenedOutputSettings());
  TakeOverHotSpots();
  TakeOverColorProfile();
  source.ReadCSSLayersSettings(css_layers_settings_);
  for (int text = 0; text < int(DocText::kCount); ++text) data_.SetText(DocText(text), source.GetText(DocText(text)));
  source.DocumentDataLoaded(data_);
  FitConversion();
  data_.AddListener(this);
}

CImageDocument::~CImageDocument() = default;

void CImageDocument::TakeOverHotSpots() {
  data_.SetImageMaps(source_.GetImageMaps(), true);
  for (const auto& [slice, rollover] : source_.GetSliceRollovers()) data_.SetRollover(slice, rollover);
  for (const auto& [map, rollover] : source_.GetImageMapRollovers()) data_.SetRollover(map, rollover);
}

void CImageDocument::TakeOverColorProfile() {
  if (!color_profile_ || color_profile_->GetSize() == 0) return;
  data_.GetImageResources().Set(ResourceID::kColorProfile, VMBuffer(color_profile_->GetBytes()));
  data_.SetColorProfileSize(color_profile_->GetSize());
}

void CImageDocument::ListenToMessage(MessageId message, void* parameter) {
  if (message == CImageDocData::kSliceListChangedMessage) Tell({kSliceListChangedMessage});
  if (message == CImageDocData::kSliceSelectionChangedMessage) Tell({kSliceSelectionChangedMessage});
  if (message == kOptimizedImageValidatedMessage) BroadcastMessage(message, parameter);
}

// Colours are usually converted to sRGB unless every image carries the profile that explains them.
void CImageDocument::FitConversion() const {
  SetUsualConvertToSRGB(std::ranges::any_of(GetAllSlices(), [&](const Slice& slice) {
    return slice.GetType() != ESliceType::kNoImage && !EmbedsICCProfile(GetTargetSettings(slice.GetGroupID()));
  }));
}

// As in the document data, a listener's failure over slices leaves no other one uninformed.
void CImageDocument::Tell(const std::vector<MessageId>& messages) {
  FitConversion();
  for (SBroadcaster* broadcaster : {&early_listeners_, static_cast<SBroadcaster*>(this)}) {
    for (MessageId message : messages) {
      if (message == kTargetSettingsChangedMessage)
        broadcaster->BroadcastMessage(message, this);
      else
        broadcaster->BroadcastMessageNoThrow(message);
    }
  }
}

void CImageDocument::ChangeAtOnce(const std::function<void()>& change, std::optional<MessageId> in_any_case) {
  const SliceList slices = GetSliceLists();
  const std::vector<SliceID> selection = GetSelectedSlices();
  const COptimizationSettings settings = GetOptimizationSettings();
  {
    const StChangeListening deaf(*this, false);
    change();
  }
  std::vector<MessageId> messages;
  const auto note = [&](MessageId message, bool changed) {
    if (changed || message == in_any_case) messages.push_back(message);
  };
  note(kSliceListChangedMessage, slices != GetSliceLists());
  note(kSliceSelectionChangedMessage, selection != GetSelectedSlices());
  note(kTargetSettingsChangedMessage, settings != GetOptimizationSettings());
  Tell(messages);
}

void CImageDocument::AssignDocData(const CImageDocData& data) {
  ChangeAtOnce([&] { data_ = data; }, kTargetSettingsChangedMessage);
}

SliceList CImageDocument::ScaleToImage(const SliceList& slices) const {
  if (!source_.IsScaled()) return slices;
  return TransformSlices(slices, data_.GetImage().GetBounds(),
                         FloatMatrix::Scale(source_.GetScaleX(), source_.GetScaleY()));
}

void CImageDocument::ReloadFromHost(LProgressScope& progress, bool take_stored_slices) {
  const std::unique_ptr<CImage> image = source_.MakeImage(interpolation_, progress);
  // No progress from here on: a cancel would pass for a reload that changed nothing.
  ChangeAtOnce([&] {
    const SliceList slices = GetSliceLists();
    const std::vector<SliceID> selection = GetSelectedSlices();
    if (frames_player_) frames_player_->Stop(true);
    const int32_t frame = GetCurrentFrame(), loop = GetAnimation().GetLoopCount();
    data_.SetImage(*image);
    if (!take_stored_slices) data_.GetAnimation().SetCurrentFrame(frame);
    if (is_loop_chosen_) SetAnimationLoop(loop);
    if (frames_player_) frames_player_->SetCurrentFrame(GetCurrentFrame());
    take_stored_slices ? TakeOverStoredSlices(ImageDocumentRecords::ReadSlices(source_))
                       : TakeOverSlices(slices, selection);
    ReleaseOptimizationCaches();
  });
}

void CImageDocument::TakeOverSlices(const SliceList& before, const std::vector<SliceID>& selected_before) {
  // The slices go by way of the document's size, so that errors of rounding don't add up.
  const std::optional<SliceList> stored = ImageDocumentRecords::ReadSlices(source_);
  const SliceList places = ScaleToImage(MapSlicesToDocumentSize(before, stored, source_));
  data_.SetSliceLists(MoveToPlacesOf(places, before), true);
  SetSelectedSlices(FindSlicesAgain(selected_before, before, GetSliceLists()));
}

void CImageDocument::TakeOverStoredSlices(const std::optional<SliceList>& stored) {
  data_.SetSliceLists(stored ? ScaleToImage(*stored) : MakeFirstSliceList(source_, data_.GetImage().GetBounds()), true);
  InitSelection(true);
}

bool CImageDocument::WriteBackResources() {
  ImageDocumentRecords stored = ImageDocumentRecords::Read(source_), records;
  records.slices =
      source_.IsScaled() ? MapSlicesToDocumentSize(GetSliceLists(), stored.slices, source_) : GetSliceLists();
  records.optimization = GetOptimizationSettings();
  records.output = GetOutputSettings();
  // A method that was chosen for another picture isn't stored in one that makes no use of it.
  const bool is_used = stored_.interpolation || source_.IsScaled() || interpolation_ != first_.interpolation;
  records.interpolation = is_used ? interpolation_ : kUsualInterpolationMethod;
  const bool written = records.WriteChanges(stored, source_);
  source_.WriteCSSLayersSettings(css_layers_settings_);
  if (is_loop_chosen_) source_.WriteAnimationLoop(GetAnimation().GetLoopCount());
  return written;
}

void CImageDocument::WriteBackResourcesOrFail() {
  if (!WriteBackResources())
    NanoTrellis::ThrowOperationFailedText(
        "$$$/Err/Trimwell/SettingsNotStored=The settings could not be stored in the document.");
  BroadcastMessageNoThrow(kSettingsRememberedMessage, this);
}

COptimizationSettings CImageDocument::ReadStoredOptimizationSettings() const {
  return ImageDocumentRecords::ReadOptimization(source_).value_or(COptimizationSettings(first_.target));
}

OutputSettings CImageDocument::ReadStoredOutputSettings() const {
  return ImageDocumentRecords::ReadOutput(source_).value_or(first_.output);
}

void CImageDocument::SetSliceLists(const SliceList& slices) {
  ChangeAtOnce([&] { data_.SetSliceLists(slices, true); });
}

void CImageDocument::SetSlicesAndSettings(const SliceList& slices, const COptimizationSettings& settings,
                                          const std::vector<SliceID>& selection) {
  const auto change = [&] {
    data_.SetOptimizationSettings(settings);  // first, or new groups would get the default ones
    data_.SetSelectedSlices(selection);
    data_.SetSliceLists(slices, true);
  };
  ChangeAtOnce(change, kSliceSelectionChangedMessage);  // the selection may have other settings now
}

void CImageDocument::UpdateSliceDependents() {
  ChangeAtOnce([&] { ReconcileAfterSliceChange(data_); });
}

bool CImageDocument::GetShowAutoSlices() { return GetGlobalProperties().GetInteger("ShowAutoSlices", 0) != 0; }

bool CImageDocument::IsSliceSelected(SliceID slice) const {
  return slice != kNoSlice && std::ranges::find(GetSelectedSlices(), slice) != GetSelectedSlices().end();
}

void CImageDocument::SetSelectedSlices(const std::vector<SliceID>& slices) {
  const SliceID only_slice = GetSliceLists().GetFirstUserSliceID();
  data_.SetSelectedSlices(only_slice == kNoSlice ? slices : std::vector{only_slice});
}

void CImageDocument::SelectAllSlices(bool all) {
  std::vector<SliceID> selection;
  if (all) {
    for (const Slice& slice : SliceIterator(GetSliceLists(), SliceDepth::kAll, SliceMask::kNotSets))
      if (!slice.IsNull() || !HasSeveralSlices()) selection.push_back(slice.GetSliceID());
  }
  data_.SetSelectedSlices(selection);
}

void CImageDocument::InitSelection(bool from_host) {
  std::vector<SliceID> selected;
  if (from_host) selected = FindNamedSlices(first_.selection, GetSliceLists());
  if (from_host && selected.empty()) selected = source_.GetSelectedSlices(GetSliceLists());
  for (const Slice& slice : GetSliceLists().GetSlices())
    if (selected.empty() && !slice.IsAutomatic() && slice.IsVisible()) selected = {slice.GetSliceID()};
  SetSelectedSlices(selected.empty() ? std::vector{kNullSlice} : selected);
}

std::set<SliceGroupID> CImageDocument::GetSelectedTargetKeys() const {
  std::set<SliceGroupID> keys;
  for (SliceID id : GetSelectedSlices())
    if (const Slice* slice = GetSliceLists().FindSlice(id)) keys.insert(slice->GetGroupID());
  return keys;
}

SliceGroupID CImageDocument::GetCurrentTargetKey() const {
  const std::set<SliceGroupID> keys = GetSelectedTargetKeys();
  return keys.size() == 1 ? *keys.begin() : kDefaultSliceGroup;
}

void CImageDocument::SetTargetSettings(const TargetSettings& settings, SliceGroupID key) {
  if (GetTargetSettings(key) == settings) return;
  data_.SetTargetSettings(settings, key);
  Tell({kTargetSettingsChangedMessage});
}

TargetSettingsMap CImageDocument::GetSelectionTargetSettings() const {
  TargetSettingsMap settings;
  for (SliceGroupID key : GetSelectedTargetKeys()) settings[key] = GetTargetSettings(key);
  if (settings.empty()) settings[kDefaultSliceGroup] = GetTargetSettings(kDefaultSliceGroup);
  return settings;
}

const TargetSettings& CImageDocument::GetFirstSelectedSettings() const {
  const std::set<SliceGroupID> keys = GetSelectedTargetKeys();
  return GetTargetSettings(keys.empty() ? kDefaultSliceGroup : *keys.begin());
}

void CImageDocument::SetTargetSettingsMap(const TargetSettingsMap& settings) {
  ChangeAtOnce([&] {
    for (const auto& [key, target] : settings)
      if (GetTargetSettings(key) != target) data_.SetTargetSettings(target, key);
  });
}

void CImageDocument::SetOptimizationSettings(const COptimizationSettings& settings) {
  COptimizationSettings valid = ConformOptimizationSettings(settings, GetSliceLists());
  // Until the picture is loaded the image is only a size, and nobody knows which channels it will have.
  if (data_.GetImage().GetLayerCount() > 0) valid.ValidateZoneChannels(data_.GetImage());
  if (valid == data_.GetOptimizationSettings()) return;
  data_.SetOptimizationSettings(valid);
  Tell({kTargetSettingsChangedMessage});
}

CFramesPlayer& CImageDocument::GetFramesPlayer() {
  if (!frames_player_) {
    frames_player_ = std::make_unique<CFramesPlayer>();
    frames_player_->SetImage(&data_.GetImage());
  }
  return *frames_player_;
}

int32_t CImageDocument::GetCurrentFrame() const { return GetAnimation().GetCurrentFrame(); }

void CImageDocument::SetAnimationLoop(int32_t count, bool is_chosen) {
  is_loop_chosen_ = is_chosen;
  if (GetAnimation().GetFrameCount() > 1) GetAnimation().SetLoopCount(count);
}

bool CImageDocument::SetSourceOption(bool on, bool* was_on) {
  const bool is_on = source_.IsSourceOptionOn();
  if (was_on) *was_on = is_on;
  if (on == is_on) return true;
  if (on) return source_.TurnSourceOptionOn();
  source_.TurnSourceOptionOff();
  return true;
}

std::string CImageDocument::GetDefaultOutputName() const {
  const NanoTrellis::StringKey name("$$$/ImageDoc/SaveAs/NameTemplate=^1.^2",
                                    {{}, GetNameWithoutExtension(source_), GetExtension(GetFirstSelectedSettings())});
  return NanoTrellis::LocalizeStringKey(name).UTF8();
}

UnicodeString CImageDocument::GetDefaultFileName() const {
  return GetNameWithoutExtension(source_).UTF16() + u'.' + GetDefaultExtension().UTF16();
}

UnicodeString CImageDocument::GetDefaultExtension() const {
  if (HasSeveralSlices()) return GetHTMLExtension(GetOutputSettings().html.use_long_html_extension);
  return GetExtension(GetFirstSelectedSettings());
}

CCSSLayerInfo CImageDocument::GetCSSLayerInfo(size_t index) const {
  NanoTrellis::Require(index < css_layers_settings_.layers.size());
  return css_layers_settings_.layers[index];
}

void CImageDocument::SetCSSLayerInfo(size_t index, const CCSSLayerInfo& layer) {
  NanoTrellis::Require(index < css_layers_settings_.layers.size());
  css_layers_settings_.layers[index] = layer;
}

void CImageDocument::SaveLayerSetState() { source_.SaveLayerSetState(GetSliceLists(), GetOptimizationSettings()); }

void CImageDocument::SetActiveCSSLayerSet(const CSSLayerSet& layers) {
  if (layers == source_.GetActiveCSSLayerSet()) return;
  SaveLayerSetState();
  source_.SetActiveCSSLayerSet(layers);
  SliceList slices;
  COptimizationSettings settings;
  source_.LoadLayerSetState(slices, settings);
  const auto take_over = [&] {
    const bool had_selection = !GetSelectedSlices().empty();
    data_.SetOptimizationSettings(settings);
    data_.SetSliceLists(slices, true);
    if (had_selection) InitSelection(false);
  };
  ChangeAtOnce(take_over, kSliceSelectionChangedMessage);
}
