/*
 * Keeps a row of tabs, places them when their places are needed, and turns presses, moves and
 * arrow keys into a choice. Whatever alters the tabs or their bounds ends in PagesChanged, which
 * marks the layout as stale; Draw, FindPageAt and GetCurrentPageRect bring it up to date through
 * Layout before they use it. pages_ owns the buttons, and current_, pressed_ and hovered_ point
 * into it, so they have to be cleared before a button goes. A user's choice is selected first and
 * then broadcast by Notify.
 */
#include "framework/widgets/page_controller.h"

#include <algorithm>

#include "framework/dialogs/kvx_suites.h"
#include "framework/widgets/visual_styles.h"

KVXPageController::KVXPageController(KVXItemRef item, MessageId message) : BaseKVXItem(item), message_(message) {
  SetActionMask(kKVXMaskDefault | kKVXMaskMove | kKVXMaskLeave | kKVXMaskKey);
  SetAccessibleName("$$$/PageController/Name=Tabs");
}

void KVXPageController::AddColoredPage(const KVXText& title, bool selected, RGBColor outline) {
  Insert(GetPageCount(), title, outline);
  // The new page is the last, so the count is also its number: with two pages before, it goes in
  // at index 2 and is selected as number 3.
  if (selected) SelectPage(GetPageCount());
}

void KVXPageController::InsertPage(const KVXText& title, int32_t index) {
  // An index equal to the count is allowed and appends.
  if (0 <= index && index <= GetPageCount()) Insert(index, title, {});
}

void KVXPageController::Insert(int32_t index, const KVXText& title, RGBColor outline) {
  auto page = std::make_unique<KVXPageButton>(*this, kStyle, outline);
  page->SetTitle(title);
  pages_.insert(pages_.begin() + index, std::move(page));
  PagesChanged();
}

void KVXPageController::RemovePage(int32_t index) {
  if (index < 0 || index >= GetPageCount()) return;
  // Any of the three may point to the page that goes. They are cleared while it still exists, as
  // erase destroys the button.
  for (KVXPageButton** role : {&current_, &pressed_, &hovered_}) {
    if (*role == pages_[index].get()) *role = nullptr;
  }
  pages_.erase(pages_.begin() + index);
  PagesChanged();
}

void KVXPageController::RemoveAllPages() {
  while (!pages_.empty()) RemovePage(GetPageCount() - 1);
}

void KVXPageController::SelectPage(int32_t number) {
  KVXPageButton* page = GetPage(number);
  if (!page) return;
  // The old page is unselected before the new one is selected. In the other order, choosing the
  // current page again would leave it unselected.
  if (current_) current_->SetSelected(false);
  current_ = page;
  current_->SetSelected(true);
  PagesChanged();
}

void KVXPageController::PagesChanged() {
  layout_needed_ = true;
  Invalidate();
}

KVXPageButton* KVXPageController::GetPage(int32_t number) const {
  // Number 0 and those past the end give null, on which the neighbour lookups and StepByKey rely
  // to stop at either end.
  return 1 <= number && number <= GetPageCount() ? pages_[number - 1].get() : nullptr;
}

int32_t KVXPageController::NumberOf(const KVXPageButton* page) const {
  const auto found = std::ranges::find(pages_, page, &std::unique_ptr<KVXPageButton>::get);
  // Null matches no button, so having no current page gives 0 without a test of its own.
  return found == pages_.end() ? 0 : int32_t(found - pages_.begin()) + 1;
}

int32_t KVXPageController::GetCurrentPageIndex() const { return NumberOf(current_); }

GRect KVXPageController::GetCurrentPageRect() {
  Layout();
  return current_ ? current_->GetRect() : GRect{};
}

KVXPageButton* KVXPageController::GetPreviousPage(const KVXPageButton& page) const {
  return GetPage(NumberOf(&page) - 1);
}

KVXPageButton* KVXPageController::GetNextPage(const KVXPageButton& page) const {
  const int32_t number = NumberOf(&page);
  // A page that isn't in the row has number 0. Without this test its next page would be number 1.
  return number > 0 ? GetPage(number + 1) : nullptr;
}

KVXPageButton* KVXPageController::FindPageAt(GPoint point) {
  Layout();
  // If several tabs accept the point, the one with the lowest number wins.
  const auto found = std::ranges::find_if(pages_, [&](const auto& page) { return page->HitTest(point); });
  return found == pages_.end() ? nullptr : found->get();
}

int32_t KVXPageController::GetTabPadding() const { return IsThemed() ? 24 : 21; }
int32_t KVXPageController::GetTabOverlap() const { return IsThemed() ? 0 : 6; }

