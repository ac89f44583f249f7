#include "plugin/document/target_saver.h"

#include "formats/format_helper.h"
#include "foundation/files/safe_file_writer.h"
#include "framework/core/progress_scope.h"
#include "imaging/core/image/image.h"
#include "optimise/targets/frame_layer_image.h"
#include "optimise/targets/output_profile.h"
#include "optimise/targets/target_manager.h"
#include "plugin/document/image_document.h"

// So far for documents of one slice that are saved without a page.
void SaveTargets(CImageDocument& document, const FilePath& target, LProgressScope& progress) {
  if (document.HasSeveralSlices() || document.GetSaveChoices().html)
    NanoTrellis::ThrowOperationFailedText("$$$/Err/Trimwell/OneSlice=Pages can't be written yet.");
  document.WriteBackResources();
  CImageDocData& data = document.GetDocData();
  CTargetManager targets(data);
  const TargetSettings& settings = document.GetCurrentTargetSettings();
  const TargetFrame frame{document.GetCurrentTargetKey()};
  LProgressScope optimizing(&progress, 0.7);
  const bool indexed = GetFormatCapabilities(settings.file_format).indexed;
  Tamarind::Channel indexes;
  if (indexed) indexes = targets.MakeColorIndexChannel(data.GetOptimizationSettings(), frame, &optimizing);
  const ColorTable colors = targets.GetFinalColorTable(settings, frame.frame_set, frame.group);
  const CImage image =
      indexed ? MakeFrameLayerImage(indexes, colors)
              : MakeFrameLayerImage(targets.MakeMattedSource(data.GetOptimizationSettings(), frame, &optimizing));
  const FormatMetadata metadata{data.GetText(DocText::kCaption), data.GetText(DocText::kCopyright),
                                document.GetOutputSettings().metadata};
  LProgressScope writing(&progress);
  StSafeFileWriter writer(target, GetFormatDescription(settings.file_format).byte_order);
  CreateFormatForTarget(settings, metadata, GetOutputProfile(data), colors)
      ->WriteImage(image, writer.GetStream(), writing);
  writer.Commit();
}
