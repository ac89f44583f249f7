// Edits of every kind in any order: whatever the image keeps must stay what it would draw anew.
#include <gtest/gtest.h>

#include <random>

#include "foundation/exceptions.h"
#include "framework/core/progress_scope.h"
#include "imaging/colors/layers/adjustment_factory.h"
#include "imaging/colors/layers/generated_layer.h"
#include "imaging/core/animation/animation.h"
#include "imaging/core/animation/paste_frames.h"
#include "imaging/core/image/layer_links.h"
#include "imaging/core/image/layer_structure.h"
#include "imaging/core/styles/effects.h"
#include "imaging/editing/effects_to_layers.h"
#include "imaging/editing/image_editor.h"
#include "imaging/editing/image_geometry.h"
#include "imaging/editing/image_merging.h"
#include "imaging/editing/layer_editor.h"
#include "imaging/editing/layer_enumerators.h"
#include "imaging/editing/moving/tracker_compositor.h"
#include "imaging/pixels/scaling/transform_handles.h"
#include "tests/imaging/color_spaces.h"
#include "tests/imaging/editing/sample_styles.h"
#include "tests/imaging/layer_stacks.h"
#include "tests/imaging/record_layers.h"
#include "tests/imaging/sample_paths.h"

using namespace Tamarind;

namespace {

// The test parameter seeds the generator from which the edits draw their choices. One more or one
// fewer draw anywhere shifts all later choices of that seed, so a changed helper gives quite
// different runs.
class RandomEditsTest : public testing::TestWithParam<int> {
 protected:
  struct Edit {
    const char* name;
    std::function<void()> run;
  };

  // Both ends are included: Number(-9, 9) takes the remainder by 19, which is 0 to 18, and adds it
  // to -9. The last value must not lie below the first, or the remainder would be taken by zero.
  int32_t Number(int32_t first, int32_t last) { return first + int32_t(random() % uint32_t(last - first + 1)); }
  bool Coin() { return Number(0, 1) == 1; }
  // Half the draws are 255 outright, so that full opacity, a case with its own shortcuts, comes up
  // often.
  uint8_t Byte() { return uint8_t(Coin() ? 255 : Number(0, 255)); }
  GPoint Step() { return {Number(-9, 9), Number(-9, 9)}; }
  // The rectangle may stick out of the canvas but still touches it: a corner at -6 with the least
  // size of 10 leaves 4 pixels inside, and the last corner is 8 pixels before the far edge.
  GRect Rect() {
    const GPoint corner{Number(-6, image.GetWidth() - 8), Number(-6, image.GetHeight() - 8)};
    return GRect{0, 0, Number(10, 30), Number(10, 30)}.MovedBy(corner);
  }
  // Needs at least one layer in the image, since the range would otherwise be empty.
  int32_t Position() { return Number(0, image.GetLayerCount() - 1); }
  CLayer& Layer() { return image.GetLayer(Position()); }
  int32_t Frame() { return Number(0, animation.GetFrameCount() - 1); }
  CropMode Mode() { return Coin() ? CropMode::kCutPixels : CropMode::kKeepPixels; }
  // Some come from documents in other modes.
  std::unique_ptr<CLayer> NewLayer() {
    const ColorSpace* space = Coin() ? RGBSpace() : AllSpaces()[size_t(Number(1, 4))];
    const Color color(Byte(), Byte(), uint8_t(Number(0, 255)));
    return std::make_unique<PixelLayer>(ImageTileArray(Rect(), space, color, Byte(), true));
  }

  std::unique_ptr<CLayer> NewComputedLayer();
  // Dividers are left out because a folder and its group end belong together; a copy of one alone
  // would unbalance the groups.
  void AddCopyOf(const CLayer& layer) {
    if (!AsDivider(layer)) image.AddLayer(layer.Clone(), Position() + 1);
  }
  void AddGroup();
  void Delete(CLayer& layer);
  void ChangeBlending(CLayer& layer);
  void ChangeMasks(CLayer& layer);
  void ChangeEffects(CLayer& layer);
  void Drag(const Layers& layers);
  std::vector<Edit> ListLayerEdits();
  std::vector<Edit> ListFrameEdits();
  std::vector<Edit> ListImageEdits();
  void CheckWhatIsKept();

