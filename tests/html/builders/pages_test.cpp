#include <gmock/gmock.h>

#include <random>

#include "html/builders/html_factory.h"
#include "html/builders/tree_passes.h"
#include "html/page/hot_spot_lookups.h"
#include "html/tree/element_names.h"
#include "target_settings/target_settings.h"
#include "tests/html/builders/page_fixture.h"
#include "tests/screenshot.h"

using testing::HasSubstr;
using testing::Not;
using Vireo::Slice;

namespace {

constexpr GRect kTopLeft{0, 0, 300, 200}, kRight{300, 0, 600, 400}, kBottomLeft{0, 200, 300, 400};

std::vector<Slice> MakeRandomSlices(int32_t count) {
  std::minstd_rand random(7);
  std::vector<Slice> slices;
  for (int32_t id = 1; id <= count; id++) {
    int32_t left = int32_t(random() % 560), top = int32_t(random() % 370);
    GRect bounds{left, top, left + 3 + int32_t(random() % 120), top + 3 + int32_t(random() % 90)};
    slices.push_back(MakeUserSlice(id, bounds.Intersection({0, 0, 600, 400})));
    if (id % 2 == 0) slices.back().SetURL(u"#");
    if (id % 3 == 0) slices.back().SetVertAlign(ESliceVertAlign::kBaseline);  // left from a time as text
  }
  return slices;
}

}  // namespace

TEST_F(PageTest, IsTheImageAloneWithoutSlices) {
  EXPECT_EQ(WritePage(), R"(<html>
<head>
<title>page</title>
<meta http-equiv="Content-Type" content="text/html; charset=utf-8">
</head>
<body bgcolor="#FFFFFF" leftmargin="0" topmargin="0" marginwidth="0" marginheight="0">
<!-- Coppice Slices (page.html) -->
<img src="image_1.png" width="600" height="400" alt="">
<!-- End Coppice Slices -->
</body>
</html>)");
  for (const bool use_css : {false, true}) {
    settings_.use_css = use_css;
    WritePage();
    EXPECT_EQ(CountWrongPixels(), 0) << use_css;
  }
}

TEST_F(PageTest, ShowsTheImageBehindAnEmptyBody) {
  OutputSettings output;
  output.background.use_image_as_background = true;
  output.background.color_state = BackgroundColorState::kNone;
  document_.SetOutputSettings(output);
  settings_.include_zero_margins = false;
  EXPECT_EQ(WritePage(), "<html>\n<body background=\"image_1.png\">\n</body>\n</html>");
  settings_.output_xhtml = true;
  WritePage();
  EXPECT_TRUE(Run("xmllint --nonet --noout page.html"));
}

TEST_F(PageTest, NamesABackgroundThatIsNotCopiedFromWhereThePageLies) {
  OutputSettings output;
  output.background.image_path = Make("my paper.gif", "GIF89a").GetUnicodePath();
  document_.SetOutputSettings(output);
  settings_.file_saving.copy_background = false;
  EXPECT_THAT(WritePage(), HasSubstr(" background=\"my%20paper.gif\""));
}

TEST_F(PageTest, SpansRowsInTables) {
  SetSlices({MakeUserSlice(1, kTopLeft), MakeUserSlice(2, kRight), MakeUserSlice(3, kBottomLeft)});
  settings_.include_comments = false;
  std::string page = WritePage({SliceID(1), SliceID(2)});
  EXPECT_EQ(
      page.substr(page.find("<table")),
      R"(<table id="Table_01" width="600" height="400" border="0" cellpadding="0" cellspacing="0" role="presentation" style="table-layout:auto;border-collapse:separate;border-spacing:0px;border:0;max-width:600px;height:auto">
	<tr>
		<td style="padding:0px;border:0;vertical-align:middle">
			<img src="image_1.png" width="300" height="200" alt="" style="display:block;margin:0;padding:0;border:0"></td>
		<td rowspan="2" style="padding:0px;border:0;vertical-align:middle">
			<img src="image_2.png" width="300" height="400" alt="" style="display:block;margin:0;padding:0;border:0"></td>
	</tr>
	<tr>
		<td width="300" height="200" style="padding:0px;border:0;vertical-align:middle">
			<img src="spacer.gif" width="300" height="200" alt="" style="display:block;margin:0;padding:0;border:0;width:300px;height:200px"></td>
	</tr>
</table>
</body>
</html>)");
}

