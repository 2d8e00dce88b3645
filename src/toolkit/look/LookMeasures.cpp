// Where the parts of a widget lie, the style's measures, its pictures and its habits.
#include "toolkit/look/Icons.h"
#include "toolkit/look/LookStyle.h"

#include <QAbstractSpinBox>
#include <QComboBox>
#include <QHash>
#include <QLineEdit>
#include <QStyleOption>

QRect LookStyle::subElementRect(SubElement element, const QStyleOption* option, const QWidget* widget) const {
    if (element == SE_LineEditContents) {
        // An editor without a frame goes on to the base style, since its surroundings already give
        // it a margin.
        const auto* frame = qstyleoption_cast<const QStyleOptionFrame*>(option);
        if (frame && frame->lineWidth > 0) return option->rect.adjusted(5, 1, -5, -1);
    }
    return QProxyStyle::subElementRect(element, option, widget);
}

QRect LookStyle::subControlRect(ComplexControl control, const QStyleOptionComplex* option, SubControl part,
                                const QWidget* widget) const {
    if (control == CC_ScrollBar) {  // no arrow buttons: the handle has the whole length
        const auto* bar = qstyleoption_cast<const QStyleOptionSlider*>(option);
        if (!bar) return {};
        const bool flat = bar->orientation == Qt::Horizontal;
        const int length = flat ? bar->rect.width() : bar->rect.height();
        const int range = bar->maximum - bar->minimum;
        // The handle's share is that of the page in the whole: length 200, range 300 and page 100
        // give 200 * 100 / 400 = 50 px. At least 24 px keep it easy to grip in long lists, but it
        // doesn't outgrow the bar. Without a range it fills the bar. The product is made in 64
        // bits, since large ranges would overflow an int.
        const int handle =
            range <= 0
                ? length
                : std::min(length, std::max(24, int(qint64(length) * bar->pageStep / (qint64(range) + bar->pageStep))));
        // The handle's start can move by the length less the handle itself. With the 50 px above
        // and position 150 of 300 it is 75 of 150, which leaves 0 to 75 before the handle and 125
        // to 200 behind it.
        const int start =
            sliderPositionFromValue(bar->minimum, bar->maximum, bar->sliderPosition, length - handle, bar->upsideDown);
        // Takes a start and a size along the bar and turns them into a rectangle in the widget.
        // The mirroring comes last, so a flat bar in a Persian window begins at the right; an
        // upright one spans the full width and isn't changed by it.
        const auto piece = [&](int from, int size) {
            const QRect place =
                flat ? QRect(from, 0, size, bar->rect.height()) : QRect(0, from, bar->rect.width(), size);
            return visualRect(bar->direction, bar->rect, place.translated(bar->rect.topLeft()));
        };
        switch (part) {
            case SC_ScrollBarSlider:
                return piece(start, handle);
            case SC_ScrollBarSubPage:
                return piece(0, start);
            case SC_ScrollBarAddPage:
                return piece(start + handle, length - start - handle);
            case SC_ScrollBarGroove:
                return bar->rect;
            // The arrow buttons end here with an empty place, so they can be neither drawn nor
            // hit.
            default:
                return {};
        }
    }
    if (control == CC_GroupBox && (part == SC_GroupBoxLabel || part == SC_GroupBoxCheckBox)) {
        // Caption and check box are moved by the same amount and so keep their distance. Inwards
        // means to the left when read from the right.
        const int inwards = option->direction == Qt::RightToLeft ? -8 : 8;
        return QProxyStyle::subControlRect(control, option, part, widget).translated(inwards, 3);
    }
    // Both places count 20 px from the end of the box; widen one and the other has to follow, or
    // the text runs under the arrow.
    if (control == CC_ComboBox) {
        const QRect rect = option->rect;
        if (part == SC_ComboBoxArrow)
            return visualRect(option->direction, rect, QRect(rect.right() - 20, rect.top(), 18, rect.height()));
        if (part == SC_ComboBoxEditField) return visualRect(option->direction, rect, rect.adjusted(5, 1, -20, -1));
    }
    return QProxyStyle::subControlRect(control, option, part, widget);
}

