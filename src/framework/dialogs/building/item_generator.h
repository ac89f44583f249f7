#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <span>
#include <string>
#include <vector>

#include "foundation/values/value.h"
#include "framework/layout/generator.h"

// Turns a layout resource into descriptions, without making an item: the dictionary of its top view when that has a
// class, else the list of the items in it (void when there are none). Each has its "className", its arguments and
// extra data, "bounds" as x, y, w and h, and as "children" its attachments and the items that it encloses.
Value Reanimate(std::span<const uint8_t> resource);

// The generator behind it. It serves one layout.
class PowerTrellisGenerator : public CGenerator {
 public:
  explicit PowerTrellisGenerator(std::span<const ValueDictionary> extra_data);
  ~PowerTrellisGenerator() override;

  // From now on, an argument or variable of that name is an attribute of every item within its reach.
  void PropagateAttribute(std::string name) { propagated_.push_back(std::move(name)); }

  void Define(std::string_view name, const CExpressionScope& arguments, CExpressionScope& settings) override;
  void OpenBlock(const CExpressionScope& arguments, CExpressionScope& block) override;
  Node* Generate(std::string_view name, const CExpressionScope& settings, Node* enclosing) override;

  Value TakeResult();

 private:
  struct ProxyTreeNode;

  void MergeExtraData(ValueDictionary& description) const;

  std::map<std::string, ValueDictionary> extra_data_;
  std::vector<std::string> propagated_;
  std::vector<ValueDictionary> descriptions_;  // of the views, in the order of their headers
  std::unique_ptr<ProxyTreeNode> root_;
};
