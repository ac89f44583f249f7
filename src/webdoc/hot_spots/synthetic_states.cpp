/*
 * Makes and looks up the frame sets that show a state of one hot spot together with the selected
 * look of another. The constructor takes over the Body that lives for the document or builds one,
 * in which Build gathers the hot spots that can be selected and Combine pairs them with the states
 * of the others. The results lie in two maps, by hot spot, kind and selected hot spot, and by
 * frame set; the lookups read these. Objects for one document share a Body, found through a
 * registry of weak pointers. It refers to the document and cleans up its animation at the end, so
 * the document must outlive it.
 */
#include "webdoc/hot_spots/synthetic_states.h"

#include <algorithm>
#include <map>
#include <mutex>
#include <tuple>

#include "framework/core/progress_scope.h"
#include "imaging/core/animation/animation.h"
#include "webdoc/image_doc_data.h"

namespace Vireo {

namespace {

// Other kinds get no combinations, so GetState answers them without one. FindSyntheticFrameSet
// searches in this order.
constexpr EWhichState kCombinedKinds[] = {EWhichState::kOver, EWhichState::kDown, EWhichState::kUp, EWhichState::kOut};

// False also for image maps and for slices that the document doesn't have.
bool ShowsNoImage(const CImageDocData& document, HotSpotID hot_spot) {
  if (!hot_spot.IsType(HotSpotType::kSlice)) return false;
  const Slice* slice = document.GetSliceLists().FindSlice(hot_spot.GetSliceID());
  return slice && slice->GetType() == ESliceType::kNoImage;
}

bool HasSelectedState(const Rollover& rollover) {
  return rollover.GetStateFrameSet(EWhichState::kSelected) != kNoFrameSet;
}

// The places that a state of a hot spot changes. An image map may change any.
std::optional<std::vector<GRect>> FindReach(const CImageDocData& document, HotSpotID hot_spot, FrameSetID look) {
  if (hot_spot.IsType(HotSpotType::kImageMap)) return {};
  std::vector<SliceID> slices = document.GetRollover(hot_spot).GetRemoteSlices(look);
  // The slice itself changes too, not just its remote slices. IDs without a slice in the document
  // add no place below.
  slices.push_back(hot_spot.GetSliceID());
  std::vector<GRect> reach;
  for (SliceID id : slices)
    if (const Slice* slice = document.GetSliceLists().FindSlice(id)) reach.push_back(slice->GetBounds());
  return reach;
}

// No value stands for everywhere and so meets anything, even an empty list. An empty list stands
// for nowhere and meets no other list.
bool Meet(const std::optional<std::vector<GRect>>& a, const std::optional<std::vector<GRect>>& b) {
  return !a || !b || std::ranges::any_of(*a, [&](const GRect& place) {
    return std::ranges::any_of(*b, [&](const GRect& other) { return place.Overlaps(other); });
  });
}

}  // namespace

std::vector<HotSpotID> GetHotSpotsWithSelectedStates(const CImageDocData& document) {
  std::vector<HotSpotID> hot_spots;
  for (const auto& [hot_spot, rollover] : document.GetRollovers())
    if (HasSelectedState(rollover) && !ShowsNoImage(document, hot_spot)) hot_spots.push_back(hot_spot);
  return hot_spots;
}

// Owns the combined frame sets: what Build adds to the animation, the destructor deletes. It can't
// be copied, since two bodies would then delete the same frame sets.
class SyntheticStates::Body {
 public:
  using Key = std::tuple<HotSpotID, EWhichState, HotSpotID>;  // hot spot, its state, the selected hot spot

  explicit Body(CImageDocData& document) : document_(document) {}
  Body(const Body&) = delete;
  Body& operator=(const Body&) = delete;
  ~Body() {
    Tamarind::Animation& animation = document_.GetAnimation();
    for (const auto& [key, state] : states_)  // which have gone if the document got another image
      if (animation.HasFrameSet(state.frame_set)) animation.DeleteFrameSet(state.frame_set);
  }

  // Not in the constructor: when it fails half-way, the destructor takes back what is there.
  void Build() {
    std::vector<HotSpotID> selectable = GetHotSpotsWithSelectedStates(document_);
    // A selected state may name a frame set that the animation doesn't have. Such hot spots go
    // before Combine, which hands the frame set on to SynthesizeFrameSet unchecked.
    std::erase_if(selectable,
                  [&](HotSpotID id) { return !CanShow(document_.GetRollover(id), EWhichState::kSelected); });
    const std::vector<GRect> selection_reach = FindSelectionReach(selectable);
    for (const auto& [hot_spot, rollover] : document_.GetRollovers())
      for (EWhichState kind : kCombinedKinds)
        if (!selectable.empty() && CanShow(rollover, kind))
          Combine(hot_spot, rollover, kind, selectable, selection_reach);
  }

