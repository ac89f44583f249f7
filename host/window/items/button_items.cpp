// Push buttons, check boxes and radio buttons, with a text or a picture, and the button of a menu.
#include <QCheckBox>
#include <QKeyEvent>
#include <QPushButton>
#include <QRadioButton>
#include <QStyleOption>
#include <QToolButton>

#include "api/kvx_drawer.h"
#include "host/window/dialog.h"
#include "host/window/held_input.h"
#include "host/window/items/item_kinds.h"
#include "host/window/items/list.h"
#include "host/window/look/fonts.h"
#include "host/window/look/metrics.h"
#include "host/window/look/shapes.h"
#include "host/window/look/style.h"
#include "host/window/painted.h"

namespace window {
namespace {

// The value is ours: whatever a click makes of the widget's state, Show puts it right.
class Button : public Item {
 public:
  void SetValue(double value) override {
    if (IsRadio() && value != 0) ClearOtherRadios();
    Item::SetValue(HasState() ? value != 0 : value);
  }

  void SetHighlight(bool highlight) override { button_->setDown(highlight); }
  bool IsPressedByReturn() const override { return !HasState(); }

 protected:
  explicit Button(const ItemSeed& seed) : Item(seed) {
    if (!IsRadio()) return;
    const std::vector<Item*>& items = seed.dialog.items();
    const auto before = std::find_if(items.rbegin(), items.rend(), [](const Item* item) { return item->widget(); });
    const bool follows = before != items.rend() && (*before)->Is(type());
    radios_ = follows ? static_cast<Button*>(*before)->radios_ : std::make_shared<Radios>();
    radios_->push_back(this);
  }

  void AdoptButton(QAbstractButton* button) {
    button_ = button;
    button->setCheckable(HasState());
    button->setAutoExclusive(false);
    button->setFocusPolicy(Qt::TabFocus);  // after a click Space is the window's again
    connect(button, &QAbstractButton::clicked, this, [this] { Click(); });
    connect(button, &QAbstractButton::toggled, this, [this] {
      if (!IsOutOfStep()) return;
      CallWhenFree([self = Alive(this)] {
        if (self && self->IsOutOfStep()) self->Click();
      });
    });
    Adopt(button);
  }

  virtual void Click() {
    const bool on = IsRadio() || !known_ || value_ == 0;
    const Alive self(this);
    // First, because what the plug-in does about a field may set this button.
    if (HasState()) dialog().CommitFields();
    if (!self) return;
    if (HasState()) SetValue(on);
    NotifyUserChanged();
  }

  void Show() override {
    button_->setChecked(known_ && value_ != 0);
    button_->update();
  }

  bool IsRadio() const { return Is(kKVXTextRadioButtonType) || Is(kKVXPictureRadioButtonType); }
  bool HasState() const { return IsRadio() || Is(kKVXTextCheckBoxType) || Is(kKVXPictureCheckBoxType); }

  QAbstractButton* button_ = nullptr;

 private:
  // Stays true only when an assistive program has toggled the widget: when a user does, a click follows at once.
  bool IsOutOfStep() const {
    return button_->isChecked() != (known_ ? value_ != 0 : qobject_cast<QCheckBox*>(button_) != nullptr);
  }

  using Radios = std::vector<Alive<Button>>;

  void ClearOtherRadios() {
    for (const Alive<Button>& radio : *radios_) {
      if (radio && radio.get() != this) radio->SetValue(0);
    }
  }

  std::shared_ptr<Radios> radios_;
};

class TextButton : public Button {
 public:
  explicit TextButton(const ItemSeed& seed) : Button(seed) {
    QWidget* parent = seed.dialog.page();
    if (IsRadio()) {
      AdoptButton(new QRadioButton(parent));
    } else if (HasState()) {
      AdoptButton(check_box_ = new QCheckBox(parent));
    } else {
      AdoptButton(push_button_ = new QPushButton(parent));
      push_button_->setAutoDefault(false);
    }
  }

  void SetDefault(bool is_default) override {
    if (push_button_) push_button_->setDefault(is_default);
  }

  bool IsTextCut() const override {
    const int beside = push_button_ ? kButtonPadding / 2 : kGlyphSize + kGlyphGap;
    return !text_.isEmpty() && TextWidth(button_->font(), WithoutMnemonic(text_)) + beside > bounds().width();
  }

 private:
  void Show() override {
    button_->setText(QString(text_).replace("&& ", "& ").replace("& ", "&& "));  // Qt would take the blank for a key
    if (check_box_ == nullptr) return Button::Show();
    check_box_->setCheckState(!known_ ? Qt::PartiallyChecked : value_ != 0 ? Qt::Checked : Qt::Unchecked);
  }

  QPushButton* push_button_ = nullptr;
  QCheckBox* check_box_ = nullptr;
};

class PictureButton : public Button {
 public:
  explicit PictureButton(const ItemSeed& seed, ListOwner* owner = nullptr) : Button(seed), list_(owner) {
    AdoptButton(new Painted<QToolButton>(seed.dialog.page(), [this](QPainter& painter) { Paint(painter); }));
  }

  List* list() override { return HasState() ? nullptr : &list_; }

 protected:
  virtual void PaintWithoutIcon(QPainter& painter) const {
    painter.drawText(button_->rect(), Qt::AlignCenter, WithoutMnemonic(text_));
  }

  List list_;

 private:
  void Paint(QPainter& painter) const {
    QStyleOption option;
    option.initFrom(button_);
    const uint32_t state = StateOf(option) | (button_->isDown() || button_->isChecked() ? kKVXStateChosen : 0);
    PaintFlatGround(painter, button_->rect(), state);
    if (!PaintIcon(painter, *this, state)) PaintWithoutIcon(painter);
  }
};

class MenuButton : public ListOwner, public PictureButton {
 public:
  explicit MenuButton(const ItemSeed& seed) : PictureButton(seed, this) {
    connect(button_, &QAbstractButton::pressed, this, [this] { Open(); });
  }

  void Press() override {
    if (IsUsable()) Open();
  }

 private:
  void Click() override {}  // the press has done it all

  void Open() {
    const Alive self(this);
    Entry* chosen = list_.ShowMenu({button_->mapToGlobal(QPoint()), button_->size()}, button_);
    if (!self) return;
    button_->setDown(false);  // the menu got the release
    if (chosen) Choose(*chosen);
  }

  void Choose(Entry& entry) override {
    list_.Select(entry, true);
    NotifyUserChanged();
  }

  void PaintWithoutIcon(QPainter& painter) const override {
    const QPointF centre = QRectF(button_->rect()).center();
    const QColor ink = painter.pen().color();
    if (!(style() & kKVXRoundPopupMenuStyle)) return PaintChevron(painter, centre, Qt::DownArrow, ink);
    for (const qreal offset : {-5, 0, 5}) PaintDot(painter, centre + QPointF(0, offset), 1.4, ink);
  }
};

}  // namespace

Item* MakeTextButton(const ItemSeed& seed) { return new TextButton(seed); }
Item* MakePictureButton(const ItemSeed& seed) { return new PictureButton(seed); }
Item* MakeMenuButton(const ItemSeed& seed) { return new MenuButton(seed); }

}  // namespace window
