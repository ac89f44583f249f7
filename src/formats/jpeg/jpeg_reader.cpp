#include "formats/jpeg/jpeg_reader.h"

#include <algorithm>

#include "formats/jpeg/codec_errors.h"
#include "formats/jpeg/jpeg_segments.h"
#include "foundation/exceptions.h"
#include "foundation/parallel.h"
#include "imaging/core/image/image.h"

namespace {

// Inks are stored inverted. The three colours lose a share of the black; this is no exact conversion.
void ConvertInvertedCMYK(std::span<uint8_t* const> planes, size_t count) {
  for (size_t i = 0; i < count; ++i) {
    const int black = (255 - planes[3][i]) * 2 / 5;
    for (int c = 0; c < 3; ++c) planes[c][i] = uint8_t(std::max(planes[c][i] - black, 0));
  }
}

}  // namespace

void JpegReader::ReadHeader() {
  SReadStream& source = GetSource();
  file_ = source.ReadBlock(source.GetRemaining());
  WithCodecErrors([&] {
    decoder_.emplace(file_);
    JpegRecords records = ReadJpegSegments(decoder_->GetSegments());
    caption_ = records.caption;
    copyright_ = records.copyright;
    resources_ = records.resources;
    has_metadata_ = records.has_metadata;
    quality_ = records.quality.value_or(quality_);
    profile_ = records.profile;
  });
  width_ = decoder_->GetPicture().width;
  height_ = decoder_->GetPicture().height;
}

void JpegReader::ReadImage(CImage& image, LProgressScope& progress) {
  // The profile describes the colours of the file, which are gone when others are made of them.
  if (decoder_->GetPicture().components.size() != 3) profile_ = nullptr;
  Tamarind::ImageTileArray pixels(image.GetBounds(), image.GetColorSpace(), 255, 255, true);
  DecodeIntoTiles(pixels, progress);
  AddLayer(image, pixels);
}

void JpegReader::DecodeIntoTiles(Tamarind::ImageTileArray& tiles, LProgressScope& progress) {
  if (!decoder_) NanoTrellis::ThrowNullPointerException();
  WithCodecErrors([&] {
    LProgressScope reading(&progress, 0.5);
    decoder_->ReadScans([&](double done) { reading.SetProgress(done); });
  });
  if (tiles.HasAlpha()) tiles.MakeAlphaOpaque();
  LProgressScope writing(&progress);
  WritePixels(tiles, writing);
}

void JpegReader::WritePixels(Tamarind::ImageTileArray& tiles, LProgressScope& progress) const {
  constexpr int kBatchPixels = 1 << 20;  // decoded side by side, between two chances to cancel
  const JpegPicture& picture = decoder_->GetPicture();
  const int batch = std::min(1 + kBatchPixels / (picture.StripHeight() * width_), picture.StripCount());
  const size_t components = picture.components.size();
  const size_t strip_size = size_t(picture.StripHeight()) * size_t(width_);
  std::vector<std::vector<uint8_t>> planes(components, std::vector<uint8_t>(strip_size * size_t(batch)));
  for (int first = 0; first < picture.StripCount(); first += batch) {
    const int count = std::min(batch, picture.StripCount() - first);
    ParallelRows(count, int64_t(strip_size), [&](int64_t strip) {
      std::vector<uint8_t*> rows;
      for (std::vector<uint8_t>& plane : planes) rows.push_back(plane.data() + size_t(strip) * strip_size);
      picture.DecodeStrip(first + int(strip), rows, width_);
      if (components == 4) ConvertInvertedCMYK(rows, strip_size);
    });
    const int32_t top = first * picture.StripHeight();
    const GRect rect = {0, top, width_, std::min(top + count * picture.StripHeight(), height_)};
    for (int color = 0; color < 3; ++color)
      tiles.GetChannel(color).WritePixels(rect, planes[components < 3 ? 0 : size_t(color)].data(), width_);
    progress.SetProgress(double(rect.bottom) / height_);
  }
}

CFileFormatInfo JpegReader::DescribeFile() const {
  CFileFormatInfo info = MakeInfo(FileFormat::kJPEG);
  info.settings.quality = quality_;
  info.settings.progressive = decoder_ && decoder_->IsProgressive();
  info.settings.embed_icc_profile = HasColorProfile();
  return info;
}
