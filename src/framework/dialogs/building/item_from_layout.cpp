// How the node of a layout becomes an LKVXItem.
#include <algorithm>
#include <initializer_list>

#include "framework/dialogs/attachments/property_attachments.h"
#include "framework/dialogs/attachments/state_attachments.h"
#include "framework/dialogs/building/build_context.h"
#include "framework/dialogs/framework_constants.h"
#include "framework/dialogs/kvx_item.h"

namespace {

// What a field with a list needs on top of bounds that no metric adjustor has seen.
constexpr int32_t kEditPopupExtraHeight = 5;

// The types that get extra height in ReadBounds. Both are in kTextEntryTypes too, so they also get
// the options for text entry.
constexpr std::string_view kEditPopupTypes[] = {kKVXTextEditPopupType, kKVXTextEditScrollingPopupType};
constexpr std::string_view kTextEntryTypes[] = {
    kKVXSpinEditType,          kKVXSpinEditPopupType, kKVXSpinEditScrollingPopupType, kKVXTextEditType,
    kKVXTextEditMultiLineType, kKVXTextEditPopupType, kKVXTextEditScrollingPopupType, kKVXHierarchyListBoxType};

bool IsOneOf(std::string_view type, std::span<const std::string_view> types) {
  return std::ranges::find(types, type) != types.end();
}

// The value of the first of the keys that has one, or null.
const Value* FirstOf(const ValueDictionary& node, std::initializer_list<Atom> keys) {
  // Order matters: the first key with a value wins, and the later ones aren't looked at.
  for (Atom key : keys) {
    if (HasValue(node, key)) return &node.Get(key);
  }
  return nullptr;
}

// Calls a setter of the item with the node's value, if there is one.
template <class Argument>
void Apply(const ValueDictionary& node, Atom key, const KVXItemRef& item, void (KVXItemRef::*set)(Argument) const) {
  // Without a value the setter isn't called, so the item keeps what it had from its creation.
  if (!HasValue(node, key)) return;
  // The setter's parameter type picks how the value is read. Whatever is not a bool, a double or a
  // string view is read as an integer and converted to that type.
  if constexpr (std::same_as<Argument, bool>) {
    (item.*set)(GetBooleanOption(node, key, false));
  } else if constexpr (std::same_as<Argument, double>) {
    (item.*set)(node.Get(key).GetDouble());
  } else if constexpr (std::same_as<Argument, std::string_view>) {
    (item.*set)(GetStringProperty(node, key));
  } else {
    (item.*set)(Argument(GetIntProperty(node, key)));
  }
}

// A long key on the node itself wins over the short one in "bounds", each side on its own. With
// "left" 10 and "bounds" of x 4, y 6, w 80 and h 20, the item spans 10 to 90 across and 6 to 26
// down.
GRect ReadBounds(const ValueDictionary& node, std::string_view type) {
  const ValueDictionary bounds = GetDictionaryProperty(node, "bounds");
  const auto read = [&](Atom key, Atom short_key) {
    return GetIntProperty(node, key, GetIntProperty(bounds, short_key));
  };
  GRect rect = GRect::FromSize(read("width", "w"), read("height", "h")).MovedBy({read("left", "x"), read("top", "y")});
  // ItemMetrics sets "wasAutoLayout" on the fields that it measured, and their height already has
  // room for the border. Without that mark the 26 above would become 31.
  if (IsOneOf(type, kEditPopupTypes) && !HasValue(node, "wasAutoLayout")) rect.bottom += kEditPopupExtraHeight;
  return rect;
}

uint32_t ReadOptions(const ValueDictionary& node, std::string_view type) {
  const uint32_t options = GetIntProperty(node, "options");
  // Other types get their options as given; a "unicode" on them has no effect.
  if (!IsOneOf(type, kTextEntryTypes)) return options;
  return options | kKVXIgnoreRomanFontForcing |
         (GetBooleanOption(node, "unicode", false) ? kKVXUnicodeEditCreateOption : 0);
}

void ApplyPictures(const ValueDictionary& node, LKVXItem& item) {
  // Naming a rollover picture is enough to turn rollover on, but an explicit "rollover" still
  // decides.
  const bool has_rollover = HasValue(node, "rolloverPictureName");
  item.SetRollover(GetBooleanOption(node, "rollover", has_rollover));
  if (has_rollover) item.QueueRolloverPicture(GetStringProperty(node, "rolloverPictureName"));
  // An item that names only a rollover picture shows that one at rest as well.
  const std::string name = GetStringPropertyOr(node, "pictureName", GetStringProperty(node, "rolloverPictureName"));
  if (!name.empty()) item.SetPictureByName(name, /*with_dimmed=*/true);
  Apply(node, "selectedPictureName", item, &KVXItemRef::SetSelectedPictureByName);
  Apply(node, "disabledPictureName", item, &KVXItemRef::SetDisabledPictureByName);
  Apply(node, "pictureID", item, &KVXItemRef::SetPictureID);
  // One number serves both states, so that selecting the item doesn't lose its picture.
  Apply(node, "pictureID", item, &KVXItemRef::SetSelectedPictureID);
}

// The value comes last: a field clamps and rounds it by the format that it has at that moment.
void ApplyNumbers(const ValueDictionary& node, const LKVXItem& item) {
  Apply(node, "units", item, &KVXItemRef::SetUnits);
  Apply(node, "allowUnits", item, &KVXItemRef::SetAllowUnits);
  Apply(node, "showUnits", item, &KVXItemRef::SetShowUnits);
  Apply(node, "allowMath", item, &KVXItemRef::SetAllowMath);
  Apply(node, "smallIncrement", item, &KVXItemRef::SetSmallIncrement);
  Apply(node, "largeIncrement", item, &KVXItemRef::SetLargeIncrement);

  const auto number = [&](std::initializer_list<Atom> keys) -> std::optional<double> {
    // The first key that is present decides. A "min" that holds text gives no number, even with a
    // good "minValue" beside it.
    const Value* value = FirstOf(node, keys);
    if (!value || (value->GetType() != ValueType::kLong && value->GetType() != ValueType::kDouble)) return {};
    return value->GetDouble();
  };
  const auto value = number({"value"}), minimum = number({"min", "minValue"}), maximum = number({"max", "maxValue"});
  if (minimum || maximum) {
    // A range is set as a pair, so a missing bound is taken from the item's present format. With
    // only "max" 50 on a format from 0 to 100, the range becomes 0 to 50.
    const KVXNumberFormat format = item.GetNumberFormat();
    item.SetRange(minimum.value_or(format.minimum), maximum.value_or(format.maximum));
  }
  // Any number brings a precision with it, even when the node has no "precision". It has to be set
  // before the value, which is rounded by it.
  if (value || minimum || maximum || HasValue(node, "precision")) item.SetPrecision(GetIntProperty(node, "precision"));
  if (value) item.SetFloatValue(*value);
}

void ApplyTexts(const ValueDictionary& node, LKVXItem& item) {
  // "tooltip" goes before "tipString" when a node has both.
  if (const Value* tip = FirstOf(node, {"tooltip", "tipString"})) item.SetTipText(ValueToZString(*tip));
  if (HasValue(node, "accessibleName")) item.SetAccessibleName(GetZStringProperty(node, "accessibleName"));
  Apply(node, "font", item, &KVXItemRef::SetFont);
  if (HasValue(node, "justify")) {
    // Layouts may also use the text engine's numbers, where -2 is flush left and -1 flush right.
    const int32_t justify = GetIntProperty(node, "justify");
    // Only these two numbers are translated; any other passes as the manager's own constant.
    item.SetJustify(justify == -2 ? kKVXLeftJustify : justify == -1 ? kKVXRightJustify : justify);
  }
  // The keys only tell whether there is a text at all; GetTitle reads it. An item with neither key
  // keeps the text that it was created with.
  if (FirstOf(node, {"title", "text"})) item.SetText(GetTitle(node));
  Apply(node, "maxTextLength", item, &KVXItemRef::SetMaxTextLength);
  if (HasValue(node, "entries")) item.AppendLayoutEntries(node.Get("entries").GetList());
}

}  // namespace

