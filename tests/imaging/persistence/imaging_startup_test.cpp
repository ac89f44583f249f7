/*
 * Checks that starting and ending the imaging library in overlapping ways keeps the right services
 * registered. ServedModes sums up in one string which color spaces can be found, and CountMakers
 * counts the registered extensions. The registries are shared by the whole process, so the order
 * of the calls within each test matters, and each start-up is paired with a termination to leave
 * nothing served.
 */
#include "imaging/persistence/imaging_startup.h"

#include <gtest/gtest.h>

#include <array>
#include <string>

#include "foundation/exceptions.h"
#include "foundation/text/four_char_code.h"
#include "imaging/colors/color_space_registry.h"
#include "imaging/core/image/image_extension.h"
#include "imaging/core/layers/layer_extension.h"
#include "imaging/core/layers/layer_factory.h"

using namespace Tamarind;

namespace {

// For each image mode from 0 to 9, the mode of the space that serves it; a dash for none.
std::string ServedModes() {
  // The position in the string is the mode asked for and the digit is the mode of the space found.
  // In "-133------" mode 2 is served by the space of mode 3, and modes 0 and 4 to 9 by none.
  std::string served;
  for (int32_t mode = 0; mode <= 9; ++mode) {
    try {
      served += char('0' + int32_t(GetColorSpaceForMode(ImageMode{mode}, 8)->GetImageMode()));
    } catch (const NanoTrellis::OperationFailedException&) {
      served += '-';
    }
  }
  return served;
}

constexpr auto kNone = "----------", kRGB = "-133------", kStandard = "-1334----9", kAll = "-1334--719";

TEST(ImagingStartup, ServesAModeAsLongAsAnyStartUpNeedsIt) {
  // Start-ups are counted for each kind. RGB is started twice, so its first termination changes
  // nothing; its second comes while the start-up for all modes still holds everything. Ending that
  // one falls back to the standard modes, which are still in use.
  const struct {
    void (*step)();
    const char* served;
  } steps[] = {
      {InitImagingForRGBModes, kRGB},      {InitImagingForRGBModes, kRGB},
      {TermImagingForRGBModes, kRGB},      {InitImagingForStandardModes, kStandard},
      {TermImagingForStandardModes, kRGB}, {InitImagingForAllModes, kAll},
      {TermImagingForRGBModes, kAll},      {InitImagingForStandardModes, kAll},
      {TermImagingForAllModes, kStandard}, {TermImagingForStandardModes, kNone},
  };
  for (const auto& entry : steps) {
    entry.step();
    EXPECT_EQ(ServedModes(), entry.served) << "step " << &entry - steps;
  }
}

// Termination takes away the color spaces but not the layer types, so records can still be matched
// to their type afterwards.
TEST(ImagingStartup, KeepsTheKindsOfLayersBeyondItsTermination) {
  InitImagingForRGBModes();
  TermImagingForRGBModes();
  EXPECT_EQ(FindLayerTypeForRecord(FourCC("7QIM"), FourCC("curv")), LayerType::kAdjustment);
  EXPECT_EQ(FindLayerTypeForRecord(FourCC("7QIM"), FourCC("PtFl")), LayerType::kFill);
  EXPECT_EQ(FindLayerTypeForRecord(FourCC("7QIM"), FourCC("lsct")), LayerType::kSectionDivider);
}

template <class Registry>
int CountMakers(const Registry& registry) {
  int count = 0;
  // Slots can be free, so the number of slots alone would count too many.
  for (size_t slot = 0; slot < registry.GetSlotCount(); ++slot) count += !registry.IsFree(slot);
  return count;
}

TEST(ImagingStartup, ShutsDownAndStartsAgain) {
  const auto count = [] {
    int kinds = 0;
    for (const LayerType type : {LayerType::kAdjustment, LayerType::kFill, LayerType::kSectionDivider})
      kinds += IsLayerTypeRegistered(type);
    return std::array{CountMakers(GetImageExtensions()), CountMakers(GetLayerExtensions()), kinds};
  };
  // The second round shows that a start after a shutdown registers everything again, once and not
  // twice.
  for (int round = 0; round < 2; ++round) {
    ShutDownImaging();
    EXPECT_EQ(count(), (std::array{0, 0, 0}));
    InitImagingForRGBModes();
    TermImagingForRGBModes();
    EXPECT_EQ(count(), (std::array{3, 2, 3}));
  }
}

}  // namespace
