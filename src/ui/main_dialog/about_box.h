#pragma once

#include "framework/dialogs/kvx_suites.h"

// Says what the plug-in is. It holds the dialog manager's suites itself, since the editor may ask for it at any time.
class StAboutBox {
 public:
  void Run();

 private:
  StKVXSuites suites_;
};
