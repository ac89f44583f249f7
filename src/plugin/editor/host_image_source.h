#pragma once

#include "api/animation_suite.h"
#include "api/export_record.h"
#include "document/image_source.h"
#include "imaging/persistence/iptc_record.h"
#include "plugin/editor/host_document_records.h"
#include "plugin/editor/pixel_reader.h"

// The document that the editor has open. The record must outlive the source and every image that it made.
class HostImageSource : public ImageSource {
 public:
  explicit HostImageSource(VDExportRecord& record);

  NanoTrellis::UnicodeString GetDocumentName() const override;
  std::string GetDocumentPath() const override;
  const VDSaveProcs* GetSaveProcs() const override { return record_.save; }
  NanoTrellis::UnicodeString GetText(DocText text) const override;
  bool HasTransparency() const override;
  const ColorTable* GetColorTable() const override { return color_table_.IsEmpty() ? nullptr : &color_table_; }
  MemBlockRef GetColorProfile() const override;
  std::vector<SliceID> GetSelectedSlices(const Vireo::SliceList& slices) const override;
  int32_t FindAlphaChannel(const NanoTrellis::UnicodeString& name) const override;

  MemBlockRef ReadRecord(DocumentRecord record) const override { return records_.Read(record); }
  bool WriteRecord(DocumentRecord record, const MemBlock& block) override;
  bool DeleteRecord(DocumentRecord record) override;
  void WriteAnimationLoop(int32_t count) override;

  void WillSaveImages(const FilePath& target, const OutputSettings& output, CImageDocData& document,
                      const OutputFilePlan& plan, LProgressScope& progress) override;
  void WillSavePage(const FilePath& background, bool has_typed_image_folder, bool has_changed_output) override;

  // Reads pieces of the document in its own size.
  PixelReader GetPixelReader() const { return {record_, animation_}; }

 protected:
  std::unique_ptr<CImage> BuildImage(ResampleMethod method, LProgressScope& progress) override;

 private:
  std::u16string GetNameOrPath() const;

  VDExportRecord& record_;
  HostDocumentRecords records_;
  const VDAnimationSuite* animation_;
  ColorTable color_table_;  // of an indexed document
  IPTCRecord texts_;
};
