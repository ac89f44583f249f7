/*
 * Checks the EXIF and XMP records that AddTargetMetadata leaves in a document's image resources
 * for one output image. Add writes the records for a target of 30 by 20 pixels, and ReadXmp and
 * ReadExif parse the stored bytes again, so the tests judge the finished blocks and not the
 * objects they came from. Repeated calls of Add share one document_, which shows whether anything
 * of an earlier target stays behind. GetDocumentXmp gives the document's own metadata to compare
 * with.
 */
#include "metadata/target_metadata.h"

#include <gtest/gtest.h>

#include "foundation/files/file_url.h"
#include "imaging/core/image/image.h"
#include "imaging/core/register_core.h"
#include "imaging/persistence/image_resources.h"
#include "metadata/exif/exif_reader.h"
#include "metadata/xmp/metadata_holder.h"
#include "metadata/xmp/xmp_namespaces.h"
#include "metadata/xmp/xmp_packet.h"
#include "tests/source_folder.h"
#include "webdoc/image_doc_data.h"

namespace {

class TargetMetadata : public testing::Test {
 protected:
  static void SetUpTestSuite() { RegisterImagingCore(); }

  TargetMetadata() {
    CImage image(100, 80);
    // Both numbers have short exact fractions, 145/2 and 1201/4, which the EXIF test expects back.
    image.SetResolution(72.5, 300.25);
    document_.SetImage(image);
  }

  void Add(const MetadataOutputSettings& settings, std::string_view mime_type = "image/jpeg",
           std::string_view source = {}) {
    // The target size differs from the document's 100 by 80, so a 30 or 20 in a record shows that
    // the target was described.
    AddTargetMetadata(document_, {mime_type, 30, 20}, settings, source);
  }

  XmpObject ReadXmp() const {
    const std::vector<uint8_t> packet = document_.GetImageResources().GetData(ResourceID::kXMP).GetBytes();
    // value() throws when the packet cannot be parsed, which fails the test at once.
    return ReadXmpPacket(std::string(packet.begin(), packet.end())).value();
  }

  std::string ReadExif(std::string_view name) const {
    std::vector<NanoTrellis::StringKey> warnings;
    for (const ExifField& field :
         ReadExifBlock(document_.GetImageResources().GetData(ResourceID::kEXIF).GetBytes(), warnings))
      if (field.tag->name == name) return field.texts.front();
    return "none";
  }

  CImageDocData document_;
};

constexpr MetadataOutputSettings kExif{.add_exif = true};
constexpr MetadataOutputSettings kXmp{.add_xmp = true};
constexpr MetadataOutputSettings kBoth{.add_exif = true, .add_xmp = true};

}  // namespace

TEST_F(TargetMetadata, LeavesOnlyTheRecordsThatAreAskedFor) {
  // A GIF gets no EXIF even when it is asked for, and a PNG asked for both gets only the XMP.
  struct {
    MetadataOutputSettings settings;
    std::string_view mime_type;
    bool exif, xmp;
  } cases[] = {
      {{}, "image/jpeg", false, false},  {kExif, "image/jpeg", true, false}, {kXmp, "image/jpeg", false, true},
      {kBoth, "image/jpeg", true, true}, {kExif, "image/gif", false, false}, {kBoth, "image/png", false, true},
  };
  ImageResources& records = document_.GetImageResources();
  for (const auto& c : cases) {
    // With both records asked for first, a JPEG row that expects false proves that the second call
    // removes an old record, not just that it writes none.
    Add(kBoth);  // the image before
    Add(c.settings, c.mime_type);
    EXPECT_EQ(records.Has(ResourceID::kEXIF), c.exif) << c.mime_type;
    EXPECT_EQ(records.Has(ResourceID::kXMP), c.xmp) << c.mime_type;
  }
}

TEST_F(TargetMetadata, DescribesTheImageAndItsDocument) {
  document_.SetText(DocText::kTitle, u"Page");
  document_.SetText(DocText::kCaption, u"Caf\u00E9");
  Add(kBoth);
  const XmpObject first = ReadXmp();
  EXPECT_EQ(first.GetText(XmpSchema::kEXIF, "PixelXDimension"), "30");
  EXPECT_EQ(first.GetText(XmpSchema::kBasic, "Format"), "image/jpeg");
  EXPECT_EQ(first.GetText(XmpSchema::kEditor, "Caption"), "Caf\u00E9");
  EXPECT_EQ(first.GetText(XmpSchema::kEditor, "Title"), "Page");
  EXPECT_EQ(ReadExif("PixelYDimension"), "20");
  EXPECT_EQ(ReadExif("XResolution"), "145/2");
  EXPECT_EQ(ReadExif("YResolution"), "1201/4");
  EXPECT_EQ(ReadExif("ColorSpace"), "1");
  EXPECT_EQ(ReadExif("Software"), "Trimwell");
  // An EXIF date such as "2026:12:26 23:30:00" has 19 characters; only the length is compared
  // because the time changes with each run.
  EXPECT_EQ(ReadExif("DateTime").size(), 19u);

  Add(kXmp, "image/gif");
  const XmpObject second = ReadXmp();
  const auto get_parent = [](const XmpObject& xmp) {
    return xmp.Find(XmpSchema::kMedia, "DerivedFrom")->fields.GetText(XmpSchema::kResource, "documentID");
  };
  // Two outputs are siblings: each has an id of its own, while DerivedFrom names the document's id
  // in both.
  EXPECT_NE(first.GetText(XmpSchema::kMedia, "DocumentID"), second.GetText(XmpSchema::kMedia, "DocumentID"));
  EXPECT_EQ(get_parent(first), get_parent(second));
  EXPECT_EQ(get_parent(first), GetDocumentXmp(document_).GetText(XmpSchema::kMedia, "DocumentID"));
  EXPECT_EQ(document_.GetText(DocText::kTitle), NanoTrellis::UnicodeString(u"Page"));
}

TEST_F(TargetMetadata, ReducesXmpWhenAsked) {
  Add({.add_xmp = true, .write_minimal_xmp = true});
  const XmpObject xmp = ReadXmp();
  EXPECT_NE(xmp.GetText(XmpSchema::kBasic, "CreateDate"), "");
  for (const XmpProperty& property : xmp.GetProperties())
    EXPECT_TRUE(property.schema == XmpSchema::kBasic || property.schema == XmpSchema::kMedia) << property.schema;
  // The reduction must stay in the target's record; the document's own XMP still has its TIFF
  // properties.
  EXPECT_NE(GetDocumentXmp(document_).GetText(XmpSchema::kTIFF, "XResolution"), "");
}

TEST_F(TargetMetadata, NamesTheSourceOnlyWhereItIs) {
  const MetadataOutputSettings settings{.add_xmp = true, .write_minimal_xmp = true, .add_xmp_source_file_uri = true};
  const auto find_source = [&](std::string_view path) {
    Add(settings, "image/png", path);
    const XmpObject xmp = ReadXmp();
    const XmpValue* source = xmp.Find(XmpSchema::kWeb, "SourceReference");
    return source ? source->GetMainText() : "none";
  };
  const std::string file = SourceFolder() / "CMakeLists.txt", missing = SourceFolder() / "missing";
  EXPECT_EQ(find_source(file.c_str()), PathToFileURL(MakeFilePath(file)));
  // An empty path, a bare file name, a folder and a file that does not exist leave the property
  // out. They follow a successful call on the same document, so its source must not linger either.
  for (const char* path : {"", "CMakeLists.txt", "/", missing.c_str()}) EXPECT_EQ(find_source(path), "none");
}
