// What layers and images keep of a layered file without showing it.
#include "imaging/persistence/image_extra_data.h"
#include "imaging/persistence/layer_extra_data.h"
#include "tests/imaging/persistence/layered/sample_files.h"
#include "tests/imaging/sample_layers.h"

using namespace Tamarind;

namespace {

using ExtraData = LayeredFileTest;

// Both IDs have 36 characters, the number written before them as a length byte in the sets below.
const std::string kFirstID = "6ba7b810-9dad-11d1-80b4-00c04fd430c8", kSecondID = "6ba7b811-9dad-11d1-80b4-00c04fd430c8";

Bytes Item(std::string_view name, uint8_t copied, const Bytes& data) {
  // The padding fills up to four bytes and isn't part of the stored length: 5 bytes of data get -5
  // & 3 = 3 zeros.
  return Join({Text(name), {copied, 0, 0, 0}, Sized(data), Bytes(-data.size() & 3)});
}

Bytes SetOfOne(std::string_view name, uint8_t copied, const std::string& id, const std::string& pattern_id) {
  return Join({Text(name),
               Longs({1}),
               {copied, 0, 0, 0},
               Text("avod"),
               {36},
               Text(id),
               Longs({2}),
               Shorts({'h', 'i'}),
               {36},
               Text(pattern_id),
               {0, 0}});
}

// A layer without an image has no frames to tell of.
std::unique_ptr<CLayer> ReadBlocks(const Bytes& blocks) {
  KeptLayerData kept;
  // Records lie one after another without an index, so each must be consumed to its end before the
  // next signature can be read.
  for (SReadStream stream(blocks, std::endian::big); stream.GetRemaining() > 0;) {
    const uint32_t signature = stream.ReadOSType(), key = stream.ReadOSType();
    kept.ReadLayerExtraRecord(signature, key, stream.ReadULong(), nullptr, stream);
  }
  std::unique_ptr<CLayer> layer = MakeLayer({0, 0, 1, 1}, kRed);
  LayerExtraData::FromLayer(*layer).SetKept(kept);
  return layer;
}

Bytes WriteBlocks(const CLayer& layer) {
  const LayerExtraData& data = LayerExtraData::FromLayer(layer);
  const Bytes bytes = WrittenBy([&](SWriteStream& stream) { data.Write(stream); });
  // The length is announced separately from the writing, and a file would be misread if the two
  // differed.
  EXPECT_EQ(data.GetWrittenLength(), bytes.size());
  return bytes;
}

const Bytes kNoFlags = Item("7QIMmdyn", 0, Longs({0}));

TEST_F(ExtraData, OfALayerComesBackByteForByte) {
  const Bytes type = Block("TySh", {1, 2, 3}), label = Block("lclr", Shorts({8, 0, 0, 0}));
  const Bytes copied = Item("theyknow", 1, {1, 2, 3, 4, 5});
  const Bytes blocks =
      Join({type, label, Block("shpa", Join({Longs({0, 1}), SetOfOne("7QIMtext", 0, kFirstID, kSecondID)})),
            Block("shmd", Join({Longs({3}), copied, Item("7QIMnew!", 0, {}), kNoFlags}))});
  // The unknown block "what" is dropped. Going through Clone shows that a copied layer takes the
  // kept data along.
  const auto layer = ReadBlocks(Join({Block("what", {9}), blocks}))->Clone();
  EXPECT_EQ(WriteBlocks(*layer), blocks);
  EXPECT_EQ(layer->GetColorLabel(), 8);
  // Label 8 is kept as a number, though it has the same colour as no label.
  EXPECT_EQ(LayerExtraData::ColorLabelToColor(8), LayerExtraData::ColorLabelToColor(0));

  // Items and sets whose copied flag is 0 go, except for the flags item, which stays with its zero
  // value: three items become two.
  LayerExtraData::FromLayer(*layer).DiscardNonCopied();
  EXPECT_EQ(WriteBlocks(*layer),
            Join({type, label, Block("shpa", Longs({0, 0})), Block("shmd", Join({Longs({2}), copied, kNoFlags}))}));
}

TEST_F(ExtraData, OfALayerIsTakenApartWhereItIsOurs) {
  // The older set has no pattern ID of its own; when written again in the newer form, it gets its
  // own ID in that place.
  const Bytes old_set =
      Join({Text("7QIMtext"), Longs({1}), {1, 0}, Longs({2}), Shorts({'h', 'i'}), {36}, Text(kFirstID)});
  const auto layer =
      ReadBlocks(Join({Block("lclr", Shorts({9, 0, 0, 0})), Block("shps", Join({Longs({1}), old_set})),
                       Block("shpa", Join({Longs({0, 1}), SetOfOne("7QIMpatm", 1, kFirstID, kSecondID)})),
                       Block("shmd", Join({Longs({3}), Item("7QIMmdyn", 0, Longs({5})), Item("7QIMsgrp", 1, {1}),
                                           Item("7QIMmlst", 0, {})}))}));
  const LayerExtraData& data = LayerExtraData::FromLayer(*layer);
  EXPECT_EQ(data.GetKept().propagation_flags, 5u);
  EXPECT_FALSE(data.GetKept().divider_group_flag);
  EXPECT_TRUE(data.HasFrameData());
  EXPECT_EQ(data.MapPatternID(UUIDFromString(kFirstID)), UUIDFromString(kSecondID));
  EXPECT_EQ(
      WriteBlocks(*layer),
      Join({Block("lclr", Bytes(8)), Block("shpa", Join({Longs({0, 1}), SetOfOne("7QIMtext", 1, kFirstID, kFirstID)})),
            Block("shmd", Join({Longs({1}), kNoFlags}))}));
}

TEST_F(ExtraData, OfALayerEndsWithItsBlock) {
  // The hundred bytes behind the block would satisfy a reader that looked at the stream's end
  // alone; each refusal has to come from the block's own length.
  const Bytes next_block = Block("what", Bytes(100));
  const auto refusal = [&](const Bytes& block) { return RefusalOf([&] { ReadBlocks(Join({block, next_block})); }); };
  // The item announces 5 bytes where 4 remain in the block.
  EXPECT_EQ(refusal(Block("shmd", Join({Longs({1}), Text("theyknow"), Longs({0, 5, 0})}))), "UnknownFormat");
  EXPECT_EQ(refusal(Block("shmd", Longs({0x7FFFFFFF}))), "UnknownFormat");
  // The first long is the version, which must be 0, and the second the number of sets.
  EXPECT_EQ(refusal(Block("shpa", Longs({0, -1}))), "UnknownFormat");
  EXPECT_EQ(refusal(Block("shpa", Longs({1, 0}))), "BadVersion");
}

TEST_F(ExtraData, OfAnImageHoldsItsAnnotations) {
  const auto read = [](const Bytes& block) {
    // Extra bytes follow here too, so that the size passed in has to stop the reading.
    const Bytes file = Join({block, Bytes(100)});
    SReadStream stream(file, std::endian::big);
    return ReadAnnotationList(stream, block.size());
  };
  // Each length counts itself and the type: 4 + 4 + 3 = 11 for the text and 4 + 4 = 8 for the
  // empty sound.
  const Bytes block = Join({Shorts({2, 1}), Longs({2, 11}), Text("txtAabc"), Longs({8}), Text("sndA")});
  CImage image;
  GetImageExtraData(image).GetAnnotations() = read(block);
  const CImage copy = image;
  // The copy must hold annotations of its own, for the original is replaced before they are
  // compared.
  image = CImage();
  EXPECT_TRUE(GetImageExtraData(image).GetAnnotations().empty());
  const AnnotationList& list = GetImageExtraData(copy).GetAnnotations();
  EXPECT_EQ(WrittenBy([&](SWriteStream& stream) { WriteAnnotationList(list, stream); }), block);
  EXPECT_EQ(GetAnnotationListSize(list), block.size());

  // 8 is the least possible length; 7 is too short, and 9 would reach a byte past the block.
  for (const int length : {7, 9, -1})
    EXPECT_EQ(RefusalOf([&] { read(Join({Shorts({2, 1}), Longs({1, length}), Text("txtA")})); }), "UnknownFormat");
}

}  // namespace
