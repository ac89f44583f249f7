// The items of the optimise panel: their tips, entries and ranges.
#include "document/settings/color_table_provider.h"
#include "ui/context/dialog_context.h"
#include "ui/panels/optimize/optimize_panel.h"

using namespace ItemID;

namespace {

struct Entry {
  constexpr Entry() = default;  // a separator
  constexpr Entry(const char* key, auto choice) : text(key), code(int32_t(choice)) {}

  const char* text = nullptr;
  int32_t code = 0;
};

constexpr Entry kFormats[] = {
    {"$$$/OptimizePalette/Format/GIF=GIF", FileFormat::kGIF},
    {"$$$/OptimizePalette/Format/JPEG=JPEG", FileFormat::kJPEG},
    {"$$$/OptimizePalette/Format/PNG8=PNG-8", FileFormat::kPNG8},
    {"$$$/OptimizePalette/Format/PNG24=PNG-24", FileFormat::kPNG24},
    {"$$$/OptimizePalette/Format/WBMP=WBMP", FileFormat::kWBMP},
};
constexpr Entry kReductions[] = {
    {"$$$/OptimizePalette/Reduction/Perceptual=Perceptual", ReductionAlgorithm::kPerceptual},
    {"$$$/OptimizePalette/Reduction/Selective=Selective", ReductionAlgorithm::kSelective},
    {"$$$/OptimizePalette/Reduction/Adaptive=Adaptive", ReductionAlgorithm::kAdaptive},
    {"$$$/OptimizePalette/Reduction/Web=Restrictive (Web)", ReductionAlgorithm::kWeb},
    {},
    {"$$$/OptimizePalette/Reduction/Custom=Custom", ReductionAlgorithm::kCustom},
};
constexpr Entry kDithers[] = {
    {"$$$/OptimizePalette/Dither/None=No Dither", DitherAlgorithm::kNone},
    {},
    {"$$$/OptimizePalette/Dither/Diffusion=Diffusion", DitherAlgorithm::kDiffusion},
    {"$$$/OptimizePalette/Dither/Pattern=Pattern", DitherAlgorithm::kPattern},
    {"$$$/OptimizePalette/Dither/Noise=Noise", DitherAlgorithm::kNoise},
};
constexpr Entry kTransparencyDithers[] = {
    {"$$$/OptimizePalette/TransparencyDither/None=No Transparency Dither", DitherAlgorithm::kNone},
    {},
    {"$$$/OptimizePalette/TransparencyDither/Diffusion=Diffusion Transparency Dither", DitherAlgorithm::kDiffusion},
    {"$$$/OptimizePalette/TransparencyDither/Pattern=Pattern Transparency Dither", DitherAlgorithm::kPattern},
    {"$$$/OptimizePalette/TransparencyDither/Noise=Noise Transparency Dither", DitherAlgorithm::kNoise},
};
constexpr Entry kQualityLevels[] = {
    {"$$$/OptimizePalette/Quality/Low=Low", 10},          {"$$$/OptimizePalette/Quality/Medium=Medium", 30},
    {"$$$/OptimizePalette/Quality/High=High", 60},        {"$$$/OptimizePalette/Quality/VeryHigh=Very High", 80},
    {"$$$/OptimizePalette/Quality/Maximum=Maximum", 100},
};

constexpr char kInterlacedTip[] = "$$$/OptimizePalette/ToolTips/Interlaced=Download in multiple passes";
constexpr char kDitherMethodTip[] = "$$$/OptimizePalette/ToolTips/DitherMethod=Specify the dither algorithm";
constexpr char kDitherTip[] = "$$$/OptimizePalette/ToolTips/DitherSlider=Specify amount of dither";
constexpr char kMatteTip[] =
    "$$$/OptimizePalette/ToolTips/GIF/MatteLabel=Defines color to blend transparent pixels against";
constexpr char kPNG24MatteTip[] =
    "$$$/OptimizePalette/ToolTips/PNG24/MatteLabel=Defines color to blend transparent pixels against";

// The items that hold a setting.
constexpr struct {
  int32_t id;
  const char* tip;
  std::span<const Entry> entries = {};
  size_t first_choice = 0;  // stays for a setting that has no entry
} kItems[] = {
    {kPresets, "$$$/OptimizePalette/ToolTips/NamedSettings=Saved sets of optimization settings"},
    {kFormat, "$$$/OptimizePalette/ToolTips/FileFormat=Optimized file format", kFormats},
    {kLossy, "$$$/OptimizePalette/ToolTips/GIF/QualityLabel=Controls amount of lossiness allowed in GIF compression"},
    {kGIFInterlaced, kInterlacedTip},
    {kPNGInterlaced, kInterlacedTip},
    {kReduction, "$$$/OptimizePalette/ToolTips/ReductionMethod=Color reduction algorithm", kReductions},
    {kColors, "$$$/OptimizePalette/ToolTips/ColorsLabel=Maximum number of colors in Color Table"},
    {kDitherMethod, kDitherMethodTip, kDithers, 2},
    {kDither, kDitherTip},
    {kTransparency,
     "$$$/Trimwell/OptimizePalette/ToolTips/GIF/Transparency=Includes transparency based on color opacity"},
    {kMatte, kMatteTip},
    {kTransparencyDitherMethod,
     "$$$/OptimizePalette/ToolTips/TransparencyDitherMethod=Specify transparency dither algorithm",
     kTransparencyDithers, 2},
    {kTransparencyDither,
     "$$$/OptimizePalette/ToolTips/TransparencyDitherSlider=Specify amount of transparency dither"},
    {kWebSnap, "$$$/OptimizePalette/ToolTips/GIF/WebSnapLabel=Snaps close colors to Web palette based on tolerance"},
    {kOptimized, "$$$/OptimizePalette/ToolTips/JPEG/Optimized=Creates smaller but less compatible files"},
    {kQualityLevel, "$$$/OptimizePalette/ToolTips/JPEG/QualityPopup=Compression quality", kQualityLevels, 2},
    {kQuality, "$$$/OptimizePalette/ToolTips/JPEG/IndexedQuality=Sacrifices image quality for better compression"},
    {kProgressive, "$$$/OptimizePalette/ToolTips/JPEG/Progressive=Download in multiple passes"},
    {kBlur, "$$$/OptimizePalette/ToolTips/JPEG/BlurLabel=Applies blur to image to reduce artifacts"},
    {kEmbedProfile,
     "$$$/OptimizePalette/ToolTips/JPEG/IncludeColorProfile=Include an ICC profile based on Vandel color compensation"},
    {kPNG24Transparency,
     "$$$/OptimizePalette/ToolTips/PNG24/Transparency=Includes transparency based on color opacity"},
    {kPNG24Matte, kPNG24MatteTip},
    {kWBMPDitherMethod, kDitherMethodTip, kDithers, 2},
    {kWBMPDither, kDitherTip},
};

constexpr std::pair<int32_t, Zone> kZonedButtons[] = {{kReductionZone, Zone::kHistogramWeight},
                                                      {kDitherZone, Zone::kDither},
                                                      {kLossyZone, Zone::kLossiness},
                                                      {kQualityZone, Zone::kQuality},
                                                      {kWBMPDitherZone, Zone::kDither}};

void SetupPercentField(KVXItemRef field, bool show_sign) {
  field.SetRange(0, 100);
  field.SetUnits(kKVXPercentUnits);
  field.SetShowUnits(show_sign);
}

}  // namespace

