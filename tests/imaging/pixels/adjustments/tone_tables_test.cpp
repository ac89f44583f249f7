/*
 * Checks the builders of tone tables, first by single entries worked out beforehand and then by
 * how the builders relate to one another. Neutral settings must give the identity, 8-bit and
 * 16-bit tables must agree, and a composite must fold into the channel tables. The remaining tests
 * cover stored settings out of range, the widening of narrow ranges and hue ranges that cross the
 * end of their table.
 */
#include "imaging/pixels/adjustments/tone_tables.h"

#include <gtest/gtest.h>

#include <vector>

namespace {

TEST(ToneTables, HaveTheirShapes) {
  const struct {
    const char* name;
    ByteTable table;
    // Pairs of a level and its expected value. For inputs 10 to 245, level 128 gives 118 / 235 *
    // 255, about 128. With a contrast of 50 the slope is 2 and brightness is added before scaling:
    // (127 + 10 - 127) * 2 + 127 = 147. With -50 the slope is one half and brightness is added
    // afterwards: (0 - 127) / 2 + 127 + 10 = 73.5, stored as 73.
    std::vector<std::pair<size_t, int>> entries;
  } cases[] = {
      {"gamma with a toe", BuildGammaTable8(220), {{0, 0}, {1, 5}, {10, 42}, {31, 98}, {128, 186}, {255, 255}}},
      {"dark gamma", BuildGammaTable8(50), {{1, 0}, {128, 64}, {255, 255}}},
      {"input range", BuildLevelsTable8({10, 245}), {{9, 0}, {11, 1}, {128, 128}, {246, 255}}},
      {"falling", BuildLevelsTable8({0, 100, 200, 50}), {{0, 200}, {1, 198}, {100, 50}, {255, 50}}},
      {"falling gamma", BuildLevelsTable8({0, 100, 200, 50, 50}), {{0, 200}, {50, 162}, {100, 50}}},
      {"equal inputs", BuildLevelsTable8({80, 80, 5, 250, 150}), {{79, 5}, {80, 250}, {81, 250}}},
      {"crossed inputs", BuildLevelsTable8({200, 100}), {{100, 0}, {101, 255}, {255, 255}}},
      {"threshold", BuildThresholdTable(128), {{127, 0}, {128, 255}}},
      {"full contrast", BuildBrightnessContrastTable(20, 100, 127), {{106, 0}, {107, 255}}},
      {"more contrast", BuildBrightnessContrastTable(10, 50, 127), {{0, 0}, {107, 107}, {127, 147}, {200, 255}}},
      {"less contrast", BuildBrightnessContrastTable(10, -50, 127), {{0, 73}, {127, 137}, {255, 201}}},
      {"lighter", BuildLightnessTable(50), {{0, 127}, {255, 255}}},
      {"darker", BuildLightnessTable(-50), {{0, 0}, {255, 128}}},
      {"shadows", BuildShadowWeights(), {{65, 255}, {75, 223}, {85, 127}, {95, 31}, {105, 0}, {255, 0}}},
      {"midtones", BuildMidtoneWeights(), {{65, 0}, {75, 31}, {95, 223}, {128, 255}, {170, 127}, {190, 0}}},
      {"highlights", BuildHighlightWeights(), {{150, 0}, {160, 31}, {180, 223}, {255, 255}}},
      {"edges beyond the table", BuildRangeWeights(250, 10, 20, true), {{0, 127}, {10, 0}, {250, 0}, {255, 31}}},
      {"hard edges", BuildRangeWeights(10, 20, 0, false), {{9, 0}, {10, 255}, {20, 255}, {21, 0}}},
  };
  for (const auto& c : cases)
    for (const auto& [level, expected] : c.entries) EXPECT_EQ(c.table[level], expected) << c.name << " at " << level;
}

TEST(ToneTables, NeutralSettingsChangeNothing) {
  for (const ByteTable& table : {BuildGammaTable8(100), BuildLevelsTable8({}), BuildLightnessTable(0),
                                 BuildBrightnessContrastTable(0, 0, 127), ReduceTo8(ExpandTable)})
    EXPECT_EQ(table, IdentityTable);
  EXPECT_EQ(ExpandTo16(IdentityTable), BuildLevelsTable16(0, 255, 0, 65535, 100));
}

TEST(ToneTables, WordsFollowBytes) {
  const ByteTable bytes = BuildLevelsTable8({20, 230, 255, 0, 220});
  // Outputs run to 65535 here and to 255 above. The two tables round at different depths, hence
  // the tolerance of 1.
  const ByteTable words = ReduceTo8(BuildLevelsTable16(20, 230, 65535, 0, 220));
  for (size_t i = 0; i < bytes.size(); ++i) EXPECT_NEAR(bytes[i], words[i], 1) << i;

  WordTable ramp{};
  // The ramp takes gamma as a plain factor, the table builder in hundredths.
  LevelsRamp(ramp, 0, 255, 0, 65535, 2.2);
  EXPECT_EQ(ramp, BuildGammaTable16(220));
}

TEST(ToneTables, FoldTheCompositeIntoTheChannels) {
  LevelsRecordSet records;
  // Record 0 is the composite, and the channels start at 1. With three channels, table 4 is beyond
  // the last one and stays the identity.
  records[0] = {0, 255, 20, 235, 150};
  const ByteTable composite = BuildLevelsTable8(records[0]);
  EXPECT_EQ(BuildLevelsTables(3, true, records)[3], composite);
  EXPECT_EQ(BuildLevelsTables(3, true, records)[4], IdentityTable);
  EXPECT_EQ(BuildLevelsTables(3, false, records)[1], IdentityTable);

  records[1] = {30, 225, 0, 255, 120};
  // The channel puts out the full range and the composite takes in the full range, so one record
  // can do both: inputs from the channel, outputs from the composite, and gamma 1.5 * 1.2 = 1.8.
  EXPECT_EQ(BuildLevelsTables(3, true, records)[1], BuildLevelsTable8({30, 225, 20, 235, 180}));
  records[2].output_low = 1;  // no single record can say this
  // Record 2 can't be merged, and table 1 is now expected as a composition too, although its own
  // record is unchanged.
  EXPECT_EQ(BuildLevelsTables(3, true, records)[1], ComposeTables(BuildLevelsTable8(records[1]), composite));

  ToneTableSet curves{BuildThresholdTable(100), BuildLightnessTable(-50)};
  // The channel's table comes first and the composite works on its result. Darkening roughly
  // halves a level, so the threshold of 100 is reached at 199. In the other order the table would
  // step from 0 to 128.
  EXPECT_EQ(BuildCurvesTables(1, true, curves)[1], BuildThresholdTable(199));
  EXPECT_EQ(BuildCurvesTables(1, false, curves), curves);
}

TEST(ToneTables, LimitStoredSettings) {
  LevelsRecordSet wild, limited;
  // Inputs and outputs are limited to 0 to 255 and gamma to 10 to 999. Crossed pairs, such as 999
  // and -999, stay crossed as 255 and 0.
  wild.fill({-32768, 32767, 300, -5, 0});
  limited.fill({0, 255, 255, 0, 10});
  wild[1] = {999, -999, -1, 256, 32767};
  limited[1] = {255, 0, 0, 255, 999};
  EXPECT_EQ(BuildLevelsTables(60, true, wild), BuildLevelsTables(60, true, limited));
  EXPECT_EQ(HueToIndex(-1, 1530), 1529);
  EXPECT_EQ(HueToIndex(720, 1530), 0);
}

TEST(ToneTables, WidenNarrowRanges) {
  // Ends closer than 64 are moved apart about their middle: 100 and 110 have the middle 105 and
  // become 73 and 137. Falling ends stay falling. Where there is no room the range is shifted, so
  // 250 and 240 give 255 and 191, and a distance of exactly 64 is left alone.
  const int cases[][4] = {{100, 110, 73, 137}, {250, 240, 255, 191}, {0, 0, 0, 64}, {10, 74, 10, 74}};
  for (const auto& [first, last, new_first, new_last] : cases) {
    ByteTable table{uint8_t(first)};
    table.back() = uint8_t(last);
    WidenRange(table);
    EXPECT_EQ(table.front(), new_first);
    EXPECT_EQ(table.back(), new_last);
  }
}

TEST(ToneTables, HueRangesGoRoundTheCircle) {
  std::vector<int16_t> table(1530, 5);
  // The change fades in from 1400 to 1500, is full up to the end of the table and on to 0, and
  // fades out until 100. Halfway in, at 1450, it is 5 - 50 = -45. At full strength 5 - 100 = -95
  // is limited to -80.
  AddHueRange(table, -100, {1400, 1500, 0, 100}, -80, 255);
  const int entries[][2] = {{1400, 5}, {1401, 4}, {1450, -45}, {1529, -80}, {50, -45}, {99, 4}, {101, 5}};
  for (const auto& [hue, expected] : entries) EXPECT_EQ(table[size_t(hue)], expected) << hue;

  // With four equal corners just that one hue changes.
  AddHueRange(table, 10, {700, 700, 700, 700}, -80, 255);
  EXPECT_EQ(table[700], 15);
  EXPECT_EQ(table[701], 5);
}

}  // namespace
