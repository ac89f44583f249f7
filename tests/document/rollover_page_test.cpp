// Pages with hot spots and of several layers, saved as a user saves them and tried in a browser.
#include <gmock/gmock.h>

#include <set>

#include "document/image_document.h"
#include "document/target_saver.h"
#include "export/plan/rollover_files.h"
#include "formats/format_helper.h"
#include "framework/core/progress_scope.h"
#include "imaging/core/animation/animation.h"
#include "tests/document/fake_source.h"
#include "tests/foundation/files/test_folder.h"
#include "webdoc/hot_spots/hot_spot_states.h"

using enum EWhichState;
using testing::HasSubstr;
using testing::UnorderedElementsAre;

namespace {

// Holds what would end an attribute, a comment, a script or a string literal if it were written to
// the page without escaping. It serves as alternative text, name, message and link.
const char16_t kHostile[] = u"it's \"--></script> \\' &\n";

// Each state shows a patch of its own.
class StatesSource : public FakeSource {
 public:
  // The patch is stored first, so the size of the list is the number of the new state, counted
  // from 1. That number stands in the frame set's place until WithFrameSets replaces it. Only a
  // custom state has a name, which the page's script turns into ShowState_Big_Red.
  void AddState(Vireo::Rollover& rollover, EWhichState kind, const GRect& patch, std::vector<SliceID> remote = {}) {
    patches_.push_back(patch);
    rollover.AddState({FrameSetID(int32_t(patches_.size())), kind == kCustom ? u"Big Red" : u"", remote, kind});
  }

  // States refer to patches by number, so both go together. A test that clears only the rollovers
  // leaves the patches of the constructor in place, and its first new state is then number 9,
  // which still matches its patch.
  void ForgetStates() {
    patches_.clear();
    slice_rollovers.clear();
    image_map_rollovers.clear();
    image_maps = {};
  }

  // The image draws the IDs of its frame sets by itself: until it is made, states are known by their number.
  Vireo::Rollover WithFrameSets(const Vireo::Rollover& numbered) const {
    // State number n takes the frame set at index n - 1. The image must have been built before, or
    // at() throws.
    Vireo::Rollover rollover;
    for (RolloverState state : numbered.GetStates()) {
      state.frame_set = frame_sets_.at(size_t(state.frame_set.value) - 1);
      rollover.AddState(state);
    }
    return rollover;
  }

  // The image is 100 pixels wide, so layers lie side by side without overlapping: layer 0 starts
  // at x = 0 and layer 2 at x = 200.
  void PrepareLayerExport(const CCSSLayerInfo& layer, CImageDocData&, GRect& bounds, LProgressScope&) override {
    bounds.MoveTo({100 * layer.number, 0});
  }

 private:
  // Puts each patch on a hidden layer of its own, then makes one frame set for each layer in which
  // just that layer is shown. The frame set of the document itself shows no patch, which gives the
  // normal look of the page.
  std::unique_ptr<CImage> BuildImage(ResampleMethod method, LProgressScope& progress) override {
    std::unique_ptr<CImage> image = FakeSource::BuildImage(method, progress);
    std::vector<CLayer*> layers;
    for (const GRect& patch : patches_) {
      const Tamarind::ImageTileArray pixels(patch, image->GetColorSpace(), 0, 255, true);
      layers.push_back(&image->AddLayer(std::make_unique<Tamarind::PixelLayer>(pixels)));
      layers.back()->SetVisible(false);
    }
    Tamarind::Animation& animation = Tamarind::GetAnimation(*image);
    // The image can be built more than once, and IDs of an earlier image would shift the
    // numbering.
    frame_sets_.clear();
    for (CLayer* layer : layers) {
      animation.SetCurrentFrameSet(frame_sets_.emplace_back(animation.DuplicateFrameSet()));
      layer->SetVisible(true);
      // Going back to the document's frame set before the next copy keeps patches from piling up:
      // the third state shows the third patch alone, not the first three.
      animation.SetCurrentFrameSet(kDocumentFrameSet);
    }
    return image;
  }

