/*
 * Stores for one layer how it looks in each frame or comp, and reads that back. A record is a list
 * in which each element holds the differences from the one before it and the IDs of its owners, so
 * the order of elements matters. Places are stored relative to the layer's own. Settings read for
 * frames wait in the pending layer states until the frames themselves are read, while those for
 * comps go straight into the animation. The rest keeps effect patterns and stored places in step
 * with the image.
 */
#include "imaging/persistence/frames/frame_layer_records.h"

#include <algorithm>

#include "foundation/values/descriptor.h"
#include "foundation/values/descriptor_stream.h"
#include "imaging/core/animation/animation.h"
#include "imaging/core/image/image.h"
#include "imaging/persistence/layer_extra_data.h"

namespace Tamarind {

namespace {

// Lets WriteRecord() and ReadRecord() serve frames and comps alike: the two kinds differ in their
// keys and spelling, not in structure.
struct RecordKeys {
  const char* layer;
  const char* settings;  // a list
  const char* owners;    // in each of its elements: the IDs of the frames or comps that have these settings
  KeySpelling spelling;
};
constexpr RecordKeys kFrameKeys{"_LaID", "_LaSt", "_FrLs", KeySpelling::kCodes};
constexpr RecordKeys kCompKeys{"layerID", "layerSettings", "compList", KeySpelling::kLong};
constexpr char kOriginalReferencePoint[] = "origFXRefPoint";

struct OwnedSettings {
  // The bare number of a FrameID or a CompID; the caller knows which.
  int32_t owner;
  CLayerSettings settings;
};
using SettingsList = std::vector<OwnedSettings>;

CImage& GetImageOf(const CLayer& layer) {
  NanoTrellis::Require(layer.GetImage() != nullptr);
  return *layer.GetImage();
}

// While layer states are pending, they alone are listed and the animation's frames are ignored.
// Otherwise the current frame takes the layer's live settings, since its record may lag behind
// them. A frame that doesn't have the layer is left out.
SettingsList ListFrameSettings(const CLayer& layer) {
  const Animation& animation = GetAnimation(GetImageOf(layer));
  const bool is_pending = !animation.GetPendingLayerStates().empty();
  SettingsList list;
  for (const auto& [id, frame] : is_pending ? animation.GetPendingLayerStates() : animation.GetFrames()) {
    if (!is_pending && id == animation.GetCurrentFrameID())
      list.push_back({id.value, layer.GetSettings()});
    else if (frame.HasLayer(layer.GetLayerID()))
      list.push_back({id.value, animation.GetEffectiveLayerSettings(frame, layer.GetLayerID())});
  }
  return list;
}

bool KnowsAnyLayer(const CFrameInfo& comp, const CImage& image) {
  return std::ranges::any_of(image.GetLayerStack(),
                             [&](const CLayer* layer) { return comp.HasLayer(layer->GetLayerID()); });
}

// A file has no list of comps. One that has outlived all its layers goes with the bottom one, as it shows that.
SettingsList ListCompSettings(const CLayer& layer) {
  const CImage& image = GetImageOf(layer);
  const Animation& animation = GetAnimation(image);
  // With layers 5 and 6 from the bottom, a comp that has only the deleted layer 9 is listed for 5
  // and not for 6.
  const bool is_bottom = &image.GetLayer(0) == &layer;
  SettingsList list;
  for (const auto& [id, comp] : animation.GetComps())
    if (comp.HasLayer(layer.GetLayerID()) || (is_bottom && !KnowsAnyLayer(comp, image)))
      list.push_back({id.value, animation.GetLayerSettingsInComp(layer.GetLayerID(), id)});
  return list;
}

// The settings from which the first element of a record differs. Writer and reader must both start
// here, or each following element would be off.
CLayerSettings MakeFirstReference(LayerID layer) {
  CLayerSettings settings;
  settings.SetLayerID(layer);
  return settings;
}

// A path has its place in its points. That of a deleted one is 0 after reading, and the frames must agree with this.
void ToStoredPlaces(const CLayer& layer, CLayerSettings& settings) {
  // With the layer at 30, an origin of 50 in a frame is stored as 20, and one of 30 as 0.
  settings.SetOrigin(settings.Origin() - layer.GetOrigin());
  settings.SetLayerMaskOffset(settings.LayerMaskOffset() - layer.GetLayerMaskOffset());
  if (!layer.HasVectorMask()) settings.SetVectorMaskOffset(settings.VectorMaskOffset() - layer.GetVectorMaskOffset());
}

ValueDictionary WriteRecord(const RecordKeys& keys, const CLayer& layer, SettingsList list) {
  ValueList elements;
  CLayerSettings previous = MakeFirstReference(layer.GetLayerID());
  for (auto& [owner, settings] : list) {
    // Converted before the comparison, so that `previous` and `settings` both hold stored places.
    // The list is passed by value because this changes it.
    ToStoredPlaces(layer, settings);
    ValueDictionary element = WriteLayerSettings(settings, previous, *GetImageOf(layer).GetColorSpace(), keys.spelling);
    // One owner for each element, though ReadRecord() also takes several.
    SetDescriptorList(element, keys.owners, {Value(owner)});
    elements.Append(element);
    previous = settings;
  }
  ValueDictionary record;
  SetDescriptorInteger(record, keys.layer, layer.GetLayerID().value);
  SetDescriptorList(record, keys.settings, elements);
  return record;
}

LayerID ReadLayerID(const RecordKeys& keys, const ValueDictionary& record) {
  LayerID layer = kNoLayer;
  ReadDescriptorKey(record, keys.layer, layer.value);
  return layer;
}

// The caller must have checked that the record has the list of settings.
SettingsList ReadRecord(const RecordKeys& keys, const ValueDictionary& record, const CImage& image,
                        FrameDataFormat format) {
  SettingsList list;
  CLayerSettings settings = MakeFirstReference(ReadLayerID(keys, record));
  for (const Value& item : GetDescriptorList(record, keys.settings)) {
    const ValueDictionary& element = item.GetDictionary();
    settings = ReadLayerSettings(element, settings, *image.GetColorSpace(), format);
    // Such an element yields no entry, but its settings have been taken over already, as the next
    // element builds on them.
    if (!DescriptorHasKey(element, keys.owners)) continue;
    for (const Value& owner : GetDescriptorList(element, keys.owners)) list.push_back({owner.GetLong(), settings});
  }
  return list;
}

// The function keeps a reference to the image and must not outlive it.
CLayerSettingsEnum MakePatternLoader(const CImage& image) {
  return [&image](const CFrameInfo&, CLayerSettings& settings) { LoadPatternsInSettings(image, settings); };
}

}  // namespace

void WriteFrameLayerSettings(SWriteStream& stream, const CLayer& layer) {
  WriteActionDescriptor(stream, WriteRecord(kFrameKeys, layer, ListFrameSettings(layer)));
}

void WriteCompLayerSettings(SWriteStream& stream, const CLayer& layer) {
  ValueDictionary record = WriteRecord(kCompKeys, layer, ListCompSettings(layer));
  SetDescriptorObject(record, kOriginalReferencePoint, WriteEffectsPoint(layer.GetSettings().FXReferencePoint()));
  WriteActionDescriptor(stream, record);
}

LayerID ReadFrameLayerSettings(SReadStream& stream, CImage& image, FrameDataFormat format) {
  const ValueDictionary record = ReadActionDescriptor(stream);
  if (!DescriptorHasKey(record, kFrameKeys.settings)) return kNoLayer;
  for (const auto& [frame, settings] : ReadRecord(kFrameKeys, record, image, format)) {
    // The frame itself need not exist yet. The first layer that names it creates its state, and
    // later layers add to the same one, so the ID is set each time.
    CFrameInfo& state = GetAnimation(image).GetPendingLayerStates()[FrameID(frame)];
    state.SetID(FrameID(frame));
    state.AddLayerSettings(settings);
  }
  return ReadLayerID(kFrameKeys, record);
}

// An empty result means that there is no reference point, not that nothing was read: the comps'
// settings may have been added all the same.
std::optional<EffectsPoint> ReadCompLayerSettings(SReadStream& stream, CImage& image) {
  const ValueDictionary record = ReadActionDescriptor(stream);
  if (!DescriptorHasKey(record, kCompKeys.settings)) return std::nullopt;
  for (const auto& [comp, settings] : ReadRecord(kCompKeys, record, image, FrameDataFormat::kCurrent))
    GetAnimation(image).AddStoredCompSettings(CompID(comp), settings);
  if (!DescriptorHasKey(record, kOriginalReferencePoint)) return std::nullopt;
  return ReadEffectsPoint(GetDescriptorObject(record, kOriginalReferencePoint));
}

VDPatternList CollectLayerPatterns(const CLayer& layer) {
  VDPatternList patterns;
  // The lists are copies, so loading patterns into their entries changes neither the layer nor the
  // animation.
  for (SettingsList list : {ListFrameSettings(layer), ListCompSettings(layer)})
    for (OwnedSettings& entry : list) {
      LoadPatternsInSettings(GetImageOf(layer), entry.settings);
      entry.settings.GetEffects().CollectPatterns(patterns);
    }
  return patterns;
}

void SaveFramePatterns(CImage& image) {
  // Starts with the image's own patterns, so that setting the list at the end doesn't drop them.
  VDPatternList patterns = image.GetPatterns();
  GetAnimation(image).EnumAllLayersIn(
      Animation::Records::kOtherFramesAndComps,
      [&](const CFrameInfo&, const CLayerSettings& settings) { settings.GetEffects().CollectPatterns(patterns); });
  image.SetPatterns(std::move(patterns));
}

void LoadPatternsInSettings(const CImage& image, CLayerSettings& settings) {
  // With an empty list there is nothing to replace from, and the settings stay as they are.
  if (image.GetPatterns().empty()) return;
  const CLayer* layer = image.FindLayerByID(settings.GetLayerID());
  // Settings can name a layer that the image doesn't have. Then, as for a layer without extra
  // data, pattern IDs are looked up unchanged.
  const LayerExtraData* extra = layer ? LayerExtraData::Find(*layer) : nullptr;
  CLayerFX effects = settings.GetEffects();
  effects.ReplacePatterns(image.GetPatterns(), [&](const UUID& id) { return extra ? extra->MapPatternID(id) : id; });
  settings.SetEffects(effects);
}

void LoadCompPatterns(CImage& image) {
  GetAnimation(image).ModifyAllLayersIn(Animation::Records::kComps, MakePatternLoader(image));
}

void LoadFramePatterns(CImage& image) {
  const CLayerSettingsEnum load = MakePatternLoader(image);
  Animation& animation = GetAnimation(image);
  animation.ModifyAllLayersIn(Animation::Records::kOtherFramesAndComps, load);
  // Pending states are not among the animation's records, so they need a pass of their own.
  for (auto& [id, state] : animation.GetPendingLayerStates()) Animation::ModifyAllLayersInFrame(state, load);
}

// Leaves out the current frame, whose settings are the layer's own and are up to the caller.
// Records without the layer stay untouched, and the offset of the vector mask is not changed.
void OffsetStoredPlaces(const CLayer& layer, GPoint origin_offset, GPoint mask_offset) {
  const auto move = [&](CFrameInfo& record) {
    if (!record.HasLayer(layer.GetLayerID())) return;
    CLayerSettings settings = record.GetLayerSettings(layer.GetLayerID());
    settings.SetOrigin(OffsetStoredPlace(settings.Origin(), origin_offset));
    settings.SetLayerMaskOffset(OffsetStoredPlace(settings.LayerMaskOffset(), mask_offset));
    record.SetLayerSettings(layer.GetLayerID(), settings);
  };
  Animation& animation = GetAnimation(GetImageOf(layer));
  animation.ModifyRecords(Animation::Records::kOtherFramesAndComps, move);
  for (auto& [id, state] : animation.GetPendingLayerStates()) move(state);
}

}  // namespace Tamarind
