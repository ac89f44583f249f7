#include "document/document_export.h"

#include "document/image_document.h"
#include "document/target_context.h"
#include "export/layer_export_job.h"
#include "export/target_export_job.h"
#include "framework/core/progress_scope.h"
#include "imaging/core/image/image.h"

namespace {

std::vector<ExportedLayer> PrepareLayers(CImageDocument& document, const ExportChoice& choice,
                                         LProgressScope& progress) {
  const std::vector<CCSSLayerInfo>& infos = document.GetCSSLayersSettings().layers;
  const bool only_selected = !choice.slices.empty() && document.GetSaveChoices().slices == WhichSlices::kSelected;
  LProgressScope preparing(&progress, 0.5, progress.GetMessage());
  std::vector<ExportedLayer> layers;
  for (size_t i = 0; i < infos.size(); ++i) {
    if (!infos[i].exported) continue;
    LProgressScope step(&preparing, double(i + 1) / double(infos.size()), progress.GetMessage());
    ExportedLayer& layer = layers.emplace_back(ExportedLayer{document.GetDocData(), {}});
    GRect bounds = layer.document.GetImage().GetBounds();
    document.GetImageSource().PrepareLayerExport(infos[i], layer.document, bounds, step);
    layer.position = bounds.Origin();
    if (only_selected) layer.slices = layer.document.GetSelectedSlices();
    step.SetProgress(1);
  }
  return layers;
}

std::unique_ptr<Vireo::TargetGenerationContext> MakeContext(CImageDocument& document, const FilePath& target,
                                                            DocumentExport::Metadata metadata) {
  const ImageSource& source = document.GetImageSource();
  const std::u16string name = source.GetDocumentName().UTF16();
  if (metadata == DocumentExport::Metadata::kNone)
    return std::make_unique<Vireo::TargetGenerationContext>(document.GetDocData(), target, name);
  return std::make_unique<TMWTargetGenerationContext>(document.GetDocData(), target, name, source.GetDocumentPath());
}

}  // namespace

DocumentExport::DocumentExport(CImageDocument& document, const FilePath& target, const ExportChoice& choice,
                               Metadata metadata, LProgressScope& progress)
    : DocumentExport(document, target, document.GetOutputSettings().html, choice, metadata, progress) {}

DocumentExport::DocumentExport(CImageDocument& document, const FilePath& target, HTMLSettings settings,
                               const ExportChoice& choice, Metadata metadata, LProgressScope& progress)
    : target_(target), settings_(std::move(settings)) {
  if (document.GetCSSLayersSettings().enabled) {
    job_ = std::make_unique<LayerExportJob>(document.GetDocData(), PrepareLayers(document, choice, progress), target_,
                                            settings_, choice.write_images, choice.write_html);
  } else {
    context_ = MakeContext(document, target_, metadata);
    LProgressScope planning(&progress, document.GetDocData().HasRollovers() ? 0.25 : 0, progress.GetMessage());
    job_ = std::make_unique<TargetExportJob>(*context_, settings_, choice, &planning);
  }
  const FileFormat format = document.GetFirstSelectedSettings().file_format;
  if (format == FileFormat::kSVG || format == FileFormat::kSWF) job_->EmbedObjectsByScript();
}
