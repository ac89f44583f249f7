#include <gmock/gmock.h>

#include <QAccessible>
#include <QImage>
#include <algorithm>
#include <array>
#include <sstream>

#include "host/window/drawer.h"
#include "host/window/items/item.h"
#include "tests/window/driver/steps.h"
#include "tests/window/layer/bare_dialog.h"

using window::kDrawerSuite;
using window::kImageSuite;
using window::kItemSuite;

namespace {

TEST(UserItem, TracksWhatItsMaskAsksFor) {
  constexpr uint32_t kHover = kKVXMaskMove | kKVXMaskEnter | kKVXMaskLeave;
  // A tracker is written as "item action x,y modifiers character"; item 10 lies below item 11.
  const struct {
    uint32_t mask;
    const char* steps;
    const char* trackers;
  } kCases[] = {
      {kKVXMaskDefault, "click 11 3 4", "11 2 3,4 0 0|11 -2 3,4 0 0|"},
      {kKVXMaskDefault, "drag 11 2 2 -6 2", "11 2 2,2 0 0|11 1 -2,2 0 0|11 1 -6,2 0 0|11 -2 -6,2 0 0|"},
      {kKVXMaskDefault, "double-click 11 1 1", "11 2 1,1 0 0|11 -2 1,1 0 0|11 2 1,1 800 0|11 -2 1,1 800 0|"},
      {kKVXMaskPress, "hold Shift+Alt; click 11 0 0; right-click 11", "11 2 0,0 a0 0|"},
      {kKVXMaskRightPress, "right-click 11 5 5", "11 4 5,5 0 0|"},
      {kHover, "move 11 1 2; hold Ctrl; move 10 0 0", "11 11 1,2 0 0|11 3 1,2 0 0|11 3 1,2 40 0|11 -11 -10,-10 40 0|"},
      {kKVXMaskKey, "click 11 0 0; key Ctrl+A; key Left", "11 -15 0,0 40 41|11 -15 0,0 0 1c|"},
      {0, "click 11 3 4", "10 2 13,14 0 0|10 -2 13,14 0 0|"},
  };
  for (const auto& [mask, steps, trackers] : kCases) {
    BareDialog dialog;
    dialog.Add(10, kKVXUserType, {10, 10, 100, 100});
    kItemSuite.SetActionMask(dialog.Add(11, kKVXUserType, {20, 20, 60, 60}), mask);
    std::ostringstream seen;
    dialog.track = [&](int32_t id, const KVXTracker& tracker) {
      seen << std::dec << id << ' ' << tracker.action << ' ' << tracker.point.x << ',' << tracker.point.y << ' '
           << std::hex << tracker.modifiers << ' ' << tracker.character << '|';
      return true;
    };
    dialog.Drive([&](Driver& user) {
      RunSteps(user, steps, seen);
      user.OnWindowThread([&] { EXPECT_EQ(seen.str(), trackers) << steps; });
    });
  }
}

TEST(UserItem, ShowsPixelsExactlyAndKeepsWhatIsValid) {
  BareDialog dialog;
  const KVXItemHandle item = dialog.Add(10, kKVXUserType, {11, 11, 14, 13});
  uint32_t pixels[2][4] = {{0xFF010203, 0xFFFEFDFC, 0xFF800000}, {0xFF00FF00, 0xFF000000, 0xFF123456}};
  dialog.draw = [&](KVXDrawerHandle drawer) {
    kDrawerSuite.DrawPixels(drawer, reinterpret_cast<uint8_t*>(pixels), sizeof pixels[0], {0, 0, 3, 2});
  };
  dialog.Drive([&](Driver& user) {
    const Snapshot shown = user.Grab(10);
    ASSERT_EQ(shown.width, 3 * shown.scale);
    for (int y = 0; y < shown.height; ++y)
      for (int x = 0; x < shown.width; ++x)
        EXPECT_EQ(shown.At(x, y), pixels[y / shown.scale][x / shown.scale] & 0xFFFFFF);

    user.OnWindowThread([&] {
      pixels[0][0] = pixels[0][1] = 0xFFAAAAAA;
      const KVXRect second = {1, 0, 2, 1};
      kItemSuite.Invalidate(item, &second);
    });
    user.WaitForIdle();
    EXPECT_EQ(user.Grab(10).At(0, 0), 0x010203u);
    EXPECT_EQ(user.Grab(10).At(shown.scale, 0), 0xAAAAAAu);
  });
}

TEST(UserItem, MagnifiesEdgesAndTellsItsTexts) {
  BareDialog dialog;
  kItemSuite.SetMagnification(dialog.Add(10, kKVXUserType, {0, 0, 150, 60}), 1.5);
  dialog.draw = [](KVXDrawerHandle drawer) {
    kDrawerSuite.DrawText(drawer, "4-Up", {20, 30});
    kDrawerSuite.SetColor(drawer, {255, 0, 0});
    kDrawerSuite.MoveOrigin(drawer, {1, 0});
    kDrawerSuite.DrawLine(drawer, {0, 0}, {1, 0});  // units 1 and 2 are pixels 1 to 3
  };
  dialog.Drive([](Driver& user) {
    const Snapshot shown = user.Grab(10);
    for (int x = 0; x < 5; ++x) EXPECT_EQ(shown.At(x * shown.scale, 0) == 0xFF0000, x >= 1 && x <= 3) << x;
    EXPECT_EQ(user.Read("4-Up").id, 10);
  });
}

// As the desktop's screen readers ask for them.
TEST(Accessibility, ItemsSayWhatTheyAreForAndWhatIsChosen) {
  BareDialog dialog;
  const KVXItemHandle tabs = dialog.Add(10, kKVXUserType, {0, 0, 200, 24});
  kItemSuite.SetAccessibleName(tabs, "View");
  int32_t chosen = 0;
  dialog.draw = [&](KVXDrawerHandle drawer) {
    for (const int32_t tab : {1 - chosen, chosen})  // the chosen one last, over its neighbours
      kDrawerSuite.DrawThemed(drawer, kKVXThemedTab, {tab * 100, 0, tab * 100 + 100, 24},
                              tab == chosen ? kKVXStateChosen : 0, tab == 0 ? "Original" : "2-Up");
  };
  dialog.Add(11, kKVXTextStaticType, {0, 30, 60, 54}, "Format:");
  const auto add_popup = [&](int32_t id, KVXRect bounds) {
    const KVXItemHandle popup = dialog.Add(id, kKVXPopupListType, bounds);
    const KVXEntryHandle entry = window::kListSuite.Insert(kItemSuite.GetList(popup), -1);
    window::kListSuite.SetText(entry, "Best");
    window::kListSuite.SetSelected(entry, true);
    return popup;
  };
  add_popup(12, {64, 30, 200, 54});
  kItemSuite.SetTip(add_popup(13, {0, 60, 200, 84}), "Color reduction");
  dialog.Drive([&](Driver& user) {
    const auto ask = [&](int32_t id) {
      std::string answer;
      user.OnWindowThread([&] {
        QWidget* widget = window::Item::From(window::kDialogSuite.FindItem(dialog.handle, id))->widget();
        QAccessibleInterface* item = QAccessible::queryAccessibleInterface(widget);
        answer = (item->text(QAccessible::Name) + '|' + item->text(QAccessible::Description)).toStdString();
        for (const auto& [label, relation] : item->relations(QAccessible::Label))
          answer += " of " + label->text(QAccessible::Name).toStdString();
      });
      return answer;
    };
    user.WaitForIdle();
    EXPECT_EQ(ask(10), "View: Original|Original\n2-Up");
    user.OnWindowThread([&] {
      chosen = 1;
      kItemSuite.Invalidate(tabs, nullptr);
    });
    user.WaitForIdle();
    EXPECT_EQ(ask(10), "View: 2-Up|Original\n2-Up");
    EXPECT_EQ(ask(12), "Best| of Format:");
    EXPECT_EQ(ask(13), "Best|Color reduction");
  });
}

TEST(Drawer, ScalesPicturesEvenlyAndWithoutSeamsAtAFraction) {
  StartWindowModule();
  constexpr int kStripes = 4, kDistance = 3, kWidth = kStripes * kDistance;
  constexpr qreal kRatio = 1.5;
  QImage pixels(kWidth, 2, QImage::Format_ARGB32);
  pixels.fill(Qt::white);
  for (int x = 1; x < kWidth; x += kDistance)
    for (int y = 0; y < 2; ++y) pixels.setPixelColor(x, y, Qt::black);

  const auto draw = [&](std::initializer_list<QRect> parts) {
    QImage picture(int(kWidth * kRatio), 3, QImage::Format_ARGB32_Premultiplied);
    picture.setDevicePixelRatio(kRatio);
    for (const QRect& part : parts) KVXDrawerBody(picture, pixels.rect(), part, 1, 0).DrawPixels(pixels, {});
    return picture;
  };
  const QImage whole = draw({pixels.rect()});
  EXPECT_TRUE(draw({pixels.rect(), {4, 0, 3, 2}}) == whole);
  std::array<int, kStripes> ink = {};
  for (int x = 0; x < whole.width(); ++x) ink[size_t(x / kRatio / kDistance)] += 255 - qRed(whole.pixel(x, 0));
  EXPECT_LT(std::ranges::max(ink), 1.5 * std::ranges::min(ink));
}

TEST(UserItem, MayBeDestroyedWhileItDraws) {
  BareDialog dialog;
  const KVXItemHandle item = dialog.Add(10, kKVXUserType, {0, 0, 20, 20});
  dialog.draw = [&](KVXDrawerHandle drawer) {
    kItemSuite.Destroy(item);
    kDrawerSuite.FillRect(drawer, {0, 0, 20, 20});
  };
  dialog.Drive([](Driver& user) { EXPECT_FALSE(user.Find(10)); });
}

TEST(Image, PaintsBlackSymbolsInTheTextColorAndPicturesAsTheyAre) {
  StartWindowModule();
  const KVXColor text = kDrawerSuite.GetStandardColor(kKVXColorText);
  const struct { uint8_t blue, alpha_beside, shown_blue; } cases[] = {{0, 0, text.blue}, {0, 255, 0}, {200, 0, 200}};
  for (const auto& row : cases) {
    const KVXImageHandle image = kImageSuite.Create(2, 1, true);
    uint8_t* pixel = kImageSuite.GetPixels(image, nullptr);
    pixel[0] = row.blue;
    pixel[3] = 255;
    pixel[7] = row.alpha_beside;
    const KVXIconHandle icon = kImageSuite.MakeIcon(image, 1);
    pixel[0] = 99;
    kDrawerSuite.DrawIcon(kImageSuite.BeginDraw(image), icon, {0, 0});
    kImageSuite.EndDraw(image);
    EXPECT_EQ(pixel[0], row.shown_blue);
    kImageSuite.DestroyIcon(icon);
    kImageSuite.Destroy(image);
  }
  EXPECT_EQ(kImageSuite.Create(0, 5, true), nullptr);
}

}  // namespace
