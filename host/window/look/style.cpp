#include "host/window/look/style.h"

#include <QAbstractScrollArea>
#include <QComboBox>
#include <QDialogButtonBox>
#include <QPainter>
#include <QProxyStyle>
#include <QStyleOption>
#include <QToolButton>

#include "api/kvx_drawer.h"
#include "host/window/items/item.h"
#include "host/window/look/fonts.h"
#include "host/window/look/metrics.h"
#include "host/window/look/shapes.h"
#include "host/window/look/stock_icons.h"
#include "host/window/look/theme.h"
#include "host/window/tracking.h"

namespace window {
namespace {

constexpr int kBoxSize = 16;  // of a check box or radio button
constexpr int kKnobSize = 16;
constexpr int kLineEditMargin = 2;  // which QLineEdit adds on both sides
constexpr int kShortestThumb = 28;

bool IsEnabled(const QStyleOption& option) { return option.state & QStyle::State_Enabled; }

QColor Ink(const QStyleOption& option) { return IsEnabled(option) ? CurrentTheme().text : DisabledTextColor(); }

// Where text is typed, the focus shows however it came there.
uint32_t StateOfField(const QStyleOption& option) {
  return (StateOf(option) & ~kKVXStateChosen) | (option.state & QStyle::State_HasFocus ? kKVXStateFocused : 0);
}

bool IsAccented(const QStyleOption& option) {
  const auto* button = qstyleoption_cast<const QStyleOptionButton*>(&option);
  return button && (button->features & QStyleOptionButton::DefaultButton) && IsEnabled(option);
}

void PaintAccented(QPainter& painter, const QRectF& rect, uint32_t state, qreal radius) {
  const Theme& theme = CurrentTheme();
  const qreal shade = state & kKVXStateChosen ? 0.2 : state & kKVXStateHovered ? 0.08 : 0;
  PaintBox(painter, rect, Mix(theme.accent, Qt::black, shade), {}, radius);
  if (state & kKVXStateFocused) PaintBox(painter, rect.adjusted(2, 2, -2, -2), {}, theme.accent_text, radius - 2);
}

void PaintIndicator(QPainter& painter, const QStyleOption& option, bool round) {
  const Theme& theme = CurrentTheme();
  const QPointF centre = QRectF(option.rect).center();
  const QRectF box(centre.x() - kBoxSize / 2, qRound(centre.y()) - kBoxSize / 2, kBoxSize, kBoxSize);
  const qreal radius = round ? kBoxSize / 2 : kCornerRadius - 1;
  const uint32_t state = StateOf(option) & (option.state & QStyle::State_Sunken ? ~0u : ~uint32_t(kKVXStateChosen));
  const bool mixed = option.state & QStyle::State_NoChange;
  const bool marked = mixed || (option.state & QStyle::State_On);

  if (!IsEnabled(option)) {
    PaintBox(painter, box, marked ? theme.chosen : theme.window, theme.line, radius);
  } else if (marked) {
    PaintAccented(painter, box, state, radius);
  } else {
    PaintBox(painter, box, state & kKVXStateChosen ? theme.chosen : theme.field, OutlineColor(state & kKVXStateHovered),
             radius);
    if (state & kKVXStateFocused) PaintFocusRing(painter, box, radius);
  }
  if (!marked) return;
  const QColor ink = IsEnabled(option) ? theme.accent_text : DisabledTextColor();
  if (mixed) return PaintBox(painter, box.adjusted(4, 7, -4, -7), ink, {}, 1);
  round ? PaintDot(painter, box.center(), 3, ink) : PaintTick(painter, box.center(), ink);
}

void PaintPopupPanel(QPainter& painter, const QRect& rect) {
  PaintBox(painter, rect, CurrentTheme().field, Mix(CurrentTheme().line, CurrentTheme().dim, 0.2), 0.5);
}

// Whether the ring is part of what the style paints for the control anyway.
bool PaintsOwnFocus(const QWidget* widget) {
  const bool is_button = qobject_cast<const QAbstractButton*>(widget) && !qobject_cast<const QToolButton*>(widget);
  return is_button || qobject_cast<const QComboBox*>(widget);
}

void PaintProgress(QPainter& painter, const QStyleOptionProgressBar& bar) {
  QRectF rect = bar.rect;
  if (rect.height() > 6) rect = QRectF(rect.x(), qRound(rect.center().y()) - 3, rect.width(), 6);
  PaintBox(painter, rect, CurrentTheme().chosen, {}, rect.height() / 2);
  if (bar.progress <= bar.minimum) return;
  rect.setWidth(std::max(rect.height(), rect.width() * (bar.progress - bar.minimum) / (bar.maximum - bar.minimum)));
  PaintBox(painter, rect, CurrentTheme().accent, {}, rect.height() / 2);
}

void PaintSlider(QPainter& painter, const QRect& rect, const QRect& knob) {
  const Theme& theme = CurrentTheme();
  const QPointF centre(QRectF(knob).center().x(), QRectF(rect).center().y());
  QRectF groove(rect.x() + 2, centre.y() - 2, rect.width() - 4, 4);
  PaintBox(painter, groove, theme.line, {}, 2);
  groove.setRight(centre.x());
  PaintBox(painter, groove, theme.accent, {}, 2);
  PaintDot(painter, centre, kKnobSize / 2 - 0.5, theme.accent);
  PaintDot(painter, centre, kKnobSize / 2 - 2.5, theme.accent_text);
}

void PaintMenuItem(QPainter& painter, const QStyleOptionMenuItem& item) {
  painter.setFont(item.font);
  PaintMenuRow(painter, item.rect,
               {.text = WithoutMnemonic(item.text.section('\t', 0, 0)),
                .shortcut = item.text.section('\t', 1),
                .icon = item.icon.pixmap(QSize(kBoxSize, kBoxSize), painter.device()->devicePixelRatio()),
                .separator = item.menuItemType == QStyleOptionMenuItem::Separator,
                .enabled = IsEnabled(item),
                .checked = item.checked,
                .hovered = bool(item.state & QStyle::State_Selected)});
}

// A scroll bar is all groove: it has no arrows.
QRect ScrollBarPart(const QStyleOptionSlider& bar, QStyle::SubControl part) {
  const bool across = bar.orientation == Qt::Horizontal;
  const int length = across ? bar.rect.width() : bar.rect.height();
  const qint64 whole = std::max<qint64>(1, qint64(bar.maximum) - bar.minimum + bar.pageStep);
  const int thumb = std::min(length, std::max(kShortestThumb, int(bar.pageStep * qint64(length) / whole)));
  const int start =
      QStyle::sliderPositionFromValue(bar.minimum, bar.maximum, bar.sliderPosition, length - thumb, bar.upsideDown);
  const auto span = [&](int from, int to) {
    return across ? QRect(from, 0, to - from, bar.rect.height()) : QRect(0, from, bar.rect.width(), to - from);
  };
  switch (part) {
    case QStyle::SC_ScrollBarGroove:
      return span(0, length);
    case QStyle::SC_ScrollBarSubPage:
      return span(0, start);
    case QStyle::SC_ScrollBarSlider:
      return span(start, start + thumb);
    case QStyle::SC_ScrollBarAddPage:
      return span(start + thumb, length);
    default:
      return {};
  }
}

class Style : public QProxyStyle {
 public:
  Style() : QProxyStyle("Fusion") {}

