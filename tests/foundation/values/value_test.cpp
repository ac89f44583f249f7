/*
 * Checks the variant value with its lists and dictionaries: copying, ordering, strict getters, and
 * the byte stream. Write and Read turn a value into big-endian bytes and back, which the stream
 * tests use for round trips and for damaged input. Misuse by the caller shows as
 * AssertionFailedException, while bad bytes give OperationFailedException or ReadOffEndException.
 */
#include "foundation/values/value.h"

#include <gtest/gtest.h>

#include <cmath>

#include "foundation/exceptions.h"
#include "foundation/file_exceptions.h"
#include "foundation/streams/memory_port.h"
#include "foundation/values/value_stream.h"

using NanoTrellis::AssertionFailedException;
using NanoTrellis::OperationFailedException;

namespace {

std::vector<uint8_t> Write(const Value& value) {
  MemBlockPort port;
  SWriteStream stream(port, std::endian::big);
  WriteValueToStream(stream, value);
  stream.Finish();
  return std::vector<uint8_t>(port.GetBlock()->GetBytes().begin(), port.GetBlock()->GetBytes().end());
}

Value Read(const std::vector<uint8_t>& bytes) {
  SReadStream stream(bytes, std::endian::big);
  return ReadValueFromStream(stream);
}

}  // namespace

TEST(Value, ACopyKeepsItsContent) {
  ValueDictionary inner{{"list", ValueList{1, 2}}};
  Value original(inner), copy(original);
  // Changes a list inside a dictionary inside the copy; if a level stayed shared, original or
  // inner would change as well.
  copy.GetDictionary().Lookup("list")->GetList().Append(3);
  copy.GetDictionary().Set("new", true);
  EXPECT_EQ(original, Value(inner));
  EXPECT_EQ(inner.Get("list").GetList().GetCount(), 2u);
  EXPECT_EQ(copy.GetDictionary().Get("list"), Value(ValueList{1, 2, 3}));

  ValueList list{1, 2, 3};
  const ValueList before = list;
  list.RemoveAt(1);
  EXPECT_EQ(list, (ValueList{1, 3}));
  EXPECT_THROW(list.RemoveAt(2), AssertionFailedException);
  list.Resize(3);
  EXPECT_EQ(list, (ValueList{1, 3, Value()}));
  EXPECT_EQ(before, (ValueList{1, 2, 3}));
}

TEST(Value, OrderedByTypeThenContent) {
  // Listed from least to greatest: the type decides first, then the content. Bytes compare as
  // unsigned numbers and a prefix comes before the longer one, so {1, 2, 0} precedes {1, 255}. In
  // dictionaries the key counts before the value.
  const Value ascending[] = {
      {},
      -7,
      3,
      false,
      true,
      Value(1.0),
      Value(1.0, "older unit"),
      Value(1.0, "younger unit"),
      Value(NanoTrellis::UnicodeString(u"B")),
      Value(NanoTrellis::UnicodeString(u"a")),
      Value("a"),
      ByteArray(std::vector<uint8_t>{1, 2}),
      ByteArray(std::vector<uint8_t>{1, 2, 0}),
      ByteArray(std::vector<uint8_t>{1, 255}),
      ValueList{1, 2},
      ValueList{1, 2, 3},
      ValueList{1, 3},
      ValueDictionary(),
      ValueDictionary{{"older key", 2}},
      ValueDictionary{{"younger key", 1}},
  };
  for (size_t i = 0; i < std::size(ascending); ++i) {
    for (size_t j = 0; j < std::size(ascending); ++j) {
      EXPECT_EQ(ascending[i] < ascending[j], i < j) << i << " " << j;
      EXPECT_EQ(ascending[i] == ascending[j], i == j) << i << " " << j;
    }
  }
  EXPECT_FALSE(Value(NAN) == Value(NAN));
}

TEST(Value, GettersAreStrict) {
  EXPECT_EQ(Value(7).GetDouble(), 7.0);
  Atom unit;
  // A whole number passes as a double, but not where a unit is asked for.
  EXPECT_THROW(Value(7).GetDoubleWithUnit(unit), AssertionFailedException);
  EXPECT_THROW(Value(true).GetLong(), AssertionFailedException);
  EXPECT_THROW(ValueList{1}.Get(1), AssertionFailedException);
  EXPECT_THROW(ValueList().Last(), AssertionFailedException);
  Value found;
  ValueDictionary holds_void{{"a", Value()}};
  // An empty value counts as not found, though the key is there.
  EXPECT_FALSE(holds_void.Get("a", found));
  EXPECT_TRUE(holds_void.Contains("a"));
}

TEST(ValueStream, RoundTrip) {
  Value value = ValueDictionary{{"long", -2},
                                {"bool", true},
                                {"double", 2.5},
                                {"text", NanoTrellis::UnicodeString(u"\u20ac")},
                                {"narrow", std::string("a\0b", 3)},
                                {"bytes", ByteArray(std::vector<uint8_t>{1, 2})},
                                {"list", ValueList{1, ValueDictionary(), Value()}}};
  EXPECT_EQ(Read(Write(value)), value);
  // This form has no place for the unit, so it is lost.
  EXPECT_EQ(Read(Write(Value(2.5, "unit"))), Value(2.5));
  // Type 8 for the dictionary, count 1, key length 2, the key, then type 2 for bool and its value
  // 1.
  EXPECT_EQ(Write(ValueDictionary{{"ab", true}}), (std::vector<uint8_t>{8, 0, 0, 0, 1, 0, 0, 0, 2, 'a', 'b', 2, 1}));

  // Where the type is clear, its byte may be missing.
  const auto bytes = Write(ValueDictionary{{"ab", true}}), list_bytes = Write(ValueList{5, 6});
  SReadStream dictionary(bytes, std::endian::big), list(list_bytes, std::endian::big);
  dictionary.Skip(1);
  list.Skip(1);
  EXPECT_EQ(ReadValueDictionaryFromStream(dictionary), (ValueDictionary{{"ab", true}}));
  EXPECT_EQ(ReadValueListFromStream(list), (ValueList{5, 6}));
}

TEST(ValueStream, DamagedBytesFail) {
  std::vector<uint8_t> whole = Write(ValueDictionary{{"a", ValueList{1, Value("text")}}, {"b", 5}});
  for (size_t length = 0; length < whole.size(); ++length) {
    EXPECT_THROW(Read({whole.begin(), whole.begin() + length}), OperationFailedException) << length;
  }
  EXPECT_THROW(Read({9}), OperationFailedException);
  // Type 7 is a list. It claims 0xFFFFFFFF items with one byte behind it, so reading must run into
  // the end of the data.
  EXPECT_THROW(Read({7, 255, 255, 255, 255, 0}), ReadOffEndException);

  std::vector<uint8_t> nested;
  for (int i = 0; i < 10000; ++i) nested.insert(nested.end(), {7, 0, 0, 0, 1});
  // The innermost item is an empty value, which completes the bytes; only the depth makes them
  // fail.
  nested.push_back(0);
  EXPECT_THROW(Read(nested), OperationFailedException);

  // A key of 256 characters is too long to write, although its length takes four bytes.
  EXPECT_THROW(Write(ValueDictionary{{std::string(256, 'k').c_str(), 1}}), AssertionFailedException);
}
