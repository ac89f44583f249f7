/*
 * Reads layered files into a web document and checks which of several resources wins, what is
 * dropped because its layer or slice doesn't exist, and what a second load leaves of the first.
 * The first fixture keeps an image and a set of resources, which a test fills by hand; Load turns
 * both into a file in memory and reads that into the same document. The second fixture goes the
 * whole way, from layers through a layered file and an exported page to a screenshot of a browser,
 * which must match the image's own pixels.
 */
#include "export/layered_web_document.h"

#include "export/load_optimization_settings.h"
#include "export/single_target_export.h"
#include "export/target_export_job.h"
#include "foundation/file_exceptions.h"
#include "imaging/colors/layers/adjustment_factory.h"
#include "imaging/colors/layers/generated_layer.h"
#include "imaging/colors/layers/simple_adjustments.h"
#include "imaging/core/animation/animation.h"
#include "imaging/editing/image_editor.h"
#include "tests/formats/decoded_picture.h"
#include "tests/foundation/files/test_folder.h"
#include "tests/imaging/color_spaces.h"
#include "tests/imaging/layer_stacks.h"
#include "tests/imaging/persistence/layered/sample_files.h"
#include "tests/imaging/record_layers.h"
#include "tests/imaging/sample_effects.h"
#include "tests/imaging/sample_paths.h"
#include "tests/imaging/sample_pictures.h"
#include "tests/webdoc/slices/slice_fixtures.h"
#include "webdoc/hot_spots/image_map_storage.h"
#include "webdoc/image_back_door.h"
#include "webdoc/image_doc_data.h"
#include "webdoc/layers/layer_fitting.h"
#include "webdoc/layers/layer_image_map.h"
#include "webdoc/output/output_settings_io.h"
#include "webdoc/register_webdoc.h"
#include "webdoc/slices/slices_data.h"
#include "webdoc/string_containers.h"

using namespace Tamarind;

namespace {

// Uses the library's own stream, so that hand-made resources hold text in the form that the reader
// expects.
Bytes Unicode(std::u16string_view text) {
  return WrittenBy([&](SWriteStream& stream) { stream.WriteUnicodeString(NanoTrellis::UnicodeString(text)); });
}

Bytes SlicesData(const Vireo::SliceList& slices) {
  return WrittenBy([&](SWriteStream& stream) { WriteSlicesData(slices, stream); });
}

Bytes OptimizationData(FileFormat format) {
  return WrittenBy([&](SWriteStream& stream) {
    WriteOptimizationRecord(COptimizationSettings(MakeDefaultSettings(format)), stream);
  });
}

class WebDocument : public TestFolder {
 protected:
  // Members are constructed before this body runs, so document and image are optionals, filled
  // after the library has been started.
  WebDocument() {
    InitImagingForRGBModes();
    RegisterWebDoc();
    document_.emplace();
    image_.emplace(kPage.right, kPage.bottom);
    AddStack(*image_, "ab");
  }
  ~WebDocument() override {
    UnregisterWebDoc();
    TermImagingForRGBModes();
  }

  // Four letters, with their closing zero, address a plug-in resource; a number addresses a plain
  // one. Putting the same key again replaces the data.
  void Put(const char (&type)[5], const Bytes& data) { resources_.ReplacePlugin(FourCC(type), VMBuffer(data)); }
  void Put(uint16_t id, const Bytes& data) { resources_.Set(id, VMBuffer(data)); }
  void PutFrames(CImage& image, CImageDocData* document = nullptr) {
    Put("mani", WrittenBy([&](SWriteStream& stream) { CImageBackDoor(image).WriteFrameInfo(stream, document); }));
  }

  // The document is kept between calls, so a second Load in a test also shows what replaces the
  // content of the first.
  CImageDocData& Load(Bytes file) {
    StaticRamFile port(file);
    ReadLayeredWebDocument(port, *document_);
    return *document_;
  }
  CImageDocData& Load() { return Load(WriteLayeredFile(*image_, {}, resources_)); }
  FileFormat LoadFormat() { return Load().GetTargetSettings(kDefaultSliceGroup).file_format; }

