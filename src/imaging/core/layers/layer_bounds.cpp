/*
 * Works out the rectangles that a layer, its masks and its effects take up. The helpers for mask
 * and path bounds take the settings as a parameter, so one code path serves both the layer's own
 * settings and those of a frame; what lies at the layer's own origin is shifted by the difference.
 * GetReach() does without a search through pixel values and may come out larger than the bounds
 * that make one. Throughout, an optional without a value means that no bounds apply, while an
 * empty rectangle means that nothing shows.
 */
#include "foundation/regions/gregion.h"
#include "imaging/core/image/image.h"
#include "imaging/core/layers/layer.h"
#include "imaging/core/layers/placed_channel.h"
#include "imaging/geometry/paths/vector_path.h"
#include "imaging/pixels/tiles/tile_walk.h"

using namespace Tamarind;

namespace {

constexpr GRect kUnbounded{-kMaxImageSide, -kMaxImageSide, kMaxImageSide, kMaxImageSide};

// The search takes values strictly above this, so 127 lets 128 and more count as half, and 0 lets
// in anything that isn't blank.
constexpr uint8_t GetThreshold(bool tight) { return tight ? 127 : 0; }

constexpr uint32_t Expand(uint32_t options) {
  // Takes the exact form of the vector mask, so kBoundsOfEverything alone (0x100) becomes 0x12B,
  // without the bit for control points.
  constexpr uint32_t kAll = kBoundsOfLayer | kBoundsInLayerMask | kBoundsInExactVectorMask | kBoundsWithEffects;
  return options & kBoundsOfEverything ? options | kAll : options;
}

GRect GetContentOf(const CLayer& layer, bool tight) {
  return tight ? layer.GetTightContentBounds() : layer.GetContentBounds();
}

// Where the vector mask lets the layer through with these settings; nothing when it does so without bounds.
std::optional<GRect> FindPathBounds(const CLayer& layer, const CLayerSettings& settings, bool exact) {
  if (!layer.HasVectorMask() || !settings.GetVectorMaskEnabled()) return std::nullopt;
  const VDPath& path = *layer.GetVectorMask();
  ShapeBounds bounds = path.GetBounds();
  // A path that starts filled shows outside its components, and inverting swaps that. Only when
  // both hold or neither does is the visible part enclosed by the path.
  if (bounds.starts_filled != settings.GetVectorMaskInverted()) return std::nullopt;
  // On a full mask even the components that take away have edges that show.
  if (exact) bounds = path.GetExactBounds(PathSelection::kEverything, !path.StartsFilled());
  if (bounds.rect.IsEmpty()) return GRect{};
  // The path already lies at the layer's own offset, so only the difference is added: with 10
  // there and 25 in the settings, it moves by 15.
  return ToGRect(bounds.rect.GetEnclosingVRect()).MovedBy(settings.VectorMaskOffset() - layer.GetVectorMaskOffset());
}

// How far a mask counts that lets the layer through everywhere. A layer that isn't shaped by its transparency is the
// whole canvas.
GRect GetExtent(const CLayer& layer, const CLayerSettings& settings) {
  if (layer.GetLayerType() == LayerType::kFill) return layer.GetBounds();  // wherever its origin lies
  const GRect bounds = layer.GetBounds().MovedBy(settings.Origin() - layer.GetOrigin());
  return settings.GetTransparencyShapesLayer() || !layer.GetImage() ? bounds
                                                                    : bounds.Union(layer.GetImage()->GetBounds());
}

GRect FindMaskBounds(const Channel& mask, uint8_t outside, uint8_t threshold, const GRect& extent) {
  const GRect shown = mask.FindBoundsAbove(mask.GetBounds(), threshold);
  // When the outside counts, the part of the extent beyond the mask joins in. With an extent from
  // 0 to 100 and a mask from 20 to 40, an outside value of 255 gives 0 to 100, whereas 0 leaves
  // just what the mask itself shows.
  return outside > threshold ? (GRegion(extent) - mask.GetBounds()).GetBounds().Union(shown) : shown;
}

GRect FindBoundsAbove(ChannelBuffer& buffer, uint8_t threshold) {
  // A constant buffer is answered as a whole, which spares copying it into a channel for the
  // search.
  if (buffer.IsConstant()) return buffer.GetValue() > threshold ? buffer.GetBounds() : GRect{};
  Channel values(buffer.GetBounds());
  values.WriteBuffer(buffer);
  return values.FindBoundsAbove(values.GetBounds(), threshold);
}

}  // namespace