TEST_F(PageTest, PlacesSpacersBySettings) {
  SetSlices({MakeUserSlice(1, kTopLeft), MakeUserSlice(2, kRight), MakeUserSlice(3, kBottomLeft)});
  settings_.include_comments = false;
  settings_.spacers_vertical = SpacerRule::kAlways;
  struct {
    SpacerRule horizontal;
    EmptyCells cells;
    CellSizes sizes;
    const char* first_row;
    const char* last_row;
  } cases[] = {
      {SpacerRule::kAlways, EmptyCells::kSpacerWithImageSize, CellSizes::kAlways,
       R"(width="601" height="401" border="0" cellpadding="0" cellspacing="0" role="presentation" style="table-layout:auto;border-collapse:separate;border-spacing:0px;border:0;max-width:601px;height:auto">
	<tr>
		<td width="300" height="1" style="padding:0px;border:0;vertical-align:middle">
			<img src="spacer.gif" width="300" height="1" alt="" style="display:block;margin:0;padding:0;border:0;width:300px;height:1px"></td>
		<td width="300" height="1" style="padding:0px;border:0;vertical-align:middle">
			<img src="spacer.gif" width="300" height="1" alt="" style="display:block;margin:0;padding:0;border:0;width:300px;height:1px"></td>
		<td width="1" height="1" style="padding:0px;border:0;vertical-align:middle"></td>
	</tr>)",
       R"(		<td width="1" height="200" style="padding:0px;border:0;vertical-align:middle">
			<img src="spacer.gif" width="1" height="200" alt="" style="display:block;margin:0;padding:0;border:0;width:1px;height:200px"></td>
	</tr>
</table>)"},
      {SpacerRule::kAlwaysAtBottom, EmptyCells::kNoWrapWithCellSize, CellSizes::kNever,
       R"(width="600" height="400" border="0" cellpadding="0" cellspacing="0" role="presentation" style="table-layout:auto;border-collapse:separate;border-spacing:0px;border:0;max-width:600px">
	<tr>
		<td style="padding:0px;border:0;vertical-align:middle">
			<img src="image_1.png")",
       R"(	<tr>
		<td width="300" nowrap style="padding:0px;border:0;vertical-align:middle"></td>
		<td width="300" nowrap style="padding:0px;border:0;vertical-align:middle"></td>
		<td style="padding:0px;border:0;vertical-align:middle"></td>
	</tr>
</table>)"},
      {SpacerRule::kNever, EmptyCells::kSpacerWithCellSize, CellSizes::kAutomatic, R"(width="601" height="400")",
       R"(		<td width="1" height="200" style="padding:0px;border:0;vertical-align:middle">
			<img src="spacer.gif" alt="" style="display:block;margin:0;padding:0;border:0"></td>
	</tr>
</table>)"},
  };
  for (const auto& c : cases) {
    settings_.spacers_horizontal = c.horizontal;
    settings_.spacers_empty_cells = c.cells;
    settings_.td_width_height = c.sizes;
    EXPECT_THAT(WritePage(), AllOf(HasSubstr(c.first_row), HasSubstr(c.last_row)));
  }
}