  // Both are made once the library is started.
  std::optional<CImageDocData> document_;
  std::optional<CImage> image_;
  ImageResources resources_;
};

TEST_F(WebDocument, TakesOurSlicesBeforeTheEditors) {
  // With no slices of our own in the file, those of resource 1050 are used, and the resource stays
  // with the document.
  Put(1050, SlicesData(MakeList(kPage, {MakeUserSlice(1, kLeftHalf)})));
  EXPECT_TRUE(Load().GetSliceLists().ContainsSlice(SliceID(1)));
  EXPECT_TRUE(document_->GetImageResources().Has(1050));

  Put("mslc", SlicesData(MakeList(kPage, {MakeUserSlice(2, kLeftHalf), MakeUserSlice(3, kRightHalf)})));
  // A count, then pairs of slice and layer. No layer has the ID 12345, so slice 3 loses its place
  // in the set below.
  Put("mslm", Longs({2, 2, image_->GetLayerIDAt(1).value, 3, 12345}));
  Put("mssl", Join({Longs({1}), Unicode(u"set"), Longs({2, 2, 3})}));
  const Vireo::SliceList& slices = Load().GetSliceLists();
  EXPECT_FALSE(slices.ContainsSlice(SliceID(1)));
  EXPECT_FALSE(document_->GetImageResources().Has(1050));
  EXPECT_EQ(slices.FindSliceOrFail(SliceID(2)).GetAssociatedLayer(), image_->GetLayerIDAt(1));
  EXPECT_EQ(document_->GetNamedSliceSets().at(0).slices, std::vector{SliceID(2)});  // the other's layer is gone
}

TEST_F(WebDocument, TakesOldFramesOfTheKnownVersionBeforeNewOnes) {
  // The new frame becomes the current one, so index 1 is expected after reading.
  GetAnimation(*image_).InsertNewFrame();
  PutFrames(*image_);
  // The record starts with 2, which isn't the known version, so the two frames of "mani" are used.
  Put("mfri", Longs({2, 7, 0}));
  EXPECT_EQ(Load().GetAnimation().GetFrameCount(), 2);
  EXPECT_EQ(document_->GetAnimation().GetCurrentFrame(), 1);
  // Version 1 is known and wins over "mani": its loop count 7 is taken, and one frame is left.
  Put("mfri", Longs({1, 7, 0}));
  EXPECT_EQ(Load().GetAnimation().GetFrameCount(), 1);
  EXPECT_EQ(document_->GetAnimation().GetLoopCount(), 7);
}

TEST_F(WebDocument, ChoosesItsSettingsUnlessItHasSome) {
  // Nothing in the file names a format, so it is chosen by the picture: flat, opaque colours give
  // GIF without transparency.
  EXPECT_EQ(LoadFormat(), FileFormat::kGIF);
  EXPECT_FALSE(document_->GetTargetSettings(kDefaultSliceGroup).transparency);

  std::vector<NativeQuad> grain = ReadQuads(MakePicture(kPage, 1), kPage);
  // Dividing by 16 leaves values from 0 to 15 in two channels, so at most 256 dark colours occur.
  // The grain still makes it a case for JPEG.
  for (NativeQuad& pixel : grain) pixel = {uint8_t(pixel.blue / 16), 0, uint8_t(pixel.red / 16), 255};
  ImageTileArray photo = MakePixels(kPage, kRed);
  photo.WriteInterleaved(kPage, grain.data(), kPage.Width() * 4);
  CLayer& top = image_->AddLayer(std::make_unique<PixelLayer>(photo));
  EXPECT_EQ(LoadFormat(), FileFormat::kJPEG);
  // With the lower layers hidden, moving the top one by a pixel uncovers a column. The picture now
  // has transparent pixels, which JPEG can't hold, so the choice goes back to GIF.
  for (const int32_t position : {0, 1}) image_->GetLayer(position).SetVisible(false);
  top.SetOrigin({1, 0});
  EXPECT_EQ(LoadFormat(), FileFormat::kGIF);
  EXPECT_TRUE(document_->GetTargetSettings(kDefaultSliceGroup).transparency);

  Put("mtar", Join({Longs({1, int32_t(FileFormat::kPNG8)}), Bytes(2000)}));
  EXPECT_EQ(LoadFormat(), FileFormat::kPNG8);
  // Both resources are present now, and "mopt" wins over "mtar".
  Put("mopt", OptimizationData(FileFormat::kWBMP));
  EXPECT_EQ(LoadFormat(), FileFormat::kWBMP);
  Put("mopt", Longs({4}));
  EXPECT_EQ(LoadFormat(), FileFormat::kJPEG);

  // The record ends too early, so reading throws. Both resources are taken out nevertheless, which
  // is why the picture decides again in the last step.
  Put("mopt", Longs({3, 1}));
  EXPECT_THROW(LoadOptimizationSettings(resources_, *document_), ReadOffEndException);
  EXPECT_EQ(resources_.CountPlugin(FourCC("mopt")) + resources_.CountPlugin(FourCC("mtar")), 0u);

  image_.emplace(kPage.right, kPage.bottom, GraySpace());
  image_->AddLayer(std::make_unique<PixelLayer>(photo));
  EXPECT_EQ(LoadFormat(), FileFormat::kJPEG);
}

TEST_F(WebDocument, AGreyFileStaysGreyUnderWhateverHasAColour) {
  const CImage gray(64, 4, GraySpace());
  ImageTileArray ramp(gray.GetBounds(), GraySpace(), 0, 255, true);
  // Columns rise in steps of 4, from 0 to 252, so a wrong conversion shows at some grey level.
  for (int32_t x = 0; x < 64; ++x) ramp.GetChannel(0).FillRect({x, 0, x + 1, 4}, uint8_t(4 * x));

  std::vector<std::unique_ptr<CLayer>> layers;
  // Gathers layers that bring colour into a grey image: adjustments, a red fill, and a grey ramp
  // with a colour effect.
  for (const auto& record : GetSampleAdjustments()) layers.push_back(ReadLayer(AdjustmentLayerFactory(), record, gray));
  const auto red = std::make_shared<SolidColorGenerator>(Color(255, 0, 0));
  layers.push_back(std::make_unique<GeneratedLayer>(LayerBasics{GraySpace()}, red));
  layers.push_back(std::make_unique<PixelLayer>(ramp));
  layers.back()->SetLayerEffects(EffectsWith({EffectIndex::kColorFill}));

  for (const auto& layer : layers) {
    image_ = gray;
    image_->AddLayer(std::make_unique<PixelLayer>(ramp));
    // Partly transparent, so that the result depends on both the layer and the ramp below it.
    image_->AddLayer(layer->Clone()).SetOpacity(200);
    Load().SetTargetSettings(MakeDefaultSettings(FileFormat::kPNG24), kDefaultSliceGroup);
    MemBlockPort port;
    // There are no user slices, so the first cell is the whole picture.
    const SliceID slice = document_->GetSliceLists().GetAllCells()[0].GetSliceID();
    ExportSingleTargetToPort(*document_, port, slice, kDocumentFrameSet);
    EXPECT_EQ(DecodePng(port.GetBlock()->GetBytes()).pixels, ReadQuads(image_->GetComposite(), gray.GetBounds()))
        << &layer - layers.data();
  }
}

TEST_F(WebDocument, TakesNewOutputSettingsBeforeOldOnes) {
  OutputSettings css, expected;
  css.html.use_css = true;
  document_->SetOutputSettings(css);
  // The record breaks off after its first number, and the settings that the document had before
  // stay in force.
  Put("mpvw", Longs({1}));
  EXPECT_EQ(Load().GetOutputSettings(), css);

  Put("mgen", Join({Longs({1}), {1}, Unicode(u"caption"), Unicode(u"ours"), Unicode(u"")}));
  // The bytes 1, 2 and 3 are the background colour. Each is widened to 16 bits by a factor of 257,
  // which takes 255 to 65535, so 2 becomes 514.
  Put("mpvw", Join({Longs({1}), {2, 9, 1, 2, 3}, Unicode(u"back.gif")}));
  expected.background = {true, BackgroundColorState::kCustom, {257, 2 * 257, 3 * 257}, u"back.gif"};
  EXPECT_EQ(Load().GetOutputSettings(), expected);
  EXPECT_EQ(document_->GetText(DocText::kCopyright), u"ours");

  // The older resources are still in the file, but "mset" outranks them.
  Put("mset", WrittenBy([&](SWriteStream& stream) { WriteOutputSettings(css, stream); }));
  EXPECT_EQ(Load().GetOutputSettings(), css);
}

TEST_F(WebDocument, TakesTheStatesOfItsLayers) {
  // These resources hold in turn the global angle, the altitude, a zero that hides the effects,
  // and a link group for each of the two layers.
  Put(1037, Longs({45}));
  Put(1049, Longs({10}));
  Put(1042, {0});
  Put(1026, Shorts({3, 3}));
  Put(1024, Shorts({2}));
  Put("mlyo", Longs({1, 2, 8, 7}));
  const CImage& image = Load().GetImage();
  EXPECT_EQ(std::tuple(image.GetGlobalAngle(), image.GetGlobalAltitude(), image.AreLayerEffectsVisible()),
            std::tuple(45, 10, false));
  EXPECT_EQ(image.GetLayer(1).GetLinkGroup(), 3);
  EXPECT_EQ(document_->GetLayerSelection(), LayerIDList{image_->GetLayerIDAt(0)});

  const Bytes section = WrittenBy([&](SWriteStream& stream) {
    LProgressScope progress;
    resources_.Write(stream, progress);
  });
  // The first four bytes of the written section are left out before the rest goes into the
  // hand-made file. Its layers have no IDs, so those listed in "mlyo" are used, and the selected
  // layer is 7.
  Load(HandFile{.resources = {section.begin() + 4, section.end()}, .layers = {{}, {}}}.GetBytes());  // without IDs
  EXPECT_EQ(document_->GetLayerSelection(), LayerIDList{LayerID(7)});
}

TEST_F(WebDocument, HasItsLinksAndCellTextsInResourcesOfTheirOwn) {
  const int32_t layer = image_->GetLayerIDAt(1).value;
  CImageMapList maps;
  // A map drawn by the user, beside those that belong to a layer.
  const int32_t drawn = int32_t(maps.AddImageMap(CImageMap::FromShape(kLeftHalf)).value);
  WriteImageMapsResource(resources_, maps);
  const auto old_map = [](int32_t id) { return Join({Longs({id, 3, 0}), Unicode(u"old"), Longs({0})}); };
  // Two old maps, each starting with its layer's ID. The one for 12345 has no layer and is
  // dropped, so with the drawn map there are two.
  Put("mimm", Join({Longs({1, 2}), old_map(12345), old_map(layer)}));
  Put("mslc", SlicesData(MakeList(kPage, {MakeUserSlice(1, kLeftHalf)})));
  const auto entry = [](std::string_view kind, int32_t id, std::u16string_view text) {
    return Join({Text(kind), Longs({id}), Unicode(text)});
  };
  const Bytes foreign = entry("what", 1, u"?"), slice = entry("slic", 1, u"a"), map = entry("imap", drawn, u"b");
  // Five links in mixed order. Slice 7777 doesn't exist and its link is dropped, while the entry
  // of an unknown kind must be kept.
  Put(1054, Join({Longs({5}), entry("layr", layer, u"c"), map, slice, entry("slic", 7777, u"gone"), foreign}));
  Put(1056, Join({Longs({2}), entry("noim", 1, u"<b>"), slice}));

  const CImageDocData& document = Load();
  ASSERT_EQ(document.GetImageMaps().GetCount(), 2u);
  // The map made for the layer gets an ID while loading, so it has to be looked up.
  const int32_t fitted = int32_t(document.GetImageMaps().GetMaps()[1]->id.value);
  const auto collected = [](const StringContainer& texts) {
    return WrittenBy([&](SWriteStream& stream) { texts.Write(stream); });
  };
  // Still five entries: the link of slice 7777 is gone, but the layer's link "c" now appears
  // twice, for the layer itself and for the map fitted to it.
  EXPECT_EQ(collected(URLContainer(document)),
            Join({Longs({5}), foreign, slice, map, entry("imap", fitted, u"c"), entry("layr", layer, u"c")}));
  EXPECT_EQ(collected(HTMLSnippetContainer(document)), Join({Longs({2}), slice, entry("noim", 1, u"<b>")}));
}

TEST_F(WebDocument, ForgetsTheImageThatItHadBefore) {
  CImageMapList maps;
  const ImageMapID drawn = maps.AddImageMap(CImageMap::FromShape(kLeftHalf));
  maps.AddImageMap(MakeLayerBasedImageMap(EImageMapShape::kRectangle, image_->GetLayerIDAt(1)));
  WriteImageMapsResource(resources_, maps);
  Put("mgen", Join({Longs({1}), {0}, Unicode(u"caption"), Unicode(u"ours"), Unicode(u"")}));
  Put("mssl", Join({Longs({1}), Unicode(u"set"), Longs({0})}));
  ASSERT_EQ(Load().GetImageMaps().GetCount(), 2u);

  resources_ = {};
  Load();
  EXPECT_TRUE(document_->GetNamedSliceSets().empty());
  EXPECT_EQ(document_->GetText(DocText::kCopyright), u"");
  ASSERT_EQ(document_->GetImageMaps().GetCount(), 1u);  // the user's own stays
  EXPECT_NE(document_->GetImageMaps().FindImageMap(drawn), nullptr);
}

TEST_F(WebDocument, ChangesAllAtOnceOrNotAtAll) {
  ImageRecorder recorder;
  document_->AddListener(&recorder);
  Put("mslc", SlicesData(MakeList(kPage, {MakeUserSlice(1, kLeftHalf)})));
  // Claims a huge number of entries and holds none, so reading fails although the slices were
  // fine. Neither the slices nor the image may have reached the document by then, and no listener
  // may have heard of them.
  Put(1056, Longs({0x7FFFFFFF}));
  EXPECT_THROW(Load(), ReadOffEndException);
  EXPECT_EQ(document_->GetImage().GetLayerCount(), 0);
  EXPECT_FALSE(document_->GetSliceLists().ContainsSlice(SliceID(1)));
  EXPECT_TRUE(recorder.messages.empty());

  resources_.Remove(1056);
  Load();
  // One message for the whole load, not one for each part.
  EXPECT_EQ(recorder.messages, std::vector{CImageDocData::kSliceListChangedMessage});
}

// From layers through a layered file and an export to a browser.
class WholeLibrary : public WebDocument {
 protected:
  static constexpr GRect kCanvas{0, 0, 240, 160};

