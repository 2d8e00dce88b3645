// Which shape each element of a widget gets, and how much room it takes. Labels and menus are drawn in LookLabels.cpp;
// the other measures are in LookMeasures.cpp.
#include "toolkit/look/LookStyle.h"

#include "toolkit/look/Fonts.h"
#include "toolkit/look/MenuKeys.h"
#include "toolkit/look/Shapes.h"
#include "toolkit/look/StoredColors.h"
#include "toolkit/look/Theme.h"
#include "toolkit/look/WindowCare.h"

#include <QAbstractButton>
#include <QAbstractSpinBox>
#include <QComboBox>
#include <QDialog>
#include <QLineEdit>
#include <QMenu>
#include <QPainter>
#include <QPlainTextEdit>
#include <QPushButton>
#include <QStyleOption>
#include <QTabBar>
#include <QTextEdit>
#include <QToolButton>

namespace {

// What a single widget needs beyond Qt's own state is kept on it as dynamic properties. The
// functions below set them, and the style reads them when it measures or draws. The style itself
// thus holds nothing about a widget and has nothing to forget when one is deleted.
constexpr const char* refusedProperty = "lookRefused";
constexpr const char* colorProperty = "lookColor";
constexpr const char* firstActionProperty = "lookFirstAction";
constexpr const char* pressesFocusedProperty = "lookPressesFocused";
constexpr const char* keyNameProperty = "lookKeyName";
constexpr const char* hotKeyProperty = "lookHotKey";

// Date and time editors count as well, since they derive from QAbstractSpinBox.
bool isBox(const QWidget* widget) {
    return qobject_cast<const QComboBox*>(widget) || qobject_cast<const QAbstractSpinBox*>(widget);
}

// A missing widget and a property that was not set both give false, so drawing code can ask
// without a test of its own.
bool says(const QWidget* widget, const char* property) {
    return widget && widget->property(property).toBool();
}

void tell(QWidget* widget, const char* property, const QVariant& value) {
    // Setting the same value again costs no new layout and no repaint, so callers may repeat it on
    // each change of the text.
    if (widget->property(property) == value) return;
    widget->setProperty(property, value);
    // A key name or hot key changes the size as well as the look, so the layout has to ask again.
    widget->updateGeometry();
    widget->update();
}

EditorState editorState(const QStyleOption& option, const QWidget* widget) {
    // The order decides: a refused text is shown as such even while its editor has the focus or is
    // disabled. Read-only comes before the focus, so drawEditor has to look at the focus of such
    // an editor itself.
    if (says(widget, refusedProperty)) return EditorState::Refused;
    if (!(option.state & QStyle::State_Enabled)) return EditorState::Disabled;
    if (option.state & QStyle::State_ReadOnly) {
        return EditorState::ReadOnly;
    }
    return option.state & QStyle::State_HasFocus ? EditorState::Focused : EditorState::Normal;
}

void drawEditor(QPainter* painter, const QStyleOption& option, const QWidget* widget) {
    // Styles may be asked to draw without a widget; there is no stored colour then.
    const QVariant stored = widget ? widget->property(colorProperty) : QVariant();
    const EditorState state = editorState(option, widget);
    if (state == EditorState::ReadOnly && option.state & QStyle::State_HasFocus)  // its text can be copied
        return drawFocusRing(painter, option.rect);
    // An invalid colour tells drawEditorBox that none is stored.
    drawEditorBox(painter, option.rect, state, stored.isValid() ? fillColor(stored.toInt()) : QColor());
}

ButtonState buttonState(const QStyleOption& option) {
    // Disabled comes first, so a checked button that is disabled looks disabled. A checked one
    // looks like one held down.
    if (!(option.state & QStyle::State_Enabled)) return ButtonState::Disabled;
    if (option.state & (QStyle::State_Sunken | QStyle::State_On)) return ButtonState::Pressed;
    return option.state & QStyle::State_MouseOver ? ButtonState::Hover : ButtonState::Normal;
}

void drawToolPanel(const QStyleOption& option, QPainter* painter) {
    const Theme& colours = theme();
    const bool enabled = option.state & QStyle::State_Enabled;
    // Held down goes before switched on, and that before hover. The switched-on fill stays when
    // the button is disabled, so its setting can still be seen; at rest there is no panel at all.
    if (enabled && option.state & QStyle::State_Sunken)
        drawBox(painter, option.rect, colours.press, {});
    else if (option.state & QStyle::State_On)
        drawBox(painter, option.rect, colours.soft, {});
    else if (enabled && option.state & QStyle::State_MouseOver)
        drawBox(painter, option.rect, colours.hover, {});
    if (option.state & QStyle::State_HasFocus) drawFocusRing(painter, option.rect);
}

void drawRadio(const QStyleOption& option, QPainter* painter) {
    const Theme& colours = theme();
    const bool enabled = option.state & QStyle::State_Enabled;
    const bool on = option.state & QStyle::State_On;
    const QColor filled = enabled ? colours.accent : colours.foot;
    // Half the width as the radius turns the box into a circle.
    drawBox(painter, option.rect, on ? filled : colours.surface, on ? filled : colours.foot, 1,
            option.rect.width() / 2.0);
    // Of the 16 px that pixelMetric gives the indicator, 5 go on each side. A dot of 6 px with
    // radius 3 is left, again a circle.
    if (on) drawBox(painter, option.rect.adjusted(5, 5, -5, -5), colours.accentText, {}, 1, 3);
}

Qt::ArrowType arrowOf(QStyle::PrimitiveElement element) {
    switch (element) {
        case QStyle::PE_IndicatorArrowUp:
            return Qt::UpArrow;
        case QStyle::PE_IndicatorArrowLeft:
            return Qt::LeftArrow;
        case QStyle::PE_IndicatorArrowRight:
            return Qt::RightArrow;
        default:
            return Qt::DownArrow;
    }
}

// Entries of stored menus carry their colour as a property of the action.
QStyleOptionMenuItem withStoredColor(QStyleOptionMenuItem item, const QWidget* widget) {
    const auto* menu = qobject_cast<const QMenu*>(widget);
    // The option doesn't say which action it belongs to, so the menu is asked for the one at the
    // middle of the rectangle.
    const QAction* action = menu ? menu->actionAt(item.rect.center()) : nullptr;
    const TColor stored = action ? action->property("menuColor").toInt() : 0;
    // The option is a copy, so the caller's palette stays as it was. drawMenuItem reads this role
    // for enabled entries.
    item.palette.setColor(QPalette::Text, textColor(stored, theme().surface));
    return item;
}

}  // namespace