TEST_F(PageTest, StylesLayersBySettings) {
  Slice text = MakeUserSlice(1, kTopLeft, ESliceType::kNoImage);
  text.SetCellText(u"a<b\nc");
  text.SetCellTextIsHTML(false);
  text.SetName(u"IMAGE_1");  // differs from an image's in letter case only
  text.SetHorzAlign(ESliceHorzAlign::kCenter);
  SetSlices({text, MakeUserSlice(2, kRight), MakeUserSlice(3, kBottomLeft, ESliceType::kNoImage)});
  settings_.use_css = true;
  settings_.include_comments = false;
  struct {
    StylesFormat format;
    const char* rule;
    const char* layer;
  } cases[] = {
      {StylesFormat::kById, "\n#image-1_1 {\n\tposition:absolute;\n\tleft:300px;", "<div id=\"image-1_1\">"},
      {StylesFormat::kByClass, "\ndiv.image-1_1 {\n", "<div class=\"image-1_1\">"},
      {StylesFormat::kInline, "</head>",
       "<div style=\"position:absolute; left:300px; top:0px; width:300px; height:400px;\">"},
  };
  for (const auto& c : cases) {
    settings_.styles_format = c.format;
    EXPECT_THAT(WritePage(), AllOf(HasSubstr(c.rule), HasSubstr(c.layer), HasSubstr("a&#60;b<br />\nc")));
  }
  EXPECT_THAT(WritePage(), AllOf(HasSubstr("height:200px; text-align:center;\">a&#60;b"), Not(HasSubstr("top:200px"))));
  settings_.styles_format = StylesFormat::kByClass;
  settings_.tag_case = LetterCase::kUpper;
  settings_.output_xhtml = true;
  WritePage();
  EXPECT_TRUE(Run("xmllint --nonet --xpath 'string(//*[local-name()=\"style\"])' page.html | grep -F div.image"));
}

TEST_F(PageTest, PlacesTextsAtTheTopTheMiddleAndTheBottom) {
  std::vector<Slice> slices;
  for (const ESliceVertAlign alignment : {ESliceVertAlign::kTop, ESliceVertAlign::kMiddle, ESliceVertAlign::kBottom}) {
    const int32_t left = 100 * int32_t(slices.size());
    slices.push_back(MakeUserSlice(int32_t(slices.size()) + 1, {left, 0, left + 100, 300}, ESliceType::kNoImage));
    slices.back().SetCellText(u"<hr style='margin:0; height:20px; border:0'>");
    slices.back().SetVertAlign(alignment);
  }
  SetSlices(slices);
  for (const bool use_css : {false, true}) {
    settings_.use_css = use_css;
    Make("page.html", WritePage() +
                          "<script>document.title = [...document.querySelectorAll('hr')].map(line => "
                          "line.getBoundingClientRect().y)</script>");
    EXPECT_TRUE(
        Run("timeout 60 chromium --headless --no-sandbox --dump-dom \"file://$PWD/page.html\" 2>chromium.log >dom"));
    EXPECT_THAT(Read(FilePath(folder_, "dom")), HasSubstr("<title>0,140,280</title>")) << use_css;
  }
}

TEST_F(PageTest, NamesTablesAtEveryDepth) {
  WithSliceLists tables(true);
  auto make_table = [](int32_t id, const GRect& bounds, const Slice& content) {
    Slice table = MakeUserSlice(id, bounds, ESliceType::kTable);
    table.SetNestedSliceList(MakeList(bounds, {content}));
    return table;
  };
  Slice inner = make_table(2, {300, 0, 600, 200}, MakeUserSlice(3, {400, 0, 500, 100}));
  SetSlices({make_table(1, kRight, inner)});
  for (bool use_css : {false, true}) {
    settings_.use_css = use_css;
    EXPECT_THAT(WritePage(), AllOf(HasSubstr(" id=\"Table_01\""), HasSubstr(" id=\"Table_02\""),
                                   HasSubstr(" id=\"Table_03\""), Not(HasSubstr("id=\"\""))));
  }
}