  using QProxyStyle::polish;
  void polish(QWidget* widget) override {
    QProxyStyle::polish(widget);
    if (!qobject_cast<QComboBox*>(widget)) return;
    if (widget->focusPolicy() == Qt::WheelFocus) widget->setFocusPolicy(Qt::StrongFocus);
    widget->installEventFilter(this);
  }

  // Turning the wheel on the way across the window must not change a setting, nor what has just been chosen: it scrolls
  // what the popup stands on.
  bool eventFilter(QObject*, QEvent* event) override {
    if (event->type() != QEvent::Wheel) return false;
    event->ignore();
    return true;
  }

  void drawPrimitive(PrimitiveElement element, const QStyleOption* option, QPainter* painter,
                     const QWidget* widget) const override {
    switch (element) {
      case PE_PanelButtonCommand:
        if (IsAccented(*option)) return PaintAccented(*painter, option->rect, StateOf(*option), kCornerRadius);
        return PaintField(*painter, option->rect, StateOf(*option));
      case PE_PanelButtonTool:
        return PaintFlatGround(*painter, option->rect, StateOf(*option));
      case PE_IndicatorCheckBox:
        return PaintIndicator(*painter, *option, false);
      case PE_IndicatorRadioButton:
        return PaintIndicator(*painter, *option, true);
      case PE_PanelLineEdit: {
        const auto* frame = qstyleoption_cast<const QStyleOptionFrame*>(option);
        if (frame && frame->lineWidth > 0) PaintField(*painter, option->rect, StateOfField(*option));
        return;
      }
      case PE_Frame:
        if (widget && widget->isWindow()) return PaintPopupPanel(*painter, option->rect);
        if (!qobject_cast<const QFrame*>(widget))  // a swatch of the colour dialog, which is filled into its corners
          return PaintBox(*painter, option->rect, {}, CurrentTheme().line, 0.5);
        return PaintField(*painter, option->rect, StateOf(*option) & (kKVXStateDisabled | kKVXStateFocused));
      case PE_FrameFocusRect:  // of a tool button, a swatch, or the current row of a list
        if (!PaintsOwnFocus(widget)) PaintFocusRing(*painter, option->rect);
        return;
      case PE_PanelMenu:
      case PE_PanelTipLabel:
        return PaintPopupPanel(*painter, option->rect);
      case PE_FrameMenu:
      case PE_FrameDefaultButton:
        return;
      default:
        QProxyStyle::drawPrimitive(element, option, painter, widget);
    }
  }

