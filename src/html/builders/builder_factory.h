#pragma once

#include <vector>

#include "html/page/generation_context.h"
#include "html/page/state_image_table.h"
#include "html/tree/document_tree.h"
#include "webdoc/output/output_settings.h"

namespace Vireo {

// The page of an export, as a table of images or as CSS layers by the settings; WriteHtml writes it. `selected` are the
// slices to show, or empty for all. `images` must have every image of MakeSliceListForSave, the spacer when
// NeedsSpacerImage says so, and the copy of the background image if one is made.
UTreeElement BuildPage(const TargetGenerationContext& context, const HTMLSettings& settings,
                       const std::vector<SliceID>& selected, const StateImageTable& images);

}  // namespace Vireo