// Makes the item in the dialog of the build context, so it can run only while a dialog is being
// built. The delegated constructor has finished before the body starts; when the body throws, the
// destructor therefore still runs.
LKVXItem::LKVXItem(const ValueDictionary& node) : LKVXItem() {
  const std::string type = GetStringProperty(node, "kvxItemType");
  const KVXDialogRef dialog = ThrowIfNull(GetBuildContext().dialog);
  Bind(
      dialog.CreateItem(GetIntProperty(node, "paneID"), type.c_str(), ReadBounds(node, type), ReadOptions(node, type)));
  try {
    // The item stays hidden while its setters run, so that it isn't seen half set up. Show below
    // ends this, unless "visible" is false.
    Hide();
    message_ = MessageId(uint32_t(GetIntProperty(node, "cmd")));
    Apply(node, "style", *this, &KVXItemRef::SetItemStyle);
    Apply(node, "cursorID", *this, &KVXItemRef::SetCursorID);
    if (HasValue(node, "popupType")) SetPopupType(GetIntProperty(node, "popupType"), 0);
    ApplyPictures(node, *this);
    ApplyNumbers(node, *this);
    ApplyTexts(node, *this);
    Apply(node, "enabled", *this, &KVXItemRef::Enable);
    Show(GetBooleanOption(node, "visible", true));
    // Attachments come last, when the item already has its range, texts and state.
    AttachFromProperties(node, type);
  } catch (...) {
    // Unbind comes first, so that the destructor, which runs after the rethrow, no longer has this
    // item bound to it. Destroy then takes the half-made item out of the dialog.
    Unbind().Destroy();
    throw;
  }
}

// The three bindings are independent: one item may show a property, be enabled by a second and be
// visible by a third. Each hands its values on under the key names that its attachment uses, which
// differ from those in the node.
void LKVXItem::AttachFromProperties(const ValueDictionary& node, std::string_view type) {
  if (HasValue(node, "property")) {
    const ValueDictionary binding{{"property", node.Get("property")}, {"activeValue", node.Get("propertyValue")}};
    // A radio button stands for one value of the property, its "activeValue", and has an
    // attachment of its own for that.
    if (type == kKVXTextRadioButtonType) {
      Attach<LKVXRadioButtonPropertyAttachment>(binding);
    } else {
      Attach<LKVXPropertyAttachment>(binding);
    }
  }
  if (HasValue(node, "enableWithProperty")) {
    Attach<LItemEnablerAttachment>(ValueDictionary{{"property", node.Get("enableWithProperty")},
                                                   {"propValue", node.Get("enableWithPropertyValue")},
                                                   {"enableWithMatch", node.Get("enableWithPropertyMatch")}});
  }
  if (HasValue(node, "visibleWithProperty")) {
    Attach<LItemVisibilityAttachment>(ValueDictionary{{"property", node.Get("visibleWithProperty")},
                                                      {"propValue", node.Get("visibleWithPropertyValue")},
                                                      {"showWithMatch", node.Get("visibleWithPropertyMatch")}});
  }
}
