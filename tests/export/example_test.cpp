/*
 * Runs the documented example from a card to a layered file and on to a web page, then checks that
 * the documentation shows the same code.
 */
#include "tests/export/example.h"

#include "imaging/persistence/imaging_startup.h"
#include "tests/documentation.h"
#include "tests/formats/decoded_picture.h"
#include "tests/foundation/files/test_folder.h"
#include "tests/imaging/persistence/example.h"
#include "webdoc/register_webdoc.h"

namespace {

using PageExample = TestFolder;

TEST_F(PageExample, WritesThePageOfABanner) {
  // The library must be started before the first image is made, and is shut down in reverse order.
  InitImagingForRGBModes();
  RegisterWebDoc();
  const FilePath card(folder_, "card"), banner(folder_, "banner"), page(folder_, "card.html");
  SaveBanner(MakeCard(card), banner);
  WritePage(banner, page);
  UnregisterWebDoc();
  TermImagingForRGBModes();
  EXPECT_NE(Read(page).find("<a href=\"shop.html\""), std::string::npos) << Read(page);
  const std::string gif = Read(FilePath(DirectoryPath(folder_, "images"), "card_01.gif"));
  // The banner's inserted frame makes two, and both must survive the layered file.
  EXPECT_EQ(DecodeGif({reinterpret_cast<const uint8_t*>(gif.data()), gif.size()}).frames.size(), 2u);
}

TEST_F(PageExample, StandsInTheDocumentation) { EXPECT_TRUE(LibraryPageShows("tests/export/example.h")); }

}  // namespace
