#pragma once

#include <map>
#include <memory>
#include <vector>

#include "document/image_source.h"
#include "imaging/core/image/image.h"
#include "imaging/core/layers/pixel_layer.h"
#include "imaging/core/register_core.h"
#include "imaging/editing/register_editing.h"
#include "target_settings/optimization_settings.h"

inline constexpr GRect kLeftHalf{0, 0, 50, 100};
inline constexpr GRect kRightHalf{50, 0, 100, 100};

// A document of 100 x 100 pixels that lives in memory.
class FakeSource : public ImageSource {
 public:
  FakeSource() : ImageSource({100, 100}) {}

  NanoTrellis::UnicodeString GetDocumentName() const override { return name; }
  const ColorTable* GetColorTable() const override { return colors.IsEmpty() ? nullptr : &colors; }
  int32_t FindAlphaChannel(const NanoTrellis::UnicodeString&) const override { return ZonedInfo::kNoChannel; }

  MemBlockRef ReadRecord(DocumentRecord record) const override {
    const auto found = records.find(record);
    return found == records.end() ? nullptr : NewMemBlockFromBytes(found->second);
  }
  bool WriteRecord(DocumentRecord record, const MemBlock& block) override {
    if (refuses_writing) return false;
    records[record].assign(block.GetBytes().begin(), block.GetBytes().end());
    written.push_back(record);
    return true;
  }

  CImageMapList GetImageMaps() const override { return image_maps; }
  std::map<ImageMapID, Vireo::Rollover> GetImageMapRollovers() const override { return image_map_rollovers; }
  std::map<SliceID, Vireo::Rollover> GetSliceRollovers() const override { return slice_rollovers; }

  void SaveLayerSetState(const Vireo::SliceList& slices, const COptimizationSettings& settings) override {
    layer_sets[GetActiveCSSLayerSet()] = {slices, settings};
  }
  void LoadLayerSetState(Vireo::SliceList& slices, COptimizationSettings& settings) override {
    std::tie(slices, settings) = layer_sets[GetActiveCSSLayerSet()];
  }

  NanoTrellis::UnicodeString name = u"my.poster.tif";
  std::map<DocumentRecord, std::vector<uint8_t>> records;
  std::vector<DocumentRecord> written;
  bool refuses_writing = false;
  ColorTable colors;
  CImageMapList image_maps;
  std::map<ImageMapID, Vireo::Rollover> image_map_rollovers;
  std::map<SliceID, Vireo::Rollover> slice_rollovers;
  std::map<CSSLayerSet, std::pair<Vireo::SliceList, COptimizationSettings>> layer_sets;

 protected:
  std::unique_ptr<CImage> BuildImage(ResampleMethod, LProgressScope&) override {
    auto image = std::make_unique<CImage>(GetScaledSize().width, GetScaledSize().height);
    Tamarind::ImageTileArray pixels(image->GetBounds(), image->GetColorSpace(), 255, 255, true);
    for (int32_t y = 0; y < image->GetHeight(); ++y)
      for (int32_t x = 0; x < image->GetWidth(); ++x) pixels.GetChannel((x + y) % 3).SetPixel({x, y}, uint8_t(x + y));
    image->AddLayer(std::make_unique<Tamarind::PixelLayer>(pixels));
    return image;
  }
};

inline Vireo::Slice MakeSlice(int32_t id, int32_t group, const GRect& bounds) {
  Vireo::Slice slice(SliceID{id}, SliceGroupID{group}, ESliceType::kImage, bounds);
  slice.SetOrigin(ESliceOrigin::kUser);
  return slice;
}

inline void RegisterImages() {
  RegisterImagingCore();
  RegisterEditing();
}
