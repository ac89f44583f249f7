#include "plugin/editor/image_builder.h"

#include "foundation/text/native_text.h"
#include "framework/core/editor/host_errors.h"
#include "framework/core/progress_scope.h"
#include "imaging/core/animation/animation.h"
#include "imaging/core/image/image.h"
#include "imaging/core/layers/pixel_layer.h"
#include "imaging/pixels/scaling/transform_handles.h"
#include "plugin/editor/frame_cache_source.h"

using Tamarind::ImageTileArray;
using Tamarind::PixelLayer;

namespace {

constexpr LayerID kDocumentLayer{1};
constexpr LayerID kEmptyLayer{2};

GRect GetDocumentRect(const VDExportRecord& record) { return GRect::FromSize(record.image_width, record.image_height); }

int CountAlphaChannels(const VDExportRecord& record) {
  int count = 0;
  for (const VDChannel* channel = record.document->alphas; channel; channel = channel->next) ++count;
  return count;
}

ExtraChannel ReadAlphaChannel(const VDExportRecord& record, const VDChannel& channel, const GRect& bounds,
                              ResampleMethod method, LProgressScope& progress) {
  const GRect document = GetDocumentRect(record);
  const bool scaled = document != bounds;
  LProgressScope reading(&progress, scaled ? 0.5 : 1);
  Tamarind::Channel pixels = PixelReader(record, nullptr).ReadPlane(channel.port, reading);
  if (scaled) {
    LProgressScope scaling(&progress);
    Tamarind::ScalingTransform(document, bounds).TransformPixels(pixels, int32_t(method), true, 0, &scaling);
  }
  return {pixels, {.name = UnicodeStringFromNative(channel.name), .id = channel.alpha_id, .color = {}}};
}

std::vector<ExtraChannel> ReadAlphaChannels(const VDExportRecord& record, const GRect& bounds, ResampleMethod method,
                                            LProgressScope& progress) {
  std::vector<ExtraChannel> channels;
  const double count = CountAlphaChannels(record);
  for (const VDChannel* channel = record.document->alphas; channel; channel = channel->next) {
    LProgressScope step(&progress, double(channels.size() + 1) / count);
    channels.push_back(ReadAlphaChannel(record, *channel, bounds, method, step));
  }
  return channels;
}

FrameDisposal ToFrameDisposal(uint8_t disposal) {
  switch (disposal) {
    case kVDDisposalKeep:
      return FrameDisposal::kLeave;
    case kVDDisposalBackground:
      return FrameDisposal::kRestoreBackground;
    default:
      return FrameDisposal::kAutomatic;
  }
}

CFrameInfo ReadFrameInfo(const VDAnimationSuite& suite, int32_t frame, const CLayer& layer) {
  CFrameInfo info;
  int32_t delay = 0;
  uint8_t disposal = kVDDisposalAutomatic;
  CheckHostError(suite.GetFrameDelay(frame, &delay));
  CheckHostError(suite.GetFrameDisposal(frame, &disposal));
  info.SetID(FrameID(frame));
  info.SetDelay(delay);
  info.SetDisposal(ToFrameDisposal(disposal));
  info.SetLayerSettings(layer.GetLayerID(), layer.GetSettings());
  return info;
}

void TakeOverAnimation(const VDAnimationSuite& suite, CImage& image) {
  Tamarind::Animation::Frames frames;
  CFrameSet frame_set{.loop_count = suite.GetLoopCount()};
  for (int32_t i = 0; i < suite.CountFrames(); ++i) {
    const CFrameInfo frame = ReadFrameInfo(suite, i, image.GetLayer(0));
    frames[frame.GetID()] = frame;
    frame_set.frames.push_back(frame.GetID());
  }
  const int32_t current = suite.GetCurrentFrame();
  Tamarind::Animation& animation = Tamarind::GetAnimation(image);
  animation.SetFrameMaps(frames, {{kDocumentFrameSet, frame_set}}, {{kDocumentFrameSet, current}}, kDocumentFrameSet);
  animation.SetCurrentFrame(current);
}

}  // namespace

std::unique_ptr<CImage> BuildImageFromHost(const VDExportRecord& record, const VDAnimationSuite* animation,
                                           ImageSize size, ResampleMethod method, LProgressScope& progress) {
  auto image = std::make_unique<CImage>(size.width, size.height);
  const GRect bounds = image->GetBounds();
  auto frames = std::make_shared<VDFrameCacheSource>(record, animation, bounds, method);

  constexpr double kSharesOfPixels = 4;  // as much work as that many alpha channels
  LProgressScope reading(&progress, kSharesOfPixels / (kSharesOfPixels + CountAlphaChannels(record)));
  const ImageTileArray pixels =
      frames->RenderFrame(animation ? animation->GetCurrentFrame() : 0, kDocumentFrameSet, &reading);
  image->AddLayer(std::make_unique<PixelLayer>(pixels, LayerName{}, kDocumentLayer));
  const ImageTileArray nothing(bounds, image->GetColorSpace(), 255, 0, true);
  image->AddLayer(std::make_unique<PixelLayer>(nothing, LayerName{}, kEmptyLayer));

  LProgressScope reading_channels(&progress);
  image->SetExtraChannels(ReadAlphaChannels(record, bounds, method, reading_channels));
  if (animation) {
    TakeOverAnimation(*animation, *image);
    Tamarind::GetAnimation(*image).SetFrameRenderer(frames);
  }
  Tamarind::ImageCompositeCache composite = image->GetCompositeCache();
  composite.SetComposite(pixels);
  image->SetCompositeCache(composite);
  Tamarind::GetAnimation(*image).StoreCurrentFrame();
  return image;
}
