// Layered files of photographs of a megapixel, by the number of layers. Reading 20 may take 25 times as long as reading
// one, and twice the memory of their pixels.
#include <benchmark/benchmark.h>
#include <malloc.h>

#include <fstream>
#include <string>

#include "foundation/streams/memory_port.h"
#include "imaging/core/image/image.h"
#include "imaging/core/layers/pixel_layer.h"
#include "imaging/persistence/imaging_startup.h"
#include "imaging/persistence/layered/layered_format.h"
#include "tests/bench/loops/photo.h"

namespace {

double GetStatusBytes(std::string_view name) {
  std::ifstream status("/proc/self/status");
  for (std::string word; status >> word && word != name;) {
  }
  double kilobytes = 0;
  status >> kilobytes;
  return 1024 * kilobytes;
}

// By how much the memory in use grows at the most while `work` runs.
double MeasurePeakBytes(const std::function<void()>& work) {
  malloc_trim(0);
  std::ofstream("/proc/self/clear_refs") << 5;  // forgets the peak so far
  const double before = GetStatusBytes("VmRSS:");
  work();
  return GetStatusBytes("VmHWM:") - before;
}

CImage MakeStack(int64_t layers) {
  InitImagingForRGBModes();
  CImage image(kPhotoSide, kPhotoSide);
  const Tamarind::ImageTileArray photo = MakePhoto();
  while (image.GetLayerCount() < layers) image.AddLayer(std::make_unique<Tamarind::PixelLayer>(photo)).SetOpacity(128);
  return image;
}

void Write(const CImage& image, FilePort& file) {
  ImageResources resources;
  SWriteStream stream(file, std::endian::big);
  LProgressScope progress;
  Tamarind::VandelFormat(resources).WriteImage(image, stream, progress);
  stream.Finish();
}

void Read(FilePort& file) {
  ImageResources resources;
  Tamarind::VandelFormat format(resources);
  SReadStream stream(file, std::endian::big);
  format.Open(stream);
  CImage image(format.GetWidth(), format.GetHeight());
  LProgressScope progress;
  format.ReadImage(image, progress);
}

void ReadLayeredFile(benchmark::State& state) {
  MemBlockPort file;
  Write(MakeStack(state.range(0)), file);
  const int64_t pixels = state.range(0) * kPhotoRect.Area();
  state.counters["memory_by_pixels"] = MeasurePeakBytes([&] { Read(file); }) / double(3 * pixels);
  for (auto _ : state) Read(file);
  state.SetItemsProcessed(state.iterations() * pixels);
}

void WriteLayeredFile(benchmark::State& state) {
  const CImage image = MakeStack(state.range(0));
  MemBlockPort file;
  for (auto _ : state) Write(image, file);
  state.SetItemsProcessed(state.iterations() * state.range(0) * kPhotoRect.Area());
}

BENCHMARK(ReadLayeredFile)->Arg(1)->Arg(20)->Unit(benchmark::kMillisecond);
BENCHMARK(WriteLayeredFile)->Arg(1)->Arg(20)->Unit(benchmark::kMillisecond);

}  // namespace
