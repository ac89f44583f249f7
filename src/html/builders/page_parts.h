#pragma once

#include <string>

#include "foundation/regions/grect.h"
#include "html/hot_spots/rollover_library.h"
#include "html/tree/document_tree.h"

namespace Vireo {

// What a page is made of, apart from its frame: several documents' parts can make one page.
struct HtmlPageParts {
  UTreeElement body;        // the slices
  UTreeElement image_maps;  // unless they stand beside their images
  std::u16string style_rules;
  RolloverLibrary script;
  std::u16string state_function_arguments;  // of the last function for a custom state
  std::u16string server_map_text;
  GRect bounds;  // within the page
};

}  // namespace Vireo
