#pragma once

class CImageDocData;
class COptimizationSettings;

namespace Vireo {
class SliceList;
}

// The settings with an entry for each group of the slices, and for no other. New entries are as the default group's.
COptimizationSettings ConformOptimizationSettings(COptimizationSettings settings, const Vireo::SliceList& slices);

// Brings in line with the document's slices what refers to them: the selection, the settings of slice groups, and
// rollovers. Slices that are set with a notification have it done already.
void ReconcileAfterSliceChange(CImageDocData& document);

// The hot spot that is selected at first must have a rollover with a selected state; otherwise there is none.
void ValidateDefaultSelectedHotSpot(CImageDocData& document);
