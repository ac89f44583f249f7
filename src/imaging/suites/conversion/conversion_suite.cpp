/*
 * Builds the suite's table of 66 procedures, in which a procedure is known by its slot number
 * alone. Most slots hold the address of a kernel as it is. The four gradient maps go through
 * MapAtDepth, which picks the byte or the 16-bit version when it is called. The table is filled at
 * the first call of Table and is shared by later ones.
 */
#include "imaging/suites/conversion/conversion_suite.h"

#include <array>
#include <utility>

#include "imaging/suites/conversion/adjustment_kernels.h"
#include "imaging/suites/conversion/indexed_color.h"

namespace ConversionSuite {
namespace {

// Of this sequence just the length counts: it says how many planes or ramps a parameter list has.
template <size_t kCount>
using Repeated = std::make_index_sequence<kCount>;

// Ignores the number, so that expanding a pack of numbers repeats one type.
template <size_t, class Type>
using Each = Type;

// In the table one gradient map serves both depths: it takes planes without a type, and the depth in bits.
template <auto kMap8, auto kMap16, class Planes, class Ramps>
struct MapAtDepth;

// The two packs become runs of parameters. Repeated<2> and Repeated<1> give Call two `void*` in
// front, then the sizes, depth and dither, and one ramp at the end. The planes count sources and
// destinations together, in the order of the map's own parameters, and there is one ramp per
// destination.
template <auto kMap8, auto kMap16, size_t... kPlane, size_t... kRamp>
struct MapAtDepth<kMap8, kMap16, std::index_sequence<kPlane...>, std::index_sequence<kRamp...>> {
  static void Call(Each<kPlane, void*>... planes, int32_t rows, int32_t columns, ptrdiff_t source_row_bytes,
                   ptrdiff_t destination_row_bytes, int32_t depth, bool dither, Each<kRamp, const uint16_t*>... ramps) {
    // A depth other than 16 is taken as 8 bits. The casts give back the type that the `void*`
    // dropped, so `depth` has to match the samples.
    if (depth == 16) {
      kMap16(static_cast<uint16_t*>(planes)..., rows, columns, source_row_bytes, destination_row_bytes, dither,
             ramps...);
    } else {
      kMap8(static_cast<uint8_t*>(planes)..., rows, columns, source_row_bytes, destination_row_bytes, dither, ramps...);
    }
  }
};

// The slots get their procedures by number, so the order of the lines is free, but a changed
// number changes what a caller of that slot runs. Once stored, a procedure has lost its own type,
// and the compiler no longer compares its parameters with the caller's.
std::array<SuiteProcedure, 66> MakeTable() {
  std::array<SuiteProcedure, 66> slots{};
  // One plane in and one out, hence two planes and one ramp.
  slots[43] = AsSuiteProcedure(
      &MapAtDepth<GradientMapGray<uint8_t>, GradientMapGray<uint16_t>, Repeated<2>, Repeated<1>>::Call);
  slots[44] =
      AsSuiteProcedure(&MapAtDepth<GradientMapRGB<uint8_t>, GradientMapRGB<uint16_t>, Repeated<6>, Repeated<3>>::Call);
  slots[45] = AsSuiteProcedure(
      &MapAtDepth<GradientMapRGBAlpha<uint8_t>, GradientMapRGBAlpha<uint16_t>, Repeated<8>, Repeated<4>>::Call);
  // One plane in and three out, hence four planes, but three ramps.
  slots[46] = AsSuiteProcedure(
      &MapAtDepth<GradientMapGrayToRGB<uint8_t>, GradientMapGrayToRGB<uint16_t>, Repeated<4>, Repeated<3>>::Call);
  slots[0] = AsSuiteProcedure(&XRGBToGray);
  slots[1] = AsSuiteProcedure(&HSBToRGBTable);
  slots[2] = AsSuiteProcedure(&HSLToRGBTable);
  slots[3] = AsSuiteProcedure(&RGBPlanesToWebIndex);
  slots[4] = AsSuiteProcedure(&BitmapToGrayReduced);
  slots[5] = AsSuiteProcedure(&GrayToBitmapDiffusion);
  slots[6] = AsSuiteProcedure(&GrayToBitmapOrdered);
  slots[7] = AsSuiteProcedure(&GrayToBitmapPattern);
  // The 16-bit twin of a byte kernel sits at no fixed distance: this one's is in slot 50, that of
  // slot 11 in slot 24. It has to be looked up, not computed.
  slots[8] = AsSuiteProcedure(&RGBPlanesToGray<uint8_t>);
  slots[9] = AsSuiteProcedure(&RGBAPlanesToGray<uint8_t>);
  slots[10] = AsSuiteProcedure(&RGBAToPremultipliedXRGB);
  slots[11] = AsSuiteProcedure(&MapByLightness<uint8_t>);
  slots[12] = AsSuiteProcedure(&MapByLightnessAlpha<uint8_t>);
  slots[13] = AsSuiteProcedure(&LabHueSaturation<uint8_t>);
  slots[14] = AsSuiteProcedure(&HueSaturation<uint8_t, uint8_t>);
  slots[15] = AsSuiteProcedure(&SelectiveColor<uint8_t>);
  // Default arguments don't pass through a pointer, so callers of this slot, and of 17, 58 and 59,
  // must give `dither` themselves.
  slots[16] = AsSuiteProcedure(&RGB16ToRGB8);
  slots[17] = AsSuiteProcedure(&Plane16To8);
  slots[18] = AsSuiteProcedure(&Plane8To16);
  slots[19] = AsSuiteProcedure(&RescalePlane16);
  // The source comes first in the template arguments: this slot narrows 16 bits to bytes, the next
  // one widens.
  slots[20] = AsSuiteProcedure(&ConvertDepthStepped<uint16_t, uint8_t>);
  slots[21] = AsSuiteProcedure(&ConvertDepthStepped<uint8_t, uint16_t>);
  slots[22] = AsSuiteProcedure(&HSLToRGB16);
  // The second type is the mask's: here 16-bit samples go with a byte mask, while slot 49 takes a
  // 16-bit one.
  slots[23] = AsSuiteProcedure(&HueSaturation<uint16_t, uint8_t>);
  slots[24] = AsSuiteProcedure(&MapByLightness<uint16_t>);
  slots[25] = AsSuiteProcedure(&MapByLightnessAlpha<uint16_t>);
  slots[26] = AsSuiteProcedure(&ChannelMixer<uint8_t>);
  slots[27] = AsSuiteProcedure(&ChannelMixerCMYK<uint8_t>);
  slots[28] = AsSuiteProcedure(&ChannelMixer<uint16_t>);
  slots[29] = AsSuiteProcedure(&ChannelMixerCMYK<uint16_t>);
  slots[30] = AsSuiteProcedure(&IndexedColor::CountColors);
  slots[31] = AsSuiteProcedure(&IndexedColor::MakeExactPalette);
  slots[32] = AsSuiteProcedure(&IndexedColor::MakeAdaptivePalette);
  slots[33] = AsSuiteProcedure(&IndexedColor::KeepTopColors);
  slots[34] = AsSuiteProcedure(&IndexedColor::AddProminentColors);
  slots[35] = AsSuiteProcedure(&IndexedColor::BuildPaletteTree);
  slots[36] = AsSuiteProcedure(&IndexedColor::MapToPalette);
  slots[37] = AsSuiteProcedure(&IndexedColor::MapToPaletteDiffusion);
  slots[38] = AsSuiteProcedure(&IndexedColor::MapToPalettePattern);
  slots[39] = AsSuiteProcedure(&IndexedColor::MapToPaletteOrdered);
  slots[40] = AsSuiteProcedure(&IndexedColor::MapToPaletteNoise);
  slots[41] = AsSuiteProcedure(&ClampPlane16);
  slots[42] = AsSuiteProcedure(&LookupPairs);
  slots[47] = AsSuiteProcedure(&HSBToRGB);
  slots[48] = AsSuiteProcedure(&SelectiveColor<uint16_t>);
  slots[49] = AsSuiteProcedure(&HueSaturation<uint16_t, uint16_t>);
  slots[50] = AsSuiteProcedure(&RGBPlanesToGray<uint16_t>);
  slots[51] = AsSuiteProcedure(&RGBAPlanesToGray<uint16_t>);
  slots[52] = AsSuiteProcedure(&LabHueSaturation<uint16_t>);
  slots[53] = AsSuiteProcedure(&ReverseBits);
  slots[54] = AsSuiteProcedure(&Unsigned16ToSigned);
  slots[55] = AsSuiteProcedure(&SignedToUnsigned16);
  slots[56] = AsSuiteProcedure(&HalvePlane16);
  slots[57] = AsSuiteProcedure(&RescalePlane16Stepped);
  slots[58] = AsSuiteProcedure(&FloatToPlane8);
  slots[59] = AsSuiteProcedure(&FloatToPlane16);
  slots[60] = AsSuiteProcedure(&Plane8ToFloat);
  slots[61] = AsSuiteProcedure(&Plane16ToFloat);
  slots[62] = AsSuiteProcedure(&ConvertDepthStepped<float, uint8_t>);
  slots[63] = AsSuiteProcedure(&ConvertDepthStepped<float, uint16_t>);
  slots[64] = AsSuiteProcedure(&ConvertDepthStepped<uint8_t, float>);
  slots[65] = AsSuiteProcedure(&ColorMatrixFloat);
  return slots;
}

}  // namespace

SuiteTable Table() {
  // A local static is set up once, even if several threads come here first, and lasts until the
  // program ends.
  static const auto table = MakeTable();
  return table;
}

}  // namespace ConversionSuite
