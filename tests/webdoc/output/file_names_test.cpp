/*
 * Formats single file name components, then joins them into slice names. The joined names depend
 * on a helper that holds the component list and may know a layer's name; a name set by the user
 * goes before the built one. The tables hold one case each, with the expected text last.
 */
#include <gtest/gtest.h>

#include "tests/webdoc/slices/slice_fixtures.h"
#include "webdoc/slices/slice_name_helper.h"

using enum EFileNameComponent;
using NanoTrellis::UnicodeString;
using namespace std::chrono_literals;

namespace {

TEST(FileNameComponents, FormatNumbersAndSeparators) {
  const struct {
    EFileNameComponent type;
    int32_t number;
    EFileNameComponent previous;
    const char16_t* text;
  } cases[] = {
      {kNumber, 7, kNone, u"7"},         {kTwoDigits, 7, kNone, u"07"},           {kTwoDigits, 123, kNone, u"123"},
      {kNumber, -1, kNone, u""},         {kLowerLetters, 1, kNone, u"a"},         {kLowerLetters, 26, kNone, u"z"},
      {kLowerLetters, 28, kNone, u"ab"}, {kUpperLetters, 702, kNone, u"ZZ"},      {kUpperLetters, 703, kNone, u"AAA"},
      {kLowerLetters, 0, kNone, u""},    {kUnderscore, 0, kNone, u"_"},           {kUnderscore, 0, kDocName, u"_"},
      {kUnderscore, 0, kHyphen, u""},    {EFileNameComponent(35), 7, kNone, u""},
  };
  // Letters count from a to z and then go on with two: 28 is 26 + 2, so ab, and 702 is 26 * 26 +
  // 26, the last number with two letters. A separator right after another one yields nothing.
  for (const auto& [type, number, previous, text] : cases)
    EXPECT_EQ(FormatFileNameComponent(type, number, previous), text) << int(type) << ' ' << number;
}

TEST(FileNameComponents, FormatDates) {
  auto date = 2007y / 3 / 5;
  EXPECT_EQ(FormatDateComponent(kMonthDayYear, date), u"030507");
  EXPECT_EQ(FormatDateComponent(kLongYearMonthDay, date), u"20070305");
  EXPECT_EQ(FormatDateComponent(kYearDayMonth, date), u"070503");
  // The date is not passed in here, so only the length can be checked: 2 + 2 + 4.
  EXPECT_EQ(FormatFileNameComponent(kMonthDayLongYear, 0, kNone).GetLength(), 8u);
}

class NamesWithLogo : public Vireo::SimpleSliceNameHelper {
 public:
  using SimpleSliceNameHelper::SimpleSliceNameHelper;
  // Other layers have no name, and the default slice name then falls back to the number.
  std::optional<UnicodeString> FindLayerName(LayerID layer) const override {
    if (layer == LayerID(9)) return u"Logo";
    return {};
  }
};

TEST(SliceNames, AreMadeOfComponents) {
  const struct {
    FileNameComponents components;
    int32_t number;
    LayerID layer;
    const char16_t* name;
  } cases[] = {
      {DefaultSliceNameComponents(), 3, kNoLayer, u"doc_03"},
      {DefaultSliceNameComponents(), 3, LayerID(9), u"doc_Logo"},
      {DefaultSliceNameComponents(), 3, LayerID(8), u"doc_03"},  // a layer that is gone
      {{kUnderscore, kUnderscore, kDocName, kNone, kNone, kNone}, 3, kNoLayer, u"_doc"},
      {{kDocName, kHyphen, kNone, kNone, kNone, kNone}, 3, kNoLayer, u"doc"},
      {{kNone, kNone, kNone, kNone, kNone, kNone}, 3, kNoLayer, u"_"},
      {{kSliceType, FileNameComponent(UnicodeString(u"ü")), kNone, kNone, kNone, kNumber}, 3, kNoLayer, u"Imageü3"},
  };
  // A separator is dropped at the end or after another one but kept at the start, and a name
  // without parts becomes an underscore.
  for (const auto& [components, number, layer, name] : cases)
    EXPECT_EQ(BuildSliceName(u"doc", number, 1, layer, NamesWithLogo(components)), name);
}

TEST(SliceNames, UsersNameComesFirst) {
  FileNameComponents components = DefaultSliceNameComponents();
  Vireo::SimpleSliceNameHelper names(components);
  Vireo::Slice slice = MakeUserSlice(1, {0, 0, 10, 10});
  slice.SetName(u"Mine");
  EXPECT_EQ(slice.GetName(names), u"Mine");
  // A slice without an ID has no name, not even the one just set.
  slice.SetSliceID(kNoSlice);
  EXPECT_TRUE(slice.GetName(names).IsEmpty());
}

}  // namespace
