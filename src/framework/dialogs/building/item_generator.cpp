/*
 * Runs a layout's text and collects its views as a tree, from which it takes nested descriptions
 * of the items. For each header Define measures the view and stores its description, and Generate
 * later finds that description by an index that travels in the settings. Generate also places the
 * view relative to the one around it, so parents have to come before their children. TakeResult,
 * called last, drops the views without a class and lists the items under their enclosures. Extra
 * data of the document joins a description by its id on the way.
 */
#include "framework/dialogs/building/item_generator.h"

#include <algorithm>

#include "foundation/exceptions.h"
#include "framework/core/description_values.h"
#include "framework/dialogs/building/layout_classes.h"
#include "framework/dialogs/building/layout_functions.h"
#include "framework/dialogs/building/layout_metrics.h"
#include "framework/layout/constant_table.h"
#include "framework/layout/layout_document.h"
#include "framework/layout/layout_vocabulary.h"
#include "framework/layout/view_scope.h"

namespace {

constexpr std::string_view kDescriptionIndex = "dictionary_cache_index";

// No screen is that large, and as many such numbers as views can be nested still add up within 32 bits.
constexpr int32_t kFarthest = 1 << 20;

// A name that isn't defined fails an assertion. The limit is 1,048,576 either way, which leaves
// room for some two thousand nested views.
int32_t RequireNumber(const CExpressionScope& settings, std::string_view name) {
  NanoTrellis::Require(settings.IsDefined(name));
  return std::clamp(settings.GetLongOr(name, 0), -kFarthest, kFarthest);
}

// The item's place within the enclosing view. Pages come back into sight.
GRect ReadPlace(const CExpressionScope& settings) {
  // A page laid out at kOffscreenShift + 30 gets the top 30; smaller tops stay as they are.
  const int32_t top = RequireNumber(settings, "top");
  return GRect::FromSize(RequireNumber(settings, "width"), RequireNumber(settings, "height"))
      .MovedBy({RequireNumber(settings, "left"), top >= kOffscreenShift ? top - kOffscreenShift : top});
}

}  // namespace

// One view of the layout, which owns the views in it. Views without a class are kept too, because
// their offsets count for the items inside them.
struct PowerTrellisGenerator::ProxyTreeNode : Node {
  ValueDictionary description;
  bool is_item = false;  // its class has a creator
  GPoint global;         // its corner in the dialog
  GPoint local;          // and in the nearest item around it
  std::vector<std::unique_ptr<ProxyTreeNode>> children;

  // Needs a parent that is already placed. Take an item at (100, 50), in it a group at (10, 20),
  // and in that a button at (5, 5). The button's global corner is (115, 75); its local one is (15,
  // 25), since the sum starts anew below an item.
  void PlaceIn(const ProxyTreeNode* parent, const GRect& place) {
    global = place.Origin() + (parent ? parent->global : GPoint{});
    local = place.Origin() + (parent && !parent->is_item ? parent->local : GPoint{});
    GRect bounds = place;
    // An empty place isn't moved: it keeps the corner that the layout gave it.
    if (!place.IsEmpty()) bounds.MoveTo(GetBooleanOption(description, "wantsGlobalCoords", false) ? global : local);
    description.Set("bounds", RectToDictionary(bounds));
  }

  // Lists the items below this node among the children of their enclosures, the inner ones first.
  void ListItems(ProxyTreeNode& enclosure) {
    // An item that is no enclosure hands its items on to the enclosure around it, where they come
    // before the item itself. A view without a class does the same but isn't listed.
    for (const auto& child : children) {
      child->ListItems(child->is_item && GetBooleanOption(child->description, "isEnclosure", true) ? *child
                                                                                                   : enclosure);
      if (child->is_item) enclosure.Adopt(child->description);
    }
  }

  void Adopt(const ValueDictionary& item) {
    // A list that is already there, such as one from the extra data, is kept and the items follow
    // it.
    if (description.Get("children").GetType() != ValueType::kList) description.Set("children", ValueList());
    description.Lookup("children")->GetList().Append(item);
  }
};

