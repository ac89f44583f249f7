/*
 * Checks dictionaries used as descriptors: how keys and enum values get one spelling, how typed
 * getters and setters treat units and ranges, and how it all is written to bytes and read back.
 * Known names become four-character codes, kept as "_" and the code with blanks as underscores;
 * other names stay as they are. The local Write and Read wrap the stream calls, so that the tests
 * can compare plain strings.
 */
#include "foundation/values/descriptor.h"

#include <gtest/gtest.h>

#include <stdexcept>

#include "foundation/exceptions.h"
#include "foundation/streams/memory_port.h"
#include "foundation/text/four_char_code.h"
#include "foundation/values/descriptor_stream.h"
#include "foundation/values/terminology.h"

using NanoTrellis::OperationFailedException;

namespace {

std::string Write(const ValueDictionary& descriptor, std::endian order = std::endian::big, bool leading_zero = false) {
  MemBlockPort port;
  SWriteStream stream(port, order);
  WriteActionDescriptor(stream, descriptor, leading_zero);
  stream.Finish();
  return std::string(port.GetBlock()->GetBytes().begin(), port.GetBlock()->GetBytes().end());
}

ValueDictionary Read(std::string_view bytes, std::endian order = std::endian::big) {
  SReadStream stream({reinterpret_cast<const uint8_t*>(bytes.data()), bytes.size()}, order);
  return ReadActionDescriptor(stream);
}

// Takes the literal with its length, since a plain const char* would end at the first zero byte.
std::string operator""_b(const char* text, size_t size) { return std::string(text, size); }

}  // namespace

TEST(Terminology, Names) {
  EXPECT_EQ(LookupTerminologyCode("opacity"), FourCC("Opct"));
  EXPECT_EQ(LookupTerminologyCode("JPEG"), FourCC("JPEG"));
  EXPECT_EQ(LookupTerminologyCode("zoomOut"), FourCC("ZmOt"));
  for (const char* unknown : {"", "Opacity", "fillOpacity", "zzz"}) EXPECT_EQ(LookupTerminologyCode(unknown), 0u);
}

TEST(Descriptor, KeysHaveOneStoredSpelling) {
  ValueDictionary descriptor;
  SetDescriptorInteger(descriptor, "opacity", 1);
  SetDescriptorInteger(descriptor, "_Opct", 2);
  // Both spellings name one entry, so the second call overwrote the first.
  EXPECT_EQ(descriptor.GetCount(), 1u);
  EXPECT_EQ(GetDescriptorInteger(descriptor, "opacity"), 2);
  EXPECT_EQ(MakeDescriptorKey("mode").GetText(), "_Md__");
  EXPECT_EQ(MakeDescriptorKey("fillOpacity").GetText(), "fillOpacity");
  EXPECT_FALSE(MakeDescriptorKey({}));
}

TEST(Descriptor, StoredForms) {
  ValueDictionary descriptor;
  SetDescriptorPercent(descriptor, "percent", 200, 50);
  EXPECT_EQ(descriptor.Get("percent"), Value(25.0, "percentUnit"));
  Atom unit;
  SetDescriptorDouble(descriptor, "plain", 1.5);
  EXPECT_EQ(GetDescriptorUnitDouble(descriptor, "plain", unit), 1.5);
  EXPECT_EQ(unit, Atom("noneUnit"));

  GRect rect{.left = 1, .top = 2, .right = 3, .bottom = 4};
  SetDescriptorRect(descriptor, "bounds", rect);
  EXPECT_EQ(GetDescriptorRect(descriptor, "bounds"), rect);
  EXPECT_TRUE(DescriptorHasClass(GetDescriptorObject(descriptor, "bounds"), "rect16"));

  SetDescriptorEnum(descriptor, "kind", "Kind", "none");
  EXPECT_TRUE(DescriptorKeysEqual(GetDescriptorEnum(descriptor, "kind"), "none"));
  // The value was stored as "_None", so the second entry matches and not the first, which has the
  // readable name.
  constexpr EnumCode kCodes[] = {{0, "none"}, {7, "_None"}};
  EXPECT_EQ(LookupEnumCode({"Kind", kCodes}, descriptor.Get("kind")), 7);
}

TEST(Descriptor, Ranges) {
  ValueDictionary descriptor;
  SetDescriptorInteger(descriptor, "opacity", 150);
  EXPECT_EQ(GetDescriptorIntegerInRange(descriptor, "opacity", 0, 100), 100);
  try {
    // The failure carries the key as its message, where the default would limit 150 to 100.
    GetDescriptorIntegerInRange(descriptor, "opacity", 0, 100, OutOfRange::kFail);
    FAIL();
  } catch (const std::out_of_range& failure) {
    EXPECT_STREQ(failure.what(), "opacity");
  }
  int32_t value = 5;
  EXPECT_FALSE(ReadDescriptorKey(descriptor, "absent", value));
  // A missing key leaves the caller's value alone, so it can hold the default.
  EXPECT_EQ(value, 5);
}

