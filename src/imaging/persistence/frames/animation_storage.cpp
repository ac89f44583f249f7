/*
 * Writes the animation of an image as a tagged block and reads it back. On the way out, layer
 * origins are normalized first; then frames and sets become a descriptor in one section, and the
 * caller's rollovers fill a second. On the way in, the sections are gathered into a
 * StoredAnimation, which InstallAnimation() puts into the image before the frames are reconciled
 * with its layers. Frame descriptors carry no layers: these come from the pending layer states,
 * matched by frame ID, so the layers' records have to be read before.
 */
#include "imaging/persistence/frames/animation_storage.h"

#include <set>

#include "foundation/rounding.h"
#include "foundation/values/descriptor.h"
#include "foundation/values/descriptor_stream.h"
#include "imaging/core/image/image.h"
#include "imaging/editing/image_editor.h"
#include "imaging/persistence/frames/frame_layer_records.h"
#include "imaging/persistence/frames/stored_animation.h"
#include "imaging/persistence/image_resources.h"
#include "imaging/suites/editor_signature.h"

namespace {

// Keys of a frame.
constexpr char kFrameID[] = "_FrID";
constexpr char kDelay[] = "_FrDl";
constexpr char kDisposal[] = "_FrDs";
constexpr char kGlobalAngle[] = "_FrGA";
constexpr char kGlobalAltitude[] = "_FrGL";
// Keys of a set.
constexpr char kSetID[] = "_FsID";
constexpr char kCurrentFrame[] = "_AFrm";
constexpr char kFramesOfSet[] = "_FsFr";
constexpr char kLoopCount[] = "_LCnt";
// Keys of the animation.
constexpr char kCurrentSet[] = "_AFSt";
constexpr char kFrames[] = "_FrIn";
constexpr char kSets[] = "_FSts";

// The numbers are those of FrameDisposal, as both directions cast between the two: disposal 1 is
// written as "_Disp" and comes back as 1.
constexpr EnumCode kDisposals[] = {{0, "_None"}, {1, "_Disp"}, {2, "_Auto"}};
constexpr EnumCodeTable kDisposalCodes{"_FrmD", kDisposals};

constexpr uint32_t kBlockTag = FourCC("KQFR");
constexpr uint32_t kAnimationSection = FourCC("AnDs");
constexpr uint32_t kRolloverSection = FourCC("Roll");

// Angles are stored as doubles but kept whole. Halves go up, also below zero: 2.5 gives 3, and
// -2.5 gives -2.
int32_t ReadAngle(const ValueDictionary& descriptor, Atom key, int32_t otherwise) {
  double degrees;
  return ReadDescriptorKey(descriptor, key, degrees) ? RoundToLong(std::floor(degrees + 0.5)) : otherwise;
}

ValueList GetListOrEmpty(const ValueDictionary& descriptor, Atom key) {
  return DescriptorHasKey(descriptor, key) ? GetDescriptorList(descriptor, key) : ValueList();
}

}  // namespace

// The ID is written even if it equals the reference's; the rest only where it differs. A reader
// must therefore pass the same reference, or the values left out come back wrong.
ValueDictionary WriteFrameDescriptor(const CFrameInfo& frame, const CFrameInfo& reference) {
  ValueDictionary descriptor{{kFrameID, frame.GetID().value}};
  if (frame.GetDelay() != reference.GetDelay()) descriptor.Set(kDelay, frame.GetDelay());
  if (frame.GetDisposal() != reference.GetDisposal())
    SetDescriptorEnum(descriptor, kDisposal, kDisposalCodes, int32_t(frame.GetDisposal()));
  if (frame.GetGlobalAngle() != reference.GetGlobalAngle())
    SetDescriptorDouble(descriptor, kGlobalAngle, frame.GetGlobalAngle());
  if (frame.GetGlobalAltitude() != reference.GetGlobalAltitude())
    SetDescriptorDouble(descriptor, kGlobalAltitude, frame.GetGlobalAltitude());
  return descriptor;
}

CFrameInfo ReadFrameDescriptor(const ValueDictionary& descriptor, const CFrameInfo& reference) {
  CFrameInfo frame = reference;
  if (int32_t id; ReadDescriptorKey(descriptor, kFrameID, id)) frame.SetID(FrameID(id));
  if (int32_t delay; ReadDescriptorKey(descriptor, kDelay, delay)) frame.SetDelay(delay);
  if (DescriptorHasKey(descriptor, kDisposal))
    frame.SetDisposal(FrameDisposal(GetDescriptorEnumCode(descriptor, kDisposal, kDisposalCodes)));
  frame.SetGlobalAngle(ReadAngle(descriptor, kGlobalAngle, reference.GetGlobalAngle()));
  frame.SetGlobalAltitude(ReadAngle(descriptor, kGlobalAltitude, reference.GetGlobalAltitude()));
  return frame;
}

