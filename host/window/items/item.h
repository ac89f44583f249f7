// The base of all items: the state that every kind has, the plug-in's procedures, and the road of pointer, keys and
// notifiers to them. A kind makes its widget, hands it to Adopt, and overrides what it shows.
#pragma once

#include <QCursor>
#include <QFont>
#include <QWidget>
#include <array>
#include <memory>
#include <vector>

#include "api/kvx_item.h"
#include "host/window/mortal.h"

struct KVXItemBody {};

class QKeyEvent;

namespace window {

class Dialog;
class List;

// What every kind is made from.
struct ItemSeed {
  Dialog& dialog;
  int32_t id;
  const char* type;  // one of the interface's constants, so it lasts
  uint32_t options;
};

class Item : public Mortal, public KVXItemBody {
 public:
  // Null for a null handle and for an item that was destroyed.
  static Item* From(KVXItemHandle handle);
  // The item that this widget, or one of its parents, shows; else null.
  static Item* Of(const QWidget* widget);

  ~Item() override;
  void Destroy();

  Dialog& dialog() const { return dialog_; }
  int32_t id() const { return id_; }
  const char* type() const { return type_; }
  bool Is(const char* type) const;
  QWidget* widget() const { return widget_; }  // null for a group
  virtual List* list() { return nullptr; }

  void SetProcs(const KVXItemProcs& new_procs);
  KVXItemProcs procs = {};
  void* user_data = nullptr;

  // ---- Calls of the plug-in. Any of them may destroy the item and its dialog. ----

  // Tells the item, then the dialog.
  void Notify(int32_t kind);
  // The user has worked the item: a field that is still being edited is committed first.
  void NotifyUserChanged();
  // The track procedure or the default, whatever the mask says.
  bool Track(const KVXTracker& tracker);
  virtual bool DefaultTrack(const KVXTracker&) { return false; }
  void DefaultNotify(const KVXNotifier& notifier);
  // Does what a click does, if the item is enabled: for Return, Escape and the close box.
  virtual void Press();
  // Whether Return presses the item while it has the focus, as it does push buttons and menus.
  virtual bool IsPressedByReturn() const { return false; }
  // Fields take over what the user has typed. False when it was no number that they can have.
  virtual bool Commit() { return true; }

  // ---- State ----

  void AddMember(Item& member);
  void SetVisible(bool visible);
  bool visible() const { return visible_; }
  void SetEnabled(bool enabled);
  bool enabled() const { return enabled_; }
  bool IsShown() const;   // with its groups
  bool IsUsable() const;  // enabled, with its groups
  void SetActive(bool active);
  bool IsActive() const;
  void SetKnown(bool known);
  bool known() const { return known_; }
  void SetStyle(uint32_t style);
  uint32_t style() const { return style_; }
  void SetActionMask(uint32_t mask);
  uint32_t action_mask() const { return action_mask_; }

  void Place(const QRect& bounds);  // without a notifier
  void SetBounds(const QRect& bounds);
  const QRect& bounds() const { return bounds_; }
  virtual void SetMagnification(double) {}
  virtual double magnification() const { return 1; }
  QRect LocalRect() const;
  QPoint ToDialog(QPoint local) const;
  QPoint FromDialog(QPoint point) const;

  virtual void Invalidate(const QRect* part);  // in the item's coordinates; null is all
  virtual void Update();

  virtual void SetText(const QString& text);
  virtual QString Text() const { return text_; }
  void SetTip(const QString& tip);
  const QString& tip() const { return tip_; }
  void SetAccessibleName(const QString& name);
  // The name that was set, else the title, else the label to the left of a field, else the tip.
  QString AccessibleName() const;
  // Brings up to date what depends on the neighbours: the accessible name, and where a label's shortcut leads.
  virtual void MeetNeighbours();
  // Whether the title or the chosen entry is shown shortened.
  virtual bool IsTextCut() const { return false; }
  void SetFont(int32_t font);
  int32_t font() const { return font_; }
  void SetJustify(int32_t justify);
  int32_t justify() const { return justify_; }
  int32_t max_text_length = 0;
  virtual void SetSelection(int32_t /*start*/, int32_t /*end*/) {}
  virtual std::pair<int32_t, int32_t> Selection() const { return {0, 0}; }

  virtual void SetValue(double value);
  virtual double Value() const { return value_; }
  virtual void SetNumberFormat(const KVXNumberFormat& format);
  const KVXNumberFormat& number_format() const { return number_format_; }

  void SetIcon(int32_t state, KVXIconHandle icon);
  KVXIconHandle icon(int32_t state) const;
  virtual void SetHighlight(bool) {}
  virtual void SetDefault(bool) {}  // whether Return presses it
  void SetCursor(KVXCursorHandle cursor);

 protected:
  explicit Item(const ItemSeed& seed);

  // Makes a child of `dialog().page()` the item's widget, which the item owns from now on.
  void Adopt(QWidget* widget);
  bool eventFilter(QObject* watched, QEvent* event) override;

  // Brings the widget up to date with the text, value, known state, style, font, justification, format and icons.
  virtual void Show() {}
  // Whether the widget uses this key before the dialog's track procedure may see it.
  virtual bool TakesKey(const QKeyEvent&) const { return false; }
  // Whether Text() is a title, and so can name the item.
  virtual bool HasTitle() const { return true; }
  // Where Space clicks, in the item's coordinates.
  virtual QPoint KeyboardPoint() const { return LocalRect().center(); }
  // The track procedure has used a release there.
  virtual void Clicked(QPoint) {}
  // With an empty mask the pointer goes through, and the item takes no focus.
  virtual void ActionMaskChanged();

  Qt::Alignment Alignment() const;
  // True while a setter moves the focus: what that causes must not reach the plug-in before the setter has returned.
  static bool IsSetterMovingFocus();

  const Item* LabelToTheLeft() const;

  QString text_;
  double value_ = 0;
  bool known_ = true;
  KVXNumberFormat number_format_;

 private:
  void ApplyVisibleAndEnabled();
  bool TrackIfWanted(const KVXTracker& tracker);
  bool RouteKey(const QKeyEvent& event);
  bool ClickWithSpace();
  bool ShowTip(const QPoint& screen_point) const;

  Dialog& dialog_;
  const int32_t id_;
  const char* const type_;
  QPointer<QWidget> widget_;
  Alive<Item> group_;
  std::vector<Alive<Item>> members_;
  QRect bounds_;
  QString tip_;
  QString accessible_name_;
  std::array<std::shared_ptr<KVXIconBody>, kKVXIconStates> icons_;
  uint32_t style_ = 0;
  uint32_t action_mask_ = kKVXMaskDefault;
  int32_t font_ = kKVXDefaultFont;
  int32_t justify_ = kKVXLeftJustify;
  Qt::FocusPolicy focus_policy_ = Qt::NoFocus;  // the widget's own, while an empty mask overrules it
  bool visible_ = true;
  bool enabled_ = true;
};

// Makes an item of the type and enters it in the dialog. Null for a type that isn't made.
Item* MakeItem(Dialog& dialog, int32_t id, const char* type, const QRect& bounds, uint32_t options);

// A title without the marks of its shortcut.
QString WithoutMnemonic(const QString& title);

void SetToolTipsShown(bool shown);

}  // namespace window
