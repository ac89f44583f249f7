#pragma once

#include "html/page/script_functions.h"
#include "html/page/state_image_table.h"
#include "html/tree/document_tree.h"

namespace Vireo {

// What a page tells a browser about the programs that show embedded objects. An empty text is left out.
struct ObjectViewers {
  std::u16string svg_download_page = {};
  std::u16string swf_download_page = {};
  std::u16string swf_media_type = {};
  std::u16string swf_class_identifier = {};  // without "clsid:"
};

// Whether its address ends like that of an SVG or SWF file, which no image element shows.
bool IsEmbeddedObject(const StateImageRecord& file);

// Adds the element for such a file. With `scripts` it serves only browsers that run none: for the others a function
// writes the object into the page.
UTreeElement& EmbedObject(UTreeElement& parent, const Slice& slice, const StateImageRecord& file,
                          const HTMLSettings& settings, ScriptFunctionList* scripts, const ObjectViewers& viewers = {});

}  // namespace Vireo
