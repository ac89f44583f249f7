#pragma once

namespace Vireo {

struct SliceListRecord;

// Numbers the cells of a list from 1 in reading order, through nested tables too, and gives every slice the number of
// its first cell. Slices without a cell, and tables, have the number 0; tables are numbered for themselves, from 2.
// Slices and cells also get the list's base name, from which their default names are made.
void NumberSlices(SliceListRecord& list);

// Finds anew which slices belong to which group.
void RebuildGroupIndex(SliceListRecord& list);

}  // namespace Vireo
