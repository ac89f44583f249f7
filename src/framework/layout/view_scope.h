#pragma once

#include <memory>
#include <string_view>
#include <vector>

#include "framework/layout/expression_scope.h"
#include "framework/layout/generator.h"

class CViewProxy;
class LayoutCursor;

// A scope in which views can be read, the top level of the layout language:
//
//   gap = 8;
//   group(placement: place_row, spacing: gap) { label(width: 60); field(width: 120, horizontal: align_fill); }
//
// A variable of a block is a setting of every view in it that doesn't give its own; the arguments of a view are not
// seen by the views inside it.
class CExpressViewScope : public CExpressionScope {
 public:
  enum class Constants { kInherited, kDefined };

  // Without a generator it has that of the parent, which must then be a view scope. Throws std::logic_error otherwise.
  CExpressViewScope(const CExpressionScope* parent, CGenerator* generator, CClientFunctions* functions = nullptr,
                    Constants constants = Constants::kInherited);

  // Reads statements and one view, lays that out and answers what the generator made of it. Any other text fails with
  // std::logic_error before anything is generated.
  CGenerator::Node* BuildLayout(std::string_view text);

 private:
  using Views = std::vector<std::unique_ptr<CViewProxy>>;

  Views ParseBody(LayoutCursor& cursor, const CViewProxy* enclosing);
  std::unique_ptr<CViewProxy> ParseView(LayoutCursor& cursor, const CViewProxy* enclosing);

  CGenerator& generator_;
};
