/*
 * Takes animated images through the frame block and the layered file and compares what every frame
 * and comp then shows. The block holds the frames and sets, while each layer's settings in them
 * travel with the layer in the file, so a file is loaded first and the block read into its image
 * afterwards. Further cases edit a layer between writing and reading, damage the block, or build
 * the older frame format byte by byte. The fixture shares one image, with a borrowed pointer to
 * its upper layer, among its helpers.
 */
#include "imaging/persistence/frames/animation_storage.h"

#include "foundation/byte_order.h"
#include "foundation/values/descriptor_stream.h"
#include "imaging/core/animation/animation.h"
#include "imaging/core/styles/effects_descriptor.h"
#include "imaging/persistence/frames/frame_layer_records.h"
#include "imaging/persistence/layer_extra_data.h"
#include "imaging/persistence/legacy_effects_record.h"
#include "tests/imaging/persistence/layered/sample_files.h"
#include "tests/imaging/sample_effects.h"
#include "tests/imaging/sample_layers.h"
#include "tests/imaging/sample_paths.h"
#include "tests/imaging/sample_pictures.h"

using namespace Tamarind;

namespace {

constexpr GRect kCanvas{0, 0, 24, 16};
constexpr char kObsolete[] = "BadInternalVersionFrameInfo";

// The composite of the whole canvas is compared, so a difference in place, light, effects or
// visibility shows up wherever it changes a pixel.
std::vector<NativeQuad> Look(const CImage& image) { return ReadQuads(image.GetCompositeArea(kCanvas), kCanvas); }

// Of all frames of all sets, then of all comps.
std::vector<std::vector<NativeQuad>> AllLooks(CImage image) {
  // Showing a frame or comp changes the layers, so this works on a copy and the caller's current
  // frame stays as it was.
  Animation& animation = GetAnimation(image);
  std::vector<std::vector<NativeQuad>> looks;
  for (const auto& [set, frames] : animation.GetFrameSets())
    for (int32_t frame = 0; frame < std::ssize(frames.frames); ++frame) {
      animation.SetCurrentFrame(frame, set);
      looks.push_back(Look(image));
    }
  for (const auto& [comp, record] : animation.GetComps()) {
    animation.ApplyCompToFrame(comp, kAllSettings);
    looks.push_back(Look(image));
  }
  return looks;
}

class AnimationStorage : public LayeredFileTest {
 protected:
  AnimationStorage() {
    image_.AddLayer(MakeLayer(kCanvas, kWhite));
    image_.SetHasBackground(true);
    // The image owns the layer; the pointer serves as long as the image isn't replaced.
    layer_ = &image_.AddLayer(std::make_unique<PixelLayer>(MakePicture({2, 2, 12, 12}, 1)));
    layer_->SetLayerMask(MakePicture({0, 0, 14, 14}, 2).GetChannel(0));
    layer_->SetVectorMask(MakeRectPath({3, 1, 11, 10}));
  }

  // Three frames in two sets, and a comp. The layer lies elsewhere in each, and only the first has a pattern.
  void Animate() {
    Animation& animation = GetAnimation(image_);
    CLayerFX effects = EffectsWith({EffectIndex::kPatternFill});
    effects.SetPatternFillPattern(pattern_);
    // The pattern is set before the comp and the second frame are made, and taken away afterwards,
    // so that the comp and the first frame hold it while the later frames don't.
    layer_->SetLayerEffects(effects);
    image_.SetGlobalAngle(-35);
    comp_ = animation.NewComp();
    animation.InsertNewFrame(-1, kDocumentFrameSet, 25, FrameDisposal::kLeave);
    animation.SetLoopCount(3);
    layer_->SetLayerEffects({});
    Move({4, 1});
    image_.SetGlobalAltitude(60);
    // The new set gets a single frame and becomes the current one, so the second move belongs to
    // it. The layer ends up at 4 + 3 = 7 and 1 + 2 = 3 from where it began.
    const FrameSetID state = animation.AddFrameSet();
    animation.InsertNewFrame(0, state);
    animation.SetCurrentFrameSet(state);
    Move({3, 2});
  }

