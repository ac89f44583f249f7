/*
 * Keeps the pixels of a composite together with the region of them that is out of date. Const
 * reads take pixels from here when the wanted area is wholly fresh, and else have the source draw
 * them without storing anything. Fill() is the way by which drawn pixels get in, and reads of the
 * full or scaled composite go through it first. Changes of the image only mark regions as stale,
 * to be drawn on the next fill. The stale region stays inside the bounds of the pixels, so each
 * step that moves or replaces these must adjust it too.
 */
#include "imaging/core/image/composite_cache.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "foundation/exceptions.h"
#include "framework/core/progress_scope.h"
#include "imaging/geometry/vrect.h"
#include "imaging/pixels/tiles/channel_buffer.h"

namespace Tamarind {

namespace {

ImageTileArray MakeBlank(const GRect& bounds, const ColorSpace* space) { return {bounds, space, 255, 0, true}; }

// The pixels that a scaled tile may show.
GRect Unscale(const GRect& rect, double scale, const GRect& limits) {
  // Clamped while still a double, as a tiny scale could give a number too large for an int32_t.
  // The extra 1 below the least lets a tile wholly before the limits come out empty: its end
  // becomes least - 1 + 1.
  const auto back = [scale](int32_t position, int32_t least, int32_t most) {
    return int32_t(std::clamp(std::floor(position / scale), double(least) - 1, double(most)));
  };
  // The last pixel is mapped, not the open end: at scale 2, a tile from 10 to 21 needs the pixels
  // from 5 up to floor(20 / 2) + 1 = 11.
  return limits.Intersection({back(rect.left, limits.left, limits.right), back(rect.top, limits.top, limits.bottom),
                              back(rect.right - 1, limits.left, limits.right) + 1,
                              back(rect.bottom - 1, limits.top, limits.bottom) + 1});
}

// Lets the scaler read through the cache, with the source drawing what isn't fresh. It only holds
// references, so it must not outlive either.
class CCacheScaleSource : public ImageTileSource {
 public:
  CCacheScaleSource(const ImageCompositeCache& cache, const ImageCacheSource& source)
      : cache_(cache), source_(source) {}

  GRect GetBounds() const override { return source_.GetBounds(); }
  void FillTile(ImageTile& tile) const override { cache_.GetCompositeTile(source_, tile); }

