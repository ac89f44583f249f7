/*
 * Tests the XMP that a document holds about itself, and the helpers that make its texts, dates and
 * fractions. The document tests change the picture, the texts or the properties and then ask
 * GetDocumentXmp or GetDocumentProperty again, since the answer must follow the document's present
 * state. Identifiers and dates have stricter rules: they may change only for the reasons that the
 * tests spell out. The helper tests need no document and compare tables of inputs and results.
 */
#include "metadata/xmp/metadata_holder.h"

#include <gtest/gtest.h>

#include "foundation/files/file_path.h"
#include "imaging/core/image/image.h"
#include "imaging/core/register_core.h"
#include "metadata/fraction_text.h"
#include "metadata/metadata_text.h"
#include "metadata/xmp/xmp_dates.h"
#include "metadata/xmp/xmp_namespaces.h"
#include "tests/source_folder.h"
#include "webdoc/image_doc_data.h"

namespace {

class DocumentXmp : public testing::Test {
 protected:
  static void SetUpTestSuite() { RegisterImagingCore(); }

  DocumentXmp() { document_.SetImage(CImage(100, 80)); }

  CImageDocData document_;
};

}  // namespace

TEST_F(DocumentXmp, StaysUntilThePictureChanges) {
  const XmpObject first = GetDocumentXmp(document_);
  EXPECT_EQ(GetDocumentXmp(document_), first);

  // The copy starts with the metadata of document_. Its new picture must update the size but keep
  // the id, and must not show through in the original, which is compared last.
  CImageDocData copy = document_;
  copy.SetImage(CImage(50, 40));
  const XmpObject changed = GetDocumentXmp(copy);
  EXPECT_EQ(changed.GetText(XmpSchema::kEXIF, "PixelXDimension"), "50");
  EXPECT_EQ(changed.GetText(XmpSchema::kMedia, "DocumentID"), first.GetText(XmpSchema::kMedia, "DocumentID"));
  EXPECT_EQ(GetDocumentXmp(document_), first);
}

TEST_F(DocumentXmp, GivesTheDocumentOnlyTextsThatItHas) {
  document_.SetText(DocText::kTitle, u"page");
  document_.SetText(DocText::kCaption, u"old");
  XmpObject xmp;
  xmp.SetText(XmpSchema::kEditor, "Caption", "new");
  xmp.SetText(XmpSchema::kTIFF, "Make", "camera");
  // The Caption in the XMP replaces the document's caption, but the missing Title does not clear
  // the one that is there.
  SetDocumentXmp(document_, xmp);
  EXPECT_EQ(document_.GetText(DocText::kTitle).UTF8(), "page");
  EXPECT_EQ(document_.GetText(DocText::kCaption).UTF8(), "new");
  EXPECT_EQ(GetDocumentXmp(document_).GetText(XmpSchema::kTIFF, "Make"), "camera");
}

TEST_F(DocumentXmp, OnlyAChangedPictureOrMetadataRenewsTheirDate) {
  const auto get_date = [&](const char* name) { return GetDocumentXmp(document_).GetText(XmpSchema::kBasic, name); };
  // Sets both dates to a value that no clock would give now, so that a renewed date is easy to
  // tell from an old one. Erasing two more properties must not renew ModifyDate, as the next check
  // shows.
  const auto grow_old = [&] {
    ChangeDocumentXmp(document_, {}, [](XmpObject& xmp) {
      for (const char* name : {"MetadataDate", "ModifyDate"}) xmp.SetText(XmpSchema::kBasic, name, "1999");
      xmp.Erase(XmpSchema::kMedia, "DocumentID");
      xmp.Erase(XmpSchema::kTIFF, "BitsPerSample");
    });
  };
  grow_old();
  EXPECT_EQ(get_date("ModifyDate"), "1999");
  // The timestamp equals MetadataDate, so the metadata counts as unchanged and only ModifyDate is
  // renewed.
  SetXmpTimestamp(document_, "1999");
  UpdateTimeStamps(document_);
  EXPECT_EQ(get_date("MetadataDate"), "1999");
  EXPECT_NE(get_date("ModifyDate"), "1999");
  // Now the timestamp differs from the stored 1999, which marks the metadata as changed, and
  // MetadataDate is renewed too.
  SetXmpTimestamp(document_, "1998");
  UpdateTimeStamps(document_);
  EXPECT_NE(get_date("MetadataDate"), "1999");
  grow_old();
  // A new picture renews the date without a call of UpdateTimeStamps.
  document_.SetImage(CImage(50, 40));
  EXPECT_NE(get_date("MetadataDate"), "1999");
}

