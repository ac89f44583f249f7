#include "framework/dialogs/building/item_generator.h"

#include "foundation/text/four_char_code.h"
#include "framework/core/description_values.h"
#include "framework/dialogs/building/layout_functions.h"
#include "tests/framework/dialogs/layout_fixture.h"

namespace {

// "Box" is 10 x 10 unless told otherwise; "Row" puts its children side by side.
class ItemGeneratorTest : public LayoutTest {
 protected:
  ItemGeneratorTest() {
    for (Atom name : {"Box", "Row"}) RegisterClassCreator(name, [](const ValueDictionary&) { return LayoutObject(); });
    RegisterClassMetricAdjustor("Box", [](Trellis::MetricAdjustor& metrics, ValueDictionary&) {
      metrics.width = metrics.width.value_or(10);
      metrics.height = metrics.height.value_or(10);
    });
    RegisterClassMetricAdjustor("Row", [](Trellis::MetricAdjustor& metrics, ValueDictionary&) {
      metrics.placement = metrics.placement.value_or(Trellis::MetricAdjustor::Placement::kRow);
    });
  }

  static ValueDictionary Item(const char* class_name, const GRect& bounds, const ValueDictionary& more = {}) {
    ValueDictionary item{{"className", Value(class_name)},
                         {"bounds", RectToDictionary(bounds)},
                         {"wantsGlobalCoords", 0},
                         {"isEnclosure", 1},
                         {"postConstruct", 0}};
    item.Merge(more);
    return item;
  }

  static Value Compute(const std::string& expression) {
    return Describe("Box(result: " + expression + ");").GetDictionary().Get("result");
  }
};

TEST_F(ItemGeneratorTest, DescribesAWholeWindow) {
  const Value window = Describe(R"(<LOMREANIMATE><LOMDESCRIPTION><![CDATA[
    unused = PropogateAttributes(a: 'font');
    Row(margin: 5, title: 'Save') {
      Box(paneID: '2up ', step: '0.25', type: kKVXFrameType, xml_data: 'more');
      group(margin: 2, font: 2) {
        Box(margin: 3) { Box(); Box(wantsGlobalCoords: true); }
      }
    }]]></LOMDESCRIPTION>
    <EXTRADATA id="more">
      <entries><ENTRYITEM value="1"/></entries>
      <children><OBJECT className="Attachment"/></children>
    </EXTRADATA></LOMREANIMATE>)");

  const ValueDictionary first = Item("Box", {5, 15, 15, 25},
                                     {{"paneID", Value("2up ")},
                                      {"step", 0.25},
                                      {"type", Value(kKVXFrameType)},
                                      {"xml_data", Value("more")},
                                      {"id", Value("more")},
                                      {"entries", ValueList{ValueDictionary{{"value", 1}}}},
                                      {"children", ValueList{ValueDictionary{{"className", Value("Attachment")}}}}});
  const ValueList inner{Item("Box", {3, 3, 13, 13}, {{"font", 2}}),
                        Item("Box", {20, 20, 30, 30}, {{"font", 2}, {"wantsGlobalCoords", 1}})};
  const ValueDictionary second = Item("Box", {17, 7, 33, 33}, {{"font", 2}, {"margin", 3}, {"children", inner}});
  EXPECT_EQ(window, Value(Item("Row", {0, 0, 40, 40},
                               {{"margin", 5}, {"title", Value("Save")}, {"children", ValueList{first, second}}})));
  EXPECT_EQ(GetTitle(window.GetDictionary()).ToNativeString(), "Save");
}

TEST_F(ItemGeneratorTest, PagesAreListsOfItemsInSight) {
  EXPECT_EQ(
      Describe("group(placement: place_offscreen, margin: 1) { Box(); group() { Box(isEnclosure: 0) { Box(); } } }"),
      Value(ValueList{Item("Box", {1, 1, 11, 11}), Item("Box", {0, 0, 10, 10}),
                      Item("Box", {1, 1, 11, 11}, {{"isEnclosure", 0}})}));
  EXPECT_TRUE(Describe("group();").IsVoid());
}

TEST_F(ItemGeneratorTest, AnswersTheFunctionsOfLayouts) {
  const std::pair<const char*, int32_t> kCases[] = {
      {"MaxStringWidth(a: '$$$/Test/Short=&On', b: 'Wide', kvxFont: 2)", TextWidth(ZString(u"Wide"), kKVXPaletteFont)},
      {"MaxStringWidth()", 0},
      {"MaxStaticTextWidth(a: 'any')", kMetricNotSet},
      {"CharConst(a: 'canc')", FourCC("canc")},
      {"CharConst(a: 'ab')", 'a' << 8 | 'b'},
      {"IsEnvironment(os: 'Win2K WinXP', script: 'Roman CJK')", 1},
      {"IsEnvironment(os: 'Win95')", 0},
      {"IsEnvironment(script: 'Roman CJK')", 0},
      {"ToInteger(str: '$$$/Test/Width=340')", 340},
      {"RegisterConstant(name: 'kTest', value: '1200')", 1200},
      {"kTest + 1", 1201},
      {"ItemWidth(class_name: 'Box', width: 7) + ItemHeight(class_name: 'Box')", 17},
      {"ItemWidth(class_name: 'Row')", kMetricNotSet},
      {"Unknown(a: 1)", 0}};
  for (const auto& [expression, result] : kCases) EXPECT_EQ(Compute(expression), Value(result)) << expression;
}

TEST_F(ItemGeneratorTest, ItemsAreAsLargeAsTheirTexts) {
  const int32_t hello = TextWidth(ZString(u"Hello"), kKVXDialogFont), m = TextWidth(ZString(u"M"), kKVXDialogFont);
  const std::pair<std::string, ItemSize> kCases[] = {
      {"KVX_StaticText(title: hello);", {hello, 20}},
      {"KVX_StaticText(title: hello, width: 5, height: 7);", {hello, 7}},
      {"KVX_StaticText(title: 'no key', width: 5, heightInLines: 3);", {5, 62}},
      {"KVX_EditText(title: hello, widthInChars: 4);", {4 * m + 16, 24}},
      {"KVX_CheckboxButton(title: hello);", {hello + 22, 20}},
      {"KVX_GroupBox() { group(width: 1, height: 1); }", {21, 21}},
      {"LKVXItem(kvxItemType: kKVXTextStaticMultiLineType, title: '$$$/Test/Lines=a b Hello^nc', width: 30);",
       {30, 56}}};
  for (const auto& [layout, size] : kCases) {
    const ValueDictionary bounds =
        GetDictionaryProperty(Describe("hello = '$$$/Test/Hello=&Hello';" + layout).GetDictionary(), "bounds");
    EXPECT_EQ((ItemSize{GetIntProperty(bounds, "w"), GetIntProperty(bounds, "h")}), size) << layout;
  }
  EXPECT_THROW(Describe("LKVXItem(kvxItemType: kKVXPictureStaticType, pictureID: 1);"),
               NanoTrellis::AssertionFailedException);
}

}  // namespace
