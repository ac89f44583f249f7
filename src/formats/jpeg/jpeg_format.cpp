#include "formats/jpeg/jpeg_format.h"

#include <algorithm>
#include <array>

#include "formats/jpeg/codec/jpeg_encoder.h"
#include "formats/jpeg/codec_errors.h"
#include "foundation/exceptions.h"
#include "foundation/parallel.h"
#include "imaging/core/image/image.h"
#include "imaging/effects/image_blur.h"
#include "imaging/pixels/tiles/image_tile_array.h"

namespace {

constexpr int kBestQuality = 100;

// The factor on the quantisation steps by quality.
constexpr std::array<float, kBestQuality + 1> kQuantScales = {
    2.4f,   2.31f,  2.21f,  2.12f,   2.02f,  1.93f,   1.84f, 1.74f,   1.65f,  1.55f,   1.46f, 1.44f,   1.43f,
    1.41f,  1.4f,   1.38f,  1.36f,   1.35f,  1.33f,   1.32f, 1.3f,    1.27f,  1.24f,   1.21f, 1.18f,   1.15f,
    1.12f,  1.09f,  1.06f,  1.03f,   1.0f,   0.98f,   0.95f, 0.93f,   0.9f,   0.88f,   0.86f, 0.83f,   0.81f,
    0.78f,  0.76f,  0.73f,  0.7f,    0.68f,  0.66f,   0.63f, 0.6f,    0.57f,  0.55f,   0.53f, 0.5f,    0.49f,
    0.48f,  0.47f,  0.46f,  0.45f,   0.44f,  0.43f,   0.42f, 0.41f,   0.4f,   0.385f,  0.37f, 0.355f,  0.34f,
    0.325f, 0.31f,  0.285f, 0.27f,   0.265f, 0.25f,   0.24f, 0.23f,   0.22f,  0.21f,   0.2f,  0.19f,   0.18f,
    0.17f,  0.16f,  0.15f,  0.1425f, 0.135f, 0.1275f, 0.12f, 0.1125f, 0.105f, 0.0975f, 0.09f, 0.0825f, 0.075f,
    0.07f,  0.065f, 0.06f,  0.055f,  0.05f,  0.045f,  0.04f, 0.035f,  0.03f,  0.025f,
};

// The largest step allowed from a quality on.
struct MaxStep {
  int quality;
  int step;
};
constexpr MaxStep kMaxSteps[] = {{30, 85}, {23, 86}, {19, 87}, {16, 88}, {12, 89}, {10, 90},
                                 {8, 91},  {6, 92},  {4, 93},  {2, 94},  {0, 95}};

QuantScale MakeQuantScale(int quality) {
  constexpr int kCoarseTables = 18;
  QuantScale scale;
  scale.scale = kQuantScales[size_t(quality)];
  // The table holds floats: 1.3 at quality 20 lies below the number 1.3 and keeps the fine tables.
  scale.variant = double(scale.scale) >= 1.3 ? kCoarseTables : 0;
  scale.max_step = std::find_if(std::begin(kMaxSteps), std::end(kMaxSteps), [&](const MaxStep& entry) {
                     return quality >= entry.quality;
                   })->step;
  return scale;
}

// The strips of a layer's pixels on their way into the encoder, several at a time.
class StripReader {
 public:
  StripReader(const Tamarind::ImageTileArray& pixels, const Tamarind::Channel* modulation, GPoint modulation_origin)
      : pixels_(pixels), modulation_(modulation), modulation_origin_(modulation_origin) {}

  void EncodeStrip(JpegEncoder& encoder, int strip, int32_t width, int32_t height) const {
    const int32_t top = strip * encoder.StripHeight();
    const GRect rect = {0, top, width, std::min(top + encoder.StripHeight(), height)};
    const size_t plane = size_t(rect.Area());
    std::vector<uint8_t> samples(plane * (modulation_ ? 4 : 3));
    JpegRows rows;
    rows.row_bytes = width;
    for (int i = 0; i < 3; ++i) {
      uint8_t* start = samples.data() + size_t(i) * plane;
      pixels_.GetChannel(i).ReadPixels(rect, start, width, 1, Tamarind::EdgeMode::kDefault, 255);
      rows.planes[size_t(i)] = start;
    }
    if (modulation_) {
      uint8_t* start = samples.data() + 3 * plane;
      modulation_->ReadPixels(rect.MovedBy(modulation_origin_), start, width, 1, Tamarind::EdgeMode::kDefault, 0);
      rows.modulation = start;
    }
    encoder.EncodeStrip(strip, rows);
  }

