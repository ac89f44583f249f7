#include "optimise/dither/diffusion_quantizer.h"

#include <utility>

CDiffusionQuantizer::CDiffusionQuantizer(QuantizerTarget target, std::shared_ptr<const CNearestColorCache> search,
                                         int32_t width, int percent, bool serpentine)
    : CQuantizer(std::move(target)), search_(std::move(search)), shares_(percent), errors_(width, serpentine) {}

template <class Search, class SharesOf>
void CDiffusionQuantizer::DiffuseRows(const PixelRows& rows, const Search& search, const SharesOf& shares_of) {
  const ColorTable& table = search.GetColorTable();
  for (int32_t row = 0; row < rows.GetCount(); ++row) {
    rows.ReportRow(row);
    const std::span<NativeQuad> pixels = rows.Row(row);
    const uint8_t* weights = rows.Weights(row);
    for (auto walk = errors_.StartRow(); walk.More();) {
      const size_t x = size_t(walk.X());
      const NativeQuad pixel = Settle(pixels[x]);
      if (pixel.alpha == 0) {
        pixels[x] = {};
        walk.Skip();
      } else if (const int pinned = search.FindPinnedIndex(pixel); pinned >= 0) {
        pixels[x] = GetColors()[pinned];
        walk.Skip();
      } else {
        const auto& shares = shares_of(weights ? weights[x] : 255);
        const NativeQuad wanted = ApplyError(pixel, walk.Take(), shares);
        const int index = search.FindNearestIndex(wanted);
        pixels[x] = GetColors()[index];
        DiffuseError(wanted, table.GetColor(index), shares, walk);
      }
    }
  }
}

void CDiffusionQuantizer::MapRows(const PixelRows& rows) {
  DiffuseRows(rows, *search_, [this](uint8_t) -> const FixedShares& { return shares_; });
}

void CVariableDiffusionQuantizer::MapRows(const PixelRows& rows) {
  DiffuseRows(rows, *search_, [this](uint8_t weight) { return PixelShares(amounts_[weight]); });
}

void CFastDiffusionQuantizer::MapRows(const PixelRows& rows) {
  struct Lookup {
    const CInverseColorMap& map;

    const ColorTable& GetColorTable() const { return map.GetColorTable(); }
    int FindPinnedIndex(NativeQuad) const { return -1; }
    int FindNearestIndex(NativeQuad color) const { return map.FindIndex(color); }
  };
  DiffuseRows(rows, Lookup{*map_}, [this](uint8_t) -> const FixedShares& { return shares_; });
}
