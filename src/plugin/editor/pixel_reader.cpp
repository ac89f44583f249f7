#include "plugin/editor/pixel_reader.h"

#include <algorithm>
#include <array>
#include <span>
#include <vector>

#include "foundation/exceptions.h"
#include "foundation/regions/grect_tile_iterator.h"
#include "framework/core/editor/host_errors.h"
#include "framework/core/progress_scope.h"
#include "imaging/pixels/colors/rgb_color_space.h"
#include "imaging/pixels/tiles/image_tile.h"
#include "plugin/editor/host_suites.h"

using Tamarind::ImageTile;
using Tamarind::ImageTileArray;
using Tamarind::RGBColorSpace;

namespace {

enum Plane { kRed, kGreen, kBlue };

VDRect ToHostRect(const GRect& rect) {
  return {.top = rect.top, .left = rect.left, .bottom = rect.bottom, .right = rect.right};
}

VDPixelMemory DescribeMemory(void* data, ptrdiff_t row_bytes, int column_bytes) {
  return {.data = data, .row_bits = row_bytes * 8, .column_bits = column_bytes * 8, .bit_offset = 0, .depth = 8};
}

// Pieces that are stored as a whole.
GRectTileIterator WalkTiles(const GRect& bounds) {
  return {bounds, Tamarind::Channel::kTileSize, Tamarind::Channel::kTileSize};
}

[[noreturn]] void ThrowMissingPixels() {
  NanoTrellis::ThrowOperationFailedText(
      "$$$/Err/Trimwell/MissingPixels=The editor did not hand over all pixels of the document.");
}

// Looks every byte of a plane up in a table of 256.
void MapPlane(std::span<const uint8_t> source, uint8_t* destination, const uint8_t* table) {
  std::ranges::transform(source, destination, [table](uint8_t value) { return table[value]; });
}

// The editor hands the samples of a deep document over in 8 bits like any other.
int32_t WithoutDepth(int32_t image_mode) {
  switch (image_mode) {
    case kVDImageModeGray16:
      return kVDImageModeGray;
    case kVDImageModeRGB16:
      return kVDImageModeRGB;
    case kVDImageModeLab16:
      return kVDImageModeLab;
    case kVDImageModeCMYK16:
      return kVDImageModeCMYK;
    default:
      return image_mode;
  }
}

NativeQuad GetCheckerColor(int32_t x, int32_t y) {
  constexpr int kSquareShift = 3;  // 8 pixels; shifting rounds down on both sides of 0
  const bool is_red = ((x >> kSquareShift) + (y >> kSquareShift)) % 2 == 0;
  return NativeQuad::FromNumber(is_red ? 0xFFFF0000 : 0xFFFFFFFF);
}

// Gives every pixel of `area` its colour; `pixels` are the rows of `rect`, which holds the area.
template <class GetColor>
void FillRows(const GRect& area, const GRect& rect, NativeQuad* pixels, ptrdiff_t row_bytes, GetColor get_color) {
  for (int32_t y = area.top; y < area.bottom; ++y) {
    auto* row = reinterpret_cast<NativeQuad*>(reinterpret_cast<uint8_t*>(pixels) + (y - rect.top) * row_bytes);
    for (int32_t x = area.left; x < area.right; ++x) row[x - rect.left] = get_color(x, y);
  }
}

}  // namespace

// Fills tiles with the colours of one frame, whatever mode the document is in.
class PixelReader::FrameSource {
 public:
  FrameSource(const PixelReader& reader, int32_t frame)
      : reader_(reader),
        record_(reader.record_),
        animation_(reader.animation_),
        mode_(WithoutDepth(record_.image_mode)),
        frame_(frame) {}

  // The tile holds until the next call.
  ImageTile ReadTile(const GRect& area) {
    memory_.resize(std::max(memory_.size(), ImageTile::GetByteSize(area, RGBColorSpace::Instance(), true)));
    ImageTile tile(area, RGBColorSpace::Instance(), true, memory_.data());
    FillTile(tile);
    return tile;
  }

 private:
  void FillTile(ImageTile& tile) {
    switch (mode_) {
      case kVDImageModeBitmap:
        return FillFromBitmap(tile);
      case kVDImageModeGray:
        ReadPlane(kVDChannelBlack, tile, kRed);
        std::ranges::copy(GetPlane(tile, kRed), tile.GetPlane(kGreen));
        std::ranges::copy(GetPlane(tile, kRed), tile.GetPlane(kBlue));
        return ReadTransparency(tile);
      case kVDImageModeIndexed:
        return FillFromIndexes(tile);
      case kVDImageModeRGB:
        for (int plane : {kRed, kGreen, kBlue}) ReadPlane(kVDChannelRed + plane, tile, plane);
        return ReadTransparency(tile);
      case kVDImageModeCMYK:
        return FillConverted(tile, kVDColorSpaceCMYK, 0,
                             {kVDChannelCyan, kVDChannelMagenta, kVDChannelYellow, kVDChannelBlack});
      case kVDImageModeDuotone:
        ReadPlane(kVDChannelDuotone, tile, kRed);
        MapThroughPalette(tile);
        return ReadTransparency(tile);
      case kVDImageModeLab:
        return FillConverted(tile, kVDColorSpaceLab, 1, {kVDChannelLightness, kVDChannelA, kVDChannelB});
      default:
        return FillChequered(tile);
    }
  }

