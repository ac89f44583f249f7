/*
 * Numbers cells and slices in two passes that share one Numbering. The first walks the cells in
 * reading order, counts them and remembers the first number for each slice ID; the second looks
 * these numbers up for the slices, so it depends on cells that are already up to date. The index
 * of groups is built separately, from the slices alone.
 */
#include "webdoc/slices/slice_numbers.h"

#include <unordered_map>

#include "webdoc/slices/slice_list.h"

using NanoTrellis::UnicodeString;

namespace Vireo {

namespace {

struct Numbering {
  const UnicodeString& base_name;
  int32_t next_cell = 1;
  uint32_t next_table = 2;
  std::unordered_map<SliceID, int32_t> first_cells;
};

void NumberCells(std::vector<Slice>& cells, Numbering& numbering) {
  for (Slice& cell : cells) {
    cell.SetBaseName(numbering.base_name);
    if (SliceList* table = cell.WriteNestedList()) {
      // The count runs on through the nested table: for cells A, a table with B and C, and D, the
      // numbers are 1, 2, 3 and 4. The table itself uses up none.
      NumberCells(table->WriteRecord().cells, numbering);
      table->WriteRecord().table_number = numbering.next_table++;
    } else {
      cell.SetSliceNumber(numbering.next_cell);
      // emplace keeps the entry that is there already, so a slice cut into cells 2 and 5 is
      // remembered with 2. The counter still goes up for the second cell, because the argument is
      // evaluated either way.
      numbering.first_cells.emplace(cell.GetSliceID(), numbering.next_cell++);
    }
  }
}

// Outer tables count before those that they hold; in the cells it is the other way round.
void CopyNumbersToSlices(std::vector<Slice>& slices, bool shown, Numbering& numbering) {
  for (Slice& slice : slices) {
    // Handed down to nested lists, so whatever lies in a hidden table or set gets the number 0
    // even if it is visible itself.
    bool is_shown = shown && slice.IsVisible();
    bool is_table = slice.GetType() == ESliceType::kTable;
    if (slice.GetType() != ESliceType::kSet) {
      auto cell = numbering.first_cells.find(slice.GetSliceID());
      bool has_number = is_shown && !slice.IsNull() && !is_table && cell != numbering.first_cells.end();
      slice.SetSliceNumber(has_number ? cell->second : 0);
      slice.SetBaseName(numbering.base_name);
    }
    if (SliceList* nested = slice.WriteNestedList()) {
      // A hidden table takes no number and leaves no gap: the next table that is shown gets it.
      if (is_table && is_shown) nested->WriteRecord().table_number = numbering.next_table++;
      CopyNumbersToSlices(nested->WriteRecord().slices, is_shown, numbering);
    }
  }
}

void AddToGroups(const std::vector<Slice>& slices, std::map<SliceGroupID, std::vector<SliceID>>& groups) {
  for (const Slice& slice : slices) {
    // A set belongs to no group, but its members do, and they are reached through its nested list.
    if (slice.GetType() != ESliceType::kSet) groups[slice.GetGroupID()].push_back(slice.GetSliceID());
    if (const SliceList* nested = slice.FindNestedList()) AddToGroups(nested->GetSlices(), groups);
  }
}

}  // namespace

void NumberSlices(SliceListRecord& list) {
  Numbering numbering{.base_name = list.base_name, .first_cells = {}};
  NumberCells(list.cells, numbering);
  // The slices' tables are counted afresh from 2, not on from where the cells ended.
  numbering.next_table = 2;
  CopyNumbersToSlices(list.slices, true, numbering);
}

void RebuildGroupIndex(SliceListRecord& list) {
  list.groups.clear();
  AddToGroups(list.slices, list.groups);
}

}  // namespace Vireo
