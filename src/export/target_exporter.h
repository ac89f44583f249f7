#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <optional>
#include <vector>

#include "export/output_file_plan.h"
#include "formats/format_helper.h"
#include "formats/optimized_layer_store.h"
#include "html/page/generation_context.h"
#include "imaging/persistence/image_resources.h"
#include "optimise/targets/target_manager.h"

// Writes the image files of an export: each cell of the page out of the picture that its group of slices was optimised
// to, all frames of it where the format is animated.
class TargetExporter {
 public:
  // All must outlive the exporter.
  TargetExporter(Vireo::TargetGenerationContext& context, CTargetManager& manager);

  // Returns the bytes written. The files of the spacer and the background are somebody else's.
  uint64_t ExportTargets(const OutputFilePlan::Files& files, LProgressScope& progress);

 private:
  // Everything that one file needs, so that several can be written side by side.
  struct Target {
    OutputFileKey key;
    OutputFilePlan::FileToWrite file;
    TargetSettings settings;
    std::vector<int32_t> frames;  // of the document, that go into the file
    OptimizedLayerStore pictures;
    ColorTable colors;
    std::optional<Tamarind::Channel> quality_channel;
    ImageResources resources;  // with this file's own metadata
    uint64_t bytes_written = 0;
  };

  Target MakeTarget(const OutputFileKey& key, const OutputFilePlan::FileToWrite& file) const;
  void Optimize(const std::vector<Target>& targets, LProgressScope& progress);
  void FillIn(Target& target);
  std::optional<Tamarind::Channel> GetQualityChannel(const TargetSettings& settings);
  std::shared_ptr<CImage> MakePicture(const Target& target, int32_t frame);
  void Write(Target& target, LProgressScope& progress) const;
  void WriteImage(const Target& target, SWriteStream& stream, LProgressScope& progress) const;

  Vireo::TargetGenerationContext& context_;
  CImageDocData& document_;
  CTargetManager& manager_;
  const FormatMetadata metadata_;
  const MemBlockRef profile_;
  std::map<ZonedInfo, std::optional<Tamarind::Channel>> quality_channels_;
};
