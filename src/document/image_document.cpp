#include "document/image_document.h"

#include <algorithm>

#include "document/default_output_settings.h"
#include "document/frames_player.h"
#include "document/interpolation_method.h"
#include "formats/format_helper.h"
#include "foundation/text/text_editing.h"
#include "framework/core/progress_scope.h"
#include "imaging/core/animation/animation.h"
#include "imaging/core/image/image.h"
#include "imaging/persistence/image_resources.h"
#include "imaging/persistence/vm_buffer.h"
#include "target_settings/last_used_settings.h"
#include "webdoc/slices/slice_iterator.h"
#include "webdoc/slices/slice_transform.h"

using NanoTrellis::UnicodeString;
using Vireo::Slice;
using Vireo::SliceList;

const MessageId CImageDocument::kTargetSettingsChangedMessage = MessageFromString("Target Settings Changed");
const MessageId CImageDocument::kSliceListChangedMessage = MessageFromString("Slice List Changed");
const MessageId CImageDocument::kSliceSelectionChangedMessage = MessageFromString("Slice Selection Changed");

namespace {

CImageDocument* current_document = nullptr;

UnicodeString GetNameWithoutExtension(const ImageSource& source) {
  return StripExtension(source.GetDocumentName().UTF16());
}

// A document without slices of its own: one that covers everything.
SliceList MakeFirstSliceList(const ImageSource& source, const GRect& bounds) {
  SliceList slices;
  slices.SetBaseName(GetNameWithoutExtension(source));
  slices.SetBounds(bounds);
  return slices;
}

// The user's slices at the places that they have in another list.
SliceList MoveToPlacesOf(const SliceList& places, SliceList slices) {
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

}  // namespace

CImageDocument::CurrentDocument::CurrentDocument(CImageDocument* document)
    : before_(std::exchange(current_document, document)) {}

CImageDocument::CurrentDocument::~CurrentDocument() { current_document = before_; }

CImageDocument* CImageDocument::GetCurrent() { return current_document; }

CImageDocument::CImageDocument(ImageSource& source)
    : source_(source),
      current_(this),
      stored_(ImageDocumentRecords::Read(source)),
      interpolation_method_(stored_.interpolation.value_or(GetPreferredInterpolationMethod())) {
  // The slices are fitted to the image, so it must have its size before it has its pixels.
  const ImageSize size = source.GetScaledSize();
  data_.SetImage(CImage(size.width, size.height));
  SetSliceLists(stored_.slices ? ScaleToImage(*stored_.slices)
                               : MakeFirstSliceList(source, data_.GetImage().GetBounds()));
  InitSelection(true);
  data_.SetOptimizationSettings(stored_.optimization ? *stored_.optimization : MakeFirstSettings());
  if (const ColorTable* colors = source.GetColorTable()) {
    TargetSettings settings = GetTargetSettings(kDefaultSliceGroup);
    settings.color_table = *colors;
    settings.reduction_algorithm = ReductionAlgorithm::kCustom;
    data_.SetTargetSettings(settings, kDefaultSliceGroup);
  }
  data_.SetOutputSettings(stored_.output ? *stored_.output : GetDefaultOutputSettings());
  TakeOverColorProfile();
  for (int text = 0; text < int(DocText::kCount); ++text) data_.SetText(DocText(text), source.GetText(DocText(text)));
  data_.AddListener(this);
}

CImageDocument::~CImageDocument() {
  try {
    StoreLastUsedTargetSettings(GetCurrentTargetSettings());
  } catch (...) {  // the next export starts with older settings
  }
}

COptimizationSettings CImageDocument::MakeFirstSettings() const {
  TargetSettings settings = GetLastUsedTargetSettings();
  if (source_.HasTransparency()) settings.SetTransparency(true);
  return COptimizationSettings(settings);
}

void CImageDocument::TakeOverColorProfile() {
  const MemBlockRef profile = source_.GetColorProfile();
  if (!profile || profile->GetSize() == 0) return;
  data_.GetImageResources().Set(ResourceID::kColorProfile, VMBuffer(profile->GetBytes()));
}

void CImageDocument::ListenToMessage(MessageId message, void* parameter) {
  if (message == CImageDocData::kSliceListChangedMessage) BroadcastMessage(kSliceListChangedMessage, parameter);
  if (message == CImageDocData::kSliceSelectionChangedMessage)
    BroadcastMessage(kSliceSelectionChangedMessage, parameter);
}

SliceList CImageDocument::ScaleToImage(const SliceList& slices) const {
  if (!source_.IsScaled()) return slices;
  return TransformSlices(slices, data_.GetImage().GetBounds(),
                         FloatMatrix::Scale(source_.GetScaleX(), source_.GetScaleY()));
}

void CImageDocument::ReloadFromHost(LProgressScope& progress, bool take_stored_slices) {
  const SliceList slices = GetSliceLists();
  LProgressScope making(&progress, 0.95);
  data_.SetImage(*source_.MakeImage(interpolation_method_, making));
  if (frames_player_) frames_player_->SetCurrentFrame(data_.GetAnimation().GetCurrentFrame());
  const std::optional<SliceList> stored = ImageDocumentRecords::Read(source_).slices;
  if (!stored) {
    SetSliceLists(MakeFirstSliceList(source_, data_.GetImage().GetBounds()));
  } else if (take_stored_slices) {
    SetSliceLists(ScaleToImage(*stored));
    InitSelection(true);
  } else {
    SetSliceLists(MoveToPlacesOf(ScaleToImage(*stored), slices));
  }
  progress.SetProgress(1);
}

void CImageDocument::WriteBackResources() {
  ImageDocumentRecords records;
  records.slices =
      source_.IsScaled() ? MapSlicesToDocumentSize(GetSliceLists(), stored_.slices, source_) : GetSliceLists();
  records.optimization = data_.GetOptimizationSettings();
  records.output = GetOutputSettings();
  records.interpolation = interpolation_method_;
  records.WriteChanges(stored_, source_);
}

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

std::vector<SliceID> CImageDocument::FindFirstSelection(bool from_host) const {
  if (from_host) {
    const std::vector<SliceID> selected = source_.GetSelectedSlices(GetSliceLists());
    if (!selected.empty()) return selected;
  }
  for (const Slice& slice : GetSliceLists().GetSlices())
    if (!slice.IsAutomatic() && slice.IsVisible()) return {slice.GetSliceID()};
  return {kNullSlice};
}

void CImageDocument::InitSelection(bool from_host) { SetSelectedSlices(FindFirstSelection(from_host)); }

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
  BroadcastMessage(kTargetSettingsChangedMessage, this);
}

void CImageDocument::SetOptimizationSettings(const COptimizationSettings& settings) {
  COptimizationSettings valid = settings;
  valid.ValidateZoneChannels(data_.GetImage());
  if (valid == data_.GetOptimizationSettings()) return;
  data_.SetOptimizationSettings(valid);
  BroadcastMessage(kTargetSettingsChangedMessage, this);
}

CFramesPlayer& CImageDocument::GetFramesPlayer() {
  if (!frames_player_) {
    frames_player_ = std::make_unique<CFramesPlayer>();
    frames_player_->SetImage(&data_.GetImage());
  }
  return *frames_player_;
}

std::string CImageDocument::GetDefaultOutputName() const {
  const FormatDescription& format = GetFormatDescription(GetCurrentTargetSettings().file_format);
  return GetNameWithoutExtension(source_).UTF8() + "." + UnicodeString(format.extension).UTF8();
}