  const CImageDocData& GetDocument() const { return document_; }
  const std::map<Key, SyntheticState>& GetStates() const { return states_; }
  // The pointer leads into keys_, so it is good only as long as the body lives.
  const Key* FindKey(FrameSetID frame_set) const {
    const auto found = keys_.find(frame_set);
    return found != keys_.end() ? &found->second : nullptr;
  }

 private:
  bool CanShow(const Rollover& rollover, EWhichState kind) const {
    const FrameSetID look = rollover.GetStateFrameSet(kind);
    return look.value >= 0 && document_.GetAnimation().HasFrameSet(look);
  }

  // Whichever slice is selected, its look also shows in the places that the others change when they are selected.
  std::vector<GRect> FindSelectionReach(const std::vector<HotSpotID>& selectable) const {
    std::vector<GRect> all;
    for (HotSpotID hot_spot : selectable) {
      const FrameSetID look = document_.GetRollover(hot_spot).GetStateFrameSet(EWhichState::kSelected);
      // Image maps have no list of places and add nothing here. Combine makes up for that by
      // asking for the type of the selected hot spot.
      if (const auto reach = FindReach(document_, hot_spot, look)) all.insert(all.end(), reach->begin(), reach->end());
    }
    return all;
  }

  void Combine(HotSpotID hot_spot, const Rollover& rollover, EWhichState kind, const std::vector<HotSpotID>& selectable,
               const std::vector<GRect>& selection_reach) {
    if (ShowsNoImage(document_, hot_spot)) return;
    FrameSetID look = rollover.GetStateFrameSet(kind);
    // A hot spot with a selected state of its own is combined with the others whatever places they
    // change, as long as more than one can be selected.
    const bool deselects_others = HasSelectedState(rollover) && selectable.size() > 1;
    // The places are compared with those of all selectable slices together, so the answer is the
    // same for each of them. If the state touches only what B changes, and B and C can be
    // selected, it is combined with both.
    const bool meets_slices = deselects_others || Meet(FindReach(document_, hot_spot, look), selection_reach);
    for (HotSpotID selected : selectable) {
      const FrameSetID other = document_.GetRollover(selected).GetStateFrameSet(EWhichState::kSelected);
      // A hot spot isn't combined with itself: GetState answers that case with its selected frame
      // set. An image map as the selected one always passes, as it may change any place.
      if (selected == hot_spot || !(meets_slices || selected.IsType(HotSpotType::kImageMap))) continue;
      const FrameSetID both = document_.GetAnimation().SynthesizeFrameSet(other, look);
      // The remote slices are those of the state, not of the selected look. Both maps must be
      // filled together, since FindState looks up in states_ the key that it found in keys_.
      states_[{hot_spot, kind, selected}] = {both, rollover.GetRemoteSlices(look)};
      keys_[both] = {hot_spot, kind, selected};
    }
  }

