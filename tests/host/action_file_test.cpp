#include "host/command_line/action_file.h"

#include <gmock/gmock.h>

#include "api/descriptor_suite.h"
#include "api/export_terms.h"
#include "host/actions/string_ids.h"
#include "host/actions/term_values.h"
#include "host/failure.h"

using namespace export_terms;

namespace {

// One value of every type, in an order of its own.
EditorDescriptor MakeAction() {
  EditorDescriptor action;
  action.Put(kVDKeyFormat, Enumerated{kVDTypeFormat, kVDFormatGIF});
  action.Put(kVDKeyColors, 32);
  action.Put(kVDKeyInterlaced, true);
  action.Put(kVDKeyBlur, 0.1);
  action.Put(kVDKeyHorizontalScale, UnitNumber{kVDUnitPercent, 100.0 / 3});
  action.Put(kVDKeyDitherChannel, std::string(" Gesicht \u00e4 "));
  action.Put(kVDKeyCustomPalette, ParseTermValue(*FindTerm(kVDKeyCustomPalette), "#fff #102030"));
  action.Put(kVDKeySelectedSlices, ActionList{3, -1});
  action.Put(kVDKeyDestination, MakeAlias("/tmp/a = b"));
  action.Put(CodeOfName("jumpto"), Enumerated{CodeOfName("type"), CodeOfName("value")});
  EditorDescriptor inner;
  inner.Put(CodeOfName("Version"), 0);
  action.Put(Code("Objc"), inner);
  return action;
}

TEST(ActionFile, EveryValueComesBackFromTextAndStream) {
  const EditorDescriptor action = MakeAction();
  EXPECT_EQ(ReadDescriptor(WriteDescriptor(action)), action);
  EXPECT_EQ(ParseAction(FormatAction(action)), action) << FormatAction(action);
}

TEST(ActionFile, TakesWhatTheCommandLineTakes) {
  const EditorDescriptor action = ParseAction("scale = 50\nmatte = #102030\nprogressive = yes\nslices = 2,3");
  const std::string text = FormatAction(action);
  EXPECT_EQ(ParseAction("format = JPG"), ParseAction("format = jpeg"));
  for (const char* line : {"\nscale = 50%", "\nmatte = #102030\n", "passes = 3", "selected-slices = 2,3"})
    EXPECT_THAT(text, testing::HasSubstr(line));
  for (const char* line : {"matte = no\n", "format = png\n", "width-scale = 50%\nheight-scale = 40%\n"})
    EXPECT_THAT(FormatAction(ParseAction(line)), testing::EndsWith(line));
  EXPECT_THROW(ParseAction("quiet = yes"), Failure);
}

TEST(ActionFile, WritesWhatThePluginRecordsAsPeopleWouldTypeIt) {
  EditorDescriptor action;
  action.Put(kVDKeyBlur, double(0.2F));
  Bytes palette = std::get<Bytes>(ParseTermValue(*FindTerm(kVDKeyCustomPalette), "#102030 #ffffff00"));
  palette.back() = 1;  // the picture had no more colours
  action.Put(kVDKeyCustomPalette, palette);
  EXPECT_THAT(FormatAction(action), testing::HasSubstr("\nblur = 0.2\npalette = #102030 #ffffff00\n"));
}

TEST(ActionFile, DamagedStreamsAreRefused) {
  const Bytes whole = WriteDescriptor(MakeAction());
  for (size_t length = 0; length < whole.size(); ++length)
    EXPECT_THROW(ReadDescriptor(std::span(whole).first(length)), Failure) << length;
  for (size_t i = 0; i < whole.size(); ++i) {
    Bytes altered = whole;
    altered[i] ^= 0xFF;
    try {
      ReadDescriptor(altered);
    } catch (const Failure&) {
    }
  }
}

TEST(ActionFile, NamesTheLineOfAMistake) {
  const std::pair<const char*, const char*> kCases[] = {
      {"# a\n\ncolors = many", "line 3: colors takes a whole number from 2 to 256, not 'many'"},
      {"colours = 3", "line 1: there is no setting 'colours'"},
      {"colors 3", "line 1: 'colors 3' isn't a setting"},
  };
  for (const auto& [text, problem] : kCases) {
    try {
      ParseAction(text);
      ADD_FAILURE() << text;
    } catch (const Failure& failure) {
      EXPECT_THAT(failure.what(), testing::HasSubstr(problem));
    }
  }
}

}  // namespace
