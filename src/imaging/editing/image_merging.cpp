/*
 * Merges several layers into one pixel layer. A merge first draws the chosen layers with
 * MergeLayers(), wraps the pixels in a new PixelLayer and only then changes the stack: the new
 * layer takes the place of a target layer, or goes in above it, and the layers that went into it
 * are deleted if the caller wants that. Positions, IDs and old settings must be read before the
 * target is replaced, as references to it are stale afterwards. Listeners are held back during the
 * change and hear of the result at its end. The Can... functions answer whether a merge makes
 * sense for the current selection, and change nothing.
 */
#include "imaging/editing/image_merging.h"

#include <algorithm>

#include "foundation/exceptions.h"
#include "imaging/core/animation/animation.h"
#include "imaging/core/image/image.h"
#include "imaging/core/image/layer_links.h"
#include "imaging/core/image/layer_structure.h"
#include "imaging/core/layers/pixel_layer.h"
#include "imaging/editing/image_editor.h"
#include "imaging/editing/layer_enumerators.h"
#include "imaging/editing/rendering/merge_layers.h"
#include "imaging/pixels/tiles/channel_buffer.h"

namespace Tamarind {

namespace {

// A layer that belongs to no image ends in an exception here, so callers can use the reference
// without a check.
CImage& ImageOf(const CLayer& layer) {
  if (!layer.GetImage()) NanoTrellis::ThrowNullPointerException();
  return *layer.GetImage();
}

// Counted from 0 at the bottom of the stack, where a background lies.
int32_t PositionOf(const CLayer& layer) { return ImageOf(layer).GetLayerPosition(layer); }

CLayer* FindSoleSelected(const CImage& image) { return GetImageEditor(image).FindSoleSelectedLayer(); }

std::set<LayerID> GetIDs(const Layers& layers) {
  std::set<LayerID> ids;
  for (const CLayer* layer : layers) ids.insert(layer->GetLayerID());
  return ids;
}

// The layer that is to take the place of `model`, under its name. What floats is among its pixels by now, and must not
// land on them again.
std::unique_ptr<PixelLayer> MakeMergedLayer(const ImageTileArray& pixels, const CLayer& model) {
  GetImageEditor(ImageOf(model)).DropFloating();
  return std::make_unique<PixelLayer>(pixels, model.GetName());
}

// What has gone into the merged pixels must not act on them again in other frames and comps. One that had a setting of
// its own keeps that.
void CarryNewLookOn(const CLayer& merged, const CLayerSettings& before) {
  const CLayerSettings& now = merged.GetSettings();
  // Each setting is compared by itself with what the old layer had. If that was opacity 128 and
  // the merged layer has 255, a frame with 128 goes to 255, while a frame with 40 keeps its 40.
  const auto carry = [&](const CFrameInfo&, CLayerSettings& settings) {
    if (settings.GetOpacity() == before.GetOpacity()) settings.SetOpacity(now.GetOpacity());
    if (settings.GetBlendMode() == before.GetBlendMode()) settings.SetBlendMode(now.GetBlendMode());
    if (settings.BlendingEqual(before)) settings.CopyBlendingFrom(now);
    if (settings.GetEffects() == before.GetEffects()) settings.SetEffects(now.GetEffects());
  };
  GetAnimation(ImageOf(merged)).ModifyLayerIn(Animation::Records::kOtherFramesAndComps, merged.GetLayerID(), carry);
}

// Unlike CImage::ReplaceLayer(), it leaves the new layer its blend mode.
CLayer& Replace(CLayer& old_layer, std::unique_ptr<CLayer> layer, bool clipped) {
  // Read before the move below empties the pointer, and set again after ReplaceLayer().
  const BlendMode mode = layer->GetBlendMode();
  // A copy, not a reference: the old layer is replaced in the next line, and the comparison with
  // other frames comes after that.
  const CLayerSettings before = old_layer.GetSettings();
  CLayer& merged = ImageOf(old_layer).ReplaceLayer(old_layer.GetLayerID(), std::move(layer), false);
  merged.SetBlendMode(mode);
  SetClippedIfPossible(merged, clipped);
  // Must follow the mode and the clipping, since it hands on the settings as they are now.
  CarryNewLookOn(merged, before);
  ReleaseHollowBackground(ImageOf(merged));
  return merged;
}

void DeleteOthers(const CLayer& merged, const CLayerFilterProc& filter) {
  // The range is the whole stack, so the merged layer is named as the one to spare: Flatten()'s
  // filter, for one, takes every layer.
  CImage& image = ImageOf(merged);
  image.DeleteLayerRange(0, image.GetLayerCount() - 1, &merged, filter);
}

// Tells the listeners of a merge, of which they have heard nothing yet.
void Announce(CLayer& merged, bool layers_removed) {
  // Call this once the StStopBroadcasting block has ended, so that the messages get through.
  CImage& image = ImageOf(merged);
  merged.Invalidate(merged.GetReach(), true, true, ChangeReason::kWholeLayer);
  image.InvalidateRect(image.GetBounds(), true, true, ChangeReason::kWholeImage);
  if (layers_removed) image.BroadcastMessageNoThrow(kLayerListChangedMessage);
}

// Merges the layers from `base` up to `top` into one that keeps the base's mode and effects, and with `keep_opacity`
// its opacity: these stay out of the pixels.
std::unique_ptr<PixelLayer> MergeOnto(const CLayer& base, int32_t top, bool keep_opacity, LProgressScope* progress) {
  const int32_t bottom = PositionOf(base);
  // The base's effects and opacity are neutralised in a copy of the whole image, so the real
  // layers stay untouched. Positions are the same in both, which is why `bottom` and `top` hold
  // for the copy too.
  CImage copy(ImageOf(base));
  copy.GetLayer(bottom).SetLayerEffects({});
  // A base at 128 is drawn at 255 and the merged layer then gets the 128. Without this line the
  // opacity would act twice and leave about 64.
  if (keep_opacity) copy.GetLayer(bottom).SetOpacity(255);
  auto merged = MakeMergedLayer(MergeLayers(copy, {CInRange(bottom, top), false}, {}, progress), base);

  // Starts from fresh settings, so what isn't set below keeps its default instead of coming from
  // the base.
  CLayerSettings settings;
  settings.SetBlendMode(base.GetBlendMode());
  settings.SetEffects(base.GetLayerEffects());
  settings.SetFXReferencePoint(base.GetSettings().FXReferencePoint());
  if (keep_opacity) settings.SetOpacity(base.GetOpacity());
  merged->SetSettings(settings);
  merged->SetColorLabel(base.GetColorLabel());
  return merged;
}

void TakeLookOfFolder(const CLayer& folder, CLayer& merged) {
  const CLayerSettings& from = folder.GetSettings();
  merged.SetOpacity(from.GetOpacity());
  // Copied after SetOpacity(), so writing the settings back keeps the new opacity and adds the
  // fill opacity.
  CLayerSettings settings = merged.GetSettings();
  settings.SetFillOpacity(from.GetFillOpacity());
  merged.SetSettings(settings);
  // The folder itself is left out of the drawing, so its masks have to go along, or the merged
  // layer would show what they hid.
  if (folder.HasLayerMask()) {
    merged.SetLayerMaskOffset(folder.GetLayerMaskOffset());
    merged.SetLayerMaskDefaultColor(folder.GetLayerMaskDefaultColor());
    merged.SetLayerMask(folder.GetLayerMask());
    merged.SetLayerMaskEnabled(folder.IsLayerMaskEnabled());
    merged.SetLayerMaskLinked(folder.IsLayerMaskLinked());
  }
  if (folder.HasVectorMask()) {
    merged.InitVectorMask(folder.GetVectorMask(), folder.IsVectorMaskInverted());
    merged.SetVectorMaskEnabled(folder.IsVectorMaskEnabled());
    merged.SetVectorMaskLinked(folder.IsVectorMaskLinked());
  }
}

// Whether a layer is clipped to one that isn't among these.
bool IsClippedToOther(const CLayer& layer, const std::set<LayerID>& layers) {
  const CLayer* base = FindClippingBase(layer);
  // A layer that is its own base counts as not clipped. With B and C clipped to A, merging B and C
  // gives a layer that stays clipped to A; merging all three gives one that isn't.
  return base && base != &layer && !layers.contains(base->GetLayerID());
}

void MergeWithSoleSelected(CImage& image, bool only_group, bool remove, LProgressScope* progress) {
  CLayer* target = FindSoleSelected(image);
  // Does nothing when there is no sole selected layer, or when it is neither a folder nor linked
  // to others.
  if (!target || !(AsFolder(*target) || HasOtherLinkedLayers(*target))) return;
  // `only_group` serves twice: it keeps linked layers out of the collection, and as `keep_groups`
  // it makes the result take over the folder's look.
  MergeLayerSet(GetIDs(CollectLinkedLayers(*target, only_group)), *target, remove, only_group, progress);
}

// What merging the visible layers leaves: the others, and both ends of the groups around them.
std::set<LayerID> FindHiddenLayers(const CImage& image) {
  std::set<LayerID> hidden;
  for (const CLayer* layer : image.GetLayerStack()) {
    // The lower end of a group is skipped here and comes in with its folder below, if that has to
    // stay.
    if ((AsDivider(*layer) && !AsFolder(*layer)) || IsEffectivelyVisible(*layer)) continue;
    // Climbs from a hidden layer through the groups around it. For one in G, which lies in H, the
    // set gets the layer and both ends of G and of H, even if the folders are visible. Meeting a
    // known ID ends the climb, since whatever lies around it was added then.
    for (const CLayer* kept = layer; kept; kept = GetParentSection(*kept)) {
      if (!hidden.insert(kept->GetLayerID()).second) break;
      if (const SectionDividerLayer* folder = AsFolder(*kept))
        hidden.insert(image.GetLayerIDAt(GetGroupBottom(*folder)));
    }
  }
  return hidden;
}

// The merged layer must neither overwrite a hidden one nor come under the settings of a group again.
void ReplaceVisibleLayers(CLayer& target, std::unique_ptr<CLayer> layer) {
  CImage& image = ImageOf(target);
  // Asked before anything is replaced, because Replace() may take the background's status away.
  const bool had_background = HasVisibleBackground(image);
  const std::set<LayerID> hidden = FindHiddenLayers(image);
  // Ends at the outermost group around the target, or at the target itself if it is in none.
  const CLayer* outermost = &target;
  while (const CLayer* folder = GetParentSection(*outermost)) outermost = folder;
  // If that one stays, the new layer goes above it. Should it be part of a clipping group, the
  // place is above the whole group, so as not to split it.
  const CLayer* base = FindClippingBase(*outermost);
  CLayer& merged = hidden.contains(outermost->GetLayerID())
                       ? image.AddLayer(std::move(layer), PositionAboveClippingGroup(base ? *base : *outermost))
                       : Replace(target, std::move(layer), false);
  merged.SetClipped(false);
  merged.SetLinkGroup(0);
  DeleteOthers(merged, [&](const CLayer& other, int32_t) { return !hidden.contains(other.GetLayerID()); });
  // The merged layer becomes a background again only at the very bottom; with hidden layers below
  // it, it stays an ordinary one. The next line takes the status back if it doesn't cover the
  // canvas.
  if (had_background && PositionOf(merged) == 0) image.SetHasBackground(true);
  ReleaseHollowBackground(image);
}

void StampVisibleLayers(CLayer& target, std::unique_ptr<CLayer> layer) {
  CImage& image = ImageOf(target);
  if (const SectionDividerLayer* folder = AsFolder(target)) {
    // A folder can't be swapped for a single layer, as the lower end of its group would be left.
    // So the new layer goes in above it first, while its position and link group can still be
    // read, and then the group is deleted.
    image.AddLayer(std::move(layer), PositionOf(target) + 1).SetLinkGroup(target.GetLinkGroup());
    return DeleteGroup(*folder, true);
  }
  image.NotifyLayersMerged(Replace(target, std::move(layer), target.IsClipped()).GetLayerID());
}

}  // namespace

bool HasVisibleBackground(const CImage& image) { return image.HasBackground() && image.GetLayer(0).IsVisible(); }

void ReleaseHollowBackground(CImage& image) {
  if (!image.HasBackground()) return;
  const ImageTileArray pixels = image.GetLayer(0).Rasterize();
  // A background has to reach over the whole canvas and be fully opaque there. On a canvas of 100
  // by 80, pixels of 100 by 79 already fail by their bounds, and a single half-transparent pixel
  // fails by its alpha.
  const bool covers =
      pixels.GetBounds().Contains(image.GetBounds()) && pixels.GetChannel(kAlphaChannel).IsAllFull(image.GetBounds());
  if (!covers) image.SetHasBackground(false);
}

void PutMatteBehind(ImageTileArray& pixels, const Color& matte) {
  if (pixels.IsOpaque()) return;
  pixels.ProcessTiles(pixels.GetBounds(), [&](ImageTile& tile) {
    // A full mask lets the matte act on the entire tile. The blend mode does the choosing: the
    // colour shows only as far as a pixel is transparent, and opaque pixels stay as they are.
    StScratchChannelBuffer everywhere(tile.GetBounds());
    everywhere.SetConstant(255);
    tile.CompositeColor(matte, everywhere, BlendMode::kBehind);
    return true;
  });
}

// Answers false for a layer without an image, where ImageOf() would throw.
bool CanMergeDown(const CLayer& layer) {
  if (!layer.GetImage() || !layer.IsVisible() || !layer.IsPartlyUnlocked() || AsDivider(layer)) return false;
  const int32_t position = PositionOf(layer);
  if (position < 1) return false;
  const CLayer& lower = layer.GetImage()->GetLayer(position - 1);
  // If the lower layer is in a clipping group, the upper one must be in the same group. Otherwise
  // a free layer would end up clipped, or become the base of layers that weren't clipped to it.
  return lower.IsVisible() && lower.HasPixels() && (!IsInClippingGroup(lower) || AreInSameClippingGroup(lower, layer));
}

bool CanMergeDownSelected(const CImage& image) {
  const CLayer* layer = FindSoleSelected(image);
  return layer && CanMergeDown(*layer);
}

bool CanMergeVisible(const CImage& image) {
  const auto shows = [](const CLayer* layer) { return layer->IsVisible() && !AsDivider(*layer); };
  // Dividers don't count, so one visible layer inside a visible group isn't enough.
  return FindSoleSelected(image) && std::ranges::count_if(image.GetLayerStack(), shows) > 1;
}

bool CanMergeLinked(CImage& image) {
  CLayer* layer = FindSoleSelected(image);
  return layer && layer->IsVisible() && HasOtherLinkedLayers(*layer) && AreMergeable(CollectLinkedLayers(*layer));
}

bool CanMergeGroup(CImage& image) {
  CLayer* layer = FindSoleSelected(image);
  return layer && AsFolder(*layer) && AreMergeable(CollectGroup(*layer));
}

bool CanMergeClippingGroup(const CImage& image) {
  const CLayer* layer = FindSoleSelected(image);
  return layer && layer->IsVisible() && IsClippingGroupBase(*layer) && !HasOtherLinkedLayers(*layer);
}

bool CanFlatten(const CImage& image) {
  // A single layer can still be flattened unless it is a visible background already; an empty
  // image can't.
  return image.GetLayerCount() > 1 || (image.GetLayerCount() == 1 && !HasVisibleBackground(image));
}

// Refuses only the bottom layer and the ends of groups; the other conditions of CanMergeDown() are
// up to the caller.
void MergeDown(CLayer& upper, bool remove, LProgressScope* progress) {
  CImage& image = ImageOf(upper);
  const int32_t top = PositionOf(upper);
  if (top == 0)
    NanoTrellis::ThrowOperationFailedText(
        "$$$/Err/CImage/NoMergeDownBottomLayer=Merge down can not be performed on the bottom layer.");
  CLayer& lower = image.GetLayer(top - 1);
  NanoTrellis::Require(!AsDivider(upper) && !AsDivider(lower));  // half a group would be left
  // Drawn before the stack is touched, so a failure while drawing leaves the layers as they were.
  // The lower layer's opacity goes into the pixels, since it mustn't dim what comes from the upper
  // one.
  std::unique_ptr<PixelLayer> layer = MergeOnto(lower, top, false, progress);
  if (dynamic_cast<const PixelLayer*>(&lower)) layer->SetLocks(lower.GetLocks());
  {
    const StStopBroadcasting silent(image);
    if (remove) image.RemoveLayer(upper);  // first, since a locked layer refuses
    Replace(lower, std::move(layer), lower.IsClipped());
  }
  // Looked up anew, because `lower` has been replaced. With the upper layer at 5 the merged one is
  // at 4, whether or not the upper one was removed.
  CLayer& merged = image.GetLayer(top - 1);
  GetImageEditor(image).SelectLayer(merged.GetLayerID());
  Announce(merged, remove);
  GetImageEditor(image).TryExpandSoleSelectedLayer();
}

void MergeDownSelected(CImage& image, bool remove, LProgressScope* progress) {
  MergeDown(GetImageEditor(image).GetSoleSelectedLayer(), remove, progress);
}

void MergeLinked(CImage& image, bool remove, LProgressScope* progress) {
  MergeWithSoleSelected(image, false, remove, progress);
}

void MergeGroup(CImage& image, bool remove, LProgressScope* progress) {
  MergeWithSoleSelected(image, true, remove, progress);
}

void MergeClippingGroup(CImage& image, bool remove, LProgressScope* progress) {
  CLayer* base = FindSoleSelected(image);
  if (!base || !IsClippingGroupBase(*base) || AsDivider(*base)) return;
  // With a base at 3 and clipped layers at 4 and 5, the position above the group is 6 and `top` is
  // 5. Removal then takes 4 to 5, and the merged layer stays at 3.
  const int32_t bottom = PositionOf(*base), top = PositionAboveClippingGroup(*base) - 1;
  // The base's opacity applies to its whole clipping group, so it can stay a setting of the merged
  // layer.
  std::unique_ptr<PixelLayer> layer = MergeOnto(*base, top, true, progress);
  layer->SetLocks(base->GetLocks());
  {
    const StStopBroadcasting silent(image);
    CLayer& merged = Replace(*base, std::move(layer), false);
    if (remove) merged.SetLinkGroup(0);
    if (remove) image.DeleteLayerRange(bottom + 1, top);
  }
  Announce(image.GetLayer(bottom), remove);
  GetImageEditor(image).TryExpandSoleSelectedLayer();
}

void MergeSelected(CImage& image, bool remove, LProgressScope* progress) {
  ImageEditor& editor = GetImageEditor(image);
  const Layers layers = CollectInStackOrder(image, editor.GetSelectedLayers());
  if (layers.empty()) return;
  // The ID is kept for the selection at the end, as the pointers in `layers` may be stale after
  // the merge.
  const LayerID target = layers.front()->GetLayerID();
  MergeLayerSet(GetIDs(layers), *layers.front(), remove, false, progress);
  editor.SelectOnlyLayer(target);
}

void MergeLayerSet(const std::set<LayerID>& layers, CLayer& target, bool remove, bool keep_groups,
                   LProgressScope* progress) {
  CImage& image = ImageOf(target);
  const bool is_folder = AsFolder(target) != nullptr;
  // What the merged layer takes over from a folder must not be in its pixels too.
  const bool takes_look = keep_groups && is_folder;
  // Only the drawing leaves the folder out. `layers` stays complete, since it also decides what is
  // deleted and whether the result is still clipped.
  std::set<LayerID> drawn = layers;
  if (takes_look) drawn.erase(target.GetLayerID());
  auto layer = MakeMergedLayer(MergeLayers(image, {CLayerIDInSet(drawn), keep_groups}, {}, progress), target);
  if (keep_groups) layer->SetBlendMode(target.GetBlendMode());
  if (takes_look) TakeLookOfFolder(target, *layer);
  layer->SetLocks(target.GetLocks());
  {
    const StInvalDefer defer(image);
    // Read while the target still exists. When the originals go, the merged layer leaves their
    // link group.
    const int32_t link_group = remove ? 0 : target.GetLinkGroup();
    // A folder whose group is to stay can't be replaced, so the merged layer goes in just above
    // it. In the other cases it takes the target's place.
    CLayer& merged = is_folder && !remove ? image.AddLayer(std::move(layer), PositionOf(target) + 1)
                                          : Replace(target, std::move(layer), IsClippedToOther(target, layers));
    merged.SetLinkGroup(link_group);
    if (remove) DeleteOthers(merged, CLayerIDInSet(layers));
  }
  GetImageEditor(image).TryExpandSoleSelectedLayer();
}

void MergeVisible(CImage& image, bool remove, LProgressScope* progress) {
  ImageEditor& editor = GetImageEditor(image);
  CLayer& target = editor.GetSoleSelectedLayer();
  auto layer = MakeMergedLayer(MergeLayers(image, {}, {}, progress), target);
  {
    const StInvalDefer defer(image);
    // Both take the target's place if they can. The first then deletes what was visible, the
    // second leaves the other layers alone.
    remove ? ReplaceVisibleLayers(target, std::move(layer)) : StampVisibleLayers(target, std::move(layer));
  }
  editor.TryExpandSoleSelectedLayer();
}

void Flatten(CImage& image, const Color* matte, LProgressScope* progress) {
  if (image.GetLayerCount() == 0) NanoTrellis::ThrowNullPointerException();
  const bool had_background = HasVisibleBackground(image);
  // Left untrimmed so that the matte reaches empty margins too: PutMatteBehind() works only within
  // the bounds of the pixels.
  ImageTileArray pixels = MergeLayers(image, {}, {.trim_to_content = false}, progress);
  if (matte) PutMatteBehind(pixels, *matte);

  int32_t first = 0;
  // Passes over the lower ends of groups to find a layer to take the name from. With a group's
  // lower end at 0 and a layer at 1, `first` becomes 1. The search stops at the last layer at the
  // latest.
  while (first + 1 < image.GetLayerCount() && AsDivider(image.GetLayer(first)) && !AsFolder(image.GetLayer(first)))
    ++first;
  {
    const StStopBroadcasting silent(image);
    CLayer& model = image.GetLayer(first);
    DeleteOthers(Replace(model, MakeMergedLayer(pixels, model), false), CIncludeAll());
    image.SetHasBackground(false);
    // A matte makes the result a background even if there was none. Without either it stays an
    // ordinary layer and can keep its transparency.
    image.SetHasBackground(had_background || matte);
    ReleaseHollowBackground(image);
  }
  // Only the merged layer is left, so it is at position 0 wherever its model was.
  GetImageEditor(image).SelectOnlyLayerAt(0);
  GetAnimation(image).ResetFrames();
  image.InvalidateRect({}, false, false, ChangeReason::kWholeImage);
  image.BroadcastMessageNoThrow(kLayerListChangedMessage);
  GetImageEditor(image).TryExpandSoleSelectedLayer();
}

ImageTileArray MergeLayersToArray(const CImage& image, LayerID id, bool with_linked, bool through_selection,
                                  LProgressScope* progress) {
  const ImageEditor& editor = GetImageEditor(image);
  // Without the linked layers, a folder still brings its own group.
  const std::set<LayerID> layers = GetIDs(CollectLinkedLayers(editor.GetImage().GetLayerByID(id), !with_linked));
  const bool selected = through_selection && editor.HasSelection();
  // This limits the drawing to the rectangle around the selection. Its actual shape comes in
  // below, where ApplySelection() works on the alpha channel.
  const MergeArea area{.clip = selected ? std::optional(editor.GetSelectionBounds()) : std::nullopt};
  ImageTileArray pixels = MergeLayers(image, {CLayerIDInSet(layers)}, area, progress);
  if (selected) editor.ApplySelection(pixels.GetChannel(kAlphaChannel));
  return pixels;
}

}  // namespace Tamarind
