/*
 * Judges one open window as it stands and returns a line of text for each fault found, without
 * changing anything. The window's place on the screen is looked at first, then its visible labels
 * with text and the widgets that take the keyboard. Each of these is measured for parts cut off by
 * parents and for text without room; those that take the keyboard must also have a name for a
 * screen reader. Grids and column editors get a further look of their own.
 */
#include "Faults.h"

#include "formbuilder/editors/ColumnEditor.h"
#include "toolkit/grids/ZyVelmoraGrid.h"
#include "toolkit/look/Fonts.h"
#include "toolkit/look/LookStyle.h"
#include "toolkit/look/Theme.h"

#include <QAbstractButton>
#include <QAbstractScrollArea>
#include <QAbstractSpinBox>
#include <QAccessible>
#include <QApplication>
#include <QComboBox>
#include <QFileDialog>
#include <QLabel>
#include <QLineEdit>
#include <QScreen>
#include <QScrollBar>

namespace {

// In pixels. At a tolerance of 2, a text of 102 in a label of 100 passes and one of 103 is
// reported.
constexpr int slack = 2;

// Describes a widget so that it can be found again, as in: QLabel "Total" at 10,20 80x16. The
// place is counted from the window's corner, not from the parent's. A label's text or a button's
// text takes the place of the object name.
QString called(const QWidget& part) {
    QString text = part.objectName();
    if (const auto* label = qobject_cast<const QLabel*>(&part)) text = label->text().left(60);
    // A button with only an icon has no text, so its tooltip has to name it.
    if (const auto* button = qobject_cast<const QAbstractButton*>(&part))
        text = button->text().isEmpty() ? button->toolTip() : button->text();
    const QPoint place = part.mapTo(part.window(), QPoint());
    return QString("%1 \"%2\" at %3,%4 %5x%6")
        .arg(part.metaObject()->className(), text)
        .arg(place.x())
        .arg(place.y())
        .arg(part.width())
        .arg(part.height());
}

// Part of a widget that its parents don't cut off. A parent that can scroll to the widget cuts off nothing.
QRect shownOf(const QWidget& part) {
    // Starts in the widget's own coordinates and moves to those of one parent after the other. A
    // label 100 wide at x 30 in a parent 110 wide keeps 80, so 20 are hidden.
    QRect shown = part.rect();
    const QWidget* child = &part;
    for (const QWidget* parent = part.parentWidget(); !child->isWindow();
         child = parent, parent = parent->parentWidget()) {
        const auto* area = qobject_cast<const QAbstractScrollArea*>(parent);
        shown.translate(child->pos());
        // A scroll bar with a maximum above 0 has somewhere to go, so the widget counts as wholly
        // shown, even if a parent further in had cut it.
        if (area && child == area->viewport()) {
            if (area->horizontalScrollBar()->maximum() > 0 || area->verticalScrollBar()->maximum() > 0)
                return part.rect();
        }
        shown &= parent->rect();
    }
    return shown;
}

// Rich text is passed over because its markup would be measured as text. A wrapped label is judged
// by the height it needs at its present width, any other by both sides of its text.
bool isCut(const QWidget& part) {
    if (const auto* label = qobject_cast<const QLabel*>(&part)) {
        if (label->text().isEmpty() || label->textFormat() == Qt::RichText) return false;
        if (label->wordWrap()) return label->heightForWidth(label->width()) > label->height() + slack;
        const QSize text = label->fontMetrics().size(0, label->text());
        return text.width() > label->contentsRect().width() + slack ||
               text.height() > label->contentsRect().height() + slack;
    }
    const auto* button = qobject_cast<const QAbstractButton*>(&part);
    if (!button || button->text().isEmpty() || button->sizeHint().width() <= button->width() + slack) return false;
    const QString key = keyNameOf(button);  // the key's name stands beside the text
    // The size hint alone doesn't make a fault; the text must be too wide as well. A text of 60
    // and a key of 20 need 60 + 20 + 6 = 86, which fits a button of 94 but not one of 93.
    const QFontMetrics metrics = button->fontMetrics();
    return metrics.horizontalAdvance(button->text()) + metrics.horizontalAdvance(key) + (key.isEmpty() ? 0 : 6) >
           button->width() - 8;
}

// Row 0 holds the titles, so its cells give the room. Column 0 and columns with a TitleVAlign are
// left out, and a transposed table is not checked at all. In the message the cell's width comes
// before the text's.
QStringList cutTitles(TZyVelmoraGrid& grid, const QString& window) {
    QStringList faults;
    const GridTable& table = grid.table();
    if (table.kind() == TableKind::Transposed) return faults;
    for (const int index : table.screenColumns()) {
        const TZyColumn& column = table.column(index);
        if (index == 0 || column.TitleVAlign != VtaNone) continue;
        const int text = QFontMetrics(fontOf(column.TitleFont, FontUse::ColumnTitle)).horizontalAdvance(column.Title);
        const int width = grid.cellRect(column.RealCol(), 0).width();
        if (text >= width - 2 * Measure::cellMargin)
            faults << window + QString("no room for the title %1: %2 of %3").arg(column.Title).arg(width).arg(text);
    }
    return faults;
}

// Buttons count even when they refuse the focus. A widget with a focus proxy doesn't, because the
// proxy gets the keys in its place.
bool takesKeyboard(const QWidget& part) {
    return part.isEnabled() && (part.focusPolicy() != Qt::NoFocus || qobject_cast<const QAbstractButton*>(&part)) &&
           !part.focusProxy() &&
           (qobject_cast<const QLineEdit*>(&part) || qobject_cast<const QComboBox*>(&part) ||
            qobject_cast<const QAbstractSpinBox*>(&part) || qobject_cast<const QAbstractButton*>(&part) ||
            qobject_cast<const QAbstractScrollArea*>(&part));
}

// True for the line edit inside a combo or spin box, for what sits in a line edit, and for widgets
// on a grid's viewport. The outer widget is checked in their place.
bool isPartOfAnother(const QWidget& part) {
    const QWidget* parent = part.parentWidget();
    return qobject_cast<const QComboBox*>(parent) || qobject_cast<const QAbstractSpinBox*>(parent) ||
           qobject_cast<const QLineEdit*>(parent) ||
           (parent && dynamic_cast<const TZyVelmoraGrid*>(parent->parentWidget()));
}

}  // namespace

