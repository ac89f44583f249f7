/*
 * Tests how an export names its files and where it puts them: names put together from components,
 * numbers that keep equal names apart, the folder for images with its URL prefix, and the table of
 * a page's files. These are computed from text and paths alone, without writing a file.
 */
#include <gtest/gtest.h>

#include <set>

#include "export/plan/file_name_builder.h"
#include "export/plan/file_name_clashes.h"
#include "export/plan/output_folder.h"
#include "export/plan/page_file_table.h"
#include "foundation/file_exceptions.h"
#include "foundation/files/file_system.h"

namespace {

using Component = EFileNameComponent;

std::u16string Build(std::initializer_list<FileNameComponent> components, const FileNameInputs& inputs,
                     bool long_extensions = false) {
  FileSavingSettings settings;
  settings.image_names = components;
  settings.use_long_extensions = long_extensions;
  return BuildFileName(inputs, settings);
}

TEST(FileNames, AreMadeOfComponents) {
  // There is no trigger name, so just one of the two underscores around it stays, and 7 is padded
  // to "07".
  const FileNameInputs inputs{u"button", u"page", FileFormat::kJPEG, 7};
  EXPECT_EQ(Build({Component::kSliceName, Component::kUnderscore, Component::kTriggerName, Component::kUnderscore,
                   Component::kTwoDigits, Component::kLowerExtension},
                  inputs),
            u"button_07.jpg");
  // The extension goes to the end wherever it is listed, and a hyphen with nothing after it is
  // dropped.
  EXPECT_EQ(Build({Component::kLowerExtension, Component::kDocName, Component::kHyphen}, inputs, true), u"page.jpeg");
  // A trigger named like its slice isn't repeated, so "a" appears once. The abbreviation is cut to
  // its first character, which is a surrogate pair here and must not be split.
  EXPECT_EQ(Build({Component::kSliceName, Component::kTriggerName, Component::kTriggerNumber,
                   Component::kRolloverAbbreviation},
                  {u"a", u"page", FileFormat::kGIF, 1, u"a", 3, u"\U0001F600x"}),
            u"a03\U0001F600");
  EXPECT_EQ(BuildSampleFileName(DefaultImageNameComponents()), u"MySlice-MyTrigger_over.gif");
  // A name must not be empty before its extension, nor consist of dots; an underscore in front
  // prevents both.
  EXPECT_EQ(Build({Component::kUpperExtension}, inputs), u"_.JPG");
  EXPECT_EQ(Build({Component::kSliceName}, {u"..", u"page", FileFormat::kGIF, 1}), u"_..");
}

TEST(FileNames, EqualOnesAreNumbered) {
  const std::vector<std::u16string> names = {u"a", u"b", u"a", u"a3", u"a"};
  const auto make = [&](size_t index, int number) {
    // Number 0 leaves the name as it is; others are appended as one digit, which limits this
    // helper to 9.
    return names[index] + (number ? std::u16string(1, char16_t(u'0' + number)) : std::u16string());
  };
  const std::vector<int> numbers = NumberEqualNames(names.size(), make);
  std::set<std::u16string> all;
  // Comparing the count of distinct names also catches a numbered "a" that runs into the literal
  // "a3".
  for (size_t i = 0; i < names.size(); ++i) all.insert(make(i, numbers[i]));
  EXPECT_EQ(all.size(), names.size());
  EXPECT_EQ(numbers[0], 0);
  EXPECT_EQ(numbers[1], 0);
  // Numbers that change nothing can't help.
  EXPECT_EQ(NumberEqualNames(1, make, {u"a", u"a2"}, 2), std::vector{3});
  // This maker ignores the number, so no number can separate the names, and the search has to end
  // with an exception.
  EXPECT_THROW(NumberEqualNames(2, [](size_t, int) { return std::u16string(u"same"); }), DuplicateNameException);
}

TEST(OutputFolder, StaysNearThePage) {
  const DirectoryPath page = MakeDirectoryPath("/site/pages/");
  // Blanks around the text and empty or "." parts vanish. Climbing stops one level above the page:
  // in the third case "a" and the first ".." cancel out, and of the three that follow just one
  // counts, which gives "/site/b/".
  const struct {
    const char16_t* text;
    const char* path;
    const char16_t* prefix;
  } kCases[] = {
      {u" images ", "/site/pages/images/", u"images/"},
      {u"../media/./img//", "/site/media/img/", u"../media/img/"},
      {u"a/../../../../b", "/site/b/", u"../b/"},
      {u"..", "/site/", u"../"},
      {u"", "/site/pages/", u""},
  };
  for (const auto& [text, path, prefix] : kCases) {
    FileSavingSettings settings;
    settings.image_subfolder_name = NanoTrellis::UnicodeString(text);
    const OutputFolder folder(page, settings, true);
    EXPECT_EQ(folder.GetPath().GetText(), path);
    EXPECT_EQ(folder.GetURLPrefix(), prefix);
  }
}

TEST(PageFileTableTest, AnEntryTakesAnotherPathByItsPlace) {
  const FilePath first = MakeAbsoluteFilePath("/a.html"), renamed = MakeAbsoluteFilePath("/c.html");
  PageFileTable pages{{HotSpotID(), first}, {SliceID(7), MakeAbsoluteFilePath("/b.html")}};
  // Entry 1 gets the new path and keeps its slice. Index 2 is past the end of the two entries and
  // changes nothing.
  SetEntryPath(pages, 1, renamed);
  SetEntryPath(pages, 2, first);
  EXPECT_EQ(pages, (PageFileTable{{HotSpotID(), first}, {SliceID(7), renamed}}));
}

}  // namespace
