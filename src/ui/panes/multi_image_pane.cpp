#include "ui/panes/multi_image_pane.h"

#include <algorithm>

#include "document/image_document.h"
#include "document/optimization_manager.h"
#include "document/settings/settings_manager.h"
#include "foundation/regions/rect_fitting.h"
#include "framework/core/properties/property_scope.h"
#include "framework/dialogs/desktop.h"
#include "framework/widgets/page_frame.h"
#include "framework/widgets/visual_styles.h"
#include "imaging/core/image/image.h"
#include "ui/context/dialog_context.h"

const MessageId MultiImagePane::kActivePaneChangedMessage = MessageFromString("Current Composite View Changed Message");

namespace {

std::optional<TargetSettings> FindNamedSettings(const NanoTrellis::UnicodeString& name) {
  const CSettingsManager* manager = CSettingsManager::Instance();
  return manager ? std::optional(manager->GetSettings(ZString(name))) : std::nullopt;
}

}  // namespace

MultiImagePane::MultiImagePane(DialogContext& context, ToolManager& tools)
    : BaseKVXItem(context.Item(ItemID::kPreviewArea)),
      context_(context),
      router_(*this, tools),
      view_options_(context.Item(ItemID::kPreviewMenu)) {
  context_.AddListener(this);
  context_.preview_area = this;
}

MultiImagePane::~MultiImagePane() { context_.preview_area = nullptr; }

void MultiImagePane::Init() {
  SetActionMask(kKVXMaskDefault | kKVXMaskRightPress | kKVXMaskMove | kKVXMaskEnter | kKVXMaskLeave | kKVXMaskKey |
                kKVXMaskWheel);
  SetAccessibleName("$$$/Trimwell/MainDialog/PreviewArea=Previews");
  AddPane();
  LayoutPanes();
  view_options_.SetNotifyHandler([this](const KVXNotifier& notifier) {
    if (notifier.kind == kKVXNotifyUserChanged && GetActivePane())
      DoViewCommand(*GetActivePane(), view_options_.GetIntValue());
  });
  SetActivePane(panes_.front().get());
  Activate();
}

// ---- Views ----

void MultiImagePane::SetViewMode(ViewMode mode) {
  if (CountPanes() > 1) RememberView();
  view_mode_ = mode;
  const int count = CountPanesOf(mode);
  context_.GetDocument().GetOptimizationManager().SetPaneCount(count);
  const bool keeps_its_panes = count == CountPanes();
  if (!keeps_its_panes) {
    RemovePanesFrom(count);
    while (CountPanes() < count) AddPane();
    LayoutPanes();
    if (count == 1) SetActivePane(panes_.front().get());
  }
  if (count == 1 || !keeps_its_panes) {
    if (!ReturnToView()) {
      AssignPaneTargets();
      ActivateAResult();
    }
    UpdateViewMenu();
  }
  TakeFocus();
}

void MultiImagePane::AddPane() {
  const int slot = CountPanes();
  auto pane = std::make_unique<ImagePane>(context_, *this);
  ThrowIfNull(pane->Create(GetDialog(), GetBoundsRect()));
  pane->SetAccessibleName(NanoTrellis::StringKey("$$$/Trimwell/MainDialog/PreviewPane=Preview ^0", slot + 1));
  pane->SetColorCompMethod(ColorCompMethod(GetGlobalProperties().GetInteger(Atom(GetColorCompMethodKey(slot)), 0)));
  pane->AddListener(this);
  AddListener(pane.get());
  panes_.push_back(std::move(pane));
}

// The document keeps its settings when the active pane goes.
void MultiImagePane::RemovePanesFrom(int count) {
  router_.AbandonDrag();
  if (count >= CountPanes()) return;
  if (IndexOfPane(GetActivePane()) >= count) {
    const COptimizationSettings kept = context_.GetDocument().GetOptimizationSettings();
    SetActivePane(panes_[size_t(count - 1)].get());
    context_.GetDocument().SetOptimizationSettings(kept);
  }
  if (IndexOfPane(settings_pane_) >= count) settings_pane_ = nullptr;
  panes_.resize(size_t(count));
}

void MultiImagePane::LayoutPanes() {
  const std::vector<GRect> places =
      LayOutPanes(GetBoundsRect(), CountPanes(), context_.GetDocument().GetDocData().GetImage().GetBounds());
  for (size_t slot = 0; slot < places.size(); ++slot) panes_[slot]->SetBoundsRect(places[slot]);
  Invalidate();
  InvalidatePanes();
}

void MultiImagePane::RememberView() {
  const CImageDocument& document = context_.GetDocument();
  LeftView& left = left_views_[view_mode_];
  left = {{},
          IndexOfPane(active_pane_),
          IndexOfPane(settings_pane_),
          document.GetOptimizationSettings(),
          document.GetSliceLists().GetSliceIDs()};
  // A result that gave way to the original is there again afterwards.
  for (const auto& pane : panes_)
    left.targets.push_back(pane.get() == settings_pane_ ? ImagePaneTarget::Optimized(left.settings)
                                                        : pane->GetTarget());
}

bool MultiImagePane::ReturnToView() {
  const CImageDocument& document = context_.GetDocument();
  const auto left = left_views_.find(view_mode_);
  if (left == left_views_.end() || left->second.settings != document.GetOptimizationSettings() ||
      left->second.groups != document.GetSliceLists().GetSliceIDs())
    return false;
  ShowTargets(left->second.targets);
  for (int slot : {left->second.settings_pane, left->second.active_pane})
    if (slot >= 0) SetActivePane(panes_[size_t(slot)].get());
  return true;
}

