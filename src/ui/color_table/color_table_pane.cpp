#include "ui/color_table/color_table_pane.h"

#include <algorithm>

#include "api/kvx_image.h"
#include "foundation/rounding.h"
#include "framework/dialogs/input_state.h"
#include "html/text/color_text.h"
#include "target_settings/color_tables/color_table_search.h"
#include "ui/color_table/swatch_painter.h"
#include "ui/panes/tools/eyedropper_color.h"

const MessageId ColorTablePane::kSelectionChangedMessage = MessageFromString("Color Selection Changed");
const MessageId ColorTablePane::kTableModifiedMessage = MessageFromString("Color Table Modified");

namespace {
constexpr uint32_t kCellsPerRow = 16;
constexpr double kMagnification = 1.5;
}  // namespace

ColorTablePane::ColorTablePane(KVXItemRef item, Actions actions)
    : KVXTableItem(item), LPropertyListener(kEyedropperColorKey, GetGlobalProperties()), actions_(std::move(actions)) {
  SetTableGeometry(std::make_unique<LTableMonoGeometry>(*this, kSwatchSize, kSwatchSize));
  SetTableSelector(std::make_unique<LTableMultiSelector>(*this));
  InsertCols(kCellsPerRow, 0, false);
  SetMagnification(kMagnification);
  SetActionMask(kKVXMaskDefault | kKVXMaskMove | kKVXMaskEnter | kKVXMaskLeave);
  SetAccessibleName("$$$/CLUTPalette/Swatches=Swatches");
  StartListening();
}

void ColorTablePane::SetColors(const ShownPalette& palette) {
  if (palette == palette_) return;
  std::vector<int> selection;
  for (NativeQuad color : GetSelectedColors()) selection.push_back(palette.FindBySource(palette_.GetSource(color)));
  std::erase(selection, kNoColorIndex);
  palette_ = palette;
  FitRows();
  SelectOnly(selection);
  BroadcastMessage(kTableModifiedMessage, this);
}

void ColorTablePane::SetNote(const KVXText& note) {
  if (std::exchange(note_, note.UTF8()) != note.UTF8()) Refresh();
}

void ColorTablePane::FitRows() {
  const uint32_t wanted = DivideUp(uint32_t(palette_.table.GetCount()), kCellsPerRow), rows = GetRowCount();
  wanted < rows ? RemoveRows(rows - wanted, wanted + 1, false) : InsertRows(wanted - rows, rows, false);
}

// ---- Selection ----

std::optional<NativeQuad> ColorTablePane::GetCellColor(TableCell cell) const {
  const int index = int(CellToIndex(cell)) - 1;
  if (!IsValidCell(cell) || index >= palette_.table.GetCount()) return {};
  return palette_.table.GetColor(index);
}

std::optional<NativeQuad> ColorTablePane::GetColorAt(GPoint point) const {
  TableCell cell;
  return GetCellHitBy(point, cell) ? GetCellColor(cell) : std::nullopt;
}

std::vector<NativeQuad> ColorTablePane::GetSelectedColors() const {
  std::vector<NativeQuad> colors;
  for (TableCell cell; GetNextSelectedCell(cell);)
    if (const std::optional<NativeQuad> color = GetCellColor(cell)) colors.push_back(*color);
  return colors;
}

void ColorTablePane::SelectOnly(const std::vector<int>& indexes) {
  {
    const StStopBroadcasting quiet(*this);
    UnselectAllCells();
    for (int index : indexes) SelectCell(IndexToCell(uint32_t(index) + 1), false);
  }
  Refresh();
  SelectionChanged();
}

void ColorTablePane::SelectWhere(bool (*test)(NativeQuad)) {
  std::vector<int> indexes;
  for (int index = 0; index < palette_.table.GetCount(); ++index)
    if (test(palette_.table.GetColor(index))) indexes.push_back(index);
  SelectOnly(indexes);
}

void ColorTablePane::SelectColor(NativeQuad color) {
  if (!palette_.table.IsEmpty()) SelectOnly({FindNearestColorIndex(palette_.table, color)});
}

void ColorTablePane::SelectWebSafe() { SelectWhere(IsWebSafeColor); }

