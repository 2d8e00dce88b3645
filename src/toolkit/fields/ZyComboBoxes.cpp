// Codes are item data; the radio marks are drawn by the list's delegate.
#include "toolkit/fields/ZyComboBoxes.h"

#include <QKeyEvent>
#include <QPainter>
#include <QStyledItemDelegate>

namespace {

class RadioDelegate : public QStyledItemDelegate {
public:
    explicit RadioDelegate(TZyRadioComboBox* combo) : QStyledItemDelegate(combo), m_combo(combo) {}

    QSize sizeHint(const QStyleOptionViewItem& option, const QModelIndex& index) const override {
        // The width the base class wants for the name, plus 20 for the mark. The height is 24 for
        // every row, whatever the base class asks.
        return {QStyledItemDelegate::sizeHint(option, index).width() + markWidth, 24};
    }

    void paint(QPainter* painter, const QStyleOptionViewItem& option, const QModelIndex& index) const override {
        QStyleOptionViewItem item(option);
        initStyleOption(&item, index);
        const QStyle* style = m_combo->style();
        const QRect whole = item.rect;
        style->drawPrimitive(QStyle::PE_PanelItemViewItem, &item, painter, item.widget);
        // The panel above has already painted the highlight across the whole row. Without these
        // states the item, which starts 20 pixels further in, doesn't paint a second one.
        item.state &= ~(QStyle::State_Selected | QStyle::State_MouseOver);
        item.rect = QStyle::visualRect(item.direction, whole, whole.adjusted(markWidth, 0, 0, 0));
        style->drawControl(QStyle::CE_ItemViewItem, &item, painter, item.widget);

        QStyleOptionButton mark;
        mark.initFrom(m_combo);
        // The mark follows Selected() and not the current row, so it stays put while the highlight
        // moves through the list.
        mark.state = QStyle::State_Enabled | (m_combo->Selected(index.row()) ? QStyle::State_On : QStyle::State_Off);
        mark.rect = QStyle::visualRect(item.direction, whole, QRect(whole.left() + 4, whole.center().y() - 7, 16, 16));
        style->drawPrimitive(QStyle::PE_IndicatorRadioButton, &mark, painter, m_combo);
    }

private:
    static constexpr int markWidth = 20;
    TZyRadioComboBox* m_combo;
};

}  // namespace

TZyDualComboBox::TZyDualComboBox(QWidget* parent) : QComboBox(parent) {}

void TZyDualComboBox::AddItems(const QString& name, const QString& code) {
    addItem(name, code);
}

QString TZyDualComboBox::Code() const {
    return currentIndex() < 0 ? QStringLiteral("0") : currentData().toString();
}

void TZyDualComboBox::setCode(const QString& code) {
    // MatchFixedString ignores letter case. If several items have the same code, the first one is
    // taken.
    const int index = findData(code, Qt::UserRole, Qt::MatchFixedString);
    if (index >= 0) setCurrentIndex(index);
}

QStringList TZyDualComboBox::ListCode() const {
    QStringList codes;
    for (int index = 0; index < count(); ++index) codes += itemData(index).toString();
    return codes;
}

TZyRadioComboBox::TZyRadioComboBox(QWidget* parent) : TZyDualComboBox(parent) {
    setItemDelegate(new RadioDelegate(this));
    // Qt emits activated for what the user does and not for setCurrentIndex, so a change made by
    // the program doesn't reach choose.
    connect(this, &QComboBox::activated, this, &TZyRadioComboBox::choose);
}

void TZyRadioComboBox::choose(int index) {
    if (m_looking) return;
    m_selected = index;
    update();
}

void TZyRadioComboBox::keyPressEvent(QKeyEvent* event) {
    // Not passed on, since QComboBox would open its list on the space bar.
    if (event->key() == Qt::Key_Space) return choose(currentIndex());
    // QComboBox emits activated from within its own key handling, so the flag has to be up during
    // that call for choose to turn the signal away. The current item moves, while m_selected keeps
    // the last choice.
    m_looking = true;  // arrows report a choice, too
    TZyDualComboBox::keyPressEvent(event);
    m_looking = false;
}
