/*
 * Tests the helpers around property scopes: default scopes for listeners, getters that may store
 * their default, setters that act on a change, copies between scopes, and adapters that derive one
 * key from others. Counter listens to one key and counts its changes, so a test can tell a silent
 * write from one that is told.
 */
#include "framework/core/properties/property_values.h"

#include <gmock/gmock.h>

#include <memory>

#include "foundation/exceptions.h"
#include "framework/core/properties/property_adapters.h"

namespace {

struct Counter : LPropertyListener {
  template <class... Arguments>
  explicit Counter(Arguments&&... arguments) : LPropertyListener(arguments...) {
    StartListening();
  }
  void PropertyChanged() override { ++changes; }
  using LPropertyListener::GetScope;
  int changes = 0;
};

TEST(Properties, BuiltInScopesAreTheOldest) {
  PropertyScope own("Own");
  EXPECT_THAT(PropertyScope::GetScopeNames(), testing::ElementsAre("Global Properties", "Transient Properties", "Own"));
}

TEST(Properties, ListenersTakeTheNamedScopeElseTheInnermostDefault) {
  PropertyScope outer("Outer"), inner("Inner");
  const auto bound = [](const char* name) {
    return Counter(ValueDictionary{{"property", Value("A")}, {"propertyScope", Value(name)}}).GetScope().GetName();
  };
  {
    StDefaultPropertyScope first(outer);
    {
      StDefaultPropertyScope second(inner);
      // An unknown name falls back to the innermost default scope. That is inner here, outer once
      // this block ends, and the global properties when no default is left.
      EXPECT_EQ(bound("unknown"), "Inner");
      EXPECT_EQ(bound("Transient Properties"), "Transient Properties");
    }
    EXPECT_EQ(&Counter("A").GetScope(), &outer);
  }
  EXPECT_EQ(bound("unknown"), "Global Properties");
}

TEST(Properties, OnlySomeGettersStoreTheirDefault) {
  const ByteArray hi(std::vector<uint8_t>{'h', 'i'});
  // stored is what lies under the key afterwards, and void marks a getter that leaves nothing
  // there. GetString answers with text but stores bytes, so its two values differ.
  const struct {
    std::function<Value(PropertyScope&)> get;
    Value answer, stored;
  } kCases[] = {
      {[](PropertyScope& scope) { return scope.GetOrStoreInteger("A", 20); }, 20, 20},
      {[&](PropertyScope& scope) { return scope.GetOrStoreData("A", hi); }, hi, hi},
      {[](PropertyScope& scope) { return scope.GetString("A", "hi"); }, Value("hi"), hi},
      {[](PropertyScope& scope) { return scope.GetStdString("A", "hi"); }, Value("hi"), {}},
      {[](PropertyScope& scope) { return scope.GetList("A", {1}); }, ValueList{1}, {}},
  };
  for (const auto& [get, answer, stored] : kCases) {
    PropertyScope scope("Test");
    Counter counter("A", scope);
    EXPECT_EQ(get(scope), answer);
    // Asked again, a getter that stored its default reads it back and tells nobody a second time:
    // one change, not two.
    EXPECT_EQ(get(scope), answer);
    EXPECT_EQ(scope.GetValue("A"), stored);
    EXPECT_EQ(counter.changes, stored.IsVoid() ? 0 : 1);
  }
  EXPECT_THROW(PropertyScope("Test").GetBoolean("A"), NanoTrellis::AssertionFailedException);
}

TEST(Properties, UnchangedAndSilencedKeysTellNobody) {
  PropertyScope scope("Test");
  Counter counter("A", scope);
  // The key is missing, and an empty text counts as no change from that.
  SetScopeZStringIfChanged(scope, "A", {});
  EXPECT_TRUE(scope.SetBroadcasting("A", false));
  scope.SetInteger("A", 1);
  // The call returns the former state, so it gives true when silencing and false here.
  EXPECT_FALSE(scope.SetBroadcasting("A", true));
  // The key holds 1, which reads as true, so this counts as unchanged.
  SetBooleanPropertyIfChanged(scope, "A", true);
  EXPECT_EQ(counter.changes, 0);
  SetIntegerPropertyIfChanged(scope, "A", 2);
  EXPECT_EQ(counter.changes, 1);
}

TEST(Properties, CopiesTakeTheDefaultForWhatIsMissing) {
  PropertyScope from("From"), to("To");
  const ZString text = ZString::FromNativeBytes("text");
  from.SetInteger("There", 1);
  for (Atom key : {"There", "Skipped"}) CopyProperty(from, to, key);
  CopyPropertyOrDefault(from, to, "Value", 2);
  CopyIntegerProperty(from, to, "Number", 3);
  CopyScopeZString(from, to, "Text", text);
  EXPECT_EQ(to.GetValues(),
            (ValueDictionary{{"There", 1}, {"Value", 2}, {"Number", 3}, {"Text", text.GetUnicodeString()}}));
  // CopyIntegerProperty leaves its default in the source as well: Number is there, while Value and
  // Text are not.
  EXPECT_EQ(from.GetValues(), (ValueDictionary{{"There", 1}, {"Number", 3}}));
  ZString read;
  EXPECT_FALSE(GetScopeZString(from, "Text", read));
  EXPECT_TRUE(GetScopeZString(to, "Text", read) && read == text);
}

TEST(Properties, TreesAreCopiedBelowAKeyOrMergedAtTheTop) {
  PropertyScope from("From"), to("To");
  from.SetInteger("Tree/A", 1);
  to.SetInteger("B", 2);
  // An empty target key merges the children at the top, so A joins B; an empty source key puts the
  // whole scope below All.
  CopyPropertyTree(from, "Tree", to, "");
  CopyPropertyTree(from, "", to, "All");
  EXPECT_EQ(to.GetValues(), (ValueDictionary{{"A", 1}, {"B", 2}, {"All", from.GetValues()}}));
  EXPECT_EQ(JoinValueList({Value("a"), Value("b")}, ", "), "a, b");
}

TEST(PropertyAdapters, FollowTheirKeysAndOutliveTheirScope) {
  auto scope = std::make_unique<PropertyScope>("Test");
  BooleanPropertyAdapter any(*scope, "Any", BooleanPropertyAdapter::Mode::kAny);
  BooleanPropertyAdapter all(*scope, "All", BooleanPropertyAdapter::Mode::kAll);
  FilePathPropertyAdapter path("Path", "Shown", *scope);
  for (Atom key : {"A", "B"}) any.AddKey(key), all.AddKey(key);
  // With A true and B not set, any holds and all doesn't; B at 7 counts as true and completes all.
  scope->SetValue("A", true);
  EXPECT_TRUE(scope->GetBoolean("Any"));
  EXPECT_FALSE(scope->GetBoolean("All"));
  scope->SetInteger("B", 7);
  EXPECT_TRUE(scope->GetBoolean("All"));

  EXPECT_EQ(scope->GetUnicodeString("Shown").UTF8(), "<None>");
  scope->SetValue("Path", FilePathToValue(MakeFilePath("/pictures/é.gif")));
  EXPECT_EQ(scope->GetUnicodeString("Shown").UTF8(), "/pictures/é.gif");
  // The adapters are destroyed later, at the end of the test, and have to cope with a scope that
  // is gone.
  scope.reset();
}

}  // namespace
