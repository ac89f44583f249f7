#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "html/page/generation_context.h"
#include "html/page/state_image_table.h"
#include "html/tree/document_tree.h"
#include "webdoc/output/output_settings.h"

namespace Vireo {

// A page that is nothing but its image, repeated behind an empty body.
bool IsBackgroundPage(const CImageDocData& document);

// Margins, colour and background image. `page` is where the page will lie.
void SetBodyAttributes(UTreeElement& body, const CImageDocData& document, const HTMLSettings& settings,
                       const StateImageTable& images, const FilePath& page);

void PreloadOnLoad(UTreeElement& body);

// Maps that don't stand beside their images open or close the body.
void PlaceImageMaps(UTreeElement& body, const UTreeElement& maps, ImageMapLocation location);

// What comments call the page: "page.html - Slices: logo, nav_02", without the slices when none are selected.
std::u16string MakeNameForComments(const TargetGenerationContext& context, const std::vector<SliceID>& selected);

// Puts comments around the slices, by which other programs find them.
void MarkSlices(UTreeElement& body, std::u16string_view name, const HTMLSettings& settings);

}  // namespace Vireo