GRect CLayer::GetLayerMaskBounds(const CLayerSettings& settings, bool tight) const {
  return FindMaskBounds(MovedBy(state_.mask, settings.LayerMaskOffset()), state_.mask_default, GetThreshold(tight),
                        GetExtent(*this, settings));
}

GRect CLayer::GetMaskNonDefaultBounds() const {
  return GetLayerMask().FindBoundsNotEqual(GetMaskRect(), state_.mask_default);
}

GRect CLayer::GetVectorMaskBounds(bool exact) const {
  return FindPathBounds(*this, GetSettings(), exact).value_or(GetExtent(*this, GetSettings()));
}

GRect CLayer::GetMasksBounds(bool tight) const {
  const GRect bounds = HasEnabledLayerMask() ? GetLayerMaskBounds() : GetExtent(*this, GetSettings());
  return HasEnabledVectorMask() ? bounds.Intersection(GetVectorMaskBounds(tight)) : bounds;
}

GRect CLayer::GetMaskedBounds(bool with_masks, bool tight) const {
  const bool masked = with_masks && HasEnabledMask();
  // Here transparency doesn't shape the layer, so its content is no limit and the canvas or the
  // masks alone decide.
  if (!GetSettings().GetTransparencyShapesLayer()) return masked ? GetMasksBounds(tight) : GetImageRect();
  return masked ? GetContentBounds().Intersection(GetMasksBounds(tight)) : GetContentBounds();
}

GRect CLayer::GrowByEffects(const GRect& rect) const {
  // Relies on HasActiveVisibleEffects() being false for a layer without an image, since image_ is
  // needed for the angle.
  return HasActiveVisibleEffects() ? GetLayerEffects().GetOuterBounds(rect, image_->GetGlobalAngle()) : rect;
}

// A mask shapes the layer before its effects are made of it; a global one is laid over both. Null is a mask without
// bounds.
GRect CLayer::ApplyMasksAndEffects(GRect shape, const std::optional<GRect>& mask,
                                   const std::optional<GRect>& path) const {
  const std::pair<const std::optional<GRect>&, bool> masks[] = {{mask, GetSettings().GetLayerMaskAsGlobalMask()},
                                                                {path, GetSettings().GetVectorMaskAsGlobalMask()}};
  // The order matters. With a shape from 0 to 100, a mask from 0 to 50 and effects that add 10 on
  // each side, an ordinary mask gives -10 to 60, but a global one, applied after the growth, gives
  // 0 to 50.
  for (const auto& [bounds, global] : masks)
    if (bounds && !global) shape.IntersectWith(*bounds);
  // Blank pixels cast no effects either. Without transparency shaping the layer, blank pixels
  // still belong to it, so this test must not apply.
  if (GetSettings().GetTransparencyShapesLayer() && IsKnownBlank(shape)) return {};
  GRect result = GrowByEffects(shape);
  for (const auto& [bounds, global] : masks)
    if (bounds && global) result.IntersectWith(*bounds);
  return result.IsEmpty() ? GRect{} : result;
}

GRect CLayer::GetBoundsWithEffects(bool tight) const {
  const GRect shape = GetMaskedBounds(false);
  const std::optional<GRect> mask =
      HasEnabledLayerMask()
          ? std::optional(FindMaskBounds(GetLayerMask(), state_.mask_default, 0, GrowByEffects(shape)))
          : std::nullopt;
  return ApplyMasksAndEffects(shape, mask, FindPathBounds(*this, GetSettings(), tight));
}

