// Items that only show something: labels, pictures, frames and progress bars; and groups, which show nothing.
#include <QLabel>
#include <QProgressBar>
#include <QStyle>
#include <QTextLayout>
#include <algorithm>

#include "api/kvx_drawer.h"
#include "host/window/dialog.h"
#include "host/window/image.h"
#include "host/window/items/item_kinds.h"
#include "host/window/items/number_text.h"
#include "host/window/look/fonts.h"
#include "host/window/look/metrics.h"
#include "host/window/look/shapes.h"
#include "host/window/painted.h"

namespace window {
namespace {

// Text broken into lines between words, or inside one that is too long, as a path may be.
class Paragraph {
 public:
  Paragraph(const QFont& font, QString text, int width, Qt::Alignment alignment = Qt::AlignLeft)
      : layout_(text.replace('\n', QChar::LineSeparator), font) {
    QTextOption option(alignment);
    option.setWrapMode(QTextOption::WrapAtWordBoundaryOrAnywhere);
    layout_.setTextOption(option);
    layout_.beginLayout();
    for (QTextLine line = layout_.createLine(); line.isValid(); line = layout_.createLine()) {
      line.setLineWidth(width);
      line.setPosition({0, qreal(height_ + qRound((LineHeight(font) - line.height()) / 2))});
      height_ += LineHeight(font);
    }
    layout_.endLayout();
  }

  int height() const { return height_; }
  void Paint(QPainter& painter) const { layout_.draw(&painter, {}); }

 private:
  QTextLayout layout_;
  int height_ = 0;
};

class Label : public Item {
 public:
  explicit Label(const ItemSeed& seed)
      : Item(seed), label_(new Painted<QLabel>(seed.dialog.page(), [this](QPainter& painter) { Paint(painter); })) {
    label_->setTextFormat(Qt::PlainText);
    Adopt(label_);
  }

  void SetText(const QString& text) override {
    Item::SetText(text);
    SetKnown(true);
  }

  void SetValue(double value) override {
    value_ = value;
    SetText(FormatNumber(value, number_format_));
  }

  bool IsTextCut() const override {
    if (Wraps()) return WrappedHeight(label_->font(), text_, label_->width()) > label_->height();
    return TextWidth(label_->font(), WithoutMnemonic(text_)) > label_->width();
  }

  // A label's shortcut leads to the next item that takes the focus.
  void MeetNeighbours() override {
    Item::MeetNeighbours();
    if (Wraps() || !text_.contains('&')) return;
    const Item* next = dialog().NextItem(this);
    while (next && !(next->widget() && (next->widget()->focusPolicy() & Qt::TabFocus))) next = dialog().NextItem(next);
    label_->setBuddy(next ? next->widget() : nullptr);
  }

 private:
  bool Wraps() const { return Is(kKVXTextStaticMultiLineType) || text_.contains('\n'); }

  void Show() override {
    label_->setText(text_);
    label_->update();
  }

  void Paint(QPainter& painter) const {
    if (!known_) return;
    if (Wraps()) return Paragraph(label_->font(), text_, label_->width(), Alignment()).Paint(painter);
    const Qt::TextElideMode mode = style() & kKVXTruncateMiddleTextStaticStyle ? Qt::ElideMiddle : Qt::ElideRight;
    const bool underlined = label_->buddy() && label_->style()->styleHint(QStyle::SH_UnderlineShortcut) && !IsTextCut();
    const QString text = underlined ? text_ : Elided(label_->font(), WithoutMnemonic(text_), label_->width(), mode);
    painter.drawText(label_->rect(), int(Alignment() | Qt::AlignVCenter) | (underlined ? Qt::TextShowMnemonic : 0),
                     text);
  }

