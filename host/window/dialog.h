// A dialog of the plug-in: its window, its items, its modal run and its keys.
#pragma once

#include <QWidget>
#include <vector>

#include "api/kvx_dialog.h"
#include "host/window/mortal.h"

struct KVXDialogBody {};

class QKeyEvent;
class QScreen;

namespace window {

class Item;

class Dialog : public Mortal, public KVXDialogBody {
 public:
  // Null for a null handle and for a dialog that was destroyed.
  static Dialog* From(KVXDialogHandle handle);
  // The dialog whose window this is, or null.
  static Dialog* Of(const QWidget* window);

  // Makes a dialog with a hidden window of its own.
  Dialog(const QString& title, QSize size, bool resizable);
  // Items on a part of another window, which isn't run. The dialog owns the panel.
  explicit Dialog(QWidget* panel);
  ~Dialog() override;
  void Destroy();

  QWidget* window() const { return window_; }
  // Carries the items. It scrolls where the window is smaller, as on a small screen or in a tile.
  QWidget* page() const { return page_; }

  KVXDialogProcs procs = {};
  void* user_data = nullptr;

  int32_t RunModal();
  void EndModal(int32_t result);
  void Show(bool visible);
  bool IsActive() const;
  // The place of the window, and the size of the page.
  QRect GetBounds() const;
  void SetBounds(const QRect& bounds);
  void SetMinSize(QSize size);
  // Scrolls to an item's widget.
  void Reveal(QWidget& widget);
  void Update();

  // The items stand in the order of their making. Walk a copy when the plug-in may be called on the way.
  const std::vector<Item*>& items() const { return items_; }
  Item* FindItem(int32_t id) const;
  Item* NextItem(const Item* item) const;
  void Add(Item& item);
  void Remove(Item& item);

  void SetDefaultItem(int32_t id);
  int32_t default_item() const { return default_item_; }
  int32_t cancel_item = 0;

  // ---- Calls of the plug-in. Any of them may destroy the dialog. ----

  void Notify(const KVXNotifier& notifier);
  // Offers the key to the track procedure. True: it was used.
  bool TrackKey(const QKeyEvent& event);
  // Return and Escape, which no item has used. True: it was one of them.
  bool PressByKey(const QKeyEvent& event);
  // What Escape and the close box do.
  void Close();
  // Whether it came from another that waits below it, as all do but the main one.
  bool StandsOverAnother() const;
  // Takes over what the user has typed into any field.
  void CommitFields();

  // The window has taken the focus from a widget that can't keep it: the next Tab goes on from there.
  void KeepTabPlace(QWidget& widget) { tab_place_ = &widget; }

  // Brings the items' accessible names up to date soon: they depend on their neighbours.
  void RenameItems();

 private:
  struct Run;

  bool eventFilter(QObject* watched, QEvent* event) override;
  // Makes the page as large as `size`, and the window too if the screen has room for it.
  void Resize(QSize size, const QScreen& screen);
  bool RouteKey(const QKeyEvent& event);
  bool TabFromKeptPlace(bool forward);
  void ReportBounds();
  void PlaceOver(QWidget* below);
  // Now, or when the plug-in's work has returned.
  void WhenFree(void (Dialog::*call)());

  QPointer<QWidget> window_;
  QPointer<QWidget> page_;
  QPointer<QWidget> tab_place_;
  std::vector<Item*> items_;
  Run* run_ = nullptr;
  QRect reported_bounds_;
  int32_t default_item_ = 0;
  bool resizable_ = false;
  bool placed_ = false;
  bool setting_bounds_ = false;
  bool renaming_ = false;
};

// The window that the user can work in now: a dialog, an alert, a file or colour dialog. Null when none is shown.
QWidget* TopWindow();
// A screen without the desktop's panels.
QRect GetWorkArea(const QScreen& screen);
// What of it windows can fill below their title bars.
QRect GetRoom(const QScreen& screen);
// The place moved so that all of it is on a screen, or at least its top left corner.
QRect MoveOnto(const QRect& screen, QRect place);
// Has the desktop keep a window above another, which may be null and doesn't come to own it.
void StandOver(QWidget& window, QWidget* below);

}  // namespace window