void ColorTablePane::SelectNonWebSafe() {
  SelectWhere([](NativeQuad color) { return color.alpha != 0 && !IsWebSafeColor(color); });
}

void ColorTablePane::SelectionChanged() {
  const std::vector<NativeQuad> colors = GetSelectedColors();
  SetText(colors.size() == 1 ? ZString(NanoTrellis::UnicodeString(ColorToHex(colors[0]))) : ZString());  // is read out
  BroadcastMessage(kSelectionChangedMessage, this);
}

// The eyedropper has picked a colour.
void ColorTablePane::PropertyChanged() {
  if (palette_.table.IsEmpty()) return;
  if (!IsEyedropperColorOfSelection()) return IsShiftKeyDown() ? void() : SelectOnly({});
  const int nearest = FindNearestColorIndex(palette_.table, GetEyedropperColor());
  const TableCell cell = IndexToCell(uint32_t(nearest) + 1);
  if (CellIsSelected(cell)) return;
  IsShiftKeyDown() ? SelectCell(cell) : SelectOnly({nearest});
}

// ---- Drawing ----

void ColorTablePane::Draw(KVXDrawer& drawer) {
  drawer.SetStandardColor(kKVXColorWindow);
  drawer.FillRect(GetLocalRect());
  drawer.SetStandardColor(kKVXColorLine);  // swatches draw their own lines over it
  drawer.FrameRect(GetLocalRect());
  DrawCells(drawer);
  drawer.SetStandardColor(kKVXColorDim);
  drawer.SetFont(kKVXSmallFont);  // the pane is magnified
  drawer.DrawTextInRect(note_, GetLocalRect(), kKVXCenterJustify);
}

void ColorTablePane::DrawCell(KVXDrawer& drawer, TableCell cell, const GRect& rect) {
  if (const std::optional<NativeQuad> color = GetCellColor(cell))
    DrawSwatch(drawer, rect.Origin(), *color, palette_, CellIsSelected(cell), mapped_mark_.GetIcon());
}

// ---- Pointer ----

bool ColorTablePane::Track(const KVXTracker& tracker) {
  const GPoint point = FromKVX(tracker.point);
  if (tracker.action == kKVXActionDrag) {
    TrackDrag(point);
    return false;
  }
  if (tracker.action == kKVXActionPress) TrackMouseDown(tracker);
  if (tracker.action == kKVXActionRelease) TrackMouseUp(tracker);
  TrackHover(tracker.action == kKVXActionLeave ? std::nullopt : GetColorAt(point));
  return false;
}

void ColorTablePane::TrackMouseDown(const KVXTracker& tracker) {
  SetDropButton({});
  GetColorAt(FromKVX(tracker.point)) ? Click(tracker) : UnselectAllCells();
}

void ColorTablePane::TrackDrag(GPoint point) {
  const auto found = std::ranges::find_if(actions_.drop_buttons, [&](KVXItemRef button) {
    return button.IsVisible() && button.IsEnabled() && button.GetBoundsRect().Contains(PointToGlobal(point));
  });
  SetDropButton(found == actions_.drop_buttons.end() ? KVXItemRef() : *found);
  SetCursorID(drop_button_ ? kKVXCursorDrop : kKVXCursorClosedHand);
}

void ColorTablePane::TrackMouseUp(const KVXTracker& tracker) {
  const KVXItemRef button = drop_button_;
  SetDropButton({});
  if (tracker.modifiers == kKVXModifierDoubleClick) {
    if (const std::optional<NativeQuad> color = GetColorAt(FromKVX(tracker.point))) actions_.edit(*color);
  } else if (button) {
    actions_.drop(button);
  }
}

void ColorTablePane::TrackHover(std::optional<NativeQuad> color) {
  SetCursorID(color ? kKVXCursorPointingHand : kKVXCursorArrow);
  PublishColor(color);
  const ZString tip = color ? palette_.Describe(*color) : ZString();
  if (tip != GetTipString()) SetTipString(tip);
}

void ColorTablePane::SetDropButton(KVXItemRef button) {
  if (button == drop_button_) return;
  drop_button_.SetHighlight(false);
  drop_button_ = button;
  drop_button_.SetHighlight(true);
}
