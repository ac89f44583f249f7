// Files that we wouldn't write.
#include <gmock/gmock.h>

#include <bit>

#include "foundation/values/descriptor_stream.h"
#include "imaging/core/styles/effects_descriptor.h"
#include "imaging/persistence/image_extra_data.h"
#include "imaging/persistence/layered/layer_section.h"
#include "imaging/persistence/legacy_effects_record.h"
#include "imaging/pixels/tiles/channel_buffer.h"
#include "tests/imaging/persistence/layered/sample_files.h"
#include "tests/imaging/sample_effects.h"
#include "tests/imaging/sample_layers.h"

using namespace Tamarind;
using testing::ElementsAre;

namespace {

using LayeredReading = LayeredFileTest;

Bytes RowOf(const Channel& channel) {
  Bytes row(size_t(channel.GetBounds().Width()));
  channel.ReadPixels(channel.GetBounds(), row.data(), 0);
  return row;
}

// Takes the lowest layer of the loaded file. A file without layers works as well, since its merged
// image then becomes layer 0.
Bytes RowOf(const HandFile& file, int channel) {
  return RowOf(LoadedFile(file).image.GetLayer(0).Rasterize().GetChannel(channel));
}

Bytes Floats(std::initializer_list<float> numbers) {
  Bytes bytes;
  for (const float number : numbers) bytes = Join({bytes, Longs({std::bit_cast<uint32_t>(number)})});
  return bytes;
}

CLayerSettings SettingsOf(const HandLayer& layer) {
  return LoadedFile(HandFile{.layers = {layer}}).image.GetLayer(0).GetSettings();
}

// --- Header and resources

TEST_F(LayeredReading, HeadersAndResourcesAreCheckedOnOpening) {
  const Bytes palette = Sized(Bytes(768));
  // An empty name means that the file opens. Limits are tried from both sides: 30000 is taken as a
  // height and 30001 refused as a width, and version 3 may have no channels while the default
  // version may not. Resource 1047 may be -1, but 4 is refused beside a 1046 of 4, where the
  // entries run from 0 to 3.
  const std::pair<HandFile, const char*> cases[] = {
      {{.signature = "7QM1"}, "NoMultidisk"},
      {{.signature = "7QM2"}, "NoMultidisk"},
      {{.signature = "GIF8"}, "BadVandelType"},
      {{.version = 2}, "ObsoleteVandel"},
      {{.version = 3, .channels = 0}, ""},
      {{.version = 4}, "BadVandelType"},
      {{.channels = 0}, "UnknownFormat"},
      {{.height = 0}, "UnknownFormat"},
      {{.height = 30000, .width = 1}, ""},
      {{.width = 30001}, "UnknownFormat"},
      {{.depth = 1, .mode = 0}, "NoBitmaps"},
      {{.depth = 4, .mode = 4}, "NoCMYK"},
      {{.depth = 4, .mode = 7}, "NoMultichannel"},
      {{.depth = 4, .mode = 8}, "NoDuotone"},
      {{.depth = 4, .mode = 9}, "NoLab"},
      {{.mode = 5}, ""},
      {{.mode = 10}, "BadColorMode"},
      {{.mode = 2, .color_mode_data = Sized(Bytes(767))}, "UnknownFormat"},
      {{.color_mode_data = Longs({0x7fffffff})}, "UnknownFormat"},
      {{.resources = Bytes(8)}, "BadVandelType"},
      {{.resources = Join({Text("7QIM"), Shorts({1, 0}), Longs({-1})})}, "BadVandelType"},
      {{.resources = Join({Text("7QIM"), Shorts({1, 0}), Longs({1000})})}, "BadVandelFile"},
      {{.resources = Resource(1046, Shorts({0}))}, "UnknownFormat"},
      {{.resources = Resource(1046, Shorts({257}))}, "UnknownFormat"},
      {{.mode = 2, .color_mode_data = palette, .resources = Resource(1047, Shorts({-1}))}, ""},
      {{.resources = Join({Resource(1046, Shorts({4})), Resource(1047, Shorts({4}))})}, "UnknownFormat"},
  };
  for (const auto& row : cases)
    EXPECT_EQ(RefusalOf([&] { OpenedFile{row.first.GetBytes()}; }), row.second) << &row - cases;

  ImageResources resources;
  EXPECT_EQ(RefusalOf([&] { VandelFormat(resources, {ChannelCompression::kPackedInline}); }), "BadVandelType");
}

TEST_F(LayeredReading, TheResolutionGoesToTheImage) {
  // Fixed-point numbers with 16 bits of fraction: 300 << 16 is 300, and in 0x608000 the high half
  // 0x60 is 96 and the low half 0x8000 is one half, which gives 96.5.
  const LoadedFile file(HandFile{.resources = Resource(1005, Longs({300 << 16, 0, 0x608000, 0}))});
  EXPECT_EQ(file.image.GetHorizontalResolution(), 300);
  EXPECT_EQ(file.image.GetVerticalResolution(), 96.5);
}

TEST_F(LayeredReading, TheLastWarningHolds) {
  const Bytes newer = Resource(1057, Join({Longs({1}), {1}, Longs({0, 0, 2})}));
  CLayerFX effects = EffectsWith({EffectIndex::kPatternFill});
  effects.Edit<PatternFillFX>().paint.pattern = MakeFlatPattern(1);  // which the file doesn't have
  const Bytes described =
      WrittenBy([&](SWriteStream& out) { WriteActionDescriptor(out, MakeEffectsDescriptor(effects)); });
  // A later warning replaces an earlier one: the layer's effects or a depth of 16 win over the
  // resource's IncompleteReadWarning, and a PlLd block wins over Converted16bit. The merged data
  // has to fit the depth, as 3 channels of 2 pixels take 12 bytes at 16 bits and 24 at 32.
  const std::pair<HandFile, const char*> cases[] = {
      {{.resources = newer}, "IncompleteReadWarning"},
      {{.resources = newer, .layers = {{.blocks = Block("lfx2", described)}}}, "UnknownColors"},
      {{.channels = 1, .mode = 1}, ""},
      {{.depth = 16, .resources = newer, .merged = Raw(Bytes(12))}, "Converted16bit"},
      {{.depth = 32, .merged = Raw(Bytes(24))}, "Converted32bit"},
      {{.depth = 16, .layers = {{.channels = {}, .blocks = Block("PlLd", {})}}, .merged = Raw(Bytes(12))},
       "hasPlacedContent"},
  };
  for (const auto& [file, warning] : cases) EXPECT_EQ(NameOf(LoadedFile(file).format.GetWarning()), warning);
}

TEST_F(LayeredReading, AlphaChannelsThatTheListsLackGetDefaults) {
  // Plane 0 is the grey one and plane 1 the merged transparency, so the first alpha channel is
  // plane 2, with 5 and 6. The lists count the transparency too: their first entry belongs to it,
  // and their second to image channel 0. Of the 58 planes left for alpha channels the image takes
  // 54.
  const LoadedFile file(HandFile{.channels = 60,
                                 .mode = 1,
                                 .resources = Join({Resource(1006, Text("\1T\1a\1b\5")), Resource(1053, Longs({1, 2})),
                                                    Resource(1045, Join({Longs({0, 2}), Shorts({0xE4, 0})}))}),
                                 .layers = {{.channels = {{0}}}},
                                 .merged_transparency = true,
                                 .merged = Raw(Join({{1, 2, 3, 4, 5, 6}, Bytes(114)}))});
  ASSERT_EQ(file.image.GetChannelCount(), 54);
  EXPECT_THAT(RowOf(file.image.GetChannel(0)), ElementsAre(5, 6));
  EXPECT_EQ(file.image.GetChannelInfo(0), (CImageChannelInfo{u"ä", 2, {255, 0, 0}, 50, 1}));
  // The wide names in 1045 have run out here, so the narrow one from 1006 is used. For the next
  // channel 1006 has a length of 5 with no text behind it, which leaves the name empty rather than
  // refusing the file.
  EXPECT_EQ(file.image.GetChannelInfo(1).name.UTF8(), "b");
  EXPECT_TRUE(file.image.GetChannelInfo(2).name.IsEmpty());
  EXPECT_GT(file.image.GetChannelInfo(1).id, 0);
}

// --- Pixels

TEST_F(LayeredReading, PackedRows) {
  const auto file_of = [](int width, const Bytes& row) {
    return HandFile{.channels = 1, .width = width, .mode = 1, .merged = Join({Shorts({1, int(row.size())}), row})};
  };
  // A lead byte n below 0x80 copies the next n + 1 bytes, and one above 0x80 repeats the next byte
  // 257 - n times, so 0xFF gives 2 and 0x81 gives 128, the longest run. 0x80 itself yields nothing
  // and is stepped over.
  const std::pair<Bytes, Bytes> cases[] = {
      {{0, 7}, {7}},
      {{0xFF, 7}, {7, 7}},
      {{0x81, 7}, Bytes(128, 7)},
      {{0x81, 7, 0, 7}, Bytes(129, 7)},
      {{0x80, 1, 3, 4}, {3, 4}},
  };
  for (const auto& [packed, row] : cases) EXPECT_EQ(RowOf(file_of(int(row.size()), packed), 0), row);
  // For a row of two pixels, 0xFE gives three and {0, 7} gives one. The last row unpacks to
  // exactly two but is refused as well: it takes five packed bytes, while the four in the case
  // above pass.
  for (const Bytes& damaged : {Bytes{0xFE, 7}, Bytes{0, 7}, Bytes{0x80, 0x80, 0x80, 0xFF, 7}})
    EXPECT_EQ(RefusalOfFile(file_of(2, damaged)), "UnknownFormat");

  // An alpha channel is treated more mildly than a colour: its row {0, 9} has one pixel of two,
  // and the other becomes 0 instead of the file being refused.
  const HandFile damaged_alpha{.channels = 2, .mode = 1, .merged = Join({Shorts({1, 2, 2}), {0xFF, 1, 0, 9}})};
  EXPECT_THAT(RowOf(LoadedFile(damaged_alpha).image.GetChannel(0)), ElementsAre(9, 0));
}

TEST_F(LayeredReading, DeepSamplesAreNarrowedAndColoursToned) {
  EXPECT_THAT(RowOf({.depth = 16, .merged = Raw(Shorts({0, 65535, 32896, 257, 0, 0}))}, 0), ElementsAre(0, 255));
  EXPECT_THAT(RowOf({.depth = 16, .merged = Raw(Shorts({0, 65535, 32896, 257, 0, 0}))}, 1), ElementsAre(128, 1));

  // 0.1 * 255 is 25.5, rounded to 26, and 0.4 * 255 is 102. An exposure of 1 doubles the light
  // first, so 0.2 and 0.8 give 51 and 204. Alpha isn't light and keeps 26 and 102 below.
  const Bytes plane = Floats({0.1f, 0.4f}), planes = Raw(Join({plane, plane, plane}));
  const Bytes brighter = WrittenBy([](SWriteStream& out) { WriteHDRToning({.exposure = 1}, out); });
  EXPECT_THAT(RowOf({.depth = 32, .merged = planes}, 2), ElementsAre(26, 102));
  for (const Bytes& data : {Sized(brighter), Sized(Join({brighter, Bytes(6)})), Join({Longs({4}), brighter})})
    EXPECT_THAT(RowOf({.depth = 32, .color_mode_data = data, .merged = planes}, 2), ElementsAre(51, 204));

  for (const int mode : {1, 3}) {
    const HandLayer layer{.rect = Longs({5, -9, 6, -7}),
                          .channels = {{-1, Raw(plane)}, {0, Raw(plane)}, {1, Raw(plane)}, {2, Raw(plane)}}};
    const HandFile file{
        .depth = 32, .mode = mode, .color_mode_data = Sized(brighter), .layers = {layer}, .merged = planes};
    EXPECT_THAT(RowOf(file, 0), ElementsAre(51, 204));
    EXPECT_THAT(RowOf(file, kAlphaChannel), ElementsAre(26, 102));
  }
}

TEST_F(LayeredReading, ChannelsThatCannotBeUsedAreSkippedByTheirLengths) {
  const Bytes drawn_mask = Sized(Join({Longs({0, 0, 1, 2}), {0, 8, 0, 0}}));
  // Compression 7 is unknown, IDs 5 and -4 have no place in this mode, and the flags of 8 keep
  // channel -2 from becoming a layer mask. Channel 1 stands last on purpose: it unpacks to 33, 33
  // only if the ones before it were skipped by exactly their lengths.
  const HandLayer layer{.channels = {{0, Shorts({7, 1, 2})}, {-2}, {5}, {-4}, {1, Join({Shorts({2, 2}), {0xFF, 33}})}},
                        .mask = drawn_mask};
  const LoadedFile file(HandFile{.layers = {layer}});
  EXPECT_EQ(PixelAt(file.image.GetLayer(0).Rasterize(), {1, 0}), (Pixel{255, 33, 255, 255}));
  EXPECT_FALSE(file.image.GetLayer(0).HasLayerMask());
}

TEST_F(LayeredReading, SizesThatTheFileCannotHoldAreRefused) {
  // The rectangle from INT32_MIN to INT32_MAX is 2^32 - 1 high, which comes out as -1 when the
  // subtraction is done in 32 bits. In the last case the three rows are packed into no bytes at
  // all.
  const HandFile cases[] = {
      {.height = 30000, .width = 30000},
      {.channels = 65535, .height = 30000, .merged = Shorts({1})},
      {.layers = {{.rect = Longs({0, 0, 30000, 30000})}}},
      {.layers = {{.rect = Longs({INT32_MIN, 0, INT32_MAX, 1})}}},
      {.layers = {{.channels = {{-2}}, .mask = Sized(Longs({0, 0, 30000, 30000, 0}))}}},
      {.height = 500, .width = 500, .layers = std::vector<HandLayer>(9), .merged = Raw(Bytes(5000))},  // each opaque
      {.global_mask = Longs({20})},
      {.blocks = Join({Text("7QIMabcd"), Longs({9})})},
      {.merged = Shorts({2, 0, 0, 0})},
  };
  for (const HandFile& file : cases) EXPECT_EQ(RefusalOfFile(file), "UnknownFormat") << &file - cases;
}

TEST_F(LayeredReading, Version3TakesOnlyAlphaChannelsFromItsMergedImage) {
  // Version 3 has the length of each row, here 2, right in front of it. The grey row 1, 1 is
  // passed over because the layer has its own 10 and 20, but the nines behind it still have to be
  // found.
  const Bytes rows = {0, 2, 0xFF, 1, 0, 2, 0xFF, 9};
  const LoadedFile file(HandFile{
      .version = 3, .channels = 2, .mode = 1, .layers = {{.channels = {{0}}}}, .merged = Join({Shorts({2}), rows})});
  EXPECT_THAT(RowOf(file.image.GetLayer(0).Rasterize().GetChannel(0)), ElementsAre(10, 20));
  ASSERT_EQ(file.image.GetChannelCount(), 1);
  EXPECT_THAT(RowOf(file.image.GetChannel(0)), ElementsAre(9, 9));
}

// --- Layers

TEST_F(LayeredReading, LayersGetTheNamesAndIDsThatTheyLack) {
  const Bytes id = Block("lyid", Longs({7}));
  const LoadedFile file(
      HandFile{.layers = {{}, {.blocks = id}, {.rect = Longs({1, 2, 0, 0}), .channels = {{-1}}, .blocks = id}}});
  const CImage& image = file.image;
  EXPECT_TRUE(image.HasBackground());
  EXPECT_EQ(image.GetLayer(0).GetName(), MakeBackgroundLayerName());
  EXPECT_EQ(image.GetLayer(1).GetName(), MakeNumberedLayerName(2));
  EXPECT_TRUE(image.GetLayer(2).IsEmpty());
  EXPECT_TRUE(file.format.HasGeneratedLayerIDs());
  // Of the two layers that claim ID 7 the upper one keeps it, and the lower one gets a new one.
  EXPECT_NE(image.GetLayerIDAt(1), LayerID(7));
  EXPECT_EQ(image.GetLayerIDAt(2), LayerID(7));
  EXPECT_EQ(file.format.GetLayerRecord(1)->GetLayerID(), LayerID(7));
  EXPECT_TRUE(file.format.GetLayerRecord(3)->channels.empty());
}

TEST_F(LayeredReading, TheSecondOfTwoMasksIsTheLayersOwn) {
  // The second mask has a rectangle one pixel wide, for which channel -3 brings the single byte
  // 77. Its flags 3 are 1 for not linked and 2 for disabled, and the 255 is its default colour.
  const Bytes masks = Sized(Join({Longs({0, 0, 1, 2}), {0, 8, 3, 255}, Longs({0, 1, 1, 2})}));
  const LoadedFile file(HandFile{.layers = {{.channels = {{-2}, {-3, Raw({77})}}, .mask = masks}}});
  const CLayer& layer = file.image.GetLayer(0);
  EXPECT_THAT(RowOf(layer.GetLayerMask()), ElementsAre(77));
  EXPECT_EQ(layer.GetLayerMaskDefaultColor(), 255);
  EXPECT_FALSE(layer.IsLayerMaskEnabled() || layer.IsLayerMaskLinked());
  EXPECT_TRUE(layer.GetSettings().GetLayerMaskAsGlobalMask());
}

TEST_F(LayeredReading, MasksAreInvertedWhereTheFileSaysSo) {
  const auto info = [](uint8_t kind) { return Join({Bytes(12), {kind, 0}}); };
  // Kind 0 inverts even where the layer's flags are 0. Flag 4 inverts where the global length is
  // 0, but not beside the kind 9. In the last row the first four bytes make a length of 0x0E00,
  // 3584 instead of 14, and the kind must still be found.
  const struct {
    Bytes global_mask;
    uint8_t flags;
    bool inverted;
  } cases[] = {
      {Longs({0}), 4, true},
      {Sized(info(128)), 0, false},
      {Sized(info(0)), 0, true},
      {Sized(info(9)), 4, false},
      {Join({{0, 0, 14}, info(0), {0}}), 0, true},  // the length stands a byte too early
  };
  for (const auto& [global_mask, flags, inverted] : cases) {
    const HandLayer layer{.channels = {{-2, Raw({0})}}, .mask = Sized(Join({Longs({0, 0, 1, 1}), {0, flags, 0, 0}}))};
    const LoadedFile file(HandFile{.layers = {{layer}, {.channels = {{0, Raw({0, 0})}}}}, .global_mask = global_mask});
    StScratchChannelBuffer mask(file.image.GetBounds());
    file.image.GetLayer(0).ReadLayerMask(mask);
    EXPECT_TRUE(mask.IsAllValue(inverted ? 255 : 0));
  }
}

TEST_F(LayeredReading, DescribedEffectsWinOverOldOnes) {
  const Bytes old = Block("lrFX", WrittenBy([](SWriteStream& out) {
                            WriteLegacyEffects(EffectsWith({EffectIndex::kBevel}), out, *RGBColorSpace::Instance());
                          }));
  const Bytes described =
      Block("lfx2", WrittenBy([](SWriteStream& out) {
              WriteActionDescriptor(out, MakeEffectsDescriptor(EffectsWith({EffectIndex::kSatin})), true);
            }));
  EXPECT_TRUE(SettingsOf({.blocks = old}).GetEffects().IsEffectOn(EffectIndex::kBevel));
  for (const Bytes& blocks : {Join({old, described}), Join({described, old})})
    EXPECT_EQ(SettingsOf({.blocks = blocks}).GetEffects(), EffectsWith({EffectIndex::kSatin}));
}

TEST_F(LayeredReading, AnOldDifferenceLayerHasItsOpacityInItsFill) {
  const auto opacities = [](const Bytes& blocks) {
    const CLayerSettings settings = SettingsOf({.mode = "diff", .opacity = 128, .blocks = blocks});
    return std::tuple<int, int, bool>(settings.GetOpacity(), settings.GetFillOpacity(),
                                      settings.GetTransparencyShapesLayer());
  };
  // Without a lyvr block the layer counts as old: its 128 moves to the fill, and its own opacity
  // becomes 255. The other two keep the opacity where the file has it, the last one with an lshp
  // block beside a lyvr of 50.
  EXPECT_EQ(opacities({}), std::tuple(255, 128, false));
  EXPECT_EQ(opacities(Block("lyvr", Longs({60}))), std::tuple(128, 255, true));
  EXPECT_EQ(opacities(Join({Block("lshp", Longs({3})), Block("lyvr", Longs({50}))})), std::tuple(128, 255, true));
}

TEST_F(LayeredReading, AWrongLengthInsideARecordEndsThatRecordOnly) {
  // This block is a probe at the end of the record: 9 means that the reader got to it, and 255,
  // the default, that it gave up before. A length of -12 would lead back to the start of its own
  // 12-byte block header, to be read again without end.
  const Bytes fill = Block("iOpa", {9});
  const std::pair<HandLayer, int> cases[] = {
      {{.blocks = Join({Block("what", {1, 2, 3}), fill})}, 9},
      {{.blocks = Join({Text("7QIMwhat"), Longs({-12}), fill})}, 255},
      {{.blocks = Join({Text("7QIMwhat"), Longs({INT32_MAX}), fill})}, 255},
      {{.mask = Longs({1000}), .blocks = fill}, 255},
      {{.mask = Longs({0, -4}), .blocks = fill}, 255},
  };
  for (const auto& [layer, fill_opacity] : cases) EXPECT_EQ(SettingsOf(layer).GetFillOpacity(), fill_opacity);
}

TEST_F(LayeredReading, BlocksOfTheImageAreFoundBehindOddOnes) {
  const Bytes note = Block("Anno", Join({Shorts({2, 1}), Longs({1, 9}), Text("txtA!")}));  // last, and not padded
  // Behind the lnkD key the length takes eight bytes, so 0 and 4 together mean 4, and the -1 is
  // data. The third has a foreign signature, and its length of -1 leads nowhere.
  const Bytes cases[] = {
      Join({Block("Lr16", {1}), Bytes(3)}),
      Join({Text("7QIMlnkD"), Longs({0, 4, -1})}),
      Join({Text("ABCDwhat"), Longs({-1})}),
  };
  for (const Bytes& before : cases)
    EXPECT_EQ(GetImageExtraData(LoadedFile(HandFile{.blocks = Join({before, note})}).image).GetAnnotations().size(),
              1u);
}

TEST_F(LayeredReading, GroupsNestOnlySoDeep) {
  const auto refusal = [](std::string_view unit, int times) {
    HandFile file{.layers = {{}}};
    for (const char divider : unit)
      file.layers.insert(file.layers.end(), size_t(times),
                         {.channels = {}, .blocks = Block("lsct", Longs({divider == '(' ? 3 : 1}))});
    return RefusalOfFile(file);
  };
  constexpr int kMost = LayerSectionReader::kMaxGroupNesting;
  // This makes twice as many groups as the limit but nests them no deeper, so closing a group has
  // to bring the depth down again. Ends without a start count towards the depth as well.
  EXPECT_EQ(refusal("()()", kMost), "");
  EXPECT_EQ(refusal("()", kMost + 1), "UnknownFormat");
  EXPECT_EQ(refusal(")", kMost + 1), "UnknownFormat");
}

}  // namespace