TEST_F(PageTest, ShowsOverlappingSlicesWithoutGaps) {
  SetSlices(MakeRandomSlices(60));
  for (bool use_css : {false, true}) {
    settings_.use_css = use_css;
    settings_.output_xhtml = !use_css;  // browsers lay out pages with a document type by stricter rules
    const std::string page = WritePage();
    EXPECT_EQ(CountWrongPixels(), 0) << use_css;
    // The strictest rules, and a style sheet as pages have that it is pasted into.
    Make("page.html",
         "<!doctype html><style>table {width:100%; border:1px solid; table-layout:fixed}"
         "table {border-collapse:collapse; border-spacing:2px}"
         "tr {border:1px solid} td {padding:1em; border:1px solid; vertical-align:baseline; background:red}"
         "img {width:auto; max-width:100%; height:auto; margin:2em 0; padding:1em; border:1px solid}</style>" +
             page);
    EXPECT_EQ(CountWrongPixels(), 0) << use_css;
  }
}

TEST_F(PageTest, LayersLetNoGroundShineThroughWhenThePageIsZoomed) {
  SetSlices(MakeRandomSlices(60));
  settings_.use_css = true;
  for (const StylesFormat format : {StylesFormat::kById, StylesFormat::kInline}) {
    settings_.styles_format = format;
    Make("page.html",
         WritePage() + "<style>html {zoom:.9} body {background:#0f0 !important} img {filter:brightness(0)}</style>");
    EXPECT_TRUE(Run(ScreenshotCommand("page.html", 530, 350)));
    EXPECT_TRUE(Run("test $(convert shot.png -format '%[fx:maxima.g]' info:) = 0")) << int(format);
  }
}

TEST_F(PageTest, AnImageKeepsItsSizeInALayerWithAShareOfThePage) {
  Slice slice = MakeUserSlice(1, {0, 0, 30, 30});
  slice.SetPercentWidth(true, 50);
  SetSlices({slice});
  settings_.use_css = true;
  for (const StylesFormat format : {StylesFormat::kById, StylesFormat::kInline}) {
    settings_.styles_format = format;
    Make("page.html", WritePage() + "<script>document.title = document.images[0].width</script>");
    EXPECT_TRUE(
        Run("timeout 60 chromium --headless --no-sandbox --dump-dom \"file://$PWD/page.html\" 2>chromium.log >dom"));
    EXPECT_THAT(Read(FilePath(folder_, "dom")), HasSubstr("<title>30</title>"));
  }
}

TEST_F(PageTest, KeepsTargetsAndHasATitleThatCanBeRead) {
  Slice link = MakeUserSlice(1, kTopLeft);
  link.SetURL(u"a.html");
  link.SetTarget(u"main frame");
  SetSlices({link});
  document_.SetText(DocText::kTitle, u" ");
  settings_.output_xhtml = true;
  EXPECT_THAT(WritePage(), testing::AllOf(HasSubstr("target=\"main frame\""), HasSubstr("<title>page</title>")));
}

TEST_F(PageTest, CallsAPartlyCoveredSliceByItsFirstCell) {
  SetSlices({MakeUserSlice(1, {0, 0, 100, 100}), MakeUserSlice(2, kCanvas)});
  StateImageTable images;
  for (const Slice& cell : document_.GetSliceLists().GetAllCells())
    images[{.slice = cell}].js_name = std::u16string(images.size(), u'x');
  EXPECT_EQ(GetHotSpotScriptName(document_, SliceID(2), images), std::next(images.begin())->second.js_name);
}

TEST_F(PageTest, OfSeveralDocumentsHasTheServersMapOfEach) {
  SetSlices({MakeUserSlice(1, kCanvas)});
  CImageMapList maps;
  maps.AddImageMap(CImageMap::FromShape(GRect{5, 5, 20, 20}));
  document_.SetImageMaps(maps, true);
  settings_.image_map_type = ImageMapType::kServerNcsa;
  const StateImageTable images = {{{.slice = document_.GetSliceLists().GetAllCells().at(0)}, {u"image", u"", u""}}};
  const FilePath path(folder_, "page.html");
  const Vireo::TargetGenerationContext context(document_, path, u"page.html");
  Vireo::CHtmlFactory factory(settings_, u"page.html");
  for (int i = 0; i < 2; ++i) factory.AddTargetPage(context, images, {}, {}, {});
  EXPECT_EQ(factory.GetServerMapText(1), u"rect # 5,5 20,20\n");
  EXPECT_EQ(factory.GetCombinedServerMapText(), u"rect # 5,5 20,20\nrect # 5,5 20,20\n");
}

