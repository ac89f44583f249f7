#include "html/builders/html_tree_builder.h"

#include <algorithm>

#include "foundation/text/native_text.h"
#include "foundation/text/text_editing.h"
#include "html/builders/page_head.h"
#include "html/builders/page_skeleton.h"
#include "html/page/page_slices.h"
#include "html/text/escaping.h"
#include "html/tree/element_names.h"
#include "webdoc/slices/slice_iterator.h"

namespace Vireo {

HtmlTreeBuilder::HtmlTreeBuilder(const TargetGenerationContext& context, const HTMLSettings& settings,
                                 const std::vector<SliceID>& selected, const StateImageTable& images)
    : context_(context),
      settings_(settings),
      selected_(selected),
      images_(images),
      page_name_(NativeToWString(context.GetDestination().GetName())) {
  if (settings.output_xhtml)  // only there images have identifiers
    for (const auto& [key, image] : images) used_identifiers_.insert(ToLowerString(image.js_name));
  NameTables();
}

UTreeElement HtmlTreeBuilder::BuildPage() {
  UTreeElement page;
  UTreeElement& html = AddHtmlElement(page, settings_);
  if (IsBackgroundPage(GetDocument())) {
    if (settings_.output_xhtml) AddPageHead(html, context_, settings_);  // which must have one
    SetBodyAttributes(html.AppendElement(Tag::kBody), GetDocument(), settings_, images_);
    return page;
  }
  std::u16string name = MakeNameForComments(context_, selected_);
  UTreeElement& head = AddPageHead(html, context_, settings_);
  UTreeElement& body = html.AppendElement(Tag::kBody);
  AddSlices(body);
  SetBodyAttributes(body, GetDocument(), settings_, images_);
  if (settings_.include_comments) MarkSlices(body, name, settings_);
  if (!GetStyleRules().empty()) AddStyleSheet(head, GetStyleRules(), name, settings_);
  return page;
}

void HtmlTreeBuilder::AddSlices(UTreeElement& body) {
  const SliceList& list = GetDocument().GetSliceLists();
  std::vector<Slice> images = MakeSliceListForSave(list, page_name_, selected_);
  if (IsSingleImagePage(list, images, selected_))
    AddSliceContent(body, images[0]);
  else
    Build(body, list, MakeSliceListForPage(list, page_name_, selected_));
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
