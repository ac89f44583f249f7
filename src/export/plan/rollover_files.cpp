/*
 * Finds out which rollover images an export needs and gives each a file name. LookFinder gathers
 * the triggers, then lists their looks: plain states, states combined with another hot spot's
 * selection, and custom states. PlanRolloverFiles takes each look cell by cell, lets it share a
 * file with equal pixels, and otherwise adds a new numbered file. The normal looks must be planned
 * before that, or a cell that a state leaves unchanged would get an image of its own. Triggers and
 * looks point into the caller's cells, which must stay in place meanwhile.
 */
#include "export/plan/rollover_files.h"

#include <algorithm>
#include <set>

#include "framework/core/progress_scope.h"
#include "imaging/core/animation/animation.h"
#include "optimise/targets/target_manager.h"
#include "webdoc/hot_spots/hot_spot_states.h"
#include "webdoc/image_doc_data.h"
#include "webdoc/slices/slice_name_helper.h"

using Vireo::Slice;

namespace {

using enum EWhichState;
// The order counts: looks are listed kind by kind in it, and file numbers follow that list.
constexpr EWhichState kKinds[] = {kOver, kDown, kClick, kOut, kUp, kSelected, kSelectedOver, kSelectedDown};

// A hot spot with a rollover: one cell of a slice, or an image map, which may change any cell.
struct Trigger {
  HotSpotID hot_spot;
  const Slice* cell;  // null for an image map
  std::u16string name;
  int32_t number;
  bool is_shown;
};

// One state of a trigger, and the cells that it may change.
struct Look {
  // Points into triggers_, so that vector must be complete before the first look is made.
  const Trigger* trigger;
  FrameSetID frame_set;
  std::u16string text;  // for file names
  std::vector<const Slice*> cells;
};

// A remote slice may be a table, or be covered by others.
void AddRemoteSliceCover(const CImageDocData& document, const std::vector<Slice>& cells,
                         const std::vector<SliceID>& remote_slices, std::vector<const Slice*>& cover) {
  // A cell counts only when it lies wholly within the remote slice. The test for duplicates
  // compares addresses, so `cover` must point into these same `cells`.
  for (SliceID id : remote_slices)
    if (const Slice* slice = document.GetSliceLists().FindSlice(id))
      for (const Slice& cell : cells)
        if (slice->GetBounds().Contains(cell.GetBounds()) && std::ranges::count(cover, &cell) == 0)
          cover.push_back(&cell);
}

// Lists the looks of a document in the order in which their files are numbered.
class LookFinder {
 public:
  LookFinder(const Vireo::SyntheticStates& states, const std::vector<Slice>& cells)
      : states_(states), document_(states.GetDocument()), cells_(cells) {
    FindTriggers();
    // With triggers A and B this gives over A, over B, down A, down B and so on, not all states of
    // A first.
    for (EWhichState kind : kKinds)
      for (const Trigger& trigger : triggers_) AddState(trigger, kind);
    for (EWhichState kind : kKinds)
      for (const Trigger& trigger : triggers_) AddCombinations(trigger, kind);
    for (const Trigger& trigger : triggers_) AddCustomStates(trigger);
  }

  const std::vector<Look>& GetLooks() const { return looks_; }

 private:
  void FindTriggers() {
    const std::vector<HotSpotID> in_order = GetShownHotSpots(document_);
    const std::set<HotSpotID> shown(in_order.begin(), in_order.end());
    const Vireo::ImageDocDataSliceNameHelper names(document_);
    for (const Slice& cell : cells_) {
      const HotSpotID id = cell.GetSliceID();
      if (cell.GetType() != ESliceType::kNoImage && document_.HasRollover(id) && shown.contains(id))
        triggers_.push_back({id, &cell, cell.GetName(names).UTF16(), int32_t(cell.GetSliceNumber()), true});
    }
    // An image map is listed even while hidden. AddState then passes over it, whereas
    // AddCustomStates doesn't look at is_shown.
    for (const auto& map : document_.GetImageMaps())
      if (document_.HasRollover(map->id))
        triggers_.push_back({map->id, nullptr, map->GetName().UTF16(), int32_t(map->number), map->visible});
  }

  void AddState(const Trigger& trigger, EWhichState kind) {
    const Vireo::Rollover& rollover = document_.GetRollover(trigger.hot_spot);
    const FrameSetID frame_set = rollover.GetStateFrameSet(kind);
    if (!trigger.is_shown || !CanShow(frame_set)) return;
    Look& look = AddLook(trigger, frame_set, GetRolloverStateSuffix(kind));
    AddCellsWithin(rollover.GetRemoteSlices(frame_set), look);
    if (kind == kSelected) AddCellsOfSelectedStates(look);
  }

  void AddCombinations(const Trigger& trigger, EWhichState kind) {
    for (const auto& [selected, frame_set, its_kind] : states_.GetCombinations(trigger.hot_spot, kind)) {
      // The text joins the suffix of this state, the selected hot spot's name and the suffix for
      // selected, so that the files tell which hot spot was selected.
      Look& look = AddLook(trigger, frame_set,
                           GetRolloverStateSuffix(kind) + GetHotSpotName(document_, selected).UTF16() +
                               GetRolloverStateSuffix(kSelected));
      AddCellsWithin(states_.GetState(selected, trigger.hot_spot, kind).remote_slices, look);
    }
  }

