#include "api/action_control_suite.h"

#include "host/actions/string_ids.h"
#include "host/suites/procedures.h"

namespace {

VDError TypeIDFromStringID(const char* name, VDCode* code) {
  return Guard([&] { *code = CodeOfName(name); });
}

}  // namespace

const VDActionControlSuite kActionControlSuite = {kSizeOf<VDActionControlSuite>, 1, TypeIDFromStringID};
