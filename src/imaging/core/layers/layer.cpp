/*
 * Keeps the state that layers of every kind share and tells the image and the layer's extensions
 * when it changes. Settings are edited as a copy in ChangeSettings and swapped in; other changes
 * are reported through Invalidate, often by way of ChangeLayer, which measures the area affected.
 * While the image defers invalidation, news for the extensions collects in `deferred_` until
 * FlushDeferredChanges delivers it. A layer without an image changes its state without a report.
 */
#include "imaging/core/layers/layer.h"

#include <algorithm>

#include "imaging/core/image/image.h"
#include "imaging/core/image/layer_structure.h"

namespace Tamarind {

ExtensionRegistry<CLayer, LayerExtension, LayerType>& GetLayerExtensions() {
  // Built at the first call, so the registry exists for whoever registers first, in whatever order
  // start-up code runs.
  static ExtensionRegistry<CLayer, LayerExtension, LayerType> registry;
  return registry;
}

}  // namespace Tamarind

CLayer::CLayer(LayerType kind, const Tamarind::ColorSpace* color_space, const LayerName& name, LayerID id) {
  state_.color_space = color_space;
  state_.name = name;
  SetLayerID(id);
  // Runs last, so that makers see the colour space, name and ID. The kind is passed in because a
  // virtual call can't reach the derived class during this constructor.
  extensions_.Create(*this, Tamarind::GetLayerExtensions(), kind);
}

// Only the state and clones of the extensions are taken over, not the link to the image or any
// deferred change.
CLayer::CLayer(const CLayer& other) : state_(other.state_) { extensions_.CloneFrom(*this, other.extensions_); }

CLayer& CLayer::operator=(const CLayer& other) {
  if (this == &other) return *this;
  // Must come before the state is copied: the image's index is updated from the old ID, which the
  // copy would overwrite.
  SetLayerID(other.GetLayerID());
  state_ = other.state_;
  extensions_.AssignFrom(other.extensions_);
  return *this;
}

CLayer::~CLayer() = default;

void CLayer::SetLayerID(LayerID id) {
  const LayerID old_id = GetLayerID();
  state_.settings.SetLayerID(id);
  if (image_) image_->UpdateIndex(*this, old_id);
}

GRect CLayer::GetImageRect() const { return image_ ? image_->GetBounds() : GRect{}; }

void CheckLayerSize(const GRect& bounds) {
  // Widened first, since a rectangle from -2,000,000,000 to 2,000,000,000 has a width that doesn't
  // fit in 32 bits. A side of exactly kMaxImageSide still passes.
  if (int64_t{bounds.right} - bounds.left > kMaxImageSide || int64_t{bounds.bottom} - bounds.top > kMaxImageSide)
    NanoTrellis::ThrowOperationFailedText("$$$/Err/ImageTooLarge=The result would make the image too big.");
}

GRect CLayer::GetExpandedRect(const GRect& rect) const {
  const GRect expanded = GetImageRect().Union(rect);
  CheckLayerSize(expanded);
  return expanded;
}

Tamarind::ImageTileArray CLayer::Rasterize(LProgressScope* progress) const {
  const GRect rect = GetContentBounds().Union(HasEnabledVectorMask() ? GetVectorMaskBounds(false) : GRect{});
  Tamarind::ImageTileArray pixels(rect, GetColorSpace(), 255, 0, true);
  // Without pixels the result keeps its initial values over the whole rectangle.
  if (!HasPixels()) return pixels;
  const auto fill = [this](Tamarind::ImageTile& tile) {
    GetTile(tile);
    return true;
  };
  pixels.ProcessTiles(rect, fill, progress);
  return pixels;
}

void CLayer::SetChannelBuffer(Tamarind::ChannelBuffer& buffer, int channel, ChannelValues) {
  if (channel == Tamarind::kLayerMaskChannel) WriteLayerMask(buffer);
}

bool CLayer::HasVisibleLayerEffects() const {
  return image_ && image_->AreLayerEffectsVisible() && GetLayerEffects().GetMasterSwitch();
}

bool CLayer::HasActiveVisibleEffects() const { return HasVisibleLayerEffects() && GetLayerEffects().HasActiveEffect(); }

bool CLayer::IsBackground() const { return image_ && image_->IsBackgroundLayer(*this); }

bool CLayer::IsLocked(LayerLocks::Kind kind, bool inherit) const {
  // A background counts as locked in these two respects whatever its own locks say.
  const bool fixed = kind == LayerLocks::Kind::kTransparency || kind == LayerLocks::Kind::kPosition;
  if ((fixed && IsBackground()) || state_.locks.Lock(kind)) return true;
  // Each group asks its own parent in turn, until there is none.
  const CLayer* group = inherit ? GetParentSection(*this) : nullptr;
  return group && group->IsLocked(kind, true);
}

