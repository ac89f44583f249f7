#include "document/composite_color.h"

namespace {
constexpr size_t kStoredSize = 5;
}

void CompositeColorSample::Store(PropertyScope& scope, Atom key) const {
  scope.SetData(key, ByteArray(std::vector<uint8_t>{valid, color.blue, color.green, color.red, color.alpha}));
}

CompositeColorSample CompositeColorSample::Load(const PropertyScope& scope, Atom key) {
  if (scope.GetDataSize(key) != kStoredSize) return {};
  const ByteArray data = scope.GetData(key);
  const std::span<const uint8_t> bytes = data.GetBytes();
  if (bytes[0] == 0) return {};
  return {true, {.blue = bytes[1], .green = bytes[2], .red = bytes[3], .alpha = bytes[4]}};
}
