/*
 * Keeps the named constants of layouts in one table, shared by registering and looking up. The
 * table is made at first use, so it exists however early in the start-up a name is registered.
 */
#include "framework/layout/constant_table.h"

namespace {

ValueDictionary& Constants() {
  static ValueDictionary constants;
  return constants;
}

void RegisterUnitConstants() {
  // Values are unique neither here nor within a group to come: unitPoint and tjCenter are both 1,
  // so a number can't be turned back into its name.
  Constants().Merge({{"unitNone", 0},
                     {"unitPixel", 10},
                     {"unitPoint", 1},
                     {"unitInch", 2},
                     {"unitMillimeter", 3},
                     {"unitCentimeter", 4},
                     {"unitPica", 5},
                     {"unitPercent", 6},
                     {"unitDegree", 7},
                     {"tjDefault", 0},
                     {"tjCenter", 1},
                     {"tjRight", -1},
                     {"tjLeft", -2}});
}

}  // namespace

void RegisterConstant(Atom name, const Value& value) { Constants().Set(name, value); }
Value LookupConstant(Atom name) { return Constants().Get(name); }
ValueDictionary CopyConstants() { return Constants(); }

// Until this initializer has run, looking up "unitPixel" gives void.
SInitializer MakeUnitConstantsInitializer() { return {SInitializer::kConstants, RegisterUnitConstants, {}}; }
