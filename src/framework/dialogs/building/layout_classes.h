#pragma once

#include <functional>
#include <memory>
#include <variant>

#include "foundation/values/value.h"
#include "framework/dialogs/building/metric_adjustor.h"
#include "framework/dialogs/kvx_item.h"
#include "framework/dialogs/window.h"

// The name of a view in a layout is that of a class. A class says how large its objects want to be (the metric
// adjustor) and makes them from their descriptions (the creator). A view of no class, such as `group`, only holds
// others.

// What a creator made: nothing; a window, which is the caller's; an item, which is its dialog's; an attachment; or a
// dialog that was there before and took the description.
using LayoutObject =
    std::variant<std::monostate, std::unique_ptr<LKVXWindow>, LKVXItem*, TAttachment<LKVXItem>*, KVXDialogRef>;
inline bool IsNothing(const LayoutObject& object) { return std::holds_alternative<std::monostate>(object); }

using ClassCreator = std::function<LayoutObject(const ValueDictionary& description)>;
using ClassMetricAdjustor = std::function<void(Trellis::MetricAdjustor& metrics, ValueDictionary& description)>;

// Registering a name again replaces its function.
void RegisterClassCreator(Atom name, ClassCreator creator);
void RegisterClassMetricAdjustor(Atom name, ClassMetricAdjustor adjustor);
bool HasClassCreator(Atom name);
bool HasMetricAdjustor(Atom name);

// These do nothing for an unknown name.
LayoutObject CreateByClass(Atom name, const ValueDictionary& description);
void AdjustMetrics(Atom name, Trellis::MetricAdjustor& metrics, ValueDictionary& description);
