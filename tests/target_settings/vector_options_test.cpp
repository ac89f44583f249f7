/*
 * Checks that export options are read from a descriptor in a fixed order, and that an unusable
 * value leaves itself and those after it at their defaults.
 */
#include "target_settings/vector_options.h"

#include <gtest/gtest.h>

#include "foundation/values/descriptor.h"

TEST(VectorOptions, ReadUpToTheFirstWrongValue) {
  ValueDictionary options;
  SetDescriptorEnum(options, "svgDTD", kSVGDTDCodes, -1);
  SetDescriptorEnum(options, "svgEncoding", "SVGEncoding", "klingon");
  SetDescriptorBoolean(options, "svgDecimals", true);
  // Valid by itself, but it comes after the unknown encoding, so optimize stays false.
  SetDescriptorBoolean(options, "svgOptimize", true);
  SetDescriptorInteger(options, "swfFrameRate", 15);
  const SVGExportOptions svg(options);
  EXPECT_EQ(std::tuple(svg.dtd, svg.encoding, svg.style_type, svg.decimals, svg.optimize),
            std::tuple(-1, 0, 4, 3, false));
  EXPECT_EQ(SWFExportOptions(options).frame_rate, 15);

  EXPECT_EQ(GetEnumCodeOfKey(kFontSubsettingCodes, GetEnumValueKey(kFontSubsettingCodes, 1)), 1);
  EXPECT_FALSE(GetEnumValueKey(kImageLocationCodes, 5));
}
