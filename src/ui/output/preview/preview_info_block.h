#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "html/tree/document_tree.h"
#include "target_settings/mixed_settings.h"
#include "webdoc/output/output_settings.h"

// What a preview in the browser tells below the picture: its facts, and the listing of the page.

struct PreviewFacts {
  CMixedOptimizationSettings::Entries targets;  // at least one
  int32_t width = 0;
  int32_t height = 0;
  int64_t total_size = -1;  // of the image files; negative when it is unknown
  size_t image_count = 1;
  int32_t frame_count = 1;                 // of a picture that isn't cut into slices
  std::vector<size_t> palette_sizes = {};  // of the targets' results; empty when these aren't at hand
};

// "Format: GIF", "Dimensions: 400w x 300h" … A setting in which the targets differ is left out.
std::vector<std::u16string> DescribePreview(const PreviewFacts& facts);

// An "Html" element with those lines and the listing. Its texts aren't escaped yet.
Vireo::UTreeElement BuildInfoBlock(const PreviewFacts& facts, const Vireo::UTreeElement& page,
                                   const HTMLSettings& settings);

// Escapes the block and makes it the end of the page's body. Among positioned elements, which take no room in the
// page's flow, it must be positioned too.
void AppendInfoBlock(Vireo::UTreeElement& page, Vireo::UTreeElement block, bool positioned, int32_t image_height);
