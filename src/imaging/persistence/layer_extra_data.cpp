/*
 * Carries the blocks of a layer record that hold neither pixels nor settings between a layered
 * file and a layer's extension. Reading goes from ReadLayerExtraRecord() to a handler for the
 * block's key and gathers the results in a KeptLayerData. SetKept() puts that into the layer, and
 * AdjustFramePositions() then ties the animation's data to it. Writing repeats foreign blocks and
 * items from what was kept, but builds our own items afresh from the layer and its image.
 * GetWrittenLength() runs the same Write() against a counter, so the length follows from the very
 * code that makes the bytes.
 */
#include "imaging/persistence/layer_extra_data.h"

#include <functional>

#include "foundation/rounding.h"
#include "foundation/streams/block_padding.h"
#include "foundation/streams/counting_port.h"
#include "imaging/core/animation/animation.h"
#include "imaging/core/image/image.h"
#include "imaging/core/image/layer_structure.h"
#include "imaging/core/layers/extension_slot.h"
#include "imaging/core/layers/section_divider_layer.h"
#include "imaging/persistence/frames/frame_layer_records.h"
#include "imaging/pixels/storage/bounded_record.h"
#include "imaging/suites/editor_signature.h"

namespace Tamarind {

namespace {

// Blocks of a layer record.
constexpr uint32_t kColorLabelBlock = FourCC("lclr");
constexpr uint32_t kMetadataBlock = FourCC("shmd");
constexpr uint32_t kPatternSetsBlock = FourCC("shpa");
constexpr uint32_t kOldPatternSetsBlock = FourCC("shps");
constexpr uint32_t kTypeBlock = FourCC("TySh");
constexpr uint32_t kOldTypeBlock = FourCC("tySh");

// Our own metadata items, and our own set of patterns.
constexpr uint32_t kFramesItem = uint32_t(FrameDataFormat::kCurrent);
constexpr uint32_t kOldFramesItem = uint32_t(FrameDataFormat::kOld);
constexpr uint32_t kCompsItem = FourCC("cmls");
constexpr uint32_t kPropagationItem = FourCC("mdyn");
constexpr uint32_t kGroupFlagItem = FourCC("sgrp");
constexpr uint32_t kFramePatternsSet = FourCC("patm");

// Signature, key, flag with three bytes of padding, and length: 4 + 4 + (1 + 3) + 4.
constexpr uint32_t kItemHeaderSize = 16;
// An item with this value is treated like one too short to hold a number: propagation_flags stays
// unset.
constexpr uint32_t kNoPropagationFlags = 0x40000000;
constexpr int16_t kLastColorLabel = 8;

// Reading

// Answers whether the item is one of ours.
bool ReadOwnItem(uint32_t key, SReadStream& data, CImage* image, KeptLayerData& kept) {
  // An item of ours that is too short for a number is still taken as ours, but changes nothing.
  const bool has_number = data.GetRemaining() >= sizeof(uint32_t);
  switch (key) {
    case kPropagationItem:
      if (const uint32_t flags = has_number ? data.ReadULong() : kNoPropagationFlags; flags != kNoPropagationFlags)
        kept.propagation_flags = flags;
      return true;
    case kGroupFlagItem:
      if (has_number) kept.divider_group_flag = data.ReadLong() != 0;
      return true;
    case kFramesItem:
    case kOldFramesItem:
      // Without an image the settings are dropped, yet the item still counts as read. Otherwise it
      // would be kept as a foreign one and written again beside the new one. The key serves as the
      // format, because both constants are made from FrameDataFormat.
      if (image) kept.frame_data_layer_id = ReadFrameLayerSettings(data, *image, FrameDataFormat(key));
      kept.has_frame_data = true;
      return true;
    case kCompsItem:
      if (const auto point = image ? ReadCompLayerSettings(data, *image) : std::nullopt)
        kept.frame_reference_point = point;
      kept.has_frame_data = true;
      return true;
    default:
      return false;
  }
}

void ReadMetadata(SReadStream& block, CImage* image, KeptLayerData& kept) {
  for (uint32_t left = block.ReadCount(kItemHeaderSize); left > 0; --left) {
    // Initializers in braces are evaluated from left to right, so the signature is read before the
    // key.
    MetadataItem item{.signature = block.ReadOSType(), .key = block.ReadOSType()};
    item.copy_on_duplicate = block.ReadBoolean();
    block.Skip(3);
    ReadBoundedRecord(block, block.ReadULong(), [&](SReadStream& data) {
      // An item with our signature but an unknown key is kept like a foreign one. ReadOwnItem()
      // has read nothing from it when it answers false, so the copy below gets the data from its
      // start.
      if (item.signature == kEditorSignature && ReadOwnItem(item.key, data, image, kept)) return;
      item.data.ReadFromStream(data, int64_t(data.GetRemaining()));
      kept.metadata_items.push_back(item);
    });
    // Counterpart of the padding that AddKept() writes behind the data, outside the item's length.
    SkipPadding(block);
  }
}

// Our own set is made anew for every file; it only tells which patterns have got other identifiers meanwhile.
void KeepPatternSets(const std::vector<PatternSet>& sets, KeptLayerData& kept) {
  for (const PatternSet& set : sets) {
    if (set.signature != kEditorSignature || set.key != kFramePatternsSet) {
      kept.pattern_sets.push_back(set);
      continue;
    }
    // Pairs of equal identifiers need no entry, since MapPatternID() returns what it doesn't find
    // unchanged. If an identifier comes twice, the later entry wins.
    for (const PatternSet::Item& item : set.items)
      if (item.id != item.pattern_id) kept.pattern_id_map[item.id] = item.pattern_id;
  }
}

// Labels from 0 to kLastColorLabel are kept; others, such as -1 or 9, become 0, which stands for
// no label in HasPersistentData().
int16_t ReadColorLabel(SReadStream& block) {
  const int16_t label = block.ReadShort();
  return label >= 0 && label <= kLastColorLabel ? label : 0;
}

// Writing

void WriteBlock(SWriteStream& stream, uint32_t signature, uint32_t key, const std::function<void()>& write_data) {
  stream.WriteOSType(signature);
  stream.WriteOSType(key);
  StWriteLengthMarker length(stream);
  write_data();
  length.Close();
}

// Writes the items of a metadata block, and at the end their number in front of them.
class MetadataWriter {
 public:
  // The position is noted before the zero is written, as Finish() puts the count over that zero.
  // Without Finish() the block would claim to have no items.
  explicit MetadataWriter(SWriteStream& stream) : stream_(stream), start_(stream.GetPosition()) { stream.WriteLong(0); }

