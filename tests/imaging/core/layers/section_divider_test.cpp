/*
 * Reads section divider records and checks the bytes that the resulting layers write back.
 */
#include <gtest/gtest.h>

#include "imaging/core/layers/section_divider_layer.h"
#include "tests/imaging/record_layers.h"

namespace Tamarind {
namespace {

TEST(SectionDivider, ComesBackFromItsRecord) {
  const auto folder = [](int kind, const char* mode) { return RecordBytes().Longs({kind}).Text("7QIM").Text(mode); };
  // Stored bytes, then those expected back: kind 3 drops its blend mode, an unknown or absent mode
  // becomes norm, and an empty record becomes kind 1.
  const std::pair<RecordBytes, RecordBytes> cases[] = {
      {RecordBytes().Longs({3}), RecordBytes().Longs({3})},
      {folder(3, "mul "), RecordBytes().Longs({3})},
      {folder(1, "pass"), folder(1, "pass")},
      {folder(0, "????"), folder(0, "norm")},
      {RecordBytes().Longs({2}).Text("7QIM"), folder(2, "norm")},
      {{}, folder(1, "norm")},
  };
  for (const auto& [stored, written] : cases)
    ExpectWrittenAs(*ReadLayer(SectionDividerLayerFactory(), {"lsct", stored}), {"lsct", written});
}

}  // namespace
}  // namespace Tamarind