TEST(TreePasses, FoldALinkIntoTheOneAroundIt) {
  for (const bool has_address : {false, true}) {
    Vireo::UTreeElement outer(Tag::kA);
    outer.SetAttribute(Attribute::kHref, u"outer");
    Vireo::UTreeElement& inner = outer.AppendElement(Tag::kA);
    if (has_address) inner.SetAttribute(Attribute::kHref, u"inner");
    inner.AppendElement(Tag::kImg);
    Vireo::FoldNestedAnchors(outer);
    EXPECT_EQ(outer.FindAttribute(Attribute::kHref)->GetString().UTF16(), has_address ? u"inner" : u"outer");
    ASSERT_EQ(outer.GetChildren().size(), 1u);
    EXPECT_EQ(outer.GetChildren().front().AsElement()->GetName(), Tag::kImg);
  }
}

TEST_F(PageTest, TakesNoHarmFromTexts) {
  const char16_t kHostile[] = u"it's \"--></script></title> \\' & \u65E5\u0003\n";
  Slice link = MakeUserSlice(1, kTopLeft);
  link.SetName(kHostile);
  link.SetURL(u"a.cgi?x=\"><b>&y=1&amp;z");
  link.SetMessage(kHostile);
  link.SetAltTag(kHostile);
  link.SetTarget(u"main");
  Slice text = MakeUserSlice(2, kRight, ESliceType::kNoImage);
  text.SetCellText(u"<b>Tom</b> & Jerry&nbsp;");
  SetSlices({link, text, MakeUserSlice(3, kBottomLeft)});
  document_.SetText(DocText::kTitle, kHostile);
  document_.SetText(DocText::kCopyright, kHostile);
  for (bool use_css : {false, true}) {
    settings_.use_css = use_css;
    settings_.output_xhtml = true;
    WritePage({SliceID(1), SliceID(2)});
    EXPECT_TRUE(
        Run("XML_CATALOG_FILES=/usr/share/xml/w3c-sgml-lib/schema/dtd/catalog.xml "
            "xmllint --nonet --noout --valid page.html"));
  }
  settings_.output_xhtml = false;
  Make("page.html", WritePage() + "<script>document.links[0].onmouseover(); document.title = window.status</script>");
  EXPECT_TRUE(
      Run("timeout 60 chromium --headless --no-sandbox --dump-dom \"file://$PWD/page.html\" 2>chromium.log >dom"));
  EXPECT_THAT(Read(FilePath(folder_, "dom")),
              HasSubstr("<title>it's \"--&gt;&lt;/script&gt;&lt;/title&gt; \\' &amp; \u65E5? </title>"));
}

TEST_F(PageTest, TypedScriptsAndStylesKeepTheirLettersInEveryEncoding) {
  Slice text = MakeUserSlice(1, kTopLeft, ESliceType::kNoImage);
  text.SetCellText(
      uR"(<!-- <script> --><b>Łódź</b>
<style type="text/css">.Łódź:after {content:'日😀1'}</style><i class="Łódź"></i>
<script type="text/javascript">//<![CDATA[
var Łódź = document.querySelector('b').innerText;
document.title = Łódź && Łódź + getComputedStyle(document.querySelector('.Łódź'), ':after').content;
//]]></script>)");
  SetSlices({text});
  settings_.encoding = 28591;
  settings_.output_xhtml = true;
  WritePage();
  EXPECT_TRUE(Run("xmllint --nonet --noout page.html"));
  EXPECT_TRUE(
      Run("timeout 60 chromium --headless --no-sandbox --dump-dom \"file://$PWD/page.html\" 2>chromium.log >dom"));
  EXPECT_THAT(Read(FilePath(folder_, "dom")), HasSubstr("<title>Łódź\"日😀1\"</title>"));
}
