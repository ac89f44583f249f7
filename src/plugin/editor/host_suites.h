#pragma once

#include "api/host_interface.h"
#include "framework/core/editor/host_suite.h"

// The editor's suites that an export works with. Each is acquired when it is first used in a run.
TSuite<VDHandleSuite>& GetHandleSuite();
TSuite<VDDescriptorSuite>& GetDescriptorSuite();
TSuite<VDListSuite>& GetListSuite();
TSuite<VDActionControlSuite>& GetActionControlSuite();
TSuite<VDColorSpaceSuite>& GetColorSpaceSuite();

// Editors without animation don't have this one: null then.
const VDAnimationSuite* FindAnimationSuite();
