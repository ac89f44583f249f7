#pragma once

#include "framework/core/editor/host_references.h"
#include "framework/core/editor/host_suite.h"
#include "framework/core/framework_host.h"
#include "framework/core/texts/string_key_resolver.h"

// The framework's surroundings for one call of the editor: message keys have their texts, and the editor's suites can
// be used. Make it first and let it end last.
class TMWTrellisHost : public STrellisHost {
 public:
  TMWTrellisHost(VDPluginReference plugin, const VDBasicSuite* basic_suite);
  ~TMWTrellisHost() override;

  int32_t GetPropertiesVersion() const override { return 1; }

 private:
  struct Globals {  // destroyed after the suites were given back
    Globals(VDPluginReference plugin, const VDBasicSuite* basic_suite) { SetPluginGlobals(plugin, basic_suite); }
    ~Globals() { SetPluginGlobals(nullptr, nullptr); }
  };

  TMWStringKeyResolver texts_;
  Globals globals_;
  StSuiteScope suites_;
};