void setRefused(QWidget* editor, bool refused) {
    // The mark stays until it is taken back with false; typing alone doesn't remove it here.
    tell(editor, refusedProperty, refused);
}

void setEditorColor(QWidget* editor, int stored) {
    // A value without a fill isn't noted on an editor that had no colour. If there was one it must
    // be overwritten, or the old fill would stay.
    if (fillColor(stored).isValid() || editor->property(colorProperty).isValid()) tell(editor, colorProperty, stored);
}

void setFirstAction(QPushButton* button) {
    // Qt moves the default while the focus goes from button to button. The property stays where it
    // was set, and isFilled goes by that.
    button->setDefault(true);
    tell(button, firstActionProperty, true);
}

void setKeyName(QAbstractButton* button, const QString& keyName) {
    tell(button, keyNameProperty, keyName);
    button->setIcon(button->icon());  // forgets the width that it had without the key
}

void letEnterPressFocused(QWidget* dialog) {
    // Nothing is repainted here, so the mark belongs on the dialog before it is shown. isFilled
    // then counts a focused button as pressed by Enter even without autoDefault.
    dialog->setProperty(pressesFocusedProperty, true);
}

// Whoever sees "Yes" filled and "No" framed answers Yes with Enter.
bool isFilled(const QWidget* button) {
    // The rule about the focus holds in dialogs. In other windows, and without a button, the
    // pointer is null and the mark of setFirstAction decides alone.
    const QWidget* dialog = button ? qobject_cast<const QDialog*>(button->window()) : nullptr;
    const auto* focused = dialog ? qobject_cast<const QPushButton*>(dialog->focusWidget()) : nullptr;
    const bool enterPressesIt = focused && (focused->autoDefault() || says(dialog, pressesFocusedProperty));
    // With the focus in a text field "Yes", the first action, is filled. Once the focus goes to
    // "No" and Enter presses that, "No" is filled and "Yes" framed, so two buttons aren't filled
    // at once through the focus.
    return enterPressesIt ? button == focused : says(button, firstActionProperty);
}

