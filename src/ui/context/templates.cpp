#include "ui/context/templates.h"

#include "ui/context/item_ids.h"

namespace {

using namespace ItemID;
using enum ItemKind;

// clang-format off
constexpr TemplateItem kToolItems[] = {
    {kHandTool, kTool, 10, 48, 32, 32},
    {kSliceSelectTool, kTool, 10, 84, 32, 32},
    {kZoomTool, kTool, 10, 120, 32, 32},
    {kEyedropperTool, kTool, 10, 156, 32, 32},
    {kEyedropperColor, kUser, 12, 202, 28, 28},
    {kShowSlices, kToggle, 10, 244, 32, 32},
};
constexpr TemplateItem kTabItems[] = {
    {kViewTabs, kUser, 48, 12, 588, 28},
};
constexpr TemplateItem kPreviewItems[] = {
    {kPreviewArea, kUser, 44, 40, 632, 600},
};
constexpr TemplateItem kPanelItems[] = {
    {kPreviewMenu, kMenu, 644, 14, 24, 24},
    {kOptimizeFrame, kFrame, 684, 57, 372, 199, "Preset:"},
    {kPresets, kPopup, 740, 54, 292, 24},
    {kOptimizeMenu, kMenu, 1034, 54, 22, 24},
    {kFormat, kPopup, 684, 90, 200, 24},
    {kLossyLabel, kRightLabel, 888, 90, 70, 24, "Lossy:"},
    {kLossy, kSlide, 964, 90, 68, 24},
    {kLossyZone, kIcon, 1034, 90, 22, 24},
    {kPNGInterlaced, kCheck, 964, 90, 92, 24, "Interlaced"},
    {kOptimized, kCheck, 964, 90, 92, 24, "Optimized"},
    {kOptimizeMessage, kCenteredLabel, 684, 90, 372, 164, "No Slices Selected"},
    {kReduction, kPopup, 684, 118, 176, 24},
    {kReductionZone, kIcon, 862, 118, 22, 24},
    {kQualityLevel, kPopup, 684, 118, 200, 24},
    {kWBMPDitherMethod, kPopup, 684, 118, 200, 24},
    {kPNG24Transparency, kCheck, 684, 118, 200, 24, "Transparency"},
    {kColorsLabel, kRightLabel, 888, 118, 70, 24, "Colors:"},
    {kQualityLabel, kRightLabel, 888, 118, 70, 24, "Quality:"},
    {kPNG24MatteLabel, kRightLabel, 888, 118, 70, 24, "Matte:"},
    {kWBMPDitherLabel, kRightLabel, 888, 118, 70, 24, "Dither:"},
    {kColors, kSpinCombo, 964, 118, 68, 24},
    {kQuality, kSlide, 964, 118, 68, 24},
    {kWBMPDither, kSlide, 964, 118, 68, 24},
    {kQualityZone, kIcon, 1034, 118, 22, 24},
    {kWBMPDitherZone, kIcon, 1034, 118, 22, 24},
    {kPNG24Matte, kUser, 964, 118, 48, 24},
    {kPNG24MatteMenu, kMenu, 1012, 118, 20, 24},
    {kDitherMethod, kPopup, 684, 146, 200, 24},
    {kProgressive, kCheck, 684, 146, 200, 24, "Progressive"},
    {kDitherLabel, kRightLabel, 888, 146, 70, 24, "Dither:"},
    {kBlurLabel, kRightLabel, 888, 146, 70, 24, "Blur:"},
    {kDither, kSlide, 964, 146, 68, 24},
    {kBlur, kSlide, 964, 146, 68, 24},
    {kDitherZone, kIcon, 1034, 146, 22, 24},
    {kTransparency, kCheck, 684, 174, 200, 24, "Transparency"},
    {kEmbedProfile, kCheck, 684, 174, 200, 24, "ICC Profile"},
    {kMatteLabel, kRightLabel, 888, 174, 70, 24, "Matte:"},
    {kMatte, kUser, 964, 174, 48, 24},
    {kMatteMenu, kMenu, 1012, 174, 20, 24},
    {kTransparencyDitherMethod, kPopup, 684, 202, 200, 24},
    {kTransparencyDitherLabel, kRightLabel, 888, 202, 70, 24, "Amount:"},
    {kTransparencyDither, kSlide, 964, 202, 68, 24},
    {kGIFInterlaced, kCheck, 684, 230, 200, 24, "Interlaced"},
    {kWebSnapLabel, kRightLabel, 888, 230, 70, 24, "Web Snap:"},
    {kWebSnap, kSlide, 964, 230, 68, 24},
    {kPanelPage, kUser, 684, 296, 372, 298},
    {kPanelTabs, kUser, 680, 268, 348, 28},
    {kColorTableMenu, kMenu, 1034, 270, 22, 24},
    {kColorTable, kUser, 684, 302, 289, 289},
    {kColorCount, kRightLabel, 984, 302, 72, 20},
    {kColorTableWarning, kPicture, 1037, 328, 16, 16},
    {kMapToTransparent, kIcon, 1028, 435, 28, 28},
    {kShiftToWeb, kIcon, 1028, 467, 28, 28},
    {kLockColor, kIcon, 1028, 499, 28, 28},
    {kNewColor, kIcon, 1028, 531, 28, 28},
    {kDeleteColor, kIcon, 1028, 563, 28, 28},
    {kOriginalSizeFrame, kFrame, 684, 308, 372, 68, "Original Size"},
    {kOriginalWidthLabel, kRightLabel, 694, 330, 56, 22, "Width:"},
    {kOriginalWidth, kLabel, 758, 330, 140, 22},
    {kOriginalHeightLabel, kRightLabel, 694, 352, 56, 22, "Height:"},
    {kOriginalHeight, kLabel, 758, 352, 140, 22},
    {kNewSizeFrame, kFrame, 684, 388, 372, 203, "New Size"},
    {kWidthLabel, kRightLabel, 694, 412, 56, 24, "Width:"},
    {kWidth, kEdit, 758, 412, 84, 24},
    {kWidthUnit, kLabel, 848, 412, 44, 24, "pixels"},
    {kHeightLabel, kRightLabel, 694, 440, 56, 24, "Height:"},
    {kHeight, kEdit, 758, 440, 84, 24},
    {kHeightUnit, kLabel, 848, 440, 44, 24, "pixels"},
    {kSizeLink, kPicture, 894, 418, 16, 40},
    {kPercentLabel, kRightLabel, 694, 468, 56, 24, "Percent:"},
    {kPercent, kEdit, 758, 468, 84, 24},
    {kConstrain, kCheck, 758, 496, 200, 24, "Constrain Proportions"},
    {kResamplingLabel, kRightLabel, 694, 524, 56, 24, "Quality:"},
    {kResampling, kPopup, 758, 524, 152, 24},
    {kApplySize, kButton, 758, 560, 84, 28, "Apply"},
    {kAnimationFrame, kFrame, 684, 600, 372, 32},
    {kLoopingLabel, kCenteredLabel, 690, 604, 102, 24, "Looping Options:"},
    {kLooping, kPopup, 794, 604, 80, 24},
    {kFrameCounter, kCenteredLabel, 876, 604, 68, 24},
    {kFirstFrame, kIcon, 944, 604, 22, 24},
    {kPreviousFrame, kIcon, 966, 604, 22, 24},
    {kPlay, kIcon, 988, 604, 22, 24},
    {kNextFrame, kIcon, 1010, 604, 22, 24},
    {kLastFrame, kIcon, 1032, 604, 22, 24},
};
constexpr TemplateItem kStatusItems[] = {
    {kZoom, kCombo, 52, 642, 108, 26},
    {kRedLabel, kLabel, 176, 646, 16, 18, "R:"},
    {kRed, kRightLabel, 192, 646, 26, 18},
    {kGreenLabel, kLabel, 238, 646, 16, 18, "G:"},
    {kGreen, kRightLabel, 254, 646, 26, 18},
    {kBlueLabel, kLabel, 300, 646, 16, 18, "B:"},
    {kBlue, kRightLabel, 316, 646, 26, 18},
    {kAlphaLabel, kLabel, 362, 646, 40, 18, "Alpha:"},
    {kAlpha, kRightLabel, 402, 646, 26, 18},
    {kHexLabel, kLabel, 448, 646, 30, 18, "Hex:"},
    {kHex, kRightLabel, 478, 646, 56, 18},
    {kIndexLabel, kLabel, 554, 646, 38, 18, "Index:"},
    {kIndex, kRightLabel, 592, 646, 26, 18},
    {kProgressMessage, kLabel, 176, 646, 140, 18},
};
constexpr TemplateItem kWideStatusItems[] = {
    {kStatusFrame, kFrame, 166, 642, 502, 26},
    {kProgressBar, kProgress, 320, 652, 316, 6},
};
constexpr TemplateItem kCornerItems[] = {
    {kPreviewWarning, kPicture, 644, 647, 16, 16},
    {kDeviceEmulator, kButton, 684, 642, 118, 26, "Pocketlab..."},
    {kBrowserPreview, kIcon, 1002, 642, 32, 26},
    {kBrowserMenu, kMenu, 1034, 642, 22, 26},
};
constexpr TemplateItem kButtonItems[] = {
    {kCancel, kButton, 684, 12, 118, 28, "Cancel"},
    {kDone, kButton, 811, 12, 118, 28, "Done"},
    {kSave, kButton, 938, 12, 118, 28, "Save"},
};
constexpr TemplateItem kUnseenItems[] = {
    {kAntiAlias, kCheck, 0, 0, 0, 0, "Anti-Alias"},
    {kClipToArtboard, kCheck, 0, 0, 0, 0, "Clip to Artboard"},
    {kFirstVectorOption, kPopup}, {99, kPopup}, {100, kPopup}, {101, kPopup}, {102, kPopup}, {103, kPopup},
    {104, kPopup}, {105, kPopup}, {106, kPopup}, {107, kPopup}, {108, kPopup}, {109, kPopup}, {110, kPopup},
    {111, kPopup}, {kLastVectorOption, kPopup},
    {kFirstLayersItem, kLabel}, {117, kLabel}, {118, kLabel}, {119, kLabel}, {120, kLabel}, {121, kLabel},
    {kLastLayersItem, kLabel},
};

constexpr TemplateSection kMainSections[] = {
    {kToolItems, Anchor::kStays},
    {kTabItems, Anchor::kWider},
    {kPreviewItems, Anchor::kWiderAndTaller},
    {kPanelItems, Anchor::kRight},
    {kStatusItems, Anchor::kDown},
    {kWideStatusItems, Anchor::kDownAndWider},
    {kCornerItems, Anchor::kDownAndRight},
    {kButtonItems, Anchor::kRight},
    {kUnseenItems, Anchor::kRight},
};

constexpr TemplateItem kLargeImageItems[] = {
    {3, kPicture, 24, 22, 32, 32},
    {4, kText, 72, 20, 364, 72,
     "The image exceeds the size Trimwell was designed for.  You may experience out of memory errors and slow "
     "performance.  Are you sure you want to continue?"},
    {2, kButton, 252, 104, 88, 28, "No"},
    {1, kButton, 348, 104, 88, 28, "Yes"},
};

constexpr TemplateItem kNoEmulatorItems[] = {
    {2, kLabel, 24, 20, 372, 20, "Orvane Pocketlab QV3 is not installed or its installation "},
    {3, kLabel, 24, 40, 372, 20, "is damaged. Please reinstall or repair."},
    {1, kButton, 308, 80, 88, 28, "&OK"},
};
// clang-format on
constexpr TemplateSection kLargeImageSections[] = {{kLargeImageItems}};
constexpr TemplateSection kNoEmulatorSections[] = {{kNoEmulatorItems}};

}  // namespace

constexpr DialogTemplate kMainDialogTemplate = {17000, 1068, 680, "Trimwell & Devices", kMainSections};
constexpr DialogTemplate kLargeImageTemplate = {16001, 460, 152, "Trimwell", kLargeImageSections};
constexpr DialogTemplate kNoEmulatorTemplate = {16003, 420, 128, "Trimwell", kNoEmulatorSections};
