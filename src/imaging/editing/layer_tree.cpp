#include "imaging/editing/layer_tree.h"

#include <algorithm>
#include <utility>

#include "imaging/core/layers/section_divider_layer.h"

using Tamarind::SectionDividerLayer;

namespace {

bool ShowsIn(const CLayer& layer, const GRect& rect) {
  const CLayerSettings& settings = layer.GetSettings();
  return layer.IsVisible() && settings.GetOpacity() > 0 && settings.GetFillOpacity() > 0 &&
         layer.GetBounds().Overlaps(rect) && !layer.IsKnownBlank(rect);
}

// Reads the stack from the top, where a folder comes before the layers of its group.
class TreeBuilder {
 public:
  TreeBuilder(LayerStack layers, const GRect& rect) : layers_(layers), rect_(rect), left_(layers.size()) {}

  // The layers up to the end of the group that is being read, or of the stack.
  std::vector<LayerNode> ReadGroup(bool inside_group) {
    std::vector<LayerNode> from_top;
    std::vector<LayerNode> clipped;  // waiting for the layer that they are clipped to
    const auto release_clipped = [&] {
      for (LayerNode& node : std::exchange(clipped, {})) from_top.push_back(std::move(node));
    };
    while (left_ > 0) {
      const CLayer& layer = *layers_[--left_];
      LayerNode node{.layer = &layer};
      if (layer.GetLayerType() == LayerType::kSectionDivider) {
        release_clipped();
        if (static_cast<const SectionDividerLayer&>(layer).IsFolder()) {
          node.is_group = true;
          node.members = ReadGroup(true);
        } else if (inside_group) {
          break;
        }
        if (node.members.empty()) continue;
      }
      const bool shows = ShowsIn(layer, rect_);
      if (layer.IsClipped() && !node.is_group) {
        if (shows) clipped.push_back(std::move(node));
        continue;
      }
      node.clipped = BottomFirst(std::exchange(clipped, {}));
      if (shows) from_top.push_back(std::move(node));
    }
    release_clipped();
    return BottomFirst(std::move(from_top));
  }

 private:
  static std::vector<LayerNode> BottomFirst(std::vector<LayerNode> nodes) {
    std::ranges::reverse(nodes);
    return nodes;
  }

  LayerStack layers_;
  GRect rect_;
  size_t left_;
};

}  // namespace

std::vector<LayerNode> BuildLayerTree(LayerStack layers, const GRect& rect) {
  return TreeBuilder(layers, rect).ReadGroup(false);
}
