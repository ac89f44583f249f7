#include "ui/panes/annotations/format_names.h"

#include "formats/format_helper.h"
#include "foundation/text/text_editing.h"

ZString GetUnknownText() { return ZString::FromKey("$$$/ImageWindow/ImageSize/Unknown=--"); }

ZString GetFormatName(FileFormat format) {
  switch (format) {
    case FileFormat::kNone:
      return GetUnknownText();
    case FileFormat::kSWF:  // a number of files that this system has never written
      return ZString::FromKey("$$$/FileTypes/SWF=SWF");
    case FileFormat::kSVG:
      return ZString::FromKey("$$$/FileTypes/SVG=SVG");
    default:
      return ZString::FromKey(GetFormatNameKey(format));
  }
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
    case ReductionAlgorithm::kFileBased:
      if (IsKnownPalette(settings.named_palette)) {
        std::u16string name = settings.named_palette.UTF16();
        ReplaceText(name, u"&&", u"&");  // it is written for menus
        return ZString(name);
      }
      [[fallthrough]];  // the colors are there, under no name
    case ReductionAlgorithm::kCustom:
      return ZString::FromKey("$$$/ImageWindow/Annotations/Palette/Custom=Custom");
    default:
      return {};
  }
}