QString keyNameOf(const QWidget* button) {
    return button ? button->property(keyNameProperty).toString() : QString();
}

void setHotKeyButton(QPushButton* button) {
    button->setFlat(true);
    // From here on the button has the panel of a tool button, the label with the key's cap and a
    // height of 25 px; drawPrimitive, drawControl and sizeFromContents each look for this mark.
    tell(button, hotKeyProperty, true);
}

// Fusion is the base: it draws and measures whatever the overrides pass on, and some of them count
// on its way of composing a widget from parts.
LookStyle::LookStyle() : QProxyStyle(QStringLiteral("fusion")) {}

void LookStyle::polish(QWidget* widget) {
    QProxyStyle::polish(widget);
    if (widget->isWindow()) careForWindow(widget);
    // Without this attribute Qt doesn't repaint when the mouse enters or leaves, and the hover
    // state would show late or not at all.
    if (qobject_cast<QAbstractButton*>(widget) || qobject_cast<QComboBox*>(widget) || qobject_cast<QTabBar*>(widget))
        widget->setAttribute(Qt::WA_Hover);
    // Qt may polish a widget several times. Installing the same filter again doesn't make it run
    // twice.
    if (isTextArea(widget) || isBox(widget) || qobject_cast<QPushButton*>(widget)) widget->installEventFilter(this);
    // With WheelFocus the first turn of the wheel would give the box the focus, and eventFilter
    // lets a focused spin box take the wheel.
    if (isBox(widget) && widget->focusPolicy() == Qt::WheelFocus) widget->setFocusPolicy(Qt::StrongFocus);
    if (auto* menu = qobject_cast<QMenu*>(widget)) {
        // Raises a narrower menu to 320 px and leaves a larger minimum that was set before.
        menu->setMinimumWidth(std::max(menu->minimumWidth(), 320));
        menu->installEventFilter(this);
    }
}

// The wheel scrolls what lies behind a box and changes no value that happens to pass under it. A closed list keeps its
// choice even while it has the focus: whoever has just chosen whose rights a user gets scrolls on to see them.
// A pane of text fills itself: its palette says where typing goes. Another theme changes the palette, too.
bool LookStyle::eventFilter(QObject* watched, QEvent* event) {
    auto* pane = qobject_cast<QWidget*>(watched);
    // Menus are done with here: takeKeyOfOtherLayout decides whether the event goes on to them.
    if (qobject_cast<QMenu*>(pane)) return takeKeyOfOtherLayout(*pane, *event);
    if (qobject_cast<QPushButton*>(pane)) {
        if (event->type() == QEvent::FocusIn || event->type() == QEvent::FocusOut)  // the filled default button changes
            for (QPushButton* button : pane->window()->findChildren<QPushButton*>()) button->update();
        return false;
    }
    if (event->type() == QEvent::Wheel && isBox(pane) && (!pane->hasFocus() || qobject_cast<QComboBox*>(pane))) {
        // Both steps are needed: true keeps the event from the box, and ignoring it lets Qt offer
        // it to the parent, where a scroll area can use it. A spin box with the focus doesn't come
        // here and still counts with the wheel.
        event->ignore();
        return true;
    }
    if (isTextArea(pane) && (event->type() == QEvent::FocusIn || event->type() == QEvent::FocusOut ||
                             event->type() == QEvent::PaletteChange)) {
        const QColor ground =
            pane->hasFocus() && !pane->property("readOnly").toBool() ? theme().entry : theme().surface;
        QPalette colours = pane->palette();
        // setPalette itself causes a PaletteChange, which comes back to this filter. The
        // comparison ends that circle, since the colour is already right the second time.
        if (colours.color(QPalette::Active, QPalette::Base) != ground) {
            // Both groups get the colour, so the ground doesn't jump when the window loses its
            // active state. The disabled group keeps its own.
            for (const auto group : {QPalette::Active, QPalette::Inactive})
                colours.setColor(group, QPalette::Base, ground);
            pane->setPalette(colours);
        }
    }
    return QProxyStyle::eventFilter(watched, event);
}

