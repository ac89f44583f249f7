/*
 * Runs the built-in filters on small synthetic layers and compares levels, rectangles and thrown
 * exceptions with expected ones. `Use` looks a filter up in the shared registry and holds
 * parameters for a test to change; `On` then executes it on a copy of a layer. Tests of single
 * commands take a filter's description through `Describe`, make a command from a `FilterRequest`,
 * and call `Setup` on a plane array before `Run` fills it. The registry and the random seed are
 * global state: `Use` fills the first, and `On` resets the second before a run.
 */
#include "imaging/filters/built_in_filter.h"

#include <gtest/gtest.h>

#include <cstdio>
#include <filesystem>
#include <fstream>
#include <limits>

#include "foundation/exceptions.h"
#include "foundation/parallel.h"
#include "foundation/values/descriptor.h"
#include "framework/core/progress_scope.h"
#include "imaging/colors/cmyk_color_space.h"
#include "imaging/colors/gray_color_space.h"
#include "imaging/colors/lab_color_space.h"
#include "imaging/colors/multichannel_color_space.h"
#include "imaging/filters/commands/convolution_commands.h"
#include "imaging/filters/commands/filter_command.h"
#include "imaging/filters/filter_registry.h"
#include "imaging/pixels/colors/rgb_color_space.h"
#include "imaging/pixels/tiles/image_tile_array.h"
#include "imaging/suites/noise/random_seed.h"
#include "tests/imaging/filters/sample_planes.h"

namespace {

using NanoTrellis::UnicodeString;
using Tamarind::Filter;
using Tamarind::FilterTarget;
using Tamarind::ImageTileArray;
using Bytes = std::vector<uint8_t>;
constexpr int kAlpha = 3;

// `level(channel, y, x)`
ImageTileArray MakeLayer(const GRect& bounds, bool has_alpha, const auto& level,
                         const Tamarind::ColorSpace* space = Tamarind::RGBColorSpace::Instance()) {
  ImageTileArray layer(bounds, space, 0, 0, has_alpha);
  // The layer's own count includes alpha, so `level` is asked for the transparency too, as the
  // last channel.
  for (int c = 0; c < layer.GetChannelCount(); ++c) {
    layer.SetChannel(PlaneToChannel(*MakePlane(ToVRect(bounds), [&](int y, int x) { return level(c, y, x); })), c);
  }
  return layer;
}

// Each channel reads the pattern 50 rows further down, so that mixed-up channels give different
// levels.
uint8_t Colourful(int channel, int y, int x) { return Speckle(y + 50 * channel, x); }

Bytes LevelsOf(const ImageTileArray& layer, int channel) {
  return ::LevelsOf(MakePlaneSharingChannel(layer.GetChannel(channel)));
}

// A filter with its defaults, some of which are then changed.
struct Use {
  // The comma operator fills the registry before the lookup. The result is dereferenced at once,
  // so `id` must belong to a registered filter.
  explicit Use(Atom id) : filter((InitBuiltinFilters(), *FindFilterByID(id))), parameters(filter.GetParameters()) {}

  Use& With(Atom key, Value value) {
    SetDescriptorValue(parameters, key, value);
    return *this;
  }
  Use& With(Atom key, Atom type, Atom value) {
    SetDescriptorEnum(parameters, key, type, value);
    return *this;
  }

  // `layer` is a copy that serves as both source and destination, so the caller's layer stays as
  // it was and can be compared with the result. An empty target area stands for the whole layer.
  ImageTileArray On(ImageTileArray layer, FilterTarget target = {}, LProgressScope* progress = nullptr) const {
    if (target.area.IsEmpty()) target.area = layer.GetBounds();
    // A fixed seed gives filters that draw random numbers the same ones in each run; without it,
    // two runs could not be compared.
    SetRandomSeed(1);
    filter.Execute(parameters, target, layer, target.area, layer, progress);
    return layer;
  }