  QLabel* const label_;
};

class Picture : public Item {
 public:
  explicit Picture(const ItemSeed& seed) : Item(seed) {
    Adopt(new Painted<QLabel>(seed.dialog.page(), [this](QPainter& painter) {
      PaintIcon(painter, *this, widget()->isEnabled() ? kKVXStateNormal : kKVXStateDisabled);
    }));
  }
};

class Frame : public Item {
 public:
  explicit Frame(const ItemSeed& seed) : Item(seed) {
    Adopt(new Painted<QLabel>(seed.dialog.page(), [this](QPainter& painter) { Paint(painter); }));
    widget()->lower();  // an editor's style sheet fills it
    ActionMaskChanged();
  }

  bool IsTextCut() const override { return TextWidth(HeadingFont(), WithoutMnemonic(text_)) > bounds().width(); }

 private:
  // A frame lies around other items, and perhaps above them.
  void ActionMaskChanged() override { widget()->setAttribute(Qt::WA_TransparentForMouseEvents); }
  void Show() override { widget()->update(); }

  QFont HeadingFont() const {
    QFont font = widget()->font();
    font.setWeight(QFont::DemiBold);
    return font;
  }

  void Paint(QPainter& painter) const {
    const QRect rect = widget()->rect();
    if (text_.isEmpty()) return PaintBox(painter, rect, {}, CurrentTheme().line);
    painter.setFont(HeadingFont());
    painter.drawText(QRect(0, 0, rect.width(), kHeadingHeight), Qt::AlignVCenter,
                     Elided(painter.font(), WithoutMnemonic(text_), rect.width()));
  }
};

class ProgressBar : public Item {
 public:
  explicit ProgressBar(const ItemSeed& seed) : Item(seed), bar_(new QProgressBar(seed.dialog.page())) {
    number_format_.minimum = 0;
    number_format_.maximum = 100;
    bar_->setRange(0, kSteps);
    Adopt(bar_);
  }

 private:
  static constexpr int kSteps = 1000;

  bool HasTitle() const override { return false; }

  void Show() override {
    const double range = number_format_.maximum - number_format_.minimum;
    const double share = known_ && range > 0 ? std::clamp((value_ - number_format_.minimum) / range, 0.0, 1.0) : 0;
    bar_->setValue(qRound(share * kSteps));
    bar_->update();  // by itself it waits for a whole percent
  }

  QProgressBar* const bar_;
};

class Group : public Item {
 public:
  explicit Group(const ItemSeed& seed) : Item(seed) {}
};

}  // namespace

Item* MakeLabel(const ItemSeed& seed) { return new Label(seed); }
Item* MakePicture(const ItemSeed& seed) { return new Picture(seed); }
Item* MakeFrame(const ItemSeed& seed) { return new Frame(seed); }
Item* MakeProgressBar(const ItemSeed& seed) { return new ProgressBar(seed); }
Item* MakeGroup(const ItemSeed& seed) { return new Group(seed); }

int WrappedHeight(const QFont& font, const QString& text, int width) { return Paragraph(font, text, width).height(); }

bool PaintIcon(QPainter& painter, const Item& item, uint32_t state) {
  const bool disabled = state & kKVXStateDisabled;
  KVXIconHandle icon = disabled ? item.icon(kKVXIconDisabled) : nullptr;
  // A disabled picture of the plug-in is dimmed already, but little enough to be taken for an enabled one.
  if (disabled) painter.setOpacity(icon ? 0.6 : 0.36);
  if (!icon && (state & kKVXStateChosen)) icon = item.icon(kKVXIconSelected);
  if (!icon && (state & kKVXStateHovered)) icon = item.icon(kKVXIconRollover);
  if (!icon) icon = item.icon(kKVXIconNormal);
  if (icon) {
    const QSize margin = (item.widget()->size() - icon->GetSize()) / 2;
    painter.drawPixmap(margin.width(), margin.height(),
                       icon->GetPixmap(CurrentTheme().text, item.widget()->devicePixelRatio()));
  }
  painter.setOpacity(1);
  return icon != nullptr;
}

}  // namespace window
