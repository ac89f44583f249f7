/*
 * Builds layer records from layers, writes and reads them, and applies what was read to a new
 * layer. For writing, `BuildFromLayer` copies the layer's state and plans and measures its
 * channels; `WriteLayerInfoRecords` then writes the record, and `WriteChannelData` the pixels,
 * which need the layer and its image unchanged. For reading, `ReadLayerInfoRecords` takes the
 * fixed fields first, then the extra data within their stated length, where tagged blocks may
 * override earlier values. `ApplyToLayer` comes last, on a layer made for the record.
 */
#include "imaging/persistence/layered/layer_record.h"

#include <algorithm>

#include "foundation/streams/block_padding.h"
#include "foundation/streams/counting_port.h"
#include "foundation/text/native_text.h"
#include "imaging/core/image/image.h"
#include "imaging/core/image/layer_structure.h"
#include "imaging/core/layers/pixel_layer.h"
#include "imaging/persistence/layered/layer_record_blocks.h"
#include "imaging/persistence/legacy_effects_record.h"
#include "imaging/pixels/storage/stored_rows.h"
#include "imaging/pixels/storage/unknown_format.h"
#include "imaging/pixels/tiles/channel_buffer.h"
#include "imaging/suites/editor_signature.h"

namespace Tamarind {
namespace {

enum RecordFlags : uint8_t {
  kTransparencyLocked = 1,
  kHidden = 2,
  kTellsOfPixels = 8,  // the next flag is valid
  kWithoutPixels = 16,
  kCarried = 32,
};

// 16 bytes of rectangle, 2 of channel count, 8 of blend mode key, 1 each for opacity, clipping,
// flags and filler, and 4 for the length of the extra data make 34.
constexpr uint64_t kFixedFieldsSize = 34, kChannelEntrySize = 6;
constexpr size_t kLongestName = 255;

constexpr int32_t kSharedFlagsVersion = 1;
constexpr uint32_t kSharedColorsKey = FourCC("shtD"), kSharedMaskKey = FourCC("usrM");

// A reference with nothing but a background can only match another background, whatever the IDs
// are. Otherwise the ID decides.
const CLayer* FindCounterpart(const CLayer& layer, const CImage& reference) {
  if (reference.GetLayerCount() == 1 && reference.HasBackground())
    return layer.IsBackground() ? &reference.GetLayer(0) : nullptr;
  return reference.FindLayerByID(layer.GetLayerID());
}

// Empty for a layer that stores none, or others than it has: those of the image's mode.
std::vector<Channel> GetStoredChannels(const CLayer& layer) {
  if (const auto* indexed = dynamic_cast<const IndexedLayer*>(&layer)) return {indexed->GetIndexChannel()};
  std::vector<Channel> channels;
  const auto* pixel_layer = dynamic_cast<const PixelLayer*>(&layer);
  // Pixels in another color space than the image's are converted on writing, so their storage
  // can't stand for what the file would hold.
  if (pixel_layer && layer.GetColorSpace() == layer.GetImage()->GetColorSpace()) {
    const ImageTileArray pixels = pixel_layer->GetPixels();
    for (int id = kAlphaChannel; id < pixels.GetColorChannelCount(); ++id) channels.push_back(pixels.GetChannel(id));
  }
  return channels;
}

// Decides which channels are written, and in which order. It reads `record.masks`, so these must
// be set before. An ordinary layer with a mask in an image of three color channels gets 0, 1, 2,
// transparency and mask; a background that isn't indexed goes without transparency.
std::vector<int> PlanChannels(const LayerRecord& record) {
  const CLayer& layer = *record.layer;
  if (GetSoleIndexedLayer(*layer.GetImage())) return {0};
  std::vector<int> ids;
  for (int id = 0; id < layer.GetImage()->GetColorSpace()->GetChannelCount(); ++id) ids.push_back(id);
  if (!layer.IsBackground() || layer.GetLayerType() == LayerType::kIndexed) ids.push_back(kAlphaChannel);
  if (record.masks.first) ids.push_back(kLayerMaskChannel);
  return ids;
}

// The sources hold on to the layer and its image by pointer or reference and read pixels only when
// they are called. Both must therefore outlive the channel records.
ChannelRecord::Source GetChannelSource(const CLayer& layer, int id) {
  const CImage& image = *layer.GetImage();
  if (const IndexedLayer* indexed = GetSoleIndexedLayer(image))
    return [indexed](ChannelBuffer& strip) { indexed->GetIndexChannel().ReadBuffer(strip, EdgeMode::kDefault); };
  if (id != kLayerMaskChannel || layer.HasLayerMask())
    return [&image, &layer, id](ChannelBuffer& strip) { image.ReadLayerChannel(strip, layer, id); };
  // Only a mask drawn from the vector mask gets here. The strip starts out fully open, and the
  // vector mask then takes away from it.
  return [&layer](ChannelBuffer& strip) {
    strip.SetConstant(255);
    layer.ApplyVectorMask(strip);
  };
}

// An empty rectangle is how a shared channel stays in the list but has no data. For the mask
// channel `masks.first` must be set, which holds because `PlanChannels` lists that channel only
// then.
GRect GetChannelRect(const LayerRecord& record, int id) {
  if (record.IsChannelShared(id)) return {};
  return id == kLayerMaskChannel ? record.masks.first->rect : record.bounds;
}

uint8_t MakeFlags(const LayerRecord& record) {
  return uint8_t((record.locks.Lock(LayerLocks::Kind::kTransparency) ? kTransparencyLocked : 0) |
                 (record.settings.GetVisible() ? 0 : kHidden) | kTellsOfPixels |
                 (record.layer->HasPixels() ? 0 : kWithoutPixels) | (record.carried_flag ? kCarried : 0));
}

// Used both to measure the extra data and to write them, so the two can't disagree. The order must
// match `ReadExtraData`.
void WriteExtraData(const LayerRecord& record, SWriteStream& stream) {
  record.masks.Write(stream);
  record.settings.GetBlendRanges().Write(stream);
  const uint64_t name_start = stream.GetPosition();
  stream.WriteCountedString(TruncateNativeText(record.name.text.UTF8(), kLongestName));
  WritePadding(stream, name_start);
  WriteLayerBlocks(record, stream);
}

// Reads a length, and calls `read` with it if the extra data, which end at `end`, have room for that much.
template <class Read>
bool ReadSizedField(SReadStream& stream, uint64_t end, const Read& read) {
  // With fewer than 4 bytes left the field is simply missing: `read` isn't called, the position
  // stays, and this is no failure. A size that reaches past `end` is one, and makes the caller
  // give up on the rest.
  if (stream.GetPosition() + 4 > end) return true;
  const uint32_t size = stream.ReadULong();
  const uint64_t field_end = stream.GetPosition() + size;
  if (field_end > end) return false;
  read(size);
  // Goes to the end of the field however much of it `read` took, so a field longer than expected
  // does no harm to the next.
  stream.SetPosition(field_end);
  return true;
}

void ReadExtraData(LayerRecord& record, SReadStream& stream, uint64_t end, CImage* image) {
  if (!ReadSizedField(stream, end, [&](uint32_t size) { record.masks = LayerMaskRecord::Read(stream, size); })) return;
  // `GetUserMask` looks at the list of channels, so that must have been read by now. A drawn mask
  // yields flags of 0 here, which leaves the mask linked and enabled.
  const uint8_t mask_flags = record.GetUserMask().flags;
  record.settings.SetLayerMaskLinked(!(mask_flags & LayerMaskRecord::kUnlinked));
  record.settings.SetLayerMaskEnabled(!(mask_flags & LayerMaskRecord::kDisabled));

  // `start` is taken before `ReadSizedField` reads the length, so that going back to it lets the
  // ranges read that length again.
  const auto read_ranges = [&, start = stream.GetPosition()](uint32_t) {
    stream.SetPosition(start);  // they read their length themselves
    BlendRanges ranges;
    ranges.Read(stream);
    record.settings.SetBlendRanges(ranges);
  };
  if (!ReadSizedField(stream, end, read_ranges) || stream.GetPosition() >= end) return;

  const uint64_t name_start = stream.GetPosition();
  // This is the name in the native encoding. A block with the Unicode name replaces it later.
  record.name.text = UnicodeStringFromNative(stream.ReadCountedString().c_str());
  SkipPadding(stream, name_start);
  ReadLayerBlocks(record, stream, end, image);
}

// A group has no fill of its own. Its block knows the pass-through mode, which the record's key doesn't.
void FitToDivider(CLayerSettings& settings, const CLayer& divider) {
  settings.SetFillOpacity(255);
  settings.SetBlendClipped(true);
  settings.SetBlendInterior(false);
  settings.SetKnockout(Knockout::kNone);
  settings.SetKnockoutBlocking(Knockout::kNone);
  // A normal divider tells nothing, and the mode from the record stays.
  if (divider.GetBlendMode() != BlendMode::kNormal) settings.SetBlendMode(divider.GetBlendMode());
}

}  // namespace

SharedChannelFlags SharedChannelFlags::Compute(const CLayer& layer, const CImage* reference_image) {
  const CLayer* counterpart = reference_image ? FindCounterpart(layer, *reference_image) : nullptr;
  if (!counterpart) return {};
  const std::vector<Channel> own = GetStoredChannels(layer), other = GetStoredChannels(*counterpart);
  const auto is_same = [](const Channel& a, const Channel& b) {
    return a.GetBounds() == b.GetBounds() && a.SharesBodyWith(b);
  };
  // Two layers without stored channels would compare as equal, so an empty list is ruled out
  // first. The order counts as well: the lists are compared pair by pair.
  return {.colors = !own.empty() && std::ranges::equal(own, other, is_same)};
}

SharedChannelFlags SharedChannelFlags::Read(SReadStream& stream) {
  SharedChannelFlags flags;
  // Another version leaves both flags false, and the channels are then taken as not shared.
  if (stream.ReadLong() != kSharedFlagsVersion) return flags;
  // An entry is 5 bytes, a key of 4 and a boolean of 1. Both are read before the key is looked at,
  // so an unknown key doesn't put the next entry out of step.
  for (uint32_t left = stream.ReadCount(5); left > 0; --left) {
    const uint32_t key = stream.ReadULong();
    const bool shared = stream.ReadBoolean();
    if (key == kSharedColorsKey) flags.colors = shared;
    if (key == kSharedMaskKey) flags.mask = shared;
  }
  return flags;
}

void SharedChannelFlags::Write(SWriteStream& stream) const {
  stream.WriteLong(kSharedFlagsVersion);
  stream.WriteCount(2);
  stream.WriteOSType(kSharedColorsKey);
  stream.WriteBoolean(colors);
  stream.WriteOSType(kSharedMaskKey);
  stream.WriteBoolean(mask);
}

// The order of steps matters: `PlanChannels` needs the masks, and `GetChannelRect` needs masks,
// bounds and shared flags. They must be complete before the first channel is measured.
LayerRecord LayerRecord::BuildFromLayer(const CLayer& layer, const CImage* reference_image,
                                        ChannelCompression compression, bool render_vector_masks,
                                        LProgressScope& progress) {
  NanoTrellis::Require(layer.GetImage() != nullptr);
  LayerRecord record;
  record.layer = &layer;
  record.bounds = layer.HasPixels() ? layer.GetBounds() : GRect{};
  record.settings = layer.GetSettings();
  record.name = layer.GetName();
  record.locks = layer.GetLocks();
  // An image that is a sole indexed layer writes just channel 0, so its record must not describe a
  // mask either.
  if (!GetSoleIndexedLayer(*layer.GetImage())) record.masks = LayerMaskRecord::FromLayer(layer, render_vector_masks);
  record.vector_mask = layer.GetVectorMask();
  record.document_rect = layer.GetImage()->GetBounds();
  record.shared_channels = SharedChannelFlags::Compute(layer, reference_image);
  record.clipping = layer.IsClipped();
  record.carried_flag = layer.GetRecordFlag() != 0;

  const std::vector<int> ids = PlanChannels(record);
  for (const int id : ids) {
    // The fraction is where this step ends: with four channels 0.25, 0.5, 0.75 and 1.
    LProgressScope step(&progress, double(record.channels.size() + 1) / double(ids.size()));
    record.channels.push_back(
        ChannelRecord::ForLayer(id, GetChannelRect(record, id), GetChannelSource(layer, id), compression, step));
  }
  return record;
}

// Found by writing the extra data to a counting stream, which costs as much work as writing them.
uint64_t LayerRecord::GetExtraDataLength() const {
  return CountWrittenBytes([this](SWriteStream& stream) { WriteExtraData(*this, stream); });
}

// Four channels, for example, give 34 + 4 * 6 = 58 bytes before the extra data are added.
uint64_t LayerRecord::GetRecordLength() const {
  return kFixedFieldsSize + kChannelEntrySize * channels.size() + GetExtraDataLength();
}

// Needs channels whose lengths are known, since the cast would turn a negative one into a huge
// number.
uint64_t LayerRecord::GetChannelDataLength() const {
  uint64_t length = 0;
  for (const ChannelRecord& channel : channels) length += uint64_t(channel.GetLength());
  return length;
}

// Keeps the order of the entries in the record, as nothing in the data themselves tells which
// channel they belong to.
void LayerRecord::WriteChannelData(SWriteStream& stream, LProgressScope& progress) const {
  for (size_t i = 0; i < channels.size(); ++i) {
    LProgressScope step(&progress, double(i + 1) / double(channels.size()));
    channels[i].WriteLayerData(stream, step);
  }
  progress.SetProgress(1);
}

void LayerRecord::ApplyToLayer(CLayer& target) const {
  CLayerSettings applied = settings;
  // The copied settings carry the record's ID. Without this they would overwrite one that the
  // target already has.
  if (target.GetLayerID() != kNoLayer) applied.SetLayerID(target.GetLayerID());
  if (auto* divider = dynamic_cast<SectionDividerLayer*>(&target)) {
    // Must come before `SetSettings`, as it asks the divider for its mode and changes the copy
    // that is about to be set.
    FitToDivider(applied, *divider);
    divider->SetFlag(kept.divider_group_flag);
  }
  if (kept.propagation_flags) target.SetFlags(*kept.propagation_flags);
  target.SetSettings(applied);
  target.SetRecordFlag(carried_flag);
  LayerExtraData& extra_data = LayerExtraData::FromLayer(target);
  extra_data.SetKept(kept);
  extra_data.AdjustFramePositions();
}

LayerType LayerRecord::GetLayerKind() const {
  if (!kind_block) return LayerType::kPixels;
  return FindLayerTypeForRecord(kEditorSignature, kind_block->key).value_or(LayerType::kPixels);
}

bool LayerRecord::HasChannel(int id) const {
  return std::ranges::find(channels, id, &ChannelRecord::GetID) != channels.end();
}

// False for a record without channels, and for one with transparency or either kind of mask.
bool LayerRecord::HasOnlyColorChannels() const {
  return !channels.empty() && !HasChannel(kAlphaChannel) && !HasChannel(kLayerMaskChannel) &&
         !HasChannel(kSecondMaskChannel);
}

// Transparency goes with the colors.
bool LayerRecord::IsChannelShared(int id) const {
  return id == kLayerMaskChannel || id == kSecondMaskChannel ? shared_channels.mask : shared_channels.colors;
}

// The drawn flag is only looked for on the first mask. When the second channel exists, it is the
// user's mask whatever the first one says.
bool LayerRecord::HasUserMask() const {
  const bool is_drawn = masks.first && masks.first->flags & LayerMaskRecord::kDrawn;
  return HasChannel(kSecondMaskChannel) || (HasChannel(kLayerMaskChannel) && !is_drawn);
}

LayerMaskRecord::Mask LayerRecord::GetUserMask() const {
  if (!HasUserMask()) return {};
  // The channel may be listed while the mask field was too short to describe it; then the mask is
  // all 0.
  return (HasChannel(kSecondMaskChannel) ? masks.second : masks.first).value_or(LayerMaskRecord::Mask{});
}

void WriteLayerInfoRecords(const LayerRecord& record, SWriteStream& stream) {
  NanoTrellis::Require(record.layer != nullptr);
  WriteStoredRect(stream, record.bounds, EdgeOrder::kTopFirst);
  stream.WriteShort(int16_t(record.channels.size()));
  for (const ChannelRecord& channel : record.channels) channel.WriteEntry(stream);
  const BlendMode mode = record.settings.GetBlendMode();
  // Pass-through can't be told by this key. The mode of a group is taken from its divider again in
  // `FitToDivider`.
  WriteBlendModeKey(stream, mode == BlendMode::kPassThrough ? BlendMode::kNormal : mode);
  stream.WriteByte(record.settings.GetOpacity());
  stream.WriteBoolean(record.clipping);
  stream.WriteByte(MakeFlags(record));
  stream.WriteByte(0);
  StWriteLengthMarker length(stream);
  WriteExtraData(record, stream);
  length.Close();
}

LayerRecord ReadLayerInfoRecords(SReadStream& stream, CImage* image) {
  LayerRecord record;
  // Must be set before the blocks are read, since a vector mask's path is scaled by it.
  if (image) record.document_rect = image->GetBounds();
  record.bounds = ReadRecordRect(stream);
  for (int left = stream.ReadUShort(); left > 0; --left) record.channels.push_back(ChannelRecord::Read(stream));
  record.settings.SetBlendMode(ReadBlendModeKey(stream));
  record.settings.SetOpacity(stream.ReadByte());
  record.clipping = stream.ReadBoolean();
  const uint8_t flags = stream.ReadByte();
  stream.Skip(1);
  // Only a first answer: a block with locks replaces it.
  if (flags & kTransparencyLocked) record.locks.level = LayerLocks::Level::kTransparency;
  record.settings.SetVisible(!(flags & kHidden));
  record.carried_flag = (flags & kCarried) != 0;

  const uint32_t length = stream.ReadULong();
  // Checked before `end` is computed, so that no field is looked for beyond the stream.
  if (length > stream.GetRemaining()) ThrowUnknownLayeredFormat();
  const uint64_t end = stream.GetPosition() + length;
  ReadExtraData(record, stream, end, image);
  // Extra data may have been left early or not understood to the end. The next record starts here
  // in either case.
  stream.SetPosition(end);
  return record;
}

}  // namespace Tamarind
