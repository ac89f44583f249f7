// An example of docs/library.md; example_test.cpp runs it, and sees that the page shows this text.
#pragma once

#include "export/layered_web_document.h"
#include "export/target_export_job.h"
#include "foundation/files/native_file_port.h"
#include "foundation/files/safe_file_writer.h"
#include "imaging/core/animation/animation.h"
#include "target_settings/optimization_settings.h"
#include "webdoc/image_doc_data.h"

// Keeps a blinking card in a layered file. Its upper half leads to the shop.
inline void SaveBanner(const CImage& card, const FilePath& path) {
  CImageDocData document;
  document.SetImage(card);
  document.SetTargetSettings(MakeDefaultSettings(FileFormat::kGIF), kDefaultSliceGroup);
  document.GetAnimation().InsertNewFrame();  // which is the current one then
  document.GetImage().GetLayer(1).SetVisible(false);

  const GRect upper_half{0, 0, card.GetWidth(), card.GetHeight() / 2};
  Vireo::Slice shop(SliceID(1), SliceGroupID(1), ESliceType::kImage, upper_half);
  shop.SetOrigin(ESliceOrigin::kUser);
  shop.SetURL(u"shop.html");
  Vireo::SliceList slices = document.GetSliceLists();
  slices.AddSlice(shop);
  document.SetSliceLists(slices, true);

  LProgressScope progress;
  StSafeFileWriter file(path, std::endian::big);
  WriteLayeredWebDocument(document, file.GetStream(), progress);
  file.Commit();
}

// Writes the images of a layered file's slices, and the page around them.
inline void WritePage(const FilePath& layered_file, const FilePath& page) {
  NativeFilePort file(layered_file, FileUse::kReading);
  CImageDocData document;
  ReadLayeredWebDocument(file, document);
  Vireo::TargetGenerationContext context(document, page, u"card");
  TargetExportJob job(context, document.GetOutputSettings().html, {});
  LProgressScope progress;
  job.Write(progress);
}
