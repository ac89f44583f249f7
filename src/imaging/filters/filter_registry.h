// All filters by their names, which are unique. For the calling thread only.
#pragma once

#include <functional>
#include <memory>

#include "foundation/initializer.h"
#include "imaging/filters/filter.h"

// Gives the filter back when its name is taken.
std::unique_ptr<Tamarind::Filter> RegisterFilter(std::unique_ptr<Tamarind::Filter> filter);
// Hands over the filter of that name, if there is one.
std::unique_ptr<Tamarind::Filter> UnregisterFilter(const Tamarind::Filter& filter);

// Null when there is none. "null" is nobody's identifier.
Tamarind::Filter* FindFilterByName(const NanoTrellis::UnicodeString& name);
Tamarind::Filter* FindFilterByID(Atom id);

// Visits the filters in the order of their names' bytes.
void EnumerateFilters(const std::function<void(Tamarind::Filter&)>& visit);

// The initializer's end empties the registry.
SInitializer MakeFilterInitializer();