  static void FillChequered(ImageTile& tile) {
    const GRect area = tile.GetBounds();
    std::ranges::fill(GetPlane(tile, kRed), uint8_t{255});
    uint8_t* green = tile.GetPlane(kGreen);
    for (int32_t y = area.top; y < area.bottom; ++y)
      for (int32_t x = area.left; x < area.right; ++x) *green++ = GetCheckerColor(x, y).green;
    std::ranges::copy(GetPlane(tile, kGreen), tile.GetPlane(kBlue));
    tile.SetMaskOpaque();
  }

  static std::span<uint8_t> GetPlane(ImageTile& tile, int plane) {
    return {tile.GetPlane(plane), size_t(tile.GetBounds().Area())};
  }

  // Editors give the frames of an animation only in the modes that have colour channels.
  bool ReadsFrames() const {
    return animation_ && (mode_ == kVDImageModeGray || mode_ == kVDImageModeRGB || mode_ == kVDImageModeCMYK ||
                          mode_ == kVDImageModeLab);
  }

  VDChannelPort FindPort(int32_t channel_type) const {
    VDChannelPort port = nullptr;
    for (const VDChannel* channel = record_.document->composite; channel; channel = channel->next)
      if (channel->type == channel_type) port = channel->port;
    return port;
  }

  void ReadSamples(int32_t channel_type, const GRect& area, const VDPixelMemory& memory) const {
    VDRect written = {};
    if (ReadsFrames()) {
      const VDRect host_area = ToHostRect(area);
      CheckHostError(animation_->ReadFramePixels(frame_, channel_type, &host_area, &memory, &written));
    } else {
      const VDChannelPort port = FindPort(channel_type);
      if (!port) ThrowMissingPixels();
      reader_.ReadFromPort(port, area, memory, written);
    }
    if (GRect{written.left, written.top, written.right, written.bottom} != area) ThrowMissingPixels();
  }

  void ReadPlane(int32_t channel_type, ImageTile& tile, int plane) const {
    ReadSamples(channel_type, tile.GetBounds(), DescribeMemory(tile.GetPlane(plane), tile.GetRowBytes(), 1));
  }

  void ReadTransparency(ImageTile& tile) const {
    tile.SetMaskOpaque();
    const VDPixelMemory memory = DescribeMemory(tile.GetMask(), tile.GetRowBytes(), 1);
    VDRect written = {};
    if (ReadsFrames()) {  // writes nothing for an opaque frame
      const VDRect area = ToHostRect(tile.GetBounds());
      CheckHostError(animation_->ReadFramePixels(frame_, kVDChannelTransparency, &area, &memory, &written));
    } else if (const VDChannel* transparency = record_.document->transparency) {
      reader_.ReadFromPort(transparency->port, tile.GetBounds(), memory, written);
    }
  }

  void FillFromBitmap(ImageTile& tile) const {
    ReadPlane(kVDChannelBitmap, tile, kRed);
    std::ranges::replace_if(
        GetPlane(tile, kRed), [](uint8_t sample) { return sample != 0; }, uint8_t{255});
    std::ranges::copy(GetPlane(tile, kRed), tile.GetPlane(kGreen));
    std::ranges::copy(GetPlane(tile, kRed), tile.GetPlane(kBlue));
    tile.SetMaskOpaque();
  }

  void FillFromIndexes(ImageTile& tile) const {
    ReadPlane(kVDChannelIndex, tile, kRed);
    std::array<uint8_t, 256> opacity;
    opacity.fill(255);
    if (record_.transparent_index >= 0 && record_.transparent_index < 256)
      opacity[size_t(record_.transparent_index)] = 0;
    MapPlane(GetPlane(tile, kRed), tile.GetMask(), opacity.data());
    MapThroughPalette(tile);
  }

  // The red plane holds the indexes, so that it comes last.
  void MapThroughPalette(ImageTile& tile) const {
    const std::span<const uint8_t> indexes = GetPlane(tile, kRed);
    MapPlane(indexes, tile.GetPlane(kBlue), record_.indexed_blue);
    MapPlane(indexes, tile.GetPlane(kGreen), record_.indexed_green);
    MapPlane(indexes, tile.GetPlane(kRed), record_.indexed_red);
  }

