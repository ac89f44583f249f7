#include "document/interpolation_method.h"

#include "foundation/byte_order.h"
#include "foundation/streams/read_stream.h"
#include "framework/core/properties/property_scope.h"

namespace {
constexpr char kPreference[] = "InterpolationMethod";
}

ResampleMethod GetPreferredInterpolationMethod() {
  return ResampleMethod(GetGlobalProperties().GetInteger(kPreference, int32_t(kUsualInterpolationMethod)));
}

void StoreInterpolationMethod(ResampleMethod method) { GetGlobalProperties().SetInteger(kPreference, int32_t(method)); }

MemBlockRef MakeInterpolationRecord(ResampleMethod method) {
  MemBlockRef record = NewMemBlock(sizeof(int32_t));
  StoreBig(record->GetWritableBytes().data(), int32_t(method));
  return record;
}

ResampleMethod ReadInterpolationRecord(SReadStream& stream) { return ResampleMethod(stream.ReadLong()); }
