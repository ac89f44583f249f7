/*
 * Builds the weight channel of a zone from a stored channel of the image, the emphasis of texts
 * and vectors, or both. The stored channel or a flat fill is the base, and the emphasis, widened
 * for the zone, is added to it or subtracted from it. ZoneChannelCache keeps the outcome by zone
 * and settings, also when it is nothing.
 */
#include "optimise/targets/sources/zone_channel.h"

#include "foundation/exceptions.h"
#include "imaging/core/image/image.h"
#include "imaging/effects/channel_morphology.h"
#include "imaging/effects/combine_channels.h"
#include "optimise/targets/sources/emphasis_channel.h"
#include "webdoc/image_doc_data.h"

using Tamarind::Channel;

namespace {

// Texts and vectors are dithered less than the rest, and get more of everything else. JPEG spoils the pixels around an
// edge as well, so the emphasis reaches beyond it.
struct EmphasisRule {
  ChannelCombineMode mode;
  int32_t spread;
};

EmphasisRule GetEmphasisRule(Zone zone) {
  switch (zone) {
    case Zone::kQuality:
      return {ChannelCombineMode::kAdd, 5};
    case Zone::kDither:
      return {ChannelCombineMode::kSubtract, 1};
    default:
      return {ChannelCombineMode::kAdd, 0};
  }
}

const Channel& FindChannel(const CImage& image, int32_t id) {
  const int32_t index = image.FindChannelByID(id);
  if (index < 0)
    NanoTrellis::ThrowOperationFailedText("$$$/Err/Tamarind/CImage/BadChannelID=The channel could not be found.");
  return image.GetChannel(index);
}

}  // namespace

std::optional<Channel> MakeZoneChannel(const ZonedInfo& info, Zone zone, const CImage& image,
                                       std::optional<int32_t> spread) {
  std::optional<Channel> emphasis = MakeEmphasisChannel(image, info.emphasize_text, info.emphasize_vectors);
  // An emphasis of zeros counts as none, so the setting then holds for the whole image instead of
  // being steered by a flat channel.
  const bool has_emphasis = emphasis && !emphasis->IsAllZero(emphasis->GetBounds());
  if (!info.HasChannel() && !has_emphasis) return {};
  const EmphasisRule rule = GetEmphasisRule(zone);
  // The base leaves room for the emphasis to work: adding starts from 0 and subtracting from 255,
  // so full emphasis takes a dither weight from 255 to 0. A stored channel replaces this fill.
  Channel result(image.GetBounds(), rule.mode == ChannelCombineMode::kSubtract ? 255 : 0);
  if (info.HasChannel())
    result.CopyFrom(FindChannel(image, info.channel_id), image.GetBounds(), image.GetBounds().Origin());
  if (has_emphasis) {
    // A given spread of 0 overrides the rule and leaves the emphasis at its own edges.
    if (const int32_t reach = spread.value_or(rule.spread); reach > 0) SpreadChannel(*emphasis, reach);
    CombineChannels(*emphasis, result, rule.mode);
  }
  return result;
}

const Channel* ZoneChannelCache::Get(Zone zone, const ZonedInfo& info) {
  if (!info.IsActive()) return nullptr;
  ZonedInfo key = info;
  key.floor = 0;  // which changes what the weights mean, and not the weights
  // The optional itself is cached, so an image found to have no such content isn't searched again
  // at each call.
  const std::optional<Channel>& channel =
      channels_.GetOrMake({zone, key}, [&] { return MakeZoneChannel(info, zone, document_.GetImage()); });
  return channel ? &*channel : nullptr;
}

void ZoneChannelCache::InvalidateEmphasis() {
  // Channels made from a stored channel alone don't depend on the layers and stay.
  channels_.EraseIf([](const auto& key) { return key.second.HasEmphasis(); });
}

void ZoneChannelCache::Trim() {
  // Trimming can end the life of a channel that Get has handed out, so it belongs between
  // requests.
  constexpr size_t kChannelsToKeep = 8;
  channels_.Trim(kChannelsToKeep);
}