bool CLayer::HasFlags(uint32_t flags, bool inherit) const {
  // All the bits asked for must be set on the same layer; one bit here and another on the group
  // don't add up. A background has every combination except kUnifyVisibility alone.
  if ((IsBackground() && flags != kUnifyVisibility) || (state_.flags & flags) == flags) return true;
  const CLayer* group = inherit ? GetParentSection(*this) : nullptr;
  return group && group->HasFlags(flags, true);
}

void CLayer::ChangeSettings(ChangeReason reason, bool all_frames, const std::function<void(CLayerSettings&)>& change) {
  // Editing a copy lets a change without effect end here, before anything is reported.
  CLayerSettings settings = state_.settings;
  change(settings);
  if (settings == state_.settings) return;
  // The old reach has to be taken before the mask moves and the settings are swapped, or the area
  // that the layer leaves wouldn't be redrawn.
  const GRect old_bounds = image_ ? GetReach() : GRect{};
  MoveVectorMaskTo(settings.VectorMaskOffset());
  // From here on `settings` holds the old values, which supply the old ID for the index and the
  // "before" of the report.
  std::swap(settings, state_.settings);
  if (!image_) return;
  image_->UpdateIndex(*this, settings.GetLayerID());
  image_->Invalidate({.rect = old_bounds.Union(GetReach()),
                      .layer = GetLayerID(),
                      .pixels_changed = true,
                      .all_frames = all_frames,
                      .reason = reason});
  ReportSettingsChange(settings);
}

void CLayer::SetSettings(const CLayerSettings& settings) {
  if (settings == state_.settings) return;
  // The rest is what a background can't have otherwise.
  CLayerSettings same_rest = settings;
  // Levels out visibility and masks for the comparison, so that a background which is merely
  // hidden stays a background.
  same_rest.CopyVisibilityAndMasksFrom(state_.settings);
  if (same_rest != state_.settings) MakeOrdinaryLayer();
  ChangeSettings(ChangeReason::kLayerSettings, false, [&](CLayerSettings& own) {
    own = settings;
    if (!CanUseBlendMode(own.GetBlendMode())) own.SetBlendMode(BlendMode::kNormal);
  });
}

void CLayer::SetVisible(bool visible, bool notify) {
  // Writes straight into the settings: neither the image nor the extensions hear of it.
  if (!notify) return state_.settings.SetVisible(visible);
  ChangeSettings(ChangeReason::kVisibility, HasFlags(kUnifyVisibility, true),
                 [&](CLayerSettings& own) { own.SetVisible(visible); });
}

void CLayer::SetBlendMode(BlendMode mode) {
  ChangeSettings(ChangeReason::kBlendMode, HasFlags(kUnifyStyle, true),
                 [&](CLayerSettings& own) { own.SetBlendMode(CanUseBlendMode(mode) ? mode : BlendMode::kNormal); });
}

void CLayer::SetOpacity(uint8_t opacity) {
  ChangeSettings(ChangeReason::kOpacity, HasFlags(kUnifyStyle, true),
                 [&](CLayerSettings& own) { own.SetOpacity(opacity); });
}

void CLayer::SetOrigin(GPoint origin) {
  // Comes first so that a move to the same place doesn't turn a background into an ordinary layer.
  if (origin == GetOrigin()) return;
  MakeOrdinaryLayer();
  ChangeSettings(ChangeReason::kPosition, false, [&](CLayerSettings& own) { own.SetOrigin(origin); });
}

void CLayer::OffsetOrigins(GPoint offset) {
  if (offset == GPoint{}) return;
  MakeOrdinaryLayer();
  ChangeSettings(ChangeReason::kPosition, false, [&](CLayerSettings& own) { own.OffsetOrigins(offset); });
}

void CLayer::SetLayerEffects(const CLayerFX& effects) {
  ChangeSettings(ChangeReason::kEffects, false, [&](CLayerSettings& own) { own.SetEffects(effects); });
}

void CLayer::SetName(const LayerName& name) {
  state_.name = name;
  // The empty rectangle causes no redraw, but the reason still reaches the image.
  Invalidate({}, false, false, ChangeReason::kName);
}

void CLayer::SetClipped(bool clipped) {
  if (clipped == state_.clipped) return;
  state_.clipped = clipped;
  // Clipped layers above belong to another one now, so that more than this layer looks different.
  Invalidate(GetImageRect(), true, true, ChangeReason::kClipping);
}

void CLayer::SetLinkGroup(int32_t group) {
  if (group == state_.link_group) return;
  state_.link_group = group;
  Invalidate({}, false, false, ChangeReason::kLinkGroup);
}

