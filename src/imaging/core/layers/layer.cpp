#include "imaging/core/layers/layer.h"

#include "imaging/core/image/image.h"
#include "imaging/core/image/layer_structure.h"

namespace Tamarind {

ExtensionRegistry<CLayer, LayerExtension, LayerType>& GetLayerExtensions() {
  static ExtensionRegistry<CLayer, LayerExtension, LayerType> registry;
  return registry;
}

}  // namespace Tamarind

CLayer::CLayer(LayerType kind, const Tamarind::ColorSpace* color_space, const LayerName& name, LayerID id)
    : color_space_(color_space), name_(name) {
  settings_.SetLayerID(id);
  extensions_.Create(*this, Tamarind::GetLayerExtensions(), kind);
}

CLayer::CLayer(const CLayer& other)
    : color_space_(other.color_space_),
      name_(other.name_),
      settings_(other.settings_),
      mask_(other.mask_),
      mask_default_(other.mask_default_),
      clipped_(other.clipped_),
      locks_(other.locks_),
      flags_(other.flags_) {
  extensions_.CloneFrom(*this, other.extensions_);
}

CLayer::~CLayer() = default;

GRect CLayer::GetImageRect() const { return image_ ? image_->GetBounds() : GRect{}; }

bool CLayer::IsBackground() const { return image_ && image_->IsBackgroundLayer(*this); }

bool CLayer::IsLocked(LayerLocks::Kind kind, bool inherit) const {
  const bool fixed = kind == LayerLocks::Kind::kTransparency || kind == LayerLocks::Kind::kPosition;
  if ((fixed && IsBackground()) || locks_.Lock(kind)) return true;
  const CLayer* group = inherit ? GetParentSection(*this) : nullptr;
  return group && group->IsLocked(kind, true);
}

bool CLayer::HasFlags(uint32_t flags, bool inherit) const {
  if ((IsBackground() && flags != kUnifyVisibility) || (flags_ & flags) == flags) return true;
  const CLayer* group = inherit ? GetParentSection(*this) : nullptr;
  return group && group->HasFlags(flags, true);
}

void CLayer::ChangeSettings(ChangeReason reason, bool all_frames, const std::function<void(CLayerSettings&)>& change) {
  CLayerSettings settings = settings_;
  change(settings);
  if (settings == settings_) return;
  if (!image_) {
    settings_ = settings;
    return;
  }
  const GRect old_bounds = GetReach();
  std::swap(settings, settings_);
  image_->Invalidate({.rect = old_bounds.Union(GetReach()),
                      .layer = GetLayerID(),
                      .pixels_changed = true,
                      .all_frames = all_frames,
                      .reason = reason});
  ReportSettingsChange(settings);
}

void CLayer::SetSettings(const CLayerSettings& settings) {
  if (settings == settings_) return;
  CLayerSettings same_visibility = settings;
  same_visibility.SetVisible(IsVisible());
  if (same_visibility != settings_) MakeOrdinaryLayer();
  ChangeSettings(ChangeReason::kLayerSettings, false, [&](CLayerSettings& own) {
    own = settings;
    if (!CanUseBlendMode(own.GetBlendMode())) own.SetBlendMode(BlendMode::kNormal);
  });
}

void CLayer::SetVisible(bool visible) {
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
  if (origin == GetOrigin()) return;
  MakeOrdinaryLayer();
  ChangeSettings(ChangeReason::kPosition, false, [&](CLayerSettings& own) { own.SetOrigin(origin); });
}

void CLayer::OffsetOrigins(GPoint offset) {
  if (offset == GPoint{}) return;
  MakeOrdinaryLayer();
  ChangeSettings(ChangeReason::kPosition, false, [&](CLayerSettings& own) { own.OffsetOrigins(offset); });
}

void CLayer::SetName(const LayerName& name) {
  name_ = name;
  Invalidate({}, false, false, ChangeReason::kName);
}

void CLayer::SetClipped(bool clipped) {
  if (clipped == clipped_) return;
  clipped_ = clipped;
  // Clipped layers above belong to another one now, so that more than this layer looks different.
  Invalidate(GetImageRect(), true, true, ChangeReason::kClipping);
}

void CLayer::SetLocks(const LayerLocks& locks) {
  // A group can only be locked as a whole.
  const LayerLocks possible = GetLayerType() == LayerType::kSectionDivider && !locks.all ? LayerLocks{} : locks;
  if (possible == locks_) return;
  locks_ = possible;
  Invalidate({}, false, false, ChangeReason::kLocks);
}

void CLayer::SetFlags(uint32_t flags) {
  if (flags == flags_) return;
  flags_ = flags;
  Invalidate({}, false, false, ChangeReason::kLocks);
}

void CLayer::MakeOrdinaryLayer() {
  if (IsBackground()) image_->SetHasBackground(false);
}

void CLayer::Invalidate(const GRect& rect, bool pixels_changed, bool all_frames, ChangeReason reason) {
  if (!image_) return;
  image_->Invalidate({.rect = rect,
                      .layer = GetLayerID(),
                      .pixels_changed = pixels_changed && !rect.IsEmpty(),
                      .all_frames = all_frames,
                      .reason = reason});
  if (image_->IsDeferringInvalidation()) {
    if (!deferred_) deferred_ = DeferredChange{.old_settings = settings_};
    deferred_->only_settings = false;
    deferred_->pixels_changed |= pixels_changed;
    return;
  }
  for (const auto& extension : extensions_) extension->LayerDidChange(pixels_changed);
}

void CLayer::ReportSettingsChange(const CLayerSettings& before) {
  if (image_->IsDeferringInvalidation()) {
    if (!deferred_) deferred_ = DeferredChange{.old_settings = before};
    return;
  }
  for (const auto& extension : extensions_) extension->LayerSettingsDidChange(before, settings_);
}

void CLayer::FlushDeferredChanges() {
  const std::optional<DeferredChange> change = std::exchange(deferred_, std::nullopt);
  if (!change) return;
  for (const auto& extension : extensions_) {
    if (change->only_settings)
      extension->LayerSettingsDidChange(change->old_settings, settings_);
    else
      extension->LayerDidChange(change->pixels_changed);
  }
}