TEST(DescriptorStream, Bytes) {
  ValueDictionary inner = NewDescriptor("point16");
  inner.Set("x", 1);
  // In an order of their own: the bytes don't depend on it.
  ValueDictionary descriptor{{"list", ValueList{true, BuildEnumValue("_Kind", "long name")}},
                             {"blendRange", 1.0},
                             {"_Opct", Value(1.0, "percentUnit")},
                             {"inner", inner},
                             {"_Md__", 5},
                             {"data", ByteArray(std::vector<uint8_t>{9})},
                             {"text", NanoTrellis::UnicodeString(u"a")},
                             {"z", BuildEnumValue("_Ordn", "_Trgt", "_Lyr_")}};
  // Version 16, an empty name (only its closing zero, hence length 1), the class "null", then 8
  // items sorted by key text. Names with a code are written as length 0 and four letters, others
  // with their length: "Opct" after four zeros, "blendRange" after 0x0A. The enum with a class
  // becomes a reference, "obj ".
  std::string expected =
      "\0\0\0\x10"
      "\0\0\0\1\0\0"
      "\0\0\0\4null"
      "\0\0\0\x8"
      "\0\0\0\0Md  long\0\0\0\5"
      "\0\0\0\0OpctUntF#Prc\x3F\xF0\0\0\0\0\0\0"
      "\0\0\0\x0A"
      "blendRangedoub\x3F\xF0\0\0\0\0\0\0"
      "\0\0\0\4datatdta\0\0\0\1\x9"
      "\0\0\0\5innerObjc\0\0\0\1\0\0\0\0\0\0Pnt1\0\0\0\1\0\0\0\1xlong\0\0\0\1"
      "\0\0\0\4listVlLs\0\0\0\2bool\1enum\0\0\0\0Kind\0\0\0\x9long name"
      "\0\0\0\4textTEXT\0\0\0\2\0a\0\0"
      "\0\0\0\1zobj \0\0\0\1Enmr\0\0\0\1\0\0\0\0\0\0Lyr \0\0\0\0Ordn\0\0\0\0Trgt"_b;
  EXPECT_EQ(Write(descriptor), expected);

  // The reader sets the class it finds, so the original needs it as well to compare equal.
  SetDescriptorClass(descriptor, "null");
  EXPECT_EQ(Read(expected), descriptor);
  // The reader isn't told about the leading zero and has to cope with it by itself.
  EXPECT_EQ(Read(Write(descriptor, std::endian::little, true), std::endian::little), descriptor);

  for (size_t length = 0; length < expected.size(); ++length) {
    EXPECT_THROW(Read(std::string_view(expected).substr(0, length)), OperationFailedException) << length;
  }
}

TEST(DescriptorStream, ListsKeepTheTypesOfTheirItems) {
  ValueList list;
  AppendListIntegers(list, std::array{1, 2});
  EXPECT_TRUE(IsUniformList(list));
  AppendListUnitDouble(list, "noneUnit", 1.5);
  AppendListUnitDouble(list, "percentUnit", 50);
  AppendListEnum(list, "someType", "someValue");
  list.Append(NewDescriptor("someClass"));
  EXPECT_FALSE(IsUniformList(list));

  MemBlockPort port;
  SWriteStream out(port, std::endian::big);
  WriteListToStream(out, list);
  out.Finish();
  SReadStream in(*port.GetBlock(), std::endian::big);
  const ValueList read = ReadListFromStream(in);
  std::string types;
  for (size_t i = 0; i < read.GetCount(); ++i) types += GetListItemType(read, i).GetText();
  // A double with "noneUnit" is a plain "_doub", and an object shows its class instead of a type.
  EXPECT_EQ(types, "_long_long_doub_UntF_enumsomeClass");
  EXPECT_EQ(GetListEnum(read, 4), Atom("someValue"));
}

TEST(DescriptorStream, KeysFromFiles) {
  std::string start = "\0\0\0\x0D\0\0\0\1"_b;  // a version without class, one item
  std::string_view item = "bool\1";
  // A key of five bytes, a bar before the code, gives the same key as the code alone.
  EXPECT_TRUE(Read(start + "\0\0\0\5|Opct"_b.append(item)).Contains("_Opct"));
  EXPECT_TRUE(Read(start + "\0\0\0\0ab\0\0"_b.append(item)).Contains("_ab"));
  EXPECT_EQ(GetDescriptorClass(Read(start + "\0\0\0\1x"_b.append(item))), Atom("null"));
}

TEST(DescriptorStream, BadBytesFail) {
  std::string start = "\0\0\0\x0D\0\0\0\1\0\0\0\1x"_b;
  EXPECT_THROW(Read(start + "what\0\0\0\0\0\0\0\0"_b), OperationFailedException);
  // The length claims almost 4 GB with one byte behind it.
  EXPECT_THROW(Read(start + "tdta\xFF\xFF\xFF\xFF\0"_b), OperationFailedException);
  std::string nested = start + "VlLs";
  // Each step opens a list with one list in it; the reader must stop at some depth before the
  // stack runs out.
  for (int i = 0; i < 100000; ++i) nested += "\0\0\0\1VlLs"_b;
  EXPECT_THROW(Read(nested), OperationFailedException);
  // A narrow string has no stored form here; that is the caller's mistake and not bad data, hence
  // the other exception.
  EXPECT_THROW(Write({{"a", Value("narrow")}}), NanoTrellis::AssertionFailedException);
}
