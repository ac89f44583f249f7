#pragma once

#include <cstdint>
#include <string_view>
#include <vector>

#include "webdoc/output/output_settings.h"
#include "webdoc/slices/slice_list.h"

// What a page shows of a list of slices: its cells, in reading order. `page_name` is the page's file name, after which
// slices without a name are called. When some slices are selected, the others become empty cells, so that every image
// keeps its place.

// For the layout: tables within the page's table stay cells with a list of their own.
std::vector<Vireo::Slice> MakeSliceListForPage(const Vireo::SliceList& list, std::u16string_view page_name,
                                               const std::vector<SliceID>& selected);
// For the images to write: the cells of such tables stand in place of them.
std::vector<Vireo::Slice> MakeSliceListForSave(const Vireo::SliceList& list, std::u16string_view page_name,
                                               const std::vector<SliceID>& selected);

// Where cells begin and end: the lines of the page's table, ascending.
struct SliceEdges {
  std::vector<int32_t> x;
  std::vector<int32_t> y;
};
SliceEdges CollectSliceEdges(const std::vector<Vireo::Slice>& cells);

// A table whose cells span several rows or columns needs spacers: a further cell in each row, or in each column, which
// gives it its size.
bool NeedsRowSpacers(const HTMLSettings& settings, const std::vector<Vireo::Slice>& cells);
bool NeedsColumnSpacers(const HTMLSettings& settings, const std::vector<Vireo::Slice>& cells);

// A single image needs no table around it. `cells` are those of MakeSliceListForSave.
bool IsSingleImagePage(const Vireo::SliceList& list, const std::vector<Vireo::Slice>& cells,
                       const std::vector<SliceID>& selected);

// Whether the page refers to the spacer image: in spacers and in empty cells.
bool NeedsSpacerImage(const HTMLSettings& settings, const Vireo::SliceList& list,
                      const std::vector<Vireo::Slice>& cells, const std::vector<SliceID>& selected);
