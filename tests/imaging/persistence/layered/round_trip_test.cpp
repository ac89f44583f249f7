// Files that we write, as the walker and the reader see them.
#include <gmock/gmock.h>

#include "imaging/colors/layers/adjustment_factory.h"
#include "imaging/colors/layers/generated_layer.h"
#include "imaging/colors/layers/simple_adjustments.h"
#include "imaging/core/animation/animation.h"
#include "imaging/core/image/current_image.h"
#include "imaging/editing/image_editor.h"
#include "imaging/persistence/image_extra_data.h"
#include "imaging/persistence/layer_extra_data.h"
#include "imaging/persistence/layered/layer_record.h"
#include "imaging/persistence/layered/write_reserve.h"
#include "imaging/pixels/storage/record_switches.h"
#include "tests/imaging/color_spaces.h"
#include "tests/imaging/editing/sample_stacks.h"
#include "tests/imaging/persistence/layered/file_walker.h"
#include "tests/imaging/persistence/layered/sample_files.h"
#include "tests/imaging/record_layers.h"
#include "tests/imaging/sample_effects.h"
#include "tests/imaging/sample_paths.h"
#include "tests/imaging/sample_pictures.h"

using namespace Tamarind;
using testing::ElementsAre;
using testing::HasSubstr;

namespace {

using LayeredRoundTrip = LayeredFileTest;

constexpr VandelFormatSettings kVersion3{.compression = ChannelCompression::kPackedInline, .use_version3 = true};

// The layer count before the call goes into the picture, so that layers added one after the other
// get different numbers and can't be mistaken for each other.
CLayer& AddPicture(CImage& image, const GRect& bounds, bool with_alpha = true) {
  return image.AddLayer(std::make_unique<PixelLayer>(MakePicture(bounds, uint32_t(image.GetLayerCount()), with_alpha)));
}

void AddMaskedLayer(CImage& image) {
  CLayer& layer = AddPicture(image, {-2, 1, 9, 8});
  layer.SetName({u"Grün \U0001F33F"});
  layer.SetLayerMask(MakePicture({1, 2, 7, 6}, 9).GetChannel(0));
  layer.SetLayerMaskLinked(false);
  layer.SetLocks({.level = LayerLocks::Level::kPixels, .position = true});
  layer.SetColorLabel(3);
  layer.SetRecordFlag(1);
  // Values away from their defaults, since some are written only then: the fill opacity goes into
  // iOpa and the disabled channel into brst, two blocks that this layer has and the styled one
  // lacks in RecordsListTheirChannelsAndBlocksInOrder.
  Change(layer, [](CLayerSettings& settings) {
    settings.SetBlendMode(BlendMode::kMultiply);
    settings.SetFillOpacity(200);
    settings.SetKnockout(Knockout::kShallow);
    settings.SetBlendInterior(true);
    settings.SetFXReferencePoint({1.5, -2});
    ChannelBitSet disabled;
    disabled.Add(1);
    settings.SetDisabledChannels(disabled);
    BlendRanges ranges;
    ranges[0].layer.black_high = 40;
    settings.SetBlendRanges(ranges);
  });
}

void AddStyledLayer(CImage& image) {
  CLayer& layer = image.AddLayer(MakeLayer({8, 2, 20, 12}, kBlue));
  layer.SetVectorMask(MakeRectPath({10, 3, 17, 11}));
  CLayerFX effects = EffectsWith({EffectIndex::kDropShadow, EffectIndex::kPatternFill});
  effects.Edit<PatternFillFX>().paint.pattern = MakeFlatPattern(90, true);
  layer.SetLayerEffects(effects);
  KeptLayerData kept;
  kept.metadata_items.push_back({FourCC("ABCD"), FourCC("note"), VMBuffer(Text("hello"))});
  // Text that is no valid TySh record, so it can come back only if its bytes are kept as they are.
  // With three bytes it also has an odd length.
  kept.raw_records.push_back({FourCC("7QIM"), FourCC("TySh"), VMBuffer(Text("odd"))});
  LayerExtraData::FromLayer(layer).SetKept(kept);
}

// Something of everything.
CImage MakeRichImage() {
  // The tests below go by position, counted from the bottom: 0 the background, 1 the start of the
  // group, 2 the masked layer, 3 the adjustment, 4 the styled layer, 5 the end of the group and 6
  // the fill. A layer put in between shifts their numbers.
  CImage image(21, 13);
  const LayerBasics basics{image.GetColorSpace()};
  AddPicture(image, image.GetBounds(), false);
  image.SetHasBackground(true);
  StartGroup(image);
  AddMaskedLayer(image);
  image.AddLayer(std::make_unique<CInvertAdjustmentLayer>(basics)).SetClipped(true);
  AddStyledLayer(image);
  EndGroup(image).SetBlendMode(BlendMode::kPassThrough);
  image.AddLayer(std::make_unique<GeneratedLayer>(basics, std::make_shared<SolidColorGenerator>(Color(0, 200, 0))))
      .SetOpacity(40);
  image.AddChannel(MakePicture(image.GetBounds(), 7).GetChannel(1), {u"Auswahl", 77, {0, 0, 255}, 30, 0});
  GetImageExtraData(image).GetAnnotations().push_back({FourCC("txtA"), VMBuffer(Text("seen!"))});
  GetAnimation(image).InsertNewFrame();
  GetAnimation(image).SetCurrentFrame(1);
  // Moved last, while frame 1 is the current one. This is why LayersAndChannelsComeBackAsTheyWere
  // can't compare the layer at 4 with the others.
  image.GetLayer(4).OffsetOrigins({-1, 1});
  return image;
}

ImageResources MakeForeignResources() {
  ImageResources resources;
  // Another signature than the usual one, and odd sizes: the name takes three bytes with its
  // length, and so does the data. Padding that is forgotten or counted wrongly shows up in the
  // walker.
  resources.Set({2999, FourCC("ABCD")}, VMBuffer(Text("odd")), "ab");
  resources.AppendPlugin(FourCC("mine"), VMBuffer(Text("x")));
  return resources;
}

TEST_F(LayeredRoundTrip, WritingAgainGivesTheSameBytes) {
  const CImage image = MakeRichImage();
  for (const VandelFormatSettings& settings :
       {VandelFormatSettings{}, {.compression = ChannelCompression::kRaw}, {.write_composite = false}, kVersion3}) {
    const Bytes first = WriteLayeredFile(image, settings, MakeForeignResources());
    EXPECT_NO_THROW(WalkLayeredFile(first));
    const LoadedFile read(first);
    // The resources that were read have to go in again, or the foreign ones would be lost and the
    // bytes would differ. Comparing bytes also covers what no other test names, such as the order
    // of blocks and the IDs.
    EXPECT_EQ(WriteLayeredFile(read.image, settings, read.resources), first);
    EXPECT_EQ(LargestDifference(RenderAnew(read.image), RenderAnew(image)), 0);
    EXPECT_TRUE(read.format.GetWarning().IsEmpty());
    EXPECT_EQ(read.stream.GetPosition(), first.size());
  }
}

TEST_F(LayeredRoundTrip, ACompOutlivesItsLayers) {
  CImage image(8, 8);
  const CLayer& first = AddPicture(image, image.GetBounds());
  // The comp is made while the first layer is the only one, and that layer is then deleted, so the
  // comp knows none of the layers that are saved. Applied after reading, it hides them all. Its ID
  // still works there, so it has to survive the file too.
  const CompID comp = GetAnimation(image).NewComp();
  for (int i = 0; i < 2; ++i) AddPicture(image, image.GetBounds());
  image.DeleteLayerByID(first.GetLayerID());

  const Bytes file = WriteLayeredFile(image);
  LoadedFile read(file);
  EXPECT_EQ(WriteLayeredFile(read.image, {}, read.resources), file);
  GetAnimation(read.image).ApplyCompToFrame(comp, kVisibilitySettings);
  for (const CLayer* layer : read.image.GetLayerStack()) EXPECT_FALSE(layer->IsVisible());
}

TEST_F(LayeredRoundTrip, LayersAndChannelsComeBackAsTheyWere) {
  const CImage image = MakeRichImage();
  for (const VandelFormatSettings& settings : {VandelFormatSettings{}, kVersion3}) {
    const LoadedFile read(WriteLayeredFile(image, settings, MakeForeignResources()));
    ASSERT_EQ(read.image.GetLayerCount(), image.GetLayerCount());
    for (const int32_t position : {0, 1, 2, 3, 5, 6}) {  // the other one has its origin taken into its pixels
      const CLayer &was = image.GetLayer(position), &is = read.image.GetLayer(position);
      const auto facts = [](const CLayer& layer) {
        return std::tuple(layer.GetLayerType(), layer.GetSettings(), layer.GetName(), layer.GetLocks(),
                          layer.IsClipped(), layer.IsBackground(), layer.GetLayerMask(), layer.GetColorLabel(),
                          layer.GetRecordFlag());
      };
      EXPECT_TRUE(facts(is) == facts(was)) << position;
    }
    const KeptLayerData& kept = LayerExtraData::FromLayer(read.image.GetLayer(4)).GetKept();
    EXPECT_EQ(kept.metadata_items.at(0).data.GetBytes(), Text("hello"));
    EXPECT_EQ(GetImageExtraData(read.image).GetAnnotations().size(), 1u);
    ASSERT_EQ(read.image.GetChannelCount(), 1);
    EXPECT_EQ(read.image.GetChannel(0), image.GetChannel(0));
    EXPECT_EQ(read.image.GetChannelInfo(0), image.GetChannelInfo(0));
    EXPECT_EQ(read.resources.GetText({2999, FourCC("ABCD")}), "odd");
    // The layers had their IDs in the file, in version 3 too. Made-up ones would break what refers
    // to layers by ID, such as comps.
    EXPECT_FALSE(read.format.HasGeneratedLayerIDs());
  }
}

TEST_F(LayeredRoundTrip, RecordsKnowTheirLengths) {
  const CImage image = MakeRichImage();
  LProgressScope progress;
  const Tamarind::LayerRecord record =
      Tamarind::LayerRecord::BuildFromLayer(image.GetLayer(2), nullptr, ChannelCompression::kPacked, true, progress);
  const Bytes fields = WrittenBy([&](SWriteStream& stream) { WriteLayerInfoRecords(record, stream); });
  const Bytes pixels = WrittenBy([&](SWriteStream& stream) { record.WriteChannelData(stream, progress); });
  // A record gives its lengths without writing itself. If they differed from the bytes that
  // follow, a reader would look for the next item in the wrong place.
  EXPECT_EQ(record.GetRecordLength(), fields.size());
  EXPECT_EQ(record.GetChannelDataLength(), pixels.size());
}

TEST_F(LayeredRoundTrip, RecordsListTheirChannelsAndBlocksInOrder) {
  const WalkedFile file = WalkLayeredFile(WriteLayeredFile(MakeRichImage()));
  EXPECT_THAT(file.resource_ids, ElementsAre(1006, 1007, 1045, 1053, 1057));
  EXPECT_EQ(file.blocks, "Patt Anno ");
  // Positive, since the background leaves no transparency in the merged image;
  // AMergedImageWithTransparencyLiesOverWhite has the negative case. An ASSERT, because the lines
  // below index the layers.
  ASSERT_EQ(file.layer_count, 7);
  EXPECT_THAT(file.layers[0].channel_ids, ElementsAre(0, 1, 2));
  EXPECT_EQ(file.layers[2].blocks, "luni lyid lnsr brst lspf iOpa clbl infx knko lmgm fxrp lyvr lclr shpa shmd ");
  // An adjustment has no pixels: each of its channels is just the two bytes of the compression
  // code.
  EXPECT_THAT(file.layers[3].channel_lengths, ElementsAre(2, 2, 2, 2, 2));
  // The layer was given no layer mask. Its -2 comes from the vector mask, which is also stored as
  // drawn pixels.
  EXPECT_THAT(file.layers[4].channel_ids, ElementsAre(0, 1, 2, -1, -2));
  EXPECT_EQ(file.layers[4].blocks, "lfx2 lrFX vmsk luni lyid lnsr lspf clbl infx knko fxrp TySh lclr shpa shmd ");
  EXPECT_EQ(file.layers[5].blocks, "lsct luni lyid lnsr lspf fxrp lclr shpa shmd ");
  // The group was set to pass-through, but its record says norm. The mode still comes back, as the
  // settings at position 5 are compared in LayersAndChannelsComeBackAsTheyWere, so it has to stand
  // outside this key.
  EXPECT_EQ(file.layers[5].blend_key, "norm");
}

TEST_F(LayeredRoundTrip, AMergedImageWithTransparencyLiesOverWhite) {
  CImage image(3, 1);
  // An alpha of 51 is a fifth, so over white the red and green become 255 * 4 / 5 = 204 while the
  // blue stays 255. The first pixel has no layer over it and is white with a transparency of 0.
  // The minus in the layer count marks the fourth plane as transparency, and without it that plane
  // would be read as the channel named Kept.
  image.AddLayer(MakeLayer({1, 0, 2, 1}, {0, 0, 255, 51}));
  image.AddLayer(MakeLayer({2, 0, 3, 1}, kRed));
  image.AddChannel(Channel(image.GetBounds(), 9), {u"Kept", 5, {}});
  const Bytes bytes = WriteLayeredFile(image);
  const WalkedFile file = WalkLayeredFile(bytes);
  EXPECT_EQ(file.layer_count, -2);
  EXPECT_THAT(file.merged, ElementsAre(Bytes{255, 204, 255}, Bytes{255, 204, 0}, Bytes{255, 255, 0}, Bytes{0, 51, 255},
                                       Bytes{9, 9, 9}));
  EXPECT_EQ(LoadedFile(bytes).image.GetChannelInfo(0), image.GetChannelInfo(0));
  EXPECT_EQ(WalkLayeredFile(WriteLayeredFile(image, {.write_composite = false})).merged[1], Bytes(3, 255));

  CImage masked(1, 1);  // a background has no transparency in the merged image, but its mask may let white through
  masked.AddLayer(MakeLayer(masked.GetBounds(), kBlue)).CreateLayerMask(51);
  masked.SetHasBackground(true);
  EXPECT_THAT(WalkLayeredFile(WriteLayeredFile(masked)).merged, ElementsAre(Bytes{204}, Bytes{204}, Bytes{255}));
}

TEST_F(LayeredRoundTrip, ALoneBackgroundNeedsARecordOnlyWhenTheMergedImageLacksSomething) {
  for (const ColorSpace* space : {RGBSpace(), GraySpace(), CMYKSpace(), LabSpace()}) {
    CImage image(300, 130, space);
    ImageTileArray pixels(image.GetBounds(), space, 30, 255, true);
    pixels.SetChannel(MakePicture(image.GetBounds(), 1).GetChannel(0), 0);
    CLayer& layer = image.AddLayer(std::make_unique<PixelLayer>(pixels));
    image.SetHasBackground(true);
    const auto count_records = [&](const VandelFormatSettings& settings) {
      const LoadedFile read(WriteLayeredFile(image, settings));
      EXPECT_EQ(read.image.GetColorSpace(), space);
      EXPECT_EQ(read.image.GetLayer(0).Rasterize(), pixels);
      return read.format.GetLayerRecordCount();
    };
    // No record at all: the merged image has every pixel of the background, and the layer is made
    // from it again. A record is needed once that image is left out, in version 3, or when there
    // is a mask that pixels alone can't give back.
    EXPECT_EQ(count_records({}), 0u);
    EXPECT_EQ(count_records({.write_composite = false}), 1u);
    EXPECT_EQ(count_records(kVersion3), 1u);
    layer.CreateLayerMask(100);
    EXPECT_EQ(count_records({}), 1u);
  }
}

TEST_F(LayeredRoundTrip, ALoneBackgroundKeepsItsLookNameAndComps) {
  CLayerFX switched_off = EffectsWith({EffectIndex::kSatin});
  switched_off.SetEffectEnabled(EffectIndex::kSatin, false);
  // Each change is something that the merged pixels can't tell, so a background without a record
  // would lose it. The effect that is switched off doesn't even show, and must be kept all the
  // same.
  const std::function<void(CLayer&)> changes[] = {
      [](CLayer& layer) { layer.SetOpacity(128); },
      [](CLayer& layer) { layer.SetBlendMode(BlendMode::kMultiply); },
      [](CLayer& layer) { layer.SetLayerEffects(EffectsWith({EffectIndex::kSatin})); },
      [&](CLayer& layer) { layer.SetLayerEffects(switched_off); },
      [](CLayer& layer) { layer.SetName({u"Paper"}); },
      [](CLayer& layer) { layer.SetColorLabel(3); },
      [](CLayer& layer) { layer.SetFlags(kUnifyPosition); },
      [](CLayer& layer) { layer.SetLocks({.all = true}); },
      [](CLayer& layer) { GetAnimation(*layer.GetImage()).NewComp(); },
  };
  for (const auto& change : changes) {
    CImage image(4, 4);
    CLayer& layer = AddPicture(image, image.GetBounds(), false);
    image.SetHasBackground(true);
    change(layer);
    const auto facts = [](const CImage& shown) {
      const CLayer& only = shown.GetLayer(0);
      return std::tuple(only.GetOpacity(), only.GetBlendMode(), only.GetLayerEffects(), only.GetName(),
                        only.GetColorLabel(), only.GetFlags(), only.GetLocks(), GetAnimation(shown).GetComps().size());
    };
    EXPECT_TRUE(facts(LoadedFile(WriteLayeredFile(image)).image) == facts(image)) << &change - changes;
  }
}

TEST_F(LayeredRoundTrip, NothingSeeThroughOfABackgroundBecomesOpaque) {
  const GRect canvas = GRect::FromSize(4, 4);
  // The layer is 6 wide and the canvas 4. In the first case the see-through part lies on the
  // canvas, and the layer comes back as an ordinary one. In the second it starts at 5, outside, so
  // the layer stays a background, but its hidden pixels must keep their alpha of 100.
  for (const GRect& see_through : {GRect{0, 0, 2, 4}, GRect{5, 0, 6, 4}}) {
    CImage image(4, 4);
    ImageTileArray pixels = MakePixels({0, 0, 6, 4}, kRed);
    pixels.GetChannel(kAlphaChannel).FillRect(see_through, 100);
    image.AddLayer(std::make_unique<PixelLayer>(pixels));
    image.SetHasBackground(true);
    const LoadedFile read(WriteLayeredFile(image));
    EXPECT_TRUE(RenderAnew(read.image) == RenderAnew(image));
    EXPECT_EQ(read.image.HasBackground(), !canvas.Overlaps(see_through));
    EXPECT_NE(PixelAt(read.image.GetLayer(0).Rasterize(), see_through.Origin()), kRed);
  }
}

TEST_F(LayeredRoundTrip, WhatFloatsIsSavedWhereItIs) {
  CImage image(8, 8);
  image.AddLayer(MakeLayer({0, 0, 2, 2}, kRed));
  ImageEditor& editor = GetImageEditor(image);
  editor.SelectOnlyLayerAt(0);
  editor.FillSelectionRect({0, 0, 1, 2}, 255);
  editor.FloatSelection(true);
  editor.MoveFloating({5, 5});
  EXPECT_EQ(RenderAnew(LoadedFile(WriteLayeredFile(image)).image), RenderAnew(image));
  // Saving takes the floating pixels into the file but must not drop them in the image that is
  // being edited.
  EXPECT_TRUE(editor.HasFloatingPixels());
}

TEST_F(LayeredRoundTrip, IndexedLayersKeepTheirColours) {
  CImage image(3, 1);
  Channel indexes(image.GetBounds());
  indexes.SetPixel({1, 0}, 1);
  indexes.SetPixel({2, 0}, 2);
  image.AddLayer(std::make_unique<IndexedLayer>(indexes, IndexedLayer::Palette{{9, 8, 7, 255}, {}, {1, 2, 3, 255}}));
  const auto mode_of = [&](const VandelFormatSettings& settings) {
    const LoadedFile read(WriteLayeredFile(image, settings));
    EXPECT_EQ(LargestDifference(RenderAnew(read.image), RenderAnew(image)), 0);
    EXPECT_FALSE(read.image.HasIndexedLayer());
    return WalkLayeredFile(read.bytes).mode;
  };
  // A single indexed layer makes an indexed file, mode 2, whatever the settings. With a second
  // layer above it the file has to be RGB, mode 3. Either way the layer comes back as plain
  // pixels.
  EXPECT_THAT((std::array{mode_of({}), mode_of({.write_composite = false}), mode_of(kVersion3)}), testing::Each(2));
  image.AddLayer(MakeLayer({0, 0, 1, 1}, kRed));
  EXPECT_EQ(mode_of({}), 3);
}

TEST_F(LayeredRoundTrip, AFillBringsItsPatternAlong) {
  CImage image(3, 1);
  PatternPaint paint;
  paint.pattern = MakeFlatPattern(90);
  image.AddLayer(std::make_unique<GeneratedLayer>(LayerBasics{RGBSpace()}, std::make_shared<PatternGenerator>(paint)));
  const LoadedFile read(WriteLayeredFile(image));
  EXPECT_EQ(LargestDifference(RenderAnew(read.image), RenderAnew(image)), 0);
  // The copy goes into an image that has never seen the pattern. It must draw there and be saved
  // from there, so the layer has to carry the pattern itself.
  CImage other(3, 1);
  other.AddLayer(read.image.GetLayer(0).Clone());
  EXPECT_EQ(LargestDifference(RenderAnew(other), RenderAnew(image)), 0);
  EXPECT_EQ(LargestDifference(RenderAnew(LoadedFile(WriteLayeredFile(other)).image), RenderAnew(image)), 0);
}

TEST_F(LayeredRoundTrip, ALayerOfAnotherColourSpaceIsSavedAsItShows) {
  for (const ColorSpace* shown : {RGBSpace(), CMYKSpace(), GraySpace()}) {
    for (const ColorSpace* space : AllSpaces()) {
      CImage image(3, 1, shown);
      image.AddLayer(std::make_unique<PixelLayer>(ImageTileArray(image.GetBounds(), space, 80, 255, true)));
      const ImageTileArray drawn = RenderAnew(image);
      EXPECT_EQ(image.GetComposite(), drawn);
      EXPECT_EQ(image.GetFlattenedChannel(0), drawn.GetChannel(0));
      EXPECT_EQ(LoadedFile(WriteLayeredFile(image)).image.GetComposite(), drawn);
    }
  }
}

TEST_F(LayeredRoundTrip, ALayersChannelIsPackedOnlyWhereThatHelpsAndTheSizesFit) {
  const auto length_of = [](const ImageTileArray& pixels) {
    CImage image(4, 4);
    image.AddLayer(std::make_unique<PixelLayer>(pixels));
    const LoadedFile read(WriteLayeredFile(image));
    EXPECT_EQ(read.image.GetLayer(0).Rasterize(), image.GetLayer(0).Rasterize());
    return WalkLayeredFile(read.bytes).layers.at(0).channel_lengths.at(0);
  };
  // Raw: 2 bytes for the compression and 100 pixels. Packing this picture wouldn't pay, as the row
  // lengths alone would add 20 bytes.
  EXPECT_EQ(length_of(MakePicture(GRect::FromSize(10, 10), 1, false)), 102);
  // Packed: 2 + 10 * (2 + 2), where each row has a two-byte length and a single run of two bytes.
  // In the next case a row of 1000 needs 8 runs of at most 128, hence the 16.
  EXPECT_EQ(length_of(MakePixels(GRect::FromSize(10, 10), kRed)), 42);
  EXPECT_EQ(length_of(MakePixels(GRect::FromSize(1000, 1100), kRed)), 2 + 1100 * (2 + 16));  // in two strips
  // Packing would save almost half here, as the second row is flat. But the first row would need
  // more than 66000 bytes, and a row's two-byte length ends at 65535, so the channel has to stay
  // raw.
  ImageTileArray wide = MakePicture(GRect::FromSize(66000, 2), 1, false);
  wide.FillRect({0, 1, 66000, 2}, 0, 255);
  EXPECT_EQ(length_of(wide), 2 + 2 * 66000);
}

TEST_F(LayeredRoundTrip, LongNamesAreCutBetweenCharacters) {
  CImage image(1, 1);
  // The character behind the 254 letters takes two UTF-16 units, the 255th and 256th. A cut at 255
  // would keep half of it, so it has to go as a whole.
  const std::u16string start(254, u'a');
  image.AddLayer(MakeLayer(image.GetBounds(), kRed)).SetName({start + u"\U0001F33F and more"});
  const LoadedFile read(WriteLayeredFile(image));
  EXPECT_EQ(read.image.GetLayer(0).GetName().text.UTF16(), start);
  EXPECT_EQ(WalkLayeredFile(read.bytes).layers.at(0).narrow_name, std::string(254, 'a'));
}

TEST_F(LayeredRoundTrip, PixelsThatAReferenceImageHasAreLeftOut) {
  CImage reference(8, 8);
  for (int i = 0; i < 2; ++i) AddPicture(reference, reference.GetBounds(), false).SetOpacity(128);
  CImage image = reference;
  static_cast<PixelLayer&>(image.GetLayer(0)).SetPixels(MakePixels(image.GetBounds(), kGreen));
  OpenedFile read(WriteLayeredFile(image, {}, {}, &reference));
  const WalkedFile file = WalkLayeredFile(read.bytes);
  EXPECT_THAT(file.layers.at(0).blocks, testing::Not(HasSubstr("shVE")));
  // Layer 1 is the same as in the reference, so just the compression codes are written. Layer 0
  // got new pixels and must be written in full, without the shVE block.
  EXPECT_THAT(file.layers.at(1).channel_lengths, ElementsAre(2, 2, 2, 2));
  // Has to be set before ReadImage, which fetches the pixels from it. Without a reference the
  // layer comes out empty, as the last line shows.
  read.format.SetReferenceImage(&reference);
  read.format.ReadImage(read.image, read.progress);
  EXPECT_EQ(RenderAnew(read.image), RenderAnew(image));
  EXPECT_TRUE(LoadedFile(read.bytes).image.GetLayer(1).IsEmpty());
}

TEST_F(LayeredRoundTrip, TheTwoPassesRunOnceEach) {
  OpenedFile file(WriteLayeredFile(MakeRichImage()));
  EXPECT_EQ(file.format.GetLayerRecordCount(), 0u);
  // Each pass is asked for twice. If the second call did its work again, there would be 14 layers
  // here, and two channels after the pixels.
  for (int i = 0; i < 2; ++i) file.format.ReadLayerStructure(file.image, file.progress);
  EXPECT_EQ(file.image.GetLayerCount(), 7);
  EXPECT_TRUE(file.image.GetLayer(2).IsEmpty());
  for (int i = 0; i < 2; ++i) file.format.ReadImage(file.image, file.progress);
  EXPECT_FALSE(file.image.GetLayer(2).IsEmpty());
  EXPECT_EQ(file.image.GetChannelCount(), 1);
}

// Meant for the sanitisers, too.
TEST_F(LayeredRoundTrip, AFileThatIsCutShortOrHasAWrongLengthIsReadOrRefused) {
  const Bytes whole = WriteLayeredFile(MakeRichImage());
  for (const size_t field : WalkLayeredFile(whole).length_fields) {
    // Cut right behind a length, the file can't bring what should follow, so it must be refused.
    EXPECT_NE(RefusalOf([&] { LoadedFile(Bytes(whole.begin(), whole.begin() + ptrdiff_t(field) + 4)); }), "") << field;
    // 0 and -1 are the plain edges, -12 would lead back over a 12-byte block header, and the
    // largest value overflows when it is added to a 32-bit position.
    for (const int64_t length : {0, -1, -12, 0x7fffffff}) {
      Bytes damaged = whole;
      std::ranges::copy(Longs({length}), damaged.begin() + ptrdiff_t(field));
      // Some of these lengths do no harm, so reading and refusing are both right. The test fails
      // when something gets out that RefusalOf doesn't turn into a name.
      EXPECT_NO_THROW(RefusalOf([&] { LoadedFile{damaged}; })) << field;
    }
  }
}

// Keeps one block, and notes what it is told.
struct BlockKeeper : ImageExtension {
  std::unique_ptr<ImageExtension> Clone(CImage&) const override { return std::make_unique<BlockKeeper>(); }
  void Assign(const ImageExtension&) override {}
  void CommitEdits() override { log += "commit "; }
  void ImageWillWrite() override { log += "will "; }
  void WriteImageResources(SWriteStream& out) override { out.WriteBytes(Block("mine", Text("data"))); }
  void ImageDidWrite(bool was_current) override {
    log += was_current ? "current " : "did ";
    // Fails on purpose after the log entry. The test goes on to use the written file, so an
    // extension that fails at this point must not spoil the write.
    NanoTrellis::ThrowAssertionFailed();
  }
  void ImageWillReadResources() override { log += "( "; }
  bool ReadImageResource(uint32_t, uint32_t, SReadStream& in, uint64_t end) override {
    // The end is a position in the stream and not a length, so what is left has to be worked out
    // from where the stream stands.
    log += in.ReadText(end - in.GetPosition());
    return true;
  }
  void ImageDidReadResources() override { log += " )"; }