TEST_F(DocumentXmp, ThePageKeepsItsTitleThroughAllOperations) {
  document_.SetText(DocText::kTitle, u"page");
  document_.SetText(DocText::kFileInfoTitle, u"picture");
  // The questions go to a copy, so document_ enters the operations below without having been asked
  // before.
  CImageDocData copy = document_;
  EXPECT_EQ(GetDocumentProperty(copy, XmpSchema::kEditor, "Title")->text, "page");
  EXPECT_FALSE(HasDocumentProperty(copy, XmpSchema::kEditor, "City"));

  const std::string first_id = GetDocumentXmp(document_).GetText(XmpSchema::kMedia, "DocumentID");
  EXPECT_NE(DeriveDocumentXMP(document_, true).GetText(XmpSchema::kMedia, "DocumentID"), first_id);
  AssignDocumentIdentifiers(document_);
  SetDocumentCreatorTool(document_);
  SetDocumentCreateDateNow(document_);
  SetDocumentCreateDate(document_, MakeFilePath((SourceFolder() / "CMakeLists.txt").string()));
  UpdateTimeStamps(document_);
  // The id from before the operations must end up as the parent, and none of the later steps may
  // replace it.
  EXPECT_EQ(GetDocumentProperty(document_, XmpSchema::kMedia, "DerivedFrom")
                ->fields.GetText(XmpSchema::kResource, "documentID"),
            first_id);
  EXPECT_EQ(GetDocumentProperty(document_, XmpSchema::kEditor, "Title")->text, "picture");
  EXPECT_EQ(document_.GetText(DocText::kTitle).UTF8(), "page");
}

TEST(XmpTexts, AreMadeOfUTF8OrTheWesternCodePage) {
  // Valid UTF-8 stays as it is, and other text is read as the Western code page, where 0x80 is the
  // euro sign. With the flag, an unfinished sequence at the end counts as cut off: 0xE9 opens a
  // sequence of three bytes, so "Caf\xE9" becomes "Caf". 0xFF can never open one, and 0xC3 before
  // Z is broken in the middle, so those two rows give the same either way.
  const struct {
    const char *text, *whole, *when_cut;
  } kCases[] = {
      {"", "", ""},
      {"Gr\u00FCn \U0001F600", "Gr\u00FCn \U0001F600", "Gr\u00FCn \U0001F600"},
      {"Caf\xE9", "Caf\u00E9", "Caf"},
      {"\xC3Z\x80", "\u00C3Z\u20AC", "\u00C3Z\u20AC"},
      {"a\xFF", "a\u00FF", "a\u00FF"},
  };
  for (const auto& [text, whole, when_cut] : kCases) {
    EXPECT_EQ(IsValidUTF8(text), std::string_view(text) == whole) << whole;
    EXPECT_EQ(NativeToUTF8(text), whole);
    EXPECT_EQ(NativeToUTF8(text, true), when_cut);
  }
}

TEST(XmpTexts, ShowTheClockOnTheWall) {
  constexpr int64_t kMoment = 1798327800;  // 2026-12-26 23:30 UTC
  EXPECT_EQ(MakeXmpDate(kMoment, 0), "2026-12-26T23:30:00+00:00");
  // The offset is in seconds and moves the clock as well as the suffix: two hours after 23:30 is
  // 01:30 on the next day.
  EXPECT_EQ(MakeXmpDate(kMoment, 7200), "2026-12-27T01:30:00+02:00");
  EXPECT_EQ(MakeXmpDate(kMoment, -19800), "2026-12-26T18:00:00-05:30");
}

TEST(XmpTexts, ExpressNumbersAsFractions) {
  // The denominator goes up to 10,000 and the fraction is reduced: 118.1100006 gives
  // 1181100/10000, thus 11811/100. For 1e9 the numerator stops at the greatest 32-bit number, and
  // 4294967295/10000 divided by 5 is 858993459/2000.
  const std::pair<double, std::string> cases[] = {{72, "72/1"},       {72.5, "145/2"},
                                                  {300.25, "1201/4"}, {118.1100006, "11811/100"},
                                                  {0, "0/1"},         {1e9, "858993459/2000"}};
  for (const auto& [number, text] : cases) EXPECT_EQ(MakeFractionText(number, 10'000), text);
}