  void AddCustomStates(const Trigger& trigger) {
    for (const RolloverState& state : document_.GetRollover(trigger.hot_spot).GetStates())
      if (state.which == kCustom && CanShow(state.frame_set))
        AddCellsWithin(state.remote_slices, AddLook(trigger, state.frame_set, state.name.UTF16()));
  }

  bool CanShow(FrameSetID frame_set) const {
    return frame_set.value >= 0 && document_.GetAnimation().HasFrameSet(frame_set);
  }

  Look& AddLook(const Trigger& trigger, FrameSetID frame_set, std::u16string text) {
    // The reference holds only until the next AddLook, which may move the elements.
    Look& look = looks_.emplace_back(Look{&trigger, frame_set, std::move(text), {}});
    // For an image map every cell is a candidate; those that it leaves unchanged end up sharing a
    // file in PlanRolloverFiles.
    if (trigger.cell)
      look.cells.push_back(trigger.cell);
    else
      for (const Slice& cell : cells_) look.cells.push_back(&cell);
    return look;
  }

  // Tells whether the slice has cells here. It may list a cell twice, which PlanRolloverFiles
  // passes over because it already has the key.
  bool AddCellsOf(SliceID slice, Look& look) const {
    const size_t count = look.cells.size();
    for (const Slice& cell : cells_)
      if (cell.GetSliceID() == slice) look.cells.push_back(&cell);
    return look.cells.size() > count;
  }

  void AddCellsWithin(const std::vector<SliceID>& slices, Look& look) const {
    AddRemoteSliceCover(document_, cells_, slices, look.cells);
  }

  // Selecting a hot spot takes back what the one selected before has changed: there the page shows the new look, too.
  void AddCellsOfSelectedStates(Look& look) const {
    // AddCellsOf stands last in the test because it also adds the cells. When it finds none, the
    // remote slices of that hot spot are left out, too.
    for (HotSpotID other : Vireo::GetHotSpotsWithSelectedStates(document_))
      if (other.IsType(HotSpotType::kSlice) && other != look.trigger->hot_spot && AddCellsOf(other.GetSliceID(), look))
        AddCellsWithin(document_.GetRollover(other).GetRemoteSlices(states_.GetSelectedFrameSet(other)), look);
  }

  const Vireo::SyntheticStates& states_;
  const CImageDocData& document_;
  const std::vector<Slice>& cells_;
  std::vector<Trigger> triggers_;
  std::vector<Look> looks_;
};

// The file of this cell that shows the same pixels, if there is one.
const OutputFileKey* FindEqualFile(const OutputFileKey& key, const PlannedFiles& planned, CTargetManager& manager) {
  // Relies on keys being ordered by slice and then by frame set, so that the bounds enclose one
  // cell's files. Shared keys aren't searched, so a key is shared straight with a real file;
  // GetFileOf follows only one step.
  const auto& files = planned.GetFiles();
  const auto end = files.upper_bound({key.slice, FrameSetID(INT32_MAX)});
  for (auto file = files.lower_bound({key.slice, kDocumentFrameSet}); file != end; ++file)
    if (manager.FrameSetsMatch(file->first.frame_set, key.frame_set, key.slice.GetBounds())) return &file->first;
  return nullptr;
}

}  // namespace

void AddRemoteSliceCoverAllStates(const CImageDocData& document, const std::vector<Slice>& cells,
                                  const Vireo::Rollover& rollover, std::vector<const Slice*>& cover) {
  // Looks only at the kinds listed above; custom states and combinations add nothing here.
  for (EWhichState kind : kKinds)
    if (const FrameSetID frame_set = rollover.GetStateFrameSet(kind); frame_set != kNoFrameSet)
      AddRemoteSliceCover(document, cells, rollover.GetRemoteSlices(frame_set), cover);
}

void PlanRolloverFiles(const Vireo::TargetGenerationContext& context, const FileSavingSettings& settings,
                       const std::vector<Slice>& cells, const FileNameInputs& first, CTargetManager& manager,
                       PlannedFiles& files, LProgressScope& progress) {
  const CImageDocData& document = context.GetImageDocData();
  const Vireo::ImageDocDataSliceNameHelper names(document);
  const LookFinder finder(context.GetSyntheticStates(), cells);
  int32_t number = first.number;
  size_t done = 0;
  for (const Look& look : finder.GetLooks()) {
    // The one added keeps this below 1: three looks give 0.25, 0.5 and 0.75.
    progress.SetProgress(double(++done) / double(finder.GetLooks().size() + 1));
    for (const Slice* cell : look.cells) {
      const OutputFileKey key{*cell, look.frame_set};
      if (cell->GetType() == ESliceType::kNoImage || files.Has(key)) continue;
      if (const OutputFileKey* equal = FindEqualFile(key, files, manager)) {
        files.Share(key, *equal);
        continue;
      }
      const FileFormat format = document.GetTargetSettings(cell->GetGroupID()).file_format;
      // The number goes up only with a new file: starting at 4, a new image, a shared one and
      // another new one get 4, none and 5.
      files.Add(key, BuildFileName({cell->GetName(names).UTF16(), first.document_name, format, number++,
                                    look.trigger->name, look.trigger->number, look.text},
                                   settings));
    }
  }
}
