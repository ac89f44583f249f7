#include "foundation/exceptions.h"
#include "imaging/core/image/image.h"

const ExtraChannel& CImage::ExtraChannelAt(int32_t index) const {
  NanoTrellis::Require(index >= 0 && index < GetChannelCount());
  return extra_channels_[size_t(index)];
}

const Tamarind::Channel& CImage::GetChannel(int32_t index) const { return ExtraChannelAt(index).pixels; }

const CImageChannelInfo& CImage::GetChannelInfo(int32_t index) const { return ExtraChannelAt(index).info; }

int32_t CImage::FindChannelByID(int32_t id) const {
  for (int32_t index = GetChannelCount() - 1; index >= 0; --index)
    if (GetChannelInfo(index).id == id) return index;
  return -1;
}

void CImage::SetChannel(int32_t index, const Tamarind::Channel& pixels) {
  const_cast<ExtraChannel&>(ExtraChannelAt(index)).pixels = pixels;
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
