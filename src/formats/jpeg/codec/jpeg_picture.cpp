#include "formats/jpeg/codec/jpeg_picture.h"

#include <algorithm>
#include <array>

#include "formats/jpeg/codec/jpeg_dct.h"
#include "foundation/rounding.h"

namespace {

constexpr int kPieceWidth = 256;  // small enough for the processor's cache

// One component of a piece of a strip: samples around 0.
class ComponentPiece {
 public:
  ComponentPiece(const JpegPicture::Component& component, McuShare largest)
      : component_(component), largest_(largest), samples_(size_t(kPieceWidth * kBlockSize * component.share.rows)) {
    for (int x = 0; x < kPieceWidth; ++x) sources_[x] = uint8_t(x * component.share.columns / largest.columns);
  }

  void Fill(int strip, int first_mcu, int mcus) {
    if (!component_.dequantizer) return;
    const McuShare share = component_.share;
    for (int row = 0; row < share.rows; ++row)
      for (int column = 0; column < mcus * share.columns; ++column) {
        alignas(32) float block[kBlockArea];
        component_.dequantizer->Dequantize(
            component_.blocks.Block(strip * share.rows + row, first_mcu * share.columns + column), block);
        InverseDct(block);
        // Before the colours are converted, as the standard has it: it shows at the edges of strong colours.
        for (float& sample : block) sample = std::clamp(sample, -128.0f, 127.0f);
        float* out = samples_.data() + row * kBlockSize * kPieceWidth + column * kBlockSize;
        for (int y = 0; y < kBlockSize; ++y) std::copy_n(block + y * kBlockSize, kBlockSize, out + y * kPieceWidth);
      }
  }

  // The samples of a row of pixels; a smaller component repeats its own.
  const float* GetRow(int y, int width) {
    const float* row = samples_.data() + y * component_.share.rows / largest_.rows * kPieceWidth;
    if (component_.share.columns == largest_.columns) return row;
    for (int x = 0; x < width; ++x) stretched_[x] = row[sources_[x]];
    return stretched_.data();
  }

 private:
  const JpegPicture::Component& component_;
  const McuShare largest_;
  std::vector<float> samples_;
  std::array<uint8_t, kPieceWidth> sources_;
  std::array<float, kPieceWidth> stretched_;
};

uint8_t ToSample(float value) { return uint8_t(std::clamp(value + 128.5f, 0.0f, 255.0f)); }

void ConvertSamples(const float* samples, int width, uint8_t* __restrict out) {
  for (int i = 0; i < width; ++i) out[i] = ToSample(samples[i]);
}

void ConvertYCbCr(const float* y, const float* cb, const float* cr, int width, uint8_t* __restrict red,
                  uint8_t* __restrict green, uint8_t* __restrict blue) {
  for (int i = 0; i < width; ++i) {
    red[i] = ToSample(y[i] + 1.402f * cr[i]);
    green[i] = ToSample(y[i] - 0.344136f * cb[i] - 0.714136f * cr[i]);
    blue[i] = ToSample(y[i] + 1.772f * cb[i]);
  }
}

void Complement(uint8_t* samples, int width) {
  for (int i = 0; i < width; ++i) samples[i] = uint8_t(255 - samples[i]);
}

void ConvertRow(JpegColors colors, std::span<const float* const> samples, int width, std::span<uint8_t* const> out) {
  size_t next = 0;
  if (colors != JpegColors::kAsStored) {
    ConvertYCbCr(samples[0], samples[1], samples[2], width, out[0], out[1], out[2]);
    next = 3;
  }
  if (colors == JpegColors::kYCCK)
    for (size_t i = 0; i < next; ++i) Complement(out[i], width);
  for (; next < samples.size(); ++next) ConvertSamples(samples[next], width, out[next]);
}

}  // namespace

void JpegPicture::DecodeStrip(int strip, std::span<uint8_t* const> planes, ptrdiff_t row_bytes) const {
  const int strip_height = std::min(StripHeight(), height - strip * StripHeight());
  const int mcu_width = kBlockSize * largest.columns;
  const int piece_mcus = kPieceWidth / mcu_width;
  std::vector<ComponentPiece> pieces;
  for (const Component& component : components) pieces.emplace_back(component, largest);

  for (int first_mcu = 0; first_mcu * mcu_width < width; first_mcu += piece_mcus) {
    const int left = first_mcu * mcu_width, piece_width = std::min(piece_mcus * mcu_width, width - left);
    for (ComponentPiece& piece : pieces) piece.Fill(strip, first_mcu, DivideUp(piece_width, mcu_width));
    for (int y = 0; y < strip_height; ++y) {
      std::array<const float*, kMaxJpegComponents> samples;
      std::array<uint8_t*, kMaxJpegComponents> out;
      for (size_t i = 0; i < pieces.size(); ++i) {
        samples[i] = pieces[i].GetRow(y, piece_width);
        out[i] = planes[i] + y * row_bytes + left;
      }
      ConvertRow(colors, std::span(samples).first(pieces.size()), piece_width, std::span(out).first(pieces.size()));
    }
  }
}
