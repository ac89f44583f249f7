#include "ui/context/templates.h"

#include "ui/context/item_ids.h"

namespace {

using namespace ItemID;
using enum ItemKind;

// clang-format off
constexpr TemplateItem kToolItems[] = {
    {kHandTool, kTool, 10, 44, 32, 32},
    {kSliceSelectTool, kTool, 10, 80, 32, 32},
    {kZoomTool, kTool, 10, 116, 32, 32},
    {kEyedropperTool, kTool, 10, 152, 32, 32},
    {kEyedropperColor, kUser, 12, 198, 28, 28},
    {kShowSlices, kToggle, 10, 240, 32, 32},
};
constexpr TemplateItem kTabItems[] = {
    {kViewTabs, kUser, 48, 8, 588, 28},
};
constexpr TemplateItem kPreviewItems[] = {
    {kPreviewArea, kUser, 44, 36, 632, 580},
};
constexpr TemplateItem kPanelItems[] = {
    {kPreviewMenu, kMenu, 644, 10, 24, 24},
    {kOptimizeFrame, kFrame, 684, 47, 372, 195, "Preset:"},
    {kPresets, kPopup, 740, 44, 292, 24},
    {kOptimizeMenu, kMenu, 1034, 44, 22, 24},
    {kFormat, kPopup, 684, 76, 200, 24},
    {kLossyLabel, kRightLabel, 888, 76, 70, 24, "Lossy:"},
    {kLossy, kSlide, 964, 76, 68, 24},
    {kLossyZone, kIcon, 1034, 76, 22, 24},
    {kPNGInterlaced, kCheck, 964, 76, 92, 24, "Interlaced"},
    {kOptimized, kCheck, 964, 76, 92, 24, "Optimized"},
    {kOptimizeMessage, kCenteredLabel, 684, 76, 372, 164, "No Slices Selected"},
    {kReduction, kPopup, 684, 104, 176, 24},
    {kReductionZone, kIcon, 862, 104, 22, 24},
    {kQualityLevel, kPopup, 684, 104, 200, 24},
    {kWBMPDitherMethod, kPopup, 684, 104, 200, 24},
    {kPNG24Transparency, kCheck, 684, 104, 200, 24, "Transparency"},
    {kColorsLabel, kRightLabel, 888, 104, 70, 24, "Colors:"},
    {kQualityLabel, kRightLabel, 888, 104, 70, 24, "Quality:"},
    {kPNG24MatteLabel, kRightLabel, 888, 104, 70, 24, "Matte:"},
    {kWBMPDitherLabel, kRightLabel, 888, 104, 70, 24, "Dither:"},
    {kColors, kSpinCombo, 964, 104, 68, 24},
    {kQuality, kSlide, 964, 104, 68, 24},
    {kWBMPDither, kSlide, 964, 104, 68, 24},
    {kQualityZone, kIcon, 1034, 104, 22, 24},
    {kWBMPDitherZone, kIcon, 1034, 104, 22, 24},
    {kPNG24Matte, kUser, 964, 104, 48, 24},
    {kPNG24MatteMenu, kMenu, 1012, 104, 20, 24},
    {kDitherMethod, kPopup, 684, 132, 200, 24},
    {kProgressive, kCheck, 684, 132, 200, 24, "Progressive"},
    {kDitherLabel, kRightLabel, 888, 132, 70, 24, "Dither:"},
    {kBlurLabel, kRightLabel, 888, 132, 70, 24, "Blur:"},
    {kDither, kSlide, 964, 132, 68, 24},
    {kBlur, kSlide, 964, 132, 68, 24},
    {kDitherZone, kIcon, 1034, 132, 22, 24},
    {kTransparency, kCheck, 684, 160, 200, 24, "Transparency"},
    {kEmbedProfile, kCheck, 684, 160, 200, 24, "ICC Profile"},
    {kMatteLabel, kRightLabel, 888, 160, 70, 24, "Matte:"},
    {kMatte, kUser, 964, 160, 48, 24},
    {kMatteMenu, kMenu, 1012, 160, 20, 24},
    {kTransparencyDitherMethod, kPopup, 684, 188, 200, 24},
    {kTransparencyDitherLabel, kRightLabel, 888, 188, 70, 24, "Amount:"},
    {kTransparencyDither, kSlide, 964, 188, 68, 24},
    {kGIFInterlaced, kCheck, 684, 216, 200, 24, "Interlaced"},
    {kWebSnapLabel, kRightLabel, 888, 216, 70, 24, "Web Snap:"},
    {kWebSnap, kSlide, 964, 216, 68, 24},
    {kPanelPage, kUser, 684, 276, 372, 298},
    {kPanelTabs, kUser, 680, 248, 348, 28},
    {kColorTableMenu, kMenu, 1034, 250, 22, 24},
    {kColorTable, kUser, 684, 282, 289, 289},
    {kColorCount, kRightLabel, 984, 282, 72, 20},
    {kColorTableWarning, kPicture, 1037, 308, 16, 16},
    {kMapToTransparent, kIcon, 1028, 415, 28, 28},
    {kShiftToWeb, kIcon, 1028, 447, 28, 28},
    {kLockColor, kIcon, 1028, 479, 28, 28},
    {kNewColor, kIcon, 1028, 511, 28, 28},
    {kDeleteColor, kIcon, 1028, 543, 28, 28},
    {kOriginalSizeFrame, kFrame, 684, 288, 372, 68, "Original Size"},
    {kOriginalWidthLabel, kRightLabel, 694, 310, 56, 22, "Width:"},
    {kOriginalWidth, kLabel, 758, 310, 140, 22},
    {kOriginalHeightLabel, kRightLabel, 694, 332, 56, 22, "Height:"},
    {kOriginalHeight, kLabel, 758, 332, 140, 22},
    {kNewSizeFrame, kFrame, 684, 368, 372, 203, "New Size"},
    {kWidthLabel, kRightLabel, 694, 392, 56, 24, "Width:"},
    {kWidth, kEdit, 758, 392, 84, 24},
    {kWidthUnit, kLabel, 848, 392, 44, 24, "pixels"},
    {kHeightLabel, kRightLabel, 694, 420, 56, 24, "Height:"},
    {kHeight, kEdit, 758, 420, 84, 24},
    {kHeightUnit, kLabel, 848, 420, 44, 24, "pixels"},
    {kSizeLink, kPicture, 894, 398, 16, 40},
    {kPercentLabel, kRightLabel, 694, 448, 56, 24, "Percent:"},
    {kPercent, kEdit, 758, 448, 84, 24},
    {kConstrain, kCheck, 758, 476, 200, 24, "Constrain Proportions"},
    {kResamplingLabel, kRightLabel, 694, 504, 56, 24, "Quality:"},
    {kResampling, kPopup, 758, 504, 152, 24},
    {kApplySize, kButton, 758, 540, 84, 28, "Apply"},
    {kAnimationFrame, kFrame, 684, 578, 372, 32},
    {kLoopingLabel, kCenteredLabel, 690, 582, 102, 24, "Looping Options:"},
    {kLooping, kPopup, 794, 582, 80, 24},
    {kFrameCounter, kCenteredLabel, 876, 582, 68, 24},
    {kFirstFrame, kIcon, 944, 582, 22, 24},
    {kPreviousFrame, kIcon, 966, 582, 22, 24},
    {kPlay, kIcon, 988, 582, 22, 24},
    {kNextFrame, kIcon, 1010, 582, 22, 24},
    {kLastFrame, kIcon, 1032, 582, 22, 24},
};
constexpr TemplateItem kStatusItems[] = {
    {kZoom, kCombo, 52, 618, 108, 26},
    {kRedLabel, kLabel, 176, 622, 16, 18, "R:"},
    {kRed, kRightLabel, 192, 622, 26, 18},
    {kGreenLabel, kLabel, 238, 622, 16, 18, "G:"},
    {kGreen, kRightLabel, 254, 622, 26, 18},
    {kBlueLabel, kLabel, 300, 622, 16, 18, "B:"},
    {kBlue, kRightLabel, 316, 622, 26, 18},
    {kAlphaLabel, kLabel, 362, 622, 40, 18, "Alpha:"},
    {kAlpha, kRightLabel, 402, 622, 26, 18},
    {kHexLabel, kLabel, 448, 622, 30, 18, "Hex:"},
    {kHex, kRightLabel, 478, 622, 56, 18},
    {kIndexLabel, kLabel, 554, 622, 38, 18, "Index:"},
    {kIndex, kRightLabel, 592, 622, 26, 18},
    {kProgressMessage, kLabel, 176, 622, 140, 18},
};
constexpr TemplateItem kWideStatusItems[] = {
    {kStatusFrame, kFrame, 166, 618, 502, 26},
    {kProgressBar, kProgress, 320, 628, 316, 6},
};
constexpr TemplateItem kCornerItems[] = {
    {kPreviewWarning, kPicture, 644, 623, 16, 16},
    {kDeviceEmulator, kButton, 684, 618, 118, 26, "Pocketlab..."},
    {kBrowserPreview, kIcon, 1002, 618, 32, 26},
    {kBrowserMenu, kMenu, 1034, 618, 22, 26},
};
constexpr TemplateItem kButtonItems[] = {
    {kCancel, kButton, 684, 8, 118, 28, "Cancel"},
    {kDone, kButton, 811, 8, 118, 28, "Done"},
    {kSave, kButton, 938, 8, 118, 28, "Save"},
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

constexpr DialogTemplate kMainDialogTemplate = {17000, 1068, 652, "Trimwell & Devices", kMainSections};
constexpr DialogTemplate kLargeImageTemplate = {16001, 460, 152, "Trimwell", kLargeImageSections};
constexpr DialogTemplate kNoEmulatorTemplate = {16003, 420, 128, "Trimwell", kNoEmulatorSections};
