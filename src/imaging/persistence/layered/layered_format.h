// The editor's own file, which keeps the layers of an image. It is big-endian, and has five sections:
//
//   header, colour mode data   here
//   image resources            layered_resources.h
//   layers and masks           layer_section.h, with a layer_record.h for each layer
//   merged image               merged_image.h
//
// channel_reader.h and channel_record.h read and write the pixels of the last two.
#pragma once

#include <memory>

#include "imaging/persistence/file_format.h"
#include "imaging/persistence/layered/layered_file.h"

namespace Tamarind {

class LayerSectionReader;
struct LayerRecord;

// The library must have been started, see imaging_startup.h. A damaged file fails with an OperationFailedException or a
// FileException, and leaves the image with what was read until then.
class VandelFormat : public CFileFormat {
 public:
  // Open() adds the file's resources to the table. WriteImage() puts those of the format into it and writes them all.
  // The table must outlive the object.
  explicit VandelFormat(ImageResources& resources, const VandelFormatSettings& settings = {});
  ~VandelFormat() override;

  // Layers whose pixels are still those of this image are written without them, and get them from there when read.
  void SetReferenceImage(const CImage* image) { reference_image_ = image; }

  // Two passes over one image, which has the file's size and no layers, and takes the file's colour space. The first
  // makes the layers, without pixels; the second runs the first if need be. Each runs once.
  virtual void ReadLayerStructure(CImage& image, LProgressScope& progress);
  void ReadImage(CImage& image, LProgressScope& progress) override;

  void WriteImage(const CImage& image, SWriteStream& stream, LProgressScope& progress,
                  std::string_view comment = {}) override;

  // What reading has found so far.
  const NanoTrellis::StringKey& GetWarning() const { return warning_; }  // for the user; empty when all is well
  bool HasGeneratedLayerIDs() const;                                     // some layer came without an ID
  size_t GetLayerRecordCount() const;
  std::shared_ptr<const LayerRecord> GetLayerRecord(size_t index) const;  // a blank one behind the end
  double GetHorizontalResolution() const { return file_.horizontal_resolution; }
  double GetVerticalResolution() const { return file_.vertical_resolution; }
  const IndexedLayer::Palette& GetPalette() const { return file_.palette; }

 private:
  void ReadHeader() override;
  void ReadColorModeData();
  void FinishReading(CImage& image);
  void WriteColorModeData(const CImage& image, SWriteStream& stream) const;

  ImageResources& resources_;
  VandelFormatSettings settings_;
  const CImage* reference_image_ = nullptr;
  LayeredFileInfo file_;
  VMBuffer color_mode_data_;  // of the modes in which it means nothing to us; written again as it came
  NanoTrellis::StringKey warning_;
  std::unique_ptr<LayerSectionReader> layers_;  // from the first pass on
  bool image_read_ = false;
};

}  // namespace Tamarind
