#pragma once

#include <cstdint>

// The items of the main dialog. templates.cpp has their kinds and places.
namespace ItemID {

enum : int32_t {
  // Buttons
  kSave = 1,
  kCancel = 2,
  kDone = 3,

  // Tools
  kHandTool = 4,
  kSliceSelectTool = 5,
  kZoomTool = 6,
  kEyedropperTool = 7,
  kEyedropperColor = 8,
  kShowSlices = 9,

  // Previews
  kViewTabs = 10,
  kPreviewArea = 11,
  kPreviewMenu = 12,
  kZoom = 80,
  kPreviewWarning = 134,

  // Settings of all formats
  kOptimizeFrame = 123,
  kPresets = 13,
  kOptimizeMenu = 14,
  kFormat = 15,
  kOptimizeMessage = 49,
  kMatteLabel = 28,
  kMatte = 29,
  kMatteMenu = 135,

  // GIF and PNG
  kLossyLabel = 16,
  kLossy = 17,
  kLossyZone = 18,
  kGIFInterlaced = 30,
  kPNGInterlaced = 19,
  kReduction = 20,
  kReductionZone = 33,
  kColorsLabel = 21,
  kColors = 22,
  kDitherMethod = 23,
  kDitherLabel = 24,
  kDither = 25,
  kDitherZone = 26,
  kTransparency = 27,
  kTransparencyDitherMethod = 34,
  kTransparencyDitherLabel = 35,
  kTransparencyDither = 36,
  kWebSnapLabel = 31,
  kWebSnap = 32,
  kPNG24Transparency = 46,
  kPNG24MatteLabel = 47,
  kPNG24Matte = 48,
  kPNG24MatteMenu = 136,

  // JPEG
  kOptimized = 37,
  kQualityLevel = 38,
  kQualityLabel = 39,
  kQuality = 40,
  kQualityZone = 41,
  kProgressive = 42,
  kBlurLabel = 43,
  kBlur = 44,
  kEmbedProfile = 45,

  // WBMP
  kWBMPDitherMethod = 113,
  kWBMPDitherLabel = 114,
  kWBMPDither = 115,
  kWBMPDitherZone = 137,

  // The two pages below the settings
  kPanelTabs = 50,
  kPanelPage = 124,

  // Colour table
  kColorTableMenu = 51,
  kColorTable = 52,
  kColorCount = 53,
  kMapToTransparent = 54,
  kShiftToWeb = 55,
  kLockColor = 56,
  kNewColor = 57,
  kDeleteColor = 58,
  kColorTableWarning = 59,

  // Image size
  kOriginalSizeFrame = 75,
  kOriginalWidthLabel = 60,
  kOriginalWidth = 61,
  kOriginalHeightLabel = 62,
  kOriginalHeight = 63,
  kNewSizeFrame = 76,
  kWidthLabel = 64,
  kWidth = 65,
  kWidthUnit = 66,
  kHeightLabel = 67,
  kHeight = 68,
  kHeightUnit = 69,
  kSizeLink = 126,
  kPercentLabel = 70,
  kPercent = 71,
  kConstrain = 72,
  kAntiAlias = 73,
  kClipToArtboard = 74,
  kResamplingLabel = 77,
  kResampling = 78,
  kApplySize = 79,

  // Animation
  kAnimationFrame = 133,
  kLoopingLabel = 162,
  kLooping = 161,
  kFrameCounter = 127,
  kFirstFrame = 128,
  kPreviousFrame = 129,
  kPlay = 130,
  kNextFrame = 131,
  kLastFrame = 132,

  // Status line
  kStatusFrame = 83,
  kProgressMessage = 81,
  kProgressBar = 82,
  kRedLabel = 84,
  kRed = 85,
  kGreenLabel = 86,
  kGreen = 87,
  kBlueLabel = 88,
  kBlue = 89,
  kAlphaLabel = 90,
  kAlpha = 91,
  kHexLabel = 92,
  kHex = 93,
  kIndexLabel = 94,
  kIndex = 95,

  // Other programs
  kBrowserPreview = 96,
  kBrowserMenu = 97,
  kDeviceEmulator = 160,

  // Ranges of items that have no size and are never shown
  kFirstVectorOption = 98,
  kLastVectorOption = 112,
  kFirstLayersItem = 116,
  kLastLayersItem = 122,
};

}  // namespace ItemID
