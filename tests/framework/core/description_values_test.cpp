/*
 * Checks how typed getters read a description dictionary, how a title is chosen from one, and how
 * an attachment and a resource lookup behave at their edges. The getter cases share one constant
 * dictionary whose keys hint at the values they hold. The attachment case uses local types that
 * count calls, so its results are plain numbers.
 */
#include "framework/core/description_values.h"

#include <gtest/gtest.h>

#include "foundation/exceptions.h"
#include "foundation/text/four_char_code.h"
#include "framework/core/attachment.h"
#include "framework/core/resource_data.h"

using NanoTrellis::AssertionFailedException;
using NanoTrellis::UnicodeString;

namespace {

const ValueDictionary kDescription{{"void", Value()},
                                   {"zero", 0},
                                   {"seven", 7},
                                   {"true", true},
                                   {"code", Value("ok  ")},
                                   {"wide code", UnicodeString("ok  ")},
                                   {"short", Value("ok")},
                                   {"key", UnicodeString("$$$/Test/Hello=Hello")}};

TEST(DescriptionValues, GettersTakeVoidAsAbsentAndBothKindsOfText) {
  for (Atom absent : {"void", "missing"}) {
    EXPECT_TRUE(GetBooleanOption(kDescription, absent, true));
    EXPECT_EQ(GetIntProperty(kDescription, absent, 3), 3);
    EXPECT_EQ(GetStringPropertyOr(kDescription, absent, "else"), "else");
    EXPECT_EQ(GetAtomOrLong(kDescription, absent, kAnyMessage), kAnyMessage);
  }
  // Four characters of either kind of text make one code, and the trailing spaces count: "ok"
  // alone throws below.
  for (Atom code : {"code", "wide code"}) {
    EXPECT_EQ(GetIntProperty(kDescription, code), FourCC("ok  "));
    EXPECT_EQ(GetAtomOrLong(kDescription, code, {}), MessageFromString("ok  "));
  }
  EXPECT_FALSE(GetBooleanOption(kDescription, "zero", true));
  EXPECT_TRUE(GetBooleanOption(kDescription, "seven", false));
  EXPECT_EQ(GetAtomOrLong(kDescription, "seven", {}), MessageId(7));
  // A boolean is taken neither as text nor as a number here, so the default comes back.
  EXPECT_EQ(GetAtomOrLong(kDescription, "true", kAnyMessage), kAnyMessage);
  EXPECT_EQ(GetZStringProperty(kDescription, "key").ToNativeString(), "Hello");
  EXPECT_THROW(GetIntProperty(kDescription, "short"), AssertionFailedException);
  EXPECT_THROW(GetBooleanOption(kDescription, "code", false), AssertionFailedException);
}

TEST(DescriptionValues, NarrowTitlesAreKeysOrCodes) {
  // Narrow text without a key is shown only if it has four characters: "Save" does, while "Hello"
  // has five and gives an empty title. Wide text passes as it is, even with an equals sign.
  const std::pair<Value, const char*> kCases[] = {{Value("$$$/Test/Hello=Hello"), "Hello"},
                                                  {Value("Hello"), ""},
                                                  {Value("Save"), "Save"},
                                                  {UnicodeString("a=b"), "a=b"}};
  for (const auto& [title, shown] : kCases) EXPECT_EQ(GetTitle({{"text", title}}).ToNativeString(), shown);
}

TEST(Attachment, ReactsToItsMessageAndLeavesItsOwner) {
  struct Owner {
    void RemoveAttachment(TAttachment<Owner>*) { ++removed; }
    int removed = 0;
  } owner;
  struct Counter : TAttachment<Owner> {
    using TAttachment::TAttachment;
    void ExecuteSelf(MessageId, void*) override { ++count; }
    int count = 0;
  };
  {
    // With executeHost at 0, Execute returns false for message 4002, which it handles, and true
    // for 4000, which leaves the count alone.
    Counter counter(ValueDictionary{{"message", 4002}, {"executeHost", 0}});
    counter.SetOwnerHost(&owner);
    EXPECT_TRUE(counter.Execute(MessageId(4000), nullptr));
    EXPECT_FALSE(counter.Execute(MessageId(4002), nullptr));
    EXPECT_EQ(counter.count, 1);
  }
  // The inner block has ended, so the counter's destructor has made its one RemoveAttachment call
  // while the owner still lives.
  EXPECT_EQ(owner.removed, 1);
}

TEST(ResourceData, AMissingResourceFailsOnlyWhenLoaded) {
  EXPECT_FALSE(HasResourceData(FourCC("TEXT"), "Nothing"));
  EXPECT_THROW(LoadResourceData(FourCC("TEXT"), "Nothing"), NanoTrellis::NullPointerException);
}

}  // namespace
