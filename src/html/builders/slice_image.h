#pragma once

#include "html/page/state_image_table.h"
#include "html/tree/document_tree.h"
#include "webdoc/output/output_settings.h"
#include "webdoc/slices/slice.h"

namespace Vireo {

// Adds the image of a slice. When the slice has an address or a status message, a link with both goes around it. The
// image must be in the table.
void AddSliceImage(UTreeElement& parent, const Slice& slice, const StateImageTable& images,
                   const HTMLSettings& settings);

}  // namespace Vireo