GRect CLayer::GetVisiblePixelBounds(const CLayerSettings& settings, bool tight, const GRect& rect) const {
  const Channel mask = MovedBy(state_.mask, settings.LayerMaskOffset());
  const GPoint moved = settings.Origin() - GetOrigin();
  GRect found;
  WalkTiles(rect, rect, [&](const TilePiece& piece) {
    // A piece inside the rectangle found so far can't enlarge it, so its pixels needn't be read.
    if (found.Contains(piece.rect)) return true;
    // The mask is read where the settings put it, the alpha where the layer lies now. If the
    // origin would go from 10 to 30, a piece at 100 takes its alpha from 80.
    StScratchChannelBuffer shown(piece.rect), alpha(piece.rect.MovedBy(GPoint{} - moved));
    mask.ReadBuffer(shown, EdgeMode::kDefault, state_.mask_default);
    if (shown.IsConstant(0)) return true;
    GetChannelBuffer(alpha, kAlphaChannel);
    // The product is tested, not each factor: a mask value and an alpha of 150 each pass for half
    // opaque alone, but together give about 88 and fail a tight search.
    shown.Multiply(alpha);
    found.UnionWith(FindBoundsAbove(shown, GetThreshold(tight)));
    return true;
  });
  return found;
}

// Without bounds to begin with, the first mask gives them.
std::optional<GRect> CLayer::LimitToMasks(std::optional<GRect> bounds, const CLayerSettings& settings, uint32_t options,
                                          BoundsMode mode, bool shaped) const {
  const auto limit = [&](const GRect& mask) { bounds = bounds ? bounds->Intersection(mask) : mask; };
  if (options & kBoundsInLayerMask && HasLayerMask() && settings.GetLayerMaskEnabled()) {
    const bool tight = mode == BoundsMode::kTightContent;
    const GRect mask = GetLayerMaskBounds(settings, tight);
    // Where the mask sticks out of the content, the two rectangles may overlap without a single
    // visible pixel in common, so the pixels are searched. `shaped` must be true only when
    // `bounds` has a value, as it is dereferenced here.
    const bool refine = shaped && mode != BoundsMode::kFull && !bounds->Contains(mask);
    limit(refine ? GetVisiblePixelBounds(settings, tight, bounds->Intersection(mask)) : mask);
  }
  if (options & (kBoundsInVectorMask | kBoundsInExactVectorMask) && HasVectorMask() && settings.GetVectorMaskEnabled())
    limit(FindPathBounds(*this, settings, options & kBoundsInExactVectorMask).value_or(GetExtent(*this, settings)));
  return bounds;
}

GRect CLayer::GetBoundsWithOptions(uint32_t options, BoundsMode mode) const {
  options = Expand(options);
  const bool tight = mode == BoundsMode::kTightContent;
  std::optional<GRect> bounds;
  if (options & kBoundsOfLayer) bounds = mode == BoundsMode::kFull ? GetBounds() : GetContentOf(*this, tight);
  bounds = LimitToMasks(bounds, GetSettings(), options, mode, bounds.has_value());
  // With neither the layer nor a mask to start from, effects are grown from the bounds used for
  // laying out gradients, without asking the extensions.
  if (options & kBoundsWithEffects) return GrowByEffects(bounds ? *bounds : ComputeBounds(true, tight));
  return bounds.value_or(kUnbounded);
}

GRect CLayer::GetBoundsForSettings(const CLayerSettings& settings, int32_t global_angle, uint32_t options,
                                   BoundsMode mode) const {
  options = Expand(options);
  const bool shaped = options & kBoundsOfLayer && settings.GetTransparencyShapesLayer();
  GRect bounds = image_ || options & kBoundsOfLayer ? GetImageRect() : kUnbounded;
  if (shaped) bounds = GetPixelBounds(settings).MovedBy(settings.Origin() - GetOrigin());
  // There is a value to dereference because one goes in and each limit leaves one behind.
  bounds = *LimitToMasks(bounds, settings, options, mode, shaped);
  const CLayerFX& effects = settings.GetEffects();
  // Asks the switch in the given settings, because HasActiveVisibleEffects() would answer for the
  // layer's own.
  const bool shown = image_ && image_->AreLayerEffectsVisible() && effects.GetMasterSwitch();
  return options & kBoundsWithEffects && shown ? effects.GetOuterBounds(bounds, global_angle) : bounds;
}

