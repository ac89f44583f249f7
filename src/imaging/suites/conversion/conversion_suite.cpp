#include "imaging/suites/conversion/conversion_suite.h"

#include <array>

namespace ConversionSuite {
namespace {

std::array<SuiteProcedure, 66> MakeTable() {
  std::array<SuiteProcedure, 66> slots{};
  slots[0] = AsSuiteProcedure(&XRGBToGray);
  slots[8] = AsSuiteProcedure(&RGBPlanesToGray);
  slots[9] = AsSuiteProcedure(&RGBAPlanesToGray);
  slots[17] = AsSuiteProcedure(&Plane16To8);
  slots[18] = AsSuiteProcedure(&Plane8To16);
  slots[19] = AsSuiteProcedure(&RescalePlane16);
  slots[20] = AsSuiteProcedure(&Plane16To8Stepped);
  slots[21] = AsSuiteProcedure(&Plane8To16Stepped);
  slots[41] = AsSuiteProcedure(&ClampPlane16);
  slots[58] = AsSuiteProcedure(&FloatToPlane8);
  return slots;
}

}  // namespace

SuiteTable Table() {
  static const auto table = MakeTable();
  return table;
}

}  // namespace ConversionSuite
