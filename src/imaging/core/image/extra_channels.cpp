#include <algorithm>

#include "foundation/exceptions.h"
#include "imaging/core/image/image.h"

namespace {

// With equal names or IDs the last channel wins.
template <class Matches>
int32_t FindLast(const std::vector<ExtraChannel>& channels, const Matches& matches) {
  for (int32_t index = int32_t(channels.size()) - 1; index >= 0; --index)
    if (matches(channels[size_t(index)].info)) return index;
  return -1;
}

}  // namespace

const ExtraChannel& CImage::ExtraChannelAt(int32_t index) const {
  NanoTrellis::Require(index >= 0 && index < GetChannelCount());
  return extra_channels_[size_t(index)];
}

const Tamarind::Channel& CImage::GetChannel(int32_t index) const { return ExtraChannelAt(index).pixels; }

const CImageChannelInfo& CImage::GetChannelInfo(int32_t index) const { return ExtraChannelAt(index).info; }

int32_t CImage::FindChannelByID(int32_t id) const {
  return FindLast(extra_channels_, [id](const CImageChannelInfo& info) { return info.id == id; });
}

int32_t CImage::FindChannelByName(const NanoTrellis::UnicodeString& name) const {
  return FindLast(extra_channels_, [&](const CImageChannelInfo& info) { return info.name == name; });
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
