#include "host/window/color_dialog.h"

#include <QColorDialog>
#include <QLayout>

#include "host/window/conversions.h"
#include "host/window/dialog.h"
#include "host/window/wayland.h"

namespace window {

bool ChooseColor(const char* prompt, KVXColor* color, KVXColor* custom) {
  if (color == nullptr) return false;
  for (int i = 0; custom && i < kKVXCustomColorCount; ++i) QColorDialog::setCustomColor(i, ToQt(custom[i]));
  QColorDialog dialog;
  dialog.setOption(QColorDialog::DontUseNativeDialog);
  dialog.setCurrentColor(ToQt(*color));
  if (const QString title = ToQt(prompt); !title.isEmpty()) dialog.setWindowTitle(title);
  if (IsWayland()) dialog.layout()->setSizeConstraint(QLayout::SetNoConstraint);  // so that it can be maximised
  StandOver(dialog, TopWindow());
  if (dialog.exec() != QDialog::Accepted) return false;
  *color = ToKVX(dialog.selectedColor());
  for (int i = 0; custom && i < kKVXCustomColorCount; ++i) custom[i] = ToKVX(QColorDialog::customColor(i));
  return true;
}

}  // namespace window
