#include "tests/export/example.h"

#include "imaging/persistence/imaging_startup.h"
#include "tests/documentation.h"
#include "tests/foundation/files/test_folder.h"
#include "tests/imaging/persistence/example.h"
#include "webdoc/register_webdoc.h"

namespace {

using PageExample = TestFolder;

TEST_F(PageExample, WritesThePageOfACard) {
  InitImagingForRGBModes();
  RegisterWebDoc();
  const FilePath card(folder_, "card"), page(folder_, "card.html");
  MakeCard(card);
  WritePage(card, page);
  UnregisterWebDoc();
  TermImagingForRGBModes();
  EXPECT_NE(Read(page).find("<img src=\"images/card.gif\" width=\"120\" height=\"200\""), std::string::npos)
      << Read(page);
  EXPECT_TRUE(std::filesystem::exists(folder_.GetText() + "images/card.gif"));
}

TEST_F(PageExample, StandsInTheDocumentation) { EXPECT_TRUE(LibraryPageShows("tests/export/example.h")); }

}  // namespace
