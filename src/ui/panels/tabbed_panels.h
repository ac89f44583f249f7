#pragma once

#include "framework/widgets/page_controller.h"
#include "ui/color_table/color_table_panel.h"
#include "ui/panels/css_layers_panel.h"
#include "ui/panels/image_size_panel.h"

// The pages below the settings. A page is a set of the dialog's items; this item lies behind them.
class TabbedPanelsPane : public Trellis::BaseKVXItem {
 public:
  enum class Page { kColorTable, kImageSize };

  TabbedPanelsPane(DialogContext& context, KVXPageController& tabs);

  void SelectPanel(Page page);

 private:
  void Draw(KVXDrawer& drawer) override;
  void ShowPage();

  KVXPageController& tabs_;
  CLUTPanel color_table_;
  ImageSizePanel image_size_;
  CSSLayersPanel css_layers_;
  Page page_ = Page::kColorTable;
};

// Joins the pages and their tabs. Every run of the dialog begins with the colour table.
class TabbedPanelsController : private SListener {
 public:
  explicit TabbedPanelsController(DialogContext& context);

 private:
  void ListenToMessage(MessageId message, void* parameter) override;

  KVXPageController tabs_;
  TabbedPanelsPane pane_;
};
