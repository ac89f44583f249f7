#include "html/hot_spots/image_map_markup.h"

#include "foundation/text/native_text.h"
#include "html/page/hot_spot_lookups.h"
#include "html/text/escaping.h"
#include "html/text/output_paths.h"
#include "html/tree/code_style.h"
#include "html/tree/element_names.h"
#include "html/tree/link_target.h"
#include "imaging/core/image/image.h"
#include "webdoc/image_doc_data.h"

namespace Vireo {

namespace {

using NanoTrellis::UnicodeString;

// A shape as a cell sees it.
struct Area {
  EImageMapShape shape;
  std::vector<GPoint> points;  // two corners, the centre, or all corners
  std::string radius = {};
};

std::optional<Area> MakeArea(const GRect& rect, const GRect& cell) {
  if (!rect.Overlaps(cell)) return {};
  const GRect part = rect.Intersection(cell);
  return Area{EImageMapShape::kRectangle, {part.Origin(), {part.right, part.bottom}}};
}

std::optional<Area> MakeArea(const GEllipse& circle, const GRect& cell) {
  if (!circle.IntersectsRect(cell)) return {};
  const int64_t radius = (int64_t(circle.GetBox().right) - circle.GetBox().left) / 2;
  return Area{EImageMapShape::kCircle, {circle.GetCenter()}, std::to_string(radius)};
}

std::optional<Area> MakeArea(const GPolygon& polygon, const GRect& cell) {
  if (!polygon.MeetsRect(cell)) return {};
  return Area{EImageMapShape::kPolygon, polygon.GetPoints()};
}

std::vector<Area> FindAreas(const CImageMap& map, const GRect& cell) {
  std::vector<Area> areas;
  const auto add_all = [&](const auto& shapes) {
    for (const auto& shape : shapes)
      if (std::optional<Area> area = MakeArea(shape, cell)) areas.push_back(std::move(*area));
  };
  if (map.visible) std::visit(add_all, map.shapes.Get());
  return areas;
}

// "x,y" for each point, then the radius.
std::u16string WriteNumbers(const Area& area, GPoint origin, const char* separator, bool in_parentheses = false) {
  std::string text;
  for (GPoint point : area.points) {
    const std::string pair =
        std::to_string(int64_t(point.x) - origin.x) + ',' + std::to_string(int64_t(point.y) - origin.y);
    text += (text.empty() ? "" : separator) + (in_parentheses ? '(' + pair + ')' : pair);
  }
  return NativeToWString(area.radius.empty() ? text : text + separator + area.radius);
}

constexpr const char16_t* kShortNames[] = {u"rect", u"circle", u"poly"};
constexpr const char16_t* kLongNames[] = {u"rectangle", u"circle", u"polygon"};

UTreeElement& AddArea(UTreeElement& map, const Area& area, GPoint origin, const UnicodeString& alt) {
  UTreeElement& element = map.AppendElement(Tag::kArea);
  element.SetAttribute(Attribute::kShape, kShortNames[size_t(area.shape)]);
  element.SetAttribute(Attribute::kAlt, EscapeHTMLText(alt.UTF16()));
  element.SetAttribute(Attribute::kCoords,
                       WriteNumbers(area, origin, area.shape == EImageMapShape::kPolygon ? ", " : ","));
  return element;
}

std::u16string WriteServerLine(const Area& area, GPoint origin, const UnicodeString& url,
                               const HTMLSettings& settings) {
  const std::u16string address = url.IsEmpty() ? u"#" : EscapeBlanksInURL(MakeLinkURL(url.UTF16(), settings));
  const ImageMapType type = settings.image_map_type;
  const bool is_ncsa = type == ImageMapType::kServerNcsa || type == ImageMapType::kClientAndNcsa;
  const std::u16string numbers = WriteNumbers(area, origin, " ", !is_ncsa);
  std::u16string line = (is_ncsa ? kShortNames : kLongNames)[size_t(area.shape)];
  line += u' ' + (is_ncsa ? address + u' ' + numbers : numbers + u' ' + address);
  if (is_ncsa && area.shape == EImageMapShape::kPolygon) line += u' ';
  return line + MakeLineBreak(settings.line_endings);
}

// The slice's own link serves what the areas leave free.
void AddOwnLink(ImageMapMarkup& markup, const Slice& cell, const GRect& bounds, const HTMLSettings& settings) {
  if (cell.GetURL().IsEmpty()) return;
  if (markup.map) {
    UTreeElement& area = AddArea(*markup.map, *MakeArea(bounds, bounds), bounds.Origin(), cell.GetAltTag());
    SetLinkTarget(area, cell.GetURL(), cell.GetTarget(), settings);
  }
  if (!markup.server_text.empty())
    markup.server_text.insert(0, u"default " + EscapeBlanksInURL(MakeLinkURL(cell.GetURL().UTF16(), settings)) +
                                     MakeLineBreak(settings.line_endings));
}

}  // namespace

ImageMapMarkup MakeImageMapMarkup(const CImageDocData& document, const Slice& cell, const HTMLSettings& settings,
                                  CRolloverScriptBuilder& scripts) {
  const GRect bounds = cell.GetBounds() == GRect() ? document.GetImage().GetBounds() : cell.GetBounds();
  ImageMapMarkup markup;
  if (bounds.IsEmpty()) return markup;
  const CImageMapList::Maps& maps = document.GetImageMaps().GetMaps();
  for (auto entry = maps.rbegin(); entry != maps.rend(); ++entry) {
    const CImageMap& map = **entry;
    for (const Area& area : FindAreas(map, bounds)) {
      if (HasServerSideImageMap(settings.image_map_type))
        markup.server_text += WriteServerLine(area, bounds.Origin(), map.url, settings);
      if (!HasClientSideImageMap(settings.image_map_type)) continue;
      if (!markup.map) markup.map.emplace(Tag::kMap);
      UTreeElement& element = AddArea(*markup.map, area, bounds.Origin(), map.alt_tag);
      SetLinkTarget(element, map.url, map.target, settings);
      if (ImageMapHasRolloverStates(document, map.id)) scripts.MakeHandlers(map.id).PutInto(element);
    }
  }
  AddOwnLink(markup, cell, bounds, settings);
  return markup;
}

}  // namespace Vireo