bool LookStyle::isTextArea(const QWidget* widget) {
    return qobject_cast<const QTextEdit*>(widget) || qobject_cast<const QPlainTextEdit*>(widget);
}

// An element listed here is drawn completely, and one with a bare return is left out on purpose,
// as the base style would draw it otherwise. Everything else goes to Fusion. The widget may be
// null; the helpers asked about it allow for that.
void LookStyle::drawPrimitive(PrimitiveElement element, const QStyleOption* option, QPainter* painter,
                              const QWidget* widget) const {
    const Theme& colours = theme();
    const QRect rect = option->rect;
    switch (element) {
        case PE_PanelLineEdit: {
            const auto* frame = qstyleoption_cast<const QStyleOptionFrame*>(option);
            if (frame && frame->lineWidth > 0) drawEditor(painter, *option, widget);
            return;  // a field without a frame stands in a combo or grid, which fills its own box
        }
        case PE_FrameLineEdit:
            return drawEditor(painter, *option, widget);
        case PE_Frame:
            // The border of the focus has no fill, so it must fit in the frame of 2 px that
            // pixelMetric gives a text area.
            if (isTextArea(widget) && option->state & State_HasFocus)
                return drawBox(painter, rect, {}, colours.accent, 2, 0);
            return drawBox(painter, rect, isTextArea(widget) ? colours.surface : QColor(), colours.edge, 1, 0);
        case PE_PanelButtonCommand:
            // A hot key button is a QPushButton and comes with this element, but looks like a tool
            // button.
            if (says(widget, hotKeyProperty)) return drawToolPanel(*option, painter);
            return drawButtonBox(painter, rect, buttonState(*option), isFilled(widget), option->state & State_HasFocus);
        // The default button is known by its fill from isFilled, so it gets no frame in addition.
        case PE_FrameDefaultButton:
            return;
        case PE_PanelButtonTool:
            return drawToolPanel(*option, painter);
        case PE_IndicatorCheckBox:
        case PE_IndicatorItemViewItemCheck:
            return drawCheckBox(painter, rect, option->state & State_On, option->state & State_Enabled);
        case PE_IndicatorRadioButton:
            return drawRadio(*option, painter);
        case PE_IndicatorArrowDown:
        case PE_IndicatorArrowUp:
        case PE_IndicatorArrowLeft:
        case PE_IndicatorArrowRight:
        case PE_IndicatorHeaderArrow:
            return drawChevron(painter, rect, arrowOf(element),
                               option->state & State_Enabled ? colours.text2 : colours.text3);
        case PE_FrameFocusRect:
            // drawButtonBox has been told of the focus and shows it, so a second ring is left out.
            if (qobject_cast<const QPushButton*>(widget)) return;
            // A flat tool button has no panel that could show it; its place comes 3 px too small.
            if (qobject_cast<const QToolButton*>(widget)) return drawFocusRing(painter, rect.adjusted(-3, -3, 3, 3));
            return drawFocusRing(painter, rect);
        case PE_PanelMenu:
            painter->fillRect(rect, colours.surface);
            return;
        case PE_FrameMenu:
        case PE_PanelTipLabel:
            // PE_PanelMenu has filled a menu's ground, so its frame brings just the edge. A tip
            // has no such step and is filled here.
            return drawBox(painter, rect, element == PE_PanelTipLabel ? colours.surface : QColor(), colours.edge, 1, 0);
        case PE_FrameGroupBox:
            return drawBox(painter, rect, {}, colours.edge);
        case PE_FrameTabBarBase:
            painter->fillRect(rect.left(), rect.bottom(), rect.width(), 1, colours.edge);
            return;
        case PE_FrameTabWidget:
            return drawBox(painter, rect, colours.surface, colours.edge, 1, 0);
        case PE_FrameStatusBarItem:
        case PE_PanelToolBar:
            return;
        case PE_PanelItemViewRow:
        case PE_PanelItemViewItem:
            // Chosen goes before hover. The row lies behind its items, so it is filled when chosen
            // but not under the mouse, where the single item does it.
            if (option->state & State_Selected)
                painter->fillRect(rect, colours.soft);
            else if (element == PE_PanelItemViewItem && option->state & State_MouseOver)
                painter->fillRect(rect, colours.hover);
            return;
        default:
            QProxyStyle::drawPrimitive(element, option, painter, widget);
    }
}