  void Move(GPoint offset) {
    // The layer, its mask and its path have separate offsets, and each gets the same step.
    layer_->OffsetOrigins(offset);
    layer_->SetLayerMaskOffset(layer_->GetLayerMaskOffset() + offset);
    layer_->SetVectorMaskOffset(layer_->GetVectorMaskOffset() + offset);
  }

  Bytes WriteBlock() {
    return WrittenBy([&](SWriteStream& stream) {
      // The rollover section is left to a callback, which writes a known word here so that Read
      // can tell whether its own callback got the right place in the block.
      WriteFrameInfoBlock(image_, stream, [](SWriteStream& section) { section.WriteCString("rollovers"); });
    });
  }

  std::string Read(CImage& image, const Bytes& bytes, decltype(&ReadFrameInfoBlock) read = ReadFrameInfoBlock,
                   bool show_new_layers = true) {
    SReadStream stream(bytes, std::endian::big);
    // The nine letters of the word are taken and any bytes after them left alone.
    const auto read_rollovers = [&](SReadStream& section) { rollovers_ = section.ReadText(9); };
    // The result is the key of the refusal, empty when reading succeeds.
    return RefusalOf([&] { read(image, stream, read_rollovers, show_new_layers); });
  }

  CImage image_{kCanvas.right, kCanvas.bottom};
  CLayer* layer_;
  const VDPattern pattern_ = MakeFlatPattern(77);
  CompID comp_;
  std::string rollovers_;
};

TEST_F(AnimationStorage, BringsFramesSetsAndCompsThroughAFile) {
  Animate();
  const auto looks = AllLooks(image_);
  // This file has to be written before the block, because writing the block puts the layer's
  // origin back to zero, as the check below shows. One block must then suit the files from before
  // and after that change.
  const Bytes as_it_lies = WriteLayeredFile(image_);
  const Bytes block = WriteBlock();
  EXPECT_EQ(layer_->GetOrigin(), GPoint{});
  EXPECT_EQ(AllLooks(image_), looks);

  for (const Bytes& file : {as_it_lies, WriteLayeredFile(image_)}) {
    LoadedFile loaded(file);
    EXPECT_EQ(WriteLayeredFile(loaded.image), file);  // while the layers' settings wait for their frames
    // The block refers to settings that came in with the layers, so it is read into an image that
    // already has them.
    ASSERT_EQ(Read(loaded.image, block), "");
    const Animation &read = GetAnimation(loaded.image), &written = GetAnimation(image_);
    EXPECT_EQ(read.GetFrameSets(), written.GetFrameSets());
    EXPECT_EQ(read.GetCurrentFrameID(), written.GetCurrentFrameID());
    // The document's set remembers its own current frame, although the other set is the one shown.
    EXPECT_EQ(read.GetCurrentFrame(kDocumentFrameSet), 1);
    for (const auto& [id, frame] : written.GetFrames()) EXPECT_TRUE(read.GetFrames().at(id).HasTimingAndLightOf(frame));
    EXPECT_EQ(AllLooks(loaded.image), looks);
    // Attaching the frames must not alter the layers' own data, so the file comes out with the
    // same bytes.
    EXPECT_EQ(WriteLayeredFile(loaded.image), file);
  }
  EXPECT_EQ(rollovers_, "rollovers");
}

TEST_F(AnimationStorage, WritesTheFramesThatWereMadeAfterReading) {
  image_ = LoadedFile(WriteLayeredFile(image_)).image;
  // The old layer went with the image replaced above, so the pointer has to be taken anew before
  // Animate uses it.
  layer_ = &image_.GetLayer(1);
  Animate();
  const Bytes block = WriteBlock();
  LoadedFile loaded(WriteLayeredFile(image_));
  Read(loaded.image, block);
  EXPECT_EQ(AllLooks(loaded.image), AllLooks(image_));
}

TEST_F(AnimationStorage, DoesNotKeepThePlaceOfADeletedPath) {
  // The frame is made while the path still exists, so that its settings have a place for the path
  // to lose when the mask is deleted.
  GetAnimation(image_).InsertNewFrame();
  image_.DeleteVectorMask(layer_->GetLayerID());
  const Bytes block = WriteBlock(), file = WriteLayeredFile(image_);
  LoadedFile loaded(file);
  Read(loaded.image, block);
  EXPECT_EQ(WriteLayeredFile(loaded.image), file);
}

TEST_F(AnimationStorage, FollowsWhatAnotherProgramDidToALayer) {
  Animate();
  const Bytes block = WriteBlock();
  // The settings are taken after the block has been written, since that moves the layer's origin
  // and the positions are relative to it.
  const Bytes frames = WrittenBy([&](SWriteStream& stream) { WriteFrameLayerSettings(stream, *layer_); });
  const Bytes comps = WrittenBy([&](SWriteStream& stream) { WriteCompLayerSettings(stream, *layer_); });

  // It gave the layer and the pattern other IDs, moved the layer and its path, and added a layer.
  CImage edited(kCanvas.right, kCanvas.bottom);
  SReadStream frames_stream(frames, std::endian::big), comps_stream(comps, std::endian::big);
  KeptLayerData kept;
  kept.has_frame_data = true;
  // The kept data is put together by hand as loading would leave it: the ID under which the frames
  // knew the layer, the reference point they were written with and the map from old to new pattern
  // IDs.
  kept.frame_data_layer_id = ReadFrameLayerSettings(frames_stream, edited, FrameDataFormat::kCurrent);
  kept.frame_reference_point = ReadCompLayerSettings(comps_stream, edited);
  const VDPattern renamed = MakeFlatPattern(77);
  kept.pattern_id_map[pattern_.GetID()] = renamed.GetID();
  edited.SetPatterns({renamed});
  std::unique_ptr<CLayer> copy = layer_->Clone();
  CLayerSettings settings = copy->GetSettings();
  settings.SetLayerID(LayerID(5));
  // Subtracting a negative value moves the point by 2.5 across and -0.5 down; the layer's own
  // shift is told from the reference point.
  settings.SetFXReferencePoint(settings.FXReferencePoint() - EffectsPoint{-2.5, 0.5});
  settings.SetVectorMaskOffset(settings.VectorMaskOffset() + GPoint{0, 6});
  copy->SetSettings(settings);
  LayerExtraData& extra = LayerExtraData::FromLayer(edited.AddLayer(std::move(copy)));
  extra.SetKept(kept);
  // The kept data is set first, because it holds the old reference point from which the shift is
  // measured.
  extra.AdjustFramePositions();
  const LayerID added = edited.AddLayer(MakeLayer(kCanvas, kRed)).GetLayerID();

  const Animation& animation = GetAnimation(edited);
  // Comps get their patterns here, after the renamed one is in the image, or the comparison below
  // would have nothing to find.
  LoadCompPatterns(edited);
  const CLayerSettings in_comp = animation.GetLayerSettingsInComp(LayerID(5), comp_);
  EXPECT_TRUE(in_comp.GetEffects().GetPatternFillPattern() == renamed);
  // The layer had moved by (7, 3) since the comp was made, so the comp's place is (-7, -3) from
  // the present origin. The edit adds 2.5 and -0.5, rounded away from zero to 3 and -1, which
  // gives (-4, -4).
  EXPECT_EQ(in_comp.Origin(), (GPoint{-7 + 3, -3 - 1}));

  // The block's frames know nothing of a layer added later, so the caller decides whether it shows
  // in them.
  for (const bool show_new_layers : {false, true}) {
    CImage read = edited;
    ASSERT_EQ(Read(read, block, ReadFrameInfoBlock, show_new_layers), "");
    const CFrameInfo& first = GetAnimation(read).GetFrame(0, kDocumentFrameSet);
    EXPECT_EQ(first.GetLayerSettings(added).GetVisible(), show_new_layers);
    EXPECT_EQ(first.GetLayerSettings(LayerID(5)).LayerMaskOffset(), in_comp.Origin());
    // The path's offset starts from its own corner at (3, 1) and follows the path's shift of 6,
    // not that of the layer.
    EXPECT_EQ(first.GetLayerSettings(LayerID(5)).VectorMaskOffset(), (GPoint{3, 1 + 6}));
    EXPECT_TRUE(first.GetLayerSettings(LayerID(5)).GetEffects().GetPatternFillPattern() == renamed);
  }
}

TEST_F(AnimationStorage, HasOneFrameAfterADamagedBlock) {
  Animate();
  const Bytes block = WriteBlock();
  // The rollover section's length lies 16 bytes before the end of the block.
  const size_t rollovers_length = block.size() - 16;
  for (const size_t field : {size_t{0}, size_t{4}, size_t{16}, rollovers_length})
    for (const uint32_t value : {0u, 0xFFFFFFFFu, 0x7FFFFFFFu}) {
      SCOPED_TRACE(testing::Message() << field << ": " << value);
      Bytes damaged = block;
      StoreBig(&damaged[field], value);
      // Every case starts from a fresh copy, as a refused block still changes the image's
      // animation.
      CImage image = image_;
      const std::string refusal = Read(image, damaged);
      // Values that are too large are refused at each place, and so is a zero version. Of the
      // other zeros, the one at 4 is accepted and leaves the image with a single frame.
      if (value != 0 || field == 0)
        EXPECT_EQ(refusal, kObsolete);
      else
        EXPECT_EQ(refusal.empty(), field == 4);  // a block without frames is none
      EXPECT_EQ(GetAnimation(image).GetFrames().size(), 1u);
      // That frame shows the layers as they stood, so a refused block costs the animation but not
      // the picture.
      EXPECT_EQ(AllLooks(image).front(), Look(image_));
    }
}

TEST_F(AnimationStorage, DropsWhatDoesNotFitTogether) {
  const auto set = [](int32_t id, ValueList frames) {
    return ValueDictionary{{"_FsID", id}, {"_FsFr", frames}, {"_AFrm", 7}};
  };
  const ValueList frames{ValueDictionary{{"_FrID", 1}}, ValueDictionary{{"_FrID", 2}, {"_FrGA", -44.5}},
                         ValueDictionary{{"_FrID", 3}}, ValueDictionary{}};
  // Set -1 has no valid ID, and frame 3 goes with it. In set 0 the unknown 9, the -1 and the
  // second 1 are dropped. Frame 2 already belongs to set 0, so set 4 stays empty, and set 5 has no
  // list of frames at all.
  const ValueList sets{set(-1, {3}), set(0, {1, 9, -1, 2, 1}), set(4, {2}), ValueDictionary{{"_FsID", 5}}};
  ReadAnimationDescriptor(image_, {{"_AFSt", 4}, {"_FrIn", frames}, {"_FSts", sets}});
  const Animation& animation = GetAnimation(image_);
  EXPECT_EQ(animation.GetFrameSets(),
            (Animation::FrameSets{{kDocumentFrameSet, {0, {FrameID(1), FrameID(2)}}}, {FrameSetID(4), {}}}));
  EXPECT_EQ(animation.GetFrames().size(), 2u);
  // The current frame 7 is past the end and the current set 4 is empty, so the last frame of the
  // document's set is shown.
  EXPECT_EQ(animation.GetCurrentFrameID(), FrameID(2));
  // The angle of -44.5 becomes the whole number -44.
  EXPECT_EQ(animation.GetFrame(1).GetGlobalAngle(), -44);
}

class OldFrameInfo : public AnimationStorage {
 protected:
  static Bytes Layer(LayerID id, const Bytes& extension = {}) {
    // After the ID come the layer's place (3, 4), its blend mode and opacity and the mask's place
    // (5, 6); the extension at the end has a length even when it is empty.
    return Join({Longs({id.value, 3, 4}), {1}, Text("mul "), {99}, Longs({0, 5, 6}), {1, 0, 0, 0}, Sized(extension)});
  }
  static Bytes Frame(int delay, const Bytes& extension, std::initializer_list<Bytes> layers) {
    // The number of layers is taken from the list, so damaged counts have to be written out by
    // hand.
    return Join({Longs({delay, std::ssize(layers)}), {1}, Sized(extension), Join(layers)});
  }
  Bytes Extension(const Bytes& chunks) const {
    const Bytes effects = WrittenBy([&](SWriteStream& stream) {
      WriteLegacyEffects(EffectsWith({EffectIndex::kDropShadow}), stream, *image_.GetColorSpace());
    });
    // The effects always stand between the version and the chunks, so a chunk can't be given
    // without them.
    return Join({Longs({1}), effects, chunks});
  }
  static Bytes Chunk(std::string_view tag, int version, const Bytes& data) {
    // The length covers the version as well: a chunk with 16 bytes of data announces 20.
    return Join({Text(tag), Sized(Join({Longs({version}), data}))});
  }
};

TEST_F(OldFrameInfo, HoldsTheLayersSettings) {
  const LayerID id = layer_->GetLayerID();
  CLayerFX overlay = EffectsWith({EffectIndex::kGradientFill});
  const Bytes effects =
      WrittenBy([&](SWriteStream& stream) { WriteActionDescriptor(stream, MakeEffectsDescriptor(overlay)); });
  // The path chunk of version 2 is passed over, as is the unknown "what", which leaves the path at
  // (3, 1). The two longs 0x3FE00000 and 0 are the double 0.5 of the reference point.
  const Bytes chunks =
      Join({Chunk("FrVc", 2, Longs({9, 9, 0})), Chunk("what", 1, {1}), Chunk("FrXr", 1, Longs({0x3FE00000, 0, 0, 0})),
            Chunk("FrBl", 1, Join({{50, 0, 1, 2}, Longs({1, 2, 4}), {0, 9, 255, 255}, {1, 0, 1, 0}})),
            Chunk("lfx2", 0, effects)});
  // The first frame has no extension and gets the ID 1000, while the second brings its own ID 7
  // and the angle 45.
  const Bytes frames = Join({Frame(10, {}, {Layer(LayerID(1)), Layer(id, Extension(chunks))}),
                             Frame(20, Longs({1, 7, 45}), {Layer(id, Extension(Chunk("FrVc", 1, Longs({8, 2, 0}))))})});
  // The header holds the version, the loop count 4 and two frames; the last long is the length of
  // an empty trailer.
  ASSERT_EQ(Read(image_, Join({Longs({1, 4, 2, 0}), frames, Longs({0})}), ReadOldFrameInfo), "");

  const Animation& animation = GetAnimation(image_);
  EXPECT_EQ(animation.GetFrameSet(), (CFrameSet{4, {FrameID(1000), FrameID(7)}}));
  const CLayerSettings& first = animation.GetFrame(0).GetLayerSettings(id);
  // Two layers are listed for this frame, but only one of them is kept.
  EXPECT_EQ(animation.GetFrame(0).GetLayers().size(), 1u);
  EXPECT_EQ(std::tuple(first.Origin(), first.LayerMaskOffset(), first.VectorMaskOffset(), first.FXReferencePoint()),
            std::tuple(GPoint{3, 4}, GPoint{5, 6}, GPoint{3, 1}, EffectsPoint{0.5, 0}));
  EXPECT_EQ(std::tuple(first.GetBlendMode(), first.GetOpacity(), first.GetFillOpacity(), first.GetKnockout(),
                       first.GetKnockoutBlocking(), first.GetDisabledChannels().GetBits(),
                       first.GetBlendRanges()[0].layer.black_high),
            std::tuple(BlendMode::kMultiply, 99, 50, Knockout::kDeep, Knockout::kShallow, 4u, 9));
  // The first frame is the current one, so its settings have reached the layer itself.
  EXPECT_TRUE(layer_->GetLayerEffects().IsEffectOn(EffectIndex::kGradientFill));
  EXPECT_FALSE(layer_->IsLayerMaskLinked());

  const CFrameInfo& second = animation.GetFrame(1);
  EXPECT_EQ(std::tuple(second.GetDelay(), second.GetGlobalAngle(), second.GetDisposal()),
            std::tuple(20, 45, FrameDisposal::kRestoreBackground));
  EXPECT_EQ(second.GetLayerSettings(id).VectorMaskOffset(), (GPoint{8, 2}));
  EXPECT_TRUE(second.GetLayerSettings(id).GetEffects().IsEffectOn(EffectIndex::kDropShadow));
  EXPECT_TRUE(second.HasLayer(image_.GetLayerIDAt(0)));
}

TEST_F(OldFrameInfo, MayHaveSetsAndRollovers) {
  // Frames without an ID are numbered from 1000 in the order of the file, and the trailer shares
  // them out between the sets against that order.
  const CFrameSet document{2, {FrameID(1001)}}, state{0, {FrameID(1000)}};
  const auto set = [](int id, const CFrameSet& frames) {
    return Join({Longs({id, 0}), WrittenBy([&](SWriteStream& stream) { WriteFrameSet(stream, frames); })});
  };
  // The trailer says that there are two sets and that set 6 is current; the document's loop count
  // of 2 wins over the 9 in the header.
  const Bytes trailer = Join({Longs({247, 2, 6}), set(0, document), set(6, state), Text("rollovers")});
  ASSERT_EQ(
      Read(image_, Join({Longs({1, 9, 2, 0}), Frame(1, {}, {}), Frame(2, {}, {}), Sized(trailer)}), ReadOldFrameInfo),
      "");
  EXPECT_EQ(GetAnimation(image_).GetFrameSet(), state);
  EXPECT_EQ(GetAnimation(image_).GetFrameSet(kDocumentFrameSet), document);
  EXPECT_EQ(rollovers_, "rollovers");

  // A header without frames changes the document's loop count to 5 and leaves the frames that
  // exist alone.
  ASSERT_EQ(Read(image_, Longs({1, 5, 0}), ReadOldFrameInfo), "");
  EXPECT_EQ(GetAnimation(image_).GetFrameSet(kDocumentFrameSet), (CFrameSet{5, document.frames}));
}

TEST_F(OldFrameInfo, IsRefusedWhenDamaged) {
  const auto one_frame = [](const Bytes& frame, int trailer = 0) {
    return Join({Longs({1, 0, 1, 0}), frame, Longs({trailer})});
  };
  const auto one_layer = [&](const Bytes& extension) { return one_frame(Frame(0, {}, {Layer(kNoLayer, extension)})); };
  // The cases go inwards: the header's version and count, a frame's layer count and extension, the
  // trailer, then a layer's extension and its chunks.
  const std::pair<Bytes, std::string> cases[] = {
      {Longs({2, 0, 0}), kObsolete},
      {Longs({1, 0, -1}), "BadVandelType"},
      {Longs({1, 0, 0x7FFFFFFF, 0}), kObsolete},
      {one_frame(Longs({0, -1, 0, 0})), "CoppiceImageResources"},
      {one_frame(Frame(0, Longs({2, 1}), {})), kObsolete},
      {one_frame(Frame(0, {}, {}), 1), kObsolete},
      {one_layer(Longs({2})), kObsolete},
      {one_layer(Extension(Join({Text("FrXr"), Longs({13, 1, 0, 0})}))), kObsolete},
  };
  for (const auto& [bytes, refusal] : cases) {
    // A second frame is added before each attempt, so that the single frame found afterwards shows
    // that the refusal cleared the old animation.
    GetAnimation(image_).InsertNewFrame();
    EXPECT_EQ(Read(image_, bytes, ReadOldFrameInfo), refusal);
    EXPECT_EQ(GetAnimation(image_).GetFrames().size(), 1u);
  }
}

}  // namespace
