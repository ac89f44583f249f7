#include "document/interpolation_method.h"

#include "foundation/byte_order.h"
#include "foundation/streams/read_stream.h"
#include "framework/core/properties/property_scope.h"

ResampleMethod GetPreferredInterpolationMethod() {
  return ResampleMethod(GetGlobalProperties().GetInteger(kInterpolationPreference, int32_t(kUsualInterpolationMethod)));
}

MemBlockRef MakeInterpolationRecord(ResampleMethod method) {
  MemBlockRef record = NewMemBlock(sizeof(int32_t));
  StoreBig(record->GetWritableBytes().data(), int32_t(method));
  return record;
}

ResampleMethod ReadInterpolationRecord(SReadStream& stream) { return ResampleMethod(stream.ReadLong()); }