  void drawControl(ControlElement element, const QStyleOption* option, QPainter* painter,
                   const QWidget* widget) const override {
    if (element == CE_PushButtonLabel && IsAccented(*option)) {
      QStyleOptionButton button = *static_cast<const QStyleOptionButton*>(option);
      button.palette.setColor(QPalette::ButtonText, CurrentTheme().accent_text);
      QProxyStyle::drawControl(element, &button, painter, widget);
    } else if (element == CE_ProgressBar) {
      PaintProgress(*painter, *static_cast<const QStyleOptionProgressBar*>(option));
    } else if (element == CE_MenuItem && option->type == QStyleOption::SO_MenuItem) {
      PaintMenuItem(*painter, *static_cast<const QStyleOptionMenuItem*>(option));
    } else if (element == CE_ComboBoxLabel) {
      QStyleOptionComboBox box = *static_cast<const QStyleOptionComboBox*>(option);
      const int room = subControlRect(CC_ComboBox, &box, SC_ComboBoxEditField, widget).width();
      box.currentText = Elided(painter->font(), box.currentText, room);
      QCommonStyle::drawControl(element, &box, painter, widget);
    } else if (element == CE_HeaderSection || element == CE_HeaderEmptyArea) {
      painter->fillRect(option->rect, CurrentTheme().field);
      painter->fillRect(option->rect.adjusted(0, option->rect.height() - 1, 0, 0), CurrentTheme().line);
    } else if (element != CE_Splitter && element != CE_MenuEmptyArea && element != CE_SizeGrip) {
      QProxyStyle::drawControl(element, option, painter, widget);
    }
  }

  void drawComplexControl(ComplexControl control, const QStyleOptionComplex* option, QPainter* painter,
                          const QWidget* widget) const override {
    const QRectF rect = option->rect;
    const QPointF arrow(rect.right() - kArrowWidth / 2 - 4, rect.center().y());
    switch (control) {
      case CC_ComboBox:
        PaintField(*painter, rect, StateOf(*option) & ~kKVXStateChosen);
        return PaintChevron(*painter, arrow, Qt::DownArrow, Ink(*option));
      case CC_SpinBox:
        PaintField(*painter, rect, StateOfField(*option));
        return PaintSpinArrows(*painter, arrow, Ink(*option));
      case CC_Slider:
        return PaintSlider(*painter, option->rect, subControlRect(control, option, SC_SliderHandle, widget));
      case CC_ScrollBar: {
        const Theme& theme = CurrentTheme();
        const QRect thumb = subControlRect(control, option, SC_ScrollBarSlider, widget).adjusted(3, 3, -3, -3);
        painter->fillRect(rect, option->palette.base());
        return PaintBox(*painter, thumb, Mix(theme.line, theme.dim, option->state & State_MouseOver ? 0.8 : 0.3), {},
                        3);
      }
      default:
        QProxyStyle::drawComplexControl(control, option, painter, widget);
    }
  }

  QRect subControlRect(ComplexControl control, const QStyleOptionComplex* option, SubControl part,
                       const QWidget* widget) const override {
    if (control == CC_ScrollBar) return ScrollBarPart(*static_cast<const QStyleOptionSlider*>(option), part);
    if (control == CC_ComboBox && part == SC_ComboBoxEditField) {
      return option->rect.adjusted(kFieldIndent - 1, 1, -(kFieldPadding - kFieldIndent + kArrowWidth - 2), -1);
    }
    return QProxyStyle::subControlRect(control, option, part, widget);
  }

