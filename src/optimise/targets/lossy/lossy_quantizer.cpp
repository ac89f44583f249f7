#include "optimise/targets/lossy/lossy_quantizer.h"

#include <algorithm>

#include "formats/gif/gif_writer.h"
#include "optimise/palette/exact_color_index.h"
#include "target_settings/color_tables/color_table_search.h"

namespace {

// Diffusion is the only dithering that goes together with loss.
int GetDitherPercent(const TargetSettings& settings) { return settings.IsDithering() ? settings.dither_percent : 0; }

// The largest distance, squared, that an entry may have from the colour that is wanted.
std::array<int64_t, 256> MakeTolerances(const TargetSettings& settings) {
  const double lossy = settings.lossy;
  const double range = (100 - lossy) * (1 - settings.zones[Zone::kLossiness].floor / 100.0);
  std::array<int64_t, 256> tolerances;
  for (int weight = 0; weight < 256; ++weight) {
    const double loss = lossy + (255 - weight) * range / 255;
    tolerances[size_t(weight)] = 1 + int64_t(4 * loss * loss);
  }
  return tolerances;
}

// Half of what the entry is further off than the nearest one is passed on: all of it would come back as noise, which
// costs more than the loss saves, and without any of it areas would lose their colour.
NativeQuad GetMean(NativeQuad entry, NativeQuad nearest) {
  const auto mean = [](int a, int b) { return uint8_t((a + b) / 2); };
  return {mean(entry.blue, nearest.blue), mean(entry.green, nearest.green), mean(entry.red, nearest.red), 255};
}

// What pixels are compared with: nothing that the user has made transparent.
ColorTable MakeSeenColors(ColorTable generated, const OutputColors& written) {
  for (int entry = 0; entry < generated.GetCount(); ++entry)
    if (written[entry].alpha == 0) generated.SetColor(entry, {});
  return generated;
}

}  // namespace

CLossyQuantizer::CLossyQuantizer(const IndexedTargetSource& source, int32_t width, Ground ground)
    : CQuantizer(MakeQuantizerTarget(source, width)),
      source_(source),
      colors_(MakeSeenColors(source.tables.generated, GetColors())),
      has_cleared_colors_(colors_ != source.tables.generated),
      transparent_(FindTransparentColorIndex(colors_)),
      follows_(ground != Ground::kNothing),
      shows_through_(ground == Ground::kShownFrame),
      matcher_(colors_.GetColors(), std::max(2, GetGifColorBits(size_t(source.tables.final_table.GetCount())))),
      tolerances_(MakeTolerances(source.settings)),
      shares_(GetDitherPercent(source.settings)),
      errors_(width, false) {
  const CExactColorIndex written(source.tables.final_table);
  for (int entry = source.tables.generated.GetCount(); entry-- > 0;)
    generated_entries_[uint8_t(written.FindIndex(GetColors()[entry]))] = uint8_t(entry);
  if (source.dither_weights)
    amounts_.emplace(GetDitherPercent(source.settings), source.settings.zones[Zone::kDither].floor);
}

void CLossyQuantizer::MapRows(const PixelRows& rows) {
  if (amounts_) {
    MapRowsWith(rows, [this](uint8_t weight) { return PixelShares((*amounts_)[weight]); });
  } else {
    MapRowsWith(rows, [this](uint8_t) -> const FixedShares& { return shares_; });
  }
}

