#include "formats/png/png_reader.h"

#include <algorithm>

#include "foundation/exceptions.h"
#include "foundation/png/png_row_reader.h"
#include "foundation/text/encoding_mapper.h"
#include "foundation/text/native_text.h"
#include "imaging/core/image/image.h"
#include "platform/text/text_bytes.h"
#include "platform/text/text_cutting.h"

namespace {

constexpr const char* kBadFile = "$$$/Err/Coppice/PNGFormat/BadPNGFile=The PNG file could not be parsed.";

[[noreturn]] void FailFile() { NanoTrellis::ThrowOperationFailedText(kBadFile); }

}  // namespace

void PngReader::ReadHeader() {
  std::array<uint8_t, kPngSignature.size()> signature;
  GetSource().ReadBytes(signature);
  if (signature != kPngSignature) {
    NanoTrellis::ThrowOperationFailedText(
        "$$$/Err/Coppice/PNGFormat/BadPNGSignature=The internal file signature is incorrect.");
  }
  const Chunk chunk = ReadChunkStart();
  if (chunk.type != "IHDR" || chunk.size != 13) FailFile();
  const std::vector<uint8_t> header = ReadData(chunk);
  const uint32_t width = LoadBig<uint32_t>(header.data()), height = LoadBig<uint32_t>(header.data() + 4);
  if (width == 0 || height == 0 || std::max(width, height) > uint32_t(kMaxImageSide)) FailFile();
  SetSize(width, height);

  bit_depth_ = header[8];
  const uint8_t type = header[9], interlace = header[12];
  const bool packed = bit_depth_ == 1 || bit_depth_ == 2 || bit_depth_ == 4;
  const bool may_be_packed = type == uint8_t(PngColorType::kGray) || type == uint8_t(PngColorType::kPalette);
  if (!(packed && may_be_packed) && bit_depth_ != 8 && bit_depth_ != 16) {
    NanoTrellis::ThrowOperationFailedText(
        "$$$/Err/Coppice/PNGFormat/BadPNGBitDepth=The image has an invalid bit depth.");
  }
  if (interlace > 1) {
    NanoTrellis::ThrowOperationFailedText(
        "$$$/Err/Coppice/PNGFormat/BadPNGInterlace=The image has an unknown interlace type.");
  }
  picture_ = {width_, height_, PngColorType(type), interlace == 1};
  if (type > uint8_t(PngColorType::kRGBA) || picture_.GetPixelBytes() == 0) FailFile();
  if (picture_.color_type == PngColorType::kPalette && bit_depth_ > 8) FailFile();
}

PngReader::Chunk PngReader::ReadChunkStart() {
  const uint32_t size = GetSource().ReadULong();
  if (size > 0x7FFFFFFF) FailFile();
  return {GetSource().ReadText(4), size};
}

std::vector<uint8_t> PngReader::ReadData(const Chunk& chunk) {
  std::vector<uint8_t> data = GetSource().ReadBlock(chunk.size);
  GetSource().Skip(4);  // the checksum: what can be read is shown
  return data;
}

PngReader::Chunk PngReader::ReadRecords() {
  for (;;) {
    Chunk chunk = ReadChunkStart();
    if (chunk.type == "IDAT") return chunk;
    const std::vector<uint8_t> data = ReadData(chunk);
    if (chunk.type == "PLTE") ReadPalette(data);
    if (chunk.type == "tRNS") ReadTransparency(data);
    if (chunk.type == "tEXt") ReadText(data);
    if (chunk.type == "iTXt") ReadInternationalText(data);
  }
}

// Only the first palette counts.
void PngReader::ReadPalette(const std::vector<uint8_t>& data) {
  if (!colors_.IsEmpty()) return;
  if (data.size() / 3 > ColorTable::kMaxCount) FailFile();
  for (size_t i = 0; i + 3 <= data.size(); i += 3)
    colors_.Append({.blue = data[i + 2], .green = data[i + 1], .red = data[i], .alpha = 255});
}

void PngReader::ReadTransparency(const std::vector<uint8_t>& data) {
  if (picture_.color_type != PngColorType::kPalette) return;
  const int count = int(std::min<size_t>(data.size(), size_t(colors_.GetCount())));
  for (int i = 0; i < count; ++i) {
    NativeQuad color = colors_.GetColor(i);
    color.alpha = data[size_t(i)];
    colors_.SetColor(i, color);
  }
}

void PngReader::ReadText(const std::vector<uint8_t>& data) {
  std::string_view rest = platform::AsText(data);
  const std::string_view keyword = platform::TakeUpTo(rest, '\0');
  for (const auto& [known, text] : {std::pair(kPngCaptionKeyword, &caption_), {kPngCopyrightKeyword, &copyright_}}) {
    if (keyword != known) continue;
    if (text->IsEmpty()) *text = MacRomanToWString(rest);
    has_metadata_ = true;
  }
}

