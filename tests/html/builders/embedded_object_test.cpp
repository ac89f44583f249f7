#include "html/builders/embedded_object.h"

#include <gmock/gmock.h>

#include "html/tree/element_names.h"
#include "tests/html/builders/page_fixture.h"

namespace {

TEST_F(PageTest, EmbedsObjectsByScript) {
  Vireo::Slice slice = MakeUserSlice(1, {0, 0, 120, 60});
  slice.SetAltTag(u"it's \\ new");
  ScriptFunctionList scripts;
  Vireo::UTreeElement body(Tag::kBody);
  const Vireo::UTreeElement& element =
      Vireo::EmbedObject(body, slice, {u"logo", u"images/logo.svg", u""}, settings_, &scripts);
  EXPECT_EQ(element.FindAttribute(Attribute::kWidth)->GetLong(), 120);
  EXPECT_EQ(element.FindAttribute(Attribute::kPluginsPage), nullptr);
  EXPECT_EQ(*body.GetChildren().back().AsText(), u"</noscript><script type=\"text/javascript\">fn00000()</script>");
  slice.SetAltTag({});
  settings_.always_add_alt_attribute = false;
  Vireo::EmbedObject(body, slice, {u"a", u"a.swf", u""}, settings_, &scripts, {.swf_class_identifier = u"1"});

  const FilePath path = Make("page.js", std::string(5000, 'x'));
  scripts.WriteScriptFile(path, settings_);
  EXPECT_EQ(
      Read(path),
      R"(function fn00000() { document.write( '<embed  width=0120  height=0060  name=logo  src=images/logo.svg  )"
      R"(Alt="it&#39;s \\ new"  type="image/svg+xml"  wmode=transparent  > '); })"
      R"(function fn00001() { document.write( '<object width="0120" height="0060" classid="clsid:1" > )"
      R"(<param name="movie" value="a.swf" > <embed  src=a.swf  width=0120  height=0060  > </embed></object> '); })");
}

}  // namespace
