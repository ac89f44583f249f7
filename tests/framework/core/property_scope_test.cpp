/*
 * Tests a property scope, in which a key such as A/B leads through nested dictionaries. A follower
 * listens to one key and logs its name, so the log shows which keys were told of a change and in
 * what order.
 */
#include "framework/core/properties/property_scope.h"

#include <gtest/gtest.h>

#include <functional>
#include <string>

#include "foundation/exceptions.h"
#include "framework/core/properties/property_listener.h"

namespace {

class PropertyScopeTest : public testing::Test {
 protected:
  // Logs the key that it hears of.
  struct Follower : LPropertyListener {
    Follower(Atom key, PropertyScope& scope, std::string& log) : LPropertyListener(key, scope), log(log) {
      StartListening();
    }
    void PropertyChanged() override {
      log += GetKey().GetText() + " ";
      if (reaction) reaction();
    }
    std::string& log;
    std::function<void()> reaction;
  };

  PropertyScope scope{"Test"};
  std::string log;
};

TEST_F(PropertyScopeTest, PathsWalkThroughDictionaries) {
  EXPECT_TRUE(scope.GetValue("A/B").IsVoid());
  // Reading a path that isn't there creates nothing on the way.
  EXPECT_FALSE(scope.HasProperty("A"));
  scope.SetInteger("A/B", 5);
  EXPECT_EQ(scope.GetValue("A"), Value(ValueDictionary{{"B", 5}}));
  EXPECT_EQ(scope.GetInteger("A/B", 0), 5);
  const ValueDictionary before = scope.GetValues();
  // A/B holds the number 5 and not a dictionary, so the path can't go on; the failed call must
  // leave the values as they were.
  EXPECT_THROW(scope.SetValue("A/B/C", 6), NanoTrellis::OperationFailedException);
  EXPECT_EQ(scope.GetValues(), before);
  scope.RemoveValue("A/B");
  EXPECT_FALSE(scope.HasProperty("A/B"));
}

TEST_F(PropertyScopeTest, NumbersAndTruthValuesReadAsEachOther) {
  scope.SetInteger("seven", 7);
  scope.SetValue("true", true);
  EXPECT_TRUE(scope.GetBoolean("seven", false));
  EXPECT_EQ(scope.GetInteger("true", 0), 1);
  EXPECT_EQ(scope.GetDouble("seven", 0), 7);
  EXPECT_EQ(scope.GetInteger("missing", 3), 3);
  EXPECT_FALSE(scope.HasProperty("missing"));
  // Unlike GetInteger with a default, this getter stores the 0 that it returns.
  EXPECT_EQ(scope.GetIntegerOrZero("missing"), 0);
  EXPECT_TRUE(scope.HasProperty("missing"));
  EXPECT_THROW(scope.GetUnicodeString("seven"), NanoTrellis::AssertionFailedException);
}

TEST_F(PropertyScopeTest, ChangesAreToldFromTheInsideOut) {
  Follower outer("A", scope, log), inner("A/B", scope, log), deep("A/C/D", scope, log);
  scope.SetValue("A", ValueDictionary{{"B", 1}, {"C", ValueDictionary{{"D", 2}}}});
  // One set on A tells the followers of paths inside the new value first and that of A last.
  EXPECT_EQ(log, "A/B A/C/D A ");
  log.clear();
  scope.SetValue("A/B", 3);
  // A change to A/B is told to its own follower, not to those of A or A/C/D.
  EXPECT_EQ(log, "A/B ");
}

TEST_F(PropertyScopeTest, AListenerMayLeaveWhileItIsTold) {
  Follower last("A", scope, log);
  // The listener takes itself off in the middle of being told, so the second set adds nothing to
  // the log.
  last.reaction = [&] { scope.RemovePropertyListener("A", &last); };
  scope.SetInteger("A", 1);
  scope.SetInteger("A", 2);
  EXPECT_EQ(log, "A ");
}

TEST_F(PropertyScopeTest, ScopesAreFoundByTheirExactNames) {
  EXPECT_EQ(PropertyScope::FindScope("Test"), &scope);
  EXPECT_EQ(PropertyScope::FindScope("test"), nullptr);
}

}  // namespace