  std::minstd_rand random{uint32_t(GetParam())};
  CImage image = MakeEditedImage(40, 30);
  ImageEditor& editor = GetImageEditor(image);
  Animation& animation = GetAnimation(image);
  // Points to the canceller of the current step. The edits read it when they run, not when they
  // are listed, so it may still be null while the lists are made.
  LProgressScope* progress = nullptr;
};

std::unique_ptr<CLayer> RandomEditsTest::NewComputedLayer() {
  if (Coin()) return ReadLayer(AdjustmentLayerFactory(), {"nvrt"});
  GradientPaint paint;
  paint.gradient = Gradient(Color(255, 0, 0), Color(0, 80, 255));
  return std::make_unique<GeneratedLayer>(LayerBasics{image.GetColorSpace()},
                                          std::make_shared<GradientGenerator>(paint, false));
}

// Wraps one layer, or a whole group if the chosen layer is its folder, in a new group.
void RandomEditsTest::AddGroup() {
  using Kind = SectionDividerLayer::Kind;
  const int32_t position = Position() + 1;
  const auto* folder = AsFolder(image.GetLayer(position - 1));
  // A group end can't be wrapped on its own, as its folder would stay outside.
  if (!folder && AsDivider(image.GetLayer(position - 1))) return;
  const int32_t bottom = folder ? GetGroupBottom(*folder) : position - 1;
  // The background has to stay at the bottom of the stack, so it isn't put into a group.
  if (image.GetLayer(bottom).IsBackground()) return;
  auto new_folder = std::make_unique<SectionDividerLayer>(Kind::kOpenFolder, image.GetColorSpace());
  new_folder->SetBlendMode(Coin() ? BlendMode::kPassThrough : BlendMode::kNormal);
  new_folder->SetVisible(Number(0, 3) > 0);
  // The folder goes in first, at the higher position, so that bottom is still right for the group
  // end. For a plain layer at 2, the folder enters at 3 and the end at 2, which leaves end, layer
  // and folder at 2, 3 and 4.
  image.AddLayer(std::move(new_folder), position);
  image.AddLayer(std::make_unique<SectionDividerLayer>(Kind::kGroupEnd, image.GetColorSpace()), bottom);
}

// A folder takes the path for groups, and a group end is left alone, so no half of a pair remains.
// The reference must not be used after this.
void RandomEditsTest::Delete(CLayer& layer) {
  if (const auto* folder = AsFolder(layer)) return DeleteGroup(*folder, Coin());
  if (!AsDivider(layer)) image.RemoveLayer(layer);
}

void RandomEditsTest::ChangeBlending(CLayer& layer) {
  CLayerSettings settings = layer.GetSettings();
  settings.SetOpacity(Byte());
  settings.SetFillOpacity(Byte());
  settings.SetBlendMode(std::array{BlendMode::kNormal, BlendMode::kMultiply, BlendMode::kDissolve,
                                   BlendMode::kDifference}[size_t(Number(0, 3))]);
  // Six of the eight possible draws, -5 to 0, become 0, so knockout stays the exception; 1 and 2
  // have one draw each.
  settings.SetKnockout(Knockout(std::max(Number(-5, 2), 0)));
  settings.SetBlendClipped(Coin());
  settings.SetBlendInterior(Coin());
  settings.SetTransparencyShapesLayer(Number(0, 5) > 0);
  layer.SetSettings(settings);
}

// Doesn't ask whether the layer has a mask, so these values are also set on layers without one and
// have to do no harm there.
void RandomEditsTest::ChangeMasks(CLayer& layer) {
  layer.SetLayerMaskDefaultColor(Coin() ? 0 : 255);
  layer.SetLayerMaskLinked(Coin());
  layer.SetVectorMaskLinked(Coin());
  Change(layer, [&](CLayerSettings& settings) {
    settings.SetLayerMaskEnabled(Number(0, 3) > 0);
    settings.SetLayerMaskAsGlobalMask(Coin());
    settings.SetVectorMaskInverted(Coin());
    settings.SetVectorMaskAsGlobalMask(Coin());
  });
}

void RandomEditsTest::ChangeEffects(CLayer& layer) {
  CLayerFX effects = MakeSampleEffects();
  effects.Edit<BevelFX>().style = BevelStyle(Number(1, 5));
  effects.Edit<StrokeFX>().position = StrokePosition(Number(0, 2));
  // Up to three draws, and the same index may come twice, which then switches on fewer effects.
  for (int count = Number(0, 3); count > 0; --count) effects.SetEffectEnabled(EffectIndex(Number(0, 9)), true);
  if (!AsDivider(layer)) layer.SetLayerEffects(effects);
}

// A whole drag happens within one edit, so no tracking is left open for the next. The composite is
// read between move and end to make the image draw while it is tracking; otherwise the tracker's
// pixels would hardly be put to use.
void RandomEditsTest::Drag(const Layers& layers) {
  editor.BeginLayerTracking(layers, TrackingMode(Number(0, 2)));
  editor.MoveTrackedLayers(layers, Step());
  image.GetComposite();
  editor.EndLayerTracking(layers);
}

// The lambdas draw their numbers when they run, so one entry does something else each time it is
// picked. The names serve the failure trace.
std::vector<RandomEditsTest::Edit> RandomEditsTest::ListLayerEdits() {
  // Skips the edit unless exactly one layer is selected. The edit is held by value because the
  // returned lambda outlives this call.
  const auto with_selected = [this](std::function<void(CLayer&)> edit) {
    return [this, edit] {
      if (CLayer* layer = editor.FindSoleSelectedLayer()) edit(*layer);
    };
  };
  // Entries are picked evenly, so one listed twice, like the selection of a single layer, comes up
  // twice as often. That gives the edits which need a sole selected layer more chances.
  return {
      {"add", [&] { image.AddLayer(NewLayer(), Position() + 1, {.show_in_other_frames = Coin()}); }},
      {"add on top", [&] { image.AddLayer(NewLayer()); }},
      {"add computed", [&] { image.AddLayer(NewComputedLayer(), Position() + 1); }},
      {"copy", [&] { AddCopyOf(Layer()); }},
      {"group", [&] { AddGroup(); }},
      {"delete", [&] { Delete(Layer()); }},
      {"hide", [&] { Layer().SetVisible(Number(0, 2) > 0); }},
      {"blend", [&] { ChangeBlending(Layer()); }},
      {"effects", [&] { ChangeEffects(Layer()); }},
      {"clip", [&] { SetClippedIfPossible(Layer(), Coin()); }},
      {"link", [&] { LinkLayers(image.GetLayer(image.GetLayerCount() - 1), Layer()); }},
      {"nudge", [&] { NudgeLayer(image, Layer().GetLayerID(), NudgeDirection(Number(1, 4)), 3); }},
      {"drag", [&] { Drag(CollectLinkedLayers(Layer())); }},
      {"split effects", [&] { SplitLayerEffects(image, Layer().GetLayerID(), EffectIndex(Number(0, 9)), progress); }},
      {"change masks", [&] { ChangeMasks(Layer()); }},
      {"add mask", [&] { image.AddLayerMask(Layer().GetLayerID(), 255); }},
      {"set mask", [&] { image.SetLayerMask(Layer().GetLayerID(), Channel(Rect(), 90)); }},
      {"delete mask", [&] { image.DeleteLayerMask(Layer().GetLayerID()); }},
      {"path", [&] { Layer().SetVectorMask(MakeRectPath(Rect())); }},
      {"delete path", [&] { image.DeleteVectorMask(Layer().GetLayerID()); }},
      {"select layer", [&] { editor.SelectOnlyLayerAt(Position()); }},
      {"select another", [&] { editor.SelectOnlyLayerAt(Position()); }},
      {"select more", [&] { editor.SelectLayer(Layer().GetLayerID()); }},
      {"select pixels", [&] { editor.FillSelectionRect(Rect(), Byte()); }},
      {"invert", [&] { editor.InvertSelection(); }},
      {"target", with_selected([&](CLayer& layer) { layer.SetLayerMaskTarget(layer.HasLayerMask() && Coin()); })},
      {"erase", with_selected([&](CLayer& layer) {
         // Earlier steps may have left a selection or target that can't be edited, so the editor
         // is asked first.
         if (editor.CanEditSelection(true))
           GetLayerEditor(layer).Erase(editor.GetSelectionBounds(), editor.GetSelection(), Color(9, 9, 9), 255);
       })},
      {"float", with_selected([&](CLayer&) {
         if (editor.CanEditSelection(true)) editor.FloatSelection(Coin());
       })},
      {"move floating", [&] { editor.MoveFloating(Step()); }},
      {"drop", [&] { editor.DropFloating(); }},
  };
}

std::vector<RandomEditsTest::Edit> RandomEditsTest::ListFrameEdits() {
  // Stops adding at four frames. The wrapped edits ask for one new frame or paste a single one, so
  // the count can't run away over 300 steps.
  const auto with_room = [this](std::function<void()> edit) {
    return [this, edit] {
      if (animation.GetFrameCount() < 4) edit();
    };
  };
  // Draws a new frame at each call, so source and target of a paste may be the same or differ. The
  // paste edit captures this lambda by copy, since the local is gone when the edit runs.
  const auto some_frame = [this] { return CImageFramesRef(image, kCurrentFrameSet, {Frame()}); };
  // Capture and apply share one comp, and apply may come up before anything was captured. Tweening
  // may be given the same frame twice.
  return {
      {"new frame", with_room([&] { animation.InsertNewFrame(); })},
      {"tween", with_room([&] { animation.TweenFrames(Frame(), Frame(), {.new_frames = 1}); })},
      {"paste", with_room([&, some_frame] { PasteFrames(some_frame(), some_frame(), {PasteMode(Number(0, 3))}); })},
      {"show frame", [&] { animation.SetCurrentFrame(Frame()); }},
      {"delete frame", [&] { animation.DeleteFrame(Frame()); }},
      {"unify", [&] { Layer().SetFlags(uint32_t(Number(0, kUnifyAll))); }},
      {"capture", [&] { animation.CaptureFrameToComp({Frame()}, kSpareComp, kAllSettings); }},
      {"apply", [&] { animation.ApplyCompToFrame(kSpareComp, uint32_t(Number(1, 15))); }},
  };
}

std::vector<RandomEditsTest::Edit> RandomEditsTest::ListImageEdits() {
  // Asks the condition when the edit runs, right before it, because whether a merge is possible
  // depends on what the steps before have done.
  const auto when = [](std::function<bool()> possible, std::function<void()> edit) {
    return [=] {
      if (possible()) edit();
    };
  };
  // Limits turning: the box around a 40 by 30 picture turned by 45 degrees is about 50 by 50, so
  // some 2500 pixels, which bars another turn until the image is smaller again.
  const auto is_small = [this] { return image.GetBounds().Area() < 2000; };
  // Flattening waits for more than 12 layers so that stacks can grow first. One entry asks for a
  // width just above kMaxImageSide, to have an edit that is refused among the others. Half the
  // turns are by exactly 90 degrees, the rest by any whole angle from 1 to 359.
  return {
      {"light", [&] { image.SetGlobalAngle(Number(-180, 180)); }},
      {"switch effects", [&] { image.SetLayerEffectsVisible(Number(0, 2) > 0); }},
      {"merge down", when([&] { return editor.FindSoleSelectedLayer() && CanMergeDownSelected(image); },
                          [&] { MergeDownSelected(image, Coin(), progress); })},
      {"merge group", when([&] { return CanMergeGroup(image); }, [&] { MergeGroup(image, Coin(), progress); })},
      {"merge linked", when([&] { return CanMergeLinked(image); }, [&] { MergeLinked(image, true, progress); })},
      {"merge clipped",
       when([&] { return CanMergeClippingGroup(image); }, [&] { MergeClippingGroup(image, Coin(), progress); })},
      {"merge visible",
       when([&] { return CanMergeVisible(image); }, [&] { MergeVisible(image, Number(0, 3) == 0, progress); })},
      {"merge selected", when([&] { return AreMergeable(CollectInStackOrder(image, editor.GetSelectedLayers())); },
                              [&] { MergeSelected(image, Coin(), progress); })},
      {"flatten", when([&] { return image.GetLayerCount() > 12; }, [&] { Flatten(image, nullptr, progress); })},
      {"crop", [&] { CropImage(image, GRect::FromSize(40, 30).MovedBy(Step()), Mode(), progress); }},
      {"canvas", [&] { ResizeCanvas(image, 44, 33, Step(), Color(1, 2, 3), progress); }},
      {"scale", [&] { ResizeImage(image, Number(30, 40), Number(25, 35), ResampleMethod(Number(0, 4)), progress); }},
      {"too large", [&] { ResizeImage(image, kMaxImageSide + 1, 9, ResampleMethod::kNearest, progress); }},
      {"turn",
       when(is_small, [&] { RotateImage(image, Coin() ? 90 : Number(1, 359), ResampleMethod::kBilinear, progress); })},
      {"flip", [&] { FlipImageVertical(image, progress); }},
      {"transform",
       [&] { TransformSelected(image, PixelRotation(image.GetBounds(), 20), ResampleMethod::kBicubic, progress); }},
  };
}

// Its assertions leave only this function, so the loop that calls it has to ask for failures
// itself.
void RandomEditsTest::CheckWhatIsKept() {
  const ImageTileArray fresh = RenderAnew(image);
  const int channel = Number(kAlphaChannel, 2);
  const auto read = [&](ChannelBuffer& buffer) { image.CompositeChannel(buffer, channel); };
  // The single channel is read before GetComposite, while the kept composite may still be stale
  // from the edit; the other way round, this would find it already renewed.
  ASSERT_TRUE(ReadChannel(image.GetBounds(), read) == fresh.GetChannel(channel));
  ASSERT_EQ(LargestDifference(fresh, image.GetComposite()), 0);
  ASSERT_EQ(LargestDifference(fresh, RenderInPieces(image, Number(7, 30), 13)), 0);

  const int32_t frame = Frame();
  // The frame is switched in a copy, so that the check doesn't change the image it looks at.
  // GetFramePixels must give the same picture without a switch.
  CImage copy(image);
  GetAnimation(copy).SetCurrentFrame(frame);
  ASSERT_EQ(LargestDifference(RenderAnew(copy), animation.GetFramePixels(frame)), 0) << "frame " << frame;
  ASSERT_EQ(copy.HasBackground(), image.HasBackground()) << "frame " << frame;

  // The copy is reused for flattening, which would cost the image its layers. One level of
  // rounding is allowed here, unlike above.
  copy = image;
  Flatten(copy);
  ASSERT_LE(LargestDifference(fresh, RenderAnew(copy)), 1) << "flattened";
}

TEST_P(RandomEditsTest, KeptPixelsStayTrue) {
  AddStack(image, "a");
  image.SetHasBackground(Coin());
  // The order of the three lists decides which edit a number stands for, so an added or moved
  // entry changes the run of each seed.
  std::vector<Edit> edits = ListLayerEdits();
  for (Edit& edit : ListFrameEdits()) edits.push_back(std::move(edit));
  for (Edit& edit : ListImageEdits()) edits.push_back(std::move(edit));

  // Ends at the first failure, since later steps would build on an image that is already wrong.
  for (int step = 0; step < 300 && !HasFailure(); ++step) {
    const Edit& edit = edits[size_t(Number(0, int32_t(edits.size()) - 1))];
    SCOPED_TRACE(std::to_string(step) + ": " + edit.name);
    // One step in four gets a value from -0.1 to 0.9, the others 1, so that edits are cancelled at
    // different stages.
    Canceller canceller(Number(0, 3) == 0 ? Number(-1, 9) / 10.0 : 1);
    progress = &canceller.progress;

    // Must be copied before the edit runs, as it is the only record of what a cancelled or refused
    // edit has to leave behind.
    const CImage before(image);
    const auto check_unchanged = [&] {
      // Count and bounds come first, because pictures of different sizes can't be compared
      // sensibly. A failure here leaves only the lambda.
      ASSERT_EQ(image.GetLayerCount(), before.GetLayerCount());
      ASSERT_EQ(image.GetBounds(), before.GetBounds());
      EXPECT_EQ(LargestDifference(RenderAnew(image), RenderAnew(before)), 0) << "after a failure";
    };
    // These two exceptions are accepted outcomes as long as the image is unchanged; any other one
    // escapes and fails the test.
    try {
      edit.run();
    } catch (const CancelException&) {
      check_unchanged();
    } catch (const NanoTrellis::OperationFailedException&) {
      check_unchanged();
    }
    // Also runs after a failed edit, which may have drawn or invalidated something before it gave
    // up.
    CheckWhatIsKept();
  }
}

// Three fixed seeds, so that a failing run can be repeated.
INSTANTIATE_TEST_SUITE_P(, RandomEditsTest, testing::Values(1, 15, 26));

}  // namespace
