#include "ui/panels/tabbed_panels.h"

#include "foundation/text/four_char_code.h"
#include "framework/widgets/page_frame.h"
#include "framework/widgets/visual_styles.h"

using namespace ItemID;

namespace {
constexpr MessageId kPageChosenMessage{FourCC("page")};
}

TabbedPanelsPane::TabbedPanelsPane(DialogContext& context, KVXPageController& tabs)
    : BaseKVXItem(context.Item(kPanelPage)),
      tabs_(tabs),
      color_table_(context),
      image_size_(context),
      css_layers_(context) {
  SetActionMask(0);
  SetAccessibleName("$$$/Trimwell/TabTitles/Page=Page");
  ShowPage();
}

void TabbedPanelsPane::SelectPanel(Page page) {
  if (std::exchange(page_, page) != page) ShowPage();
}

void TabbedPanelsPane::ShowPage() {
  page_ == Page::kColorTable ? color_table_.ShowItems() : color_table_.HideItems();
  image_size_.ShowItems(page_ == Page::kImageSize);
  css_layers_.ShowItems(false);
  Invalidate();
}

void TabbedPanelsPane::Draw(KVXDrawer& drawer) {
  if (!IsThemed()) DrawPageFrame(drawer, GetLocalRect(), tabs_.RectToItem(tabs_.GetCurrentPageRect(), *this));
}

TabbedPanelsController::TabbedPanelsController(DialogContext& context)
    : tabs_(context.Item(kPanelTabs), kPageChosenMessage), pane_(context, tabs_) {
  tabs_.SetAccessibleName("$$$/Trimwell/TabTitles/Panels=Panels");
  tabs_.AddColoredPage("$$$/Trimwell/TabTitles/ColorTable=Color Table", true, kPageFrameColor);
  tabs_.AddColoredPage("$$$/Trimwell/TabTitles/ImageSize=Image Size", false, kPageFrameColor);
  tabs_.AddListener(this);
}

void TabbedPanelsController::ListenToMessage(MessageId message, void* parameter) {
  if (message == kPageChosenMessage)
    pane_.SelectPanel(TabbedPanelsPane::Page(*static_cast<const int32_t*>(parameter) - 1));
}
