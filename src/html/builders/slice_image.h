#pragma once

#include <functional>

#include "html/builders/page_parts.h"
#include "html/hot_spots/rollover_script_builder.h"
#include "html/page/generation_context.h"
#include "html/page/script_functions.h"

namespace Vireo {

// Adds the images of slices to one page, with their links, handlers and image maps. Everything must outlive it.
struct SliceImages {
  const TargetGenerationContext& context;
  const HTMLSettings& settings;
  const StateImageTable& images;
  CRolloverScriptBuilder& scripts;
  ScriptFunctionList* script_functions;  // for embedded objects; may be null
  HtmlPageParts& parts;                  // gets the maps
  std::u16string server_map_name;
  std::function<std::u16string(const std::u16string&)> make_unique_identifier;

  // The link, or `parent` for a slice that needs none.
  UTreeElement& AddSliceLink(UTreeElement& parent, const Slice& slice) const;
  // The slice's normal look must be in the table.
  UTreeElement& AddSliceImage(UTreeElement& parent, const Slice& slice) const;
};

}  // namespace Vireo
