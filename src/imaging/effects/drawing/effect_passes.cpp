/*
 * Turns the mask tiles that a driver makes into paint in a tile, a picture in an array or a stored
 * mask. SetBounds must come before the first tile: it gives progress its total and prepares the
 * arrays and channels that tiles are then written to. Each tile is finished within its call and
 * its area reported, even when opacity leaves nothing to paint.
 */
#include "imaging/effects/drawing/effect_passes.h"

#include <algorithm>

#include "framework/core/progress_scope.h"
#include "imaging/effects/drawing/effect_fills.h"
#include "imaging/pixels/tiles/scratch_tile.h"

using namespace Tamarind;

// Only areas add up, so tiles may come in any order: of bounds of 100 by 100, two tiles of 50 by
// 50 make 0.5.
void CFXProc::ReportDone(const GRect& tile) {
  pixels_done_ += tile.Area();
  if (progress_ && !bounds_.IsEmpty())
    progress_->SetProgress(std::min(double(pixels_done_) / double(bounds_.Area()), 1.0));
}

void TileFXProc::PaintColor(const Color& color, ChannelBuffer& mask) {
  if (mask.MultiplyConstant(blend_.opacity)) tile_.GetPart(mask.GetBounds()).CompositeColor(color, mask, blend_.mode);
  ReportDone(mask.GetBounds());
}

void TileFXProc::Paint(ChannelBuffer& mask, const std::function<void(ImageTile&)>& fill) {
  if (mask.MultiplyConstant(blend_.opacity)) {
    StScratchImageTile paint(mask.GetBounds(), tile_.GetColorSpace(), true);
    fill(paint);
    mask.Materialize();
    mask.Multiply(ChannelBuffer(paint, kAlphaChannel));
    // The paint's own alpha is in `mask` by now; if the paint kept its mask here, it would count
    // twice.
    tile_.GetPart(mask.GetBounds()).CompositeTile(paint.WithoutMask(), mask, blend_.mode);
  }
  ReportDone(mask.GetBounds());
}

void ApplyPatternFillFXProc::ProcessTile(ChannelBuffer& mask) { Paint(mask, StPatternFill(paint_)); }

void TileArrayFXProc::SetBounds(const GRect& bounds) {
  CFXProc::SetBounds(bounds);
  pixels_.SetBounds(bounds);
}

void TileArrayFXProc::ProcessTile(ChannelBuffer& mask) {
  Write(mask, [&](ImageTile& tile) { ProcessArrayTile(tile); });
}

void TileArrayFXProc::Write(ChannelBuffer& mask, const std::function<void(ImageTile&)>& fill) {
  StScratchImageTile tile(mask.GetBounds(), pixels_.GetColorSpace(), true);
  fill(tile);
  tile.MultiplyMaskByBuffer(mask);
  pixels_.WriteTile(tile);
  ReportDone(mask.GetBounds());
}

void ExtractPatternFillFXProc::ProcessArrayTile(ImageTile& tile) const { StPatternFill(paint_)(tile); }

void ApplyTileArrayFXProc::ProcessTile(ChannelBuffer& mask) {
  if (mask.MultiplyConstant(blend_.opacity)) {
    StScratchImageTile tile(mask.GetBounds(), pixels_.GetColorSpace(), pixels_.HasAlpha());
    pixels_.ReadTile(tile);
    // Compositing into the view without a mask leaves the alpha as it was read.
    tile.WithoutMask().CompositeColor(color_, mask, blend_.mode);
    pixels_.WriteTile(tile);
  }
  ReportDone(mask.GetBounds());
}

void BlendFXProc::ProcessTile(ChannelBuffer& mask) {
  channel_.ProcessTiles(mask.GetBounds(), StBlendWithChannel(mask, threshold_));
  ReportDone(mask.GetBounds());
}

void GetFXMaskProc::SetBounds(const GRect& bounds) {
  CFXProc::SetBounds(bounds);
  channel_ = Channel(bounds);
}

void GetFXMaskProc::ProcessTile(ChannelBuffer& mask) {
  channel_.WriteBuffer(mask);
  ReportDone(mask.GetBounds());
}

void ExtractMaskFXProc::ProcessTile(ChannelBuffer& mask) {
  ChannelBuffer part = buffer_.GetPartForWriting(mask.GetBounds());
  part.CopyFrom(mask);
  // `part` is only a view: a constant or factor left waiting in it would not reach the samples of
  // `buffer_`.
  part.Materialize();
  ReportDone(mask.GetBounds());
}