// A case that returns has drawn the element; one that breaks leaves it to the base style with the
// caller's option. That also happens when the option isn't of the expected type. Options are
// const, so a change for the base style is made in a copy.
void LookStyle::drawControl(ControlElement element, const QStyleOption* option, QPainter* painter,
                            const QWidget* widget) const {
    const Theme& colours = theme();
    switch (element) {
        case CE_PushButtonLabel:
            if (const auto* button = qstyleoption_cast<const QStyleOptionButton*>(option)) {
                if (says(widget, hotKeyProperty)) return drawHotKeyLabel(*button, painter);
                return drawButtonLabel(*button, painter, widget);
            }
            break;
        case CE_ComboBoxLabel:  // a path in a Persian window keeps its first "/" in front
            painter->setLayoutDirection(option->direction);
            break;
        case CE_ToolButtonLabel:
            if (const auto* tool = qstyleoption_cast<const QStyleOptionToolButton*>(option)) {
                QStyleOptionToolButton apart(*tool);  // Fusion lets the words touch the icon
                if (tool->toolButtonStyle == Qt::ToolButtonTextBesideIcon) apart.text.prepend(u' ');
                return QProxyStyle::drawControl(element, &apart, painter, widget);
            }
            break;
        case CE_MenuItem:
            // drawMenuItem has no access to the action, so the stored colour travels in the
            // palette of the copied option.
            if (const auto* item = qstyleoption_cast<const QStyleOptionMenuItem*>(option))
                return drawMenuItem(withStoredColor(*item, widget), painter);
            break;
        case CE_MenuEmptyArea:
            // The room that entries leave free must have their ground, or another colour would
            // show below them.
            painter->fillRect(option->rect, colours.surface);
            return;
        case CE_TabBarTabShape:
            if (const auto* tab = qstyleoption_cast<const QStyleOptionTab*>(option)) return drawTabShape(*tab, painter);
            break;
        case CE_TabBarTabLabel:
            if (const auto* tab = qstyleoption_cast<const QStyleOptionTab*>(option))
                return drawTabLabel(*tab, painter, widget);
            break;
        case CE_ItemViewItem:
            if (const auto* item = qstyleoption_cast<const QStyleOptionViewItem*>(option)) {
                QStyleOptionViewItem plain(*item);  // a chosen line keeps its text colour on the soft fill
                plain.palette.setColor(QPalette::HighlightedText, colours.text);
                return QProxyStyle::drawControl(element, &plain, painter, widget);
            }
            break;
        case CE_HeaderSection:
            painter->fillRect(option->rect, colours.alt);
            // The dividing line ends 5 px before the top and the bottom of the header.
            painter->fillRect(option->rect.right(), option->rect.top() + 5, 1, option->rect.height() - 10,
                              colours.edge);
            return;
        case CE_ProgressBarGroove:
        case CE_ProgressBarContents:
            if (const auto* bar = qstyleoption_cast<const QStyleOptionProgressBar*>(option)) {
                // The bar is 6 px high in the middle of its place, whatever height the widget has.
                QRect thin(bar->rect.left(), bar->rect.center().y() - 3, bar->rect.width(), 6);
                if (element == CE_ProgressBarGroove) return drawBox(painter, thin, colours.alt, {}, 1, 3);
                // At least 1, since a progress bar with equal minimum and maximum would lead to a
                // division by zero.
                const int span = std::max(1, bar->maximum - bar->minimum);
                // With 300 px, a range of 0 to 200 and progress 50 the bar gets 300 * 50 / 200 =
                // 75 px. Qt sets the progress below the minimum after a reset; clamping makes that
                // an empty bar and not a negative width.
                thin.setWidth(int(qint64(thin.width()) * std::clamp(bar->progress - bar->minimum, 0, span) / span));
                // setWidth keeps the left edge, so for reading from the right the bar is pushed to
                // the other end and grows from there.
                if (bar->direction == Qt::RightToLeft) thin.moveRight(bar->rect.right());
                return drawBox(painter, thin, colours.accent, {}, 1, 3);
            }
            break;
        case CE_ProgressBarLabel:
            return;  // the number stands below the bar, as text
        default:
            break;
    }
    QProxyStyle::drawControl(element, option, painter, widget);
}