Value Reanimate(std::span<const uint8_t> resource) {
  const LayoutDocument document = PreprocessLayout(resource);
  PowerTrellisGenerator generator(document.extra_data);
  LomReanimationFunctions functions(generator);
  // The scope holds pointers to the generator and the functions, so both are declared before it
  // and outlive it.
  CExpressViewScope scope(nullptr, &generator, &functions, CExpressViewScope::Constants::kDefined);
  SetVariables(scope, CopyConstants());
  scope.BuildLayout(document.text);
  return generator.TakeResult();
}

PowerTrellisGenerator::PowerTrellisGenerator(std::span<const ValueDictionary> extra_data) {
  for (const ValueDictionary& data : extra_data) {
    // Data without an id is left out, and of two with the same id the later one counts.
    if (const std::optional<std::string> id = ValueAsText(data.Get("id"))) extra_data_[*id] = data;
  }
}

PowerTrellisGenerator::~PowerTrellisGenerator() = default;

void PowerTrellisGenerator::Define(std::string_view name, const CExpressionScope& arguments,
                                   CExpressionScope& settings) {
  ValueDictionary description;
  Trellis::MetricAdjustor metrics;
  // A view without an adjustor keeps default metrics and an empty description, but is stored all
  // the same, so that it has an index.
  if (HasMetricAdjustor(Atom(name))) {
    description = DescribeVariables(arguments);
    // The extra data has to be in before AdjustMetrics, since it may hold the title or font to
    // measure. Propagated attributes come after it and win.
    MergeExtraData(description);
    for (const std::string& attribute : propagated_) {
      if (const auto* variable = arguments.LookupVariable(attribute))
        description.Set(Atom(attribute), VariableToValue(*variable));
    }
    metrics = ReadMetrics(arguments);
    AdjustMetrics(Atom(name), metrics, description);
  }
  SetVariables(settings, description);
  WriteMetrics(settings, metrics);
  // Taken before the push, so the first header gets 0.
  settings.SetLong(kDescriptionIndex, int32_t(descriptions_.size()));
  descriptions_.push_back(std::move(description));
}

void PowerTrellisGenerator::OpenBlock(const CExpressionScope& arguments, CExpressionScope& block) {
  // Copying the attributes into the block is what carries them from a view to those inside it.
  for (const std::string& attribute : propagated_) {
    if (const auto* variable = arguments.LookupVariable(attribute)) block.SetVariable(attribute, *variable);
  }
}

CGenerator::Node* PowerTrellisGenerator::Generate(std::string_view name, const CExpressionScope& settings,
                                                  Node* enclosing) {
  auto node = std::make_unique<ProxyTreeNode>();
  node->is_item = HasClassCreator(Atom(name));
  // A copy of the stored description; an index out of range throws std::out_of_range.
  node->description = descriptions_.at(size_t(RequireNumber(settings, kDescriptionIndex)));
  for (const char* flag : {"wantsGlobalCoords", "isEnclosure", "postConstruct"}) {
    node->description.Set(flag, RequireNumber(settings, flag));
  }
  node->description.Set("className", std::string(name));
  // Define merged the data only for classes with an adjustor. Merging here reaches the others, and
  // lets the data override the flags and class name set above.
  MergeExtraData(node->description);
  for (const char* given : {"left", "top", "width", "height"}) node->description.Remove(given);  // "bounds" has them

  auto* parent = static_cast<ProxyTreeNode*>(enclosing);
  node->PlaceIn(parent, ReadPlace(settings));
  // The tree owns the node, and the pointer stays valid when the list of children grows. A view
  // with nothing around it becomes the root.
  return (parent ? parent->children.emplace_back(std::move(node)) : root_ = std::move(node)).get();
}

Value PowerTrellisGenerator::TakeResult() {
  const std::unique_ptr<ProxyTreeNode> root = std::move(root_);
  if (!root) return {};
  // The root collects for itself even when it has no class; its list is then the result. Moving
  // the root out above means that a second call gives void.
  root->ListItems(*root);
  return root->is_item ? Value(root->description) : root->description.Get("children");
}

void PowerTrellisGenerator::MergeExtraData(ValueDictionary& description) const {
  // Without "xml_data", or with an id that nobody has, the description stays as it is.
  const std::optional<std::string> id = ValueAsText(description.Get("xml_data"));
  if (const auto found = id ? extra_data_.find(*id) : extra_data_.end(); found != extra_data_.end()) {
    description.Merge(found->second);
  }
}
