#include "html/builders/page_head.h"

#include "html/page/page_texts.h"
#include "html/tree/code_style.h"
#include "html/tree/element_names.h"
#include "html/tree/output_charset.h"
#include "webdoc/image_doc_data.h"

namespace Vireo {

UTreeElement& AddHtmlElement(UTreeElement& page, const HTMLSettings& settings) {
  if (!settings.output_xhtml) return page.AppendElement(Tag::kHtml);
  page.AppendText(
      u"<!DOCTYPE html PUBLIC \"-//W3C//DTD XHTML 1.0 Transitional//EN\" "
      u"\"http://www.w3.org/TR/xhtml1/DTD/xhtml1-transitional.dtd\">" +
      MakeLineBreak(settings.line_endings));
  UTreeElement& html = page.AppendElement(Tag::kHtml);
  html.SetAttribute(Attribute::kXmlns, u"http://www.w3.org/1999/xhtml");
  return html;
}

UTreeElement& AddPageHead(UTreeElement& html, const CImageDocData& document, std::u16string_view file_name,
                          const HTMLSettings& settings) {
  UTreeElement& head = html.AppendElement(Tag::kHead);
  head.AppendElement(Tag::kTitle).AppendText(MakePageTitle(document, file_name));
  if (settings.include_comments) head.AppendText(MakeNoticeComment(document, settings));
  UTreeElement& meta = head.AppendElement(Tag::kMeta);
  meta.SetAttribute(Attribute::kHttpEquiv, u"Content-Type");
  meta.SetAttribute(Attribute::kContent, u"text/html; charset=" + GetOutputCharset(settings).label);
  return head;
}

UTreeElement& AddScript(UTreeElement& head, const RolloverLibrary& script) {
  UTreeElement& element = head.AppendElement(Tag::kScript);
  element.AppendText(script.WriteScript());
  return element;
}

void AddPreloadScriptComments(UTreeElement& head, std::u16string_view name, const HTMLSettings& settings) {
  const auto script = head.FindChild(Tag::kScript);
  if (script == head.GetChildren().end()) return;
  head.InsertText(script, MakeComment(u"Coppice Preload Script (" + std::u16string(name) + u")", settings));
  head.InsertText(std::next(script), MakeComment(u"End Preload Script", settings));
}

void AddStyleSheet(UTreeElement& head, std::u16string_view rules, std::u16string_view name,
                   const HTMLSettings& settings) {
  if (settings.include_comments)
    head.AppendText(MakeComment(u"Coppice Styles (" + std::u16string(name) + u")", settings));
  UTreeElement& style = head.AppendElement(Tag::kStyle);
  style.SetAttribute(Attribute::kType, u"text/css");
  style.AppendText(rules);
  if (settings.include_comments) head.AppendText(MakeComment(u"End Coppice Styles", settings));
}

}  // namespace Vireo