  QRect subElementRect(SubElement element, const QStyleOption* option, const QWidget* widget) const override {
    if (element == SE_CheckBoxClickRect || element == SE_RadioButtonClickRect || element == SE_ItemViewItemFocusRect)
      return option->rect;
    const auto* frame = qstyleoption_cast<const QStyleOptionFrame*>(option);
    if (element == SE_LineEditContents && frame && frame->lineWidth > 0) {
      return option->rect.adjusted(kFieldIndent - kLineEditMargin, 1, kFieldIndent - kFieldPadding + kLineEditMargin,
                                   -1);
    }
    return QProxyStyle::subElementRect(element, option, widget);
  }

  QSize sizeFromContents(ContentsType type, const QStyleOption* option, const QSize& contents,
                         const QWidget* widget) const override {
    const QSize size = QProxyStyle::sizeFromContents(type, option, contents, widget);
    switch (type) {
      case CT_PushButton:
        return {std::max(size.width() + kButtonPadding, 88), kButtonHeight};
      case CT_LineEdit:
      case CT_ComboBox:
      case CT_SpinBox:
        return {size.width() + kFieldIndent, kFieldHeight + 2};
      case CT_ItemViewItem:
        return size.expandedTo({0, kFieldHeight - 2});
      case CT_MenuItem: {
        const auto& item = *static_cast<const QStyleOptionMenuItem*>(option);
        if (item.menuItemType == QStyleOptionMenuItem::Separator) return {kMenuRowIndent, kSeparatorHeight};
        const int icon = item.icon.isNull() ? 0 : kBoxSize + kFieldIndent;
        return {contents.width() + icon + 2 * kMenuRowIndent, kMenuRowHeight};
      }
      default:
        return size;
    }
  }

  QIcon standardIcon(StandardPixmap which, const QStyleOption* option, const QWidget* widget) const override {
    const QIcon icon = DrawStockIcon(which);
    return icon.isNull() ? QProxyStyle::standardIcon(which, option, widget) : icon;
  }

  int pixelMetric(PixelMetric metric, const QStyleOption* option, const QWidget* widget) const override {
    switch (metric) {
      case PM_IndicatorWidth:
      case PM_IndicatorHeight:
      case PM_ExclusiveIndicatorWidth:
      case PM_ExclusiveIndicatorHeight:
        return kBoxSize;
      case PM_CheckBoxLabelSpacing:
      case PM_RadioButtonLabelSpacing:
        return kGlyphSize + kGlyphGap - kBoxSize;
      case PM_SliderLength:
      case PM_SliderThickness:
        return kKnobSize;
      case PM_ScrollBarExtent:
        return kScrollBarWidth;
      case PM_MenuVMargin:
      case PM_ToolTipLabelFrameWidth:
        return 4;
      case PM_MenuHMargin:
        return 1;
      case PM_DefaultFrameWidth:  // a view's square corners stay inside the round ones of its frame
        if (qobject_cast<const QAbstractScrollArea*>(widget)) return 3;
        [[fallthrough]];
      default:
        return QProxyStyle::pixelMetric(metric, option, widget);
    }
  }

  int styleHint(StyleHint hint, const QStyleOption* option, const QWidget* widget,
                QStyleHintReturn* data) const override {
    switch (hint) {
      case SH_UnderlineShortcut:
        return (GetHeldModifiers() & kKVXModifierAlt) != 0;
      case SH_Slider_AbsoluteSetButtons:
        return Qt::LeftButton;
      case SH_Menu_Scrollable:
      case SH_ItemView_DrawDelegateFrame:  // without it a new folder's name is typed over the old one
        return true;
      case SH_ComboBox_Popup:
      case SH_EtchDisabledText:
      case SH_Menu_AllowActiveAndDisabled:
      case SH_ItemView_ActivateItemOnSingleClick:
      case SH_DialogButtonBox_ButtonsHaveIcons:
        return false;
      case SH_DialogButtonLayout:
        return QDialogButtonBox::GnomeLayout;  // the default button last, as in ours
      default:
        return QProxyStyle::styleHint(hint, option, widget, data);
    }
  }
};

}  // namespace

QStyle* MakeStyle() { return new Style; }

uint32_t StateOf(const QStyleOption& option) {
  if (!IsEnabled(option)) return kKVXStateDisabled | (option.state & QStyle::State_On ? kKVXStateChosen : 0);
  uint32_t state = kKVXStateNormal;
  if (option.state & (QStyle::State_Sunken | QStyle::State_On)) state |= kKVXStateChosen;
  if (option.state & QStyle::State_MouseOver) state |= kKVXStateHovered;
  if ((option.state & QStyle::State_HasFocus) && (option.state & QStyle::State_KeyboardFocusChange)) {
    state |= kKVXStateFocused;
  }
  return state;
}

}  // namespace window