  std::vector<GRect> patches_;
  std::vector<FrameSetID> frame_sets_;
};

// Saves a page from the source, the slices and the output settings, and runs it in a browser. A
// test changes these members first, then calls Save, which builds a new document each time, and
// then Try, which returns what the page showed as text. Slices get their IDs from their position
// in slices_, counted from 1, so SliceID(3) is "c" at index 2.
class HotSpotPage : public TestFolder {
 protected:
  static void SetUpTestSuite() { RegisterImages(); }

  // Above: "new" and "b", which can be selected, and "c", which the mouse changes from "new". Below: "d" with the maps.
  HotSpotPage() {
    Vireo::Rollover &first = source_.slice_rollovers[SliceID(1)], &second = source_.slice_rollovers[SliceID(2)];
    // The patch runs across the whole upper row, but only slice 3 is listed as remote. So "b" must
    // keep its look although the patch crosses it.
    source_.AddState(first, kOver, {2, 2, 98, 4}, {SliceID(3)});
    source_.AddState(first, kDown, {2, 6, 9, 9});
    source_.AddState(first, kSelected, {2, 12, 9, 15});
    source_.AddState(second, kOver, {32, 20, 39, 23});
    source_.AddState(second, kSelected, {32, 12, 39, 15});
    source_.AddState(second, kCustom, {32, 25, 39, 28});
    AddMap(GRect{5, 35, 25, 55}, u"rect.html");
    AddMap(GEllipse({40, 40, 60, 60}), u"circle.html");
    const ImageMapID polygon = AddMap(GPolygon({{70, 90}, {95, 90}, {95, 50}}), u"a b.html");
    // The states belong to the ID that AddMap returned, so the hot spot is the polygon alone and
    // not the whole slice "d".
    source_.AddState(source_.image_map_rollovers[polygon], kOver, {80, 80, 90, 90});
    source_.AddState(source_.image_map_rollovers[polygon], kSelected, {90, 70, 93, 80});
  }

  template <class Shape>
  ImageMapID AddMap(const Shape& shape, const char16_t* url) {
    CImageMap map = CImageMap::FromShape(shape);
    map.url = url;
    map.alt_tag = map.name = kHostile;
    return source_.image_maps.AddImageMap(map);
  }

  // Loads a new document, fills it from the members and saves it as page.html with its images. The
  // change runs last before saving, so it can override what was set here, such as the format or
  // the choice of what to save.
  bool Save(const std::function<void(CImageDocument&)>& change = {}, Vireo::TargetSaverUIHook* hook = nullptr) {
    source_.records.clear();
    CImageDocument document(source_);
    LProgressScope loading, saving;
    // Loading comes before the rollovers are set, because the frame sets that WithFrameSets looks
    // up exist only once the image is built.
    document.ReloadFromHost(loading, true);
    Vireo::SliceList slices = document.GetSliceLists();
    int32_t id = 0;
    for (const auto& [name, bounds] : slices_) {
      Vireo::Slice slice = MakeSlice(++id, 1, bounds);
      slice.SetName(name);
      slice.SetMessage(id == 1 ? kHostile : u"");
      slices.AddSlice(slice);
    }
    document.SetSliceLists(slices);
    for (const auto& [slice, rollover] : source_.slice_rollovers)
      document.GetDocData().SetRollover(slice, source_.WithFrameSets(rollover));
    for (const auto& [map, rollover] : source_.image_map_rollovers)
      document.GetDocData().SetRollover(map, source_.WithFrameSets(rollover));
    document.SetOptimizationSettings(COptimizationSettings(MakeDefaultSettings(FileFormat::kPNG24)));
    document.GetDocData().SetOutputSettings(output_);
    document.SetSaveChoices({.html = true, .images = true});
    if (change) change(document);
    return SaveTargets(document, FilePath(folder_, "page.html"), saving, {}, hook);
  }

  bool Run(const std::string& command) { return system(("cd '" + folder_.GetText() + "' && " + command).c_str()) == 0; }
  std::string ReadPage(const std::string& name = "page.html") { return Read(FilePath(folder_, name)); }
  // Checks the page against its DTD. The catalog finds the DTD on this machine, and --nonet keeps
  // xmllint from fetching it, so both the tool and the catalog have to be installed.
  bool IsValid() {
    return Run(
        "XML_CATALOG_FILES=/usr/share/xml/w3c-sgml-lib/schema/dtd/catalog.xml xmllint --nonet --noout --valid "
        "page.html");
  }

