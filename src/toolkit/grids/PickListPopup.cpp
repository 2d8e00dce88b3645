// A popup window of its own, so the editor below keeps its text until an item is chosen.
#include "toolkit/grids/PickListPopup.h"

#include "toolkit/look/Fonts.h"
#include "toolkit/look/Theme.h"

#include <QKeyEvent>
#include <QScreen>

PickListPopup::PickListPopup(QWidget* parent) : QListWidget(parent) {
    setWindowFlags(Qt::Popup);
    setAttribute(Qt::WA_NoMouseReplay);  // a click on the arrow closes the list, and doesn't open it again
    setUniformItemSizes(true);
    setFont(textFont());
    connect(this, &QListWidget::itemClicked, this, &PickListPopup::accept);
}

void PickListPopup::open(const QStringList& items, const QString& current, const QRect& cell) {
    constexpr int shownLines = 7;
    clear();
    setLayoutDirection(parentWidget()->layoutDirection());  // a window doesn't inherit it
    addItems(items);
    setCurrentRow(std::max(0, int(items.indexOf(current))));
    const int height = Measure::row * std::clamp(int(items.size()), 1, shownLines) + 2 * frameWidth();
    const int width = std::max(cell.width(), sizeHintForColumn(0) + 24);
    const int left = layoutDirection() == Qt::RightToLeft ? cell.right() + 1 - width : cell.left();
    QRect place(left, cell.bottom() + 1, width, height);
    if (const QScreen* there = screen(); there && place.bottom() > there->availableGeometry().bottom())
        place.moveBottom(cell.top() - 1);
    setGeometry(place);
    show();
    setFocus(Qt::PopupFocusReason);  // the cell would count as left, and the next cell would get the choice
}

void PickListPopup::accept() {
    const QListWidgetItem* item = currentItem();
    hide();
    if (item) Q_EMIT chosen(row(item), item->text());
}

// Qt hands a click beside the list to the list itself, which has no use for it.
bool PickListPopup::event(QEvent* event) {
    if (event->type() == QEvent::MouseButtonPress && !rect().contains(static_cast<QMouseEvent*>(event)->pos())) hide();
    return QListWidget::event(event);
}

void PickListPopup::keyPressEvent(QKeyEvent* event) {
    switch (event->key()) {
        case Qt::Key_Return:
        case Qt::Key_Enter:
        case Qt::Key_Tab:
            return accept();
        case Qt::Key_Escape:
        case Qt::Key_F2:
            hide();
            return;
        default:
            QListWidget::keyPressEvent(event);
    }
}

void PickListPopup::hideEvent(QHideEvent* event) {
    QListWidget::hideEvent(event);
    Q_EMIT closed();
}