  void AddKept(const MetadataItem& item) {
    WriteHeader(item.signature, item.key, item.copy_on_duplicate);
    // The length is that of the data alone, so an item that is read and written again keeps its
    // exact size.
    stream_.WriteCount(item.data.GetSize());
    item.data.WriteToStream(stream_);
    WritePadding(stream_, start_);
  }

  // The length of our own items includes their padding.
  void AddOwn(uint32_t key, bool copy_on_duplicate, const std::function<void()>& write_data) {
    WriteHeader(kEditorSignature, key, copy_on_duplicate);
    StWriteLengthMarker length(stream_);
    write_data();
    length.PadToFour();
    length.Close();
  }

  void Finish() { stream_.OverwriteLong(start_, count_); }

 private:
  // Counts the item as well, so each header written is in the number that Finish() stores. The
  // three zeros are those that ReadMetadata() skips behind the flag.
  void WriteHeader(uint32_t signature, uint32_t key, bool copy_on_duplicate) {
    stream_.WriteOSType(signature);
    stream_.WriteOSType(key);
    stream_.WriteBoolean(copy_on_duplicate);
    stream_.WriteZeros(3);
    ++count_;
  }

  SWriteStream& stream_;
  uint64_t start_;
  uint32_t count_ = 0;
};

void WriteMetadata(SWriteStream& stream, const std::vector<MetadataItem>& items, const CLayer& layer) {
  MetadataWriter writer(stream);
  // The kept items can't clash with the ones added below, because ReadOwnItem() has taken those
  // keys out while reading.
  for (const MetadataItem& item : items) writer.AddKept(item);
  if (layer.GetImage()) {
    writer.AddOwn(kFramesItem, false, [&] { WriteFrameLayerSettings(stream, layer); });
    writer.AddOwn(kCompsItem, false, [&] { WriteCompLayerSettings(stream, layer); });
  }
  writer.AddOwn(kPropagationItem, false, [&] { stream.WriteLong(int32_t(layer.GetFlags())); });
  if (const SectionDividerLayer* divider = AsDivider(layer))
    writer.AddOwn(kGroupFlagItem, true, [&] { stream.WriteLong(divider->GetFlag()); });
  writer.Finish();
}

// Takes the sets by value, so the kept ones don't grow by another set of ours with each call, such
// as one to measure and one to write. Both identifiers of an item are the same here. If a program
// changes only `pattern_id`, KeepPatternSets() finds the difference at the next reading and maps
// the old identifier to the new.
std::vector<PatternSet> WithFramePatterns(std::vector<PatternSet> sets, const CLayer& layer) {
  if (!layer.GetImage()) return sets;
  PatternSet own{.signature = kEditorSignature, .key = kFramePatternsSet, .copy_on_duplicate = true};
  for (const VDPattern& pattern : CollectLayerPatterns(layer))
    own.items.push_back({.id = pattern.GetID(), .pattern_name = pattern.GetName(), .pattern_id = pattern.GetID()});
  if (!own.items.empty()) sets.push_back(std::move(own));
  return sets;
}

}  // namespace

void KeptLayerData::ReadLayerExtraRecord(uint32_t signature, uint32_t key, uint64_t length, CImage* image,
                                         SReadStream& stream) {
  if (signature != kEditorSignature) return stream.Skip(length);
  switch (key) {
    case kMetadataBlock:
      return ReadBoundedRecord(stream, length, [&](SReadStream& block) { ReadMetadata(block, image, *this); });
    case kColorLabelBlock:
      color_label = ReadBoundedRecord(stream, length, ReadColorLabel);
      return;
    case kPatternSetsBlock:
      return KeepPatternSets(ReadBoundedRecord(stream, length, ReadPatternSets), *this);
    // Sets of the old form are kept like the new ones, and Write() puts them out under
    // kPatternSetsBlock.
    case kOldPatternSetsBlock:
      return KeepPatternSets(ReadBoundedRecord(stream, length, ReadOldPatternSets), *this);
    case kTypeBlock:
    case kOldTypeBlock:
      // Type data isn't interpreted. It is kept under the key it came with, so that an old block
      // is also written as an old one.
      return raw_records.push_back({signature, key, ReadVMBufferFromStream(stream, int64_t(length))});
    default:
      return stream.Skip(length);
  }
}

void RegisterLayerExtraData() { LayerExtensionSlot<LayerExtraData>::Register(); }

LayerExtraData* LayerExtraData::Find(const CLayer& layer) { return LayerExtensionSlot<LayerExtraData>::Find(layer); }

LayerExtraData& LayerExtraData::FromLayer(const CLayer& layer) {
  return LayerExtensionSlot<LayerExtraData>::Get(layer);
}

void LayerExtraData::AdjustFramePositions() {
  const CLayer& layer = GetLayer();
  if (!layer.GetImage()) return;
  // What was read is filed under the layer's ID in the file. Once that is changed to the present
  // ID, the kept one follows, so that it names the same entries from then on.
  if (kept_.frame_data_layer_id != kNoLayer) {
    GetAnimation(*layer.GetImage()).LayerIDChanged(kept_.frame_data_layer_id, layer);
    kept_.frame_data_layer_id = layer.GetLayerID();
  }

  // A program that doesn't know our items may have moved the layer, and the reference point with it.
  if (!kept_.frame_reference_point) return;
  // With a kept point of (10, 20) and the layer's now at (15.2, 18), the stored places move by (5,
  // -2). The kept point isn't updated here, so a second call would move them again: call this once
  // after SetKept().
  const EffectsPoint moved = layer.GetSettings().FXReferencePoint() - *kept_.frame_reference_point;
  const GPoint offset{RoundToLong(moved.x), RoundToLong(moved.y)};
  if (offset != GPoint{}) OffsetStoredPlaces(layer, offset, offset);
}

// Only metadata items and pattern sets have the flag; raw records, the color label and the pattern
// map stay.
void LayerExtraData::DiscardNonCopied() {
  const auto stays_behind = [](const auto& kept) { return !kept.copy_on_duplicate; };
  std::erase_if(kept_.metadata_items, stays_behind);
  std::erase_if(kept_.pattern_sets, stays_behind);
}

UUID LayerExtraData::MapPatternID(const UUID& id) const {
  const auto found = kept_.pattern_id_map.find(id);
  return found == kept_.pattern_id_map.end() ? id : found->second;
}

Color LayerExtraData::ColorLabelToColor(int16_t label) {
  // Each entry names three components; the fourth is 0.
  static constexpr std::array<uint16_t, 4> kColors[] = {
      {0xDDDD, 0xDDDD, 0xDDDD}, {0xFFFF, 0x9900, 0x9900}, {0xFFFF, 0x9900, 0x6600}, {0xFFFF, 0xFFFF, 0x6600},
      {0x9900, 0xFFFF, 0x9900}, {0x9900, 0xCC00, 0xFFFF}, {0xCC00, 0x9900, 0xFFFF}, {0xBB00, 0xBB00, 0xBB00},
  };
  return Color(ColorCode::kRGB, kColors[label >= 0 && label < std::ssize(kColors) ? label : 0]);
}

void LayerExtraData::Write(SWriteStream& stream) const {
  for (const RawLayerRecord& record : kept_.raw_records)
    WriteBlock(stream, record.signature, record.key, [&] { record.data.WriteToStream(stream); });
  // Written even for label 0. The two bytes of the label and six zeros make a block of eight.
  WriteBlock(stream, kEditorSignature, kColorLabelBlock, [&] {
    stream.WriteShort(kept_.color_label);
    stream.WriteZeros(6);
  });
  WriteBlock(stream, kEditorSignature, kPatternSetsBlock,
             [&] { WritePatternSets(WithFramePatterns(kept_.pattern_sets, GetLayer()), stream); });
  WriteBlock(stream, kEditorSignature, kMetadataBlock,
             [&] { WriteMetadata(stream, kept_.metadata_items, GetLayer()); });
}

uint64_t LayerExtraData::GetWrittenLength() const {
  return CountWrittenBytes([this](SWriteStream& stream) { Write(stream); });
}

// Copies everything, even what mustn't go to a duplicate; taking that out is left to
// DiscardNonCopied().
std::unique_ptr<LayerExtension> LayerExtraData::Clone(CLayer& new_layer) const {
  auto copy = std::make_unique<LayerExtraData>(new_layer);
  copy->kept_ = kept_;
  return copy;
}

// `other` must be a LayerExtraData, as the cast doesn't check it.
void LayerExtraData::Assign(const LayerExtension& other) { kept_ = static_cast<const LayerExtraData&>(other).kept_; }

bool LayerExtraData::HasPersistentData() const {
  const CImage* image = GetLayer().GetImage();
  if (!image) return false;
  const Animation& animation = GetAnimation(*image);
  // One frame or one pending state isn't counted as data worth keeping; it takes a second one.
  // Without an image the answer is false, whatever was kept.
  return !kept_.metadata_items.empty() || !kept_.pattern_sets.empty() || !kept_.raw_records.empty() ||
         kept_.color_label != 0 || !animation.GetComps().empty() || animation.GetFrames().size() > 1 ||
         animation.GetPendingLayerStates().size() > 1;
}

}  // namespace Tamarind
