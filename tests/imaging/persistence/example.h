// The example of docs/library.md; example_test.cpp runs it, and sees that the page shows this text.
#pragma once

#include "foundation/files/safe_file_writer.h"
#include "imaging/colors/layers/generated_layer.h"
#include "imaging/core/image/image.h"
#include "imaging/core/layers/pixel_layer.h"
#include "imaging/core/styles/effects.h"
#include "imaging/editing/image_geometry.h"
#include "imaging/persistence/layered/layered_format.h"

// A red card that throws a shadow on a white ground, turned upright and saved with its layers.
inline CImage MakeCard(const FilePath& path) {
  using namespace Tamarind;
  CImage image(200, 120);
  const ColorSpace* rgb = image.GetColorSpace();

  const auto white = std::make_shared<SolidColorGenerator>(Color(255, 255, 255));
  image.AddLayer(std::make_unique<GeneratedLayer>(LayerBasics{rgb}, white));

  const ImageTileArray red({40, 30, 160, 90}, rgb, Color(200, 40, 40), 255, true);
  CLayerFX effects;
  effects.SetEffectEnabled(EffectIndex::kDropShadow, true);
  effects.Edit<DropShadowFX>().size = LongToFixed(10);
  image.AddLayer(std::make_unique<PixelLayer>(red, LayerName{u"Card"})).SetLayerEffects(effects);

  RotateImage(image, 90, ResampleMethod::kBicubic);

  ImageResources resources;
  LProgressScope progress;
  StSafeFileWriter file(path, std::endian::big);
  VandelFormat(resources).WriteImage(image, file.GetStream(), progress);
  file.Commit();
  return image;
}
