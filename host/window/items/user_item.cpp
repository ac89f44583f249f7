#include "host/window/items/user_item.h"

#include <QAccessibleWidget>
#include <QPainter>
#include <algorithm>
#include <utility>

#include "host/window/dialog.h"
#include "host/window/held_input.h"
#include "host/window/look/shapes.h"
#include "host/window/tracking.h"

namespace window {
namespace {

std::vector<Alive<UserItem>> waiting_items;  // to be drawn

}  // namespace

class UserItem::View : public QWidget {
 public:
  explicit View(UserItem& item) : QWidget(item.dialog().page()), item_(&item) {
    setFocusPolicy(Qt::StrongFocus);
    setAttribute(Qt::WA_NoMousePropagation);
  }

  // For screen readers.
  static QAccessibleInterface* Describe(const QString& class_name, QObject* object);

 private:
  bool event(QEvent* event) override {
    if (item_) Follow(*event);
    return QWidget::event(event);
  }

  void Follow(const QEvent& event) {
    switch (event.type()) {
      case QEvent::FocusIn: {
        const Qt::FocusReason reason = static_cast<const QFocusEvent&>(event).reason();
        if (reason == Qt::OtherFocusReason)
          reached_by_key_ = GetHeldCharacter() != 0;  // the plug-in moves the focus, and may do so for a key
        else if (reason != Qt::ActiveWindowFocusReason && reason != Qt::PopupFocusReason)
          reached_by_key_ =
              (reason == Qt::TabFocusReason || reason == Qt::BacktabFocusReason) &&
              window()->testAttribute(Qt::WA_KeyboardFocusChange);  // a window that opens gives that reason too
        break;
      }
      case QEvent::Show:
        item_->DrawSoon();
        break;
      case QEvent::Resize:
      case QEvent::PaletteChange:
      case QEvent::EnabledChange:
        item_->Invalidate(nullptr);
        break;
      default:
        break;
    }
  }

  void paintEvent(QPaintEvent*) override {
    if (!item_) return;
    if (!item_->PictureFits()) item_->Invalidate(nullptr);  // also on a screen of another scale
    QPainter painter(this);
    if (item_->picture_) painter.drawImage(0, 0, *item_->picture_);
    if (hasFocus() && reached_by_key_) PaintFocusRing(painter, rect());
  }

  const Alive<UserItem> item_;
  bool reached_by_key_ = false;
};

UserItem::UserItem(const ItemSeed& seed) : Item(seed) { Adopt(new View(*this)); }

Item* MakeUserItem(const ItemSeed& seed) { return new UserItem(seed); }

bool UserItem::DefaultTrack(const KVXTracker& tracker) {
  return tracker.action == kKVXActionPress ||
         (tracker.action == kKVXActionRelease && LocalRect().contains(tracker.point.x, tracker.point.y));
}

void UserItem::SetMagnification(double magnification) {
  if (!(magnification > 0)) return;
  magnification_ = magnification;
  picture_.reset();
  Invalidate(nullptr);
}

void UserItem::Invalidate(const QRect* part) {
  if (part && !part->isValid()) return;
  invalid_ |= part ? *part & LocalRect() : LocalRect();
  DrawSoon();
}

void UserItem::Update() {
  const QPointer<QWidget> view = widget();
  Draw();
  if (view) view->repaint();
}

bool UserItem::IsTextCut() const { return std::ranges::any_of(texts_, &DrawnText::cut); }

bool UserItem::PictureFits() const {
  const qreal ratio = widget()->devicePixelRatio();
  return picture_ && picture_->devicePixelRatio() == ratio && picture_->size() == widget()->size() * ratio;
}

void UserItem::DrawSoon() {
  if (invalid_.isEmpty() || std::exchange(draw_waits_, true)) return;
  if (waiting_items.empty()) CallWhenFree(DrawWaiting);
  waiting_items.emplace_back(this);
}

void UserItem::DrawWaiting() {
  for (const Alive<UserItem>& item : std::exchange(waiting_items, {})) {
    if (!item) continue;
    item->draw_waits_ = false;
    item->Draw();
  }
}

void UserItem::Draw() {
  if (drawing_ || !IsShown() || LocalRect().isEmpty()) return;
  if (!PictureFits()) {
    picture_ =
        std::make_shared<QImage>(widget()->size() * widget()->devicePixelRatio(), QImage::Format_ARGB32_Premultiplied);
    picture_->setDevicePixelRatio(widget()->devicePixelRatio());
    picture_->fill(Qt::transparent);
    texts_.clear();
    invalid_ = LocalRect();
  }
  const QRect area = std::exchange(invalid_, {});
  if (area.isEmpty() || picture_->isNull()) return;

  const Alive self(this);
  const std::shared_ptr<QImage> picture = picture_;
  KVXDrawerBody drawer(*picture, LocalRect(), area, magnification_, font());
  drawer.Erase();
  drawing_ = true;
  if (procs.draw) procs.draw(this, &drawer);
  if (!self) return;
  drawing_ = false;
  ReplaceTexts(Magnify(area, magnification_), drawer.GetDrawnTexts());
  widget()->update(Magnify(area, magnification_));
  DrawSoon();  // what the procedure has made invalid again
}

void UserItem::ReplaceTexts(const QRect& drawn, const std::vector<DrawnText>& texts) {
  std::erase_if(texts_, [&](const DrawnText& text) { return text.place.intersects(drawn); });
  texts_.insert(texts_.end(), texts.begin(), texts.end());
  std::ranges::sort(texts_, {}, [](const DrawnText& text) { return std::pair(text.place.top(), text.place.left()); });
  QStringList lines;
  for (const DrawnText& text : texts_) lines << text.text;
  if (const QString all = lines.join('\n'); all != widget()->accessibleDescription())
    widget()->setAccessibleDescription(all);
  MeetNeighbours();
}

// The item's name tells what is chosen in it, as a screen reader tells no more of such an item.
void UserItem::MeetNeighbours() {
  const auto chosen = std::ranges::find_if(texts_, &DrawnText::chosen_tab);
  const QString value = chosen != texts_.end() ? chosen->text : text_;
  const QString name = value.isEmpty() ? AccessibleName() : AccessibleName() + ": " + value;
  if (widget()->accessibleName() != name) widget()->setAccessibleName(name);
}

QAccessibleInterface* UserItem::View::Describe(const QString&, QObject* object) {
  class Accessible : public QAccessibleWidget {
   public:
    explicit Accessible(View& view) : QAccessibleWidget(&view), view_(view) {}

    QAccessible::Role role() const override {
      const bool has_tabs = view_.item_ && std::ranges::any_of(view_.item_->texts_, &DrawnText::chosen_tab);
      return has_tabs ? QAccessible::PageTabList : QAccessible::Canvas;
    }

   private:
    const View& view_;
  };
  auto* view = dynamic_cast<View*>(object);
  return view ? new Accessible(*view) : nullptr;
}

void UserItem::StartAccessibility() { QAccessible::installFactory(View::Describe); }

}  // namespace window