 private:
  const Tamarind::ImageTileArray& pixels_;
  const Tamarind::Channel* modulation_;
  GPoint modulation_origin_;
};

}  // namespace

void CJPEGFormat::SetQualityModulation(const Tamarind::Channel& channel, int32_t floor_percent, GPoint origin) {
  modulated_ = true;
  modulation_ = channel;
  floor_percent_ = floor_percent;
  modulation_origin_ = origin;
}

JpegSettings CJPEGFormat::MakeCodecSettings() const {
  const int quality = std::clamp(settings_.quality, 0, kBestQuality);
  const int least_quality = quality * std::clamp(floor_percent_, 0, 100) / 100;
  JpegSettings settings;
  settings.quantization = MakeQuantScale(quality);
  if (!modulated_ && settings.quantization.scale >= 0.5f) settings.sampling[0] = {2, 2};
  if (settings_.optimized || settings_.progressive) settings.tables = JpegTables::kOptimized;
  if (settings_.progressive) settings.progressive_level = quality < 40 ? 1 : quality < 60 ? 2 : 3;
  constexpr float kFinestScale = 1.0f / 16;  // here the first steps are 1, and shrink no further
  settings.modulation_coarseness =
      std::max(kQuantScales[size_t(least_quality)], kFinestScale) / std::max(settings.quantization.scale, kFinestScale);
  settings.segments = MakeSegments();
  return settings;
}

JpegSegments CJPEGFormat::MakeSegments() const {
  JpegSegments segments;
  const auto add = [&](JpegSegment segment) {
    if (!segment.empty()) segments.push_back(std::move(segment));
  };
  // Either EXIF or JFIF comes first, never both.
  if (metadata_.output.add_exif && resources_.Has(ResourceID::kEXIF)) {
    add(MakeExifSegment(resources_.GetData(ResourceID::kEXIF).GetBytes()));
  }
  if (segments.empty()) add(MakeJfifSegment());
  add(MakeSettingsSegment(settings_.quality, GetCaption(), GetCopyright()));
  if (const std::vector<uint8_t> packet = GetXmpPacket(); !packet.empty()) add(MakeXmpSegment(packet));
  if (metadata_.output.extra_flag) add(MakeResourceSegment(resources_));
  if (profile_) {
    for (JpegSegment& segment : MakeProfileSegments(profile_->GetBytes())) add(std::move(segment));
  }
  return segments;
}

void CJPEGFormat::WriteImage(const CImage& image, SWriteStream& stream, LProgressScope& progress, std::string_view) {
  constexpr int kMaxReadableSide = 65500;  // a file has room for more, but common decoders refuse it
  RequireSides(image, kMaxReadableSide);
  const int32_t width = image.GetWidth(), height = image.GetHeight();
  Tamarind::ImageTileArray pixels = GetPixelLayer(image).GetPixels();
  if (settings_.blur_amount > 0) {
    LProgressScope blurring(&progress, 0.3);
    pixels = BlurImageTileArray(pixels, settings_.blur_amount, image.GetBounds(), &blurring);
  }
  WithCodecErrors([&] {
    JpegEncoder encoder(width, height, 3, MakeCodecSettings());
    const StripReader reader(pixels, modulated_ ? &modulation_ : nullptr, modulation_origin_);
    LProgressScope encoding(&progress, 0.6);
    const auto encode = [&](int64_t strip) { reader.EncodeStrip(encoder, int(strip), width, height); };
    ParallelRows(encoder.StripCount(), int64_t{width} * encoder.StripHeight(), encode,
                 [&](double done) { encoding.SetProgress(done); });
    encoding.SetProgress(1);
    LProgressScope coding(&progress);
    stream.WriteBytes(encoder.Finish([&](double done) { coding.SetProgress(done); }));
    coding.SetProgress(1);
  });
}
