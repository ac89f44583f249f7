#pragma once

namespace Vireo {

struct SliceListRecord;

// Cuts a list into cells: pieces of its visible slices that don't overlap, those in front first, in reading order.
// Nested tables are cut likewise.
void BuildCells(SliceListRecord& list);

}  // namespace Vireo
