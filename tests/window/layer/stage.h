// A dialog made straight through the suites, which notes all that it hears.
#pragma once

#include <functional>
#include <string>
#include <utility>
#include <vector>

#include "host/window/suites/suites.h"
#include "tests/window/driver/driver.h"

class Stage {
 public:
  using Heard = std::vector<std::pair<int32_t, int32_t>>;  // item ID, kind of notifier

  explicit Stage(int32_t width = 400, int32_t height = 400) {
    StartWindowModule();
    dialog = window::kDialogSuite.Create("Stage", width, height, false);
    window::kDialogSuite.SetUserData(dialog, this);
    window::kDialogSuite.SetProcs(dialog, {Track, Notify, [](KVXDialogHandle self) { Of(self).dialog = nullptr; }});
  }
  ~Stage() { window::kDialogSuite.Destroy(dialog); }

  // Below the last one; IDs count from 1. An item with a list gets the entries "10", "20" and "30" with these IDs.
  KVXItemHandle Add(const char* type, const char* text = nullptr, int32_t height = 24) {
    const KVXItemHandle item = window::kItemSuite.Create(dialog, ++count_, type, {10, top_, 210, top_ + height}, 0);
    top_ += height + 4;
    if (text) window::kItemSuite.SetText(item, text);
    for (int32_t id = 10; id <= 30; id += 10) {
      const KVXEntryHandle entry = window::kListSuite.Insert(window::kItemSuite.GetList(item), -1);
      window::kListSuite.SetID(entry, id);
      window::kListSuite.SetText(entry, std::to_string(id).c_str());
    }
    return item;
  }

  int32_t Run(const std::function<void(Driver&)>& steps) {
    int32_t result = 0;
    Drive([&] { result = window::kDialogSuite.RunModal(dialog); }, steps);
    return result;
  }

  Heard TakeHeard() { return std::exchange(heard_, {}); }

  KVXDialogHandle dialog;
  std::string keys;  // that reached the dialog's track procedure

 private:
  static Stage& Of(KVXDialogHandle self) { return *static_cast<Stage*>(window::kDialogSuite.GetUserData(self)); }

  static bool Track(KVXDialogHandle self, const KVXTracker* tracker) {
    Of(self).keys += char(tracker->character);
    return false;
  }

  static void Notify(KVXDialogHandle self, const KVXNotifier* notifier) {
    if (notifier->item) Of(self).heard_.emplace_back(window::kItemSuite.GetID(notifier->item), notifier->kind);
  }

  Heard heard_;
  int32_t count_ = 0;
  int32_t top_ = 10;
};