template <class SharesOf>
void CLossyQuantizer::MapRowsWith(const PixelRows& rows, const SharesOf& shares_of) {
  const ColorTable& generated = source_.tables.generated;
  const Past past = follows_ ? ReadPast(rows.rect) : Past();
  const std::vector<uint8_t> loss_weights = ReadLossWeights(rows.rect);

  for (int32_t row = 0; row < rows.GetCount(); ++row) {
    rows.ReportRow(row);
    const std::span<NativeQuad> pixels = rows.Row(row);
    const uint8_t* weights = rows.Weights(row);
    for (auto walk = errors_.StartRow(); walk.More();) {
      const size_t x = size_t(walk.X()), at = size_t(row) * pixels.size() + x;
      const NativeQuad pixel = Settle(pixels[x]);
      const Likeness likeness = follows_ ? past.likeness[at] : Likeness::kDifferent;
      const int shown = follows_ ? generated_entries_[past.indexes[at]] : -1;
      if (Stays(pixel, likeness, shown)) {
        matcher_.Take(shows_through_ ? transparent_ : shown);
        pixels[x] = source_.tables.final_table.GetColor(past.indexes[at]);
        walk.Skip();
      } else if (pixel.alpha == 0 || IsCleared(pixel)) {
        matcher_.Take(transparent_);
        pixels[x] = {};
        walk.Skip();
      } else {
        const int hole = shows_through_ && GetColors()[shown].alpha != 0 ? shown : -1;
        const bool repeats = hole >= 0 && likeness == Likeness::kSameEntry;
        const auto& shares = shares_of(weights ? weights[x] : 255);
        const NativeQuad dithered = ApplyError(pixel, walk.Take(), shares);
        const NativeQuad wanted = IsCleared(dithered) ? pixel : dithered;
        const int64_t loss = tolerances_[loss_weights.empty() ? 255 : loss_weights[at]];
        // Every other colour is seen in a flat area.
        const int64_t tolerance = std::ranges::count(source_.flat_colors, pixel) > 0 ? 1 + loss / 8 : loss;
        const int entry = ChooseEntry(pixel, wanted, tolerance, hole, repeats);
        matcher_.Take(entry == hole ? transparent_ : entry);
        pixels[x] = GetColors()[entry];
        if (repeats && entry == hole) {
          walk.Skip();
        } else {
          const NativeQuad nearest = generated.GetColor(source_.search->FindNearestIndex(wanted));
          DiffuseError(wanted, GetMean(generated.GetColor(entry), nearest), shares, walk);
        }
      }
    }
  }
}

CLossyQuantizer::Past CLossyQuantizer::ReadPast(const GRect& rect) const {
  Past past{CFrameDiffer(source_).CompareWithPrevious(rect), std::vector<uint8_t>(size_t(rect.Area()))};
  source_.animation.previous->result->indexes.ReadPixels(rect, past.indexes.data(), rect.Width());
  return past;
}

std::vector<uint8_t> CLossyQuantizer::ReadLossWeights(const GRect& rect) const {
  if (!source_.lossy_weights) return {};
  std::vector<uint8_t> weights(size_t(rect.Area()));
  source_.lossy_weights->ReadPixels(rect, weights.data(), rect.Width(), 1, Tamarind::EdgeMode::kRepeat);
  return weights;
}

// A pixel that hasn't changed is left to the frame before where that shows through. Elsewhere it must only not come or
// go by the chance of a transparency dither.
bool CLossyQuantizer::Stays(NativeQuad pixel, Likeness likeness, int shown) const {
  return likeness == Likeness::kSamePixel && (shows_through_ || pixel.alpha == 0 || GetColors()[shown].alpha == 0);
}

// Whether the user has made the colour transparent. Neither loss nor dithering changes the shape of that.
bool CLossyQuantizer::IsCleared(NativeQuad color) const {
  return has_cleared_colors_ && GetColors()[source_.search->FindNearestIndex(color)].alpha == 0;
}

// `repeats` when the entry `hole`, which costs a transparent pixel, is as good as the nearest one.
int CLossyQuantizer::ChooseEntry(NativeQuad pixel, NativeQuad wanted, int64_t tolerance, int hole, bool repeats) const {
  if (repeats && matcher_.CanContinueWith(transparent_)) return hole;
  if (const int entry = matcher_.FindContinuation(wanted, tolerance, hole); entry >= 0) return entry;
  if (repeats) return hole;
  const int pinned = source_.search->FindPinnedIndex(pixel);
  const int nearest = pinned >= 0 ? pinned : source_.search->FindNearestIndex(wanted);
  const int entry = matcher_.FindContinuation(source_.tables.generated.GetColor(nearest), tolerance, hole);
  return entry >= 0 ? entry : nearest;
}
