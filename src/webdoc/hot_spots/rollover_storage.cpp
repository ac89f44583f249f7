/*
 * Converts hot spot IDs, rollover states and whole rollovers to and from descriptors, and
 * rollovers also to and from a binary record. The record holds its content twice: first as plain
 * numbers (active frame set, four state kinds, the states, the custom names), then as a descriptor
 * in a block with its length in front. Nothing in the plain part is tagged, so reading must take
 * the fields in exactly the order of writing. A descriptor in the block replaces what the plain
 * numbers gave; without one, the rollover is put together from the numbers.
 */
#include "webdoc/hot_spots/rollover_storage.h"

#include "foundation/streams/read_stream.h"
#include "foundation/streams/write_stream.h"
#include "foundation/values/descriptor.h"
#include "foundation/values/descriptor_stream.h"

using Vireo::Rollover;

namespace {

// The codes are cast straight to and from HotSpotType, so they must stay equal to its values. The
// names are what descriptors hold, so a changed name would no longer match stored ones.
constexpr EnumCode kTypeNames[] = {{0, "none"}, {1, "slice"}, {2, "imageMap"}};
constexpr EnumCode kKindNames[] = {
    {0, "overState"},    {1, "downState"},     {2, "clickState"},        {3, "outState"},
    {4, "upState"},      {5, "selectedState"}, {6, "selectedOverState"}, {7, "selectedDownState"},
    {-1, "normalState"}, {-2, "customState"},  {-3, "noState"},
};
constexpr EnumCodeTable kTypes{"HotSpotType", kTypeNames};
constexpr EnumCodeTable kKinds{"EWhichState", kKindNames};

// The record names the first four at its head, and those that came later in its block.
constexpr EWhichState kFirstKinds[] = {EWhichState::kOver, EWhichState::kClick, EWhichState::kDown, EWhichState::kOut};
constexpr EWhichState kLaterKinds[] = {EWhichState::kUp, EWhichState::kSelected};

void ReadStates(SReadStream& stream, Rollover& rollover) {
  for (uint32_t count = stream.ReadCount(sizeof(int32_t)); count > 0; --count) {
    RolloverState state;
    state.frame_set = FrameSetID(stream.ReadLong());
    rollover.AddState(state);
    // An active frame set that the caller has already set stays. Otherwise the first state takes
    // its place: with states 7 and 9 and none active, 7 becomes active.
    if (rollover.GetActiveFrameSet() == kNoFrameSet) rollover.SetActiveFrameSet(state.frame_set);
  }
  for (uint32_t count = stream.ReadCount(2 * sizeof(int32_t)); count > 0; --count) {
    const FrameSetID frame_set(stream.ReadLong());
    // The name is read before the check below, so that a frame set that isn't among the states is
    // passed over without the stream getting out of step.
    const NanoTrellis::UnicodeString name = stream.ReadUnicodeString();
    if (rollover.HasState(frame_set)) rollover.SetCustomStateName(frame_set, name);
  }
}

}  // namespace

ValueDictionary WriteHotSpotID(HotSpotID hot_spot) {
  // Stays 0 for a hot spot that is neither a slice nor an image map; ReadHotSpotID turns that back
  // into no hot spot.
  int32_t id = 0;
  if (hot_spot.IsType(HotSpotType::kSlice)) id = hot_spot.GetSliceID().value;
  if (hot_spot.IsType(HotSpotType::kImageMap)) id = int32_t(hot_spot.GetImageMapID().value);
  ValueDictionary out = NewDescriptor("HotSpotID");
  SetDescriptorEnum(out, "hotSpotType", kTypes, int32_t(hot_spot.GetType()));
  SetDescriptorInteger(out, "hotSpotID", id);
  return out;
}

HotSpotID ReadHotSpotID(const ValueDictionary& descriptor) {
  const int32_t id = GetDescriptorInteger(descriptor, "hotSpotID");
  // An ID of 0 means no hot spot whatever the type says, and the type isn't even looked up then.
  const auto type = HotSpotType(id == 0 ? 0 : GetDescriptorEnumCode(descriptor, "hotSpotType", kTypes));
  if (type == HotSpotType::kSlice) return SliceID(id);
  if (type == HotSpotType::kImageMap) return ImageMapID(uint32_t(id));
  return {};
}

ValueDictionary WriteRolloverState(const RolloverState& state) {
  ValueDictionary out = NewDescriptor("RolloverSate");  // so documents spell it
  SetDescriptorInteger(out, "frameSet", state.frame_set.value);
  // A key is left out when there is nothing to tell, as are the name and the remote slices below.
  // ReadRolloverState then keeps what a new RolloverState starts with.
  if (state.which != EWhichState::kNone) SetDescriptorEnum(out, "whichState", kKinds, int32_t(state.which));
  if (state.name.IsNotEmpty()) SetDescriptorString(out, "stateName", state.name);
  ValueList slices;
  for (SliceID slice : state.remote_slices) slices.Append(slice.value);
  if (slices.GetCount() > 0) SetDescriptorList(out, "remoteSlices", slices);
  SetDescriptorBoolean(out, "isActive", state.is_active);
  return out;
}

