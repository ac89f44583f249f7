/*
 * Writes the layer section: the layer info, the mask info and the tagged blocks of the image. All
 * records are built before the first is written, because the file wants every record ahead of the
 * pixels. An image that its merged image describes in full gets an empty layer info instead.
 */
#include <algorithm>

#include "imaging/core/image/image.h"
#include "imaging/persistence/layered/layer_section.h"
#include "imaging/persistence/layered/section_blocks.h"

namespace Tamarind {
namespace {

// Kinds up to this one are read as pixels.
constexpr LayerType kLastPlainKind{5};

std::vector<LayerRecord> BuildRecords(const CImage& image, const CImage* reference_image,
                                      const VandelFormatSettings& settings, LProgressScope& progress) {
  const std::vector<const CLayer*> layers = GetRecordedLayers(image);
  // The count is stored as a signed 16-bit number whose sign is taken, which leaves 32767 layers
  // at most.
  NanoTrellis::Require(layers.size() <= INT16_MAX);
  std::vector<LayerRecord> records;
  for (const CLayer* layer : layers) {
    LProgressScope step(&progress, double(records.size() + 1) / double(layers.size()));
    records.push_back(
        LayerRecord::BuildFromLayer(*layer, reference_image, settings.compression, !settings.use_version3, step));
  }
  return records;
}

void WriteLayerInfo(const std::vector<LayerRecord>& records, bool is_version3, bool merged_transparency,
                    SWriteStream& stream, LProgressScope& progress) {
  StWriteLengthMarker length(stream);
  // Three layers are stored as 3, or as -3 when the merged image carries transparency; the reader
  // splits this into count and flag.
  stream.WriteShort(int16_t(merged_transparency ? -std::ssize(records) : std::ssize(records)));
  for (const LayerRecord& record : records) WriteLayerInfoRecords(record, stream);
  for (size_t i = 0; i < records.size(); ++i) {
    LProgressScope step(&progress, double(i + 1) / double(records.size()));
    records[i].WriteChannelData(stream, step);
  }
  // A reader of version 3 doesn't look at the length, but goes on at an even place of the file.
  stream.WriteZeros((is_version3 ? stream.GetPosition() : length.GetCount()) % 2);
  length.Close();
}

// Without any mask the length is 0, and a reader keeps to its default, which goes by the records
// too.
void WriteGlobalLayerMaskInfo(const CImage& image, SWriteStream& stream) {
  constexpr int16_t kOverlayOpacity = 50;
  StWriteLengthMarker length(stream);
  if (std::ranges::any_of(image.GetLayerStack(), &CLayer::HasLayerMask)) {
    Color(ColorCode::kRGB, {256, 0, 0, 0}).Write(stream);
    stream.WriteShort(kOverlayOpacity);
    stream.WriteByte(uint8_t(GlobalMaskKind::kByRecord));
    stream.WriteByte(0);
  }
  length.Close();
}

// Whether it is what a reader makes of the merged image alone.
bool IsPlainBackground(const CLayer& layer) {
  // Compares with untouched settings. ID and origin are copied over first, so that these two never
  // make a difference.
  CLayerSettings plain;
  plain.SetLayerID(layer.GetLayerID());
  plain.OffsetOrigins(layer.GetOrigin());  // where the pixels lie in the layer, and not where they show
  return !layer.HasLinkedExtensions() && layer.GetSettings() == plain &&
         layer.GetBounds() == layer.GetImage()->GetBounds() && !layer.HasLayerMask() && !layer.HasVectorMask() &&
         layer.GetName() == MakeBackgroundLayerName() && layer.GetLocks() == LayerLocks() && layer.GetFlags() == 0 &&
         layer.GetRecordFlag() == 0;
}

}  // namespace

// Version 3 has no merged image to fall back on, so it comes first. An indexed image can't have
// records. For the rest they are left out only if the merged image is really written and the sole
// layer is a plain background.
bool WritesLayerRecords(const CImage& image, const VandelFormatSettings& settings) {
  if (settings.use_version3) return true;
  if (GetSoleIndexedLayer(image)) return false;
  return !settings.write_composite || image.GetLayerCount() != 1 || !IsPlainBackground(image.GetLayer(0));
}

std::vector<const CLayer*> GetRecordedLayers(const CImage& image) {
  std::vector<const CLayer*> layers = image.GetLayerStack();
  // A kind above kLastPlainKind that isn't registered would come back as a plain pixel layer, so
  // it is dropped rather than changed.
  std::erase_if(layers, [](const CLayer* layer) {
    return layer->GetLayerType() > kLastPlainKind && !IsLayerTypeRegistered(layer->GetLayerType());
  });
  return layers;
}

void WriteLayerAndMaskSection(CImage& image, const CImage* reference_image, const VandelFormatSettings& settings,
                              bool merged_transparency, SWriteStream& stream, LProgressScope& progress) {
  StWriteLengthMarker length(stream);
  if (WritesLayerRecords(image, settings)) {
    LProgressScope measuring(&progress, 0.3);
    const std::vector<LayerRecord> records = BuildRecords(image, reference_image, settings, measuring);
    LProgressScope writing(&progress);
    WriteLayerInfo(records, settings.use_version3, merged_transparency, stream, writing);
  } else {
    // Stands for the length of the layer info; a reader that finds 0 there looks for no count.
    stream.WriteCount(0);
  }
  // Written with or without records, since a reader expects this length behind the layer info.
  WriteGlobalLayerMaskInfo(image, stream);
  WriteSectionBlocks(image, stream);
  length.Close();
  progress.SetProgress(1);
}

}  // namespace Tamarind
