#include "ui/panels/optimize/optimize_panel.h"

#include <algorithm>

#include "document/image_document.h"
#include "document/settings/color_table_provider.h"
#include "document/settings/settings_manager.h"
#include "optimise/targets/sources/output_profile.h"
#include "target_settings/settings_comparison.h"
#include "ui/context/dialog_context.h"
#include "ui/panes/multi_image_pane.h"

using namespace ItemID;

namespace {

// A matte is a colour of the page. The eyedropper has the picture's own numbers, which look otherwise there when its
// file explains them by a profile.
NativeQuad GetEyedropperMatte(const CImageDocument& document) {
  const bool embeds_profile = std::ranges::all_of(document.GetSelectionTargetSettings(),
                                                  [](const auto& entry) { return EmbedsICCProfile(entry.second); });
  return embeds_profile ? MakePageColor(GetEyedropperColor(), document.GetDocData()) : GetEyedropperColor();
}

ColorPopupOptions GetMatteOptions(const CImageDocument& document) {
  return {.offer_none = true,
          .offer_editor_colors = true,
          .foreground = document.GetForegroundColor(),
          .background = document.GetBackgroundColor(),
          .get_eyedropper_color = [&document] { return GetEyedropperMatte(document); }};
}

}  // namespace

OptimizePanel::OptimizePanel(DialogContext& context)
    : context_(context),
      presets_(context),
      menu_(context, presets_),
      colors_(GetItem(kColors)),
      blur_(GetItem(kBlur)),
      matte_(GetItem(kMatte), GetItem(kMatteMenu), GetMatteOptions(context.GetDocument())),
      png24_matte_(GetItem(kPNG24Matte), GetItem(kPNG24MatteMenu), GetMatteOptions(context.GetDocument())) {
  BuildItems();
  ShowSelection();
  context_.GetDocument().AddListener(this);
  context_.preview_area->AddListener(this);  // which passes on what the dialog tells
  ThrowIfNull(CSettingsManager::Instance())->AddListener(this);
  if (CCLUTJuggler* palettes = CCLUTJuggler::Instance()) palettes->AddListener(this);
}

void OptimizePanel::ListenToMessage(MessageId message, void*) {
  if (message == DialogContext::kImageLoadedMessage) {
    CImageDocument& document = context_.GetDocument();
    document.SetOptimizationSettings(document.GetOptimizationSettings());  // forgets channels that the picture lacks
    UpdateAnimationPanel();
  } else if (message == CImageDocument::kSliceListChangedMessage) {
    formats_.KeepOnly(context_.GetDocument().GetOptimizationSettings());
  } else if (message == CCLUTJuggler::kListChangedMessage) {
    RebuildReductionEntries();
    ShowSelection();
  } else if (message == CImageDocument::kTargetSettingsChangedMessage ||
             message == CImageDocument::kSliceSelectionChangedMessage ||
             message == MultiImagePane::kActivePaneChangedMessage || message == ImagePane::kViewStateChangedMessage ||
             message == DialogContext::kFirstImageLoadedMessage || message == CSettingsManager::kListChangedMessage) {
    if (context_.preview_area && context_.preview_area->GetActivePane()) ShowSelection();
  }
}

KVXItemRef OptimizePanel::GetItem(int32_t id) const { return context_.Item(id); }

CMixedOptimizationSettings OptimizePanel::GetSelection() const {
  return CMixedOptimizationSettings(context_.GetDocument().GetSelectionTargetSettings());
}
