#include "framework/widgets/page_button.h"

#include <algorithm>

#include "foundation/text/languages.h"
#include "framework/core/roman_font.h"
#include "framework/widgets/page_controller.h"
#include "framework/widgets/visual_styles.h"

namespace {

constexpr int32_t kLeastSlant = 13;
constexpr int32_t kCutHeight = 6;  // of the corner in which neighbours overlap
constexpr int32_t kCutWidth = 7;
constexpr int32_t kTitleIndent = 7;

bool IsChineseOrKorean() {
  const LanguageID language = PrimaryLanguage(GetSystemLanguage());
  return language == kChinese || language == kKorean;
}

}  // namespace

KVXPageButton* KVXPageButton::GetPrevious() const { return controller_.GetPreviousPage(*this); }
KVXPageButton* KVXPageButton::GetNext() const { return controller_.GetNextPage(*this); }

bool KVXPageButton::HitTest(GPoint point) const {
  if (IsThemed()) return rect_.Contains(point);
  if (point.y < rect_.bottom - GetSlant() || point.y > rect_.bottom) return false;
  int32_t left = rect_.left, right = rect_.right - (rect_.bottom - point.y);
  if (const int32_t depth = point.y - (rect_.bottom - kCutHeight); depth > 0) {
    if (IsCutLeft()) left += depth;
    if (IsCutRight()) right = rect_.right - kCutWidth;
  }
  return left <= point.x && point.x <= right;
}

void KVXPageButton::Draw(KVXDrawer& drawer, uint32_t state) const {
  if (!IsThemed()) return DrawTab(drawer);
  if (selected_) state |= kKVXStateChosen;
  if (pressed_) state |= kKVXStateHovered;
  StThemeData(kKVXThemedTab).DrawBackground(drawer, state, rect_, title_);
}

void KVXPageButton::DrawTab(KVXDrawer& drawer) const {
  const auto [base_left, top_left, top_right, base_right] = GetShape();
  drawer.SetStandardColor(pressed_ ? kKVXColorAccent : kKVXColorWindow);
  drawer.FillPolygon(std::array{base_left + GPoint{0, 1}, top_left, top_right, base_right + GPoint{1, 1}});

  drawer.SetColor(outline_);
  drawer.DrawLine(base_left, top_left);
  drawer.DrawLine(top_left, top_right);
  drawer.DrawLine(top_right, base_right);

  if (selected_ && !pressed_) {  // lit from the top left
    drawer.SetStandardColor(kKVXColorField);
    drawer.DrawLine(base_left + GPoint{1, 1}, top_left + GPoint{1, 1});
    drawer.DrawLine(top_left + GPoint{1, 1}, top_right + GPoint{0, 1});
    drawer.SetStandardColor(kKVXColorLine);
    drawer.DrawLine(top_right + GPoint{1, 2}, base_right - GPoint{1, 0});
  }
  DrawTitle(drawer);
}

void KVXPageButton::DrawTitle(KVXDrawer& drawer) const {
  const StDrawerState state(drawer);
  // Small ideographs can't be read in bold.
  drawer.SetFont(selected_ && !IsSystemLanguageCJK() ? kKVXBoldPaletteFont : kKVXPaletteFont);
  drawer.SetStandardColor(pressed_ ? kKVXColorWhite : kKVXColorText);
  drawer.DrawTextAt(title_, GetTitlePosition());
}

int32_t KVXPageButton::GetSlant() const { return std::max(rect_.Height() - style_, kLeastSlant); }

std::array<GPoint, 4> KVXPageButton::GetShape() const {
  const int32_t slant = GetSlant(), base = rect_.bottom - 1;
  return {{{rect_.left, base}, {rect_.left, base - slant}, {rect_.right - slant, base - slant}, {rect_.right, base}}};
}

std::array<GPoint, 4> KVXPageButton::GetFillShape() const {
  const auto shape = GetShape();
  return {shape[0] + GPoint{0, 1}, shape[1], shape[2] + GPoint{1, 0}, shape[3] + GPoint{2, 1}};
}

std::array<GPoint, 7> KVXPageButton::GetOutlinePoints() const {
  const auto shape = GetShape();
  const GPoint up{0, kCutWidth}, cut = shape[3] - GPoint{kCutWidth, 0};
  return {shape[0], shape[1], shape[2], shape[3], shape[0] - up, cut - up, cut};
}

GPoint KVXPageButton::GetTitlePosition() const {
  const bool has_tall_font = !ForceRomanFontOnCJKV() && IsChineseOrKorean();
  return {rect_.left + kTitleIndent, rect_.bottom - (has_tall_font ? 2 : 3)};
}

bool KVXPageButton::IsCutLeft() const { return !IsFirst() && !selected_; }
bool KVXPageButton::IsCutRight() const { return !selected_ && GetNext() && GetNext()->IsSelected(); }

RGBColor KVXPageButton::GetStateGrey(int32_t state) {
  constexpr uint16_t kLevels[] = {190, 203, 216, 203};
  const uint16_t grey = kLevels[state & 3] * 256;
  return {grey, grey, grey};
}
