/*
 * Turns a flat stack, in which folders and group ends are markers among the layers, into a tree of
 * what has to be drawn for a rectangle. One cursor, `left_`, walks from the top layer down. A
 * folder reads its group by recursion with the same cursor, so the caller goes on below the group.
 * Nodes are collected from the top and reversed at the end of each group, which gives the order
 * for drawing.
 */
#include "imaging/editing/rendering/layer_tree.h"

#include <algorithm>
#include <optional>
#include <utility>

#include "imaging/core/image/image.h"
#include "imaging/core/layers/section_divider_layer.h"
#include "imaging/effects/drawing/effect_layout.h"

using Tamarind::SectionDividerLayer;

namespace {

// A fill opacity of 0 doesn't count: such a layer still knocks out, clips and has effects.
bool IsSwitchedOff(const CLayer& layer) {
  const int disabled = layer.GetSettings().GetDisabledChannels().Count();
  // Without the test for 0, a color space of no channels would switch off its layers.
  return !layer.IsVisible() || layer.GetOpacity() == 0 ||
         (disabled > 0 && disabled >= layer.GetImage()->GetColorSpace()->GetChannelCount());
}

std::vector<LayerNode> BottomFirst(std::vector<LayerNode> nodes) {
  std::ranges::reverse(nodes);
  return nodes;
}

// Reads the stack from the top, where a folder comes before the layers of its group.
class TreeBuilder {
 public:
  TreeBuilder(LayerStack layers, const GRect& rect, const LayerChoice& choice)
      : layers_(layers), rect_(rect), choice_(choice), left_(layers.size()) {}

  // The layers up to the end of the group that is being read, or of the stack.
  std::vector<LayerNode> ReadGroup(bool inside_group) {
    std::vector<LayerNode> from_top;
    std::vector<LayerNode> clipped;  // waiting for the layer that they are clipped to
    // Makes ordinary layers of those that wait, when their run ends without a base: at a folder,
    // at the end of a group or at a left-out layer that isn't clipped.
    const auto release_clipped = [&] {
      for (LayerNode& node : std::exchange(clipped, {})) from_top.push_back(std::move(node));
    };
    while (left_ > 0) {
      const CLayer& layer = *layers_[--left_];
      const bool included = !choice_.includes || choice_.includes(layer, int32_t(left_));
      if (layer.GetLayerType() == LayerType::kSectionDivider) {
        release_clipped();
        if (static_cast<const SectionDividerLayer&>(layer).IsFolder()) {
          if (std::optional<LayerNode> group = ReadFolder(layer, included)) from_top.push_back(std::move(*group));
        } else if (inside_group) {
          break;
        }
        continue;
      }
      if (!included) {
        // A left-out layer that is clipped doesn't end the run: those above it go on waiting for
        // the same base.
        if (!layer.IsClipped()) release_clipped();
        continue;
      }
      std::optional<LayerNode> node = MakeNode(layer);
      std::vector<LayerNode> on_top = layer.IsClipped() ? std::vector<LayerNode>() : std::exchange(clipped, {});
      // A base that is switched off or can't show takes its clipped layers with it, as they have
      // left `clipped` by now.
      if (!node) continue;
      node->clipped = BottomFirst(std::move(on_top));
      (layer.IsClipped() ? clipped : from_top).push_back(std::move(*node));
    }
    release_clipped();
    return BottomFirst(std::move(from_top));
  }

 private:
  std::optional<LayerNode> ReadFolder(const CLayer& folder, bool included) {
    const bool is_kept = included && choice_.keeps_groups;
    LayerNode group{.layer = &folder, .kind = is_kept ? LayerNode::Kind::kGroup : LayerNode::Kind::kBareGroup};
    // Comes before any test of the folder, because it moves `left_` past the group. Otherwise the
    // members of a hidden folder would be read as layers of its parent.
    group.members = ReadGroup(true);
    // A folder that is left out doesn't hide its group, even if it is hidden itself. Opacity and
    // disabled channels count only where the folder keeps its settings.
    if (group.members.empty() || (is_kept ? IsSwitchedOff(folder) : included && !folder.IsVisible()))
      return std::nullopt;
    for (const LayerNode& member : group.members) group.reach.UnionWith(member.reach);
    return group;
  }

  std::optional<LayerNode> MakeNode(const CLayer& layer) const {
    if (IsSwitchedOff(layer)) return std::nullopt;
    const bool has_effects = layer.HasActiveVisibleEffects();
    LayerNode node{.layer = &layer, .reach = layer.GetReach()};
    node.ends_with_its_pixels = layer.HasPixels() && layer.GetLayerType() != LayerType::kFill &&
                                layer.GetSettings().GetTransparencyShapesLayer() && !has_effects &&
                                GetFloatingArea(layer).IsEmpty();
    // Needs `reach` and `ends_with_its_pixels`, so these are set first. Layouts are made only for
    // nodes that stay.
    if (!node.ShowsIn(rect_)) return std::nullopt;
    node.is_opaque = node.ends_with_its_pixels && layer.IsKnownOpaque();
    if (has_effects) node.effects = std::make_shared<const EffectLayout>(layer);
    return node;
  }

  LayerStack layers_;
  GRect rect_;
  const LayerChoice& choice_;
  size_t left_;
};

}  // namespace

bool LayerNode::ShowsIn(const GRect& rect) const {
  return reach.Overlaps(rect) && !(ends_with_its_pixels && layer->IsKnownBlank(rect.Intersection(reach)));
}

std::vector<LayerNode> BuildLayerTree(LayerStack layers, const GRect& rect, const LayerChoice& choice) {
  return TreeBuilder(layers, rect, choice).ReadGroup(false);
}
