#pragma once

#include <string_view>

#include "framework/layout/expression_scope.h"

// Makes something of the views of a layout: it says how large they want to be, and hears where they came to lie.
class CGenerator {
 public:
  // What a generator makes of one view. It stays the generator's.
  struct Node {};

  virtual ~CGenerator() = default;

  // Called when a view's header has been read. `settings` holds what the layout will go by, and may be changed.
  virtual void Define(std::string_view name, const CExpressionScope& arguments, CExpressionScope& settings) = 0;

  // Called before a view's block is read. The views in it don't see the header's arguments, unless they are copied
  // here.
  virtual void OpenBlock(const CExpressionScope& /*arguments*/, CExpressionScope& /*block*/) {}

  // Called after the layout, parents before children. `settings` now has "left" and "top" within the enclosing view,
  // "width", "height", "label_width" and the outsets. `enclosing` is null for the top view.
  virtual Node* Generate(std::string_view name, const CExpressionScope& settings, Node* enclosing) = 0;
};
