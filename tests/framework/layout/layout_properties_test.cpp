/*
 * Checks the property lists that describe variables, settings and functions, and that they match
 * what the expression language yields. Single properties come first, then lists built from them,
 * then lists exported from a scope, and at last the built-in descriptors.
 */
#include "framework/layout/layout_properties.h"

#include <gtest/gtest.h>

#include "framework/layout/expression_scope.h"
#include "framework/layout/layout_descriptors.h"

namespace {

TEST(LayoutProperties, AValueMustFitTheKind) {
  CLomVariableProperty property("bare");
  EXPECT_EQ(property.index, -1);
  property.SetText("text");
  EXPECT_THROW(property.SetNumber(1), std::invalid_argument);
  EXPECT_THROW(property.GetText(), std::invalid_argument);
  // The text was stored though its kind couldn't give it out, so changing the kind is enough to
  // read it.
  property.kind = LomKind::kText;
  EXPECT_EQ(property.GetText(), "text");
}

// Concatenating renumbers the copies by position, so the second "twice" has index 1, and Find
// returns the first. An index equal to the size, here 2, throws another exception than one beyond
// it.
TEST(LayoutProperties, AListNumbersItsCopies) {
  const CLomVariablePropertyList one{CLomVariableProperty("twice")};
  const CLomVariablePropertyList list = one.Concatenate(one);
  EXPECT_EQ(list.Find("twice"), list.Next(nullptr));
  EXPECT_EQ(list.Next(list.First())->index, 1);
  EXPECT_EQ(list.After(list.GetAt(1)), nullptr);
  EXPECT_EQ(list.Find(std::nullopt), nullptr);
  EXPECT_THROW(list.GetAt(2), std::out_of_range);
  EXPECT_THROW(list.GetAt(3), std::invalid_argument);
}

TEST(LayoutProperties, VariablesAreExportedByKind) {
  CExpressionScope scope;
  scope.ReadStatements("number = 3; code = 'canc'; text = 'ok'; undefined = y + 0;");
  const CLomVariablePropertyList list = ExportVariables(scope);
  EXPECT_EQ(list.Find("number")->GetNumber(), 3);
  // 'canc' stays in the list but with no kind, whereas 'ok' becomes text. A variable whose
  // expression uses an unknown name is exported as empty text.
  EXPECT_EQ(list.Find("code")->kind, LomKind::kNone);
  EXPECT_EQ(list.Find("text")->GetText(), "ok");
  EXPECT_EQ(list.Find("undefined")->GetText(), "");
}

TEST(LayoutDescriptors, AgreeWithTheLanguage) {
  CExpressionScope scope;
  // The constants must be defined first, as the loop evaluates each constant's name in this scope
  // and compares the result with the descriptor's number.
  scope.DefineLayoutConstants();
  for (const CLomVariableProperty& setting : GetLayoutSettingDescriptors(true)) {
    if (setting.type_name.empty()) continue;
    for (const auto& constant : GetEnumConstants(setting.type_name)) {
      EXPECT_EQ(scope.EvaluateSum(*constant.name), constant.GetNumber());
    }
  }
  EXPECT_EQ(GetLayoutSettingDescriptors(true).Find("child_vertical")->type_name, "vertical");
  EXPECT_THROW(GetEnumConstants("colour"), std::invalid_argument);
  EXPECT_EQ(GetBuiltinFunctionDescriptors().Find("step")->parameters->GetAt(3).repeating, true);
}

}  // namespace
