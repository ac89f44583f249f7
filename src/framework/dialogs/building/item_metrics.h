#pragma once

#include <cstdint>
#include <string_view>

#include "api/kvx_types.h"
#include "foundation/values/value.h"
#include "framework/core/texts/zstring.h"
#include "framework/dialogs/building/metric_adjustor.h"

// How large the items of a layout want to be, in the fonts and controls of the dialog manager.

struct ItemSize {
  int32_t width = 0;  // 0: the item has no wish
  int32_t height = 0;

  friend bool operator==(const ItemSize&, const ItemSize&) = default;
};

// The font of items that name none; the dialog font at first.
int32_t GetDefaultItemFont();
void SetDefaultItemFont(int32_t font);

int32_t TextWidth(const ZString& text, int32_t font);
int32_t LabelWidth(const ZString& label, int32_t font);  // "&" marks a shortcut and takes no room
int32_t LineHeight(int32_t font);
int32_t FontPointSize(int32_t font);

// The size of the title, or of "widthInChars" and "widthInDigits"; one line high, or "heightInLines".
ItemSize MeasureText(const ValueDictionary& description);

// Pictures can't be measured: asking for the size of one fails an assertion.
ItemSize MeasureItem(std::string_view type, const ValueDictionary& description);

// The metric adjustor of items, whose description names their "kvxItemType". A given height holds. A given width is a
// minimum, so that no translation is cut; only a text of several lines keeps it, and gets the lines that it needs.
void ItemMetrics(Trellis::MetricAdjustor& metrics, ValueDictionary& description);
