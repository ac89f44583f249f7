/*
 * Writes and reads the tagged blocks at the end of a layer record, each a signature, a key, a
 * length and data. `BlockWriter` goes through the record in a fixed order and tracks the version
 * that its blocks call for. `BlockReader` accepts blocks in any order: it stores most values at
 * once, notes where the data for the kind of layer stand, and hands unknown blocks to the kept
 * data. Values that depend on several blocks wait for `Finish`, which must run after the last one.
 */
#include "imaging/persistence/layered/layer_record_blocks.h"

#include <algorithm>
#include <cmath>

#include "foundation/values/descriptor_stream.h"
#include "imaging/core/image/layer_structure.h"
#include "imaging/core/styles/effects_descriptor.h"
#include "imaging/geometry/paths/path_records.h"
#include "imaging/persistence/legacy_effects_record.h"
#include "imaging/pixels/storage/stored_rows.h"
#include "imaging/suites/editor_signature.h"
#include "platform/text/code_units.h"

namespace Tamarind {
namespace {

// The old locks, placed content and foreign effects are recognized in reading, but `BlockWriter`
// itself doesn't write them.
enum Key : uint32_t {
  kEffects = FourCC("lfx2"),
  kLegacyEffects = FourCC("lrFX"),
  kVectorMask = FourCC("vmsk"),
  kSharedChannels = FourCC("shVE"),
  kUnicodeName = FourCC("luni"),
  kLayerID = FourCC("lyid"),
  kNameSource = FourCC("lnsr"),
  kDisabledChannels = FourCC("brst"),
  kLocks = FourCC("lspf"),
  kOldLocks = FourCC("lshp"),
  kFillOpacity = FourCC("iOpa"),
  kBlendClipped = FourCC("clbl"),
  kBlendInterior = FourCC("infx"),
  kKnockout = FourCC("knko"),
  kTransparencyShapes = FourCC("tsly"),
  kGlobalLayerMask = FourCC("lmgm"),
  kGlobalVectorMask = FourCC("vmgm"),
  kReferencePoint = FourCC("fxrp"),
  kVersion = FourCC("lyvr"),
  kPlacedContent = FourCC("PlLd"),
  kForeignEffects = FourCC("ffxi"),
};

// A record is as young as the youngest of its blocks, unless it says more.
constexpr int32_t kOldestVersion = 50, kVersionWithFillOpacity = 60, kVersionWithGlobalMasks = 70;

// Both directions use this: the writer to find the version to state, the reader to judge the age
// of a record that states none. A key that isn't listed doesn't raise the version.
int32_t GetVersionOf(uint32_t key) {
  switch (key) {
    case kBlendInterior:
    case kDisabledChannels:
    case kBlendClipped:
    case kFillOpacity:
    case kKnockout:
    case kVectorMask:
    case kOldLocks:
    case kLocks:
      return kVersionWithFillOpacity;
    case kTransparencyShapes:
    case kGlobalLayerMask:
    case kGlobalVectorMask:
      return kVersionWithGlobalMasks;
    default:
      return kOldestVersion;
  }
}

constexpr size_t kLongestUnicodeName = 255;

std::u16string_view CutName(std::u16string_view name) {
  return platform::CutBetweenCharacters(name, kLongestUnicodeName);
}

// --- Writing

class BlockWriter {
 public:
  // Dereferences `record.layer`, so this works only for a record that was built for writing.
  BlockWriter(const LayerRecord& record, SWriteStream& stream)
      : record_(record), settings_(record.settings), layer_(*record.layer), stream_(stream) {}

  void WriteAll() {
    if (settings_.GetEffects().HasAnyEffect()) WriteEffects();
    if (record_.vector_mask) WriteVectorMask();
    if (const SharedChannelFlags& shared = record_.shared_channels; shared.colors || shared.mask)
      Write(kSharedChannels, [&] { shared.Write(stream_); });
    layer_.WriteAdditionalInfo(stream_);
    Write(kUnicodeName, [&] { stream_.WriteUnicodeString(CutName(record_.name.text.UTF16())); });
    WriteNumber(kLayerID, settings_.GetLayerID().value);
    WriteNumber(kNameSource, int32_t(record_.name.kind));
    if (const ChannelBitSet disabled = settings_.GetDisabledChannels(); !disabled.IsEmpty())
      Write(kDisabledChannels, [&] { disabled.Write(stream_); });
    // Written for each layer, as the flag in the fixed fields knows nothing but the lock on
    // transparency.
    WriteNumber(kLocks, int32_t(record_.locks.ToFlags()));
    // The fill and knockout of a divider mean nothing for its group; `FitToDivider` sets them on
    // reading.
    if (!AsDivider(layer_)) WriteBlending();
    Write(kReferencePoint, [&] {
      stream_.WriteDouble(settings_.FXReferencePoint().x);
      stream_.WriteDouble(settings_.FXReferencePoint().y);
    });
    // Must follow the blocks above, since each may raise `version_`. A lower version needs no
    // block: the locks, which are written above without a condition, already tell a reader that
    // the record is at least of version 60.
    if (version_ == kVersionWithGlobalMasks) WriteNumber(kVersion, version_);
    LayerExtraData::FromLayer(layer_).Write(stream_);
  }

