#include "tests/window/driver/scene.h"

#include <QAbstractItemView>
#include <QApplication>
#include <QComboBox>
#include <QLabel>
#include <QMenu>
#include <QPainter>
#include <QRegularExpression>
#include <algorithm>

#include "host/window/conversions.h"
#include "host/window/dialog.h"
#include "host/window/items/user_item.h"
#include "host/window/suites/suites.h"

namespace scene {
namespace {

using window::Item;

bool IsStockControl(const QWidget& widget) {
  if (widget.inherits("QHeaderView")) return false;
  for (const char* kind :
       {"QLabel", "QAbstractButton", "QComboBox", "QAbstractSpinBox", "QLineEdit", "QAbstractItemView"})
    if (widget.inherits(kind)) return true;
  return false;
}

void CollectControls(const QWidget& parent, std::vector<QWidget*>& controls) {
  for (QWidget* child : parent.findChildren<QWidget*>(Qt::FindDirectChildrenOnly)) {
    if (child->isWindow() || !child->isVisible() || child->size().isEmpty()) continue;
    if (Item::Of(child) || IsStockControl(*child)) {
      controls.push_back(child);
    } else {
      CollectControls(*child, controls);
    }
  }
}

QString GetName(const QWidget& widget) {
  if (const Item* item = Item::Of(&widget)) return item->AccessibleName();
  if (!widget.accessibleName().isEmpty()) return widget.accessibleName();
  for (const QLabel* label : widget.window()->findChildren<QLabel*>())
    if (label->buddy() == &widget) return label->text();
  return widget.inherits("QLineEdit") || widget.inherits("QAbstractSpinBox") ? "" : widget.property("text").toString();
}

QAbstractItemView* FindView(QWidget* widget) {
  auto* view = qobject_cast<QAbstractItemView*>(widget);
  return view || !widget ? view : widget->findChild<QAbstractItemView*>();
}

// The rows that can be chosen.
std::vector<QModelIndex> ListRows(const QAbstractItemView& view) {
  std::vector<QModelIndex> rows;
  for (int row = 0; row < view.model()->rowCount(view.rootIndex()); ++row)
    if (const QModelIndex index = view.model()->index(row, 0, view.rootIndex()); index.flags() & Qt::ItemIsEnabled)
      rows.push_back(index);
  return rows;
}

std::optional<Spot> LocateText(QWidget& widget, const QString& text) {
  if (const auto* user = dynamic_cast<window::UserItem*>(Item::Of(&widget)))
    for (const window::DrawnText& drawn : user->GetDrawnTexts())
      if (Plain(drawn.text) == text) return Spot{&widget, drawn.place};
  if (auto* view = qobject_cast<QAbstractItemView*>(&widget))
    for (const QModelIndex& row : ListRows(*view))
      if (Plain(row.data().toString()) == text) {
        view->scrollTo(row);
        return Spot{view->viewport(), view->visualRect(row) & view->viewport()->rect()};
      }
  return std::nullopt;
}

// The extras of a file dialog are the items of a dialog on a part of it.
QWidget* FindItemWidget(int32_t id) {
  QWidget* top = window::TopWindow();
  if (!top) return nullptr;
  for (QWidget* widget : top->findChildren<QWidget*>())
    if (const Item* item = Item::Of(widget); item && item->id() == id && widget->window() == top) return item->widget();
  return nullptr;
}

std::vector<std::string> ListEntries(Item& item) {
  const KVXListSuite& lists = window::kListSuite;
  const KVXListHandle list = window::kItemSuite.GetList(&item);
  std::vector<std::string> entries;
  for (int32_t i = 0; i < lists.Count(list); ++i)
    if (const KVXEntryHandle entry = lists.At(list, i); lists.GetEnabled(entry) && !lists.GetSeparator(entry))
      entries.push_back(lists.GetText(entry));
  return entries;
}

bool CanBeChosen(const QAction& action) { return action.isEnabled() && action.isVisible() && !action.isSeparator(); }

}  // namespace

QString Plain(QString text) {
  static const QRegularExpression marks("&|:\\s*$");  // making it takes longer than some steps that are timed
  return text.remove(marks).trimmed();
}

std::vector<QWidget*> ListDialogs() {
  const auto depth = [](const QWidget* widget) {
    int parents = 0;
    while ((widget = widget->parentWidget())) ++parents;
    return parents;
  };
  std::vector<QWidget*> dialogs;
  for (QWidget* widget : QApplication::topLevelWidgets())
    if (widget->isVisible() && widget->windowType() != Qt::Popup && widget->windowType() != Qt::ToolTip)
      dialogs.push_back(widget);
  std::ranges::sort(dialogs, {},
                    [&](const QWidget* widget) { return std::pair(widget == window::TopWindow(), depth(widget)); });
  return dialogs;
}

std::vector<QWidget*> ListControls() {
  std::vector<QWidget*> controls;
  if (const QWidget* top = window::TopWindow()) CollectControls(*top, controls);
  return controls;
}

std::optional<Spot> Locate(const Control& control) {
  if (control.name.empty()) {
    QWidget* widget = FindItemWidget(control.id);
    return widget ? std::optional(Spot{widget, widget->rect()}) : std::nullopt;
  }
  const QString name = Plain(QString::fromStdString(control.name));
  std::vector<QWidget*> controls = ListControls();
  // A label lends its name to the field beside it, which is meant then.
  std::ranges::stable_partition(controls, [](const QWidget* widget) { return widget->focusPolicy() != Qt::NoFocus; });
  for (QWidget* widget : controls) {
    if (const std::optional<Spot> spot = LocateText(*widget, name)) return spot;
    if (Plain(GetName(*widget)) == name) return Spot{widget, widget->rect()};
  }
  for (QWidget* widget : controls)
    if (Plain(QString::fromStdString(Describe(*widget).text)) == name) return Spot{widget, widget->rect()};
  return std::nullopt;
}

Reading Describe(QWidget& widget) {
  Reading reading;
  reading.name = Plain(GetName(widget)).toStdString();
  reading.bounds = window::ToKVX(widget.rect().translated(widget.mapTo(widget.window(), QPoint())));
  reading.visible = widget.isVisible();
  reading.enabled = widget.isEnabled();
  const QWidget* focus = widget.window()->focusWidget();
  reading.focused = focus == &widget || widget.isAncestorOf(focus);
  if (Item* item = Item::Of(&widget)) {
    reading.id = item->id();
    reading.type = item->type();
    reading.text = (item->Is(kKVXUserType) ? widget.accessibleDescription() : item->Text()).toStdString();
    reading.tip = item->tip().toStdString();
    reading.value = item->Value();
    reading.entries = ListEntries(*item);
    reading.known = item->known();
  } else {
    reading.type = widget.metaObject()->className();
    reading.text = widget.property(widget.inherits("QComboBox") ? "currentText" : "text").toString().toStdString();
    reading.tip = widget.toolTip().toStdString();
    reading.value = widget.property(widget.inherits("QAbstractButton") ? "checked" : "value").toDouble();
    if (const auto* popup = qobject_cast<QComboBox*>(&widget))
      for (int i = 0; i < popup->count(); ++i) reading.entries.push_back(popup->itemText(i).toStdString());
  }
  return reading;
}

QStringList ListMenu() {
  QStringList entries;
  QWidget* popup = QApplication::activePopupWidget();
  if (const auto* menu = qobject_cast<QMenu*>(popup)) {
    for (const QAction* action : menu->actions())
      if (CanBeChosen(*action)) entries << action->text().replace("&&", "&");
  } else if (const QAbstractItemView* view = FindView(popup)) {
    for (const QModelIndex& row : ListRows(*view)) entries << row.data().toString();
  }
  return entries;
}

bool HighlightInMenu(const QString& entry) {
  QWidget* popup = QApplication::activePopupWidget();
  if (auto* menu = qobject_cast<QMenu*>(popup)) {
    for (QAction* action : menu->actions())
      if (CanBeChosen(*action) && Plain(action->text()) == Plain(entry)) return menu->setActiveAction(action), true;
  } else if (QAbstractItemView* view = FindView(popup)) {
    for (const QModelIndex& row : ListRows(*view))
      if (Plain(row.data().toString()) == Plain(entry)) return view->setCurrentIndex(row), true;
  }
  return false;
}

QImage TakeScreenshot() {
  std::vector<QWidget*> windows = ListDialogs();
  if (QWidget* popup = QApplication::activePopupWidget()) windows.push_back(popup);
  QRect all;
  for (const QWidget* widget : windows) all |= widget->geometry();
  const qreal ratio = qApp->devicePixelRatio();
  QImage image(all.size() * ratio, QImage::Format_RGB32);
  if (image.isNull()) return image;
  image.setDevicePixelRatio(ratio);
  image.fill(Qt::gray);
  QPainter painter(&image);
  for (QWidget* widget : windows) {
    const QRect place = widget->geometry().translated(-all.topLeft());
    if (widget->windowType() != Qt::Popup) painter.fillRect(place.adjusted(-1, -1, 1, 1), Qt::gray);  // as its frame
    painter.drawPixmap(place.topLeft(), widget->grab());
  }
  return image;
}

}  // namespace scene