// These three are composed here from places that subControlRect gives. Qt asks the same function
// where the mouse has hit, so what is drawn and what reacts stay together.
void LookStyle::drawComplexControl(ComplexControl control, const QStyleOptionComplex* option, QPainter* painter,
                                   const QWidget* widget) const {
    switch (control) {
        case CC_ComboBox:
            return drawComboBox(*option, painter, widget);
        case CC_SpinBox:
            return drawSpinBox(*option, painter, widget);
        case CC_ScrollBar:
            return drawScrollBar(*option, painter, widget);
        default:
            QProxyStyle::drawComplexControl(control, option, painter, widget);
    }
}

void LookStyle::drawComboBox(const QStyleOptionComplex& option, QPainter* painter, const QWidget* widget) const {
    const auto* combo = qobject_cast<const QComboBox*>(widget);
    const QStyleOptionComboBox* box = qstyleoption_cast<const QStyleOptionComboBox*>(&option);
    // A combo without a frame, as in a grid, has its ground from there and gets just the arrow.
    if (!box || box->frame) drawEditor(painter, option, combo);
    drawChevron(painter, subControlRect(CC_ComboBox, &option, SC_ComboBoxArrow, widget), Qt::DownArrow,
                option.state & State_Enabled ? theme().text2 : theme().text3);
}

void LookStyle::drawSpinBox(const QStyleOptionComplex& option, QPainter* painter, const QWidget* widget) const {
    drawEditor(painter, option, widget);
    const QColor colour = option.state & State_Enabled ? theme().text2 : theme().text3;
    // The places of the two arrows come from the base style, since our subControlRect has no case
    // for a spin box.
    drawChevron(painter, subControlRect(CC_SpinBox, &option, SC_SpinBoxUp, widget), Qt::UpArrow, colour);
    drawChevron(painter, subControlRect(CC_SpinBox, &option, SC_SpinBoxDown, widget), Qt::DownArrow, colour);
}

