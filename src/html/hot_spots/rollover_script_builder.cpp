#include "html/hot_spots/rollover_script_builder.h"

#include "foundation/text/string_key.h"
#include "html/page/hot_spot_lookups.h"
#include "html/text/escaping.h"
#include "html/tree/element_names.h"
#include "webdoc/image_doc_data.h"

namespace Vireo {

namespace {

std::u16string CallChangeImages(const std::u16string& pairs) {
  return pairs.empty() ? pairs : u"changeImages(" + pairs + u");";
}

}  // namespace

void MouseHandlers::PutInto(UTreeElement& link) const {
  const auto put = [&](std::string_view attribute, const std::u16string& script, const char16_t* ending) {
    if (!script.empty()) link.SetAttribute(attribute, EscapeHandler(script + ending));
  };
  put(Attribute::kOnMouseOver, over, u" return true;");
  put(Attribute::kOnMouseDown, down, u" return true;");
  put(Attribute::kOnMouseUp, up, u" return true;");
  put(Attribute::kOnMouseOut, out, u" return true;");
  put(Attribute::kOnClick, click, u"");
}

CRolloverScriptBuilder::CRolloverScriptBuilder(const SyntheticStates& states, const std::vector<Slice>& cells,
                                               StateImageTable& images, HotSpotID selected, bool has_page_per_state)
    : states_(states),
      document_(states.GetDocument()),
      images_(images),
      swaps_(cells, images),
      selected_(selected),
      has_page_per_state_(has_page_per_state),
      selectable_(GetHotSpotsWithSelectedStates(document_)) {
  if (document_.HasHotSpot(selected)) opening_ = GetStateFrameSets(document_.GetRollover(selected)).selected;
  for (FrameSetID look : CollectOutAndClickFrameSets(document_)) lasting_looks_.insert(look);
}

MouseHandlers CRolloverScriptBuilder::MakeHandlers(HotSpotID hot_spot) {
  using enum EWhichState;
  const Rollover& rollover = document_.GetRollover(hot_spot);
  const auto has = [&](EWhichState kind) { return rollover.GetStateFrameSet(kind) != kNoFrameSet; };
  if (rollover.CountStates() == 0 || (has_page_per_state_ && has(kSelected) && hot_spot == selected_)) return {};
  MouseHandlers handlers;
  if (has(kOver)) handlers.over = MakeStateCall(hot_spot, kOver);
  if (has(kDown) || has(kUp) || (has(kOver) && IsSelectionFixed())) {
    handlers.down = MakeStateCall(hot_spot, kDown);
    handlers.up = MakeStateCall(hot_spot, kUp);
  }
  if (has(kSelected) && !IsSelectionFixed()) handlers.up = MakeSelectingScript(hot_spot, rollover);
  handlers.out = MakeStateCall(hot_spot, kOut);
  if (has(kClick)) handlers.click = MakeStateCall(hot_spot, kClick);
  return handlers;
}

// Whatever was selected before gives way.
std::u16string CRolloverScriptBuilder::MakeSelectingScript(HotSpotID hot_spot, const Rollover& rollover) {
  const StateFrameSets looks = GetStateFrameSets(rollover);
  Looks ended = {looks.over, looks.down, looks.up, looks.click};
  for (FrameSetID look : states_.GetAllSelectedFrameSetIDs()) ended.insert(look);
  return u"selected=" + QuoteName(hot_spot) + u"; " +
         CallChangeImages(swaps_.ListChanges({.target = looks.selected, .ended = ended}));
}

// What to swap depends on the hot spot that is selected. One that is selected itself keeps that look.
std::u16string CRolloverScriptBuilder::MakeStateCall(HotSpotID hot_spot, EWhichState kind) {
  if (IsSelectionFixed()) return CallChangeImages(ListSwaps(hot_spot, kind, selected_));
  const std::u16string unselected = ListSwaps(hot_spot, kind, {});
  bool is_always_same = true;
  std::u16string entries;
  const auto add_entry = [&](HotSpotID selected, const std::u16string& pairs) {
    is_always_same &= pairs == unselected;
    if (!pairs.empty())
      entries += (entries.empty() ? u"" : u", ") + QuoteName(selected) + u", new Array(" + pairs + u")";
  };
  for (HotSpotID selected : selectable_)
    add_entry(selected, selected == hot_spot ? std::u16string() : ListSwaps(hot_spot, kind, selected));
  add_entry({}, unselected);
  if (is_always_same) return CallChangeImages(unselected);
  return u"toggleImages(" + entries + u");";
}

std::u16string CRolloverScriptBuilder::ListSwaps(HotSpotID hot_spot, EWhichState kind, HotSpotID selected) {
  Rollover combined;
  for (RolloverState state : document_.GetRollover(hot_spot).GetStates()) {
    state.frame_set = states_.GetState(selected, hot_spot, state.which).frame_set;
    combined.AddState(state);
  }
  const StateFrameSets looks = GetStateFrameSets(combined);
  const FrameSetID at_rest = states_.GetSelectedFrameSet(selected);
  if (kind == EWhichState::kOver) return swaps_.ListChanges({looks.over, at_rest, {}, lasting_looks_});
  if (kind == EWhichState::kClick) return swaps_.ListChanges({looks.click, at_rest, {}, {looks.up}});

  Looks own = {looks.over, looks.down, looks.up};
  // A hot spot that only answers clicks keeps that look, unless something can be selected.
  if (own != Looks{kDocumentFrameSet} || looks.out != kDocumentFrameSet || HasSelectedStates()) own.insert(looks.click);
  const FrameSetID target = kind == EWhichState::kDown ? looks.down : kind == EWhichState::kUp ? looks.up : looks.out;
  return swaps_.ListChanges({target, at_rest, own, {}});
}

std::u16string CRolloverScriptBuilder::QuoteName(HotSpotID hot_spot) const {
  return u"'" + EscapeScriptString(GetHotSpotScriptName(document_, hot_spot, images_)) + u"'";
}

std::u16string CRolloverScriptBuilder::WriteShowStateFunctions(const std::vector<Slice>& cells,
                                                               std::u16string& last_arguments) {
  const NanoTrellis::StringKey prefix("$$$/HtmlUtilities/Export/OtherStateFunctionPrefix=ShowState_");
  std::u16string functions;
  for (const Slice& cell : cells) {
    for (const RolloverState& state : document_.GetRollover(cell.GetSliceID()).GetStates()) {
      if (state.which != EWhichState::kCustom) continue;
      const std::u16string name = MakeScriptIdentifier(LocalizeStringKey(prefix).UTF16() + state.name.UTF16());
      last_arguments = swaps_.ListAll(state.frame_set);
      functions += u"function " + name + u"() { changeImages(" + last_arguments + u"); }";
    }
  }
  return functions;
}

}  // namespace Vireo