 private:
  // The length counts the padding.
  template <class WriteData>
  void Write(Key key, const WriteData& write_data) {
    // A block with a single byte gets 3 bytes of padding and states a length of 4. Padding after
    // `Close` would leave it out of the length, and a reader would look for the next block too
    // early.
    stream_.WriteOSType(kEditorSignature);
    stream_.WriteOSType(key);
    StWriteLengthMarker length(stream_);
    write_data();
    length.PadToFour();
    length.Close();
    version_ = std::max(version_, GetVersionOf(key));
  }
  void WriteNumber(Key key, int32_t number) {
    Write(key, [&] { stream_.WriteLong(number); });
  }
  void WriteByte(Key key, uint8_t byte) {
    Write(key, [&] { stream_.WriteByte(byte); });
  }

  // Stores the effects twice, as a descriptor and in the legacy form. `BlockReader` prefers the
  // descriptor if it finds both.
  void WriteEffects() {
    const CLayerFX& effects = settings_.GetEffects();
    Write(kEffects, [&] { WriteActionDescriptor(stream_, MakeEffectsDescriptor(effects), true); });
    Write(kLegacyEffects, [&] { WriteLegacyEffects(effects, stream_, *layer_.GetColorSpace()); });
  }

  void WriteVectorMask() {
    const VectorMaskData mask{.path = record_.vector_mask,
                              .inverted = settings_.GetVectorMaskInverted(),
                              .linked = settings_.GetVectorMaskLinked(),
                              .disabled = !settings_.GetVectorMaskEnabled()};
    Write(kVectorMask, [&] { WriteVectorMaskData(mask, stream_, record_.document_rect); });
  }

  void WriteBlending() {
    if (settings_.GetFillOpacity() != 255) WriteByte(kFillOpacity, settings_.GetFillOpacity());
    WriteByte(kBlendClipped, settings_.GetBlendClipped());
    WriteByte(kBlendInterior, settings_.GetBlendInterior());
    Write(kKnockout, [&] {
      stream_.WriteByte(uint8_t(settings_.GetKnockout()));
      stream_.WriteByte(uint8_t(settings_.GetKnockoutBlocking()));
    });
    // The key alone stands for version 60, but a blocking knockout calls for 70, so the version is
    // raised by hand.
    if (settings_.GetKnockoutBlocking() != Knockout::kNone) version_ = kVersionWithGlobalMasks;
    if (!settings_.GetTransparencyShapesLayer()) WriteByte(kTransparencyShapes, false);
    // Unless a block says otherwise, a mask is global when it isn't linked.
    if (layer_.HasLayerMask() && settings_.GetLayerMaskAsGlobalMask() == settings_.GetLayerMaskLinked())
      WriteByte(kGlobalLayerMask, settings_.GetLayerMaskAsGlobalMask());
    // The rule for the layer mask applies here too. Linked and not global is what a reader
    // assumes, and needs no block; linked and global does. Equal values are thus the exception
    // that must be written.
    if (record_.vector_mask && settings_.GetVectorMaskAsGlobalMask() == settings_.GetVectorMaskLinked())
      WriteByte(kGlobalVectorMask, settings_.GetVectorMaskAsGlobalMask());
  }

  const LayerRecord& record_;
  const CLayerSettings& settings_;
  const CLayer& layer_;
  SWriteStream& stream_;
  // Starts at 60 and not at the oldest version, so the comparison in `WriteAll` only has to look
  // for 70.
  int32_t version_ = kVersionWithFillOpacity;
};

// --- Reading

Knockout ToKnockout(uint8_t byte) { return byte <= uint8_t(Knockout::kDeep) ? Knockout(byte) : Knockout::kNone; }

// 1 and 2 are levels, 3 and 4 both lock everything, and any other number locks nothing.
LayerLocks ToOldLocks(int32_t number) {
  if (number == 1 || number == 2) return {.level = LayerLocks::Level(number)};
  return {.all = number == 3 || number == 4};
}

// What is no number, or farther out than any layer, is taken as 0.
double ReadCoordinate(SReadStream& stream) {
  const double coordinate = stream.ReadDouble();
  // A comparison with NaN is false, which sends it to 0 as well.
  return std::abs(coordinate) <= kSoundCoordinates.right ? coordinate : 0;
}

// Collects during the loop what can't be decided block by block: the version, which effects were
// seen, and whether masks are global. The settings it changes are those of the record itself.
class BlockReader {
 public:
  BlockReader(LayerRecord& record, SReadStream& stream, CImage* image)
      : record_(record), settings_(record.settings), stream_(stream), image_(image) {}

