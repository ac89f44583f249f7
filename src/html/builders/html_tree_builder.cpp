#include "html/builders/html_tree_builder.h"

#include <algorithm>

#include "foundation/text/native_text.h"
#include "foundation/text/text_editing.h"
#include "foundation/value_restorer.h"
#include "html/builders/page_body.h"
#include "html/builders/page_head.h"
#include "html/builders/tree_passes.h"
#include "html/page/hot_spot_lookups.h"
#include "html/page/page_slices.h"
#include "html/page/page_texts.h"
#include "html/text/escaping.h"
#include "html/tree/element_names.h"
#include "imaging/core/image/image.h"
#include "webdoc/slices/slice_iterator.h"

namespace Vireo {

namespace {

std::set<std::u16string> CollectSwappedNames(const StateImageTable& images) {
  std::set<std::u16string> names;
  for (const StateImageRecord& image : CollectScriptTargets(images)) names.insert(image.js_name);
  return names;
}

}  // namespace

HtmlTreeBuilder::HtmlTreeBuilder(const TargetGenerationContext& context, const HTMLSettings& settings,
                                 std::vector<SliceID> selected)
    : context_(context),
      settings_(settings),
      selected_(std::move(selected)),
      page_name_(NativeToWString(context.GetDestination().GetName())) {}

UTreeElement HtmlTreeBuilder::BuildPage(StateImageTable images, const PageOptions& options) {
  images_ = std::move(images);
  parts_ = {};
  parts_.bounds = GetDocument().GetImage().GetBounds();
  if (IsBackgroundPage(GetDocument())) return BuildBackgroundPage();

  used_identifiers_ = options.used_identifiers ? *options.used_identifiers : std::set<std::u16string>();
  if (settings_.output_xhtml)  // only there images have identifiers
    for (const auto& [key, image] : images_) used_identifiers_.insert(ToLowerString(image.js_name));
  NameTables();
  BuildParts(options);
  if (options.used_identifiers) *options.used_identifiers = used_identifiers_;
  return BuildFrame();
}

UTreeElement HtmlTreeBuilder::BuildBackgroundPage() const {
  UTreeElement page;
  UTreeElement& html = AddHtmlElement(page, settings_);
  if (settings_.output_xhtml)
    AddPageHead(html, GetDocument(), context_.GetFileName(), settings_);  // which must have one
  SetBodyAttributes(html.AppendElement(Tag::kBody), GetDocument(), settings_, images_, context_.GetDestination());
  return page;
}

void HtmlTreeBuilder::BuildParts(const PageOptions& options) {
  const SliceList& list = GetDocument().GetSliceLists();
  const std::vector<Slice> cells = MakeSliceListForSave(list, page_name_, selected_);
  const bool has_page_per_state = settings_.file_saving.output_multiple_files;
  CRolloverScriptBuilder scripts(context_.GetSyntheticStates(), cells, images_, options.selected, has_page_per_state);
  const SliceImages slice_images{context_,
                                 settings_,
                                 images_,
                                 scripts,
                                 options.script_functions,
                                 parts_,
                                 MakeMapFileName(context_.GetDestination(), options.part),
                                 [this](const std::u16string& base) { return MakeUniqueIdentifier(base); }};
  const StValueRestorer<const SliceImages*> lending(slice_images_, &slice_images);
  if (IsSingleImagePage(list, cells, selected_))
    AddSliceContent(parts_.body, cells[0]);
  else
    Build(parts_.body, list, MakeSliceListForPage(list, page_name_, selected_));

  parts_.script = {.finds_images = settings_.use_css || settings_.output_xhtml,
                   .has_selected_states = scripts.HasSelectedStates(),
                   .preload_statements = WritePreloadStatements(images_),
                   .state_functions = scripts.WriteShowStateFunctions(cells, parts_.state_function_arguments)};
  if (!has_page_per_state)
    parts_.script.selected_name =
        GetHotSpotScriptName(GetDocument(), GetDocument().GetDefaultSelectedHotSpot(), images_);
  FoldNestedAnchors(parts_.body);
  RemoveUnusedImageNames(parts_.body, CollectSwappedNames(images_));
}

UTreeElement HtmlTreeBuilder::BuildFrame() {
  const std::u16string name = MakeNameForComments(context_, selected_);
  const bool has_script = AnyScriptTarget(images_);
  UTreeElement page;
  UTreeElement& html = AddHtmlElement(page, settings_);
  UTreeElement& head = AddPageHead(html, GetDocument(), context_.GetFileName(), settings_);
  if (has_script) AddScript(head, parts_.script).SetAttribute(Attribute::kType, u"text/javascript");
  if (has_script && settings_.include_comments) AddPreloadScriptComments(head, context_.GetFileName(), settings_);
  if (!parts_.style_rules.empty()) AddStyleSheet(head, parts_.style_rules, name, settings_);

  UTreeElement& body = html.AppendElement(Tag::kBody);
  AppendChildCopies(parts_.body, body);
  SetBodyAttributes(body, GetDocument(), settings_, images_, context_.GetDestination());
  if (has_script && AnyPreload(images_)) PreloadOnLoad(body);
  PlaceImageMaps(body, parts_.image_maps, settings_.image_map_location);
  if (settings_.include_comments) MarkSlices(body, name, settings_);
  return page;
}

UTreeElement& HtmlTreeBuilder::AddSliceContent(UTreeElement& parent, const Slice& slice) {
  return slice_images_->AddSliceImage(slice_images_->AddSliceLink(parent, slice), slice);
}

void HtmlTreeBuilder::BuildNestedTable(UTreeElement& parent, const Slice& table) {
  bool is_selected = std::ranges::find(selected_, table.GetSliceID()) != selected_.end();
  const SliceList& list = table.GetNestedSliceList();
  Build(parent, list, MakeSliceListForPage(list, page_name_, is_selected ? std::vector<SliceID>() : selected_));
}

void HtmlTreeBuilder::NameTables() {
  auto name_table = [this](const SliceList& list) {
    std::u16string base = MakeScriptIdentifier(list.GetTableName().UTF16());
    table_identifiers_[list.GetListID()] = MakeUniqueIdentifier(base);
  };
  const SliceList& list = GetDocument().GetSliceLists();
  name_table(list);
  for (const Slice& slice : SliceIterator(list, SliceDepth::kAll, SliceMask::kTables))
    if (slice.GetType() == ESliceType::kTable) name_table(slice.GetNestedSliceList());
}

const std::u16string& HtmlTreeBuilder::GetTableIdentifier(const SliceList& list) const {
  return table_identifiers_.at(list.GetListID());
}

// Browsers take style rules of pages without a document type for all names that differ in letter case only.
std::u16string HtmlTreeBuilder::MakeUniqueIdentifier(const std::u16string& base) {
  std::u16string identifier = base;
  for (int number = 1; !used_identifiers_.insert(ToLowerString(identifier)).second; number++)
    identifier = base + u"_" + NativeToWString(std::to_string(number));
  return identifier;
}

}  // namespace Vireo
