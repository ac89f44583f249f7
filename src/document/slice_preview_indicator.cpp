#include "document/slice_preview_indicator.h"

#include <algorithm>

#include "document/host_services.h"
#include "document/image_document.h"
#include "formats/format_helper.h"
#include "framework/core/properties/property_scope.h"

namespace {

bool IsSupported(FileFormat format) {
  const HostServices* host = HostServices::GetInstance();
  return host ? host->IsFileFormatSupported(format) : CanWriteFormat(format);
}

bool CanPreview(const CImageDocument& document, const Vireo::Slice& slice) {
  constexpr ESliceType kUnnamedType{2};  // stored slices may have it
  if (slice.GetType() == kUnnamedType) return false;
  switch (slice.GetType()) {
    case ESliceType::kImage:
    case ESliceType::kTable:
    case ESliceType::kSet:
      return IsSupported(document.GetTargetSettings(slice.GetGroupID()).file_format);
    case ESliceType::kNoImage:
      return false;
    default:
      return true;
  }
}

}  // namespace

SlicePreviewStateIndicator::SlicePreviewStateIndicator(CImageDocument& document) : document_(document) {
  document.AddEarlyListener(this);
  Update();
}

void SlicePreviewStateIndicator::ListenToMessage(MessageId message, void*) {
  if (message == CImageDocument::kTargetSettingsChangedMessage ||
      message == CImageDocument::kSliceSelectionChangedMessage || message == CImageDocument::kSliceListChangedMessage)
    Update();
}

void SlicePreviewStateIndicator::Update() {
  const bool can_preview = std::ranges::all_of(document_.GetSelectedSlices(), [this](SliceID id) {
    const Vireo::Slice* slice = document_.GetSliceLists().FindSlice(id);
    return !slice || CanPreview(document_, *slice);
  });
  GetGlobalProperties().SetValue("SlicePreviewIndicator", can_preview);
}
