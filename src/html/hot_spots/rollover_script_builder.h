#pragma once

#include "html/hot_spots/image_swaps.h"
#include "html/tree/document_tree.h"
#include "webdoc/hot_spots/hot_spot_states.h"
#include "webdoc/hot_spots/synthetic_states.h"

namespace Vireo {

// What the mouse sets off at a hot spot: calls of the page's library. A text is empty where nothing changes.
struct MouseHandlers {
  std::u16string over = {}, down = {}, up = {}, out = {}, click = {};

  bool IsEmpty() const { return over.empty() && down.empty() && up.empty() && out.empty() && click.empty(); }
  void PutInto(UTreeElement& link) const;
};

// Writes the scripts that belong to the rollovers of one page.
class CRolloverScriptBuilder {
 public:
  // `selected` is the hot spot that is selected when the page opens, or none. With `has_page_per_state` nothing on this
  // page selects another one. States and table must outlive the builder, which marks the images that it swaps.
  CRolloverScriptBuilder(const SyntheticStates& states, const std::vector<Slice>& cells, StateImageTable& images,
                         HotSpotID selected, bool has_page_per_state);

  bool HasSelectedStates() const { return !selectable_.empty(); }
  FrameSetID GetOpeningLook() const { return opening_; }

  MouseHandlers MakeHandlers(HotSpotID hot_spot);

  // A function for each custom state of a slice, which the user's own scripts may call. `last_arguments` gets the pairs
  // of the last one.
  std::u16string WriteShowStateFunctions(const std::vector<Slice>& cells, std::u16string& last_arguments);

 private:
  using Looks = ImageSwaps::Looks;

  bool IsSelectionFixed() const { return selectable_.empty() || has_page_per_state_; }
  std::u16string MakeSelectingScript(HotSpotID hot_spot, const Rollover& rollover);
  std::u16string MakeStateCall(HotSpotID hot_spot, EWhichState kind);
  std::u16string ListSwaps(HotSpotID hot_spot, EWhichState kind, HotSpotID selected);
  std::u16string QuoteName(HotSpotID hot_spot) const;

  const SyntheticStates& states_;
  const CImageDocData& document_;
  const StateImageTable& images_;
  ImageSwaps swaps_;
  HotSpotID selected_;
  bool has_page_per_state_;
  FrameSetID opening_ = kDocumentFrameSet;
  std::vector<HotSpotID> selectable_;
  Looks lasting_looks_;  // what the mouse may leave behind when it is on no hot spot
};

}  // namespace Vireo