void WriteFrameSet(SWriteStream& stream, const CFrameSet& frame_set) {
  stream.WriteCount(frame_set.frames.size());
  stream.WriteLong(frame_set.loop_count);
  for (const FrameID frame : frame_set.frames) stream.WriteLong(frame.value);
  // ReadFrameSet() skips as many bytes as this count says, so data can be appended here without
  // breaking it.
  stream.WriteCount(0);  // of further bytes
}

CFrameSet ReadFrameSet(SReadStream& stream) {
  const uint32_t count = stream.ReadCount(sizeof(int32_t));
  CFrameSet frame_set{.loop_count = stream.ReadLong()};
  for (uint32_t i = 0; i < count; ++i) frame_set.frames.emplace_back(stream.ReadLong());
  stream.Skip(stream.ReadCount());
  return frame_set;
}

namespace Tamarind {

namespace {

ValueDictionary WriteSetDescriptor(const Animation& animation, FrameSetID id) {
  ValueList frames;
  for (const FrameID frame : animation.GetFrameSet(id).frames) frames.Append(frame.value);
  return {{kSetID, id.value},
          {kCurrentFrame, animation.GetCurrentFrame(id)},
          {kFramesOfSet, frames},
          {kLoopCount, animation.GetLoopCount(id)}};
}

// A set without an ID or a list of frames is passed over, and an existing set of that ID stays.
// Otherwise the old set is emptied first, so that its frames don't mix with the new ones.
void ReadSetDescriptor(const ValueDictionary& descriptor, StoredAnimation& stored) {
  FrameSetID id;
  if (!ReadDescriptorKey(descriptor, kSetID, id.value) || !DescriptorHasKey(descriptor, kFramesOfSet)) return;
  CFrameSet& frame_set = stored.frame_sets[id] = {};
  for (const Value& frame : GetDescriptorList(descriptor, kFramesOfSet)) frame_set.frames.emplace_back(frame.GetLong());
  ReadDescriptorKey(descriptor, kCurrentFrame, stored.current_frames[id]);
  ReadDescriptorKey(descriptor, kLoopCount, frame_set.loop_count);
}

// Frames are replaced as a whole, while sets that the descriptor doesn't name stay in `stored`. If
// two frames have the same ID, the later one wins.
void ReadFramesAndSets(const ValueDictionary& descriptor, const Animation::Frames& layer_states,
                       StoredAnimation& stored) {
  ReadDescriptorKey(descriptor, kCurrentSet, stored.current_set.value);
  stored.frames.clear();
  for (const Value& item : GetListOrEmpty(descriptor, kFrames)) {
    CFrameInfo frame = ReadFrameDescriptor(item.GetDictionary());
    if (const auto state = layer_states.find(frame.GetID()); state != layer_states.end())
      frame.TakeLayers(state->second);
    stored.frames[frame.GetID()] = frame;
  }
  for (const Value& item : GetListOrEmpty(descriptor, kSets)) ReadSetDescriptor(item.GetDictionary(), stored);
}

// What RebaseMaskOrigin() reports is added to the layer's own settings and, through
// OffsetStoredPlaces(), to the records of other frames and comps. Doing only one of the two would
// shift the layer in some frames against others.
void NormalizeLayerOrigin(CLayer& layer) {
  const CLayer::RebaseOffsets offsets = layer.RebaseMaskOrigin();
  if (offsets.origin == GPoint{} && offsets.layer_mask == GPoint{}) return;
  CLayerSettings settings = layer.GetSettings();
  settings.SetOrigin(settings.Origin() + offsets.origin);
  settings.SetLayerMaskOffset(settings.LayerMaskOffset() + offsets.layer_mask);
  layer.SetSettings(settings);
  OffsetStoredPlaces(layer, offsets.origin, offsets.layer_mask);
}

void NormalizeAllLayerOrigins(CImage& image) {
  const StStopBroadcasting silence(image);
  const StFrameEditScope all_frames;  // the new numbers are no moves that other frames should follow
  // Noted before the layers are touched and set again after the loop, so that the image still has
  // its background.
  const bool has_background = image.HasBackground();
  for (int32_t position = 0; position < image.GetLayerCount(); ++position)
    NormalizeLayerOrigin(image.GetLayer(position));
  if (has_background) image.SetHasBackground(true);
  // OffsetStoredPlaces() leaves out the current frame's record, so this brings it up to date from
  // the layers.
  GetAnimation(image).StoreCurrentFrame();
}

void WriteSection(SWriteStream& stream, uint32_t key, const std::function<void(SWriteStream&)>& write_data) {
  stream.WriteOSType(kEditorSignature);
  stream.WriteOSType(key);
  StWriteLengthMarker length(stream);
  write_data(stream);
  // Padding comes before Close(), so the length includes it and a reader that goes by the length
  // lands on the next section.
  length.PadToFour();
  length.Close();
}

StoredAnimation ReadSections(SReadStream& block, const Animation::Frames& layer_states,
                             const CReadRolloversProc& read_rollovers) {
  StoredAnimation stored;
  while (block.GetRemaining() > 0) {
    // Declarators in one declaration are evaluated from left to right, so the signature is read
    // before the key.
    const uint32_t signature = block.ReadOSType(), key = block.ReadOSType();
    // Taken from the block before signature and key are checked, so that a section of an unknown
    // kind is passed over as a whole.
    FrameInfoPart section(block);
    if (signature != kEditorSignature) continue;
    if (key == kAnimationSection) ReadFramesAndSets(ReadActionDescriptor(section.GetStream()), layer_states, stored);
    // Runs while the image still has its former animation, as the caller installs `stored` only
    // after all sections are read.
    if (key == kRolloverSection) read_rollovers(section.GetStream());
  }
  return stored;
}

}  // namespace

ValueDictionary WriteAnimationDescriptor(CImage& image) {
  Animation& animation = GetAnimation(image);
  // Brings the current frame's record up to date with the layers before the frames are written
  // from the records.
  animation.StoreCurrentFrame();
  animation.GetPendingLayerStates().clear();  // the layers' records would else tell of them, and not of these frames
  SaveFramePatterns(image);

  ValueList frames, sets;
  std::set<FrameID> written;
  for (const auto& [id, frame_set] : animation.GetFrameSets()) {
    for (int32_t frame = 0; frame < std::ssize(frame_set.frames); ++frame)
      if (written.insert(frame_set.frames[size_t(frame)]).second)
        frames.Append(WriteFrameDescriptor(animation.GetFrame(frame, id)));
    sets.Append(WriteSetDescriptor(animation, id));
  }
  return {{kCurrentSet, animation.GetCurrentFrameSet().value}, {kFrames, frames}, {kSets, sets}};
}

void ReadAnimationDescriptor(CImage& image, const ValueDictionary& descriptor) {
  const Animation& animation = GetAnimation(image);
  // Starts from the sets, their current frames and the current set that the image has, so that
  // whatever the descriptor leaves out is kept.
  StoredAnimation stored{.frame_sets = animation.GetFrameSets(), .current_set = animation.GetCurrentFrameSet()};
  for (const auto& [id, frame_set] : stored.frame_sets) stored.current_frames[id] = animation.GetCurrentFrame(id);
  ReadFramesAndSets(descriptor, animation.GetPendingLayerStates(), stored);
  InstallAnimation(image, std::move(stored));
}

void NormalizeLayerOrigins(CImage& image) {
  // The editor is looked up once, before the layers change, and may be null. The lambda runs after
  // success and after failure alike, so an exception doesn't skip it.
  const auto expand_selected_layer = [editor = FindImageEditor(image)] {
    if (editor) editor->TryExpandSoleSelectedLayer();
  };
  try {
    NormalizeAllLayerOrigins(image);
  } catch (...) {
    expand_selected_layer();
    throw;
  }
  expand_selected_layer();
}

void WriteFrameInfoBlock(CImage& image, SWriteStream& stream, const CWriteRolloversProc& write_rollovers) {
  // Has to precede the writing, as it changes the places that are recorded for the frames. If it
  // throws, nothing of the block is in the stream yet.
  NormalizeLayerOrigins(image);
  stream.WriteOSType(kBlockTag);
  StWriteLengthMarker length(stream);
  WriteSection(stream, kAnimationSection,
               [&](SWriteStream& section) { WriteActionDescriptor(section, WriteAnimationDescriptor(image)); });
  WriteSection(stream, kRolloverSection, write_rollovers);
  length.Close();
}

void ReadFrameInfoBlock(CImage& image, SReadStream& stream, const CReadRolloversProc& read_rollovers,
                        bool show_new_layers) {
  // The tag check is inside the callback too, so a block of another layout takes the same path as
  // any other failure, which leaves the image with one frame.
  ReadOrResetAnimation(image, [&] {
    if (stream.ReadOSType() != kBlockTag) ThrowObsoleteFrameInfo();
    FrameInfoPart block(stream);
    InstallAnimation(image,
                     ReadSections(block.GetStream(), GetAnimation(image).GetPendingLayerStates(), read_rollovers));
    // Compares frames with layers, so the new frames must be installed by now.
    ReconcileFramesWithLayers(image, show_new_layers);
  });
}

}  // namespace Tamarind
