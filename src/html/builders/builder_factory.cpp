#include "html/builders/builder_factory.h"

#include "html/builders/css_layer_builder.h"
#include "html/builders/table_layout_builder.h"

namespace Vireo {

std::unique_ptr<HtmlTreeBuilder> CreateHtmlTreeBuilder(const TargetGenerationContext& context,
                                                       const HTMLSettings& settings,
                                                       const std::vector<SliceID>& selected) {
  if (settings.use_css) return std::make_unique<CssLayerBuilder>(context, settings, selected);
  return std::make_unique<TableLayoutBuilder>(context, settings, selected);
}

}  // namespace Vireo