  static CLayer& AddDisc(CImage& image, GPoint centre, int32_t radius, const Pixel& color) {
    const GRect box{centre.x - radius, centre.y - radius, centre.x + radius, centre.y + radius};
    std::vector<uint8_t> inside;
    // Goes through the box row by row from its top, as WritePixels expects. For radius 12 the
    // corner gives 144 + 144 = 288, not below 144, so it is masked out.
    for (int32_t y = -radius; y < radius; ++y)
      for (int32_t x = -radius; x < radius; ++x) inside.push_back(x * x + y * y < radius * radius ? 255 : 0);
    Channel mask(box, 0);
    mask.WritePixels(box, inside.data(), box.Width());
    CLayer& layer = image.AddLayer(MakeLayer(box, color));
    layer.SetLayerMask(mask);
    return layer;
  }

  // Over a gradient: a group of a button and a disc, of which an adjustment inverts a band; and a ball that moves.
  void BuildImage() {
    CImage image(kCanvas.right, kCanvas.bottom);
    const LayerBasics basics{image.GetColorSpace()};
    GradientPaint sky;
    sky.gradient = Gradient(Color(250, 240, 200), Color(90, 150, 250));
    image.AddLayer(std::make_unique<GeneratedLayer>(basics, std::make_shared<GradientGenerator>(sky, false)));
    AddStack(image, "(");
    CLayer& button = image.AddLayer(MakeLayer({0, 0, 90, 60}, {200, 60, 40, 255}));
    button.SetVectorMask(MakeRectPath({10, 10, 80, 45}));
    button.SetLayerEffects(EffectsWith({EffectIndex::kDropShadow, EffectIndex::kBevel}));
    button.OffsetOrigins({12, 9});
    // The mask's corner was at (10, 10). Moved by (12, 9) like the pixels it comes to (22, 19), so
    // button and mask stay together.
    button.SetVectorMaskOffset({22, 19});
    CLayer& disc = AddDisc(image, {170, 100}, 35, {30, 160, 70, 255});
    AddStack(image, ")");
    // Counted from the gradient at 0, the end of the group is at 4, and the opacity set there is
    // that of the group.
    image.GetLayer(4).SetOpacity(230);
    image.AddLayer(std::make_unique<CInvertAdjustmentLayer>(basics)).SetVectorMask(MakeRectPath({0, 110, 240, 125}));
    CLayer& ball = AddDisc(image, {40, 140}, 12, kBlue);
    image.SetGlobalAngle(45);

    Animation& animation = GetAnimation(image);
    const auto add_state = [&](CLayer& layer, EffectIndex effect) {
      // The effect is changed while a copy of the frame set is current. Going back to the
      // document's own set afterwards keeps the change out of the normal state.
      const FrameSetID state = animation.DuplicateFrameSet();
      animation.SetCurrentFrameSet(state);
      CLayerFX effects = layer.GetLayerEffects();
      effects.SetEffectEnabled(effect, true);
      layer.SetLayerEffects(effects);
      animation.SetCurrentFrameSet(kDocumentFrameSet);
      return state;
    };
    button_over_ = add_state(button, EffectIndex::kGradientFill);
    disc_over_ = add_state(disc, EffectIndex::kColorFill);
    animation.InsertNewFrame();
    // Moves the ball in the second frame. Its mask has to move as far, or the visible disc would
    // be cut off.
    ball.OffsetOrigins({30, 0});
    ball.SetLayerMaskOffset({30, 0});
    // Back to the first frame, which the browser test compares. IDs are kept, not references,
    // because the image is copied next and its layers are looked up in the copies.
    animation.SetCurrentFrame(0);
    button_ = button.GetLayerID();
    disc_ = disc.GetLayerID();
    image_ = image;
  }

