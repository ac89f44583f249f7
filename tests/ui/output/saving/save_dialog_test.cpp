/*
 * Checks the decisions behind the save dialog without opening it: the name it proposes, the
 * extension a typed name ends up with, and how entries of the slices popup map to stored choices
 * and back. Each test runs a table of cases through plain functions.
 */
#include "ui/output/saving/save_dialog.h"

#include <gtest/gtest.h>

#include "framework/dialogs/files/file_dialog_request.h"
#include "ui/output/saving/save_dialog_items.h"

namespace {

using Slices = SaveOptimizedChoices::Slices;

TEST(SaveDialog, ProposesAName) {
  // 44 characters. Cutting the first 13 leaves 27 letters and the extension, 31 in all.
  const std::string long_name = std::string(40, 'a') + ".gif";
  // A last path that ends in a slash gives only a folder. One with a file name lends its stem, and
  // the default name lends the extension.
  const struct {
    std::string default_name;
    const char* last_path;
    NameCompatibility systems;
    bool as_background;
    std::string proposed;
  } cases[] = {
      {"my photo.jpg", "", {false, true, false}, false, "my photo.jpg"},
      {"my photo.jpg", "/no/web/", {false, true, true}, false, "my-photo.jpg"},
      {"photo.html", "/no/web/index.v2.gif", {}, false, "index.v2.html"},
      {"photo.jpg", "", {}, true, "photo.html"},
      {long_name, "", {true, false, false}, false, long_name.substr(13)},
  };
  for (const auto& row : cases) {
    OutputSettings settings;
    settings.html.file_saving.name_compatibility = row.systems;
    settings.background.use_image_as_background = row.as_background;
    EXPECT_EQ(ProposeSaveName(row.default_name, MakeFilePath(row.last_path), settings), row.proposed);
  }
}

TEST(SaveDialog, APicturesNameSaysWhatIsInTheFile) {
  // Any usual spelling of the JPEG extension stays as typed. Extensions of other known types are
  // replaced, while an unknown one such as .meier counts as part of the name.
  const std::vector<FileTypeFilter> types = MakeSaveTypes({}, FileFormat::kJPEG, "jpeg");
  const struct {
    const char* typed;
    const char* name;
  } cases[] = {{"photo.jpg", "photo.jpg"},  {"photo.JPE", "photo.JPE"},      {"photo.png", "photo.jpeg"},
               {"photo.htm", "photo.jpeg"}, {"jan.meier", "jan.meier.jpeg"}, {"photo", "photo.jpeg"}};
  for (const auto& row : cases) EXPECT_EQ(CompleteName(row.typed, types, kSaveImagesOnly), row.name);
}

TEST(SaveDialog, EntriesOfTheSlicesPopupAreNotTheStoredNumbers) {
  const struct {
    bool selection;
    uint32_t entry;
    Slices slices;
  } cases[] = {{true, 1, Slices::kAll},
               {true, 2, Slices::kUser},
               {true, 3, Slices::kSelected},
               {true, 4, Slices::kExtraEntry},
               {false, 3, Slices::kExtraEntry}};
  // Without a selection its entry is missing, so entry 3 is already the first extra one.
  for (const auto& row : cases) {
    SaveOptimizedChoices choices;
    choices.selection_available = row.selection;
    choices.extra_entries = {ZString::FromInteger(7)};
    ChooseSlicesEntry(row.entry, choices);
    // Entries 0 and 5 lie outside the popup in every row and must leave the choice alone.
    ChooseSlicesEntry(0, choices);
    ChooseSlicesEntry(5, choices);
    EXPECT_EQ(choices.which_slices, row.slices);
    EXPECT_EQ(GetSlicesEntry(choices), row.entry);
  }
}

}  // namespace
