#include "html/builders/html_factory.h"

#include "foundation/text/native_text.h"
#include "html/builders/builder_factory.h"
#include "html/builders/page_body.h"
#include "html/builders/page_head.h"
#include "html/page/page_texts.h"
#include "html/tree/element_names.h"

namespace Vireo {

namespace {

std::u16string MakePositionStyle(const GRect& bounds) {
  return NativeToWString("position:absolute; left:" + std::to_string(bounds.left) +
                         "px; top:" + std::to_string(bounds.top) + "px; width:" + std::to_string(bounds.Width()) +
                         "px; height:" + std::to_string(bounds.Height()) + "px; ");
}

}  // namespace

void CHtmlFactory::AddTargetPage(const TargetGenerationContext& context, const StateImageTable& images,
                                 const std::vector<SliceID>& slices, GPoint position, PageOptions options) {
  const CImageDocData& document = context.GetImageDocData();
  const std::unique_ptr<HtmlTreeBuilder> builder = CreateHtmlTreeBuilder(context, settings_, slices);
  options.used_identifiers = &used_identifiers_;
  options.part = parts_.size();
  builder->BuildPage(images, options);
  if (parts_.empty()) {
    first_images_ = images;
    page_path_ = context.GetDestination();
  }
  parts_.push_back(builder->GetPageParts());
  parts_.back().bounds.MoveTo(position);
  needs_script_ |= document.HasRollovers() || AnySliceHasStatusMessage(document);
}

UTreeElement CHtmlFactory::AssemblePage(const CImageDocData& document) const {
  const RolloverLibrary script = JoinScripts();
  UTreeElement page;
  UTreeElement& html = AddHtmlElement(page, settings_);
  AddHead(html, document, script);
  UTreeElement& body = html.AppendElement(Tag::kBody);
  for (const HtmlPageParts& part : parts_) {
    UTreeElement& layer = body.AppendElement(Tag::kDiv);
    layer.SetAttribute(Attribute::kStyle, MakePositionStyle(part.bounds));
    AppendChildCopies(part.body, layer);
  }
  SetBodyAttributes(body, document, settings_, first_images_, page_path_);
  if (!script.preload_statements.empty()) PreloadOnLoad(body);
  for (const HtmlPageParts& part : parts_) PlaceImageMaps(body, part.image_maps, settings_.image_map_location);
  if (settings_.include_comments) MarkSlices(body, file_name_, settings_);
  return page;
}

// The library must serve the handlers of every part.
RolloverLibrary CHtmlFactory::JoinScripts() const {
  RolloverLibrary script;
  if (parts_.size() == 1) script.selected_name = parts_[0].script.selected_name;
  for (const HtmlPageParts& part : parts_) {
    script.finds_images |= part.script.finds_images;
    script.has_selected_states |= part.script.has_selected_states;
    script.preload_statements += part.script.preload_statements;
  }
  return script;
}

void CHtmlFactory::AddHead(UTreeElement& html, const CImageDocData& document, const RolloverLibrary& script) const {
  UTreeElement& head = AddPageHead(html, document, file_name_, settings_);
  if (needs_script_) {
    UTreeElement& element = AddScript(head, script);
    element.SetAttribute(Attribute::kLanguage, u"JavaScript");
    if (settings_.output_xhtml) element.SetAttribute(Attribute::kType, u"text/javascript");  // which it demands
  }
  if (settings_.include_comments) AddPreloadScriptComments(head, file_name_, settings_);
  std::u16string rules;
  for (const HtmlPageParts& part : parts_) rules += part.style_rules;
  if (!rules.empty()) AddStyleSheet(head, rules, file_name_, settings_);
}

std::u16string CHtmlFactory::GetCombinedServerMapText() const {
  std::u16string text;
  for (const HtmlPageParts& part : parts_) text += part.server_map_text;
  return text;
}

}  // namespace Vireo
