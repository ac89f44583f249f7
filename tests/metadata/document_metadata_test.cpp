#include "metadata/document_metadata.h"

#include <gmock/gmock.h>

#include "imaging/core/image/image.h"
#include "imaging/core/register_core.h"
#include "imaging/persistence/image_resource_writers.h"
#include "imaging/persistence/iptc_record.h"
#include "metadata/caption_digest.h"
#include "metadata/iptc_xmp.h"
#include "metadata/xmp/metadata_holder.h"
#include "metadata/xmp/xmp_namespaces.h"
#include "metadata/xmp/xmp_packet.h"
#include "tests/foundation/files/test_folder.h"
#include "webdoc/image_doc_data.h"

namespace {

using testing::HasSubstr;
using namespace XmpSchema;

constexpr uint8_t kAllParts = kEXIFPart | kIPTCPart | kXMPPart;

class DocumentMetadata : public TestFolder {
 protected:
  static void SetUpTestSuite() { RegisterImagingCore(); }

  DocumentMetadata() { Reset(); }

  void Reset() { (document_ = CImageDocData()).SetImage(CImage(100, 80)); }
  ImageResources& Records() { return document_.GetImageResources(); }
  void SetRecord(ResourceID id, std::string_view bytes) {
    Records().Set(id, VMBuffer(std::vector<uint8_t>(bytes.begin(), bytes.end())));
  }
  void SetCity(ResourceID id, const std::string& city) {
    StWriteImageResource writer(Records(), id);
    XmpObject xmp;
    xmp.SetText(kEditor, "City", city);
    IPTCRecord record;
    record.SetField(IPTCRecord::kCity, city);
    id == ResourceID::kXMP ? writer.GetStream().WriteCString(WriteXmpPacket(xmp) + '\0' + "rest")
                           : record.Write(writer.GetStream());
    writer.Finish();
  }
  MetadataMessages ReadAll() {
    MetadataMessages messages;
    ReadMetadata(document_, messages);
    return messages;
  }
  std::string Get(std::string_view schema, std::string_view name) {
    return GetDocumentXmp(document_).GetText(schema, name);
  }

  // What it prints, run in the test's folder.
  std::string Exiftool(const std::string& arguments) {
    EXPECT_EQ(std::system(("cd " + folder_.GetText() + " && exiftool -q " + arguments + " >printed").c_str()), 0);
    return Read(FilePath(folder_, "printed"));
  }
  void SaveRecord(ResourceID id, const std::string& name) {
    const std::vector<uint8_t> bytes = Records().GetData(id).GetBytes();
    Make(name, {bytes.begin(), bytes.end()});
  }

