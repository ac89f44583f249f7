#include "ui/main_dialog/window_place.h"

#include "foundation/byte_order.h"
#include "foundation/regions/rect_fitting.h"
#include "foundation/streams/read_stream.h"
#include "framework/core/properties/property_scope.h"

namespace {

constexpr char kPlaceKey[] = "LastMainDialogRect";
constexpr int32_t GRect::*kEdges[] = {&GRect::left, &GRect::top, &GRect::right, &GRect::bottom};
constexpr size_t kStoredSize = std::size(kEdges) * sizeof(int32_t);
constexpr int32_t kMargin = 20;

}  // namespace

GRect ChooseWindowPlace(const PropertyScope& preferences, const GRect& main_screen) {
  GRect place;
  if (preferences.GetDataSize(kPlaceKey) == kStoredSize) {
    const ByteArray bytes = preferences.GetData(kPlaceKey);
    SReadStream stream(bytes.GetBytes(), std::endian::little);
    for (const auto edge : kEdges) place.*edge = stream.ReadLong();
  }
  return !place.IsEmpty() && main_screen.Contains(place) ? place : InsetRect(main_screen, kMargin);
}

void StoreWindowPlace(PropertyScope& preferences, const GRect& place) {
  std::vector<uint8_t> bytes(kStoredSize);
  for (size_t i = 0; i < std::size(kEdges); ++i) StoreLittle(&bytes[i * sizeof(int32_t)], uint32_t(place.*kEdges[i]));
  preferences.SetData(kPlaceKey, ByteArray(std::move(bytes)));
}
