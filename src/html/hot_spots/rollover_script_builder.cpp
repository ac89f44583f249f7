#include "html/hot_spots/rollover_script_builder.h"

#include "foundation/text/string_key.h"
#include "html/page/hot_spot_lookups.h"
#include "html/text/escaping.h"
#include "html/tree/element_names.h"
#include "webdoc/image_doc_data.h"

namespace Vireo {

namespace {

ImageSwaps::Looks Join(ImageSwaps::Looks looks, const ImageSwaps::Looks& more) {
  looks.insert(more.begin(), more.end());
  return looks;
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
      selectable_(GetHotSpotsWithSelectedStates(document_)),
      lasting_looks_{kDocumentFrameSet} {
  if (document_.HasHotSpot(selected)) opening_ = GetStateFrameSets(document_.GetRollover(selected)).selected;
  for (FrameSetID look : states.GetAllSelectedFrameSetIDs()) selected_looks_.insert(look);
  for (FrameSetID look : CollectOutAndClickFrameSets(document_)) lasting_looks_.insert(look);
}

MouseHandlers CRolloverScriptBuilder::MakeHandlers(HotSpotID hot_spot) {
  const Rollover& rollover = document_.GetRollover(hot_spot);
  if (rollover.CountStates() == 0) return {};
  if (!HasSelectedStates()) return MakeSimpleHandlers(GetStateFrameSets(rollover), {kDocumentFrameSet}, {});
  return has_page_per_state_ ? MakePageHandlers(hot_spot, rollover) : MakeSelectedStateHandlers(hot_spot, rollover);
}

MouseHandlers CRolloverScriptBuilder::MakeSimpleHandlers(const StateFrameSets& looks, Looks before,
                                                         const Looks& before_click) {
  MouseHandlers handlers;
  if (looks.over != kDocumentFrameSet) handlers.over = MakeChangeImagesCall(lasting_looks_, looks.over);
  before.insert({looks.over, looks.up, looks.down});
  if (looks.down != looks.over || looks.up != looks.over) before.insert(looks.click);
  handlers.down = MakeChangeImagesCall(before, looks.down);
  handlers.up = MakeChangeImagesCall(before, looks.up);
  if (looks.over != kDocumentFrameSet || looks.out != kDocumentFrameSet) before.insert(looks.click);
  handlers.out = MakeChangeImagesCall(before, looks.out);
  handlers.click = MakeChangeImagesCall(Join({looks.up}, before_click), looks.click);
  return handlers;
}

// One hot spot is selected for good, so its combinations stand in for the plain states.
MouseHandlers CRolloverScriptBuilder::MakePageHandlers(HotSpotID hot_spot, const Rollover& rollover) {
  if (rollover.GetStateFrameSet(EWhichState::kSelected) == opening_) return {};
  Rollover combined;
  for (RolloverState state : rollover.GetStates()) {
    if (state.which == EWhichState::kOver || state.which == EWhichState::kDown)
      state.frame_set = states_.GetState(selected_, hot_spot, state.which).frame_set;
    combined.AddState(state);
  }
  return MakeSimpleHandlers(GetStateFrameSets(combined), {}, selected_looks_);
}

MouseHandlers CRolloverScriptBuilder::MakeSelectedStateHandlers(HotSpotID hot_spot, const Rollover& rollover) {
  using enum EWhichState;
  const auto look = [&](EWhichState kind) { return rollover.GetStateFrameSet(kind); };
  const auto call = [&](EWhichState kind, const Looks& before) {
    return look(kind) == kNoFrameSet ? std::u16string() : MakeStateCall(hot_spot, kind, look(kind), before);
  };
  const bool is_selectable = look(kSelected) != kNoFrameSet;
  Looks before = {kDocumentFrameSet, look(kOver), look(kUp), look(kDown), look(kClick)};
  if (is_selectable) before = Join(before, selected_looks_);
  return {
      .over = call(kOver, Join(lasting_looks_, selected_looks_)),
      .down = call(kDown, before),
      .up = is_selectable ? u"selected=" + QuoteName(hot_spot) + u"; " + call(kSelected, before) : call(kUp, before),
      .out = MakeStateCall(hot_spot, kOut, GetStateFrameSets(rollover).out, before),
      .click = call(kClick, Join({look(kUp)}, selected_looks_))};
}

std::u16string CRolloverScriptBuilder::MakeStateCall(HotSpotID hot_spot, EWhichState kind, FrameSetID target,
                                                     const Looks& before) {
  const auto is_combined = [&](EWhichState with) { return !states_.GetCombinations(hot_spot, with).empty(); };
  const bool depends_on_selection =
      is_combined(kind) || (kind == EWhichState::kOut && is_combined(EWhichState::kOver)) ||
      (kind != EWhichState::kSelected && states_.GetSelectedFrameSet(hot_spot) != kNoFrameSet);
  return depends_on_selection ? MakeToggleImagesCall(hot_spot, kind, target, before)
                              : MakeChangeImagesCall(before, target);
}

std::u16string CRolloverScriptBuilder::MakeChangeImagesCall(const Looks& before, FrameSetID target) {
  const std::u16string pairs = swaps_.ListChanges(before, target, has_page_per_state_ ? opening_ : kDocumentFrameSet);
  return pairs.empty() ? pairs : u"changeImages(" + pairs + u");";
}

// One list of swaps for each hot spot that may be selected, and a last one for none.
std::u16string CRolloverScriptBuilder::MakeToggleImagesCall(HotSpotID hot_spot, EWhichState kind, FrameSetID target,
                                                            Looks before) {
  std::u16string entries;
  const auto add_entry = [&](HotSpotID selected, const std::u16string& pairs) {
    if (!pairs.empty())
      entries += (entries.empty() ? u"" : u", ") + QuoteName(selected) + u", new Array(" + pairs + u")";
  };
  before.erase(target);
  const std::vector<SyntheticStates::Combination> combinations = states_.GetCombinations(hot_spot, kind);
  for (const SyntheticStates::Combination& combination : combinations)
    add_entry(combination.selected, swaps_.ListChanges(before, combination.frame_set));
  // Back to the selected look, and to the normal one where that has no say.
  if (kind == EWhichState::kOut && combinations.empty())
    for (HotSpotID selected : selectable_)
      add_entry(selected, swaps_.ListChanges(before, kDocumentFrameSet, states_.GetSelectedFrameSet(selected)));
  for (HotSpotID selected : selectable_) before.erase(states_.GetSelectedFrameSet(selected));
  add_entry({}, swaps_.ListChanges(before, target));
  return entries.empty() ? entries : u"toggleImages(" + entries + u");";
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
