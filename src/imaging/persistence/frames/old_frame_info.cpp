// The layout in which animations were stored before descriptors. It grew by extensions at the end of its records, each
// behind its length. It is only read.
#include "foundation/streams/block_padding.h"
#include "foundation/values/descriptor_stream.h"
#include "imaging/core/image/image.h"
#include "imaging/core/layers/blending/blend_mode_keys.h"
#include "imaging/core/styles/effects_descriptor.h"
#include "imaging/persistence/frames/animation_storage.h"
#include "imaging/persistence/frames/frame_layer_records.h"
#include "imaging/persistence/frames/stored_animation.h"
#include "imaging/persistence/layer_extra_data.h"
#include "imaging/persistence/legacy_effects_record.h"
#include "imaging/pixels/storage/unknown_format.h"
#include "imaging/suites/editor_signature.h"

namespace Tamarind {

namespace {

constexpr int32_t kVersion = 1;  // of everything in it
// Frames without an extension carry no ID. ReadFrameExtension numbers them from here in the order
// of reading: 1000, 1001 and so on.
constexpr int32_t kFirstImpliedFrameID = 1000;
constexpr int32_t kFrameSetsMark = 247;
constexpr uint64_t kChunkHeaderSize = 12;  // tag, length and version

// Delay 4, layer count 4, disposal 1 and the length of the extension 4. It has to match what
// ReadFrame reads.
constexpr uint32_t kLeastFrameSize = 13;
// ID 4, origin 8, visibility 1, blend mode 4, opacity 1, skipped 4, mask offset 8, then four
// single bytes and the length of the extension 4. It has to match what ReadLayer reads.
constexpr uint32_t kLeastLayerSize = 38;
// The ID and the current frame take 8 of these bytes, and the rest is for ReadFrameSet.
constexpr uint32_t kLeastFrameSetSize = 20;

[[noreturn]] void ThrowUnreadableData() {
  NanoTrellis::ThrowOperationFailedText(
      "$$$/Err/Document/CoppiceImageResources=Coppice-specific data could not be read.");
}

void RequireVersion(SReadStream& stream) {
  if (stream.ReadLong() != kVersion) ThrowObsoleteFrameInfo();
}

// Refuses a count whose records can't fit in what is left, before a loop relies on it. With 100
// bytes left and 38 for a layer, 2 layers pass and 3, which need 114, don't. The product is taken
// in 64 bits so that it can't wrap. The function for negative counts must throw, as the code after
// it takes the count as positive or 0.
uint32_t ReadSignedCount(SReadStream& stream, uint32_t least_size, void (*refuse_negative)()) {
  const int32_t count = stream.ReadLong();
  if (count < 0) refuse_negative();
  if (uint64_t(count) * least_size > stream.GetRemaining()) ThrowObsoleteFrameInfo();
  return uint32_t(count);
}

// The braces fix the order of the two reads, x before y. As plain function arguments they could be
// evaluated either way round.
GPoint ReadPlace(SReadStream& stream) { return OffsetStoredPlace({stream.ReadLong(), stream.ReadLong()}); }

void ReadVectorMaskChunk(SReadStream& chunk, CLayerSettings& settings) {
  settings.SetVectorMaskOffset(ReadPlace(chunk));
  settings.SetVectorMaskInverted(chunk.ReadBoolean());
  settings.SetVectorMaskLinked(chunk.ReadBoolean());
}

void ReadBlendingChunk(SReadStream& chunk, CLayerSettings& settings) {
  settings.SetFillOpacity(chunk.ReadByte());
  settings.SetBlendClipped(chunk.ReadBoolean());
  settings.SetBlendInterior(chunk.ReadBoolean());
  settings.SetKnockout(Knockout(chunk.ReadByte()));
  ChannelBitSet disabled;
  // The file counts 32-bit numbers, while Read is given bytes: a count of 2 becomes 8.
  disabled.Read(chunk, chunk.ReadCount(sizeof(int32_t)) * sizeof(int32_t));
  settings.SetDisabledChannels(disabled);
  BlendRanges ranges = settings.GetBlendRanges();
  ranges.Read(chunk);
  settings.SetBlendRanges(ranges);

  // A chunk may end here. The four settings below, one byte each, then stay as they were.
  if (chunk.GetRemaining() < 4) return;
  settings.SetKnockoutBlocking(Knockout(chunk.ReadByte()));
  settings.SetTransparencyShapesLayer(chunk.ReadBoolean());
  settings.SetLayerMaskAsGlobalMask(chunk.ReadBoolean());
  settings.SetVectorMaskAsGlobalMask(chunk.ReadBoolean());
}

void ReadChunk(uint32_t tag, SReadStream& chunk, CLayerSettings& settings) {
  if (chunk.GetRemaining() < sizeof kVersion) return;
  const bool is_known_version = chunk.ReadLong() == kVersion;
  // Effects are taken whatever the version says, so this comes before the check. The version still
  // had to be read to reach the descriptor behind it.
  if (tag == FourCC("lfx2")) return settings.SetEffects(MakeEffectsFromDescriptor(ReadActionDescriptor(chunk)));
  if (!is_known_version) return;
  if (tag == FourCC("FrVc")) ReadVectorMaskChunk(chunk, settings);
  if (tag == FourCC("FrBl")) ReadBlendingChunk(chunk, settings);
  if (tag == FourCC("FrXr")) settings.SetFXReferencePoint({.x = chunk.ReadDouble(), .y = chunk.ReadDouble()});
}

void ReadLayerExtension(SReadStream& extension, CLayerSettings& settings) {
  if (extension.GetRemaining() == 0) return;
  RequireVersion(extension);
  EffectsPoint phase;
  settings.SetEffects(ReadLegacyEffects(extension, phase));
  SkipPadding(extension);
  // With no room left for a chunk, the point that came with the effects is used. Otherwise the
  // settings keep the one they had, unless a chunk brings another.
  if (extension.GetRemaining() < kChunkHeaderSize) settings.SetFXReferencePoint(phase);
  // Each round takes at least the 8 bytes of tag and length, so the loop ends. A chunk that its
  // reader leaves half read or doesn't know does no harm to the next, since FrameInfoPart has
  // already taken it whole from the extension.
  while (extension.GetRemaining() > kChunkHeaderSize) {
    const uint32_t tag = extension.ReadOSType();
    ReadChunk(tag, FrameInfoPart(extension).GetStream(), settings);
  }
}

// What the oldest records didn't hold was alike in all frames.
CLayerSettings GetSharedSettings(const CLayer& layer) {
  const CLayerSettings& live = layer.GetSettings();
  CLayerSettings settings;
  settings.SetLayerID(live.GetLayerID());
  settings.SetEffects(live.GetEffects());
  settings.SetBlendRanges(live.GetBlendRanges());
  settings.SetVectorMaskOffset(live.VectorMaskOffset());
  settings.SetVectorMaskInverted(live.GetVectorMaskInverted());
  settings.SetVectorMaskLinked(live.GetVectorMaskLinked());
  settings.SetFXReferencePoint(live.FXReferencePoint());
  return settings;
}

void ReadLayer(SReadStream& stream, const CImage& image, CFrameInfo& frame) {
  // The layer may no longer exist. Its record is still read to the end, because the next one
  // begins there, and is dropped afterwards.
  const CLayer* layer = image.FindLayerByID(LayerID(stream.ReadLong()));
  CLayerSettings settings = layer ? GetSharedSettings(*layer) : CLayerSettings();
  settings.SetOrigin(ReadPlace(stream));
  settings.SetVisible(stream.ReadBoolean());
  // The record holds the key alone, so the signature is supplied here.
  settings.SetBlendMode(KeyToBlendMode({.signature = kEditorSignature, .key = stream.ReadOSType()}));
  settings.SetOpacity(stream.ReadByte());
  stream.Skip(2 * sizeof(int16_t));
  settings.SetLayerMaskOffset(ReadPlace(stream));
  settings.SetLayerMaskEnabled(stream.ReadBoolean());
  stream.Skip(1);
  settings.SetLayerMaskLinked(stream.ReadBoolean());
  stream.Skip(1);
  ReadLayerExtension(FrameInfoPart(stream).GetStream(), settings);

  if (!layer) return;
  frame.AddLayerSettings(settings);
  // Tells ReconcileFramesWithLayers that this layer has its records and mustn't be added to the
  // frames as a new one.
  if (LayerExtraData* extra = LayerExtraData::Find(*layer)) extra->SetHasFrameData(true);
}

void ReadFrameExtension(SReadStream& extension, int32_t& next_implied_id, CFrameInfo& frame) {
  if (extension.GetRemaining() == 0) return frame.SetID(FrameID(next_implied_id++));
  RequireVersion(extension);
  frame.SetID(FrameID(extension.ReadLong()));
  // An extension that ends after the ID leaves the frame with the image's angle, which ReadFrame
  // has set beforehand.
  if (extension.GetRemaining() >= sizeof(int32_t)) frame.SetGlobalAngle(extension.ReadLong());
}

CFrameInfo ReadFrame(SReadStream& stream, const CImage& image, int32_t& next_implied_id) {
  CFrameInfo frame;
  frame.SetGlobalAngle(image.GetGlobalAngle());
  frame.SetDelay(stream.ReadLong());
  // The count stands before the disposal and the extension, but the layers themselves come after
  // both.
  const uint32_t layer_count = ReadSignedCount(stream, kLeastLayerSize, ThrowUnreadableData);
  // A byte beyond kAutomatic is brought down to it.
  frame.SetDisposal(std::min(FrameDisposal(stream.ReadByte()), FrameDisposal::kAutomatic));
  ReadFrameExtension(FrameInfoPart(stream).GetStream(), next_implied_id, frame);
  for (uint32_t i = 0; i < layer_count; ++i) ReadLayer(stream, image, frame);
  return frame;
}

// Without sets of its own, a file has all frames in the document's.
void ReadTrailer(SReadStream& trailer, const CReadRolloversProc& read_rollovers, StoredAnimation& stored) {
  if (trailer.GetRemaining() < sizeof kFrameSetsMark || trailer.ReadLong() != kFrameSetsMark) return;
  // The sets that follow replace the one ReadOldFrameInfo has filled. The frames themselves stay
  // in stored.frames, where Repair looks up those that the new sets name.
  stored.frame_sets.clear();
  const uint32_t count = trailer.ReadCount(kLeastFrameSetSize);
  stored.current_set = FrameSetID(trailer.ReadLong());
  for (uint32_t i = 0; i < count; ++i) {
    const FrameSetID id(trailer.ReadLong());
    stored.current_frames[id] = trailer.ReadLong();
    stored.frame_sets[id] = ReadFrameSet(trailer);
  }
  if (trailer.GetRemaining() > 0) read_rollovers(trailer);
}

// The layers' own records of that time had no room for overlays, nor for a mask that isn't linked.
void CompleteLayersFromCurrentFrame(CImage& image) {
  const CFrameInfo current = GetAnimation(image).GetCurrentFrameRecord();
  const StFrameEditScope applying(StFrameEditScope::kApplyingFrame);
  for (const auto& [id, recorded] : current.GetLayers()) {
    CLayer& layer = image.GetLayerByID(id);
    CLayerSettings settings = layer.GetSettings();
    CLayerFX effects = settings.GetEffects();
    effects.AdoptOverlays(recorded.GetEffects());
    settings.SetEffects(effects);
    // Has to come before the effects go to the layer, as stored effects lack the pixels of their
    // patterns.
    LoadPatternsInSettings(image, settings);
    layer.SetLayerEffects(settings.GetEffects());
    // Works one way: a linked mask in the frame leaves the layer as it is.
    if (!recorded.GetLayerMaskLinked()) layer.SetLayerMaskLinked(false);
  }
}

}  // namespace

void ReadOldFrameInfo(CImage& image, SReadStream& stream, const CReadRolloversProc& read_rollovers,
                      bool show_new_layers) {
  ReadOrResetAnimation(image, [&] {
    RequireVersion(stream);
    const int32_t loop_count = stream.ReadLong();
    const uint32_t frame_count = ReadSignedCount(stream, kLeastFrameSize, ThrowBadVandelType);
    // Without frames nothing is installed, and just the loop count of the document's set changes.
    if (frame_count == 0) return GetAnimation(image).SetLoopCount(loop_count, kDocumentFrameSet);

    StoredAnimation stored{.frame_sets = {{kDocumentFrameSet, {.loop_count = loop_count}}},
                           .current_frames = {{kDocumentFrameSet, stream.ReadLong()}}};
    int32_t next_implied_id = kFirstImpliedFrameID;
    for (uint32_t i = 0; i < frame_count; ++i) {
      const CFrameInfo frame = ReadFrame(stream, image, next_implied_id);
      // If two frames have the same ID, the later one replaces the earlier here, while the set
      // names the ID twice. Repair then keeps a single mention.
      stored.frames[frame.GetID()] = frame;
      stored.frame_sets[kDocumentFrameSet].frames.push_back(frame.GetID());
    }
    ReadTrailer(FrameInfoPart(stream).GetStream(), read_rollovers, stored);

    // The order matters: the two calls below work on the installed animation, and the last one
    // needs its current frame. If one of them throws, ReadOrResetAnimation resets what was
    // installed.
    InstallAnimation(image, std::move(stored));
    ReconcileFramesWithLayers(image, show_new_layers);
    CompleteLayersFromCurrentFrame(image);
  });
}

}  // namespace Tamarind
