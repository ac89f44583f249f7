// What the driver sees of the windows. All of it is for their thread.
#pragma once

#include <QImage>
#include <QWidget>
#include <optional>
#include <vector>

#include "tests/window/driver/driver.h"

namespace scene {

// A widget, or the part of it that shows a text.
struct Spot {
  QWidget* widget;
  QRect rect;
};

// From the lowest to the topmost.
std::vector<QWidget*> ListDialogs();

// What the topmost dialog shows: the plug-in's items, or else Qt's own labels, buttons, fields and lists.
std::vector<QWidget*> ListControls();

std::optional<Spot> Locate(const Control& control);
Reading Describe(QWidget& widget);

// Of the open menu or popup: the entries that can be chosen, and putting its highlight on one.
QStringList ListMenu();
bool HighlightInMenu(const QString& entry);

// All dialogs and the open menu, as they lie on the screen.
QImage TakeScreenshot();

// Without "&" and a final ":".
QString Plain(QString text);

}  // namespace scene