// These texts go before the others, since they hold every character.
void PngReader::ReadInternationalText(const std::vector<uint8_t>& data) {
  std::string_view rest = platform::AsText(data);
  const std::string_view keyword = platform::TakeUpTo(rest, '\0');
  const bool compressed = rest.empty() || rest.front() != 0;
  if (compressed || rest.size() < 2) return;
  rest.remove_prefix(2);           // with the method of compression
  platform::TakeUpTo(rest, '\0');  // language
  platform::TakeUpTo(rest, '\0');  // keyword in that language
  if (keyword == kPngXmpKeyword) {
    resources_.Set(ResourceID::kXMP, VMBuffer(std::span(data).last(rest.size())));
    has_metadata_ = true;
  }
  for (const auto& [known, text] :
       {std::pair(kPngDescriptionKeyword, &caption_), {kPngCopyrightKeyword, &copyright_}}) {
    if (keyword != known) continue;
    *text = UnicodeStringFromNative(platform::TakeUpTo(rest, '\0'));
    has_metadata_ = true;
  }
}

std::vector<uint8_t> PngReader::ReadPictureData(Chunk chunk) {
  std::vector<uint8_t> data;
  for (; chunk.type == "IDAT"; chunk = ReadChunkStart()) {
    const std::vector<uint8_t> piece = ReadData(chunk);
    data.insert(data.end(), piece.begin(), piece.end());
  }
  return data;
}

size_t PngReader::GetRowBytes(int32_t pixels) const {
  return (size_t(pixels) * picture_.GetPixelBytes() * bit_depth_ + 7) / 8;
}

void PngReader::ReadImage(CImage& image, LProgressScope& progress) {
  const std::vector<uint8_t> data = ReadPictureData(ReadRecords());
  PngRowReader rows(data, height_, GetRowBytes(width_), std::max<size_t>(1, GetRowBytes(1)), kBadFile);

  // The passes of an interlaced picture each fill gaps all over it; other pictures are done band by band.
  const int32_t band_height = picture_.interlaced ? height_ : std::min(height_, Tamarind::Channel::kTileSize);
  std::vector<NativeQuad> band(size_t(band_height) * size_t(width_));
  Tamarind::ImageTileArray pixels(image.GetBounds(), image.GetColorSpace(), 255, 255, true);
  std::vector<uint8_t> samples;
  const std::vector<PngScanline> lines = ListScanlines(width_, height_, picture_.interlaced);
  for (size_t i = 0; i < lines.size(); ++i) {
    const PngScanline& line = lines[i];
    UnpackSamples(rows.Read(line.pass, GetRowBytes(line.pixels)), samples);
    PlacePixels(samples.data(), line, band.data() + size_t(line.row % band_height) * size_t(width_));
    if (i + 1 == lines.size() || (!picture_.interlaced && line.row % band_height == band_height - 1)) {
      const int32_t top = line.row / band_height * band_height;
      pixels.WriteInterleaved({0, top, width_, std::min(top + band_height, height_)}, band.data(),
                              ptrdiff_t(width_) * ptrdiff_t(sizeof(NativeQuad)));
    }
    progress.SetProgress(double(i + 1) / double(lines.size()));
  }
  AddLayer(image, pixels);
}

// One byte a sample. Grey levels of fewer bits are spread over the whole range, indexes stay.
void PngReader::UnpackSamples(const std::vector<uint8_t>& row, std::vector<uint8_t>& samples) const {
  if (bit_depth_ == 8) {
    samples = row;
  } else if (bit_depth_ == 16) {
    samples.resize(row.size() / 2);
    for (size_t i = 0; i < samples.size(); ++i) samples[i] = row[2 * i];
  } else {
    const int most = (1 << bit_depth_) - 1, scale = picture_.color_type == PngColorType::kGray ? 255 / most : 1;
    samples.resize(row.size() * 8 / bit_depth_);
    for (size_t i = 0; i < samples.size(); ++i) {
      const size_t bit = i * bit_depth_;
      samples[i] = uint8_t((row[bit / 8] >> (8 - bit_depth_ - bit % 8) & size_t(most)) * size_t(scale));
    }
  }
}

void PngReader::PlacePixels(const uint8_t* samples, const PngScanline& line, NativeQuad* row) const {
  const size_t count = picture_.GetPixelBytes();
  const auto place = [&](const auto& make_pixel) {
    NativeQuad* pixel = row + line.pass->first_column;
    for (int32_t i = 0; i < line.pixels; ++i, pixel += line.pass->column_step) *pixel = make_pixel(samples + i * count);
  };
  switch (picture_.color_type) {
    case PngColorType::kPalette:
      return place([&](const uint8_t* index) { return colors_.GetColor(*index); });
    case PngColorType::kGray:
      return place([](const uint8_t* gray) { return NativeQuad{*gray, *gray, *gray, 255}; });
    case PngColorType::kGrayAlpha:
      return place([](const uint8_t* gray) { return NativeQuad{*gray, *gray, *gray, gray[1]}; });
    case PngColorType::kRGB:
      return place([](const uint8_t* rgb) { return NativeQuad{rgb[2], rgb[1], rgb[0], 255}; });
    case PngColorType::kRGBA:
      return place([](const uint8_t* rgba) { return NativeQuad{rgba[2], rgba[1], rgba[0], rgba[3]}; });
  }
}

CFileFormatInfo PngReader::DescribeFile() const {
  const bool indexed = picture_.color_type == PngColorType::kPalette;
  CFileFormatInfo info = MakeInfo(indexed ? FileFormat::kPNG8 : FileFormat::kPNG24);
  info.settings.interlaced = picture_.interlaced;
  if (indexed) {
    info.settings.reduction_algorithm = ReductionAlgorithm::kCustom;
    info.settings.color_table = colors_;
  }
  return info;
}
