#include <QApplication>
#include <QFileInfo>
#include <QIcon>
#include <algorithm>
#include <bit>
#include <deque>
#include <map>
#include <memory>
#include <new>
#include <span>

#include "host/window/conversions.h"
#include "host/window/drawer.h"
#include "host/window/image.h"
#include "host/window/suites/suites.h"

static_assert(std::endian::native == std::endian::little, "blue, green, red, alpha is taken for Qt's ARGB32");

struct KVXImageBody {
  QImage pixels;  // never shared, so that its address lasts
  bool has_alpha;
  std::unique_ptr<KVXDrawerBody> drawer;

  // Qt reads the fourth byte in any case.
  void SettleAlpha() {
    if (has_alpha) return;
    for (QRgb& pixel : std::span(reinterpret_cast<QRgb*>(pixels.bits()), size_t(pixels.sizeInBytes()) / sizeof(QRgb)))
      pixel |= qRgba(0, 0, 0, 255);
  }
};

KVXIconBody::KVXIconBody(const QImage& pixels, int scale)
    : image_(pixels.copy().convertToFormat(QImage::Format_ARGB32_Premultiplied)) {
  image_.setDevicePixelRatio(scale);
  const std::span all(reinterpret_cast<const QRgb*>(image_.constBits()), size_t(image_.sizeInBytes()) / sizeof(QRgb));
  is_symbol_ = std::ranges::none_of(all, [](QRgb pixel) { return pixel & RGB_MASK; }) &&
               std::ranges::any_of(all, [](QRgb pixel) { return qAlpha(pixel) == 0; });
}

QPixmap KVXIconBody::GetPixmap(const QColor& ink, qreal ratio) const {
  QImage shown = image_.scaled(GetSize() * ratio, Qt::IgnoreAspectRatio, Qt::SmoothTransformation);
  if (is_symbol_ && !shown.isNull()) {
    QPainter painter(&shown);
    painter.setCompositionMode(QPainter::CompositionMode_SourceIn);
    painter.fillRect(shown.rect(), ink);
  }
  shown.setDevicePixelRatio(ratio);
  return QPixmap::fromImage(shown);
}

namespace window {
namespace {

KVXImageHandle Create(int32_t width, int32_t height, bool has_alpha) {
  QImage pixels(width, height, QImage::Format_ARGB32);
  if (pixels.isNull()) return nullptr;
  pixels.fill(0u);
  return new (std::nothrow) KVXImageBody{std::move(pixels), has_alpha, nullptr};
}

uint8_t* GetPixels(KVXImageHandle image, int32_t* row_bytes) {
  if (row_bytes) *row_bytes = image ? int32_t(image->pixels.bytesPerLine()) : 0;
  return image ? image->pixels.bits() : nullptr;
}

KVXDrawerHandle BeginDraw(KVXImageHandle image) {
  if (!image || image->drawer) return nullptr;
  image->SettleAlpha();
  const QRect all = image->pixels.rect();
  image->drawer = std::make_unique<KVXDrawerBody>(image->pixels, all, all, 1, kKVXDefaultFont);
  return image->drawer.get();
}

void EndDraw(KVXImageHandle image) {
  if (image) image->drawer.reset();
}

KVXIconHandle MakeIcon(KVXImageHandle image, int32_t scale) {
  if (!image || scale < 1) return nullptr;
  image->SettleAlpha();
  return new KVXIconBody(image->pixels, scale);
}

// Desktops name a program's icon as they name the program, or the one that its link leads to.
KVXIconHandle MakeProgramIcon(const char* path, int32_t size) {
  constexpr int kScale = 2;
  if (QIcon::themeName().isEmpty()) QIcon::setThemeName("hicolor");  // where programs install theirs
  const QFileInfo program(ToQt(path));
  for (const QString& name : {program.fileName(), QFileInfo(program.canonicalFilePath()).fileName()}) {
    const QImage found = QIcon::fromTheme(name).pixmap(QSize(size, size) * kScale, 1).toImage();
    if (!found.isNull())
      return new KVXIconBody(found.scaled(QSize(size, size) * kScale, Qt::KeepAspectRatio, Qt::SmoothTransformation),
                             kScale);
  }
  return nullptr;
}

// Like the application they are never destroyed: Qt can't free a cursor when the program is ending.
KVXCursorHandle Keep(const QCursor& cursor) {
  static auto& cursors = *new std::deque<KVXCursorBody>;
  return &cursors.emplace_back(KVXCursorBody{cursor});
}

KVXCursorHandle MakeCursor(KVXIconHandle icon, KVXPoint hot_spot) {
  if (!icon) return nullptr;
  const QPixmap picture = icon->GetPixmap(Qt::black, qApp->devicePixelRatio());
  // X11 counts the hot spot in pixels of the picture, and Qt hands it on as it is.
  const qreal scale = QApplication::platformName() == "xcb" ? picture.devicePixelRatio() : 1;
  return Keep(QCursor(picture, qRound(hot_spot.x * scale), qRound(hot_spot.y * scale)));
}

KVXCursorHandle GetStockCursor(int32_t number) {
  static const std::map<int32_t, KVXCursorHandle> stock = {
      {kKVXCursorBusy, Keep(Qt::BusyCursor)},         {kKVXCursorArrow, Keep(Qt::ArrowCursor)},
      {kKVXCursorDrop, Keep(Qt::DragMoveCursor)},     {kKVXCursorClosedHand, Keep(Qt::ClosedHandCursor)},
      {kKVXCursorOpenHand, Keep(Qt::OpenHandCursor)}, {kKVXCursorPointingHand, Keep(Qt::PointingHandCursor)},
      {kKVXCursorGrab, Keep(Qt::ClosedHandCursor)}};
  const auto found = stock.find(number);
  return found == stock.end() ? nullptr : found->second;
}

KVXPoint ToPoint(QSize size) { return {size.width(), size.height()}; }

}  // namespace

const KVXImageSuite kImageSuite = {
    .size = sizeof(KVXImageSuite),
    .version = kKVXImageSuiteVersion,
    .Create = Create,
    .Destroy = [](KVXImageHandle image) { delete image; },
    .GetSize = [](KVXImageHandle image) { return image ? ToPoint(image->pixels.size()) : KVXPoint{}; },
    .GetPixels = GetPixels,
    .BeginDraw = BeginDraw,
    .EndDraw = EndDraw,
    .MakeIcon = MakeIcon,
    .MakeProgramIcon = MakeProgramIcon,
    .GetIconSize = [](KVXIconHandle icon) { return icon ? ToPoint(icon->GetSize()) : KVXPoint{}; },
    .DestroyIcon = [](KVXIconHandle icon) { delete icon; },
    .MakeCursor = MakeCursor,
    .GetStockCursor = GetStockCursor,
};

}  // namespace window
