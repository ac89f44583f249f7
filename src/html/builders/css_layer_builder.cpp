#include "html/builders/css_layer_builder.h"

#include <algorithm>

#include "foundation/text/text_editing.h"
#include "html/builders/layout_texts.h"
#include "html/builders/page_head.h"
#include "html/page/page_texts.h"
#include "html/text/escaping.h"
#include "html/tree/code_style.h"
#include "html/tree/element_names.h"
#include "platform/text/ascii.h"
#include "webdoc/slices/slice_name_helper.h"

namespace Vireo {

namespace {

std::u16string SizeText(bool is_percent, int32_t percent, int32_t pixels) {
  return is_percent ? PercentText(percent) : PixelText(pixels);
}

std::u16string PositionStyle(GPoint origin, const std::u16string& width, const std::u16string& height) {
  return u"position:absolute; left:" + PixelText(origin.x) + u"; top:" + PixelText(origin.y) + u"; width:" + width +
         u"; height:" + height + u";";
}

}  // namespace

void CssLayerBuilder::Build(UTreeElement& parent, const SliceList& list, const std::vector<Slice>& cells) {
  UTreeElement& list_layer = parent.AppendElement(Tag::kDiv);
  const GRect& bounds = list.GetBounds();
  std::u16string width = SizeText(list.IsPercentWidthOn(), list.GetPercentWidthValue(), bounds.Width());
  std::u16string height = SizeText(list.IsPercentHeightOn(), list.GetPercentHeightValue(), bounds.Height());
  // Slices of nested lists are placed in the page too, so every list begins at its corner.
  StyleLayer(list_layer, GetTableIdentifier(list), PositionStyle({0, 0}, width, height));
  for (const Slice& slice : cells) {
    if (slice.GetType() == ESliceType::kTable)
      BuildNestedTable(list_layer, slice);
    else if (slice.GetType() != ESliceType::kNoImage)
      AddImageContent(list_layer.AppendElement(Tag::kDiv), slice);
    else if (slice.HasName() || slice.GetCellText().IsNotEmpty() || slice.GetBGColorType() != ESliceBGColorType::kNone)
      AddNoImageContent(list_layer.AppendElement(Tag::kDiv), slice);
  }
}

void CssLayerBuilder::AddImageContent(UTreeElement& layer, const Slice& slice) {
  StyleLayer(layer, MakeLayerIdentifier(slice), MakeSliceStyle(slice));
  UTreeElement& image = AddSliceContent(layer, slice);
  if (!FillsItsLayer(slice))
    image.SetAttribute(Attribute::kStyle, kBlockStyle);
  else if (GetSettings().styles_format == StylesFormat::kInline)
    image.SetAttribute(Attribute::kStyle, kSeamlessStyle);
  else
    image.SetAttribute(Attribute::kClass, kSeamlessClass);
}

// An image keeps its size where the layer has a share of the page instead. And where images overlap, half-transparent
// pixels would add up to a line.
bool CssLayerBuilder::FillsItsLayer(const Slice& slice) const {
  if (slice.GetPercentWidthOn() || slice.GetPercentHeightOn()) return false;
  const auto end = GetImages().upper_bound({slice, FrameSetID(INT32_MAX)});
  return std::none_of(GetImages().lower_bound({.slice = slice}), end,
                      [](const auto& look) { return look.second.half_transparent; });
}

// Only cells of tables are aligned vertically, so the layer becomes a table with one cell.
void CssLayerBuilder::AddNoImageContent(UTreeElement& layer, const Slice& slice) {
  const std::u16string_view alignment = GetAlignmentText(slice.GetVertAlign());
  const bool is_aligned = slice.GetCellText().IsNotEmpty() && !alignment.empty();
  StyleLayer(layer, MakeLayerIdentifier(slice), MakeSliceStyle(slice) + (is_aligned ? u" display:table;" : u""));
  UTreeElement& place = is_aligned ? layer.AppendElement(Tag::kDiv) : layer;
  if (is_aligned)
    place.SetAttribute(Attribute::kStyle, u"display:table-cell; vertical-align:" + std::u16string(alignment) + u";");
  if (slice.GetCellText().IsNotEmpty()) place.AppendText(MakeCellText(slice, GetSettings()));
}

void CssLayerBuilder::StyleLayer(UTreeElement& layer, const std::u16string& name, const std::u16string& style) {
  switch (GetSettings().styles_format) {
    case StylesFormat::kInline:
      layer.SetAttribute(Attribute::kStyle, style);
      break;
    case StylesFormat::kByClass:
      layer.SetAttribute(Attribute::kClass, name);
      AddStyleRule(ApplyCase(Tag::kDiv, GetCodeStyle(GetSettings()).tag_case) + u"." + name + u" {" + style + u"} ");
      break;
    default:
      layer.SetAttribute(Attribute::kId, name);
      AddStyleRule(u"#" + name + u" {" + style + u"} ");
      break;
  }
}

// Named like the image, but not the same: "_" isn't safe in style sheets for old browsers.
std::u16string CssLayerBuilder::MakeLayerIdentifier(const Slice& slice) {
  auto image = GetImages().find({.slice = slice});
  std::u16string name = image != GetImages().end()
                            ? image->second.js_name
                            : MakeScriptIdentifier(slice.GetName(ImageDocDataSliceNameHelper(GetDocument())).UTF16());
  name = ReplaceChar(std::move(name), u'_', u'-');
  if (name.starts_with(u'-') || (!name.empty() && platform::IsASCIIDigit(name[0]))) name = u"id" + name;
  if (GetSettings().output_xhtml) name += u'_';
  return MakeUniqueIdentifier(name);
}

std::u16string CssLayerBuilder::MakeSliceStyle(const Slice& slice) const {
  const GRect& bounds = slice.GetBounds();
  std::u16string width = SizeText(slice.GetPercentWidthOn(), slice.GetPercentWidthValue(), bounds.Width());
  std::u16string height = SizeText(slice.GetPercentHeightOn(), slice.GetPercentHeightValue(), bounds.Height());
  std::u16string style = PositionStyle(bounds.Origin(), width, height);
  if (std::optional<std::u16string> color = MakeSliceColorText(GetDocument(), slice))
    style += u"background-color:" + *color + u";";
  if (slice.GetType() != ESliceType::kNoImage) return style;
  if (std::u16string_view text = GetAlignmentText(slice.GetHorzAlign()); !text.empty())
    style += u" text-align:" + std::u16string(text) + u";";
  return style;
}

}  // namespace Vireo