  // The slice follows the button and the map the disc; each has an over state.
  void FillDocument() {
    CImageDocData& source = source_.emplace();
    // The image comes first, since slice and map are fitted to its layers below.
    source.SetImage(*image_);
    source.SetHasOwnLayers(true);
    source.SetTargetSettings(MakeDefaultSettings(FileFormat::kPNG24), kDefaultSliceGroup);
    const auto add_over_state = [&](HotSpotID hot_spot, FrameSetID state) {
      Vireo::Rollover rollover;
      rollover.AddState({state, u"", {}, EWhichState::kOver});
      source.SetRollover(hot_spot, rollover);
    };
    Vireo::Slice slice = MakeUserSlice(1, {});
    slice.SetAssociatedLayer(button_);
    slice.SetURL(u"button.html");
    add_over_state(slice.GetSliceID(), button_over_);
    // The slice was made with an empty rectangle and gets its real one here, before the list is
    // built from it.
    FitSliceToLayer(source, slice, source.GetImage().GetLayerByID(button_));
    source.SetSliceLists(MakeList(kCanvas, {slice}), true);
    CImageMap map = MakeLayerBasedImageMap(EImageMapShape::kCircle, disc_);
    map.url = u"disc.html";
    CImageMapList maps;
    const ImageMapID id = maps.AddImageMap(map);
    add_over_state(id, disc_over_);
    source.SetImageMaps(maps, true);
    // The map is in the document by now and is refitted there under its ID; until then it has no
    // circle of the disc's size.
    RefitImageMaps(source, {id}, source.GetImage());

    OutputSettings output;
    // Flipped, so that the settings differ from the defaults and a reader that skipped them would
    // be noticed.
    output.html.include_comments = !output.html.include_comments;
    source.SetOutputSettings(output);
    source.SetText(DocText::kCopyright, u"ours");
    source.SetNamedSliceSet(u"buttons", {slice.GetSliceID()});
    source.SetLayerSelection({disc_});
  }

