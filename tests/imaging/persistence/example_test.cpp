/*
 * Runs the documented example against a temporary folder, then looks both at the picture it
 * returns and at the file it saved, read back with its layers and effects. A second test holds the
 * documentation page to the example's text.
 */
#include "tests/imaging/persistence/example.h"

#include "tests/documentation.h"
#include "tests/foundation/files/test_folder.h"
#include "tests/imaging/persistence/layered/sample_files.h"
#include "tests/imaging/sample_layers.h"

namespace {

using Example = TestFolder;

TEST_F(Example, SavesACardWithItsShadow) {
  InitImagingForRGBModes();
  const FilePath path(folder_, "card");
  const Tamarind::ImageTileArray shown = MakeCard(path).GetComposite();
  const std::string file = Read(path);
  LoadedFile loaded(Bytes(file.begin(), file.end()));
  TermImagingForRGBModes();

  // Turning makes the image 120 by 200, with the card from 30 to 90 across and 40 to 160 down.
  EXPECT_EQ(PixelAt(shown, {60, 100}), (Pixel{200, 40, 40, 255}));
  EXPECT_LT(PixelAt(shown, {60, 162})[0], 200);  // below the card
  EXPECT_EQ(PixelAt(shown, {2, 2}), kWhite);
  ASSERT_EQ(loaded.image.GetLayerCount(), 2);
  EXPECT_TRUE(loaded.image.GetLayer(1).GetLayerEffects().HasActiveEffect());
}

TEST_F(Example, StandsInTheDocumentation) { EXPECT_TRUE(LibraryPageShows("tests/imaging/persistence/example.h")); }

}  // namespace