QStringList faultsOnScreen(const QWidget& window) {
    QStringList faults;
    if (qobject_cast<const QFileDialog*>(&window)) return faults;  // Qt's own
    const QString title = window.windowTitle() + ": ";
    if (!QGuiApplication::screens().last()->availableGeometry().contains(window.geometry()))
        faults << title + QString("hangs off the screen: %1x%2").arg(window.width()).arg(window.height());
    for (QWidget* part : window.findChildren<QWidget*>()) {
        // The search also goes down into dialogs owned by this window. Comparing window() keeps
        // their widgets out of this window's faults.
        if (!part->isVisible() || part->window() != &window || part->size().isEmpty()) continue;
        const bool isText = qobject_cast<const QLabel*>(part) && !static_cast<const QLabel*>(part)->text().isEmpty();
        if (!isText && !takesKeyboard(*part)) continue;
        if (isPartOfAnother(*part)) continue;
        // Only sizes are compared, so it doesn't matter that the two rectangles may use different
        // coordinates. A widget wholly outside its parent leaves an empty rectangle and is hidden
        // in full.
        const QSize hidden = part->size() - shownOf(*part).size();
        if (hidden.width() > slack || hidden.height() > slack) faults << title + "cut off: " + called(*part);
        if (isCut(*part)) faults << title + "no room for the text: " + called(*part);
        if (!takesKeyboard(*part)) continue;
        QAccessibleInterface* reader = QAccessible::queryAccessibleInterface(part);
        // A widget without an accessible interface counts as one without a name.
        const QString name = reader ? reader->text(QAccessible::Name).trimmed() : QString();
        if (name.isEmpty()) faults << title + "no name: " + called(*part);
        if (auto* grid = dynamic_cast<TZyVelmoraGrid*>(part)) faults << cutTitles(*grid, title);
        if (columnEditor(part)) {
            // Siblings share a parent, so their geometries can be compared directly. Two column
            // editors that overlap can be reported twice, once from each side.
            for (const QObject* child : part->parent()->children()) {
                const auto* other = qobject_cast<const QWidget*>(child);
                if (!other || other == part || !other->isVisible()) continue;
                if (other->geometry().intersects(part->geometry()))
                    faults << title + "on top of each other: " + called(*part) + " and " + called(*other);
            }
        }
    }
    return faults;
}
