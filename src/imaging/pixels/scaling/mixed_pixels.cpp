#include "imaging/pixels/scaling/mixed_pixels.h"

MixedPixels::MixedPixels(const PixelPlane& plane, Background background)
    : channels_(PlanesToChannels(plane)), background_(background) {}

std::vector<Tamarind::Channel> PlanesToChannels(const PixelPlane& plane) {
  std::vector<Tamarind::Channel> channels{PlaneToChannel(plane)};
  for (const CountedBlockRef& color : plane.colors) channels.push_back(PlaneToChannel(*color));
  return channels;
}

CountedBlockRef MakePlaneBetween(const PixelPlane& source, const VRect& bounds) {
  const CountedBlockRef plane = MakeZeroPlane(bounds);
  for (size_t i = 0; i < source.colors.size(); ++i) plane->colors.push_back(MakeZeroPlane(bounds));
  return plane;
}

CountedBlockRef MakePlaneWithColors(const Tamarind::ImageTileArray& image) {
  const CountedBlockRef plane = MakePlaneSharingChannel(image.GetChannel(Tamarind::kAlphaChannel));
  for (int i = 0; i < image.GetColorChannelCount(); ++i)
    plane->colors.push_back(MakePlaneSharingChannel(image.GetChannel(i)));
  return plane;
}

void TakePlaneWithColors(Tamarind::ImageTileArray& image, const PixelPlane& plane) {
  image.SetChannel(PlaneToChannel(plane), Tamarind::kAlphaChannel);
  for (int i = 0; i < image.GetColorChannelCount(); ++i) image.SetChannel(PlaneToChannel(*plane.colors[size_t(i)]), i);
}