 private:
  const ImageCompositeCache& cache_;
  const ImageCacheSource& source_;
};

}  // namespace

// What lies outside the pixels counts as well as what is marked: with pixels from 0 to 100 and 60
// to 70 stale, an area from 50 to 150 lacks 60 to 70 and 100 to 150.
GRegion ImageCompositeCache::GetStaleRegion(const GRect& area) const {
  return pixels_ ? (GRegion(area) - pixels_->GetBounds()) | (stale_ & area) : GRegion(area);
}

bool ImageCompositeCache::SharesPixelsWith(const ImageCompositeCache& other) const {
  if (!IsValid() || !other.IsValid() || pixels_->GetBounds() != other.pixels_->GetBounds() ||
      pixels_->GetChannelCount() != other.pixels_->GetChannelCount())
    return false;
  // Compares storage, not values: equal pixels in separate memory don't count as shared.
  for (int channel = 0; channel < pixels_->GetChannelCount(); ++channel)
    if (!pixels_->GetChannel(channel).SharesBodyWith(other.pixels_->GetChannel(channel))) return false;
  return true;
}

bool ImageCompositeCache::Covers(const GRect& area) const {
  return caching_.on && pixels_ && pixels_->GetBounds().Contains(area) && !stale_.Intersects(area);
}

void ImageCompositeCache::GetCompositeTile(const ImageCacheSource& source, ImageTile& tile) const {
  const GRect inside = tile.GetBounds().Intersection(source.GetBounds());
  // Clears the whole tile first, since only the part inside the picture is filled below.
  if (inside != tile.GetBounds()) tile.Clear();
  if (inside.IsEmpty()) return;
  ImageTile part = tile.GetPart(inside);
  // Cached pixels are copied as they are, so a tile in another color space has to be drawn by the
  // source.
  if (Covers(inside) && tile.GetColorSpace() == pixels_->GetColorSpace())
    pixels_->ReadTile(part);
  else
    source.GetTile(part);
}

void ImageCompositeCache::GetCompositeBuffer(const ImageCacheSource& source, ChannelBuffer& buffer, int channel) const {
  NanoTrellis::Require(channel >= kAlphaChannel && channel < source.GetColorSpace()->GetChannelCount());
  const auto read = [&](ChannelBuffer& part) {
    if (!Covers(part.GetBounds())) return source.GetChannelBuffer(part, channel);
    // Pixels kept without an alpha channel are opaque.
    if (channel == kAlphaChannel && !pixels_->HasAlpha()) return part.SetConstant(255);
    pixels_->GetChannel(channel).ReadBuffer(part, EdgeMode::kFail);
  };
  const GRect inside = buffer.GetBounds().Intersection(source.GetBounds());
  if (inside == buffer.GetBounds() && !inside.IsEmpty()) return read(buffer);
  // Outside the picture is transparent white, the same as in MakeBlank().
  buffer.SetConstant(channel == kAlphaChannel ? 0 : 255);
  if (inside.IsEmpty()) return;
  ChannelBuffer part = buffer.GetPartForWriting(inside);
  read(part);
  part.Materialize();
}

ImageTileArray ImageCompositeCache::GetCompositeArea(const ImageCacheSource& source, const GRect& area,
                                                     LProgressScope* progress) const {
  const GRect inside = area.Intersection(source.GetBounds());
  const auto read = [&](ImageTile& tile) { GetCompositeTile(source, tile); };
  const TileWork drawing = Covers(inside) ? TileWork{read} : source.PrepareTiles(inside);
  // Asks again for each tile, because an area that isn't covered as a whole may still have fresh
  // tiles, which are quicker to read than to draw.
  const auto fill = [&](ImageTile& tile) { Covers(tile.GetBounds()) ? read(tile) : drawing.fill(tile); };
  ImageTileArray pixels = MakeBlank(area, source.GetColorSpace());
  FillTiles(pixels, inside, TileWork{fill, drawing.tile_side}, progress);
  return pixels;
}

void ImageCompositeCache::Fill(const ImageCacheSource& source, const GRect& area, LProgressScope* progress) {
  const GRect bounds = source.GetBounds();
  const GRegion missing = caching_.on ? GetStaleRegion(area.Intersection(bounds)) : GRegion();
  if (!missing.IsEmpty()) {
    // Ready pixels replace the whole cache, however small the area asked for, and need no drawing.
    if (const std::optional<ImageTileArray> ready = source.FindReadyPixels()) {
      SetComposite(*ready);
    } else if (source.CanCache()) {
      // On a copy: whoever hears of the progress may look at this cache.
      ImageCompositeCache filled = *this;
      if (!pixels_ || missing == GRegion(bounds)) {
        filled.pixels_ = MakeBlank(bounds, source.GetColorSpace());
        // Everything starts out stale and only the drawn region is taken off below, so a fill of
        // one corner doesn't pass the blank rest off as fresh.
        filled.stale_ = bounds;
      } else if (!pixels_->GetBounds().Contains(missing.GetBounds())) {
        // Keeps the pixels there are and makes room for the missing ones outside their bounds.
        filled.Resize(bounds);
      }
      FillTiles(*filled.pixels_, missing, source.PrepareTiles(missing.GetBounds()), progress);
      // Reached only when all tiles are written. If drawing throws, the copy is dropped and this
      // cache stays as it was.
      filled.stale_ -= missing;
      *this = std::move(filled);
    }
  }
  if (progress) progress->SetProgress(1);
}

ImageTileArray ImageCompositeCache::GetComposite(const ImageCacheSource& source, LProgressScope* progress) {
  const GRect bounds = source.GetBounds();
  // Without caching, or when it isn't worth the memory, the composite is drawn for this call alone
  // and not kept.
  if (!Covers(bounds) && !(caching_.on && (source.CanCache() || source.FindReadyPixels())))
    return GetCompositeArea(source, bounds, progress);
  Fill(source, bounds, progress);
  // Resize() may leave the pixels larger than the picture, as it widens them to the tile grid. The
  // exact area is then cut out, mostly by reading the cache.
  return pixels_ && pixels_->GetBounds() == bounds ? *pixels_ : GetCompositeArea(source, bounds);
}

void ImageCompositeCache::GetScaledCompositeTile(const ImageCacheSource& source, ImageTile& tile, double scale,
                                                 LProgressScope* progress) {
  NanoTrellis::Require(scale > 0);
  const GRect shown = Unscale(tile.GetBounds(), scale, source.GetBounds());
  if (shown.IsEmpty()) return tile.Clear();
  // Filling gets nine tenths of the progress. It may store nothing for a source that isn't cached,
  // and the scaling below then draws through the source.
  LProgressScope filling(progress, 0.9);
  Fill(source, shown, &filling);
  LProgressScope scaling(progress);
  FillScaled(tile, scale, scale, CCacheScaleSource(*this, source), &scaling);
}

void ImageCompositeCache::SetComposite(const ImageTileArray& pixels) {
  pixels_ = pixels;
  stale_ = {};
}

void ImageCompositeCache::InvalidateRegion(const GRegion& region) {
  // Clipped, because GetStaleRegion() already counts everything outside the pixels as missing.
  if (pixels_) stale_ |= region & pixels_->GetBounds();
}

void ImageCompositeCache::Purge() {
  pixels_.reset();
  stale_ = {};
}

void ImageCompositeCache::Offset(GPoint offset) {
  if (!pixels_) return;
  pixels_->SetOrigin(pixels_->GetBounds().Origin() + offset);
  // The marks have to move along, or they would point at the wrong pixels.
  stale_ = stale_.MovedBy(offset);
}

void ImageCompositeCache::MoveTo(GPoint origin) {
  if (pixels_) Offset(origin - pixels_->GetBounds().Origin());
}

void ImageCompositeCache::Resize(const GRect& bounds) {
  if (!pixels_ || pixels_->GetBounds() == bounds) return;
  if (bounds.IsEmpty()) return Purge();
  // The bounds reach out to the grid of the old tiles, so that these can be taken over whole.
  const GRect old_bounds = pixels_->GetBounds();
  // Only left and top are widened, as the grid is counted from there. If tiles had side 100, a new
  // left of -10 beside an old one of 0 would become -100.
  const GRect new_bounds{GridFloor(bounds.left, old_bounds.left, Channel::kTileSize),
                         GridFloor(bounds.top, old_bounds.top, Channel::kTileSize), bounds.right, bounds.bottom};
  ImageTileArray resized(new_bounds, pixels_->GetColorSpace(), 255, 0, pixels_->HasAlpha());
  const GRect kept = old_bounds.Intersection(new_bounds);
  if (!kept.IsEmpty()) resized.CopyFrom(*pixels_, kept, kept.Origin());
  // Must come before the pixels are replaced, since it compares the new bounds with the old ones
  // to mark the added strips.
  stale_ = GetStaleRegion(new_bounds);
  pixels_ = std::move(resized);
}

void ImageCompositeCache::Release() {
  // The flag is cleared in the same step, so a second call purges nothing.
  if (std::exchange(held_, false)) Purge();
}

}  // namespace Tamarind