  void ReadUpTo(uint64_t end) {
    while (stream_.GetPosition() + kBlockHeaderSize <= end) {
      const uint32_t signature = stream_.ReadOSType(), key = stream_.ReadOSType();
      const int32_t stated_length = stream_.ReadLong();
      // A negative length leaves no way to find the next block, so reading ends here. What was
      // read so far is kept, and `Finish` still runs.
      if (stated_length < 0) break;
      const uint64_t start = stream_.GetPosition();
      // Cuts a block that claims too much to what is left. With 40 bytes left, a stated length of
      // 100 becomes 40, and the loop then ends for lack of another header.
      const auto length = uint32_t(std::min(uint64_t(stated_length), end - start));
      // The signature is tested first, so a block of another signature is kept even if its key
      // looks like one of ours.
      if (signature != kEditorSignature || !ReadOwnBlock(key, length))
        record_.kept.ReadLayerExtraRecord(signature, key, length, image_, stream_);
      // Makes up for a block that was read only in part, as well as for one whose reader went
      // beyond its length.
      stream_.SetPosition(start + length);
    }
  }

  void Finish() {
    // Waits until now because the block may stand anywhere, and one that comes later replaces
    // `kind_block` as a whole.
    if (record_.kind_block && record_.HasUserMask())
      record_.kind_block->mask_default_color = record_.GetUserMask().default_color;
    // Decided last, since any block may show that the record is younger, and effects may come
    // after the opacity was read.
    if (version_ < kVersionWithFillOpacity && !has_effects_) MoveOpacityIntoFill();
    // A mask that isn't there counts as linked.
    settings_.SetLayerMaskAsGlobalMask(global_layer_mask_.value_or(!settings_.GetLayerMaskLinked()));
    // Without a block of its own the mask is global when it isn't linked. The link is known only
    // after the vector mask's block, which may come after the one for the global mask.
    settings_.SetVectorMaskAsGlobalMask(global_vector_mask_.value_or(!settings_.GetVectorMaskLinked()));
  }

 private:
  bool ReadOwnBlock(uint32_t key, uint32_t length) {
    version_ = std::max(version_, GetVersionOf(key));
    if (ReadBlending(key, length) || ReadDescription(key, length)) return true;
    // Asked last, so a key that is handled above never counts as a kind of layer. A key that is no
    // kind either returns false and goes to the kept data.
    if (!FindLayerTypeForRecord(kEditorSignature, key)) return false;
    // Remembers only the place and length of the data. `ReadUpTo` then steps over them.
    record_.kind_block = {.key = key, .data_offset = stream_.GetPosition(), .data_length = length};
    return true;
  }

  // How the layer shows.
  bool ReadBlending(uint32_t key, uint32_t length) {
    switch (key) {
      case kEffects:
        settings_.SetEffects(MakeEffectsFromDescriptor(ReadActionDescriptor(stream_)));
        has_effects_ = has_described_effects_ = true;
        return true;
      case kLegacyEffects:
        // The descriptor wins in either order: legacy effects that come first are overwritten, and
        // those that come later are ignored.
        if (!has_described_effects_) settings_.SetEffects(ReadLegacyEffectsFromFile(stream_));
        has_effects_ = true;
        return true;
      case kReferencePoint:
        // Braces evaluate from left to right, so x is read before y. Arguments in parentheses
        // wouldn't promise that.
        settings_.SetFXReferencePoint({ReadCoordinate(stream_), ReadCoordinate(stream_)});
        return true;
      case kVectorMask:
        ReadVectorMask(length);
        return true;
      case kBlendInterior:
        settings_.SetBlendInterior(stream_.ReadBoolean());
        return true;
      case kBlendClipped:
        settings_.SetBlendClipped(stream_.ReadBoolean());
        return true;
      case kFillOpacity:
        settings_.SetFillOpacity(stream_.ReadByte());
        return true;
      case kKnockout:
        settings_.SetKnockout(ToKnockout(stream_.ReadByte()));
        settings_.SetKnockoutBlocking(ToKnockout(stream_.ReadByte()));
        return true;
      case kDisabledChannels:
        ReadDisabledChannels(length);
        return true;
      case kTransparencyShapes:
        settings_.SetTransparencyShapesLayer(stream_.ReadBoolean());
        return true;
      case kGlobalLayerMask:
        global_layer_mask_ = stream_.ReadBoolean();
        return true;
      case kGlobalVectorMask:
        global_vector_mask_ = stream_.ReadBoolean();
        return true;
      default:
        return false;
    }
  }

