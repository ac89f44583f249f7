// A dialog made straight through the module's suites.
#pragma once

#include <functional>

#include "host/window/suites/suites.h"
#include "tests/window/driver/driver.h"

class BareDialog {
 public:
  explicit BareDialog(const char* title = "Bare")
      : handle((StartWindowModule(), window::kDialogSuite.Create(title, 300, 200, false))) {
    window::kDialogSuite.SetDefaultItem(handle, 1);
    window::kDialogSuite.SetCancelItem(handle, 2);
  }
  ~BareDialog() { window::kDialogSuite.Destroy(handle); }

  // Its procedures are the members below.
  KVXItemHandle Add(int32_t id, const char* type, KVXRect bounds, const char* text = "") {
    const KVXItemHandle item = window::kItemSuite.Create(handle, id, type, bounds, 0);
    window::kItemSuite.SetText(item, text);
    window::kItemSuite.SetUserData(item, this);
    KVXItemProcs procs = {};
    procs.draw = [](KVXItemHandle self, KVXDrawerHandle drawer) { Of(self).draw(drawer); };
    procs.track = [](KVXItemHandle self, const KVXTracker* tracker) {
      return Of(self).track(window::kItemSuite.GetID(self), *tracker);
    };
    procs.notify = [](KVXItemHandle self, const KVXNotifier* notifier) {
      if (notifier->kind == kKVXNotifyUserChanged) Of(self).changed(window::kItemSuite.GetID(self));
      window::kItemSuite.DefaultNotify(self, notifier);
    };
    window::kItemSuite.SetProcs(item, procs);
    return item;
  }

  int32_t Run() { return window::kDialogSuite.RunModal(handle); }
  void Drive(const std::function<void(Driver&)>& steps) {
    ::Drive([&] { Run(); }, steps);
  }

  const KVXDialogHandle handle;
  std::function<void(KVXDrawerHandle)> draw = [](KVXDrawerHandle) {};
  std::function<bool(int32_t id, const KVXTracker&)> track = [](int32_t, const KVXTracker&) { return false; };
  std::function<void(int32_t id)> changed = [](int32_t) {};

 private:
  static BareDialog& Of(KVXItemHandle item) { return *static_cast<BareDialog*>(window::kItemSuite.GetUserData(item)); }
};
