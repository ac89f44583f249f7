#pragma once

#include <cstddef>
#include <memory>
#include <optional>
#include <vector>

#include "imaging/core/image_ids.h"
#include "webdoc/hot_spots/hot_spot_id.h"
#include "webdoc/hot_spots/rollover.h"

class CImageDocData;
class LProgressScope;

// What a page shows for a state of one hot spot while another one is selected.
struct SyntheticState {
  FrameSetID frame_set = kNoFrameSet;
  std::vector<SliceID> remote_slices;

  friend bool operator==(const SyntheticState&, const SyntheticState&) = default;
};

namespace Vireo {

// A selected hot spot keeps its look until another one is selected. Where the state of a hot spot touches what a
// selected one shows, the page needs a picture of both together: these are frame sets that combine the two. They are in
// the document's animation as long as an object of this class lives; all objects for one document share them.
class SyntheticStates {
 public:
  explicit SyntheticStates(CImageDocData& document, LProgressScope* progress = nullptr);

  // The states that live for the document now, if any do.
  static std::optional<SyntheticStates> Find(const CImageDocData& document);

  struct Combination {
    HotSpotID selected;
    FrameSetID frame_set;
    EWhichState kind;
  };

  struct FoundState {
    HotSpotID hot_spot;  // whose state it is
    HotSpotID selected;
    SyntheticState state;
  };

  const CImageDocData& GetDocument() const;
  FrameSetID GetSelectedFrameSet(HotSpotID hot_spot) const;   // kNoFrameSet when it has no selected state
  std::vector<FrameSetID> GetAllSelectedFrameSetIDs() const;  // also those of slices without an image

  size_t CountSyntheticStates() const;
  std::vector<Combination> GetCombinations(HotSpotID hot_spot, EWhichState kind) const;
  std::optional<Combination> FindSyntheticFrameSet(HotSpotID hot_spot, FrameSetID frame_set) const;
  bool HasSyntheticFrameSet(HotSpotID hot_spot, FrameSetID frame_set) const {
    return FindSyntheticFrameSet(hot_spot, frame_set).has_value();
  }
  HotSpotID FindHotSpotOfFrameSet(FrameSetID frame_set) const;  // none when it isn't one of these frame sets
  std::optional<FoundState> FindState(FrameSetID frame_set) const;

  // What to show for a state while `selected` (may be none) is selected: the combination, or else the plain state.
  SyntheticState GetState(HotSpotID selected, HotSpotID hot_spot, EWhichState kind) const;

 private:
  class Body;

  explicit SyntheticStates(std::shared_ptr<const Body> body) : body_(std::move(body)) {}

  std::shared_ptr<const Body> body_;
};

// The hot spots that can be selected: their rollover has a selected state, and their slice shows an image.
std::vector<HotSpotID> GetHotSpotsWithSelectedStates(const CImageDocData& document);

}  // namespace Vireo