void CLayer::SetLocks(const LayerLocks& locks) {
  // A group can only be locked as a whole.
  const LayerLocks possible = GetLayerType() == LayerType::kSectionDivider && !locks.all ? LayerLocks{} : locks;
  if (possible == state_.locks) return;
  state_.locks = possible;
  Invalidate({}, false, false, ChangeReason::kLocks);
}

void CLayer::ToggleLocks() {
  // Swaps the locks with the saved ones. A locked layer is unlocked and its locks remembered; the
  // next call finds it unlocked and brings them back.
  const LayerLocks saved = std::exchange(state_.saved_locks, state_.locks);
  SetLocks(state_.locks == LayerLocks{} ? saved : LayerLocks{});
}

void CLayer::SetFlags(uint32_t flags) {
  if (flags == state_.flags) return;
  // The other frames take the layer's look from now on, or go back to their own.
  const bool shares_otherwise = ((flags ^ state_.flags) & kUnifyAll) != 0;
  state_.flags = flags;
  Invalidate({}, shares_otherwise, shares_otherwise, ChangeReason::kLocks);
}

void CLayer::MakeOrdinaryLayer() {
  // IsBackground is true only with an image, so `image_` needs no check of its own.
  if (IsBackground()) image_->SetHasBackground(false);
}

void CLayer::Invalidate(const GRect& rect, bool pixels_changed, bool all_frames, ChangeReason reason) {
  if (!image_) return;
  // With an empty rectangle the image is told that no pixels changed, while the extensions get the
  // caller's flag as it is.
  image_->Invalidate({.rect = rect,
                      .layer = GetLayerID(),
                      .pixels_changed = pixels_changed && !rect.IsEmpty(),
                      .all_frames = all_frames,
                      .reason = reason});
  if (image_->IsDeferringInvalidation()) {
    // Only the first change in a deferral records the old settings. After that `only_settings`
    // stays false and one pixel change is enough to keep `pixels_changed` true.
    if (!deferred_) deferred_ = DeferredChange{.old_settings = state_.settings};
    deferred_->only_settings = false;
    deferred_->pixels_changed |= pixels_changed;
    return;
  }
  for (const auto& extension : extensions_) extension->LayerDidChange(pixels_changed);
}

void CLayer::ChangeLayer(ChangeReason reason, const std::function<void()>& change) {
  if (!image_) return change();
  // Both reaches are needed: a layer that goes from columns 0-10 to 20-30 has to be redrawn over
  // 0-30.
  const GRect old_bounds = GetReach();
  change();
  Invalidate(old_bounds.Union(GetReach()), true, true, reason);
}

void CLayer::ReportSettingsChange(const CLayerSettings& before) {
  // Called only with an image. If opacity goes from 100 to 50 to 20 in a deferral, the extensions
  // hear once, of 100 becoming 20.
  if (image_->IsDeferringInvalidation()) {
    if (!deferred_) deferred_ = DeferredChange{.old_settings = before};
    return;
  }
  for (const auto& extension : extensions_) extension->LayerSettingsDidChange(before, state_.settings);
}

void CLayer::FlushDeferredChanges() {
  // Emptied before the extensions run, so a change that one of them makes now starts a record of
  // its own.
  const std::optional<DeferredChange> change = std::exchange(deferred_, std::nullopt);
  if (!change) return;
  for (const auto& extension : extensions_) {
    // Once anything besides settings has changed, the extensions get the general notice alone,
    // without the old settings.
    if (change->only_settings)
      extension->LayerSettingsDidChange(change->old_settings, state_.settings);
    else
      extension->LayerDidChange(change->pixels_changed);
  }
}

void CLayer::NotifyExtensionsRemoved() {
  for (const auto& extension : extensions_) extension->LayerWasRemoved();
}

void CLayer::NotifyExtensionsRead() {
  for (const auto& extension : extensions_) extension->LayerWasRead();
}

bool CLayer::HasLinkedExtensions() const {
  // An ordinary layer answers true at once; only for a background do the extensions decide.
  return !IsBackground() ||
         std::ranges::any_of(extensions_, [](const auto& extension) { return extension->HasPersistentData(); });
}

int16_t CLayer::GetColorLabel() const {
  // The first extension in slot order that has a label decides, and 0 means that none has.
  for (const auto& extension : extensions_)
    if (const std::optional<int16_t> label = extension->GetColorLabel()) return *label;
  return 0;
}

void CLayer::SetColorLabel(int16_t label) {
  // Offered to all extensions, since the layer itself stores no label here.
  for (const auto& extension : extensions_) extension->SetColorLabel(label);
}