  CImageDocData document_;
};

TEST_F(DocumentMetadata, AFullRecordGoesThroughXmpAndBack) {
  IPTCRecord record, back;
  for (size_t field = 0; field < IPTCRecord::kFieldCount; ++field)
    record.SetField(field, "\u00E9" + std::to_string(field));
  record.SetField(IPTCRecord::kDateCreated, "20261226");
  record.urgency = 0;
  record.keywords = {"dusk", "lake"};
  record.supplemental_categories = {"hills"};
  SetRecord(ResourceID::kURL, {"https://example.org/\0more", 25});
  SetRecord(ResourceID::kCopyrightFlag, "\2");
  EXPECT_FALSE(ExportIPTCResource(document_));
  IPTCToXMP(document_, record);
  EXPECT_FALSE(Records().Has(ResourceID::kURL) || Records().Has(ResourceID::kCopyrightFlag));
  EXPECT_EQ(Get(kEditor, "DateCreated"), "2026-12-26");
  EXPECT_EQ(document_.GetText(DocText::kCaption).UTF8(), "\u00E90");

  EXPECT_TRUE(XMPToIPTC(document_, back));
  for (size_t field = 0; field < IPTCRecord::kFieldCount; ++field)
    EXPECT_EQ(back.GetField(field), record.GetField(field));
  EXPECT_EQ(back.urgency, 0);
  EXPECT_EQ(back.keywords, record.keywords);
  EXPECT_EQ(back.supplemental_categories, record.supplemental_categories);
  EXPECT_EQ(Records().GetText(ResourceID::kURL), "https://example.org/");
  EXPECT_EQ(Records().GetText(ResourceID::kCopyrightFlag), "\1");
}

TEST_F(DocumentMetadata, ASecondSaveForgetsRightsThatAreGone) {
  const auto save_with = [&](bool marked) {
    ChangeDocumentXmp(document_, {}, [&](XmpObject& xmp) {
      marked ? xmp.SetBoolean(kRights, "Marked", true) : xmp.Erase(kRights, "Marked");
      marked ? xmp.SetText(kRights, "WebStatement", "https://example.org") : xmp.Erase(kRights, "WebStatement");
    });
    WriteMetadata(document_, kAllParts, "image/x-vandel");
    EXPECT_EQ(Records().Has(ResourceID::kURL), marked);
    EXPECT_EQ(Records().Has(ResourceID::kCopyrightFlag), marked);
  };
  save_with(true);
  WriteMetadata(document_, kXMPPart, "image/x-vandel");
  save_with(false);
}

TEST_F(DocumentMetadata, RightsThatCameWithoutACaptionCanBeKeptAndChanged) {
  SetRecord(ResourceID::kURL, "https://example.org");
  ReadAll();
  EXPECT_EQ(Get(kRights, "WebStatement"), "https://example.org");
  ChangeDocumentXmp(document_, {}, [](XmpObject& xmp) { xmp.SetText(kRights, "WebStatement", "https://example.com"); });
  WriteMetadata(document_, kAllParts, "image/x-vandel");
  EXPECT_EQ(Records().GetText(ResourceID::kURL), "https://example.com");
}

TEST_F(DocumentMetadata, ATextThatIsCutWithinALetterKeepsItsOthers) {
  const std::string fitting = "\u00C5" + std::string(29, 'a');
  SetCity(ResourceID::kCaption, fitting + "\u00E9");
  ReadAll();
  EXPECT_EQ(Get(kEditor, "City"), fitting);
}

TEST_F(DocumentMetadata, IPTCWinsOnlyWhenItWasChangedSinceItsDigest) {
  for (const std::string digest : {"absent", "equal", "different"}) {
    Reset();
    SetCity(ResourceID::kCaption, "IPTC");
    SetCity(ResourceID::kXMP, "XMP");
    if (digest != "absent")
      WriteCaptionDigest(digest == "equal" ? ComputeIPTCDigest(Records()) : MD5::Digest{1}, Records());
    EXPECT_TRUE(ReadAll().empty());
    EXPECT_EQ(Get(kEditor, "City"), digest == "different" ? "IPTC" : "XMP") << digest;
  }
}

TEST_F(DocumentMetadata, ADamagedPartAddsItsMessageAndTheOthersAreRead) {
  const std::tuple<ResourceID, const char*, const char*> kCases[] = {{ResourceID::kSecondEXIF, "EXIF", "XMP"},
                                                                     {ResourceID::kCaption, "IPTC", "XMP"},
                                                                     {ResourceID::kXMP, "XMP", "IPTC"}};
  for (const auto& [id, name, city] : kCases) {
    Reset();
    SetCity(ResourceID::kCaption, "IPTC");
    SetCity(ResourceID::kXMP, "XMP");
    SetRecord(id, "\x1C\2\x5A\1\1cut");
    const MetadataMessages messages = ReadAll();
    ASSERT_EQ(messages.size(), 1u) << name;
    EXPECT_THAT(messages[0].GetDefaultText().UTF8(), HasSubstr(name));
    EXPECT_EQ(Get(kEditor, "City"), city);
    EXPECT_FALSE(Records().Has(id));
  }
}

TEST_F(DocumentMetadata, WritesThePartsOfTheMaskAndRemovesTheOthers) {
  document_.SetText(DocText::kAuthor, u"Ann");
  for (uint8_t parts = 0; parts <= kAllParts; ++parts) {
    EXPECT_TRUE(WriteMetadata(document_, kAllParts, "image/x-vandel").empty());
    EXPECT_TRUE(WriteMetadata(document_, parts, "image/tiff").empty());
    EXPECT_EQ(Records().Has(ResourceID::kEXIF), bool(parts & kEXIFPart));
    EXPECT_EQ(Records().Has(ResourceID::kCaption), bool(parts & kIPTCPart));
    EXPECT_EQ(Records().Has(ResourceID::kXMP), bool(parts & kXMPPart));
  }
  EXPECT_EQ(ReadCaptionDigest(Records()), ComputeIPTCDigest(Records()));
  EXPECT_THAT(Records().GetText(ResourceID::kXMP), HasSubstr("Ann"));
}

TEST_F(DocumentMetadata, WhatExiftoolWroteComesBackToIt) {
  const std::string exif =
      "-s2 -n -EXIF:Artist -EXIF:UserComment -EXIF:DateTimeOriginal -EXIF:Flash -Composite:GPSPosition ";
  const std::string iptc = "-s2 -IPTC:City -IPTC:Keywords -IPTC:DateCreated ";
  ASSERT_EQ(std::system(("convert xc:red " + folder_.GetText() + "old.jpg").c_str()), 0);
  Exiftool(
      "-n -EXIF:Artist=Ren\u00E9 -EXIF:UserComment=\u041E\u0437\u0435\u0440\u043E '-EXIF:DateTimeOriginal=2026:12:26 "
      "04:31:56' "
      "-EXIF:Flash=89 -GPSLatitude=35.6875 -GPSLatitudeRef=S -GPSLongitude=139.75 -GPSLongitudeRef=E "
      "-IPTC:City=K\u00F6ln -IPTC:Keywords=caf\u00E9 -IPTC:Keywords=dusk -IPTC:DateCreated=2026:12:25 old.jpg");
  SetRecord(ResourceID::kEXIF, Exiftool("-b -EXIF old.jpg"));
  SetRecord(ResourceID::kCaption, Exiftool("-b -IPTC old.jpg"));
  EXPECT_TRUE(ReadAll().empty());
  EXPECT_TRUE(WriteMetadata(document_, kAllParts, "image/jpeg").empty());

  SaveRecord(ResourceID::kXMP, "new.xmp");
  EXPECT_EQ(
      Exiftool(
          "-s3 -n -Creator -UserComment -DateTimeOriginal -XMP:GPSLatitude -XMP:GPSLongitude -City -Subject new.xmp"),
      "Ren\u00E9\n\u041E\u0437\u0435\u0440\u043E\n2026:12:26 04:31:56\n-35.6875\n139.75\nK\u00F6ln\ncaf\u00E9, dusk\n");
  SaveRecord(ResourceID::kEXIF, "exif");
  SaveRecord(ResourceID::kCaption, "iptc");
  Exiftool("-all= -o bare.jpg old.jpg");
  Exiftool("'-EXIF<=exif' '-IPTC<=iptc' -o new.jpg bare.jpg");
  EXPECT_EQ(Exiftool(exif + iptc + "new.jpg"), Exiftool(exif + iptc + "old.jpg"));
}

}  // namespace
