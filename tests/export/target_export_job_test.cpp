/*
 * Runs whole exports of a 60 by 40 document into a scratch folder and judges them by the files
 * that appear, their bytes and the links in the page. The fixture's two save helpers work alike:
 * they build a job, let ConfirmReplaceExistingFiles settle what happens to files that exist, and
 * write if it agrees. Tests change the shared document or settings first, save, then list or read
 * the folder. The folder lasts for the whole test, so a second save meets the files of the first
 * unless the test deletes them.
 */
#include "export/target_export_job.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <set>

#include "export/layer_export_job.h"
#include "export/replace_check.h"
#include "export/single_target_export.h"
#include "foundation/exceptions.h"
#include "foundation/file_exceptions.h"
#include "foundation/streams/memory_port.h"
#include "foundation/text/native_text.h"
#include "foundation/text/text_editing.h"
#include "framework/core/progress_scope.h"
#include "imaging/core/image/image.h"
#include "imaging/core/layers/pixel_layer.h"
#include "imaging/core/register_core.h"
#include "imaging/editing/register_editing.h"
#include "target_settings/optimization_settings.h"
#include "webdoc/image_doc_data.h"
#include "webdoc/slices/slice_id_registry.h"
#include "webdoc/slices/slice_name_helper.h"

namespace {

using Names = std::set<std::string>;

class Export : public testing::Test {
 protected:
  // Runs before the first fixture is built, because the constructor below already makes an image
  // and a pixel layer.
  static void SetUpTestSuite() {
    RegisterImagingCore();
    RegisterEditing();
  }

  Export() {
    // mkdtemp overwrites the six X in place, so it needs a writable buffer and not a literal.
    std::string pattern = testing::TempDir() + "exportXXXXXX";
    root_ = mkdtemp(pattern.data());

    CImage image(60, 40);
    // One opaque layer covers the canvas; tests that need transparency put another image in its
    // place.
    image.AddLayer(std::make_unique<Tamarind::PixelLayer>(
        Tamarind::ImageTileArray(image.GetBounds(), image.GetColorSpace(), 90, 255, true)));
    document_.SetImage(image);
    document_.SetTargetSettings(MakeDefaultSettings(FileFormat::kPNG24), kDefaultSliceGroup);
  }
  ~Export() override { std::filesystem::remove_all(root_); }

  // The list is fetched into a local, extended and handed back through SetSliceLists. Rectangles
  // are left, top, right, bottom, so {0, 20, 60, 40} is the lower half of the image. Slices get a
  // group of their own and count as made by the user.
  void AddSlice(const GRect& rect, std::u16string_view name) {
    Vireo::SliceList slices = document_.GetSliceLists();
    Vireo::Slice slice(NewSliceID(), NewSliceGroupID(), ESliceType::kImage, rect);
    slice.SetOrigin(ESliceOrigin::kUser);
    slice.SetName(NanoTrellis::UnicodeString(name));
    slices.AddSlice(slice);
    document_.SetSliceLists(slices, true);
  }

  // Returns the bytes that the job wrote. If the question is answered with nullopt, Write is
  // skipped and the result is 0. Without a question, existing files are replaced under the default
  // settings.
  uint64_t Save(const ExportChoice& choice = {}, const ReplaceQuestion& question = nullptr) {
    const FilePath destination = MakeAbsoluteFilePath((root_ / "page.html").string());
    Vireo::TargetGenerationContext context(document_, destination, u"page.html");
    TargetExportJob job(context, settings_, choice);
    LProgressScope progress;
    if (ConfirmReplaceExistingFiles(job, question)) job.Write(progress);
    return job.GetBytesWritten();
  }

  // The counterpart of Save for several layers. It returns nothing, so its tests look at the
  // folder instead.
  void SaveByLayers(const std::vector<ExportedLayer>& layers, bool write_html = true,
                    const ReplaceQuestion& question = nullptr) {
    LayerExportJob job(document_, layers, MakeAbsoluteFilePath((root_ / "page.html").string()), settings_, true,
                       write_html);
    LProgressScope progress;
    if (ConfirmReplaceExistingFiles(job, question)) job.Write(progress);
  }

  // Paths are relative to the scratch folder, such as "images/page.png". Folders themselves are
  // left out, so an empty images folder does not show up.
  Names ListFiles() const {
    Names names;
    for (const auto& entry : std::filesystem::recursive_directory_iterator(root_))
      if (entry.is_regular_file()) names.insert(std::filesystem::relative(entry.path(), root_).string());
    return names;
  }

  // Reads in binary mode, since images are compared byte by byte. A file that cannot be opened
  // gives an empty string and no error.
  std::string Read(const std::string& name) const {
    std::ifstream file(root_ / name, std::ios::binary);
    return {std::istreambuf_iterator<char>(file), {}};
  }

