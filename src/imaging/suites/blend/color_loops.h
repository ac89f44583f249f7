// The modes that can't work plane by plane: on red, green and blue (three planes), and on the a and b of Lab (two).
// The planes of a source share their row bytes, and so do those of a destination.
#pragma once

#include <array>
#include <cstddef>
#include <cstdint>

namespace BlendSuite {

template <class Sample, size_t kPlanes>
struct ColorLoops {
  using Source = const std::array<const Sample*, kPlanes>&;
  using Destination = const std::array<Sample*, kPlanes>&;

  using Plain = void(Source, Destination, int32_t rows, int32_t columns, ptrdiff_t source_row_bytes,
                     ptrdiff_t destination_row_bytes);
  // A null mask is full.
  using Masked = void(Source, Destination, const Sample* mask, int32_t rows, int32_t columns,
                      ptrdiff_t source_row_bytes, ptrdiff_t destination_row_bytes, ptrdiff_t mask_row_bytes);
  using ConstMasked = void(const std::array<Sample, kPlanes>& constant, Destination, const Sample* mask, int32_t rows,
                           int32_t columns, ptrdiff_t destination_row_bytes, ptrdiff_t mask_row_bytes);
  using InPlace = void(Destination, const Sample* mask, int32_t rows, int32_t columns, ptrdiff_t row_bytes,
                       ptrdiff_t mask_row_bytes);
};

extern ColorLoops<uint8_t, 3>::Plain &Hue8, &Color8, &Luminosity8;
extern ColorLoops<uint8_t, 3>::Masked &HueMasked8, &SaturationMasked8, &ColorMasked8, &LuminosityMasked8;
extern ColorLoops<uint8_t, 3>::ConstMasked &HueConstMasked8, &SaturationConstMasked8, &ColorConstMasked8,
    &LuminosityConstMasked8;
extern ColorLoops<uint8_t, 3>::InPlace &SaturateMasked8, &DesaturateMasked8;
extern ColorLoops<uint8_t, 2>::Plain& LabHue8;
extern ColorLoops<uint8_t, 2>::Masked &LabHueMasked8, &LabSaturationMasked8;
extern ColorLoops<uint8_t, 2>::ConstMasked &LabHueConstMasked8, &LabSaturationConstMasked8;
extern ColorLoops<uint8_t, 2>::InPlace& SaturateLabPlanes8;

extern ColorLoops<uint16_t, 3>::Plain &Hue16, &Color16, &Luminosity16;
extern ColorLoops<uint16_t, 3>::Masked &HueMasked16, &SaturationMasked16, &ColorMasked16, &LuminosityMasked16;
extern ColorLoops<uint16_t, 3>::ConstMasked &HueConstMasked16, &SaturationConstMasked16, &ColorConstMasked16,
    &LuminosityConstMasked16;
extern ColorLoops<uint16_t, 3>::InPlace &SaturateMasked16, &DesaturateMasked16;
extern ColorLoops<uint16_t, 2>::Plain& LabHue16;
extern ColorLoops<uint16_t, 2>::Masked &LabHueMasked16, &LabSaturationMasked16;
extern ColorLoops<uint16_t, 2>::ConstMasked &LabHueConstMasked16, &LabSaturationConstMasked16;
extern ColorLoops<uint16_t, 2>::InPlace& SaturateLabPlanes16;

}  // namespace BlendSuite
