#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "framework/layout/generator.h"
#include "framework/layout/layout_vocabulary.h"

// One view of a layout: a rectangle that holds its children in a column, in a row, or as pages on top of each other.
// Given sizes are minimums. Labels in a column's rows come to one width, and the children of a row share the line that
// their "top_inset" names.
class CViewProxy {
 public:
  // Takes its settings from the arguments and from what `parent` hands down, and lets the generator add to them.
  CViewProxy(CGenerator& generator, std::string_view name, const CExpressionScope& arguments, const CViewProxy* parent);

  void SetChildren(std::vector<std::unique_ptr<CViewProxy>> children) { children_ = std::move(children); }

  // Measures from the leaves up, places from the top down, and hands each view to the generator. Call it once.
  CGenerator::Node* Layout(CGenerator& generator);

 private:
  // What a view has once across and once down. Settings have 32 bits; their sums need more.
  struct Extent {
    int64_t position = 0;  // within the enclosing view
    int64_t size = 0;
    int64_t offset = 0;  // added to the position at the end
    int64_t start_outset = 0, end_outset = 0;
    int64_t start_margin = 0, end_margin = 0;
    Alignment alignment = Alignment::kUnset;
    Alignment child_alignment = Alignment::kUnset;

    int64_t Margins() const { return start_margin + end_margin; }
    int64_t ContentStart() const { return start_outset + start_margin; }
    Alignment AlignmentOr(Alignment unset) const { return alignment == Alignment::kUnset ? unset : alignment; }
    void CoverOutsets(const Extent& first, const Extent& last);
  };
  using Axis = Extent CViewProxy::*;

  void CopySettings(const CExpressionScope& arguments);
  void ReadSettings(const CExpressionScope& arguments);

  void Measure();
  void MeasureColumn();
  void MeasureRow();
  void MeasurePages();
  int64_t GetRunLength(Axis axis) const;
  bool StartsWithLabel() const;

  void Place();
  void PlaceColumn();
  void PlaceRow();
  void PlacePages();
  void PlaceRun(Axis axis, Alignment unset);
  size_t PlaceTrailingRun(Axis axis);
  void AlignAcross(CViewProxy& child, bool aligns_labels) const;
  void AlignDown(CViewProxy& child) const;
  void WidenLabel(int64_t label_width);

  CGenerator::Node* Publish(CGenerator& generator, CGenerator::Node* enclosing);

  std::string name_;
  CExpressionScope settings_;
  const CViewProxy* parent_;
  std::vector<std::unique_ptr<CViewProxy>> children_;

  Extent across_, down_;
  Placement placement_ = Placement::kColumn;
  int64_t spacing_ = 0;
  int64_t inset_ = 0;
  int64_t top_inset_ = 0;
  int64_t outset_ = 0;
  int64_t label_width_ = 0;
  bool has_label_ = false;
  bool reverse_ = false;
  bool offscreen_;  // this view or one around it holds pages
};
