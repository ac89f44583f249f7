#pragma once

#include <memory>

#include "html/builders/html_tree_builder.h"

namespace Vireo {

// The builder for a table of images or for CSS layers, as the settings say.
std::unique_ptr<HtmlTreeBuilder> CreateHtmlTreeBuilder(const TargetGenerationContext& context,
                                                       const HTMLSettings& settings,
                                                       const std::vector<SliceID>& selected);

}  // namespace Vireo
