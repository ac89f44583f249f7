#include "html/tree/html_writer.h"

#include <algorithm>
#include <array>
#include <vector>

#include "html/tree/code_style.h"
#include "html/tree/element_names.h"
#include "html/tree/script_layout.h"
#include "html/tree/tree_writer.h"
#include "html/tree/typed_markup.h"

namespace Vireo {

namespace {

using Names = std::initializer_list<std::string_view>;

constexpr Names kEmptyElements = {Tag::kImg, Tag::kMeta, Tag::kArea, Tag::kQVAction, Tag::kEmbed};
constexpr Names kIndentingElements = {Tag::kTable, Tag::kTr, Tag::kTd, Tag::kA, Tag::kDiv};
constexpr Names kPreformattedElements = {Tag::kPre, Tag::kCode};
// A line break before these end tags would show: as a gap under an image, or as a blank.
constexpr Names kClosedOnTheSpot = {Tag::kTd, Tag::kTitle, Tag::kA};

constexpr Names kEventHandlers = {Attribute::kOnMouseOver, Attribute::kOnMouseOut, Attribute::kOnMouseDown,
                                  Attribute::kOnMouseUp, Attribute::kOnClick};
constexpr Names kUnquotedTexts = {Attribute::kBgColor, Attribute::kAlign, Attribute::kVAlign};

// All others follow in the order of their names.
// clang-format off
constexpr auto kAttributeOrder = std::to_array<std::string_view>({
    "ClassID", "Codebase", "Name", "Id", "Src", "Width", "Height", "Border", "CellPadding", "CellSpacing",
    "ColSpan", "RowSpan", "Shape", "Alt", "Coords", "Href", "Target",
    "OnMouseOver", "OnMouseOut", "OnMouseDown", "OnMouseUp", "OnClick",
    "NoWrap", "Align", "VAlign", "Quality", "BgColor", "Http-Equiv", "Content",
    "LeftMargin", "TopMargin", "MarginWidth", "MarginHeight",
    "W", "H", "T", "Ht", "Cl", "St", "Al", "QVClick", "QVOver", "QVOut", "QVMDown", "QVMUp",
    "Type", "PluginsPage", "Value",
});
// clang-format on

bool IsOneOf(std::string_view name, Names names) { return std::ranges::find(names, name) != names.end(); }

class CHtmlWriter : public UTreeWriter {
 public:
  explicit CHtmlWriter(const HTMLSettings& settings)
      : UTreeWriter(GetCodeStyle(settings)), is_xhtml_(settings.output_xhtml) {}

 private:
  void WriteElement(const UTreeElement& element) override;
  void WriteAttributes(const UTreeElement& element) override;
  void WriteData(const std::u16string& text, const UTreeElement& parent) override;

  bool IsPreformatted(std::string_view name) const override { return IsOneOf(name, kPreformattedElements); }
  bool IndentsChildren(std::string_view name) const override { return IsOneOf(name, kIndentingElements); }
  bool BreaksBeforeEndTag(std::string_view name) const override { return !IsOneOf(name, kClosedOnTheSpot); }
  bool ClosesInStartTag(std::string_view name) const override {
    return GetSettings().close_all_tags && IsOneOf(name, kEmptyElements);
  }
  bool NeedsQuotes(std::string_view name, const Value& value) const override {
    return UTreeWriter::NeedsQuotes(name, value) && !IsOneOf(name, kUnquotedTexts);
  }

  bool is_xhtml_;
};

void CHtmlWriter::WriteElement(const UTreeElement& element) {
  const std::string& name = element.GetName();
  if (name == Tag::kStyle && element.GetChildren().empty()) return;
  WriteStartTag(element);
  WriteChildren(element);
  if (!IsOneOf(name, kEmptyElements)) WriteEndTag(name);
}

void CHtmlWriter::WriteAttributes(const UTreeElement& element) {
  std::vector<const UTreeElement::Attributes::value_type*> sorted;
  for (const auto& attribute : element.GetAttributes()) sorted.push_back(&attribute);
  std::ranges::stable_sort(sorted, {}, [](const auto* attribute) {
    return std::ranges::find(kAttributeOrder, std::string_view(attribute->first)) - kAttributeOrder.begin();
  });
  for (const auto* attribute : sorted) {
    const auto& [name, value] = *attribute;
    IsOneOf(name, kEventHandlers) ? StartLine(GetDepth() + (element.GetName() == Tag::kArea)) : WriteText(u" ");
    const bool repeats_name = value.IsVoid() && is_xhtml_;  // which knows no bare attributes
    WriteAttribute(name, repeats_name ? NanoTrellis::UnicodeString(ApplyCase(name, LetterCase::kLower)) : value);
  }
}

void CHtmlWriter::WriteData(const std::u16string& text, const UTreeElement& parent) {
  const bool is_markup = text.find(u'<') != text.npos;  // which may hold strings, scripts and preformatted text
  if (parent.GetName() == Tag::kScript)
    WriteText(FormatScript(text, GetSettings(), is_xhtml_), TextPlace::kScript);
  else if (parent.GetName() == Tag::kStyle)
    WriteText(FormatStyle(text, GetSettings(), is_xhtml_), TextPlace::kStyle);
  else if (is_markup || IsPreformatted(parent.GetName()))
    for (const auto& [part, place] : SplitTypedMarkup(text)) WriteWhole(part, place);
  else
    WriteText(text);
}

}  // namespace

void WriteHtml(SWriteStream& stream, const UTreeElement& page, const HTMLSettings& settings) {
  CHtmlWriter(settings).Write(stream, page);
}

}  // namespace Vireo