RolloverState ReadRolloverState(const ValueDictionary& descriptor) {
  RolloverState state;
  state.frame_set = FrameSetID(GetDescriptorInteger(descriptor, "frameSet"));
  if (DescriptorHasKey(descriptor, "whichState"))
    state.which = EWhichState(GetDescriptorEnumCode(descriptor, "whichState", kKinds));
  ReadDescriptorKey(descriptor, "stateName", state.name);
  if (DescriptorHasKey(descriptor, "remoteSlices"))
    for (const Value& slice : GetDescriptorList(descriptor, "remoteSlices"))
      state.remote_slices.push_back(SliceID(slice.GetLong()));
  ReadDescriptorKey(descriptor, "isActive", state.is_active);
  return state;
}

ValueDictionary RolloverToDescriptor(const Rollover& rollover) {
  ValueDictionary out = NewDescriptor("Rollover");
  SetDescriptorInteger(out, "activeFrameSet", rollover.GetActiveFrameSet().value);
  ValueList states;
  for (const RolloverState& state : rollover.GetStates()) states.Append(WriteRolloverState(state));
  if (states.GetCount() > 0) SetDescriptorList(out, "states", states);
  return out;
}

Rollover RolloverFromDescriptor(const ValueDictionary& descriptor) {
  Rollover rollover;
  // `active` has no value of its own, so it may be used only when the key was found.
  if (int32_t active; ReadDescriptorKey(descriptor, "activeFrameSet", active))
    rollover.SetActiveFrameSet(FrameSetID(active));
  if (DescriptorHasKey(descriptor, "states"))
    for (const Value& state : GetDescriptorList(descriptor, "states"))
      rollover.AddState(ReadRolloverState(state.GetDictionary()));
  return rollover;
}

void WriteRollover(SWriteStream& stream, const Rollover& rollover) {
  stream.WriteLong(rollover.GetActiveFrameSet().value);
  for (EWhichState kind : kFirstKinds) stream.WriteLong(rollover.GetStateFrameSet(kind).value);
  stream.WriteCount(rollover.GetStates().size());
  for (const RolloverState& state : rollover.GetStates()) stream.WriteLong(state.frame_set.value);
  // This count must agree with the test for kCustom in the loop below, or ReadStates would take
  // names for numbers.
  stream.WriteCount(rollover.CountCustomStates());
  for (const RolloverState& state : rollover.GetStates()) {
    if (state.which != EWhichState::kCustom) continue;
    stream.WriteLong(state.frame_set.value);
    stream.WriteUnicodeString(state.name);
  }
  // The length lets ReadRollover take the block as a whole, so what is added to it doesn't shift
  // the data that follows in the stream.
  StWriteLengthMarker block(stream);
  for (EWhichState kind : kLaterKinds) stream.WriteLong(rollover.GetStateFrameSet(kind).value);
  WriteActionDescriptor(stream, RolloverToDescriptor(rollover));
  block.Close();
}

Rollover ReadRollover(SReadStream& stream) {
  Rollover rollover;
  rollover.SetActiveFrameSet(FrameSetID(stream.ReadLong()));
  // The kinds are held back until the states have been added and it is known that no descriptor
  // replaces them.
  std::map<EWhichState, FrameSetID> kinds;
  for (EWhichState kind : kFirstKinds) kinds[kind] = FrameSetID(stream.ReadLong());
  ReadStates(stream, rollover);

  const std::vector<uint8_t> bytes = stream.ReadBlock(stream.ReadCount());
  // The block was cut out of the stream, so its numbers are in the same byte order.
  SReadStream block(bytes, stream.GetByteOrder());
  // The block may be too short for both: with 4 bytes only kUp gets an entry, and with none
  // neither does, so SetStateKind isn't called for them.
  for (EWhichState kind : kLaterKinds)
    if (block.GetRemaining() >= sizeof(int32_t)) kinds[kind] = FrameSetID(block.ReadLong());
  // Anything beyond the two later kinds is the descriptor. The comparison needs EWhichState to be
  // as wide as the numbers in the stream: 2 times 4 bytes, so a block of 8 has no descriptor.
  if (bytes.size() > sizeof kLaterKinds) return RolloverFromDescriptor(ReadActionDescriptor(block));
  for (const auto& [kind, frame_set] : kinds) rollover.SetStateKind(kind, frame_set);
  return rollover;
}