  Bytes WriteFile(const CImageDocData& document) {
    LProgressScope progress;
    return WrittenBy([&](SWriteStream& stream) { WriteLayeredWebDocument(document, stream, progress); });
  }

  void Export() {
    const FilePath page(folder_, "page.html");
    // Exports the document that was read from the file, not the one it was written from.
    Vireo::TargetGenerationContext context(*document_, page, u"page.html");
    TargetExportJob job(context, document_->GetOutputSettings().html, {});
    LProgressScope progress;
    job.Write(progress);
  }

  // The link under the pointer, and how many pixels of the page differ from the first image in that state.
  using Seen = std::pair<std::string, int>;
  Seen Hover(GPoint pointer, FrameSetID state) {
    // Adds a script to a copy of the page. The timeout lets the page's own load handlers finish
    // before the pointer event is sent, and the title carries the link's address out of the
    // browser.
    Make("try.html", Read(FilePath(folder_, "page.html")) + R"(<script>
      addEventListener('load', () => setTimeout(() => {
        const link = document.elementFromPoint()" +
                         std::to_string(pointer.x) + "," + std::to_string(pointer.y) + R"().closest('a, area');
        link?.dispatchEvent(new MouseEvent('mouseover'));
        document.title = '[' + (link?.getAttribute('href') ?? '') + ']';
      }));</script>)");
    const std::string command = "cd '" + folder_.GetText() +
                                "' && timeout 90 chromium --headless --no-sandbox --user-data-dir=profile "
                                "--virtual-time-budget=5000 --hide-scrollbars --window-size=600,400 --dump-dom "
                                "--screenshot=shot.png \"file://$PWD/try.html\" 2>chromium.log >dom";
    // Running into the time limit gives a non-zero status too, and fails here.
    EXPECT_EQ(system(command.c_str()), 0);
    const std::string dom = Read(FilePath(folder_, "dom"));
    // The 8 is the length of "<title>[", so the text starts right after the bracket.
    const size_t title = dom.find("<title>[") + 8;
    return {dom.substr(title, dom.find("]</title>") - title), CountWrongPixels(state)};
  }