void MultiImagePane::AssignPaneTargets() {
  std::vector<ImagePaneTarget> targets;
  for (const auto& pane : panes_) targets.push_back(pane->GetTarget());
  const CImageDocument& document = context_.GetDocument();
  targets = view_mode_ == ViewMode::kOriginal ? std::vector{ImagePaneTarget::Original()}
                                              : ChoosePaneTargets(targets, document.GetOptimizationSettings(),
                                                                  document.GetSliceLists(), FindNamedSettings);
  ShowTargets(targets);
}

void MultiImagePane::ShowTargets(std::vector<ImagePaneTarget> targets) {
  for (int slot = 0; ImagePaneTarget & target : targets) {
    const Atom dither_key(GetBrowserDitherKey(slot));
    target.browser_dither = target.optimized && GetGlobalProperties().GetBoolean(dither_key, false);
    panes_[size_t(slot++)]->SetTarget(target);
  }
  ListenToMessage(ImagePane::kViewStateChangedMessage, nullptr);
}

// ---- Panes ----

ImagePane* MultiImagePane::PaneAt(GPoint point) const {
  const auto found = std::ranges::find_if(
      panes_, [&](const auto& pane) { return ContainsWithEdges(pane->GetBoundsRect(), PointToGlobal(point)); });
  return found != panes_.end() ? found->get() : nullptr;
}

int MultiImagePane::IndexOfPane(const ImagePane* pane) const {
  const auto found = std::ranges::find(panes_, pane, &std::unique_ptr<ImagePane>::get);
  return found != panes_.end() ? int(found - panes_.begin()) : -1;
}

void MultiImagePane::SetActivePane(ImagePane* pane) {
  active_pane_ = pane;
  if (pane && !pane->IsShowingOriginal()) {
    settings_pane_ = pane;  // first, or the one before would take over its settings
    context_.GetDocument().SetOptimizationSettings(pane->GetTarget().settings);
  }
  BroadcastMessage(kActivePaneChangedMessage);
  UpdateViewMenu();
  Invalidate();
}

void MultiImagePane::ActivateAResult() {
  if (GetActivePane() && !GetActivePane()->IsShowingOriginal()) return SetActivePane(GetActivePane());
  const auto found = std::ranges::find_if(panes_, [](const auto& pane) { return !pane->IsShowingOriginal(); });
  if (found != panes_.end()) SetActivePane(found->get());
}

void MultiImagePane::ChooseActivePane() {
  AssignPaneTargets();
  if (GetActivePane() && GetActivePane()->IsShowingOriginal()) return ActivateAResult();
  SetActivePane(CountPanes() > 1 ? panes_[1].get() : nullptr);
}

void MultiImagePane::RefreshPanes() {
  for (const auto& pane : panes_) pane->UpdateView();
}

void MultiImagePane::InvalidatePanes() {
  for (const auto& pane : panes_) pane->Invalidate();
}

void MultiImagePane::InvalidateAndUpdatePanes() {
  InvalidatePanes();
  for (const auto& pane : panes_) pane->Update();
}

// ---- Input and messages ----

void MultiImagePane::TakeFocus() {
  if (GetDialog().IsActive()) Activate();
}

bool MultiImagePane::Track(const KVXTracker& tracker) {
  if (tracker.action == kKVXActionKey) return TrackZoomKey(tracker);
  router_.Track(tracker);
  return false;
}

bool MultiImagePane::TrackZoomKey(const KVXTracker& key) {
  const auto zero = key.modifiers & kKVXModifierAlt ? &ImagePane::ZoomToActualPixels : &ImagePane::ZoomToFit;
  const bool is_plus = key.character == '=' || key.character == '+';  // one key or two, by the keyboard
  const auto zoom = is_plus                ? &ImagePane::ZoomIn
                    : key.character == '-' ? &ImagePane::ZoomOut
                    : key.character == '0' ? zero
                                           : nullptr;
  if (!zoom || !(key.modifiers & kKVXModifierControl)) return false;
  if (ImagePane* pane = GetActivePane()) (pane->*zoom)(true);
  return true;
}

void MultiImagePane::Notify(const KVXNotifier& notifier) {
  if (notifier.kind == kKVXNotifyBoundsChanged) LayoutPanes();
}

void MultiImagePane::ListenToMessage(MessageId message, void* parameter) {
  if (message == kBroadcasterDeletedMessage) return;
  if (message == DialogContext::kImageLoadedMessage) LayoutPanes();  // only now is its shape known
  const StChangeListening deaf(*this, false);
  BroadcastMessage(message, parameter);
}

// ---- Drawing ----

void MultiImagePane::Draw(KVXDrawer& drawer) {
  if (!IsThemed()) DrawPageFrame(drawer, GetLocalRect(), RectFromGlobal(find_tab_ ? find_tab_() : GRect{}));
  DrawPaneFrames(drawer);
}

// The active one of several panes gets its half of the gaps around it in the highlight colour.
void MultiImagePane::DrawPaneFrames(KVXDrawer& drawer) const {
  if (CountPanes() < 2 || !GetActivePane()) return;
  drawer.SetColor(GetSystemColour(kKVXSystemHighlight));
  for (int32_t ring = 1; ring <= kPaneGap / 2; ++ring)
    drawer.FrameRect(InsetRect(RectFromGlobal(GetActivePane()->GetBoundsRect()), -ring));
}
