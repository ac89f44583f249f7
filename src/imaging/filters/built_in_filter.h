#pragma once

#include "imaging/filters/filter_description.h"

// Runs a built-in filter on the tiles of a layer.
class BuiltInFilter final : public Tamarind::Filter {
 public:
  explicit BuiltInFilter(const TBuiltInFilter& filter) : filter_(filter) {}

  GRect Execute(const ValueDictionary& parameters, const Tamarind::FilterTarget& target,
                const Tamarind::ImageTileArray& source, const GRect& full_bounds, Tamarind::ImageTileArray& destination,
                LProgressScope* progress) const override;
  bool Applies(const Tamarind::FilterTarget& target, const Tamarind::ImageTileArray& tiles) const override;

  ValueDictionary GetParameters() const override;
  bool KeepsTransparency() const override { return !filter_.GetMode(RequestKind::kLayer).IsSupported(); }
  Atom GetID() const override { return filter_.GetInfo(); }
  NanoTrellis::UnicodeString GetName() const override { return filter_.GetName(); }
  bool GetAdapterFlag() const override { return filter_.GetRow().adapter_flag; }

 private:
  TBuiltInFilter filter_;
};

// Registers those of the built-in filters whose names are free.
void InitBuiltinFilters();
