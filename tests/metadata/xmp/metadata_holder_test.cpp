#include "metadata/xmp/metadata_holder.h"

#include <gtest/gtest.h>

#include "imaging/core/image/image.h"
#include "imaging/core/register_core.h"
#include "metadata/fraction_text.h"
#include "metadata/xmp/xmp_dates.h"
#include "metadata/xmp/xmp_namespaces.h"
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
  SetDocumentXmp(document_, xmp);
  EXPECT_EQ(document_.GetText(DocText::kTitle).UTF8(), "page");
  EXPECT_EQ(document_.GetText(DocText::kCaption).UTF8(), "new");
  EXPECT_EQ(GetDocumentXmp(document_).GetText(XmpSchema::kTIFF, "Make"), "camera");
}

TEST(XmpTexts, ShowTheClockOnTheWall) {
  constexpr int64_t kMoment = 1798327800;  // 2026-12-26 23:30 UTC
  EXPECT_EQ(MakeXmpDate(kMoment, 0), "2026-12-26T23:30:00+00:00");
  EXPECT_EQ(MakeXmpDate(kMoment, 7200), "2026-12-27T01:30:00+02:00");
  EXPECT_EQ(MakeXmpDate(kMoment, -19800), "2026-12-26T18:00:00-05:30");
}

TEST(XmpTexts, ExpressNumbersAsFractions) {
  const std::pair<double, std::string> cases[] = {{72, "72/1"},       {72.5, "145/2"},
                                                  {300.25, "1201/4"}, {118.1100006, "11811/100"},
                                                  {0, "0/1"},         {1e9, "858993459/2000"}};
  for (const auto& [number, text] : cases) EXPECT_EQ(MakeFractionText(number, 10'000), text);
}