// Of the windows in which files are chosen. A folder's parent lies above it, its history to the left and right.
QIcon LookStyle::standardIcon(StandardPixmap picture, const QStyleOption* option, const QWidget* widget) const {
    static const QHash<StandardPixmap, QString> names{
        {SP_DirIcon, "folder2"},
        {SP_DirOpenIcon, "folder2-open"},
        {SP_DirLinkIcon, "folder2"},
        {SP_DirHomeIcon, "house"},
        {SP_FileIcon, "file-earmark"},
        {SP_FileLinkIcon, "file-earmark"},
        {SP_DriveHDIcon, "hdd"},
        {SP_ComputerIcon, "pc-display"},
        {SP_FileDialogToParent, "arrow-up"},
        {SP_FileDialogNewFolder, "folder-plus"},
        {SP_ArrowBack, "chevron-left"},
        {SP_ArrowForward, "chevron-right"},
        {SP_FileDialogListView, "list-ul"},
        {SP_FileDialogDetailedView, "list"},
    };
    // A picture that isn't in the table gives an empty name and is left to the base style.
    const QString name = names.value(picture);
    return name.isEmpty() ? QProxyStyle::standardIcon(picture, option, widget) : icon(name);
}

int LookStyle::pixelMetric(PixelMetric metric, const QStyleOption* option, const QWidget* widget) const {
    switch (metric) {
        case PM_ScrollBarExtent:
            return 12;
        case PM_DefaultFrameWidth:  // room for the ring of the focus
            // drawPrimitive draws a border of 2 px around a text area with the focus. With a frame
            // of 1 px the text would cover the inner one.
            return isTextArea(widget) ? 2 : 1;
        case PM_IndicatorWidth:
        case PM_IndicatorHeight:
        case PM_ExclusiveIndicatorWidth:
        case PM_ExclusiveIndicatorHeight:
        case PM_SmallIconSize:
        case PM_ButtonIconSize:
        case PM_ListViewIconSize:
            return 16;
        case PM_ToolBarIconSize:
            return 16;
        case PM_ButtonShiftHorizontal:
        case PM_ButtonShiftVertical:
            // A pressed button shows it by its box, so its caption stays in place.
            return 0;
        case PM_MenuPanelWidth:
            return 1;
        case PM_MenuHMargin:
        case PM_MenuVMargin:
            return 4;
        case PM_TabBarTabHSpace:
            // The room of both sides together, so 12 px on each.
            return 24;
        case PM_TabBarTabVSpace:
            return 12;
        case PM_TextCursorWidth:
            return 2;
        case PM_LayoutHorizontalSpacing:
        case PM_LayoutVerticalSpacing:
            return 8;
        default:
            return QProxyStyle::pixelMetric(metric, option, widget);
    }
}

int LookStyle::styleHint(StyleHint hint, const QStyleOption* option, const QWidget* widget,
                         QStyleHintReturn* result) const {
    // The answers are numbers whose meaning depends on the hint: a switch for most of those below,
    // a character's code for the password sign. With 0 for SH_ComboBox_Popup the list opens as a
    // list and not as a menu laid over the box.
    switch (hint) {
        case SH_EtchDisabledText:
        case SH_DitherDisabledText:
        case SH_ComboBox_Popup:
        case SH_DialogButtonBox_ButtonsHaveIcons:
        case SH_UnderlineShortcut:
        case SH_Widget_Animation_Duration:
            return 0;
        case SH_ItemView_ShowDecorationSelected:
        // The entry under the mouse is marked without a button being held.
        case SH_ComboBox_ListMouseTracking:
        case SH_Menu_MouseTracking:
            return 1;
        case SH_LineEdit_PasswordCharacter:
            return '#';
        default:
            return QProxyStyle::styleHint(hint, option, widget, result);
    }
}