GRect CLayer::ComputeBounds(bool skip_extensions, bool tight) const {
  GRect bounds;
  if (!skip_extensions)
    for (const auto& extension : extensions_) extension->AddBounds(bounds);
  if (!bounds.IsEmpty()) return bounds;
  if (IsBackground()) return GetImageRect();

  // A global mask that stays behind when the layer moves says nothing about the layer.
  const CLayerSettings& settings = GetSettings();
  const bool path_counts = !settings.GetVectorMaskAsGlobalMask() || IsVectorMaskLinked();
  const bool mask_counts = !settings.GetLayerMaskAsGlobalMask() || IsLayerMaskLinked();
  // The first source that applies decides alone: content, then path, then a layer mask that hides
  // everything outside. If it turns out empty, the image's rectangle steps in.
  if (HasPixels() && GetLayerType() != LayerType::kFill && settings.GetTransparencyShapesLayer())
    bounds = GetContentOf(*this, tight);
  else if (const std::optional<GRect> path = FindPathBounds(*this, settings, true); path && path_counts)
    bounds = *path;
  else if (HasEnabledLayerMask() && state_.mask_default == 0 && mask_counts)
    bounds = GetLayerMaskBounds(tight);
  return bounds.IsEmpty() ? GetImageRect() : bounds;
}

bool CLayer::DependsOnOwnBounds() const {
  return GetLayerType() == LayerType::kFill || (HasActiveVisibleEffects() && GetLayerEffects().HasLayerAlignedEffect());
}

// Effects inside the layer end at its shape, or at the stroke around it that they emboss.
GRect CLayer::GetEffectsBoundsInside(const GRect& rect, const GRect& shape) const {
  const GRect inner = GetLayerEffects().GetInnerBounds(rect, image_->GetGlobalAngle());
  // The rectangle itself stays in the union, so that pixels which no longer belong to the shape
  // are covered, too.
  return rect.Union(GrowByEffects(rect)).Union(inner.Intersection(shape));
}

GRect CLayer::GetEffectsBounds(const GRect& rect) const {
  return HasActiveVisibleEffects() ? GetEffectsBoundsInside(rect, GetBoundsWithEffects()) : rect;
}

void CLayer::InvalidatePixels(const GRect& rect, ChangeReason reason) {
  if (!image_) return;
  // Takes GetReach() as the shape, where GetEffectsBounds() uses bounds that may need a search
  // through pixels.
  GRect changed = HasActiveVisibleEffects() ? GetEffectsBoundsInside(rect, GetReach()) : rect;
  if (DependsOnOwnBounds()) changed.UnionWith(GetReach());  // which any pixel may have moved
  Invalidate(changed, true, true, reason);
}

GRect CLayer::GetReach() const {
  const CLayerSettings& settings = GetSettings();
  // A mask that is open outside sets no limit, and one that is closed there counts with its whole
  // rectangle, whatever its values.
  const bool mask_limits = HasEnabledLayerMask() && state_.mask_default == 0;
  const GRect own = ApplyMasksAndEffects(settings.GetTransparencyShapesLayer() ? GetBounds() : GetImageRect(),
                                         mask_limits ? std::optional(GetMaskRect()) : std::nullopt,
                                         FindPathBounds(*this, settings, false));
  // The floating area is added after the masks have been applied, so they don't cut it. It is
  // empty without an image, which GetEffectsBoundsInside() needs.
  const GRect floating = image_ ? GetFloatingArea(*this) : GRect{};
  return floating.IsEmpty() ? own : own.Union(GetEffectsBoundsInside(floating, own));
}
