#include "ui/panes/image_tabs.h"
#include "framework/widgets/page_frame.h"

ImageTabPane::ImageTabPane(KVXItemRef item) : KVXPageController(item, kTabChosenMessage) {
  SetAccessibleName("$$$/Trimwell/MainDialog/ViewTabs=View");
  for (const char* title :
       {"$$$/Trimwell/ImageTabTitle/Original=Original", "$$$/Trimwell/ImageTabTitle/Optimized=Optimized",
        "$$$/Trimwell/ImageTabTitle/2Up=2-Up", "$$$/Trimwell/ImageTabTitle/4Up=4-Up"})
    AddColoredPage(title, GetPageCount() == 0, kPageFrameColor);
}
