/*
 * Registers the framework's own classes with the layout system, mostly as a pair of callbacks: an
 * adjustor that works out the metrics and a creator that makes the object. Plain items differ only
 * in the item type that both callbacks put into the description. For "KVX_dialog" the two are
 * linked through the description: the adjustor notes the size and place of the button column
 * there, and the creator reads them back, so the adjustor has to run first on the same
 * description. The button constants are registered for use in layout texts.
 */
#include "framework/dialogs/building/standard_classes.h"

#include <algorithm>
#include <utility>

#include "framework/core/description_values.h"
#include "framework/dialogs/attachments/attachment_classes.h"
#include "framework/dialogs/building/build_context.h"
#include "framework/dialogs/framework_constants.h"
#include "framework/layout/constant_table.h"

namespace {

constexpr std::pair<const char*, const char*> kItemClasses[] = {{"KVX_StaticText", kKVXTextStaticType},
                                                                {"KVX_PopupMenu", kKVXPopupListType},
                                                                {"KVX_PushButton", kKVXTextPushButtonType},
                                                                {"KVX_CheckboxButton", kKVXTextCheckBoxType},
                                                                {"KVX_RadioButton", kKVXTextRadioButtonType},
                                                                {"KVX_EditText", kKVXTextEditType},
                                                                {"KVX_GroupBox", kKVXFrameType}};

// Only the pointer `type` is captured, so the string must outlive the registration, as the
// constants in kItemClasses do.
void RegisterItemOfType(Atom name, const char* type) {
  RegisterClassCreator(name, [type](ValueDictionary description) -> LayoutObject {
    description.Set("kvxItemType", Value(type));
    return new LKVXItem(description);  // its dialog deletes it
  });
  RegisterClassMetricAdjustor(name, [type](Trellis::MetricAdjustor& metrics, ValueDictionary& description) {
    // The type has to be in place before ItemMetrics measures the item by its description.
    description.Set("kvxItemType", Value(type));
    ItemMetrics(metrics, description);
  });
}

// KVX_dialog

constexpr int32_t kNoButtons = 0, kOKButton = 1, kOKAndCancelButtons = 2;
constexpr int32_t kButtonGap = 10;

// The ids are codes of four characters, which is why "ok  " is padded with spaces.
ValueDictionary DescribeButton(const char* text, const char* id, MessageId message) {
  return {{"text", Value(text)}, {"paneID", Value(id)}, {"cmd", message.GetCode()}};
}

// Both callbacks of "KVX_dialog" call this and so agree on the buttons. The order matters: OK
// comes first and Cancel second, which CreateStandardDialog relies on. Any number but 0 brings an
// OK button, and only 2 adds Cancel.
std::vector<ValueDictionary> DescribeButtons(const ValueDictionary& dialog) {
  const int32_t wanted = GetIntProperty(dialog, "buttons", kNoButtons);
  std::vector<ValueDictionary> buttons;
  if (wanted != kNoButtons) buttons.push_back(DescribeButton("$$$/Dialog/OK=OK", "ok  ", msg_OK));
  if (wanted == kOKAndCancelButtons) buttons.push_back(DescribeButton("$$$/Dialog/Cancel=Cancel", "canc", msg_Cancel));
  return buttons;
}

// A "KVX_dialog" can't have itself as its class: that would never end.
Atom GetDialogClass(const ValueDictionary& description) {
  const Atom name = GetAtomPropertyOr(description, "dialogClass", "LDialogBox");
  NanoTrellis::Require(name != Atom("KVX_dialog"));
  return name;
}

// Widens the right margin for the buttons, and notes in the description where they go.
void AdjustStandardDialog(Trellis::MetricAdjustor& metrics, ValueDictionary& description) {
  // The dialog's own class goes first, so the margins, spacing and height it sets are the ones
  // used below.
  AdjustMetrics(GetDialogClass(description), metrics, description);
  const std::vector<ValueDictionary> buttons = DescribeButtons(description);
  // emplace stores the margin and hands it back, so the record has a value from here on, given or
  // default.
  const int32_t margin = metrics.margin.emplace(metrics.margin.value_or(dialog_DefaultMargin));
  metrics.spacing = metrics.spacing.value_or(buttons.empty() ? dialog_DefaultMargin : kButtonGap);
  if (buttons.empty()) return;

  ItemSize button{dialog_DefaultButtonWidth, 0};
  for (const ValueDictionary& each : buttons) {
    const ItemSize size = MeasureItem(kKVXTextPushButtonType, each);
    // The widest button sets the width of the whole column.
    button = {std::max(button.width, size.width), size.height};
  }
  // The gap after the last button is taken off again: two buttons of height 20 need 2 * (20 + 10)
  // - 10 = 50.
  const int32_t column_height = int32_t(buttons.size()) * (button.height + kButtonGap) - kButtonGap;
  const int32_t top = metrics.margin_top.value_or(margin);
  // The distance from the dialog's right edge to the left edge of the buttons. With a right margin
  // of 16 and buttons 80 wide it is 96, and the new right margin adds dialog_DefaultMargin to
  // that, which keeps the contents clear of the column.
  const int32_t left_inset = metrics.margin_right.value_or(margin) + button.width;
  metrics.margin_right = left_inset + dialog_DefaultMargin;
  // A height that is already set stands; otherwise the dialog is made just tall enough for the
  // column and its margins.
  metrics.height = metrics.height.value_or(top + column_height + metrics.margin_bottom.value_or(margin));
  description.Merge({{"buttonsWidth", button.width},
                     {"buttonsHeight", button.height},
                     {"buttonsTopMargin", top},
                     {"buttonsLeftInset", left_inset}});
}

LayoutObject CreateStandardDialog(const ValueDictionary& given) {
  std::vector<ValueDictionary> buttons = DescribeButtons(given);
  ValueDictionary description{{"position", int32_t(WindowDescription::kAlertMainScreen)}, {"layer", 0}};
  // The first button is OK and the second Cancel, by the order in DescribeButtons.
  if (buttons.size() > 0) description.Set("defaultButtonID", buttons[0].Get("paneID"));
  if (buttons.size() > 1) description.Set("cancelButtonID", buttons[1].Get("paneID"));
  description.Merge(given);

  LayoutObject dialog = CreateByClass(GetDialogClass(description), description);
  // Without a dialog there is nothing to put buttons into.
  if (IsNothing(dialog)) return dialog;
  const auto get = [&](Atom key) { return GetIntProperty(description, key); };
  GRect place = GRect::FromSize(get("buttonsWidth"), get("buttonsHeight"));
  // The inset counts from the right edge, so the width must be known by now: in a dialog 400 wide,
  // an inset of 96 puts the column at 304.
  place.MoveTo({GetBuildContext().dialog.GetBoundsRect().Width() - get("buttonsLeftInset"), get("buttonsTopMargin")});
  for (ValueDictionary& button : buttons) {
    button.Set("bounds", RectToDictionary(place));
    CreateByClass("KVX_PushButton", button);
    // Moves down by one button and the gap, the same step that the column's height was computed
    // with.
    place.Offset({0, place.Height() + kButtonGap});
  }
  return dialog;
}

}  // namespace

void RegisterStandardLayoutClasses() {
  for (const auto& [name, type] : kItemClasses) RegisterItemOfType(name, type);
  RegisterItemClass<LKVXItem>("LKVXItem");
  RegisterDialogClass<LDialogBox>("LDialogBox");
  RegisterClassCreator("KVX_dialog", CreateStandardDialog);
  RegisterClassMetricAdjustor("KVX_dialog", AdjustStandardDialog);
  RegisterConstant("buttons_none", kNoButtons);
  RegisterConstant("buttons_ok", kOKButton);
  RegisterConstant("buttons_okcancel", kOKAndCancelButtons);
  for (const AttachmentClass& kind : GetAttachmentClasses()) {
    // The lambda keeps a reference to `kind`, so the list of attachment classes has to live as
    // long as the registration.
    RegisterClassCreator(
        kind.name, [&kind](const ValueDictionary& description) -> LayoutObject { return kind.create(description); });
  }
}