  std::filesystem::path root_;
  CImageDocData document_;
  HTMLSettings settings_;
};

TEST_F(Export, WritesWhatIsChosen) {
  EXPECT_GT(Save(), 0u);
  EXPECT_EQ(ListFiles(), (Names{"page.html", "images/page.png"}));
  AddSlice({0, 0, 60, 10}, u"logo");
  // This slice has the same name as the one before and overlaps it between y 5 and 10, so the
  // export has to tell the two apart by file name.
  AddSlice({10, 5, 30, 20}, u"logo");
  AddSlice({0, 20, 60, 40}, u"../x");
  // The first save left its page and image behind, and they would spoil the listings below.
  std::filesystem::remove_all(root_ / "images");
  std::filesystem::remove(root_ / "page.html");
  Save({.write_images = false});
  EXPECT_EQ(ListFiles(), (Names{"page.html"}));
  // The page is kept from a run without images and compared with the images of a run without a
  // page. Both runs must arrive at the same names on their own.
  const std::string page = Read("page.html");
  std::filesystem::remove(root_ / "page.html");
  Save({.write_html = false});
  const Names images = ListFiles();
  // The three slices, and the strips beside the second one that no slice covers (x 0 to 10 and 30
  // to 60, at y 10 to 20), account for five.
  EXPECT_GE(images.size(), 5u);
  for (const std::string& name : images) {
    // The slice named "../x" must not climb out of the images folder.
    EXPECT_TRUE(name.starts_with("images/")) << name;
    // A PNG file starts with the byte 0x89 and then these three letters.
    EXPECT_EQ(Read(name).substr(1, 3), "PNG");
    EXPECT_NE(page.find(name), page.npos) << name;
  }
}

TEST_F(Export, ByLayersSparesTheFilesThatTheUserKeeps) {
  const auto save = [&](const ReplaceQuestion& question) { SaveByLayers({{document_, {}}}, true, question); };
  save(nullptr);
  const std::string names[] = {"page.html", "images/page.png"};
  // With kept = 0 the page stays and the image is replaced; with kept = 1 it is the other way
  // round. This relies on the question listing the page before the image.
  for (const size_t kept : {0, 1}) {
    for (const std::string& name : names) std::ofstream(root_ / name) << "mine";
    // The answer names the files to spare, not the ones to replace.
    save([&](const std::vector<FilePath>& existing) { return std::optional(std::vector{existing.at(kept)}); });
    EXPECT_EQ(Read(names[kept]), "mine");
    EXPECT_NE(Read(names[1 - kept]), "mine");
  }
}

TEST_F(Export, ImagesOfLayersHaveTheNamesThatThePageKnows) {
  Save();
  // Moved out of the images folder, so that the export has to bring the background picture in by
  // itself.
  std::filesystem::rename(root_ / "images/page.png", root_ / "ground.png");
  OutputSettings output;
  output.background.image_path = NanoTrellis::UnicodeString((root_ / "ground.png").string());
  document_.SetOutputSettings(output);
  settings_.spacers_vertical = SpacerRule::kAlways;
  settings_.file_saving.image_names = {EFileNameComponent::kSliceName};
  AddSlice({0, 0, 60, 10}, u"spacer.gif");
  // The same document twice: the background must still be copied just once, while the slices of
  // both layers need names.
  const std::vector<ExportedLayer> layers = {{document_, {}}, {document_, {}}};
  SaveByLayers(layers);
  const std::string page = Read("page.html");
  Names names = ListFiles();
  EXPECT_EQ(std::ranges::count_if(names, [](const std::string& name) { return name.starts_with("images/ground"); }), 1);
  // page.html stays where it is, so whatever is missing after the second run is missing from the
  // images folder.
  std::filesystem::remove_all(root_ / "images");
  SaveByLayers(layers, false);
  // Two images belong to the page alone and are not written without it. They are erased from the
  // first listing, and what is left must match the second run exactly, so leaving out the page
  // does not rename the images of the layers.
  EXPECT_EQ(std::erase_if(names, [&](const std::string& name) { return !ListFiles().contains(name); }), 2u);
  EXPECT_EQ(ListFiles(), names);
}

TEST_F(Export, HandlesFilesThatExist) {
  Save();
  const std::string page = Read("page.html");
  std::ofstream(root_ / "page.html") << "mine";
  Save({}, [](const std::vector<FilePath>& existing) -> std::optional<std::vector<FilePath>> {
    EXPECT_EQ(existing.size(), 2u);
    // Sparing the first entry keeps the page, as the next check shows.
    return std::vector{existing[0]};
  });
  EXPECT_EQ(Read("page.html"), "mine");
  // An answer of nullopt gives up the whole export, unlike an empty list, which would spare
  // nothing.
  EXPECT_EQ(Save({}, [](const auto&) { return std::nullopt; }), 0u);
  // With no question the text "mine" is overwritten, and the page comes out as it did the first
  // time.
  Save();
  EXPECT_EQ(Read("page.html"), page);
  // From here on a save picks free names and leaves the existing files alone.
  settings_.file_saving.duplicate_file_name_behavior = 4;
  Save();
  EXPECT_EQ(ListFiles(), (Names{"page.html", "images/page.png", "page-001.html", "images/page-001.png"}));
  // page.html and page-001.html are taken, so this page becomes page-002.html. No image is
  // written, so none needs a free name and the link stays at images/page.png.
  Save({.write_images = false});
  EXPECT_NE(Read("page-002.html").find("\"images/page.png\""), std::string::npos);
}

// Layers of our own making have none, and a number is what tells slices apart.
TEST_F(Export, SlicesOfLayersWithoutANameKeepTheirNumber) {
  CLayer& layer = document_.GetImage().GetLayer(0);
  const Vireo::ImageDocDataSliceNameHelper names(document_);
  EXPECT_FALSE(names.FindLayerName(layer.GetLayerID()));
  // The helper was made before the layer got its name and still finds it, so it must look at the
  // document at each call and not keep names from its construction.
  layer.SetName({u"Logo"});
  EXPECT_EQ(names.FindLayerName(layer.GetLayerID()), u"Logo");
}

// What others have noted in photo.xmp stays, and the image beside it is written all the same.
TEST_F(Export, AsksAboutMetadataFilesToo) {
  OutputSettings output;
  output.metadata.add_xmp = output.metadata.write_xmp_to_sidecar_files = true;
  document_.SetOutputSettings(output);
  const uint8_t notes[] = {'n', 'e', 'w'};
  document_.GetImageResources().Set(ResourceID::kXMP, VMBuffer(notes));
  // The resource set above lands unchanged in a file beside the image, with the same stem.
  Save();
  ASSERT_EQ(Read("images/page.xmp"), "new");
  std::ofstream(root_ / "images/page.png") << "old";
  std::ofstream(root_ / "images/page.xmp") << "mine";
  // The metadata file comes last in the list, so back() spares it while the image is replaced.
  Save({}, [](const std::vector<FilePath>& existing) { return std::optional(std::vector{existing.back()}); });
  EXPECT_EQ(Read("images/page.xmp"), "mine");
  EXPECT_EQ(Read("images/page.png").substr(1, 3), "PNG");
  // Now page.png is free but page.xmp is not. Image and metadata share a stem, so both move on to
  // page-001.
  std::filesystem::remove(root_ / "images/page.png");
  settings_.file_saving.duplicate_file_name_behavior = 4;
  Save();
  EXPECT_TRUE(ListFiles().contains("images/page-001.png")) << "a free name is free for both";
}

TEST_F(Export, EachImageHasAMetadataFileOfItsOwn) {
  OutputSettings output;
  output.metadata.add_xmp = output.metadata.write_xmp_to_sidecar_files = true;
  document_.SetOutputSettings(output);
  const uint8_t notes[] = {'x'};
  document_.GetImageResources().Set(ResourceID::kXMP, VMBuffer(notes));
  settings_.file_saving.image_names = {EFileNameComponent::kSliceName};
  int32_t top = 0;
  // Without their last extension these become a.jpg, a, a and A. Metadata files named by stem
  // alone would overwrite one another, the last one where the file system ignores case.
  for (const char16_t* name : {u"a.jpg.png", u"a.png", u"a.jpg", u"A.gif"}) {
    AddSlice({0, top, 60, top + 10}, name);
    top += 10;
  }
  for (const bool has_layers : {false, true}) {
    std::filesystem::remove_all(root_ / "images");
    // Both branches of the conditional must have the same type, so the byte count from Save is
    // cast to void.
    has_layers ? SaveByLayers({{document_, {}}, {document_, {}}}) : void(Save({.write_html = false}));
    std::set<std::u16string> metadata;
    // Lower case merges names that differ only in case, so such a clash lowers the count below.
    for (const std::string& name : ListFiles())
      if (name.ends_with(".xmp")) metadata.insert(ToLowerString(NativeToWString(name)));
    // Four slices give four metadata files, and two layers double that to eight.
    EXPECT_EQ(metadata.size(), has_layers ? 8u : 4u);
  }
}

// Where two half-transparent images overlap, both show and the strip looks denser. The test counts
// the images that carry the class "slice" for different soft areas around a cut at x = 30.
TEST_F(Export, ImagesThatWouldAddUpDoNotOverlapOnPhones) {
  const struct {
    const char* what;
    GRect half_transparent;
    // Expected number of images with the class, from 0 to 2, as the slice splits the picture into
    // a left and a right half.
    int overlapping;
  } cases[] = {
      {"an opaque picture", {}, 2},
      {"a soft corner", {0, 0, 2, 2}, 2},
      {"a soft edge that crosses the cut", {0, 20, 60, 22}, 2},
      {"half-transparent along the cut", {0, 0, 30, 40}, 1},
      {"half-transparent", {0, 0, 60, 40}, 0},
  };
  settings_.use_css = true;
  AddSlice({0, 0, 30, 40}, u"left");
  for (const auto& row : cases) {
    CImage image(60, 40);
    Tamarind::ImageTileArray pixels(image.GetBounds(), image.GetColorSpace(), 90, 255, true);
    // The empty rectangle of the first row fills nothing, so that picture stays opaque.
    pixels.FillRect(row.half_transparent, 90, 128);
    image.AddLayer(std::make_unique<Tamarind::PixelLayer>(pixels));
    document_.SetImage(image);
    Save();
    const std::string page = Read("page.html"), mark = "class=\"slice\"";
    int count = 0;
    // Stepping one past each hit keeps find from returning the same place again.
    for (size_t place = 0; (place = page.find(mark, place)) != page.npos; ++place) ++count;
    EXPECT_EQ(count, row.overlapping) << row.what;
  }
}

TEST_F(Export, NamesFitBesideThePage) {
  // Images now lie in the same folder as the page, so their names can clash with page.html.
  settings_.file_saving.use_image_subfolder = false;
  settings_.file_saving.image_names = {EFileNameComponent::kSliceName};
  AddSlice({0, 0, 60, 10}, u"Page.html");
  AddSlice({0, 10, 60, 20}, u"/..");
  // File systems commonly stop at 255 characters for a name, so this one has to be shortened.
  AddSlice({0, 20, 60, 40}, u"x." + std::u16string(300, u'y'));
  Save();
  const Names files = ListFiles();
  // The slices cover the full height (10 + 10 + 20 = 40) and leave no gaps, so there are three
  // images and the page.
  EXPECT_EQ(files.size(), 4u);
  // The slice "Page.html" differs from the page only in case and has to give way with a number.
  EXPECT_TRUE(files.contains("Page-01.html"));
  EXPECT_TRUE(Read("page.html").starts_with("<html>"));
}

TEST_F(Export, FailuresLeaveWhatWasThere) {
  // A plain file with this name keeps the export from making its images folder. The page must not
  // be left behind either.
  std::ofstream(root_ / "images") << "a file in the way";
  EXPECT_THROW(Save(), DuplicateNameException);
  EXPECT_EQ(ListFiles(), (Names{"images"}));
  std::filesystem::remove(root_ / "images");
  Save();
  // The old image can still be read but not opened for writing, so the second save has to fail
  // without having emptied it.
  std::filesystem::permissions(root_ / "images/page.png", std::filesystem::perms::owner_read);
  const std::string old = Read("images/page.png");
  EXPECT_THROW(Save(), NanoTrellis::OperationFailedException);
  EXPECT_EQ(Read("images/page.png"), old);
}

TEST_F(Export, WritesOneSliceIntoAPort) {
  AddSlice({0, 0, 20, 40}, u"left");
  Save({.write_html = false});
  MemBlockPort port;
  // The first cell is the slice "left", as the comparison with images/left.png confirms.
  const SliceID left = document_.GetSliceLists().GetAllCells()[0].GetSliceID();
  ExportSingleTargetToPort(document_, port, left, kDocumentFrameSet);
  const std::span<const uint8_t> bytes = port.GetBlock()->GetBytes();
  EXPECT_EQ(std::string(bytes.begin(), bytes.end()), Read("images/left.png"));
}

TEST_F(Export, APageCanBeGivenUp) {
  const FilePath destination = MakeAbsoluteFilePath((root_ / "page.html").string());
  Vireo::TargetGenerationContext context(document_, destination, u"page.html");
  TargetExportJob job(context, settings_, {.write_images = false});
  // Throws from inside the progress report, the way a user's cancel reaches a running job. It is
  // declared before the progress scope, so it is still alive when the scope is destroyed.
  struct : SListener {
    void ListenToMessage(MessageId message, void*) override {
      if (message == LProgressScope::kProgressMessage) throw CancelException();
    }
  } user;
  LProgressScope progress;
  progress.AddListener(&user);
  EXPECT_THROW(job.Write(progress), CancelException);
  // Not even a partly written page may remain.
  EXPECT_EQ(ListFiles(), Names());
}

TEST_F(Export, AsksOnlyWhenTheSettingsSaySo) {
  Save();
  settings_.file_saving.duplicate_file_name_behavior = 0;
  // Under the other settings this answer stops the export with 0 bytes. Bytes are written here, so
  // the answer had no say.
  EXPECT_GT(Save({}, [](const auto&) { return std::nullopt; }), 0u);
}

}  // namespace