void LookStyle::drawScrollBar(const QStyleOptionComplex& option, QPainter* painter, const QWidget* widget) const {
    const Theme& colours = theme();
    painter->fillRect(option.rect, colours.alt);
    // The handle is drawn 2 px smaller on each side, so 8 px wide in a bar of 12. The mouse can
    // still grip it over the full width.
    const QRect handle = subControlRect(CC_ScrollBar, &option, SC_ScrollBarSlider, widget).adjusted(2, 2, -2, -2);
    // A press on the free part of the bar also sets the sunken state, so the handle counts as held
    // just when it is the active part.
    const bool held = option.state & State_Sunken && option.activeSubControls & SC_ScrollBarSlider;
    const bool near = option.state & State_MouseOver;
    drawBox(painter, handle, held ? colours.text3 : near ? colours.foot : colours.edge, {}, 1, 3);
}

QSize LookStyle::sizeFromContents(ContentsType type, const QStyleOption* option, const QSize& size,
                                  const QWidget* widget) const {
    switch (type) {
        case CT_PushButton: {
            if (says(widget, hotKeyProperty)) {
                // The cast relies on setHotKeyButton, which takes a QPushButton and sets this
                // mark.
                const QString key = static_cast<const QPushButton*>(widget)->text().section(u' ', 0, 0);
                // The size handed in was measured in the button's font, but the key is drawn in
                // the Latin one. If that is wider the difference is added; if it is narrower
                // nothing is taken off. The 10 px go towards the margins and the gap around the
                // cap in drawHotKeyLabel.
                const int larger =
                    QFontMetrics(latinFont(8.5)).horizontalAdvance(key) - option->fontMetrics.horizontalAdvance(key);
                return {size.width() + 10 + std::max(0, larger), 25};
            }
            const QString key = keyNameOf(widget);
            // The 10 px are the gap before the key in drawButtonLabel.
            const int keyWidth = key.isEmpty() ? 0 : option->fontMetrics.horizontalAdvance(key) + 10;
            // Contents of 40 x 16 with a key of 20 px give 40 + 30 + 28 = 98 by 28. Without the
            // key it would be 68, which is raised to 75, so short captions such as "No" have
            // buttons of one width.
            return {std::max(75, size.width() + keyWidth + 28), std::max(28, size.height() + 8)};
        }
        case CT_LineEdit:
        case CT_ComboBox:
        case CT_SpinBox: {
            const QSize plain = QProxyStyle::sizeFromContents(type, option, size, widget);
            // Editors, combos and spin boxes share this height and so line up in a row: a font 17
            // px high gives 24, a very small one at least 22. The width stays that of the base
            // style.
            return {plain.width(), std::max(22, option->fontMetrics.height() + 7)};
        }
        case CT_MenuItem:
            if (const auto* item = qstyleoption_cast<const QStyleOptionMenuItem*>(option)) {
                // Just the height counts here, as the widest entry sets the width of the menu.
                if (item->menuItemType == QStyleOptionMenuItem::Separator) return {10, 9};
                // Of the 70 px, drawMenuItem needs 36 before the text and 12 behind it; the other
                // 22 keep text and key apart.
                return {size.width() + 70, item->fontMetrics.height() + 18};
            }
            break;
        case CT_ItemViewItem: {
            const QSize plain = QProxyStyle::sizeFromContents(type, option, size, widget);
            // Lines are at least as high as Measure::row and grow with a larger font or icon.
            return {plain.width(), std::max(Measure::row, plain.height())};
        }
        case CT_TabBarTab:
            if (const auto* tab = qstyleoption_cast<const QStyleOptionTab*>(option); tab && widget) {
                QFont font = widget->font();  // the current page's text is bold
                const int plain = QFontMetrics(font).horizontalAdvance(tab->text);
                font.setBold(true);
                // The room for bold text is given to each tab, chosen or not, so the tabs don't
                // move when another page is chosen. A text of 50 px that is 56 in bold adds 6 + 2
                // = 8.
                return {size.width() + std::max(0, QFontMetrics(font).horizontalAdvance(tab->text) - plain) + 2,
                        size.height()};
            }
            break;
        default:
            break;
    }
    return QProxyStyle::sizeFromContents(type, option, size, widget);
}
