// The section of a layered file that holds the layers: its length; the layer info, which is a length, a count, the
// records from the bottom layer up and then their pixels; how masks are shown; and the tagged blocks of the whole
// image.
#pragma once

#include <memory>
#include <vector>

#include "imaging/persistence/layered/layer_record.h"
#include "imaging/persistence/layered/layered_file.h"

namespace Tamarind {

// Which masks a file stores inverted.
enum class GlobalMaskKind : uint8_t { kAllInverted = 0, kNoneInverted = 1, kByRecord = 128 };

// Reads the section in two steps, into an image without layers.
class LayerSectionReader {
 public:
  // Drawing a group recurses. The editor's own commands stop at five levels.
  static constexpr int32_t kMaxGroupNesting = 64;

  // `reference_image` may be null. All must outlive the steps.
  LayerSectionReader(SReadStream& stream, const LayeredFileInfo& file, CImage& image, const CImage* reference_image)
      : stream_(stream), file_(file), image_(image), reference_image_(reference_image) {}

  void ReadLayerStructure(LProgressScope& progress);  // makes the layers, unless the file is of version 3
  void ReadBody(LProgressScope& progress);            // all the rest

  const std::vector<std::shared_ptr<const LayerRecord>>& GetRecords() const { return records_; }
  bool HasMergedTransparency() const { return merged_transparency_; }
  bool HasGeneratedLayerIDs() const { return generated_layer_ids_; }

 private:
  void ReadBodyVersion1(LProgressScope& progress);
  void ReadBodyVersion3(LProgressScope& progress);
  uint64_t ReadEnd(uint64_t limit);
  void SeekForward(uint64_t end);

  void ReadLayerRecords(LProgressScope& progress);
  void AddLayer(const LayerRecord& record);
  std::unique_ptr<CLayer> MakeLayer(const LayerRecord& record, LayerID id);
  ImageTileArray MakeBlankPixels(const LayerRecord& record);
  ImageTileArray GetSharedPixels(const LayerRecord& record) const;
  void AddMask(const LayerRecord& record, CLayer& layer) const;
  void NameLayer(const LayerRecord& record, CLayer& layer) const;
  void CheckNesting(const CLayer& layer);

  void ReadLayerChannelData(LProgressScope& progress);
  void ReadLayerChannels(const LayerRecord& record, CLayer& layer, LProgressScope& progress);
  void MakeIDUnique(CLayer& layer);

  void ReadGlobalLayerMaskInfo();
  void InvertMasks();

  SReadStream& stream_;
  const LayeredFileInfo& file_;
  CImage& image_;
  const CImage* reference_image_;
  uint64_t section_end_ = 0;
  uint64_t layer_info_end_ = 0;
  std::vector<std::shared_ptr<const LayerRecord>> records_;
  std::vector<int32_t> open_groups_{0};  // how deep the nesting goes so far inside the image, and in each unended group
  uint32_t widened_layers_ = 0;
  GlobalMaskKind global_mask_kind_ = GlobalMaskKind::kByRecord;
  bool merged_transparency_ = false;
  bool generated_layer_ids_ = false;
};

// False when the merged image says it all.
bool WritesLayerRecords(const CImage& image, const VandelFormatSettings& settings);
std::vector<const CLayer*> GetRecordedLayers(const CImage& image);  // all but those of kinds that no reader could make

void WriteLayerAndMaskSection(CImage& image, const CImage* reference_image, const VandelFormatSettings& settings,
                              bool merged_transparency, SWriteStream& stream, LProgressScope& progress);

}  // namespace Tamarind
