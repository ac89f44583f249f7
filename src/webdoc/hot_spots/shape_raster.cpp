/*
 * Fills rectangles, ellipses and polygons into a channel. Ellipses and polygons are cut to the
 * channel's bounds and built up row by row as bytes of coverage; WriteRuns then writes just the
 * stretches that aren't 0. For a polygon, PolygonScanner finds the stretches inside along sample
 * lines, CountSamples turns them into counts for each pixel, and the counts are scaled to 0 to
 * 255. The scanner drops edges once it has passed them, so its lines must come from the top down.
 */
#include "webdoc/hot_spots/shape_raster.h"

#include <algorithm>
#include <cmath>
#include <span>
#include <vector>

#include "imaging/pixels/tiles/channel.h"
#include "imaging/suites/selection/selection_suite.h"

using Tamarind::Channel;

namespace {

// This makes 55 samples to a pixel. They are counted in bytes, so the product must stay well below
// 255, with room for samples that count twice.
constexpr GPoint kSmoothSamples{11, 5};  // across and down a pixel

// Leaves the channel as it is where the row has 0.
void WriteRuns(Channel& channel, GPoint start, std::span<const uint8_t> row) {
  const auto is_covered = [](uint8_t value) { return value != 0; };
  for (auto run = std::ranges::find_if(row, is_covered); run != row.end();) {
    const auto end = std::find(run, row.end(), 0);
    // With start.x at 10 and a row of 0 0 9 9 0, the run begins at index 2 and has length 2, so
    // the pixels from 12 up to 14 are written.
    const int32_t left = start.x + int32_t(run - row.begin()), length = int32_t(end - run);
    channel.WritePixels({left, start.y, left + length, start.y + 1}, &*run, length);
    run = std::find_if(end, row.end(), is_covered);
  }
}

// Tells where a polygon is inside, along lines that are asked for from the top down.
class PolygonScanner {
 public:
  PolygonScanner(const std::vector<GPoint>& points, WindingRule rule) : rule_(rule) {
    for (size_t i = 0; i < points.size(); ++i) {
      const GPoint from = points[i], to = points[(i + 1) % points.size()];
      // Level edges are left out: they bound no stretch along a line, and MoveTo would divide by
      // their height of 0. The others are turned to run downwards, and `winding` remembers which
      // way they went.
      if (from.y != to.y) waiting_.push_back(from.y < to.y ? Edge{from, to, 1} : Edge{to, from, -1});
    }
    std::ranges::sort(waiting_, [](const Edge& a, const Edge& b) { return a.top.y > b.top.y; });
  }

  // Calls `visit` with the two ends of each stretch inside.
  template <class Visit>
  void Scan(double y, const Visit& visit) {
    MoveTo(y);
    int winding = 0;
    double entry = 0;
    for (const Edge& edge : crossing_) {
      // An entry is noted when an edge leads in from outside, and a stretch ends when one leads
      // out again. For windings of 1, 2, 1, 0 kNonZero gives one stretch from the first edge to
      // the last, and kEvenOdd gives two.
      if (!IsInside(winding)) entry = edge.x;
      winding += edge.winding;
      if (!IsInside(winding)) visit(entry, edge.x);
    }
  }

 private:
  struct Edge {
    GPoint top, bottom;
    int winding;
    double x = 0;  // on the line that is being scanned
  };

  // Compared with 0 and not with 1, as -1 % 2 is -1.
  bool IsInside(int winding) const { return rule_ == WindingRule::kNonZero ? winding != 0 : winding % 2 != 0; }

  void MoveTo(double y) {
    // An edge counts from its top up to but not including its bottom. Where one edge ends at 4 and
    // the next begins there, a line at 4 crosses only the second, so the winding doesn't change
    // twice.
    for (; !waiting_.empty() && waiting_.back().top.y <= y; waiting_.pop_back()) crossing_.push_back(waiting_.back());
    std::erase_if(crossing_, [=](const Edge& edge) { return edge.bottom.y <= y; });
    for (Edge& edge : crossing_)
      edge.x =
          edge.top.x + (y - edge.top.y) * (double(edge.bottom.x) - edge.top.x) / (double(edge.bottom.y) - edge.top.y);
    std::ranges::sort(crossing_, {}, &Edge::x);
  }

  WindingRule rule_;
  std::vector<Edge> waiting_;  // the topmost last
  std::vector<Edge> crossing_;
};

// Adds to each pixel of a row how many of its samples, `across` to a pixel, lie from `from` to `to`.
void CountSamples(std::span<uint8_t> counts, int32_t across, double from, double to) {
  const double total = double(counts.size()) * across;
  // Samples lie at the middle of their share of a pixel, and both ends are included. With 11
  // across, the stretch from 1.0 to 2.0 gives samples 11 to 21, all in pixel 1. Clamping comes
  // before the cast, so parts beyond the row are cut off.
  const auto first = int64_t(std::clamp(std::ceil(from * across - 0.5), 0.0, total));
  const auto end = int64_t(std::clamp(std::floor(to * across - 0.5) + 1, 0.0, total));
  for (int64_t sample = first; sample < end; ++sample) ++counts[size_t(sample / across)];
}

}  // namespace

void DrawShape(Channel& channel, const GRect& rect) { channel.FillRect(rect, 255); }

void DrawShape(Channel& channel, const GEllipse& ellipse, ShapeEdges edges) {
  const GRect &box = ellipse.GetBox(), area = box.Intersection(channel.GetBounds());
  if (area.IsEmpty()) return;
  std::vector<uint8_t> row(size_t(area.Width()));
  for (int32_t y = area.top; y < area.bottom; ++y) {
    SelectionSuite::EllipseMask8(row.data(), 1, area.Width(), area.Width(), box.Height(), box.Width(), y - box.top,
                                 area.left - box.left);
    // Hard edges leave only 0 and 255; a value of exactly 128 becomes 0.
    if (edges == ShapeEdges::kHard)
      for (uint8_t& value : row) value = value > 128 ? 255 : 0;
    WriteRuns(channel, {area.left, y}, row);
  }
}

void DrawShape(Channel& channel, const GPolygon& polygon, ShapeEdges edges, WindingRule rule) {
  const GRect area = polygon.GetBounds().Intersection(channel.GetBounds());
  if (area.IsEmpty()) return;
  const GPoint samples = edges == ShapeEdges::kSmooth ? kSmoothSamples : GPoint{1, 1};
  const int full = samples.x * samples.y;
  PolygonScanner scanner(polygon.GetPoints(), rule);
  std::vector<uint8_t> row;
  for (int32_t y = area.top; y < area.bottom; ++y) {
    row.assign(size_t(area.Width()), 0);
    // Five lines lie at 0.1, 0.3, 0.5, 0.7 and 0.9 of the pixel's height, in the downward order
    // that the scanner needs.
    for (int32_t line = 0; line < samples.y; ++line)
      scanner.Scan(y + (line + 0.5) / samples.y,
                   [&](double from, double to) { CountSamples(row, samples.x, from - area.left, to - area.left); });
    // Where two stretches touch, a sample may have counted twice.
    for (uint8_t& count : row) count = uint8_t((std::min<int>(count, full) * 255 + full / 2) / full);
    WriteRuns(channel, {area.left, y}, row);
  }
}
