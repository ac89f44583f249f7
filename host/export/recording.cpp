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

void RecordPlace(const std::filesystem::path& folder, const std::string& file_name, const std::string& owner,
                 EditorDescriptor& recorded) {
  RemovePlace(recorded);
  recorded.Put(kVDKeyDestinationIsFolder, file_name.empty());
  recorded.Put(kVDKeyDestination, MakeAlias((folder / file_name).lexically_normal().native()));
  if (!file_name.empty()) recorded.Put(kTextKeyDestinationOwner, owner);
}

void RemovePlace(EditorDescriptor& recorded) {
  for (Key key : {kVDKeyDestinationIsFolder, kVDKeyDestination, kTextKeyDestinationOwner}) recorded.Remove(key);
}
