/*
 * Lays out short view definitions and compares the resulting rectangles as text. A Recorder serves
 * as the generator: the view scope asks it for settings through Define, and hands it each measured
 * and placed view through Generate. Positions count from the nearest enclosing view that isn't a
 * group, and a parent is noted before its children. Broken texts must fail before anything is
 * generated.
 */
#include <gtest/gtest.h>

#include <stdexcept>

#include "framework/layout/view_scope.h"

namespace {

// Notes where the views lie that aren't groups. The whole width of a `label` is its label.
struct Recorder : CGenerator {
  // Setting label_width lets labels in separate rows line up: with widths 40 and 60 both become 60
  // wide, and the views behind them start at 60.
  void Define(std::string_view name, const CExpressionScope& arguments, CExpressionScope& settings) override {
    if (name == "label") settings.SetLong("label_width", arguments.GetLongOr("width", 0));
  }

  Node* Generate(std::string_view name, const CExpressionScope& settings, Node*) override {
    if (name == "group") return nullptr;
    // A setting that was never made shows up as -1, which no expected text contains.
    const auto get = [&](const char* setting) { return std::to_string(settings.GetLongOr(setting, -1)); };
    places += (places.empty() ? "" : " | ") + get("left") + "," + get("top") + " " + get("width") + "x" + get("height");
    return nullptr;
  }

  std::string LayOut(const std::string& text) {
    CExpressViewScope(nullptr, this, nullptr, CExpressViewScope::Constants::kDefined).BuildLayout(text);
    return places;
  }

  std::string places;
};

// Spare room is shared out evenly around the views: heights 20, 30 and 10 with two spacings of 5
// need 70 of 100, so each view gets 10 more, half on either side, and the first starts at 5. A
// proportional view divides the room by the sizes before and after it: of 50 spare pixels, 10 to
// 30 gives 12.5 in front, hence 23. Alone it has nothing to weigh and stays at 0.
TEST(View, IsMeasuredAndPlaced) {
  // In a row, different values of top_inset are levelled: 8 and 3 push the second view down by 5,
  // and the row grows to 25. Offscreen pages share the largest size, 9x7, and lie 10000 lower,
  // plus the margin of 1. A margin of 1 and an outset of 3 don't add up; the larger one counts.
  // gSpace is the spacing where none is given, so 5 + 2 puts the last view at 7.
  const std::pair<const char*, const char*> kCases[] = {
      {"v(spacing: 5) { v(height: 20); v(height: 30); v(height: 10); }", "0,0 0x70 | 0,0 0x20 | 0,25 0x30 | 0,60 0x10"},
      // spare room
      {"group(spacing: 5, height: 100) { v(height: 20); v(height: 30); v(height: 10); }",
       "0,5 0x20 | 0,40 0x30 | 0,85 0x10"},
      {"group(height: 100, margin: 4) { v(height: 20, vertical: align_top); v(height: 10, vertical: align_bottom); }",
       "4,4 0x20 | 4,86 0x10"},
      {"group(placement: place_row, width: 100) { v(width: 10); v(horizontal: align_fill); v(width: 20); }",
       "0,0 10x0 | 10,0 70x0 | 80,0 20x0"},
      {"group(placement: place_row, width: 100) { v(width: 10); v(width: 10, horizontal: align_proportional); v(width: "
       "30); }",
       "0,0 10x0 | 23,0 10x0 | 70,0 30x0"},
      {"group(height: 50) { v(height: 10, vertical: align_proportional); }", "0,0 0x10"},
      // across a column, down a row
      {"group(width: 50, margin_left: 2, margin_right: 6, child_horizontal: align_right) { width = 10;"
       " v(); v(horizontal: align_center); v(horizontal: align_fill); v(horizontal: align_left, inset: 7); }",
       "38,0 10x0 | 20,0 10x0 | 2,0 42x0 | 9,0 10x0"},
      {"group(placement: place_row) { v(height: 30); height = 10; v(); v(vertical: align_bottom); v(vertical: "
       "align_fill); }",
       "0,0 0x30 | 0,10 0x10 | 0,20 0x10 | 0,0 0x30"},
      {"v(placement: place_row, child_vertical: align_top) { v(height: 20, top_inset: 8); v(height: 20, top_inset: 3); "
       "}",
       "0,0 0x25 | 0,0 0x20 | 0,5 0x20"},
      // labels
      {"v() { group(placement: place_row) { label(width: 40); v(width: 30); }"
       " group(placement: place_row) { label(width: 60); v(width: 5); } }",
       "0,0 90x0 | 0,0 60x0 | 60,0 30x0 | 0,0 60x0 | 60,0 5x0"},
      // only the outermost pages are out of sight
      {"group(placement: place_offscreen, margin: 1) { v(width: 5); v(placement: place_offscreen) { v(width: 9, "
       "height: 7); } }",
       "1,10001 9x7 | 1,10001 9x7 | 0,0 9x7"},
      {"group(placement: place_row, reverse: true) { v(width: 1); v(width: 2, top_offset: 3); }", "0,3 2x0 | 2,0 1x0"},
      {"group(margin: 1) { v(outset: 3); }", "3,3 0x0"},
      // a block's variables are seen inside it, a header's arguments aren't
      {"gSpace = 2; group(height: 0, width: 50) { group() { height = 5; v(); } v(); }", "0,0 0x5 | 0,7 0x0"},
      {"step(width: 3);", "0,0 3x0"},
  };
  // Each case needs a new Recorder, because places only grows.
  for (const auto& [text, places] : kCases) EXPECT_EQ(Recorder().LayOut(text), places) << text;
}

TEST(View, ABrokenTextGeneratesNothing) {
  std::string deep;
  // Nesting this deep must be stopped by the depth check, before the recursion uses up the stack.
  for (int i = 0; i < 100'000; ++i) deep += "v(){";
  const std::pair<std::string, std::string> kCases[] = {{"v(); ?", "Warning! (*definition == 0)"},
                                                        {"v() { v(); ", "Warning! (*definition == 0)"},
                                                        {"v(a: 1,);", "Warning! (*definition == 0)"},
                                                        {"v(); v();", "Warning! (viewProxyList->size() == 1)"},
                                                        {"x = 1;", "Warning! (viewProxyList->size() == 1)"},
                                                        {"v(a: 1) { v(b: a); }", "Warning! (variable != NULL)"},
                                                        {deep, "Warning! (depth < kMaxDepth)"}};
  for (const auto& [text, message] : kCases) {
    Recorder recorder;
    try {
      // The failure is recorded only once its message is complete, so an exception from LayOut
      // skips it and goes to the handler.
      ADD_FAILURE() << recorder.LayOut(text);
    } catch (const std::logic_error& failure) {
      EXPECT_EQ(failure.what(), message);
    }
    // Even a text that starts with a valid view, such as "v(); ?", leaves no trace in the
    // generator.
    EXPECT_EQ(recorder.places, "");
  }
}

// The generator may come from the parent scope, but a plain expression scope has none to pass on.
TEST(View, AScopeNeedsAGenerator) {
  const CExpressionScope plain;
  EXPECT_THROW(CExpressViewScope(nullptr, nullptr), std::logic_error);
  EXPECT_THROW(CExpressViewScope(&plain, nullptr), std::logic_error);
}

}  // namespace