  // Must stay declared before `parameters`, whose initialiser reads it.
  const Filter& filter;
  ValueDictionary parameters;
};

std::vector<Atom> GetAllIDs() {
  std::vector<Atom> ids;
  RegisterBuiltInFilters([&](const TBuiltInFilter& filter) { ids.push_back(filter.GetInfo()); });
  return ids;
}

// Finds the description by registering all filters into a callback that keeps the matching one. An
// unknown id would leave `found` empty, and it is dereferenced unchecked.
TBuiltInFilter Describe(Atom id) {
  std::optional<TBuiltInFilter> found;
  RegisterBuiltInFilters([&](const TBuiltInFilter& filter) {
    if (filter.GetInfo() == id) found = filter;
  });
  return *found;
}

TEST(FilterRegistry, ListsTheFiltersOnceByName) {
  InitBuiltinFilters();
  // The second call must add nothing, or names would appear twice in the list below.
  InitBuiltinFilters();
  std::string names;
  EnumerateFilters([&](Filter& filter) {
    names += filter.GetName().UTF8() + ",";
    EXPECT_EQ(FindFilterByName(filter.GetName()), &filter);
    EXPECT_EQ(FindFilterByID(filter.GetID()), &filter);
  });
  EXPECT_EQ(
      names,
      "Add Noise,Blur,Blur More,Custom,Despeckle,Diffuse,Dust & Scratches,Emboss,Facet,Find Edges,Fragment,"
      "Gaussian Blur,High Pass,Maximum,Median,Minimum,Mosaic,Motion Blur,Offset,Sharpen,Sharpen Edges,Sharpen More,"
      "Trace Contour,Unsharp Mask,");
  EXPECT_EQ(FindFilterByID("_GsnB"), FindFilterByID("gaussianBlur"));

  // Makes a filter that shares the name Blur but has the id "null", by which it must not be found
  // even when registered.
  const auto make_nameless = [] {
    return std::make_unique<BuiltInFilter>(
        MakeSimpleBuiltInFilter("Blur", "Blur", FilterSuite::KernelKind::kBlur, "null", 1, 0, true));
  };
  // A null return means that the filter was accepted. Here Blur is still registered, so the same
  // name is turned down; once that one is removed, the same call succeeds.
  EXPECT_NE(RegisterFilter(make_nameless()), nullptr);
  // `blur` now owns the removed filter, which keeps its name readable after the registry has been
  // emptied.
  const auto blur = UnregisterFilter(*FindFilterByID("blurEvent"));
  EXPECT_EQ(RegisterFilter(make_nameless()), nullptr);
  EXPECT_EQ(FindFilterByID("null"), nullptr);
  // Empties the registry for the tests that follow as well; they fill it again through `Use` or
  // `InitBuiltinFilters`.
  MakeFilterInitializer().terminate();
  EXPECT_EQ(FindFilterByName(blur->GetName()), nullptr);
}

TEST(FilterDescription, ChoosesTheKindToRunAs) {
  using enum RequestKind;
  // Each row gives the kind asked for, whether another may stand in, and the kind to run. Offset
  // has no protected form, so it runs as a layer only if fallback is allowed, and emboss goes the
  // other way. The selected variants stay selected, and a number outside the enumeration is
  // unsupported.
  const struct {
    const char* id;
    RequestKind asked;
    bool allows_fallback;
    RequestKind run;
  } cases[] = {{"addNoise", kProtected, false, kProtected},
               {"offset", kProtected, false, kUnsupported},
               {"offset", kProtected, true, kLayer},
               {"offset", kProtectedSelected, true, kLayerSelected},
               {"emboss", kLayer, true, kProtected},
               {"emboss", kLayerSelected, true, kProtectedSelected},
               {"offset", kFlatSelected, false, kFlatSelected},
               {"median", RequestKind(8), true, kUnsupported}};
  for (const auto& each : cases)
    EXPECT_EQ(Describe(each.id).SupportsMode(each.asked, each.allows_fallback), each.run) << each.id;
  EXPECT_TRUE(Use("emboss").filter.KeepsTransparency());
  EXPECT_FALSE(Use("median").filter.KeepsTransparency());
}

template <class Parameters>
Parameters ReadFrom(const Use& use) {
  Parameters parameters;
  parameters.Read(use.parameters);
  return parameters;
}

TEST(FilterParameters, AreLimitedAndHaveDefaults) {
  // Values outside a range move to its nearest end: 0.05 becomes 0.1 here, and 1e30 becomes 250
  // below.
  EXPECT_EQ(ReadFrom<BlurParameters>(Use("gaussianBlur").With("radius", 0.05)).radius, 0.1f);
  EXPECT_EQ(ReadFrom<UnsharpParameters>(Use("unsharpMask").With("radius", 1e30)).blur.radius, 250);
  // With both keys present "cellSize" wins over "radius", and 5.9 is cut to 5, not rounded to 6.
  EXPECT_EQ(ReadFrom<RadiusParameters>(Use("median").With("radius", 3.0).With("cellSize", 5.9)).radius, 5);
  EXPECT_EQ(ReadFrom<NoiseParameters>(Use("addNoise").With("amount", 255)).amount, 10000);
  EXPECT_FALSE(ReadFrom<ContourParameters>(Use("traceContour").With("edge", "contourEdge", "lower")).is_upper_edge);

  const ImageTileArray layer = MakeLayer({0, 0, 9, 9}, false, Colourful);
  for (const Atom id : GetAllIDs()) {
    // Removing every parameter must give the same picture as the filter's own defaults, so a
    // default in the reader has to match the one the filter publishes.
    Use bare(id);
    bare.parameters = {};
    EXPECT_TRUE(bare.On(layer) == Use(id).On(layer)) << id.GetText();
  }
}

TEST(FilterParameters, MayBeAnyNumber) {
  const ImageTileArray layer = MakeLayer({0, 0, 9, 9}, false, Colourful);
  const std::pair<const char*, const char*> measures[] = {{"gaussianBlur", "radius"}, {"unsharpMask", "amount"},
                                                          {"maximum", "radius"},      {"mosaic", "cellSize"},
                                                          {"addNoise", "noise"},      {"motionBlur", "distance"}};
  // NaN fails every ordered comparison and 1e300 fits no integer type, so limits have to hold
  // before a number is converted.
  for (const double number : {-1.0, 1e300, std::numeric_limits<double>::quiet_NaN()}) {
    for (const auto& [id, key] : measures) EXPECT_NO_THROW(Use(id).With(key, number).With("angle", 30).On(layer)) << id;
  }
  // A median radius this large ends in a failed allocation, not in a limited radius.
  EXPECT_THROW(Use("median").With("radius", 1e300).On(layer), std::bad_alloc);
  // A matrix of two values is refused with an exception.
  EXPECT_ANY_THROW(Use("custom").With("matrix", ValueList{1, 2}).On(layer));
}

TEST(BuiltInFilter, EachWorksOnALayerUnderASelection) {
  // A `GRect` lists left, top, right, bottom. The selection's own bounds lie inside the layer, so
  // there are pixels that it doesn't cover at all.
  constexpr GRect kBounds{-5, 3, 35, 290}, kSelected{-3, 10, 20, 280};
  // Alpha climbs by 20 a column from 0 at x = 0 and is full from x = 13 (13 × 20 = 260, clamped to
  // 255), so the selected columns hold clear, partly clear and opaque pixels.
  const ImageTileArray layer = MakeLayer(
      kBounds, true, [](int c, int y, int x) { return c == kAlpha ? std::clamp(x * 20, 0, 255) : Colourful(c, y, x); });
  const Tamarind::Channel selection =
      PlaneToChannel(*MakePlane(ToVRect(kSelected), [](int, int x) { return x >= 0 && x < 15 ? 255 : 0; }));
  // The list of ids gives each filter one run with near-default parameters, so this mode of
  // diffuse is added by hand.
  std::vector<Use> uses{Use("diffuse").With("mode", "diffuseMode", "anisotropic")};
  // "horizontal" is meant for offset, which has to move something to pass the check that the layer
  // changed. The other filters get it too.
  for (const Atom id : GetAllIDs()) uses.push_back(Use(id).With("horizontal", 3));
  for (const Use& use : uses) {
    for (const bool may_change_transparency : {false, true}) {
      const Atom id = use.filter.GetID();
      SCOPED_TRACE(id.GetText());
      const FilterTarget target{kBounds, may_change_transparency, &selection};
      EXPECT_TRUE(use.filter.Applies(target, layer));
      // One thread and eight must give identical pixels, so neither random draws nor the seams
      // between pieces may depend on how the work is shared out.
      SetParallelThreads(1);
      const ImageTileArray alone = use.On(layer, target);
      SetParallelThreads(8);
      ImageTileArray result = use.On(layer, target);
      SetParallelThreads(0);
      EXPECT_TRUE(result == alone);
      EXPECT_FALSE(result == layer);
      // Offset is excepted: its alpha isn't checked here even when transparency may not change.
      if (use.filter.KeepsTransparency() || (!may_change_transparency && id != Atom("offset"))) {
        EXPECT_EQ(LevelsOf(result, kAlpha), LevelsOf(layer, kAlpha));
      }
      // Puts the original back over the selected pixels, x 0 to 14 and y 10 to 279. Equality
      // afterwards proves that nothing outside them was touched.
      result.CopyFrom(layer, {0, 10, 15, 280}, {0, 10});
      EXPECT_TRUE(result == layer);
    }
  }
}

TEST(BuiltInFilter, TreatsTheChannelsOfAnySpaceAlike) {
  using namespace Tamarind;
  constexpr GRect kBounds{0, 0, 12, 12};
  const auto filter = [&](Atom id, const ColorSpace* space) {
    // The comparison yields 0 for colours and 1 for alpha, so all colour channels are alike and
    // only alpha differs. That makes channels of different spaces comparable.
    const auto level = [=](int c, int y, int x) { return Colourful(c == space->GetChannelCount(), y, x); };
    // Monochromatic noise is needed because separate noise for each channel would break the
    // likeness of the colours.
    return Use(id)
        .With("monochromatic", true)
        .With("horizontal", 3)
        .On(MakeLayer(kBounds, true, level, space), {kBounds, true});
  };
  const ColorSpace* const spaces[] = {GrayColorSpace::Instance(), CMYKColorSpace::Instance()};
  for (const Atom id : GetAllIDs()) {
    const ImageTileArray rgb = filter(id, RGBColorSpace::Instance());
    for (const ColorSpace* space : spaces) {
      const ImageTileArray result = filter(id, space);
      // A space counts only its colours, so this is also the index of alpha: 1 for grey, 4 for
      // CMYK.
      const int alpha = space->GetChannelCount();
      // Compares the last colour channel, which is the only one in grey and black in CMYK, with
      // red.
      EXPECT_EQ(LevelsOf(result, alpha - 1), LevelsOf(rgb, 0)) << id.GetText();
      EXPECT_EQ(LevelsOf(result, alpha), LevelsOf(rgb, kAlpha)) << id.GetText();
    }
  }
}

// The two filters respond differently to such a layer: dust and scratches returns it unchanged,
// while add noise throws `CancelException`.
TEST(BuiltInFilter, FindsNoColoursInAMultichannelLayer) {
  for (const bool has_alpha : {false, true}) {
    const ImageTileArray layer = MakeLayer({0, 0, 9, 9}, has_alpha, Colourful, MultichannelColorSpace::Instance());
    EXPECT_TRUE(Use("dustAndScratches").On(layer) == layer);
    EXPECT_THROW(Use("addNoise").On(layer), CancelException);
  }
}

// Its two colour channels are neutral in their middle.
TEST(BuiltInFilter, KeepsAGreyLayerOfLabGrey) {
  constexpr GRect kBounds{0, 0, 12, 12};
  const ImageTileArray layer = MakeLayer(
      kBounds, true, [](int c, int y, int x) { return c == 1 || c == 2 ? 128 : Colourful(c, y, x); },
      Tamarind::LabColorSpace::Instance());
  for (const char* id : {"gaussianBlur", "addNoise", "offset"}) {
    const ImageTileArray result = Use(id)
                                      .With("monochromatic", true)
                                      .With("horizontal", 3)
                                      .With("fill", "fillMode", "background")
                                      .On(layer, {kBounds, true});
    // Lightness must change, or the check of the neutral channel below would pass for a filter
    // that did nothing.
    EXPECT_NE(LevelsOf(result, 0), LevelsOf(layer, 0)) << id;
    const Bytes a = LevelsOf(result, 1), alpha = LevelsOf(result, kAlpha);
    // Pixels left fully transparent are excused, since their colour can't be seen.
    for (size_t i = 0; i < a.size(); ++i) ASSERT_TRUE(a[i] == 128 || alpha[i] == 0) << id;
  }
}

TEST(BuiltInFilter, LeavesNothingAlone) {
  constexpr GRect kBounds{0, 0, 4, 4};
  const ImageTileArray clear = MakeLayer(kBounds, true, [](int, int, int) { return 0; });
  const Use blur("blurEvent");
  // With transparency kept, a layer without one visible pixel offers nothing to change. An empty
  // area is turned down for the same reason, even on an opaque layer.
  EXPECT_FALSE(blur.filter.Applies({kBounds}, clear));
  EXPECT_FALSE(blur.filter.Applies({}, MakeLayer(kBounds, false, Colourful)));
  // `On` widens the empty default area to the whole layer, so the exception comes from the clear
  // pixels and not from the area.
  EXPECT_ANY_THROW(blur.On(clear));
  EXPECT_TRUE(blur.On(clear, {kBounds, true}) == clear);
}

TEST(BuiltInFilter, BlursWithoutARim) {
  constexpr GRect kBounds{-12, -12, 12, 12};
  // The level of green and blue, and of red, behind the transparent pixels. If the blur mixed it
  // in without weighting by alpha, 255 would give the disc a green rim and 0 a dark one.
  for (const int hidden : {0, 255}) {
    const ImageTileArray disc = MakeLayer(kBounds, true, [=](int c, int y, int x) {
      return y * y + x * x < 36 ? std::array{200, 0, 0, 255}[size_t(c)] : c == kAlpha ? 0 : hidden;
    });
    for (const bool may_change_transparency : {false, true}) {
      const ImageTileArray result =
          Use("gaussianBlur").With("radius", 2.5).On(disc, {kBounds, may_change_transparency});
      const Bytes red = LevelsOf(result, 0), green = LevelsOf(result, 1), alpha = LevelsOf(result, kAlpha);
      EXPECT_EQ(alpha != LevelsOf(disc, kAlpha), may_change_transparency);
      for (size_t i = 0; i < red.size(); ++i) {
        // Pixels less than about a quarter opaque are skipped, as dividing by a small alpha
        // magnifies rounding errors.
        if (alpha[i] < 64) continue;
        ASSERT_NEAR(red[i], 200, 6);
        ASSERT_EQ(green[i], 0);
      }
    }
  }
}

TEST(BuiltInFilter, ScalesOntoOtherBounds) {
  // Column 4 is the last one at 70. The filtered area covers columns 0 to 3 and the blur reaches
  // one further, so reading column 5 would darken the result.
  const ImageTileArray layer = MakeLayer({0, 0, 8, 8}, false, [](int, int, int x) { return x < 5 ? 70 : 0; });
  ImageTileArray result = layer;
  const Use blur("blurEvent");
  // The 4 × 4 area is stretched to 20 × 10, and the returned rectangle is that area grown by the
  // blur's reach of 1 on each side.
  EXPECT_EQ(blur.filter.Execute(blur.parameters, {{0, 0, 4, 4}}, layer, {0, 0, 20, 10}, result, nullptr),
            (GRect{-1, -1, 5, 5}));
  // 20 × 10 = 200 samples: the result has taken the new bounds in place of its old 8 × 8.
  EXPECT_EQ(LevelsOf(result, 1), Bytes(200, 70));
}

TEST(BuiltInFilter, EndsAtACancel) {
  // Throws from inside the progress message once more than 0.4 of the work is done, so the
  // exception has to travel out through the running filter.
  struct Canceller : SListener {
    void ListenToMessage(MessageId message, void*) override {
      if (message == LProgressScope::kProgressMessage && scope.GetProgress() > 0.4) throw CancelException();
    }
    LProgressScope scope;
  } canceller;
  canceller.scope.AddListener(&canceller);
  const ImageTileArray before = MakeLayer({0, 0, 300, 300}, false, Colourful);
  ImageTileArray layer = before;
  const Use median("median");
  EXPECT_THROW(
      median.filter.Execute(median.parameters, {layer.GetBounds()}, layer, layer.GetBounds(), layer, &canceller.scope),
      CancelException);
  // The remaining work must stop soon after the exception instead of running to the end.
  EXPECT_LT(canceller.scope.GetProgress(), 0.7);
  // Source and destination are the same layer, so pieces finished before the cancel must not have
  // been written to it.
  EXPECT_TRUE(layer == before);
}

// The red plane is both supplied as input and listed for filtering; other planes are absent.
FilterRequest RequestForSpeckles(const VRect& bounds) {
  FilterRequest request;
  request.area = bounds;
  request.space = Tamarind::RGBColorSpace::Instance();
  request.planes.Set(0, MakePlane(bounds, Speckle));
  request.planes_to_filter.Add(0);
  return request;
}

TEST(FilterCommand, DrawsTheSameNoiseForAnyCutAndScalesItsMargin) {
  constexpr VRect kBounds{0, 0, 6, 40};
  const FilterRequest request = RequestForSpeckles(kBounds);
  for (const char* id : {"addNoise", "diffuse", "mosaic"}) {
    const TBuiltInFilter filter = Describe(id);
    // One command makes both results, so whatever it drew at random when it was made is shared by
    // them.
    const auto command = filter.MakeCommand(request, {});
    PlaneArray whole, halves;
    command->Setup(whole);
    command->Setup(halves);
    command->Run(whole, request.planes, kBounds, 0);
    // A `VRect` lists top, left, bottom, right. The parts are 6 × 13, 2 × 27 and 4 × 27 samples,
    // which add up to the whole 6 × 40 without overlap.
    for (const VRect part : {VRect{0, 0, 6, 13}, {0, 13, 2, 40}, {2, 13, 6, 40}})
      command->Run(halves, request.planes, part, 0);
    EXPECT_EQ(::LevelsOf(whole[0]), ::LevelsOf(halves[0])) << id;
  }

  const TBuiltInFilter median = Describe("median");
  const auto command = median.MakeCommand(request, {});
  EXPECT_EQ(command->SelectPlane({}, 2), ReachOf(1));
  // The cast to a reference throws if the command doesn't take these parameters.
  dynamic_cast<TCommandWith<RadiusParameters>&>(*command).SetParameters({10});
  // The second argument counts halvings of the picture: a radius of 10 is 10 / 4 = 2.5 at level 2,
  // rounded up to 3 so that no needed sample is missed.
  EXPECT_EQ(command->SelectPlane({}, 2), ReachOf(3));
  EXPECT_EQ(command->SelectPlane({}, 0), ReachOf(10));

  const TBuiltInFilter motion = Describe("motionBlur");
  const auto blur = motion.MakeCommand(request, {});
  dynamic_cast<TCommandWith<MotionParameters>&>(*blur).SetParameters({0, 40});
  EXPECT_EQ(blur->GetMargin(1), (VRect{0, -16, 0, 16}));
  // Level 1 halves the 6 × 40 plane to 3 × 20.
  EXPECT_EQ(blur->SelectPlane({}, 1), (VRect{0, 0, 3, 20}));  // a shear may read anywhere
}

TEST(Filters, EmbossHasTwoLobes) {
  using Taps = std::vector<TConvolutionKernel::Tap>;
  // Taps are row, column and weight, in that order. Each has an opposite tap with the negated
  // weight (5 + 5 + 91 against −91 − 5 − 5), so the sum is 0 and a flat area shows no relief.
  EXPECT_EQ(BuildKernel(EmbossParameters{}).GetTaps(),
            (Taps{{-2, -1, 5}, {-1, -2, 5}, {-1, -1, 91}, {1, 1, -91}, {1, 2, -5}, {2, 1, -5}}));
  EXPECT_EQ(BuildKernel(EmbossParameters{0, 2, 100}).GetTaps(), (Taps{{0, -1, -100}, {0, 1, 100}}));
  const ImageTileArray layer = MakeLayer({0, 0, 2, 2}, false, Colourful);
  EXPECT_EQ(LevelsOf(Use("emboss").With("angle", 0).With("height", 1).With("amount", 1).On(layer), 0), Bytes(4, 128));
}

TEST(Filters, KeepWhiteWhite) {
  const ImageTileArray white = MakeLayer({0, 0, 1100, 600}, false, [](int, int, int) { return 255; });
  // The largest cell covers the whole picture and sums 1100 × 600 × 255 = 168,300,000, which must
  // still divide back to exactly 255.
  for (const double size : {8, 300, 5000}) EXPECT_TRUE(Use("mosaic").With("cellSize", size).On(white) == white);
  EXPECT_TRUE(Use("traceContour").On(white) == white);
}

TEST(Filters, DustGoesWhereItStandsOut) {
  // The speck must exceed the threshold, so 10 against 10 stays. The mask scales the difference
  // first: 20 × 128 / 255 is about 10 and stays, 30 gives about 15 and goes. A speck that goes is
  // replaced entirely, not blended by the mask.
  const struct {
    int speck, threshold, mask;
    bool goes;
  } cases[] = {{255, 255, 255, false}, {1, 0, 255, true},    {10, 10, 255, false},
               {99, 10, 0, false},     {20, 10, 128, false}, {30, 10, 128, true}};
  constexpr GRect kBounds{-2, -2, 3, 3};
  for (const auto& each : cases) {
    // The blue goes with the red, however faint it is.
    const ImageTileArray layer = MakeLayer(kBounds, false, [&](int c, int y, int x) {
      return !WhiteDot(y, x) ? 0 : c == 0 ? each.speck : 1;
    });
    const Tamarind::Channel selection = PlaneToChannel(*MakePlane(ToVRect(kBounds), Flat(each.mask)));
    const ImageTileArray result =
        Use("dustAndScratches").With("threshold", each.threshold).On(layer, {kBounds, false, &selection});
    // Index 12 is the centre of the 5 × 5 layer: row 2 × 5 + column 2.
    EXPECT_EQ(LevelsOf(result, 0)[12], each.goes ? 0 : each.speck) << each.speck;
    EXPECT_EQ(LevelsOf(result, 2)[12], each.goes ? 0 : 1) << each.speck;
  }
}

TEST(Filters, OffsetFillsWhatItUncovers) {
  // The layer reads 1, 2, 3, 4. Wrapping takes the shift modulo the size, so 7 acts as 3 and −3 as
  // 1. Repeating past the whole size leaves just the edge level, and the background shows as 9,
  // its second component.
  const struct {
    const char* fill;
    int32_t shift;
    Bytes levels;
  } cases[] = {{"wrap", 0, {1, 2, 3, 4}},      {"wrap", 7, {2, 3, 4, 1}},    {"wrap", -3, {4, 1, 2, 3}},
               {"repeat", 2, {1, 1, 1, 2}},    {"repeat", -7, {4, 4, 4, 4}}, {"background", -1, {2, 3, 4, 9}},
               {"background", 7, {9, 9, 9, 9}}};
  for (const auto& [fill, shift, levels] : cases) {
    for (const bool is_across : {true, false}) {
      const GRect bounds{0, 0, is_across ? 4 : 1, is_across ? 1 : 4};
      // With one row or one column, `y + x` is simply the position, so the same expected levels
      // serve both directions.
      const ImageTileArray layer = MakeLayer(bounds, false, [](int, int y, int x) { return 1 + y + x; });
      const auto result = Use("offset")
                              .With(is_across ? "horizontal" : "vertical", shift)
                              .With("fill", "fillMode", fill)
                              .On(layer, {.area = bounds, .background = {8, 9, 10}});
      EXPECT_EQ(LevelsOf(result, 1), levels) << fill << shift;
    }
  }
}

TEST(Filters, AgreeWithImageMagick) {
  const ImageTileArray layer = MakeLayer({0, 0, 12, 130}, false, Colourful);  // two pieces
  const Bytes levels = LevelsOf(layer, 0);
  // The process number keeps test runs that share a temporary directory from overwriting each
  // other's file.
  const auto path = std::filesystem::path(testing::TempDir()) / ("speckles" + std::to_string(getpid()));
  // The stream is a temporary that closes at the end of this statement, so the file is complete
  // before `convert` opens it.
  std::ofstream(path, std::ios::binary).write(reinterpret_cast<const char*>(levels.data()), std::ssize(levels));
  // A radius of 3 is a 7 × 7 window (2 × 3 + 1). The custom filter ignores it and runs its default
  // matrix, 5 in the centre and −1 on the four sides.
  const std::pair<const char*, const char*> cases[] = {
      {"median", "-statistic Median 7x7"},
      {"minimum", "-statistic Minimum 7x7"},
      {"maximum", "-statistic Maximum 7x7"},
      {"custom", "-morphology Correlate '3x3: 0,-1,0 -1,5,-1 0,-1,0'"}};
  for (const auto& [id, operation] : cases) {
    // Samples beyond the border repeat the edge, which the filters must do as well for the rims to
    // agree.
    const std::string command = "convert -limit thread 1 -size 12x130 -depth 8 'gray:" + path.string() +
                                "' -virtual-pixel edge " + operation + " gray:-";
    FILE* pipe = popen(command.c_str(), "r");
    Bytes expected(levels.size());
    // Shrinks to what was really read, so a missing or failing `convert` leaves too few bytes and
    // the comparison fails.
    expected.resize(std::fread(expected.data(), 1, expected.size(), pipe));
    pclose(pipe);
    EXPECT_EQ(LevelsOf(Use(id).With("radius", 3.0).On(layer), 0), expected) << id;
  }
  std::filesystem::remove(path);
}

TEST(FilterCommand, DiffusesOnlyDarkerOrOnlyLighterWhenAsked) {
  constexpr VRect kBounds{0, 0, 6, 40};
  const FilterRequest request = RequestForSpeckles(kBounds);
  const TBuiltInFilter diffuse = Describe("diffuse");
  const auto before = ::LevelsOf(request.planes[0]);
  for (const auto mode : {DiffuseParameters::kDarkenOnly, DiffuseParameters::kLightenOnly}) {
    const auto command = diffuse.MakeCommand(request, {});
    dynamic_cast<TCommandWith<DiffuseParameters>&>(*command).SetParameters({mode});
    PlaneArray result;
    command->Setup(result);
    command->Run(result, request.planes, kBounds, 0);
    const auto after = ::LevelsOf(result[0]);
    // Comparing with the mode checks two things at once: no sample moves the wrong way, and at
    // least one moves the right way, since an unchanged plane would satisfy both comparisons.
    EXPECT_EQ(std::ranges::equal(after, before, std::less_equal()), mode == DiffuseParameters::kDarkenOnly);
    EXPECT_EQ(std::ranges::equal(after, before, std::greater_equal()), mode == DiffuseParameters::kLightenOnly);
  }
}

}  // namespace