  // What the steps say once the page has loaded, and every error of a script or an image. XHTML is read as XML.
  std::string Try(const std::string& steps, const std::string& page = "page.html") {
    const std::string file = output_.html.output_xhtml ? "try.xhtml" : "try.html", head = "<head>";
    std::string text = ReadPage(page);
    // The script goes in right after the head tag, ahead of the page's own scripts, so its error
    // listener is there before they run. The listener captures, since a failed image load doesn't
    // bubble. The timeout lets the page's own load handlers finish before the steps begin.
    text.insert(text.find(head) + head.size(), R"(<script>//<![CDATA[
      var said = [], say = text => { said.push(text); document.title = '[' + said.join('|') + ']'; };
      addEventListener('error', event => say('ERROR ' + (event.message || event.target.src)), true);
      var at = (x, y) => document.elementFromPoint(x, y).closest('a, area, img');
      var mouse = (what, x, y) => (at(x, y).closest('a, area') || at(x, y)).dispatchEvent(new MouseEvent('mouse' + what));
      var look = () => say([...document.querySelectorAll('img')].map(image => image.src.match(/[^/]*(?=\....$)/)[0]).join(' '));
      addEventListener('load', () => setTimeout(() => {)" +
                                                   steps + "}));//]]>\n</script>");
    Make(file, text);
    EXPECT_TRUE(
        Run("timeout 90 chromium --headless --no-sandbox --user-data-dir=profile --virtual-time-budget=5000 "
            "--dump-dom \"file://$PWD/" +
            file + "\" 2>chromium.log >dom"));
    const std::string dom = ReadPage("dom");
    // The 8 is the length of "<title>[", so the text starts after the bracket.
    const size_t begin = dom.find("<title>[") + 8;
    return dom.substr(begin, dom.find("]</title>") - begin);
  }

  // Try leaves its own files in the same folder, such as the copy of the page, the log and the
  // browser's profile. Call this before Try when the exact set of files matters.
  std::set<std::string> ListFiles() const {
    std::set<std::string> names;
    for (const auto& entry : std::filesystem::recursive_directory_iterator(folder_.GetText()))
      if (entry.is_regular_file()) names.insert(entry.path().lexically_relative(folder_.GetText()));
    return names;
  }

  StatesSource source_;
  OutputSettings output_;
  std::vector<std::pair<const char16_t*, GRect>> slices_ = {
      {u"new", {0, 0, 30, 30}}, {u"b", {30, 0, 60, 30}}, {u"c", {60, 0, 100, 30}}, {u"d", {0, 30, 100, 100}}};
};

TEST_F(HotSpotPage, FollowsTheMouse) {
  using enum EFileNameComponent;
  // These names hold the state but not the slice that caused it, so "c" changed from "new" is
  // c-over here. With the default names it is c-new_over.
  output_.html.file_saving.image_names = {kSliceName, kHyphen, kRolloverState, kLowerExtension};
  for (int kind = 0; kind < 4; ++kind) {
    SCOPED_TRACE(kind);
    // The four rounds pair CSS and XHTML in every way: 0 has neither, 1 has CSS, 2 has XHTML and 3
    // has both. The map location goes through 0, 1, 2 and 0 again.
    output_.html.use_css = kind & 1;
    output_.html.output_xhtml = kind & 2;
    output_.html.image_map_location = ImageMapLocation(kind % 3);
    Save();
    EXPECT_TRUE(!output_.html.output_xhtml || IsValid());
    // The point (41, 41) lies in the square around the circle but about 12.7 from its center,
    // beyond the radius of 10. It therefore has no link, and the list ends with a bare comma.
    // Later, releasing the mouse on "b" selects it, and releasing it on the polygon hands the
    // selection to "d". The custom state then changes "b" without ending that selection.
    EXPECT_EQ(Try(R"(
      say([[10, 40], [50, 50], [90, 85], [41, 41]].map(point => at(...point).getAttribute('href')));
      mouse('over', 9, 9); look(); mouse('down', 9, 9); look(); mouse('out', 9, 9); look();
      mouse('up', 40, 9); mouse('out', 40, 9); look();
      mouse('over', 9, 9); look(); mouse('out', 9, 9); look();
      mouse('up', 90, 85); mouse('out', 90, 85); look();
      ShowState_Big_Red(); look();)"),
              "rect.html,circle.html,a b.html,"
              "|new-over b c-over d|new-down b c d|new b c d"
              "|new b-sel c d"
              "|new-over b-sel c-over d|new b-sel c d"
              "|new b c d-sel"
              "|new b-Big-Red c d-sel");
  }
}

// Where two hot spots meet, each look lasts as long as it should, and no longer.
TEST_F(HotSpotPage, EveryLookEndsInItsTime) {
  using enum EFileNameComponent;
  output_.html.file_saving.image_names = {kSliceName, kHyphen, kRolloverState, kLowerExtension};
  slices_[0].first = u"a";
  const SliceID a(1), b(2), c(3), d(4);
  const auto add = [&](SliceID slice, EWhichState kind, const GRect& patch, std::vector<SliceID> remote = {}) {
    source_.AddState(source_.slice_rollovers[slice], kind, patch, std::move(remote));
  };
  // States are added by a function and not stored in the row, because the loop has to forget those
  // of the row before first. A row names the page to open when it isn't the main one.
  const struct {
    const char* what;
    std::function<void()> add_states;
    const char* steps;
    const char* looks;
    const char* page = "page.html";
  } cases[] = {
      {"over a while a hot spot is selected that it doesn't meet",
       [&] {
         // The selected state of b changes c as well, but d is the one selected here. So c must
         // show its plain over look and no mix with b.
         add(a, kOver, {2, 2, 98, 4}, {c}), add(b, kSelected, {32, 12, 98, 15}, {c}), add(d, kSelected, {2, 40, 9, 45});
       },
       "mouse('up', 50, 60); mouse('out', 50, 60); mouse('over', 9, 9); look();", "a-over b c-over d-sel"},
      {"past a, which changes the selected b",
       [&] {
         // The over state of a replaces the look of b for a while. When the mouse leaves, b must
         // go back to its selected look and not to its normal one.
         add(a, kOver, {2, 2, 58, 4}, {b}), add(b, kSelected, {32, 12, 39, 15});
       },
       "mouse('up', 40, 9); mouse('out', 40, 9); mouse('over', 9, 9); mouse('out', 9, 9); look();", "a b-sel c d"},
      {"past c, which changes b, where the selected a shows too",
       [&] {
         // The patch of a reaches into b up to x = 58, though a doesn't list b. While a is
         // selected and the mouse is over c, b needs an image of its own for both states, named
         // b-overasel.
         add(a, kSelected, {2, 12, 58, 15}), add(b, kSelected, {32, 20, 39, 23}), add(c, kOver, {32, 2, 98, 4}, {b});
       },
       "mouse('up', 9, 9); mouse('over', 90, 9); look();", "a-sel b-overasel c-over d"},
      {"out of a, whose last state changes less",
       [&] {
         // Leaving shows the out state of a, which doesn't list c. The change that the over state
         // made to c still has to be undone.
         add(a, kOver, {2, 2, 98, 4}, {c}), add(a, kOut, {2, 20, 9, 23});
       },
       "mouse('over', 9, 9); look(); mouse('out', 9, 9); look();", "a-over b c-over d|a-out b c d"},
      {"a click while an image map is selected",
       [&] {
         add(a, kSelected, {2, 12, 9, 15});
         const ImageMapID map = AddMap(GRect{70, 70, 99, 99}, u"");
         // Slices and image maps share one selection, so a click on the slice a must also reset
         // the d that the map had changed.
         source_.AddState(source_.image_map_rollovers[map], kSelected, {80, 80, 90, 90});
       },
       "mouse('up', 90, 90); mouse('out', 90, 90); look(); mouse('up', 9, 9); look();", "a b c d-sel|a-sel b c d"},
      {"a press on a page of its own for the selected b",
       [&] {
         // The page b.html opens with b selected. Pressing a there must change c, which its over
         // state leaves alone, and keep b selected even though the patch crosses it.
         add(a, kOver, {2, 2, 9, 4}), add(a, kDown, {2, 6, 98, 9}, {c}), add(b, kSelected, {32, 12, 39, 15});
         output_.html.file_saving.output_multiple_files = true;
       },
       "mouse('over', 9, 9); mouse('down', 9, 9); look();", "a-down b-sel c-down d", "b.html"},
      {"a click without a look of its own",
       [&] {
         // No selected state exists for a, so after the click it returns to its over look, as the
         // mouse is still there.
         add(a, kOver, {2, 2, 9, 4}), add(a, kDown, {2, 6, 9, 9}), add(b, kSelected, {32, 12, 39, 15});
       },
       "mouse('over', 9, 9); mouse('down', 9, 9); look(); mouse('up', 9, 9); look();", "a-down b c d|a-over b c d"},
      {"over while another hot spot is selected, where a slice lies on what changes",
       [&] {
         add(a, kOver, {2, 2, 98, 69}, {d}), add(b, kSelected, {32, 12, 39, 15}, {d});
         // Slice e lies on d, and the patch, which ends at y = 69, covers part of it. Its image
         // has to change too, though the state lists only d. The loop doesn't restore slices_, so
         // this row has to stay last.
         slices_.push_back({u"e", {40, 50, 60, 70}});
       },
       "mouse('up', 40, 9); mouse('over', 9, 9); say([...document.images].some(image => /e-over/.test(image.src)));",
       "true"},
  };
  for (const auto& row : cases) {
    SCOPED_TRACE(row.what);
    // Old states must be gone before the row adds its own. The setting for several files is reset
    // as well, since one row turns it on.
    source_.ForgetStates();
    output_.html.file_saving.output_multiple_files = false;
    row.add_states();
    Save();
    EXPECT_EQ(Try(row.steps, row.page), row.looks);
  }
}

TEST_F(HotSpotPage, SwapsWithoutSelectedStates) {
  // Takes away the selected states of the polygon, of slice 2 and of slice 1, so that none is left
  // and no image for one is written.
  source_.image_map_rollovers.clear();
  source_.slice_rollovers.erase(SliceID(2));
  source_.slice_rollovers[SliceID(1)].SetStateKind(kSelected, kNoFrameSet);
  Save();
  EXPECT_THAT(ListFiles(),
              UnorderedElementsAre("page.html", "images/new.png", "images/new-over.png", "images/new-down.png",
                                   "images/b.png", "images/c.png", "images/c-new_over.png", "images/d.png"));
  EXPECT_EQ(Try("mouse('over', 9, 9); look(); mouse('out', 9, 9); look();"
                "at(9, 9).closest('a').click(); say(/#/.test(location));"),  // a link to "#" would scroll to the top
            "new-over b c-new_over d|new b c d|false");
}

// A browser's window already has location and Array, and its image collection has item. Scripts
// that used the bare slice names as globals or looked images up by them would meet those instead
// of the page's images.
TEST_F(HotSpotPage, SwapsImagesThatAreCalledLikePartsOfTheBrowser) {
  slices_[0].first = u"location";
  slices_[1].first = u"item";
  slices_[2].first = u"Array";
  for (const bool use_css : {false, true}) {
    output_.html.use_css = use_css;
    Save();
    EXPECT_EQ(Try("mouse('over', 9, 9); look(); mouse('out', 9, 9); mouse('over', 40, 9); look();"),
              "location-over item Array-location_over d|location item-over Array d");
  }
}

// Looks for a preloaded Image whose address is exactly the one now shown. The spaces in the name
// would tell if preloading and swapping wrote the address differently, in which case the browser
// would load the file again.
TEST_F(HotSpotPage, LoadsEveryLookOnce) {
  slices_[0].first = u"new - and good";
  Save();
  EXPECT_EQ(Try("mouse('over', 9, 9); say(Object.values(window).some("
                "loaded => loaded instanceof Image && loaded.src == document.images[0].src))"),
            "true");
}

TEST_F(HotSpotPage, SharesFilesBetweenStatesThatLookAlike) {
  source_.image_map_rollovers.clear();
  source_.slice_rollovers.clear();
  Vireo::Rollover& rollover = source_.slice_rollovers[SliceID(1)];
  source_.AddState(rollover, kOver, {2, 2, 9, 9});
  // Slice 3 is listed, but the patch lies wholly within slice 1. Its look stays the normal one and
  // needs no second file.
  source_.AddState(rollover, kDown, {2, 2, 9, 9}, {SliceID(3)});
  source_.AddState(rollover, kOut, {2, 90, 9, 99}, {SliceID(3), SliceID(2)});  // in none of them
  slices_[0].first = u"a name that some systems cut off";
  struct : Vireo::TargetSaverUIHook {
    void DidPlanFiles(const OutputFilePlan& plan, const HTMLSettings&) override { is_long = plan.HasLongFileNames(); }
    bool is_long = false;
  } hook;
  Save(
      [](CImageDocument& document) {
        const CImageDocData& data = document.GetDocData();
        const std::vector<Vireo::Slice> cells = data.GetSliceLists().GetAllCells();
        std::vector<const Vireo::Slice*> cover;
        // Both the down and the out state list slice 3, yet it is expected once, in the order of
        // first mention. The result points into cells, so cells has to outlive it.
        AddRemoteSliceCoverAllStates(data, cells, data.GetRollover(SliceID(1)), cover);
        EXPECT_EQ(cover, (std::vector{&cells[2], &cells[1]}));
        EXPECT_EQ(FindHotSpotOfRollover(data, data.GetRollover(SliceID(1))), SliceID(1));
      },
      &hook);
  EXPECT_TRUE(hook.is_long);
  // One page, four normal images and a single extra one, which the over and down states share.
  EXPECT_EQ(ListFiles().size(), 1 + slices_.size() + 1);
  // The pattern must match just the two images of the first slice. They differ in the patch from 2
  // to 9 both ways, which is 7 times 7 or 49 pixels. ImageMagick writes this count to stderr,
  // hence the redirection.
  EXPECT_TRUE(Run("test $(compare -metric AE images/a-*.png null: 2>&1) = 49"));
}

// The slices have names that the scripts use too.
TEST_F(HotSpotPage, OpensWithTheDefaultHotSpotSelected) {
  source_.image_map_rollovers.clear();
  slices_[0].first = u"selected";
  slices_[1].first = u"images";
  slices_[2].first = u"window";
  output_.html.use_css = true;
  // The first look is taken before any mouse event, so "images" has to be selected from the start.
  // Moving over the first slice keeps that selection, and a click there takes it over.
  Save([](CImageDocument& document) { document.GetDocData().SetDefaultSelectedHotSpot(SliceID(2)); });
  EXPECT_EQ(
      Try(R"(
    look(); mouse('over', 9, 9); look(); mouse('up', 9, 9); mouse('out', 9, 9); look();)",
          "selected.html"),
      "selected images-sel window d|selected-over images-sel window-selected_over d|selected-sel images window d");
}

// The writer puts out a fixed drawing, so the test depends on the registration alone. The page
// must show the file through an embed element, with the space of the folder escaped in the address
// but kept on disk.
TEST_F(HotSpotPage, EmbedsARegisteredVectorFormat) {
  struct Square : CFileFormat {
    void WriteImage(const CImage&, SWriteStream& stream, LProgressScope&, std::string_view) override {
      stream.WriteCString("<svg xmlns='http://www.w3.org/2000/svg'><rect width='9' height='9'/></svg>");
    }
  };
  RegisterFormatHelper(FileFormat::kSVG,
                       {.description = {"$$$/Format/SVG=SVG", u"svg", u"svg", "image/svg+xml", 0, std::endian::big},
                        .create_writer = [](auto&&...) { return std::make_unique<Square>(); }});
  source_.slice_rollovers.clear();
  source_.image_map_rollovers.clear();
  slices_ = {{u"all", {0, 0, 100, 100}}};
  output_.html.file_saving.image_subfolder_name = u"a b/c";
  Save([](CImageDocument& document) {
    document.SetOptimizationSettings(COptimizationSettings(MakeDefaultSettings(FileFormat::kSVG)));
  });
  EXPECT_THAT(ListFiles(), UnorderedElementsAre("page.html", "a b/c/page.js", "a b/c/page.svg"));
  EXPECT_EQ(Try("say([...document.embeds].map(embed => embed.getAttribute('src')))"), "a%20b/c/page.svg");
  EXPECT_EQ(MakeFormatExtension(FileFormat::kSWF, false), u"");
}

TEST_F(HotSpotPage, TellsTheSizeOfAFileBeforeItIsWritten) {
  int64_t size = 0;
  Save([&](CImageDocument& document) {
    // Asked inside the change, before anything is written, and compared afterwards with the file
    // on disk.
    size = document.GetOptimizedFileSize(document.GetOptimizationSettings(), SliceID(2));
  });
  EXPECT_EQ(size, int64_t(std::filesystem::file_size(folder_.GetText() + "images/b.png")));
}

TEST_F(HotSpotPage, TakesNoHarmFromLinksOfMaps) {
  CImageMap map = CImageMap::FromShape(GRect{0, 90, 9, 99});
  map.url = kHostile;
  map.target = u"main \"frame>";
  source_.image_maps.AddImageMap(map);
  Save();
  // The expression gives the length of the link only if the target came through intact. An equal
  // length means that no character of the link was lost or left escaped; the 1 taken off is the
  // terminating zero.
  EXPECT_EQ(Try("say(at(5, 95).target == 'main \"frame>' && at(5, 95).getAttribute('href').length)"),
            std::to_string(std::size(kHostile) - 1));
}

TEST_F(HotSpotPage, HasAPageForEachSelectedState) {
  source_.image_map_rollovers.clear();
  // The page for this slice would be called page.html, which the main page already has, so it
  // becomes page-01.html.
  slices_[1].first = u"page";
  output_.html.file_saving.output_multiple_files = true;
  Save();
  EXPECT_THAT(ListFiles(), testing::IsSupersetOf({"page.html", "new.html", "page-01.html"}));
  EXPECT_EQ(Try("look(); mouse('over', 9, 9); look(); mouse('out', 9, 9); look();", "page-01.html"),
            "new page-sel c d|new-over page-sel c-new_over d|new page-sel c d");
}

TEST_F(HotSpotPage, WritesTheServersMap) {
  source_.slice_rollovers.clear();
  source_.image_map_rollovers.clear();
  slices_ = {{u"all", {0, 0, 100, 100}}};
  output_.html.line_endings = LineEndings::kUnix;
  output_.html.image_map_type = ImageMapType::kServerNcsa;
  Save();
  // The map added last comes first. The ellipse from 40 to 60 is written as its center 50,50 and
  // radius 10, and the space in the link is escaped.
  EXPECT_EQ(ReadPage("page.map"),
            "poly a%20b.html 70,90 95,90 95,50 \ncircle circle.html 50,50 10\nrect rect.html 5,35 25,55\n");
  // The only link is the one around the image, which shows that no client-side areas were written.
  EXPECT_EQ(Try("say(document.links.length + at(9, 40).parentNode.getAttribute('href') + at(9, 40).isMap)"),
            "1page.maptrue");
  output_.html.image_map_type = ImageMapType::kClientAndCern;
  Save();
  EXPECT_EQ(ReadPage("page.map"),
            "polygon (70,90) (95,90) (95,50) a%20b.html\ncircle (50,50) 10 circle.html\nrectangle (5,35) (25,55) "
            "rect.html\n");
  EXPECT_THAT(ReadPage(), HasSubstr("coords=\"70,90, 95,90, 95,50\""));

  source_.image_maps = {};
  // Lies wholly to the right of the 100 pixel wide image, so the map file must leave it out.
  AddMap(GRect{200, 0, 300, 50}, u"off the page");
  AddMap(GRect{5, 35, 25, 55}, u"b.html");
  Save();
  EXPECT_EQ(ReadPage("page.map"), "rectangle (5,35) (25,55) b.html\n");
}

// The IDs of combined looks are drawn anew for each save, and the page that was saved before must still fit.
TEST_F(HotSpotPage, FilesOfEqualNamesKeepTheirNumbersInTheNextSave) {
  // All images get the same base name, so only the added numbers tell them apart.
  output_.html.file_saving.image_names = {EFileNameComponent::kDocName, EFileNameComponent::kLowerExtension};
  Save();
  EXPECT_GT(ListFiles().size(), 10u);
  EXPECT_TRUE(Run("mv images first"));
  // Saves the images alone. Afterwards diff compares names and contents, so two files that swapped
  // their numbers would be noticed.
  Save([](CImageDocument& document) { document.SetSaveChoices({.html = false, .images = true}); });
  EXPECT_TRUE(Run("diff -rq first images"));
}

TEST_F(HotSpotPage, CancelledByTheHookWritesNothing) {
  struct : Vireo::TargetSaverUIHook {
    // The exception has to pass through Save to the test. The empty folder shows that not even the
    // page was written before this call.
    void WillWriteImages(const OutputFilePlan::Files&) override { throw CancelException(); }
  } hook;
  EXPECT_THROW(Save({}, &hook), CancelException);
  EXPECT_TRUE(std::filesystem::is_empty(folder_.GetText()));
}

TEST_F(HotSpotPage, PlacesLayersInOnePage) {
  source_.slice_rollovers.erase(SliceID(2));
  source_.image_map_rollovers.clear();
  output_.html.use_css = output_.html.output_xhtml = true;
  const auto use_layers = [](CImageDocument& document) {
    // Layer 1 is switched off, so two layers of four slices give eight images, those of layer 2
    // moved right by 200.
    document.GetCSSLayersSettings() = {true, {{0, "a", true}, {1, "off", false}, {2, "c", true}}};
  };
  Save([&](CImageDocument& document) {
    use_layers(document);
    document.SetSaveChoices({.html = true, .images = false});
  });
  EXPECT_THAT(ListFiles(), UnorderedElementsAre("page.html"));
  Save(use_layers);
  EXPECT_TRUE(IsValid());
  // Eight different addresses mean that the layers share no files. The mouse at x = 209 is over
  // the first slice of layer 2, so only images 5 and 7, its "new" and "c", may change.
  EXPECT_EQ(Try(R"(
    say([...document.images].map(image => image.getBoundingClientRect().x));
    say(new Set([...document.images].map(image => image.src)).size);
    mouse('over', 209, 9); say([...document.images].map(image => +/over/.test(image.src)).join(''));)"),
            "0,30,60,0,200,230,260,200|8|00001010");
}

TEST_F(HotSpotPage, EachLayerHasAMapFileForTheServer) {
  source_.slice_rollovers.clear();
  source_.image_map_rollovers.clear();
  slices_ = {{u"all", {0, 0, 100, 100}}};
  output_.html.image_map_type = ImageMapType::kServerNcsa;
  Save([](CImageDocument& document) { document.GetCSSLayersSettings() = {true, {{0, "a", true}, {2, "c", true}}}; });
  EXPECT_EQ(Try("say([...document.images].map(image => image.parentNode.getAttribute('href')))"),
            "page.map,page.2.map");
  EXPECT_THAT(ReadPage("page.map"), HasSubstr("circle circle.html 50,50 10"));
  // The map files are equal although the second layer lies 200 further right, because coordinates
  // count from the corner of the clicked image.
  EXPECT_EQ(ReadPage("page.2.map"), ReadPage("page.map"));
}

// The page's scripts know one selected hot spot, which several layers can't share.
TEST_F(HotSpotPage, OnlyASingleLayerOpensWithAHotSpotSelected) {
  output_.html.use_css = true;
  source_.image_map_rollovers.clear();
  for (const bool has_several : {false, true}) {
    Save([=](CImageDocument& document) {
      document.GetDocData().SetDefaultSelectedHotSpot(SliceID(2));
      // The flag decides whether the second layer takes part. One layer gives four images with "b"
      // selected throughout, and two layers give eight of which none is ever selected.
      document.GetCSSLayersSettings() = {true, {{0, "a", true}, {2, "c", has_several}}};
    });
    EXPECT_EQ(Try(R"(
                const sel = () => say([...document.images].map(image => +/b-sel/.test(image.src)).join(''));
                sel(); mouse('over', 40, 9); mouse('out', 40, 9); sel(); mouse('over', 9, 9); sel();)"),
              has_several ? "00000000|00000000|00000000" : "0100|0100|0100");
  }
}

}  // namespace
