/*
 * Checks how a layout's text is turned into bare definition text plus extra data, and how finished
 * descriptions are kept. Preprocess feeds literal text through PreprocessLayout with a callback
 * that stands for the included files. The cache tests then work on LayoutCache alone, first in
 * memory and then through a file that is written, shortened and loaded again.
 */
#include "framework/layout/layout_document.h"

#include <gmock/gmock.h>

#include <filesystem>

#include "foundation/exceptions.h"
#include "framework/layout/layout_cache.h"
#include "platform/text/text_bytes.h"

namespace {

LayoutDocument Preprocess(std::string_view text) {
  return PreprocessLayout(platform::AsBytes(text), [](std::string_view name) {
    // A text that includes itself twice would expand without end, so the last check of the first
    // test expects an exception.
    return platform::AsBytes(name == "self" ? "#include \"self\" #include \"self\"" : "inner // its comment");
  });
}

TEST(LayoutDocument, LosesCommentsAndGainsWhatItIncludes) {
  const std::pair<const char*, const char*> kCases[] = {{"a // b\r\nc /* // */ d", "a \r\nc  d"},
                                                        {"'a//b'", "'a"},
                                                        {"a /*/ b", "a "},
                                                        {"a #include \"other\" b", "a inner  b"},
                                                        {"#include other", "#include other"},
                                                        {"<LOMREANIMATE></LOMREANIMATE>", ""}};
  for (const auto& [resource, text] : kCases) EXPECT_EQ(Preprocess(resource).text, text);
  EXPECT_THROW(Preprocess("#include \"self\""), NanoTrellis::AssertionFailedException);
}

// Attributes become typed values: "1" a number, "true" a boolean, "data" text. The attributes of
// MORE land beside the id in the outer dictionary, while the entries form a list of their own.
TEST(LayoutDocument, ExtraDataBecomesDictionaries) {
  const LayoutDocument document = Preprocess(R"(<LOMREANIMATE>
    <LOMDESCRIPTION>
      <![CDATA[v(a: (1 < 2), t: '&x');]]></LOMDESCRIPTION>
    <EXTRADATA id="data">
      <entries> <ENTRYITEM value="1"/> <ENTRYITEM separator="true"/> </entries>
      <MORE font="2"/>
    </EXTRADATA>
  </LOMREANIMATE>)");
  EXPECT_EQ(document.text, "v(a: (1 < 2), t: '&x');");
  const ValueList entries{ValueDictionary{{"value", 1}}, ValueDictionary{{"separator", true}}};
  EXPECT_EQ(document.extra_data,
            (std::vector<ValueDictionary>{{{"id", Value("data")}, {"entries", entries}, {"font", 2}}}));
}

TEST(LayoutCache, KeepsWhatAsksForIt) {
  LayoutCache cache;
  cache.CacheLayout(ValueDictionary{{"cacheLayout", true}}, "asks");
  cache.CacheLayout(ValueDictionary(), "silent");
  EXPECT_FALSE(cache.LookupCachedLayout("asks").IsVoid());
  EXPECT_TRUE(cache.LookupCachedLayout("silent").IsVoid());
}

TEST(LayoutCache, OnlyASoundFileWithTheSameStampIsUsed) {
  const FilePath file = MakeFilePath(testing::TempDir() + "/layout_cache_test");
  const Value description = ValueList{ValueDictionary{{"width", 3}}};
  const struct {
    const char* stamp;
    bool may_use;
    // How many bytes are taken off the end of the written file.
    size_t cut;
    bool is_used;
  } kCases[] = {{"en", true, 0, true}, {"de", true, 0, false}, {"en", false, 0, false}, {"en", true, 3, false}};
  for (const auto& [stamp, may_use, cut, is_used] : kCases) {
    LayoutCache cache;
    cache.Load(file, "", false);
    cache.CacheLayout(description, "Page.lom");
    cache.Flush(file, "en");
    std::filesystem::resize_file(file.GetText(), std::filesystem::file_size(file.GetText()) - cut);

    // The same cache loads again, so a refused file must also make it forget the description it
    // still held, and the file is deleted.
    EXPECT_EQ(cache.Load(file, stamp, may_use), is_used);
    EXPECT_EQ(cache.LookupCachedLayout("Page.lom"), is_used ? description : Value());
    EXPECT_EQ(std::filesystem::exists(file.GetText()), is_used);
  }
}

}  // namespace
