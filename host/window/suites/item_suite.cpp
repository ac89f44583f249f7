#include <QToolTip>
#include <cmath>
#include <cstring>

#include "host/window/dialog.h"
#include "host/window/items/item.h"
#include "host/window/items/list.h"
#include "host/window/items/number_text.h"
#include "host/window/suites/forward.h"
#include "host/window/suites/suites.h"

namespace window {
namespace {

Dialog* GetDialog(Item& item) { return &item.dialog(); }

KVXItemHandle Create(KVXDialogHandle handle, int32_t id, const char* type, KVXRect bounds, uint32_t options) {
  Dialog* dialog = Dialog::From(handle);
  return dialog && type ? MakeItem(*dialog, id, type, ToQt(bounds), options) : nullptr;
}

void AddToGroup(Item& group, KVXItemHandle handle) {
  Item* member = Item::From(handle);
  if (member && group.Is(kKVXItemGroupType)) group.AddMember(*member);
}

bool DefaultTrack(Item& item, const KVXTracker* tracker) { return tracker && item.DefaultTrack(*tracker); }

void DefaultNotify(Item& item, const KVXNotifier* notifier) {
  if (notifier) item.DefaultNotify(*notifier);
}

bool DefaultTextToNumber(Item& item, const QString& text, double* number) {
  const std::optional<double> parsed = ParseNumber(text, item.number_format());
  if (parsed && number) *number = *parsed;
  return parsed.has_value();
}

bool DefaultNumberToText(Item& item, double number, char* text, int32_t capacity) {
  const QByteArray bytes = FormatNumber(number, item.number_format()).toUtf8();
  if (text == nullptr || bytes.size() >= capacity) return false;
  std::memcpy(text, bytes.constData(), size_t(bytes.size()) + 1);
  return true;
}

KVXPoint MapPoint(KVXItemHandle from, KVXItemHandle to, KVXPoint point) {
  QPoint mapped = ToQt(point);
  if (const Item* item = Item::From(from)) mapped = item->ToDialog(mapped);
  if (const Item* item = Item::From(to)) mapped = item->FromDialog(mapped);
  return ToKVX(mapped);
}

void Invalidate(Item& item, const KVXRect* part) {
  const QRect rect = part ? ToQt(*part) : QRect();
  item.Invalidate(part ? &rect : nullptr);
}

void GetSelection(KVXItemHandle handle, int32_t* start, int32_t* end) {
  const Item* item = Item::From(handle);
  const auto [from, to] = item ? item->Selection() : std::pair(0, 0);
  if (start) *start = from;
  if (end) *end = to;
}

void SetFloat(Item& item, double value) { item.SetValue(std::isfinite(value) ? value : 0); }

int32_t GetInt(Item& item) { return int32_t(std::clamp<double>(std::round(item.Value()), INT32_MIN, INT32_MAX)); }

}  // namespace

const KVXItemSuite kItemSuite = {
    .size = sizeof(KVXItemSuite),
    .version = kKVXItemSuiteVersion,
    .Create = Create,
    .Destroy = Forward<Item, &Item::Destroy>,
    .GetID = Forward<Item, &Item::id>,
    .GetType = Forward<Item, &Item::type>,
    .GetDialog = Forward<Item, GetDialog>,
    .GetList = Forward<Item, &Item::list>,
    .AddToGroup = Forward<Item, AddToGroup>,
    .SetProcs = Forward<Item, &Item::SetProcs>,
    .GetProcs = Forward<Item, &Item::procs>,
    .SetUserData = Forward<Item, &Item::user_data>,
    .GetUserData = Forward<Item, &Item::user_data>,
    .DefaultTrack = Forward<Item, DefaultTrack>,
    .DefaultNotify = Forward<Item, DefaultNotify>,
    .DefaultTextToNumber = Forward<Item, DefaultTextToNumber>,
    .DefaultNumberToText = Forward<Item, DefaultNumberToText>,
    .SendNotify = Forward<Item, &Item::Notify>,
    .SetActionMask = Forward<Item, &Item::SetActionMask>,
    .GetActionMask = Forward<Item, &Item::action_mask>,
    .SetVisible = Forward<Item, &Item::SetVisible>,
    .GetVisible = Forward<Item, &Item::visible>,
    .SetEnabled = Forward<Item, &Item::SetEnabled>,
    .GetEnabled = Forward<Item, &Item::enabled>,
    .SetActive = Forward<Item, &Item::SetActive>,
    .GetActive = Forward<Item, &Item::IsActive>,
    .SetKnown = Forward<Item, &Item::SetKnown>,
    .GetKnown = Forward<Item, &Item::known>,
    .SetStyle = Forward<Item, &Item::SetStyle>,
    .GetStyle = Forward<Item, &Item::style>,
    .SetBounds = Forward<Item, &Item::SetBounds>,
    .GetBounds = Forward<Item, &Item::bounds>,
    .GetLocalRect = Forward<Item, &Item::LocalRect>,
    .MapPoint = MapPoint,
    .SetMagnification = Forward<Item, &Item::SetMagnification>,
    .Invalidate = Forward<Item, Invalidate>,
    .Update = Forward<Item, &Item::Update>,
    .SetText = Forward<Item, &Item::SetText>,
    .GetText = Forward<Item, &Item::Text>,
    .SetTip = Forward<Item, &Item::SetTip>,
    .GetTip = Forward<Item, &Item::tip>,
    .HideTip = [](KVXItemHandle) { QToolTip::hideText(); },
    .SetAccessibleName = Forward<Item, &Item::SetAccessibleName>,
    .SetFont = Forward<Item, &Item::SetFont>,
    .GetFont = Forward<Item, &Item::font>,
    .SetJustify = Forward<Item, &Item::SetJustify>,
    .GetJustify = Forward<Item, &Item::justify>,
    .SetMaxTextLength = Forward<Item, &Item::max_text_length>,
    .GetMaxTextLength = Forward<Item, &Item::max_text_length>,
    .SetSelection = Forward<Item, &Item::SetSelection>,
    .GetSelection = GetSelection,
    .SetInt = Forward<Item, SetFloat>,
    .GetInt = Forward<Item, GetInt>,
    .SetFloat = Forward<Item, SetFloat>,
    .GetFloat = Forward<Item, &Item::Value>,
    .SetNumberFormat = Forward<Item, &Item::SetNumberFormat>,
    .GetNumberFormat = Forward<Item, &Item::number_format>,
    .SetIcon = Forward<Item, &Item::SetIcon>,
    .GetIcon = Forward<Item, &Item::icon>,
    .SetHighlight = Forward<Item, &Item::SetHighlight>,
    .SetCursor = Forward<Item, &Item::SetCursor>,
};

}  // namespace window
