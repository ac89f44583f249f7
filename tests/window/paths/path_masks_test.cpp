#include <gtest/gtest.h>

#include <QImage>
#include <QPainter>
#include <QPainterPath>

#include "tests/imaging/geometry/test_paths.h"

namespace {

constexpr int32_t kSide = 120;

QImage PaintWithQt(const VDPathComponent& component) {
  const auto to_qt = [](FloatPoint point) { return QPointF(point.h, point.v); };
  QPainterPath path;
  path.setFillRule(component.IsNonZeroWinding() ? Qt::WindingFill : Qt::OddEvenFill);
  for (const VDSubPath& outline : component.GetSubPaths()) {
    path.moveTo(to_qt(outline.GetKnot(0).anchor));
    for (int32_t i = 0; i < outline.GetSegmentCount(); ++i) {
      const Cubic curve = outline.GetSegment(i);
      path.cubicTo(to_qt(curve[1]), to_qt(curve[2]), to_qt(curve[3]));
    }
  }
  QImage image(kSide, kSide, QImage::Format_Alpha8);
  image.fill(0);
  QPainter painter(&image);
  painter.setRenderHint(QPainter::Antialiasing);
  painter.fillPath(path, Qt::black);
  return image;
}

TEST(PathMasks, AgreeWithQPainter) {
  const VDSubPath circle = CircleOutline({60.3, 59.6}, 50), star = StarOutline({60, 60}, 55);
  const VDPath paths[] = {FilledPath({circle}), FilledPath({star}, false), FilledPath({star}, true),
                          FilledPath({circle, CircleOutline({55, 62}, 30)})};
  for (const VDPath& path : paths) {
    SCOPED_TRACE(&path - paths);
    const std::vector<uint8_t> ours = RenderMask(path, {0, 0, kSide, kSide});
    const QImage theirs = PaintWithQt(path.GetComponent(0));
    const auto at = [&](int32_t v, int32_t h) { return int{theirs.constScanLine(v)[h]}; };
    double edge_error = 0, edge_pixels = 0, far_off = 0;
    for (int32_t v = 1; v < kSide - 1; ++v) {
      for (int32_t h = 1; h < kSide - 1; ++h) {
        const int around = at(v - 1, h) + at(v + 1, h) + at(v, h - 1) + at(v, h + 1) + at(v, h);
        const int error = std::abs(ours[size_t(v * kSide + h)] - at(v, h));
        const bool is_edge = around != 0 && around != 5 * 255;
        ASSERT_TRUE(is_edge || error == 0) << h << ", " << v;
        far_off += error > 255 / 5;
        edge_error += error;
        edge_pixels += is_edge;
      }
    }
    EXPECT_LT(edge_error / edge_pixels, 6);
    EXPECT_LE(far_off, 5);  // where the star's edges cross within a pixel, Qt sums areas
  }
}

}  // namespace
