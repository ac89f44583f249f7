#pragma once

#include <memory>
#include <vector>

#include "framework/core/listener.h"
#include "framework/widgets/custom_item.h"
#include "framework/widgets/page_button.h"

// A row of tabs on a user item. When the user chooses one, by a click (also on the current one) or with Left and Right,
// the item sends UserChanged, and its message is broadcast with the page's number (an int32_t*).
//
// Pages have indexes from 0 to insert and remove them, and numbers from 1 to select them. What is out of range is
// ignored.
class KVXPageController : public Trellis::BaseKVXItem, public SBroadcaster {
 public:
  explicit KVXPageController(KVXItemRef item, MessageId message = {});

  void SetMessage(MessageId message) { message_ = message; }
  MessageId GetMessage() const { return message_; }

  void AddPage(const KVXText& title, bool selected = false) { AddColoredPage(title, selected, {}); }
  void AddColoredPage(const KVXText& title, bool selected, RGBColor outline);  // which shows without a theme
  void InsertPage(const KVXText& title, int32_t index);
  void RemovePage(int32_t index);
  void RemoveAllPages();
  int32_t GetPageCount() const { return int32_t(pages_.size()); }

  void SelectPage(int32_t number);      // tells nobody
  int32_t GetCurrentPageIndex() const;  // its number, or 0
  GRect GetCurrentPageRect();           // or an empty one

  KVXPageButton* GetPreviousPage(const KVXPageButton& page) const;
  KVXPageButton* GetNextPage(const KVXPageButton& page) const;
  KVXPageButton* FindPageAt(GPoint point);

  // Places the tabs, if anything has changed; whatever needs their places does it by itself. Tabs that don't fit are
  // pushed together.
  void Layout();
  int32_t MeasureTab(const KVXText& title) const;

 protected:
  virtual int32_t GetTabPadding() const;
  virtual int32_t GetTabOverlap() const;
  virtual int32_t GetFirstTabOffset() const { return 4; }

  void Draw(KVXDrawer& drawer) override;
  bool Track(const KVXTracker& tracker) override;
  void Notify(const KVXNotifier& notifier) override;

 private:
  static constexpr int32_t kStyle = 3;

  KVXPageButton* GetPage(int32_t number) const;  // or null
  int32_t NumberOf(const KVXPageButton* page) const;
  void Insert(int32_t index, const KVXText& title, RGBColor outline);
  void PagesChanged();

  void ShowPressed(bool pressed);
  void Hover(KVXPageButton* page);
  bool Release(GPoint point);
  bool StepByKey(uint32_t key);

  MessageId message_;
  std::vector<std::unique_ptr<KVXPageButton>> pages_;
  KVXPageButton* current_ = nullptr;
  KVXPageButton* pressed_ = nullptr;
  KVXPageButton* hovered_ = nullptr;
  bool layout_needed_ = true;
};