// Always in bold, so that no tab moves when another is chosen.
int32_t KVXPageController::MeasureTab(const KVXText& title) const {
  return KVXBasic().TextWidth(kKVXBoldPaletteFont, title.c_str()) + GetTabPadding();
}

void KVXPageController::Layout() {
  // An empty row has no last tab to measure the overflow by. The flag stays set, so the first page
  // added is still placed.
  if (!layout_needed_ || pages_.empty()) return;
  const GRect local = GetLocalRect();
  int32_t left = GetFirstTabOffset();
  for (const auto& page : pages_) {
    page->SetRect({left, local.top, left + MeasureTab(page->GetTitle()), local.bottom});
    // The next tab starts inside this one by the overlap. Without a theme, text widths of 40 and
    // 50 with the default offset give tabs from 4 to 65 and from 59 to 130.
    left = page->GetRect().right - GetTabOverlap();
  }
  // How far the last tab goes past the item's right edge, less one pixel.
  const int32_t overflow = pages_.back()->GetRect().right - (local.right - 1);
  for (int32_t index = 1; overflow > 0 && index < GetPageCount(); ++index) {
    // Each tab moves in proportion to its index, so the first stays and the last takes up the
    // whole overflow. With three tabs and 20 pixels too many, the second moves by 10 and the third
    // by 20. A single tab never gets here, so the divisor isn't zero.
    pages_[index]->SetRect(pages_[index]->GetRect().MovedBy({-index * overflow / (GetPageCount() - 1), 0}));
  }
  layout_needed_ = false;
}

void KVXPageController::Draw(KVXDrawer& drawer) {
  Layout();
  const auto draw = [&](const KVXPageButton& page) {
    page.Draw(drawer, !IsEnabled() ? kKVXStateDisabled : &page == hovered_ ? kKVXStateHovered : kKVXStateNormal);
  };
  for (const auto& page : pages_) {
    if (page.get() != current_) draw(*page);
  }
  if (current_) draw(*current_);  // on top of its neighbours
}

bool KVXPageController::Track(const KVXTracker& tracker) {
  const GPoint point = FromKVX(tracker.point);
  switch (tracker.action) {
    case kKVXActionPress:
      ShowPressed(false);  // a drag that a dialog has ended gets no release
      pressed_ = FindPageAt(point);
      ShowPressed(true);
      return false;
    case kKVXActionDrag:
      Hover(nullptr);
      // pressed_ is kept while the pointer is off the tab, so the tab shows as pressed again when
      // the pointer returns.
      ShowPressed(pressed_ && pressed_->HitTest(point));
      return false;
    case kKVXActionRelease:
      return Release(point);
    case kKVXActionMove:
      Hover(FindPageAt(point));
      return false;
    case kKVXActionLeave:
      Hover(nullptr);
      return false;
    case kKVXActionKey:
      return StepByKey(tracker.character);
    default:
      return false;
  }
}

void KVXPageController::ShowPressed(bool pressed) {
  // Does nothing without a pressed tab, so Track and Release can call it unconditionally, and a
  // drag redraws only when the look changes.
  if (!pressed_ || pressed_->IsPressed() == pressed) return;
  pressed_->SetPressed(pressed);
  Invalidate();
}

void KVXPageController::Hover(KVXPageButton* page) {
  if (std::exchange(hovered_, page) != page) Invalidate();
}

bool KVXPageController::Release(GPoint point) {
  ShowPressed(false);
  // The press is over whether or not it counts as a click, so pressed_ is cleared before the test.
  // A release off the pressed tab chooses nothing.
  const KVXPageButton* page = std::exchange(pressed_, nullptr);
  if (!page || !page->HitTest(point)) return false;
  SelectPage(NumberOf(page));
  Update();  // what the choice sets off may take a while
  return true;
}

bool KVXPageController::StepByKey(uint32_t key) {
  if (key != kKVXKeyLeft && key != kKVXKeyRight) return false;
  // With no current page the number is 0, so Right chooses page 1 and Left finds none. At the ends
  // there is no wrapping, but the key still counts as handled.
  const int32_t number = GetCurrentPageIndex() + (key == kKVXKeyLeft ? -1 : 1);
  if (GetPage(number)) {
    SelectPage(number);
    SendNotify(kKVXNotifyUserChanged);
  }
  return true;
}

void KVXPageController::Notify(const KVXNotifier& notifier) {
  if (notifier.kind == kKVXNotifyBoundsChanged) PagesChanged();
  if (notifier.kind != kKVXNotifyUserChanged) return;
  // Listeners get the address of a local variable, which is gone after this call, so they mustn't
  // keep it.
  if (int32_t number = GetCurrentPageIndex(); number > 0) BroadcastMessage(message_, &number);
}