  // Static, because the factory makes the extensions and the test never holds one; the image
  // written and the image read share this log.
  static inline std::string log;
};

TEST_F(LayeredRoundTrip, ExtensionsOfTheImageKeepBlocksOfTheirOwn) {
  const size_t slot = GetImageExtensions().Register([](CImage&) { return std::make_unique<BlockKeeper>(); });
  CImage image(1, 1);
  image.AddLayer(MakeLayer(image.GetBounds(), kRed));
  BlockKeeper::log = "";
  WriteLayeredFile(image);
  SetCurrentImage(&image);
  LoadedFile{WriteLayeredFile(image)};
  // The first write gives "will did". The image is then made the current one, so the second gives
  // "commit will current": edits are committed before the write, and for the current image alone.
  // Loading adds the rest, with the block's data between the brackets.
  EXPECT_EQ(BlockKeeper::log, "will did commit will current ( data )");
  GetImageExtensions().Unregister(slot);
}

TEST_F(LayeredRoundTrip, WritingSpendsTheReserveAndTakesItBackAfterACancel) {
  struct : SListener {
    void ListenToMessage(MessageId, void*) override {
      // The cancel comes only once the reserve is gone, so the EXPECT_THROW below also proves that
      // writing spends it. The check after that shows that it is back although the write was
      // broken off.
      if (!HasWriteReserve()) throw CancelException();
    }
  } cancel;
  LProgressScope progress;
  progress.AddListener(&cancel);
  CImage image(1, 1);
  image.AddLayer(MakeLayer(image.GetBounds(), kRed));
  ImageResources resources;
  Tamarind::VandelFormat format(resources);
  EXPECT_TRUE(HasWriteReserve());
  EXPECT_THROW(WrittenBy([&](SWriteStream& stream) { format.WriteImage(image, stream, progress); }), CancelException);
  EXPECT_TRUE(HasWriteReserve());
}

TEST(RecordSwitches, AreOnUntilSwitchedOff) {
  SetRecordSwitch(RecordSwitch::kBit2, false);
  EXPECT_FALSE(GetRecordSwitch(RecordSwitch::kBit2));
  EXPECT_TRUE(GetRecordSwitch(RecordSwitch::kByte));
  // The switches outlast the test, so they have to be put back for whatever runs next.
  ResetRecordSwitches();
  EXPECT_TRUE(GetRecordSwitch(RecordSwitch::kBit2));
}

}  // namespace
