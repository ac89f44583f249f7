#pragma once

#include <string_view>

// Names as they stand in trees. The page writes them in the letter case of its settings.

namespace Tag {
inline constexpr std::string_view kA = "A";
inline constexpr std::string_view kArea = "Area";
inline constexpr std::string_view kBody = "Body";
inline constexpr std::string_view kCode = "Code";
inline constexpr std::string_view kDiv = "Div";
inline constexpr std::string_view kDl = "Dl";
inline constexpr std::string_view kDt = "Dt";
inline constexpr std::string_view kEmbed = "Embed";
inline constexpr std::string_view kHead = "Head";
inline constexpr std::string_view kHtml = "Html";
inline constexpr std::string_view kImg = "Img";
inline constexpr std::string_view kMap = "Map";
inline constexpr std::string_view kMeta = "Meta";
inline constexpr std::string_view kPre = "Pre";
inline constexpr std::string_view kQVAction = "QVAction";
inline constexpr std::string_view kScript = "Script";
inline constexpr std::string_view kStyle = "Style";
inline constexpr std::string_view kTable = "Table";
inline constexpr std::string_view kTd = "Td";
inline constexpr std::string_view kTitle = "Title";
inline constexpr std::string_view kTr = "Tr";
}  // namespace Tag

namespace Attribute {
inline constexpr std::string_view kAlign = "Align";
inline constexpr std::string_view kAlt = "Alt";
inline constexpr std::string_view kBackground = "Background";
inline constexpr std::string_view kBgColor = "BgColor";
inline constexpr std::string_view kBorder = "Border";
inline constexpr std::string_view kCellPadding = "CellPadding";
inline constexpr std::string_view kCellSpacing = "CellSpacing";
inline constexpr std::string_view kClass = "Class";
inline constexpr std::string_view kColSpan = "ColSpan";
inline constexpr std::string_view kContent = "Content";
inline constexpr std::string_view kCoords = "Coords";
inline constexpr std::string_view kHeight = "Height";
inline constexpr std::string_view kHref = "Href";
inline constexpr std::string_view kHttpEquiv = "Http-Equiv";
inline constexpr std::string_view kId = "Id";
inline constexpr std::string_view kIsMap = "IsMap";
inline constexpr std::string_view kLanguage = "Language";
inline constexpr std::string_view kLeftMargin = "LeftMargin";
inline constexpr std::string_view kMarginHeight = "MarginHeight";
inline constexpr std::string_view kMarginWidth = "MarginWidth";
inline constexpr std::string_view kName = "Name";
inline constexpr std::string_view kNoWrap = "NoWrap";
inline constexpr std::string_view kOnClick = "OnClick";
inline constexpr std::string_view kOnLoad = "OnLoad";
inline constexpr std::string_view kOnMouseDown = "OnMouseDown";
inline constexpr std::string_view kOnMouseOut = "OnMouseOut";
inline constexpr std::string_view kOnMouseOver = "OnMouseOver";
inline constexpr std::string_view kOnMouseUp = "OnMouseUp";
inline constexpr std::string_view kPluginsPage = "PluginsPage";
inline constexpr std::string_view kQVSliceId = "QVSliceId";
inline constexpr std::string_view kRole = "Role";
inline constexpr std::string_view kRowSpan = "RowSpan";
inline constexpr std::string_view kShape = "Shape";
inline constexpr std::string_view kSrc = "Src";
inline constexpr std::string_view kStyle = "Style";
inline constexpr std::string_view kTarget = "Target";
inline constexpr std::string_view kTopMargin = "TopMargin";
inline constexpr std::string_view kType = "Type";
inline constexpr std::string_view kUseMap = "UseMap";
inline constexpr std::string_view kVAlign = "VAlign";
inline constexpr std::string_view kWidth = "Width";
inline constexpr std::string_view kWMode = "WMode";
inline constexpr std::string_view kXmlns = "xmlns";
inline constexpr std::string_view kXmpMetaData = "XmpMetaData";
}  // namespace Attribute
