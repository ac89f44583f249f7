#pragma once

#include <memory>

#include "framework/dialogs/building/item_metrics.h"
#include "framework/dialogs/building/layout_classes.h"
#include "framework/dialogs/dialog_box.h"

// Makes the framework's classes known to layouts. A run that shows a window calls it; calling it again undoes what
// others registered under these names.
//
//   KVX_StaticText, KVX_PopupMenu, KVX_PushButton, KVX_CheckboxButton, KVX_RadioButton, KVX_EditText, KVX_GroupBox
//   LKVXItem     an item of any "kvxItemType"
//   LDialogBox   a dialog
//   KVX_dialog   a dialog of its "dialogClass", with a column of "buttons" at the right: buttons_ok, buttons_okcancel
//   and the attachments, by the names of their C++ classes
void RegisterStandardLayoutClasses();

// For subclasses that are made from a description.
template <class Dialog>
void RegisterDialogClass(Atom name) {
  RegisterClassCreator(name, [](const ValueDictionary& description) -> LayoutObject {
    return std::unique_ptr<LKVXWindow>(std::make_unique<Dialog>(description));
  });
  RegisterClassMetricAdjustor(name, LDialogBox::MetricDefaults);
}

template <class Item>
void RegisterItemClass(Atom name) {
  RegisterClassCreator(name, [](const ValueDictionary& description) -> LayoutObject {
    return static_cast<LKVXItem*>(new Item(description));  // its dialog deletes it
  });
  RegisterClassMetricAdjustor(name, ItemMetrics);
}
