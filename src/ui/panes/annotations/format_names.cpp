#include "ui/panes/annotations/format_names.h"

ZString GetUnknownText() { return ZString::FromKey("$$$/ImageWindow/ImageSize/Unknown=--"); }

ZString GetFormatName(FileFormat format) {
  switch (format) {
    case FileFormat::kNone:
      return GetUnknownText();
    case FileFormat::kGIF:
      return ZString::FromKey("$$$/FileTypes/GIF=GIF");
    case FileFormat::kJPEG:
      return ZString::FromKey("$$$/FileTypes/JPEG=JPEG");
    case FileFormat::kPNG8:
      return ZString::FromKey("$$$/FileTypes/PNG8=PNG-8");
    case FileFormat::kPNG24:
      return ZString::FromKey("$$$/FileTypes/PNG24=PNG-24");
    case FileFormat::kSWF:
      return ZString::FromKey("$$$/FileTypes/SWF=SWF");
    case FileFormat::kSVG:
      return ZString::FromKey("$$$/FileTypes/SVG=SVG");
    case FileFormat::kWBMP:
      return ZString::FromKey("$$$/FileTypes/WBMP=WBMP");
  }
  return {};
}

ZString GetPaletteName(const TargetSettings& settings) {
  switch (settings.reduction_algorithm) {
    case ReductionAlgorithm::kAdaptive:
      return ZString::FromKey("$$$/ImageWindow/Annotations/Palette/Adaptive=Adaptive");
    case ReductionAlgorithm::kSelective:
      return ZString::FromKey("$$$/ImageWindow/Annotations/Palette/Selective=Selective");
    case ReductionAlgorithm::kPerceptual:
      return ZString::FromKey("$$$/ImageWindow/Annotations/Palette/Perceptual=Perceptual");
    case ReductionAlgorithm::kMacOSSystem:
      return ZString::FromKey("$$$/ImageWindow/Annotations/Palette/MaxOS=MacOS");
    case ReductionAlgorithm::kWindowsSystem:
      return ZString::FromKey("$$$/ImageWindow/Annotations/Palette/Windows=Windows");
    case ReductionAlgorithm::kWeb:
      return ZString::FromKey("$$$/ImageWindow/Annotations/Palette/Web=Restrictive (216 Web Colors)");
    case ReductionAlgorithm::kCustom:
      return ZString::FromKey("$$$/ImageWindow/Annotations/Palette/Custom=Custom");
    case ReductionAlgorithm::kFileBased:
      return IsKnownPalette(settings.named_palette) ? ZString(settings.named_palette) : ZString();
    default:
      return {};
  }
}