  CImageDocData& document_;
  std::map<Key, SyntheticState> states_;
  std::map<FrameSetID, Key> keys_;
};

namespace {

// The bodies that live, by document. They are only watched here: the last user of one destroys it.
struct Registry {
  std::mutex mutex;
  // The pointers are untyped because Body is private to SyntheticStates; Find casts them back. The
  // documents serve as keys only and are never followed from here.
  std::map<const CImageDocData*, std::weak_ptr<const void>> bodies;
};

Registry& GetRegistry() {
  // Never destroyed, so that it can still be used while other static objects are being destroyed.
  static Registry& registry = *new Registry;
  return registry;
}

}  // namespace

std::optional<SyntheticStates> SyntheticStates::Find(const CImageDocData& document) {
  std::lock_guard lock(GetRegistry().mutex);
  auto found = GetRegistry().bodies.find(&document);
  if (found == GetRegistry().bodies.end()) return {};
  // Locking the weak pointer keeps the body alive beyond the mutex. It gives null when the last
  // user has gone, as the entry stays behind until another body is registered.
  auto body = std::static_pointer_cast<const Body>(found->second.lock());
  if (!body) return {};
  return SyntheticStates(std::move(body));
}

SyntheticStates::SyntheticStates(CImageDocData& document, LProgressScope* progress) {
  if (std::optional<SyntheticStates> living = Find(document)) {
    body_ = living->body_;
  } else {
    const auto body = std::make_shared<Body>(document);
    // Built before it is registered, so that Find can't hand out a body that is half done.
    body->Build();
    body_ = body;
    // Locked only now, because Find above locks the same mutex, which a thread must not lock
    // twice. Build runs without it.
    std::lock_guard lock(GetRegistry().mutex);
    // Bodies don't take themselves off the registry when they die, so dead entries are cleared
    // whenever one is added.
    std::erase_if(GetRegistry().bodies, [](const auto& entry) { return entry.second.expired(); });
    GetRegistry().bodies[&document] = body_;
  }
  if (progress) progress->SetProgress(1);
}

const CImageDocData& SyntheticStates::GetDocument() const { return body_->GetDocument(); }

FrameSetID SyntheticStates::GetSelectedFrameSet(HotSpotID hot_spot) const {
  return GetDocument().GetRollover(hot_spot).GetStateFrameSet(EWhichState::kSelected);
}

std::vector<FrameSetID> SyntheticStates::GetAllSelectedFrameSetIDs() const {
  std::vector<FrameSetID> frame_sets;
  for (const auto& [hot_spot, rollover] : GetDocument().GetRollovers())
    if (HasSelectedState(rollover)) frame_sets.push_back(rollover.GetStateFrameSet(EWhichState::kSelected));
  return frame_sets;
}

size_t SyntheticStates::CountSyntheticStates() const { return body_->GetStates().size(); }

std::vector<SyntheticStates::Combination> SyntheticStates::GetCombinations(HotSpotID hot_spot, EWhichState kind) const {
  std::vector<Combination> combinations;
  const auto& states = body_->GetStates();
  // Keys sort by hot spot, then kind, then selected hot spot, so the entries wanted lie side by
  // side. The search relies on an empty HotSpotID sorting before the others, and the loop ends at
  // the first key of another hot spot or kind.
  for (auto entry = states.lower_bound({hot_spot, kind, HotSpotID()}); entry != states.end(); ++entry) {
    const auto& [own, own_kind, selected] = entry->first;
    if (own != hot_spot || own_kind != kind) break;
    combinations.push_back({selected, entry->second.frame_set, kind});
  }
  return combinations;
}

std::optional<SyntheticStates::Combination> SyntheticStates::FindSyntheticFrameSet(HotSpotID hot_spot,
                                                                                   FrameSetID frame_set) const {
  // Finds only combinations of this hot spot. A frame set that belongs to another one gives
  // nothing here, whereas FindState finds it.
  for (EWhichState kind : kCombinedKinds)
    for (const Combination& combination : GetCombinations(hot_spot, kind))
      if (combination.frame_set == frame_set) return combination;
  return {};
}

std::optional<SyntheticStates::FoundState> SyntheticStates::FindState(FrameSetID frame_set) const {
  const Body::Key* key = body_->FindKey(frame_set);
  if (!key) return {};
  return FoundState{std::get<0>(*key), std::get<2>(*key), body_->GetStates().at(*key)};
}

HotSpotID SyntheticStates::FindHotSpotOfFrameSet(FrameSetID frame_set) const {
  const std::optional<FoundState> found = FindState(frame_set);
  return found ? found->hot_spot : HotSpotID();
}

SyntheticState SyntheticStates::GetState(HotSpotID selected, HotSpotID hot_spot, EWhichState kind) const {
  const Rollover& rollover = body_->GetDocument().GetRollover(hot_spot);
  FrameSetID plain = rollover.GetStateFrameSet(kind);
  // The plain state is enough when the selected look itself is asked for, when the hot spot has no
  // such state, or when nothing is selected.
  if (kind == EWhichState::kSelected || plain == kNoFrameSet || selected == HotSpotID()) return {plain, {}};
  // While a hot spot is selected itself, its selected look stands in for its other states, if it
  // has one.
  if (selected == hot_spot)
    return {HasSelectedState(rollover) ? rollover.GetStateFrameSet(EWhichState::kSelected) : plain, {}};
  auto combination = body_->GetStates().find({hot_spot, kind, selected});
  // Without an entry, the two looks weren't combined and the plain frame set is shown. Its list of
  // remote slices is left empty, unlike that of a combination.
  return combination == body_->GetStates().end() ? SyntheticState{plain, {}} : combination->second;
}

}  // namespace Vireo
