#include <utility>

#include "foundation/exceptions.h"
#include "imaging/core/image/image.h"

namespace {

template <class Value>
int32_t FindLast(const std::vector<ExtraChannel>& channels, Value CImageChannelInfo::*field, const Value& value) {
  int32_t index = int32_t(channels.size()) - 1;
  while (index >= 0 && !(channels[size_t(index)].info.*field == value)) --index;
  return index;
}

}  // namespace

ExtraChannel& CImage::ExtraChannelAt(int32_t index) {
  return const_cast<ExtraChannel&>(std::as_const(*this).ExtraChannelAt(index));
}

const ExtraChannel& CImage::ExtraChannelAt(int32_t index) const {
  NanoTrellis::Require(index >= 0 && index < GetChannelCount());
  return extra_channels_[size_t(index)];
}

const Tamarind::Channel& CImage::GetChannel(int32_t index) const { return ExtraChannelAt(index).pixels; }

const CImageChannelInfo& CImage::GetChannelInfo(int32_t index) const { return ExtraChannelAt(index).info; }

const Tamarind::Channel& CImage::GetChannelByID(int32_t id) const {
  const int32_t index = FindChannelByID(id);
  if (index < 0)
    NanoTrellis::ThrowOperationFailedText("$$$/Err/Tamarind/CImage/BadChannelID=The channel could not be found.");
  return GetChannel(index);
}

int32_t CImage::FindChannelByID(int32_t id) const { return FindLast(extra_channels_, &CImageChannelInfo::id, id); }

int32_t CImage::FindChannelByName(const NanoTrellis::UnicodeString& name) const {
  return FindLast(extra_channels_, &CImageChannelInfo::name, name);
}

int32_t CImage::NewChannelID() const {
  return NewRandomID<int32_t>([this](int32_t id) { return FindChannelByID(id) >= 0; });
}

std::optional<uint8_t> CImage::ReadChannelPixels(int32_t index, const GRect& rect, uint8_t* destination,
                                                 ptrdiff_t row_bytes, ptrdiff_t column_bytes, uint8_t outside) const {
  return GetChannel(index).ReadPixels(rect, destination, row_bytes, column_bytes, Tamarind::EdgeMode::kDefault,
                                      outside);
}

void CImage::WriteChannelPixels(int32_t index, const GRect& rect, const uint8_t* source, ptrdiff_t row_bytes,
                                ptrdiff_t column_bytes) {
  ExtraChannelAt(index).pixels.WritePixels(rect, source, row_bytes, column_bytes);
  ReportExtraChannelChange();
}

void CImage::SetChannel(int32_t index, const Tamarind::Channel& pixels) {
  ExtraChannelAt(index).pixels = pixels;
  ReportExtraChannelChange();
}

void CImage::SetChannelName(int32_t index, const NanoTrellis::UnicodeString& name) {
  ExtraChannelAt(index).info.name = name;
  ReportExtraChannelChange();
}

void CImage::SetChannelInfo(int32_t index, const CImageChannelInfo& info) {
  ExtraChannelAt(index).info = info;
  ReportExtraChannelChange();
}

void CImage::SetExtraChannels(std::vector<ExtraChannel> channels) {
  extra_channels_ = std::move(channels);
  BroadcastMessageNoThrow(kExtraChannelsChangedMessage);
  ReportExtraChannelChange();
}

void CImage::AddChannel(const Tamarind::Channel& pixels, const CImageChannelInfo& info) {
  std::vector<ExtraChannel> channels = extra_channels_;
  channels.push_back({pixels, info});
  SetExtraChannels(std::move(channels));
}

void CImage::ReportExtraChannelChange() { Invalidate({.reason = ChangeReason::kExtraChannels}); }
