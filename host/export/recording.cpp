#include "host/export/recording.h"

#include <algorithm>
#include <cmath>

namespace {

double GetScaledSide(int side, const EditorDescriptor& settings, Key scale) {
  const double percent = settings.Get<UnitNumber>(scale).value;
  return percent == 0 ? side : std::max(1.0, side * percent / 100);
}

}  // namespace

void RecordSize(const Document& document, const ExportSettings& settings, EditorDescriptor& recorded) {
  constexpr double kRounding = 0.51;  // to whole pixels
  const auto is_changed = [&](int side, Key scale) {
    const double asked = GetScaledSide(side, settings.GetAsked(), scale);
    return std::abs(asked - GetScaledSide(side, recorded, scale)) > kRounding;
  };
  if (is_changed(document.width, kVDKeyHorizontalScale) || is_changed(document.height, kVDKeyVerticalScale)) return;
  for (Key key : {kTextKeyWidth, kTextKeyHeight})
    if (const ActionValue* pixels = settings.Find(key)) recorded.Put(key, *pixels);
}
