#include "export/load_optimization_settings.h"

#include "formats/format_info.h"
#include "imaging/core/animation/animation.h"
#include "imaging/core/image/image.h"
#include "imaging/persistence/image_resource_reader.h"
#include "optimise/photo_analyzer.h"
#include "target_settings/legacy_settings.h"
#include "webdoc/image_doc_data.h"
#include "webdoc/slices/reconcile.h"

namespace {

constexpr uint32_t kResource = FourCC("mopt"), kOldResource = FourCC("mtar");
constexpr int32_t kVersion = 3;

TargetSettings ChooseSettingsFor(const CImage& image) {
  const bool can_be_photo = Tamarind::GetAnimation(image).GetFrameCount() == 1;
  const CPhotoAnalyzer::Result look = can_be_photo ? CPhotoAnalyzer::Analyze(image) : CPhotoAnalyzer::Result{};
  if (look.is_photo && !look.has_transparency) return MakeDefaultSettings(FileFormat::kJPEG);
  TargetSettings settings = MakeDefaultSettings(FileFormat::kGIF);
  settings.SetTransparency(look.has_transparency);
  return settings;
}

void FallBackToJPEG(CImageDocData& document) {
  document.SetTargetSettings(MakeDefaultSettings(FileFormat::kJPEG), kDefaultSliceGroup);
}

void LoadOrChoose(const ImageResources& resources, CImageDocData& document) {
  const auto load = [&](SReadStream& stream) {
    const std::optional<COptimizationSettings> stored = ReadOptimizationRecord(stream);
    stored ? RefreshZonedSettings(document, *stored) : FallBackToJPEG(document);
  };
  if (ReadUnlessEmpty(resources.FindPlugin(kResource, 0), load)) return;
  const bool has_old = resources.FindPlugin(kOldResource, 0).GetSize() > 0;
  document.SetTargetSettings(has_old ? ReadLegacyResources(resources) : ChooseSettingsFor(document.GetImage()),
                             kDefaultSliceGroup);
}

}  // namespace

void WriteOptimizationRecord(const COptimizationSettings& settings, SWriteStream& stream) {
  stream.WriteLong(kVersion);
  settings.Write(stream);
}

std::optional<COptimizationSettings> ReadOptimizationRecord(SReadStream& stream) {
  if (stream.ReadLong() != kVersion) return std::nullopt;
  return COptimizationSettings::Read(stream);
}

void LoadOptimizationSettings(ImageResources& resources, CImageDocData& document, const CFileFormatInfo* file_info) {
  if (file_info) return document.SetTargetSettings(file_info->settings, kDefaultSliceGroup);
  try {
    LoadOrChoose(resources, document);
  } catch (...) {
    resources.RemovePlugin(kResource, 0);
    resources.RemovePlugin(kOldResource, 0);
    FallBackToJPEG(document);
    throw;
  }
}