  // What the layer is called, and what may be done with it.
  bool ReadDescription(uint32_t key, uint32_t length) {
    switch (key) {
      case kVersion:
        // A stated version can only raise the one found from the blocks.
        version_ = std::max(version_, stream_.ReadLong());
        return true;
      case kLayerID:
        settings_.SetLayerID(LayerID(stream_.ReadLong()));
        return true;
      case kUnicodeName:
        ReadUnicodeName(length);
        return true;
      case kNameSource:
        record_.name.kind = LayerName::Kind(stream_.ReadOSType());
        return true;
      case kLocks:
        record_.locks = LayerLocks::FromFlags(stream_.ReadULong());
        return true;
      case kOldLocks:
        record_.locks = ToOldLocks(stream_.ReadLong());
        return true;
      case kSharedChannels:
        record_.shared_channels = SharedChannelFlags::Read(stream_);
        return true;
      case kPlacedContent:
        record_.has_placed_content = true;
        return true;
      default:
        // Foreign effects are claimed but not read, which drops them instead of passing them to
        // the kept data.
        return key == kForeignEffects;
    }
  }

  void ReadVectorMask(uint32_t length) {
    // The path is stored in fractions of the document, so `document_rect` must be set before the
    // blocks are read.
    const VectorMaskData mask = ReadVectorMaskData(stream_, stream_.GetPosition() + length, record_.document_rect);
    record_.vector_mask = mask.path;
    settings_.SetVectorMaskInverted(mask.inverted);
    settings_.SetVectorMaskLinked(mask.linked);
    settings_.SetVectorMaskEnabled(!mask.disabled);
  }

  void ReadDisabledChannels(uint32_t length) {
    ChannelBitSet channels;
    channels.Read(stream_, length);
    settings_.SetDisabledChannels(channels);
  }

  void ReadUnicodeName(uint32_t length) {
    // The count takes 4 bytes and each unit 2, so a block of 10 bytes has room for 3 units,
    // whatever count it states. A block too short for a count gives a negative room, which the
    // clamp turns into 0.
    const int64_t count = stream_.ReadLong(), room = (int64_t{length} - 4) / 2;
    // Reads one unit more than a name may have, so that `CutName` can see what follows the cut. A
    // count of 300 with enough room reads 256 units.
    std::u16string name(size_t(std::clamp<int64_t>(std::min(count, room), 0, kLongestUnicodeName + 1)), 0);
    for (char16_t& unit : name) unit = stream_.ReadUShort();
    // Passing `c_str()` ends the name at its first zero unit, so a stored terminator doesn't
    // become part of it.
    record_.name.text = CutName(name.c_str());
  }

  // Before there was a fill opacity, the opacity did its work in these modes.
  void MoveOpacityIntoFill() {
    const BlendMode mode = settings_.GetBlendMode();
    if (mode != BlendMode::kDifference && mode != BlendMode::kColorDodge && mode != BlendMode::kColorBurn) return;
    settings_.SetTransparencyShapesLayer(false);
    // An opacity of 128 becomes a fill opacity of 128 under an opacity of 255. The fill must be
    // set first, before the opacity is overwritten.
    settings_.SetFillOpacity(settings_.GetOpacity());
    settings_.SetOpacity(255);
  }

  LayerRecord& record_;
  CLayerSettings& settings_;
  SReadStream& stream_;
  CImage* image_;
  // Starts at the oldest version, unlike in the writer, so that a record without younger blocks
  // counts as old in `Finish`.
  int32_t version_ = kOldestVersion;
  bool has_effects_ = false;
  bool has_described_effects_ = false;
  // Empty means that no block was found, which is different from a block that says false.
  std::optional<bool> global_layer_mask_;
  std::optional<bool> global_vector_mask_;
};

}  // namespace

void WriteLayerBlocks(const LayerRecord& record, SWriteStream& stream) { BlockWriter(record, stream).WriteAll(); }

void ReadLayerBlocks(LayerRecord& record, SReadStream& stream, uint64_t end, CImage* image) {
  BlockReader reader(record, stream, image);
  reader.ReadUpTo(end);
  reader.Finish();
}

}  // namespace Tamarind
