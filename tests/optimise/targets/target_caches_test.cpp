#include <functional>

#include "optimise/keyed_cache.h"
#include "target_settings/color_tables/color_table_search.h"
#include "tests/optimise/targets/target_fixture.h"
#include "tests/webdoc/slices/slice_fixtures.h"
#include "webdoc/hot_spots/synthetic_states.h"

using Tamarind::ImageTileArray;

namespace {

constexpr GRect kLeft{0, 0, 30, 40}, kRight{30, 0, 60, 40};
constexpr SliceGroupID kLeftGroup{1};

class TargetCaches : public TargetTest {
 protected:
  void SetUp() override {
    TargetTest::SetUp();
    const std::vector<Vireo::Slice> halves{MakeUserSlice(1, kLeft), MakeUserSlice(2, kRight)};
    document.SetSliceLists(MakeList(GRect::FromSize(kWidth, kHeight), halves), true);
  }

  const COptimizationSettings& GetSettings() const { return document.GetOptimizationSettings(); }
  bool HasTable(FrameSetID set) const {
    return manager.IsColorTableCached(document.GetTargetSettings(kLeftGroup), set, kLeftGroup);
  }
  bool HasSize(FrameSetID set) const {
    return manager.PeekFileSize(GetSettings(), manager.ListFiles(SliceID{1}, set), {}).has_value();
  }
};

TEST_F(TargetCaches, AChangeLeavesStalePicturesOfWhatItTouches) {
  const FrameSetID twin = document.GetAnimation().DuplicateFrameSet();
  struct Case {
    const char* name;
    std::function<void()> change;
    bool own_stays, twin_stays;
  };
  const Case cases[] = {
      {"slices beside the group", [&] { manager.InvalidateArea(kRight); }, true, true},
      {"slices in it",
       [&] {
         manager.InvalidateArea(GRect{29, 0, 31, 1});
       },
       false, false},
      {"no pixels", [&] { manager.InvalidateFrameArea(kDocumentFrameSet, {}); }, true, true},
      {"pixels beside it, anywhere in other sets", [&] { manager.InvalidateFrameArea(twin, kRight); }, true, false},
      {"pixels in it",
       [&] {
         manager.InvalidateFrameArea(kDocumentFrameSet, {0, 0, 1, 1});
       },
       false, false},
      {"a delay, by which sets may differ", [&] { manager.InvalidateTiming(); }, true, false},
      {"anything", [&] { manager.ClearCaches(); }, false, false},
  };
  for (const Case& row : cases) {
    const auto view_of = [](FrameSetID set) { return TargetRegions{{{kLeftGroup, set}, kLeft}}; };
    const ImageTileArray picture = MakeView(view_of(twin));
    manager.MakeFileSize(GetSettings(), twin, 0, SliceID{1}, {}, nullptr);
    row.change();
    for (const auto& [set, stays] : {std::pair(kDocumentFrameSet, row.own_stays), std::pair(twin, row.twin_stays)}) {
      EXPECT_EQ(manager.IsOptimizedImageCached(GetSettings(), view_of(set), false), stays) << row.name;
      EXPECT_EQ(HasTable(set), stays) << row.name;
      EXPECT_EQ(HasSize(set), stays) << row.name;
      EXPECT_EQ(manager.GetCachedOptimizedImage(GetSettings(), view_of(set), false), picture) << row.name;
    }
  }
}

// Diffusion runs through whole rectangles: what changes in a slice moves the dither of the page around it.
TEST_F(TargetCaches, AChangeInsideThePageMakesItsDitherStale) {
  const GRect middle = {20, 10, 40, 20};
  document.SetSliceLists(MakeList(GRect::FromSize(kWidth, kHeight), {MakeUserSlice(1, middle)}), true);
  TargetSettings settings = MakeDefaultSettings(FileFormat::kGIF);
  settings.reduction_algorithm = ReductionAlgorithm::kWeb;
  document.SetOptimizationSettings(COptimizationSettings(settings));
  MakeView(GetView());
  document.GetImage().AddLayer(MakeLayer(middle, kRed));
  manager.InvalidateFrameArea(kDocumentFrameSet, middle);
  const ImageTileArray edited = MakeView(GetView());
  manager.ClearCaches();
  EXPECT_EQ(edited, MakeView(GetView()));
}

TEST_F(TargetCaches, AFrameThatStoodForAllIsNotFreshForOneThatChanged) {
  CLayer& square = document.GetImage().AddLayer(MakeLayer({2, 2, 8, 8}, kRed));
  document.GetAnimation().InsertNewFrame();
  const ImageTileArray before = MakeView(GetView(1));
  square.SetOrigin({9, 9});
  manager.InvalidateFrameArea(kDocumentFrameSet, {2, 2, 17, 17});
  EXPECT_FALSE(manager.IsOptimizedImageCached(GetSettings(), GetView(1), false));
  EXPECT_EQ(manager.GetCachedOptimizedImage(GetSettings(), GetView(1), false), before);
  EXPECT_EQ(PixelAt(MakeView(GetView(1)), {12, 12}), kRed);
}

TEST_F(TargetCaches, PeekingRendersNoFrame) {
  struct FailingRenderer : Tamarind::FrameRenderer {
    ImageTileArray RenderFrame(int32_t, FrameSetID, LProgressScope*) override { throw std::logic_error("rendered"); }
  };
  AnimateSquare();
  const FrameSetID twin = document.GetAnimation().DuplicateFrameSet();
  document.GetAnimation().SetFrameRenderer(std::make_shared<FailingRenderer>());
  const TargetRegions view{{{kLeftGroup, twin, 1}, kLeft}};
  EXPECT_FALSE(manager.IsOptimizedImageCached(GetSettings(), view, false));
  EXPECT_TRUE(manager.GetCachedOptimizedImage(GetSettings(), view, true).IsTransparent(kLeft));
  EXPECT_FALSE(HasTable(twin) || HasSize(twin));
  EXPECT_TRUE(manager.PeekFinalColorTable(document.GetTargetSettings(kLeftGroup), twin, kLeftGroup).IsEmpty());
  EXPECT_THROW(MakeView(view), std::logic_error);
}

TEST_F(TargetCaches, GoingBackCopiesNoPixel) {
  for (FileFormat format : {FileFormat::kGIF, FileFormat::kJPEG}) {
    const auto make = [&](FileFormat wanted) {
      return manager.MakeOptimizedImage(COptimizationSettings(MakeDefaultSettings(wanted)), GetView(), false, {},
                                        nullptr);
    };
    const ImageTileArray first = make(format);
    make(FileFormat::kWBMP);
    EXPECT_TRUE(make(format).GetChannel(0).SharesBodyWith(first.GetChannel(0))) << int(format);
  }
}

TEST_F(TargetCaches, TheSameRegionCutOtherwiseIsAnotherJpeg) {
  const COptimizationSettings jpeg(MakeDefaultSettings(FileFormat::kJPEG)), gif;
  for (int32_t cut : {20, 30}) {
    std::vector<Vireo::Slice> slices{MakeUserSlice(1, {0, 0, cut, kHeight}),
                                     MakeUserSlice(2, {cut, 0, kWidth, kHeight})};
    slices[1].SetGroupID(kLeftGroup);
    document.SetSliceLists(MakeList(GRect::FromSize(kWidth, kHeight), slices), true);
    EXPECT_FALSE(manager.IsOptimizedImageCached(jpeg, GetView(), false));
    EXPECT_EQ(manager.IsOptimizedImageCached(gif, GetView(), false), cut == 30);
    for (const COptimizationSettings& settings : {jpeg, gif})
      manager.MakeOptimizedImage(settings, GetView(), false, {}, nullptr);
    EXPECT_TRUE(manager.PeekFileSize(jpeg, manager.ListFiles(std::nullopt, kDocumentFrameSet), {})) << "one encoding";
  }
}

TEST_F(TargetCaches, BrowserDitherHasOnlyWebColors) {
  const ImageTileArray dithered = MakeView(GetView(), true);
  EXPECT_TRUE(manager.IsOptimizedImageCached(GetSettings(), GetView(), false));
  std::vector<NativeQuad> pixels(size_t(kLeft.Area()));
  dithered.ReadInterleaved(kLeft, pixels.data(), kLeft.Width() * 4);
  EXPECT_TRUE(std::ranges::all_of(pixels, IsWebSafeColor));
  EXPECT_TRUE(dithered.IsTransparent({59, 0, 60, kHeight}));
  EXPECT_NE(MakeView(GetView()), dithered);
}

TEST_F(TargetCaches, KnowsASingleColor) {
  const TargetSettings gif = MakeDefaultSettings(FileFormat::kGIF);
  NativeQuad color;
  EXPECT_FALSE(manager.IsSingleColor(gif, kDocumentFrameSet, kLeftGroup, color));
  ShowPixels(MakePixels(GRect::FromSize(kWidth, kHeight), kRed));
  EXPECT_TRUE(manager.IsSingleColor(gif, kDocumentFrameSet, kLeftGroup, color));
  EXPECT_EQ(color.ToNumber(), 0xFFFF0000);
  ShowPixels(MakePixels(GRect::FromSize(kWidth, kHeight), kNothing));
  EXPECT_FALSE(manager.IsSingleColor(gif, kDocumentFrameSet, kLeftGroup, color));
  EXPECT_EQ(color.ToNumber(), 0u);
}

TEST_F(TargetCaches, AStateIsSeenInTheSlicesThatTakePartInIt) {
  const auto add_state = [&](SliceID slice, EWhichState kind, std::vector<SliceID> others) {
    Vireo::Rollover rollover = document.GetRollover(slice);
    rollover.AddState({document.GetAnimation().DuplicateFrameSet(), {}, std::move(others), kind});
    document.SetRollover(slice, rollover);
    return rollover.GetStates().back().frame_set;
  };
  const FrameSetID alone = add_state(SliceID{1}, EWhichState::kDown, {});
  const FrameSetID remote = add_state(SliceID{1}, EWhichState::kOver, {SliceID{2}});
  const FrameSetID selected = add_state(SliceID{2}, EWhichState::kSelected, {SliceID{1}});
  const auto seen_on_the_right = [&](FrameSetID state, FrameSetID beneath) {
    const TargetRegions view = CollectTargetRegions(document, {.state = state, .frame_set = beneath});
    EXPECT_EQ(view.begin()->first, (TargetFrame{kLeftGroup, state}));
    return view.rbegin()->first.frame_set;
  };
  EXPECT_EQ(seen_on_the_right(alone, kDocumentFrameSet), kDocumentFrameSet);
  EXPECT_EQ(seen_on_the_right(alone, selected), selected);
  EXPECT_EQ(seen_on_the_right(remote, selected), remote);

  const Vireo::SyntheticStates states(document);
  const FrameSetID both = states.GetCombinations(SliceID{1}, EWhichState::kOver).at(0).frame_set;
  EXPECT_EQ(seen_on_the_right(both, kDocumentFrameSet), both);
  EXPECT_FALSE(SliceTakesPartInState(SliceID{3}, both, document));
}

TEST_F(TargetCaches, OnePaletteCanServeAllStates) {
  TargetSettings settings = MakeDefaultSettings(FileFormat::kGIF);
  settings.rollover_master_palette = true;
  settings.num_colors = 8;
  const auto get_table = [&] { return manager.GetFinalColorTable(settings, kDocumentFrameSet, kLeftGroup); };
  Tamarind::Animation& animation = document.GetAnimation();
  const auto add_state = [&](SliceID slice, EWhichState kind, const Pixel& color) {
    CLayer& patch = document.GetImage().AddLayer(MakeLayer(kLeft, color));
    patch.SetVisible(false);
    const FrameSetID look = animation.DuplicateFrameSet();
    animation.SetCurrentFrameSet(look);
    patch.SetVisible(true);
    animation.SetCurrentFrameSet(kDocumentFrameSet);
    Vireo::Rollover rollover;
    rollover.AddState({look, {}, {SliceID{1}, SliceID{2}}, kind});
    document.SetRollover(slice, rollover);
  };
  std::vector<ColorTable> tables = {get_table()};
  add_state(SliceID{1}, EWhichState::kOver, kRed);
  tables.push_back(get_table());
  add_state(SliceID{2}, EWhichState::kSelected, kWhite);
  tables.push_back(get_table());
  for (size_t i = 1; i < tables.size(); ++i) EXPECT_NE(tables[i], tables[i - 1]);

  // A save makes more frame sets for its run, which must not change what the user has seen.
  const Vireo::SyntheticStates states(document);
  ASSERT_GT(states.CountSyntheticStates(), 0u);
  EXPECT_EQ(get_table(), tables.back());
  manager.ClearCaches();
  EXPECT_EQ(get_table(), tables.back());
}

TEST(CacheBounds, WhatWasNotAskedForTheLongestGoes) {
  KeyedCache<int, int> values;
  TargetResultCache results;
  results.SetByteLimit(3 * TargetResultCache::EstimateBytes(kLeft, 1));
  TargetResult picture{.indexes = Tamarind::Channel(kLeft)};
  picture.indexes.SetPixel({0, 0}, 1);  // one of a single value would take no memory
  const auto request = [](int frame) { return TargetRequest{{}, kDocumentFrameSet, frame, kLeft}; };
  for (int key : {1, 2, 3, 1, 4}) {
    values.GetOrMake(key, [] { return 0; });
    values.Trim(3);
    if (!results.IsCached(request(key))) results.Store(request(key), picture);
  }
  for (int key = 1; key <= 4; ++key) {
    EXPECT_EQ(values.Find(key) != nullptr, key != 2);
    EXPECT_EQ(results.IsCached(request(key)), key != 2);
  }
}

}  // namespace
