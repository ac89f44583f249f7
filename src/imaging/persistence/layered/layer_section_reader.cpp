/*
 * Turns the layer section into layers of an image in two steps. The first makes a layer for each
 * record, with blank or shared pixels; the second streams the channel data into those layers,
 * reads the mask info and the tagged blocks, and last inverts masks. Record i describes layer i in
 * both steps, so no layer may be added, removed or moved in between. In version 1 each part must
 * end within the length that encloses it; version 3 has no such bounds and makes its layers in the
 * second step too.
 */
#include <algorithm>

#include "imaging/core/image/image.h"
#include "imaging/core/image/layer_structure.h"
#include "imaging/core/layers/pixel_layer.h"
#include "imaging/effects/combine_channels.h"
#include "imaging/persistence/layered/channel_reader.h"
#include "imaging/persistence/layered/layer_section.h"
#include "imaging/persistence/layered/section_blocks.h"
#include "imaging/pixels/storage/unknown_format.h"

namespace Tamarind {
namespace {

// Blend mode and opacity come from the layer and not the record, so this holds only after
// ApplyToLayer().
bool IsPlainOpaqueLayer(const LayerRecord& record, const CLayer& layer) {
  return record.GetLayerKind() == LayerType::kPixels && !record.HasChannel(kAlphaChannel) && !record.HasUserMask() &&
         !record.vector_mask && layer.GetBlendMode() == BlendMode::kNormal && layer.GetOpacity() == 255;
}

// Even counts from the start of the file: position 7 moves on to 8, and 8 stays.
void SkipToEven(SReadStream& stream) { stream.Skip(stream.GetPosition() % 2); }

}  // namespace

void LayerSectionReader::ReadLayerStructure(LProgressScope& progress) {
  if (file_.is_version3) return;
  section_end_ = ReadEnd(stream_.GetLength());
  // A section of length 0 has no room for the length of the layer info, which then counts as empty
  // and makes no layers.
  layer_info_end_ = stream_.GetPosition() + 4 <= section_end_ ? ReadEnd(section_end_) : stream_.GetPosition();
  if (stream_.GetPosition() < layer_info_end_) ReadLayerRecords(progress);
  // The pixels still lie ahead here, so only records that ran beyond the layer info are an error.
  if (stream_.GetPosition() > layer_info_end_) ThrowUnknownLayeredFormat();
}

void LayerSectionReader::ReadBody(LProgressScope& progress) {
  file_.is_version3 ? ReadBodyVersion3(progress) : ReadBodyVersion1(progress);
  InvertMasks();
}

// When fewer than four bytes follow the layer info, there is no mask info, and global_mask_kind_
// keeps its initial kByRecord.
void LayerSectionReader::ReadBodyVersion1(LProgressScope& progress) {
  ReadLayerChannelData(progress);
  // Passes over padding behind the last channel, and throws when the channels took more than the
  // layer info holds.
  SeekForward(layer_info_end_);
  if (stream_.GetPosition() + 4 <= section_end_) {
    // Some files have the length of 14 one byte too early, where it reads as this, and a spare byte behind the data.
    constexpr uint32_t kShiftedLength = 14 << 8;
    const uint64_t start = stream_.GetPosition();
    // A length that begins one byte early reads here as 00 00 0E and a first data byte of 0, which
    // is 14 << 8. Going back one byte gives 14 and an end at start + 17; the spare byte then leads
    // to start + 18, where a file in order would be as well.
    const uint64_t shift = stream_.ReadULong() == kShiftedLength ? 1 : 0;
    stream_.SetPosition(start - shift);
    const uint64_t end = ReadEnd(section_end_);
    if (stream_.GetPosition() < end) ReadGlobalLayerMaskInfo();
    SeekForward(end);
    stream_.Skip(shift);
    ReadSectionBlocks(stream_, section_end_, false, image_);
  }
  SeekForward(section_end_);
}

// The section's two lengths can't be relied on.
void LayerSectionReader::ReadBodyVersion3(LProgressScope& progress) {
  // Both lengths take four bytes. Without them nothing bounds the records, and the blocks at the
  // end are read up to the end of the file.
  stream_.Skip(8);
  LProgressScope records(&progress, 0.2);
  ReadLayerRecords(records);
  LProgressScope pixels(&progress);
  ReadLayerChannelData(pixels);
  // Layer info and mask info may each end at an odd position, but what follows them begins at an
  // even one.
  SkipToEven(stream_);
  if (stream_.ReadULong() != 0) ReadGlobalLayerMaskInfo();
  SkipToEven(stream_);
  ReadSectionBlocks(stream_, stream_.GetLength(), true, image_);
}

// Reads a length, and answers where its data end.
uint64_t LayerSectionReader::ReadEnd(uint64_t limit) {
  const uint32_t length = stream_.ReadULong();
  // The sum is formed in 64 bits, so even the greatest length can't wrap round to a small end. An
  // end right at the limit is allowed.
  if (stream_.GetPosition() + length > limit) ThrowUnknownLayeredFormat();
  return stream_.GetPosition() + length;
}

void LayerSectionReader::SeekForward(uint64_t end) {
  if (stream_.GetPosition() > end) ThrowUnknownLayeredFormat();
  stream_.SetPosition(end);
}

// --- Records

void LayerSectionReader::ReadLayerRecords(LProgressScope& progress) {
  // The sign is a flag of its own: -3 means three layers, and a merged image that has
  // transparency.
  const int signed_count = stream_.ReadShort(), count = std::abs(signed_count);
  merged_transparency_ = signed_count < 0;
  for (int i = 0; i < count; ++i) {
    progress.SetProgress(double(i) / count);
    records_.push_back(std::make_shared<const LayerRecord>(ReadLayerInfoRecords(stream_, &image_)));
    AddLayer(*records_.back());
  }
  progress.SetProgress(1);
}

// The order matters: nesting is checked before the image takes the layer, the mask exists before
// the record's settings are applied, and the name comes after them because it depends on blend
// mode and opacity.
void LayerSectionReader::AddLayer(const LayerRecord& record) {
  const bool has_id = record.GetLayerID() != kNoLayer;
  // One record without an ID is enough to set this for the whole file.
  generated_layer_ids_ |= !has_id;
  const LayerID id = has_id ? record.GetLayerID() : image_.NewLayerID();
  std::unique_ptr<CLayer> made = MakeLayer(record, id);
  CheckNesting(*made);
  CLayer& layer = image_.AddLayer(std::move(made));
  layer.SetLayerID(id);  // also that of another layer: MakeIDUnique() decides whose it is
  if (record.HasUserMask()) AddMask(record, layer);
  record.ApplyToLayer(layer);
  layer.SetLocks(record.locks);
  NameLayer(record, layer);
  SetClippedIfPossible(layer, record.clipping);
}

// A kind for which CreateLayerOfType() gives nothing becomes a pixel layer, so that each record
// still has its layer.
std::unique_ptr<CLayer> LayerSectionReader::MakeLayer(const LayerRecord& record, LayerID id) {
  if (const LayerType kind = record.GetLayerKind(); kind != LayerType::kPixels)
    if (auto layer = CreateLayerOfType(kind, image_, *record.kind_block, stream_, id)) return layer;
  return std::make_unique<PixelLayer>(record.shared_channels.colors ? GetSharedPixels(record) : MakeBlankPixels(record),
                                      record.name, id);
}

// A layer without a transparency channel is opaque all over the image. What that adds to its rectangle has no bytes in
// the file, so the same bytes must not vouch for any number of such layers.
ImageTileArray LayerSectionReader::MakeBlankPixels(const LayerRecord& record) {
  const bool is_opaque = !record.HasChannel(kAlphaChannel);
  const GRect bounds = is_opaque ? record.bounds.Union(file_.bounds) : record.bounds;
  // Only layers that grow beyond their rectangle are counted. In an image of 100 by 80, the third
  // opaque layer of 10 by 10 asks for the full area with a count of 3.
  RequireRoomForPixels(stream_, bounds, bounds == record.bounds ? 1 : ++widened_layers_);
  // An opaque layer can't be empty here, as the image has at least one pixel; the single pixel for
  // empty bounds is therefore transparent.
  return {bounds.IsEmpty() ? GRect::FromSize(1, 1) : bounds, file_.color_space, 255, uint8_t(is_opaque ? 255 : 0),
          true};
}

// Takes the bottom layer of a flat reference image, or for a record with nothing but colour
// channels; otherwise the layer with the same ID. Without a match in the file's colour space the
// result is an empty array.
ImageTileArray LayerSectionReader::GetSharedPixels(const LayerRecord& record) const {
  const CLayer* source = nullptr;
  if (const CImage* reference = reference_image_; reference && reference->GetLayerCount() > 0) {
    const bool is_flat = reference->GetLayerCount() == 1 && reference->HasBackground();
    source = is_flat || record.HasOnlyColorChannels() ? &reference->GetLayer(0)
                                                      : reference->FindLayerByID(record.GetLayerID());
  }
  const bool fits = source && source->HasPixels() && source->GetColorSpace() == file_.color_space;
  return fits ? source->Rasterize() : ImageTileArray(file_.color_space);
}

void LayerSectionReader::AddMask(const LayerRecord& record, CLayer& layer) const {
  const LayerMaskRecord::Mask mask = record.GetUserMask();
  layer.CreateLayerMask(mask.default_color);
  // An empty or shared mask has no rows to read, so it keeps just its default colour. Otherwise
  // the rectangle must be in place before the rows arrive.
  if (!mask.rect.IsEmpty() && !record.shared_channels.mask) {
    RequireRoomForPixels(stream_, mask.rect);
    layer.SetLayerMask(Channel(mask.rect, mask.default_color));
  }
  if (!layer.HasPixels()) layer.SetLayerMaskTarget(true);
}

// The background is made here too, since that renames the layer.
void LayerSectionReader::NameLayer(const LayerRecord& record, CLayer& layer) const {
  const bool is_plain = IsPlainOpaqueLayer(record, layer);
  // The layer is already in the image and counts itself, so the bottom one is number 1.
  const int32_t number = image_.GetLayerCount();
  if (is_plain && number == 1) image_.SetHasBackground(true);
  if (is_plain && record.name.text.IsEmpty())
    layer.SetName(number == 1 ? MakeBackgroundLayerName() : MakeNumberedLayerName(number));
  else
    layer.SetName(record.name);
}

// Layers come from the bottom, so that a group's end comes first. A folder without one holds all that lies beneath it.
void LayerSectionReader::CheckNesting(const CLayer& layer) {
  // Each entry of open_groups_ holds the deepest nesting found so far at its level. Two ends and
  // then two folders give {0}, {0,0}, {0,0,0}, {0,1} and {2}.
  if (!AsDivider(layer)) return;
  if (!AsFolder(layer)) return open_groups_.push_back(0);
  const int32_t depth = open_groups_.back() + 1;
  if (depth > kMaxGroupNesting) ThrowUnknownLayeredFormat();
  // Without an open end the base entry stays and deepens: three such folders in a row count 1, 2
  // and 3.
  if (open_groups_.size() > 1) open_groups_.pop_back();
  open_groups_.back() = std::max(open_groups_.back(), depth);
}

// --- Pixels

void LayerSectionReader::ReadLayerChannelData(LProgressScope& progress) {
  for (size_t i = 0; i < records_.size(); ++i) {
    const LayerRecord& record = *records_[i];
    CLayer& layer = image_.GetLayer(int32_t(i));
    LProgressScope step(&progress, double(i + 1) / double(records_.size()));
    ReadLayerChannels(record, layer, step);
    if (record.vector_mask) layer.InitVectorMask(record.vector_mask, layer.IsVectorMaskInverted());
    // Can't come before the channels, since a layer that is still blank would be trimmed by the
    // wrong content.
    layer.TrimToContent();
    MakeIDUnique(layer);
    layer.NotifyExtensionsRead();
    step.SetProgress(1);
  }
  // Vector masks come without a report, and somebody may have looked at the image between the steps.
  image_.InvalidateRect(image_.GetBounds(), true, true, ChangeReason::kWholeImage);
}

void LayerSectionReader::ReadLayerChannels(const LayerRecord& record, CLayer& layer, LProgressScope& progress) {
  // Fills make their pixels themselves.
  const GRect pixels_rect = dynamic_cast<const PixelLayer*>(&layer) ? record.bounds : GRect{};
  const GRect mask_rect = record.GetUserMask().rect;
  const int mask_id = record.GetMaskChannelID();
  // Gives an empty rectangle for channels to pass over: shared ones, and IDs that are neither the
  // wanted mask, transparency nor a colour of the file. With three colour channels, 2 is the last
  // colour ID.
  const auto get_wanted_rect = [&](int id) {
    if (record.IsChannelShared(id)) return GRect{};
    if (id == mask_id) return mask_rect;
    return id >= kAlphaChannel && id < file_.CountColorChannels() ? pixels_rect : GRect{};
  };

  LayerChannelReader reader(stream_, file_, layer, record.HasChannel(kAlphaChannel));
  for (size_t i = 0; i < record.channels.size(); ++i) {
    progress.SetProgress(double(i) / double(record.channels.size()));
    const ChannelRecord& channel = record.channels[i];
    const uint64_t start = stream_.GetPosition();
    const GRect rect = get_wanted_rect(channel.GetID());
    if (const auto compression = rect.IsEmpty() ? std::nullopt : ReadCompression(stream_)) {
      const std::vector<uint16_t> sizes = ReadRowSizes(stream_, *compression, uint64_t(rect.Height()));
      // A mask ID below kLayerMaskChannel is raised to it, so the rows land in the layer's one
      // mask.
      reader.ReadChannelRowsIntoLayer({rect, *compression, sizes}, std::max(channel.GetID(), kLayerMaskChannel));
    } else {
      // Used also when ReadCompression() gives nothing. The length counts from `start`, before the
      // compression code, and a negative one must be caught before the cast makes it huge.
      if (channel.GetLength() < 0 || start + uint64_t(channel.GetLength()) > stream_.GetLength())
        ThrowUnknownLayeredFormat();
      stream_.SetPosition(start + uint64_t(channel.GetLength()));
    }
  }
  reader.Finish();
}

// The ID stays with the layer that has brought frames under it.
void LayerSectionReader::MakeIDUnique(CLayer& layer) {
  // If two layers bring ID 5 and neither has frames, the lower one moves to a new ID first and the
  // upper keeps 5. If the lower has frames, it keeps 5 and the upper gets the new ID.
  const LayerID id = layer.GetLayerID();
  layer.SetLayerID(kNoLayer);  // so that only the others are found
  if (image_.HasLayerID(id) && !LayerExtraData::FromLayer(layer).HasFrameData())
    return layer.SetLayerID(image_.NewLayerID());
  while (CLayer* other = image_.FindLayerByID(id)) other->SetLayerID(image_.NewLayerID());
  layer.SetLayerID(id);
}

// --- Masks

void LayerSectionReader::ReadGlobalLayerMaskInfo() {
  // These 12 bytes, the kind and a last byte make up the usual length of 14.
  constexpr uint64_t kOverlayColorAndOpacity = 12;
  stream_.Skip(kOverlayColorAndOpacity);
  const auto kind = GlobalMaskKind(stream_.ReadByte());
  const bool is_known = kind == GlobalMaskKind::kAllInverted || kind == GlobalMaskKind::kByRecord;
  // An unknown kind leaves all masks as they are stored.
  global_mask_kind_ = is_known ? kind : GlobalMaskKind::kNoneInverted;
  stream_.Skip(1);
}

// Needs the finished mask pixels as well as the global kind, which the file states behind them.
void LayerSectionReader::InvertMasks() {
  if (global_mask_kind_ == GlobalMaskKind::kNoneInverted) return;
  for (size_t i = 0; i < records_.size(); ++i) {
    CLayer& layer = image_.GetLayer(int32_t(i));
    if (!layer.HasLayerMask() || (global_mask_kind_ == GlobalMaskKind::kByRecord && !records_[i]->IsMaskInverted()))
      continue;
    Channel mask = layer.GetLayerMask();
    InvertChannel(mask);
    layer.SetLayerMask(mask);
    // The default colour must turn along with the pixels, 0 into 255, or the mask would be wrong
    // outside its rectangle.
    layer.SetLayerMaskDefaultColor(uint8_t(255 - layer.GetLayerMaskDefaultColor()));
  }
}

}  // namespace Tamarind
