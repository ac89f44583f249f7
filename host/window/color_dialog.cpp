#include "host/window/color_dialog.h"

#include <QColorDialog>
#include <QLayout>
#include <QLineEdit>
#include <QRegularExpressionValidator>
#include <algorithm>

#include "host/window/conversions.h"
#include "host/window/dialog.h"
#include "host/window/items/field_widgets.h"
#include "host/window/wayland.h"

namespace window {
namespace {

// Takes a colour's value as style sheets and people write it: also in three digits, without "#", and between blanks.
class ColorValueValidator : public QValidator {
 public:
  using QValidator::QValidator;

 private:
  State validate(QString& text, int& caret) const override {
    if (text.isEmpty()) return Intermediate;
    const QString value = Tidied(text);
    const bool fits = value.size() <= 7 && std::all_of(value.begin() + 1, value.end(), [](QChar digit) {
                        return QString("0123456789abcdefABCDEF").contains(digit);
                      });
    if (!fits) return Invalid;
    caret = int(Tidied(text.left(caret)).size());
    text = value;
    return value.size() == 4 || value.size() == 7 ? Acceptable : Intermediate;
  }

  static QString Tidied(const QString& text) { return '#' + text.trimmed().remove('#'); }
};

// A value can be typed at once, in every way that people write it.
void SetUpValueField(QColorDialog& dialog) {
  for (QLineEdit* field : dialog.findChildren<QLineEdit*>()) {
    if (!qobject_cast<const QRegularExpressionValidator*>(field->validator())) continue;
    field->setValidator(new ColorValueValidator(field));
    field->setFocus();
    field->selectAll();
  }
}

}  // namespace

bool ChooseColor(const char* prompt, KVXColor* color, KVXColor* custom) {
  if (color == nullptr) return false;
  for (int i = 0; custom && i < kKVXCustomColorCount; ++i) QColorDialog::setCustomColor(i, ToQt(custom[i]));
  QColorDialog dialog;
  dialog.setOption(QColorDialog::DontUseNativeDialog);
  dialog.setCurrentColor(ToQt(*color));
  for (QLineEdit* field : dialog.findChildren<QLineEdit*>()) new SelectingClick(*field, field);
  SetUpValueField(dialog);
  QString title = ToQt(prompt);
  if (title.endsWith(':')) title.chop(1);
  if (!title.isEmpty()) dialog.setWindowTitle(title);
  if (IsWayland()) {
    dialog.layout()->setSizeConstraint(QLayout::SetNoConstraint);  // so that it can be maximised
    dialog.resize(dialog.sizeHint());  // on a small screen Qt would cut off a row of colours
  }
  StandOver(dialog, TopWindow());
  if (Execute(dialog) != QDialog::Accepted) return false;
  *color = ToKVX(dialog.selectedColor());
  for (int i = 0; custom && i < kKVXCustomColorCount; ++i) custom[i] = ToKVX(QColorDialog::customColor(i));
  return true;
}

}  // namespace window