  // Reads colours of another model, whose components begin at a certain byte of four, and has the editor convert them.
  void FillConverted(ImageTile& tile, int32_t space, size_t first_component,
                     std::initializer_list<int32_t> channel_types) {
    const size_t count = size_t(tile.GetBounds().Area());
    colors_.resize(count);
    uint8_t* component = &colors_[0].components[first_component];
    for (int32_t type : channel_types) {
      ReadSamples(type, tile.GetBounds(),
                  DescribeMemory(component++, tile.GetWidth() * ptrdiff_t{sizeof(VDColor8)}, sizeof(VDColor8)));
    }
    CheckHostError(GetColorSpaceSuite()->Convert8(space, kVDColorSpaceRGB, colors_.data(), int64_t(count)));
    for (int plane : {kRed, kGreen, kBlue}) {
      std::ranges::transform(colors_, tile.GetPlane(plane),
                             [=](const VDColor8& color) { return color.components[plane + 1]; });
    }
    ReadTransparency(tile);
  }

  const PixelReader& reader_;
  const VDExportRecord& record_;
  const VDAnimationSuite* animation_;
  int32_t mode_;
  int32_t frame_;
  std::vector<uint8_t> memory_;
  std::vector<VDColor8> colors_;
};

bool IsExportableMode(int32_t image_mode) {
  switch (image_mode) {
    case kVDImageModeBitmap:
    case kVDImageModeGray:
    case kVDImageModeIndexed:
    case kVDImageModeRGB:
    case kVDImageModeCMYK:
    case kVDImageModeDuotone:
    case kVDImageModeLab:
      return true;
    default:
      return false;
  }
}

ImageTileArray PixelReader::ReadFrame(int32_t frame, LProgressScope& progress) const {
  const GRect bounds = GetBounds();
  ImageTileArray pixels(bounds, RGBColorSpace::Instance(), 255, 255, true);
  FrameSource source(*this, frame);
  for (GRectTileIterator area = WalkTiles(bounds); area.More(); area.Next()) {
    const ImageTile tile = source.ReadTile(*area);
    pixels.WriteTile(tile.IsMaskFilledWith(255) ? tile.WithoutMask() : tile);  // what is opaque takes no memory
    progress.SetProgress(double((*area).bottom) / bounds.bottom);
  }
  return pixels;
}

Tamarind::Channel PixelReader::ReadPlane(VDChannelPort port, LProgressScope& progress) const {
  const GRect bounds = GetBounds();
  Tamarind::Channel channel(bounds);
  std::vector<uint8_t> memory;
  for (GRectTileIterator area = WalkTiles(bounds); area.More(); area.Next()) {
    const int32_t width = (*area).Width();
    memory.assign(size_t((*area).Area()), 0);  // for what the editor doesn't fill
    ReadChannelRows(port, *area, memory.data(), width);
    channel.WritePixels(*area, memory.data(), width);
    progress.SetProgress(double((*area).bottom) / bounds.bottom);
  }
  return channel;
}

void PixelReader::ReadRGBARows(int32_t frame, const GRect& rect, NativeQuad* pixels, ptrdiff_t row_bytes) const {
  FrameSource source(*this, frame);
  for (GRectTileIterator area = WalkTiles(rect); area.More(); area.Next()) {
    const ImageTile tile = source.ReadTile(*area);
    const GRect part = *area;
    FillRows(part, rect, pixels, row_bytes, [&](int32_t x, int32_t y) {
      const ptrdiff_t at = (y - part.top) * tile.GetRowBytes() + x - part.left;
      return NativeQuad{tile.GetPlane(kBlue)[at], tile.GetPlane(kGreen)[at], tile.GetPlane(kRed)[at],
                        tile.GetMask()[at]};
    });
  }
}

void PixelReader::ReadChannelRows(VDChannelPort port, const GRect& rect, uint8_t* samples, ptrdiff_t row_bytes) const {
  VDRect written = {};
  ReadFromPort(port, rect, DescribeMemory(samples, row_bytes, 1), written);
}

void PixelReader::ReadCheckerRows(const GRect& rect, NativeQuad* pixels, ptrdiff_t row_bytes) {
  FillRows(rect, rect, pixels, row_bytes, GetCheckerColor);
}

void PixelReader::ReadFromPort(VDChannelPort port, const GRect& area, const VDPixelMemory& memory,
                               VDRect& written) const {
  const VDRect document = ToHostRect(GetBounds());
  const VDScaling unscaled = {document, document};
  const VDRect host_area = ToHostRect(area);
  CheckHostError(record_.channels->ReadPixels(port, &unscaled, &host_area, &memory, &written));
}
