#include "framework/dialogs/building/dialog_builder.h"

#include <gmock/gmock.h>

#include <filesystem>

#include "foundation/markup/value_markup_reader.h"
#include "tests/framework/dialogs/layout_fixture.h"

namespace {

using DialogBuilderTest = LayoutTest;

Value ReadDescriptions(std::string_view markup) {
  return ReadXMLValue({reinterpret_cast<const uint8_t*>(markup.data()), markup.size()});
}

TEST_F(DialogBuilderTest, SkipsWhatIsFilteredUnknownOrLazy) {
  std::vector<int32_t> made;
  Value held_back;
  RegisterClassCreator("Note", [&](const ValueDictionary& description) -> LayoutObject {
    made.push_back(description.Get("n").GetLong());
    description.Get("lazy_children", held_back);
    return KVXDialogRef();
  });
  BuildFromDescription(ReadDescriptions(R"(<XMLREANIMATE>
    <OBJECT className="Note" n="1" createOnOS="Win2K WinXP"><children><OBJECT className="Note" n="2"/></children></OBJECT>
    <OBJECT className="Note" n="3" createOnOS="Win95"/>
    <OBJECT className="Note" n="4" dontCreateOnOS="WinAll"/>
    <OBJECT className="Unknown"><children><OBJECT className="Note" n="5"/></children></OBJECT>
    <OBJECT className="Note" n="6" lazy_children="true"><children><OBJECT className="Note" n="7"/></children></OBJECT>
  </XMLREANIMATE>)"));
  EXPECT_THAT(made, testing::ElementsAre(1, 2, 6));
  BuildFromDescription(held_back);
  EXPECT_EQ(made.back(), 7);
}

TEST_F(DialogBuilderTest, PagesAreBuiltOnceAndAttachmentsHangOnTheirParent) {
  DefineLayout("Empty.lom", "LDialogBox(width: 200, height: 100);");
  DefineLayout("Page.lom", R"(<LOMREANIMATE>
    <LOMDESCRIPTION>group() { KVX_GroupBox(paneID: 5, xml_data: 'inside'); }</LOMDESCRIPTION>
    <EXTRADATA id="inside"><children>
      <OBJECT className="KVX_StaticText" paneID="6"/>
      <OBJECT className="LItemEnablerAttachment" property="Missing"/>
    </children></EXTRADATA></LOMREANIMATE>)");
  const std::unique_ptr<LKVXWindow> window = LKVXWindow::CreateFromLayout("Empty.lom", true);
  KVXItemRef page;
  BuildLayoutInItemGroup(page, "Page.lom", *window);
  EXPECT_FALSE(window->Item(5).IsEnabled());
  EXPECT_TRUE(window->Item(6).IsEnabled());

  page.Hide();
  EXPECT_FALSE(Driver().Read(6).visible);
  BuildLayoutInItemGroup(page, "Page.lom", *window);
  EXPECT_TRUE(Driver().Read(6).visible);
  EXPECT_EQ(window->GetItems().size(), 3u);
}

TEST_F(DialogBuilderTest, AFailureLeavesNoDialog) {
  DefineLayout("Items.lom", "LDialogBox() { KVX_PushButton(); LKVXItem(kvxItemType: 'no such type'); }");
  DefineLayout("Page.lom", "group() { KVX_PushButton(); }");
  for (const char* name : {"Items.lom", "Page.lom", "Missing.lom", "Missing.xml"}) {
    EXPECT_THROW(LKVXWindow::CreateFromLayout(name, true), NanoTrellis::NullPointerException) << name;
  }
  for (const char* name : {"Items.txt", "Endless.lom"})
    EXPECT_THROW(BuildLayout(name), NanoTrellis::AssertionFailedException) << name;
  EXPECT_THROW(Describe("LDialogBox() { KVX_PushButton() }"), std::logic_error);
  EXPECT_EQ(Driver().CountDialogs(), 0);
}

TEST_F(DialogBuilderTest, MarkupHoldsFinishedDescriptionsOrALayout) {
  for (const char* name : {"Finished.xml", "Wrapped.xml"}) {
    scope.SetValue("Mute", false);
    const auto window = LKVXWindow::CreateFromLayout(name, true);
    Driver user;
    EXPECT_EQ(user.GetTitle(), "Sound") << name;
    user.Click("Mute");
    EXPECT_TRUE(scope.GetBoolean("Mute")) << name;
  }
}

TEST_F(DialogBuilderTest, TheNextRunTakesItsLayoutsFromTheCacheFileUnlessShiftIsHeld) {
  const FilePath file = MakeFilePath(testing::TempDir() + "/dialog_builder_test_cache");
  std::filesystem::remove(file.GetText());
  EXPECT_FALSE(LoadLayoutCache(file));
  LKVXWindow::CreateFromLayout("Wrapped.xml", false);
  const Value description = GetLayoutCache().LookupCachedLayout("Wrapped.xml");
  ASSERT_FALSE(description.IsVoid());
  FlushLayoutCache(file);
  EXPECT_TRUE(GetLayoutCache().LookupCachedLayout("Wrapped.xml").IsVoid());

  EXPECT_TRUE(LoadLayoutCache(file));
  EXPECT_EQ(GetLayoutCache().LookupCachedLayout("Wrapped.xml"), description);
  const auto window = LKVXWindow::CreateFromLayout("Wrapped.xml", true);
  Driver user;
  user.Hold("Shift");
  EXPECT_FALSE(LoadLayoutCache(file));
  user.Hold("");

  SaveLayoutCache(file);
  EXPECT_TRUE(LoadLayoutCache(file));
  std::filesystem::remove(file.GetText());
}

}  // namespace