  int CountWrongPixels(FrameSetID state) {
    const DecodedPicture shot = DecodePng(Text(Read(FilePath(folder_, "shot.png"))));
    // The expected pixels come from the image as it was built, so a loss anywhere between file,
    // export and browser shows up.
    const std::vector<NativeQuad> expected =
        ReadQuads(GetAnimation(*image_).GetFramePixels(0, nullptr, state), kCanvas);
    int wrong = 0;
    // Compares the upper left 240 by 160 pixels of the larger screenshot, so rows are as long as
    // the screenshot in one picture and as the canvas in the other. A single differing channel
    // makes a pixel wrong.
    for (int32_t y = 0; y < kCanvas.bottom; ++y)
      for (int32_t x = 0; x < kCanvas.right; ++x)
        wrong += shot.pixels.at(size_t(y * shot.width + x)) != expected[size_t(y * kCanvas.right + x)];
    return wrong;
  }

  LayerID button_, disc_;
  FrameSetID button_over_, disc_over_;
  std::optional<CImageDocData> source_;
};

TEST_F(WholeLibrary, KeepsADocumentInALayeredFile) {
  BuildImage();
  // Set before FillDocument, which copies the image.
  image_->SetGlobalAltitude(20);
  image_->GetLayer(1).SetLinkGroup(3);
  FillDocument();
  const CImageDocData& read = Load(WriteFile(*source_));
  EXPECT_EQ(read.GetAnimation().GetFrameCount(), 2);
  EXPECT_TRUE(read.GetSliceLists().IsEqual(source_->GetSliceLists(), true));  // automatic ones get new IDs
  EXPECT_TRUE(std::ranges::equal(read.GetImageMaps(), source_->GetImageMaps(),
                                 [](const auto& map, const auto& other) { return *map == *other; }));
  EXPECT_TRUE(read.RolloversEqual(*source_));
  EXPECT_EQ(read.GetOptimizationSettings(), source_->GetOptimizationSettings());
  EXPECT_EQ(read.GetOutputSettings(), source_->GetOutputSettings());
  EXPECT_EQ(read.GetText(DocText::kCopyright), u"ours");
  EXPECT_EQ(read.GetNamedSliceSets().at(0).slices, source_->GetNamedSliceSets().at(0).slices);
  EXPECT_EQ(read.GetLayerSelection(), LayerIDList{disc_});
  const CImage& image = read.GetImage();
  EXPECT_EQ(std::tuple(image.GetGlobalAngle(), image.GetGlobalAltitude(), image.GetLayer(1).GetLinkGroup()),
            std::tuple(45, 20, 3));
}

TEST_F(WholeLibrary, ShowsALayeredFileInABrowser) {
  BuildImage();
  FillDocument();
  Load(WriteFile(*source_));
  // The browser shows the first frame, so the second, with the moved ball, is compared here.
  EXPECT_EQ(ReadQuads(document_->GetAnimation().GetFramePixels(1), kCanvas),
            ReadQuads(GetAnimation(*image_).GetFramePixels(1), kCanvas));
  Export();

  // The point lies 30 left of and 30 above the centre: 900 + 900 is more than 35 squared, 1225, so
  // the circle must not react.
  EXPECT_EQ(Hover({140, 70}, kDocumentFrameSet), Seen("", 0));  // beside the disc, in the corner of its box
  // Compares the same screenshot with the two over states. They differ clearly from the normal
  // one, so the zeros below mean that the picture was really exchanged.
  EXPECT_GT(CountWrongPixels(button_over_), 1000);
  EXPECT_GT(CountWrongPixels(disc_over_), 1000);
  EXPECT_EQ(Hover({50, 35}, button_over_), Seen("button.html", 0));
  // Just 30 above the centre, 900 against 1225, and so inside the circle.
  EXPECT_EQ(Hover({170, 70}, disc_over_), Seen("disc.html", 0));
}

}  // namespace