void OptimizePanel::BuildItems() {
  for (int32_t id : ListAllFormatItems()) GetItem(id).SetFont(kKVXPaletteFont);
  for (int32_t id : {kOptimizeFrame, kPresets, kFormat}) GetItem(id).SetFont(kKVXPaletteFont);
  GetItem(kOptimizeMessage).SetFont(kKVXItalicPaletteFont);
  GetItem(kOptimizeFrame).SetText("$$$/Trimwell/OptimizePanel/Label=Preset:");
  GetItem(kPresets).SetAccessibleName(GetItem(kOptimizeFrame).GetText());

  menu_.Init();
  menu_.SetTipString("$$$/Trimwell/OptimizePalette/ToolTips/Flyout=Optimize Menu");
  matte_.CreateItems();
  png24_matte_.CreateItems();
  GetItem(kMatteMenu).SetTipString(kMatteTip);
  GetItem(kPNG24MatteMenu).SetTipString(kPNG24MatteTip);
  for (int32_t id : {kMatte, kPNG24Matte}) GetItem(id).SetAccessibleName(GetItem(kMatteLabel).GetText());
  for (int32_t id : {kLossy, kQuality}) SetupPercentField(GetItem(id), false);
  for (int32_t id : {kDither, kWebSnap, kTransparencyDither, kWBMPDither}) SetupPercentField(GetItem(id), true);

  for (const auto& row : kItems) {
    const KVXItemRef item = GetItem(row.id);
    item.SetTipString(row.tip);
    for (const Entry& entry : row.entries)
      entry.text ? AppendPopupEntry(item, entry.text, entry.code) : AppendPopupSeparator(item);
    if (!row.entries.empty()) SelectPopupEntry(item, row.entries[row.first_choice].code);
    OnUserChange(item, [this, id = row.id] { ItemChanged(id); });
  }
  RebuildReductionEntries();

  for (const auto& button : kZonedButtons) {
    zoned_buttons_.push_back(std::make_unique<ZonedOptimizationButton>(GetItem(button.first), button.second));
    OnUserChange(*zoned_buttons_.back(), [this, zone = button.second] { EditZone(zone); });
  }
}

void OptimizePanel::RebuildReductionEntries() {
  const KVXItemList popup = GetItem(kReduction);
  while (popup.Count() > std::ssize(kReductions)) popup.Remove(popup.Count() - 1);
  const CCLUTJuggler* palettes = CCLUTJuggler::Instance();
  if (!palettes || palettes->GetEntries().empty()) return;
  AppendPopupSeparator(popup);
  for (const CCLUTEntry& palette : palettes->GetEntries()) AppendPopupEntry(popup, palette.name, palette.id);
}
