#include "optimise/targets/lossy_quantizer.h"

#include <algorithm>

#include "formats/gif/gif_writer.h"
#include "foundation/parallel.h"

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

// Of what the entry is further off than the nearest one, half is passed on: all of it would come back as noise, which
// costs more than the loss saves, and without any of it areas would lose their colour.
NativeQuad GetMean(NativeQuad entry, NativeQuad nearest) {
  const auto mean = [](int a, int b) { return uint8_t((a + b) / 2); };
  return {mean(entry.blue, nearest.blue), mean(entry.green, nearest.green), mean(entry.red, nearest.red), 255};
}

}  // namespace

CLossyQuantizer::CLossyQuantizer(QuantizerTarget target, const IndexedTargetSource& source)
    : CQuantizer(target),
      source_(source),
      matte_(target.matte),
      dithers_transparency_(target.transparency_dither != nullptr),
      matcher_(source.tables.generated.GetColors(),
               std::max(2, GetGifColorBits(size_t(source.tables.final_table.GetCount())))),
      tolerances_(MakeTolerances(source.settings)),
      shares_(GetDitherPercent(source.settings)),
      errors_(source.region.GetBounds().Width(), false) {
  const std::vector<uint8_t>& map = source.tables.index_map;
  for (size_t entry = map.size(); entry-- > 0;) generated_entries_[map[entry]] = uint8_t(entry);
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
  const int transparent = source_.search->GetTransparentIndex();
  // A table without a transparent entry writes repeated pixels again.
  const bool shows_through = source_.previous && source_.previous->shows_through && transparent >= 0;
  const Repetition repetition = source_.previous ? FindRepetition(rows.rect) : Repetition();
  std::vector<uint8_t> loss_weights(source_.lossy_weights ? size_t(rows.rect.Area()) : 0);
  if (source_.lossy_weights)
    source_.lossy_weights->ReadPixels(rows.rect, loss_weights.data(), rows.rect.Width(), 1,
                                      Tamarind::EdgeMode::kRepeat);

  for (int32_t row = 0; row < rows.GetCount(); ++row) {
    const std::span<NativeQuad> pixels = rows.Row(row);
    const uint8_t* weights = rows.Weights(row);
    for (auto walk = errors_.StartRow(); walk.More();) {
      const size_t x = size_t(walk.X()), at = size_t(row) * pixels.size() + x;
      const NativeQuad pixel = Settle(pixels[x]);
      if (source_.previous && repetition.repeats[at]) {
        const uint8_t index = repetition.indexes[at];
        matcher_.Take(shows_through ? transparent : generated_entries_[index]);
        pixels[x] = source_.tables.final_table.GetColor(index);
        walk.Skip();
      } else if (pixel.alpha == 0) {
        matcher_.Take(transparent);
        pixels[x] = {};
        walk.Skip();
      } else {
        const auto& shares = shares_of(weights ? weights[x] : 255);
        const NativeQuad wanted = ApplyError(pixel, walk.Take(), shares);
        const int entry = ChooseEntry(pixel, wanted, tolerances_[loss_weights.empty() ? 255 : loss_weights[at]]);
        matcher_.Take(entry);
        pixels[x] = GetColors()[entry];
        const NativeQuad nearest = generated.GetColor(source_.search->FindNearestIndex(wanted));
        DiffuseError(wanted, GetMean(generated.GetColor(entry), nearest), shares, walk);
      }
    }
  }
}

CLossyQuantizer::Repetition CLossyQuantizer::FindRepetition(const GRect& rect) const {
  const size_t width = size_t(rect.Width()), size = size_t(rect.Area());
  const ptrdiff_t row_bytes = rect.Width() * ptrdiff_t{sizeof(NativeQuad)};
  std::vector<NativeQuad> now(size), before(size);
  source_.pixels.ReadInterleaved(rect, now.data(), row_bytes);
  source_.previous->pixels.ReadInterleaved(rect, before.data(), row_bytes);

  Repetition result{std::vector<uint8_t>(size), std::vector<uint8_t>(size)};
  source_.previous->indexes.ReadPixels(rect, result.indexes.data(), rect.Width());
  ParallelRows(rect.Height(), rect.Width(), [&](int64_t row) {
    for (size_t at = size_t(row) * width; at < size_t(row + 1) * width; ++at)
      result.repeats[at] = BecomeTheSame(now[at], before[at]);
  });
  return result;
}

bool CLossyQuantizer::BecomeTheSame(NativeQuad a, NativeQuad b) const {
  if (a == b) return true;
  if (dithers_transparency_ && (a.alpha != 255 || b.alpha != 255)) return false;
  return FindEntry(matte_.Apply(a)) == FindEntry(matte_.Apply(b));
}

int CLossyQuantizer::FindEntry(NativeQuad pixel) const {
  if (pixel.alpha == 0) return source_.search->GetTransparentIndex();
  const int pinned = source_.search->FindPinnedIndex(pixel);
  return pinned >= 0 ? pinned : source_.search->FindNearestIndex(pixel);
}

int CLossyQuantizer::ChooseEntry(NativeQuad pixel, NativeQuad wanted, int64_t tolerance) const {
  if (const int entry = matcher_.FindContinuation(wanted, tolerance); entry >= 0) return entry;
  const int pinned = source_.search->FindPinnedIndex(pixel);
  const int nearest = pinned >= 0 ? pinned : source_.search->FindNearestIndex(wanted);
  const int entry = matcher_.FindContinuation(source_.tables.generated.GetColor(nearest), tolerance);
  return entry >= 0 ? entry : nearest;
}
