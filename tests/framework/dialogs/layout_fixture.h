#pragma once

#include <gtest/gtest.h>

#include <string_view>

#include "framework/core/editor/plugin_framework_host.h"
#include "framework/core/properties/property_scope.h"
#include "framework/dialogs/building/dialog_builder.h"
#include "framework/dialogs/building/item_generator.h"
#include "framework/dialogs/building/standard_classes.h"
#include "framework/dialogs/framework_constants.h"
#include "framework/dialogs/kvx_suites.h"
#include "framework/layout/constant_table.h"
#include "tests/window/driver/driver.h"

// All that a layout needs to become a dialog on the real window module. Its items bind themselves to `scope`.
class LayoutTest : public testing::Test {
 private:
  TMWTrellisHost host_{nullptr, &StartWindowModule()};
  StKVXSuites suites_;

 protected:
  LayoutTest() {
    for (const SInitializer& constants : {MakeUnitConstantsInitializer(), MakeFrameworkConstantsInitializer()})
      constants.initialize();
    RegisterStandardLayoutClasses();
  }

  static Value Describe(std::string_view text) {
    return Reanimate({reinterpret_cast<const uint8_t*>(text.data()), text.size()});
  }

  // Lets a text stand in for the resource of that name.
  static void DefineLayout(std::string_view name, std::string_view text) {
    GetLayoutCache().SetCachesAll(true);
    GetLayoutCache().CacheLayout(Describe(text), name);
    GetLayoutCache().SetCachesAll(false);
  }

  PropertyScope scope{"settings"};

 private:
  StDefaultPropertyScope default_scope_{scope};
};
