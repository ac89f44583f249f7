#include "html/builders/builder_factory.h"

#include "html/builders/css_layer_builder.h"
#include "html/builders/table_layout_builder.h"

namespace Vireo {

UTreeElement BuildPage(const TargetGenerationContext& context, const HTMLSettings& settings,
                       const std::vector<SliceID>& selected, const StateImageTable& images) {
  if (settings.use_css) return CssLayerBuilder(context, settings, selected, images).BuildPage();
  return TableLayoutBuilder(context, settings, selected, images).BuildPage();
}

}  // namespace Vireo
