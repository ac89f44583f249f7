// Web documents of many slices and layers. Four times as many slices may take five times as long, and as many image
// maps ten times: each is looked for in their list.
#include <benchmark/benchmark.h>

#include "imaging/core/image/image.h"
#include "imaging/core/layers/pixel_layer.h"
#include "imaging/persistence/imaging_startup.h"
#include "webdoc/image_doc_data.h"
#include "webdoc/layers/layer_image_map.h"
#include "webdoc/string_containers.h"

namespace {

constexpr GRect kPage{0, 0, 2000, 2000};

GRect GetPlace(int32_t number) {
  const GPoint corner{number % 64 * 30, number / 64 * 30};
  return {corner.x, corner.y, corner.x + 20, corner.y + 20};
}

void GiveLinksToSlices(benchmark::State& state) {
  InitImagingForRGBModes();
  Vireo::SliceList slices;
  slices.SetBounds(kPage);
  URLContainer links;
  for (int32_t i = 0; i < state.range(0); ++i) {
    Vireo::Slice slice(SliceID(i + 1), SliceGroupID(i + 1), ESliceType::kImage, GetPlace(i));
    slice.SetOrigin(ESliceOrigin::kUser);
    slices.WriteRecord().slices.insert(slices.WriteRecord().slices.begin(), slice);
    links.AddEntry({URLContainer::kSlice, i + 1, u"page.html"});
  }
  slices.Update();
  for (auto _ : state) {
    CImageDocData document;
    document.SetSliceLists(slices, false);
    links.ApplyTo(document);
  }
  state.SetItemsProcessed(state.iterations() * state.range(0));
}

void FitImageMapsToLayers(benchmark::State& state) {
  InitImagingForRGBModes();
  CImage image(kPage.right, kPage.bottom);
  CImageMapList maps;
  std::vector<ImageMapID> ids;
  for (int32_t i = 0; i < state.range(0); ++i) {
    const Tamarind::ImageTileArray pixels(GetPlace(i), image.GetColorSpace(), 0, 255, true);
    CImageMap map = CImageMap::FromShape(kPage);
    map.origin = EImageMapOrigin::kLayer;
    map.associated_layer = image.AddLayer(std::make_unique<Tamarind::PixelLayer>(pixels)).GetLayerID();
    ids.push_back(maps.AddImageMap(map));
  }
  for (auto _ : state) {
    CImageDocData document;
    document.SetImageMaps(maps, false);
    RefitImageMaps(document, ids, image);
  }
  state.SetItemsProcessed(state.iterations() * state.range(0));
}

BENCHMARK(GiveLinksToSlices)->Arg(1000)->Arg(4000)->Unit(benchmark::kMillisecond);
BENCHMARK(FitImageMapsToLayers)->Arg(1000)->Arg(4000)->Unit(benchmark::kMillisecond);

}  // namespace
