#include "framework/layout/view_scope.h"

#include <stdexcept>

#include "framework/layout/expression_parser.h"
#include "framework/layout/view.h"

namespace {

const CExpressViewScope& RequireViewScope(const CExpressionScope* parent) {
  if (!parent) throw std::logic_error("Warning! (fGenerator)");
  const auto* view_scope = dynamic_cast<const CExpressViewScope*>(parent);
  if (!view_scope) throw std::logic_error("Warning! (viewParentScope)");
  return *view_scope;
}

}  // namespace

CExpressViewScope::CExpressViewScope(const CExpressionScope* parent, CGenerator* generator, CClientFunctions* functions,
                                     Constants constants)
    : CExpressionScope(parent, functions), generator_(generator ? *generator : RequireViewScope(parent).generator_) {
  if (constants == Constants::kDefined) DefineLayoutConstants();
}

CGenerator::Node* CExpressViewScope::BuildLayout(std::string_view text) {
  LayoutCursor cursor(text);
  const Views views = ParseBody(cursor, nullptr);
  if (!cursor.AtEnd()) throw std::logic_error("Warning! (*definition == 0)");
  if (views.size() != 1) throw std::logic_error("Warning! (viewProxyList->size() == 1)");
  return views.front()->Layout(generator_);
}

CExpressViewScope::Views CExpressViewScope::ParseBody(LayoutCursor& cursor, const CViewProxy* enclosing) {
  const LayoutCursor::Nesting nesting(cursor);
  ExpressionParser parser(*this, cursor);
  Views views;
  while (true) {
    if (parser.ParseCommand() || parser.ParseAssignment()) continue;
    std::unique_ptr<CViewProxy> view = cursor.Attempt([&] { return ParseView(cursor, enclosing); });
    if (!view) return views;
    views.push_back(std::move(view));
  }
}

std::unique_ptr<CViewProxy> CExpressViewScope::ParseView(LayoutCursor& cursor, const CViewProxy* enclosing) {
  const std::string_view name = cursor.ReadIdentifier();
  CExpressionScope arguments(this);
  if (name.empty() || !ExpressionParser(arguments, cursor).ParseArgumentList()) return nullptr;

  auto view = std::make_unique<CViewProxy>(generator_, name, arguments, enclosing);
  if (cursor.Accept(";")) return view;
  if (!cursor.Accept("{")) return nullptr;

  CExpressViewScope block(this, &generator_);
  generator_.OpenBlock(arguments, block);
  view->SetChildren(block.ParseBody(cursor, view.get()));
  return cursor.Accept("}") ? std::move(view) : nullptr;
}
