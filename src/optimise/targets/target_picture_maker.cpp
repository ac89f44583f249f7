/*
 * Turns requests for pictures into cached results. What the cache has fresh is answered at once;
 * the other requests are sorted by format into three lists, each with its own road. Indexed
 * pictures are first prepared together and then fetched one by one, PNG-24 is made straight from
 * the source, and the rest is read back from files. Each road writes its results through
 * references into the list that the caller gets.
 */
#include "optimise/targets/target_picture_maker.h"

#include "framework/core/progress_scope.h"
#include "optimise/targets/frames/frame_trail.h"
#include "optimise/targets/target_request_maker.h"
#include "optimise/targets/truecolor_target.h"
#include "target_settings/settings_comparison.h"

using Tamarind::ImageTileArray;

std::vector<TargetResultRef> TargetPictureMaker::MakeTargets(std::span<const TargetRequest> requests,
                                                             const FileExtras& extras, LProgressScope* progress) {
  // Has its full size from the start, because the orders below hold references to its elements;
  // growing it later would leave them dangling.
  std::vector<TargetResultRef> results(requests.size());
  std::vector<Order> indexed, lossless, from_files;
  for (size_t i = 0; i < requests.size(); ++i) {
    results[i] = results_.FindCachedResult(requests[i], Age::kFresh);
    if (results[i]) continue;
    const TargetSettings& settings = requests[i].settings;
    auto& road = IsIndexed(settings) ? indexed : settings.file_format == FileFormat::kPNG24 ? lossless : from_files;
    road.push_back({requests[i], results[i]});
  }
  // The shares of the progress add up as the roads are done: with 2 indexed, 1 lossless and 1
  // other picture the scopes end at 0.5, 0.75 and 1. Leaving early when all was cached also avoids
  // a division by zero.
  const double count = double(indexed.size() + lossless.size() + from_files.size());
  if (count == 0) return results;

  LProgressScope first(progress, double(indexed.size()) / count);
  MakeIndexed(indexed, first);
  LProgressScope second(progress, double(indexed.size() + lossless.size()) / count);
  MakeLossless(lossless, second);
  LProgressScope third(progress);
  MakeFromFiles(from_files, extras, third);
  return results;
}

void TargetPictureMaker::MakeIndexed(std::span<const Order> orders, LProgressScope& progress) {
  std::vector<TargetRequest> requests;
  // Requests with a trail are left out here, since MakeWithTrail() prepares their frames itself,
  // as plain requests.
  for (const Order& order : orders)
    if (order.request.trail.empty()) requests.push_back(order.request);
  indexed_.MakeSideBySide(requests, &progress);
  LProgressScope rest(&progress);  // what there was no room for
  for (const Order& order : orders)
    order.result =
        order.request.trail.empty() ? indexed_.MakeTarget(order.request, &rest) : MakeWithTrail(order.request, rest);
}

// One pass gives all frames, and the player will ask for the others next.
TargetResultRef TargetPictureMaker::MakeWithTrail(const TargetRequest& request, LProgressScope& progress) {
  // The trail holds one disposal for each frame of the set, so its size is the number of frames.
  // All of them are made without a trail first, then played one over the other.
  std::vector<TargetRequest> plain(request.trail.size(), TargetRequestMaker::WithoutTrail(request));
  for (int32_t frame = 0; TargetRequest & each : plain) each.frame = frame++;
  LProgressScope optimizing(&progress, 0.8);
  indexed_.MakeSideBySide(plain, &optimizing);
  LProgressScope rest(&progress, 0.9);
  std::vector<TargetResultRef> frames;
  for (const TargetRequest& each : plain) frames.push_back(indexed_.MakeTarget(each, &rest));

  LProgressScope playing(&progress);
  std::vector<TargetResult> shown = PlayFrames(request, frames, playing);
  TargetRequest other = request;
  // Starts at 1 because the first frame has nothing behind it, and WithTrail() never gives it a
  // trail. The wanted frame is skipped, as its pixels must still be there to be moved into the
  // result below.
  for (other.frame = 1; other.frame < std::ssize(shown); ++other.frame)
    if (other.frame != request.frame) results_.Store(other, std::move(shown[size_t(other.frame)]));
  return results_.Store(request, std::move(shown[size_t(request.frame)]));
}

void TargetPictureMaker::MakeLossless(std::span<const Order> orders, LProgressScope& progress) {
  for (size_t i = 0; i < orders.size(); ++i) {
    const TargetRequest& request = orders[i].request;
    LProgressScope step(&progress, double(i + 1) / double(orders.size()));
    // Stored picture by picture, so that a cancel in a later one loses nothing that is finished.
    orders[i].result = results_.Store(request, MakePNG24Target(request, source_, &step));
  }
}

void TargetPictureMaker::MakeFromFiles(std::span<const Order> orders, const FileExtras& extras,
                                       LProgressScope& progress) {
  std::vector<FileRequest> files;
  std::vector<const Order*> owners;
  for (const Order& order : orders) {
    // Without cells there is no file whose arrival could complete the picture, so it gets an empty
    // result here.
    if (order.request.GetCells().empty()) order.result = results_.Store(order.request, {});
    for (const GRect& cell : order.request.GetCells()) {
      files.push_back({order.request, cell});
      owners.push_back(&order);
    }
  }
  // The cells of a picture come one after the other.
  std::optional<ImageTileArray> picture;
  // Takes the pixels of file i, and relies on getting the files in the order of the list. A
  // picture is opened by its first cell and stored with its last, which is known by the next file
  // having another owner. With owners A, A, B the first call opens A, the second stores it, and
  // the third opens and stores B.
  const auto take = [&](size_t i, const ImageTileArray& pixels) {
    const Order& order = *owners[i];
    // Starts out transparent, because the cells need not fill the bounds of the region.
    if (!picture) picture = MakeTransparentPixels(order.request.region.GetBounds());
    picture->CopyFrom(pixels, pixels.GetBounds(), files[i].cell.Origin());
    if (i + 1 == owners.size() || owners[i + 1] != &order)
      order.result = results_.Store(order.request, {.pixels = std::exchange(picture, std::nullopt)});
  };
  files_.ReadBack(files, extras, take, &progress);
}
