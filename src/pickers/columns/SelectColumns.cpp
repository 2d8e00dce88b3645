/*
 * Shows two lists and lets the user shift lines from one to the other. Buttons, double clicks and
 * the space bar all end in moveCurrent or moveAll, which hand over the item itself, so a line is
 * in one list at a time and keeps its data. The lists are public: they start empty here and are
 * filled and read from outside.
 */
#include "pickers/columns/SelectColumns.h"

#include "dialogs/DialogFrame.h"
#include "toolkit/look/LookStyle.h"

#include <QGridLayout>
#include <QKeyEvent>
#include <QLabel>
#include <QPushButton>

namespace {

struct MoveButton {
    Phrase caption;
    const char* keyName;
    void (TfrmSelectColumns::*move)();
};
// One button each, from top to bottom in this order.
constexpr MoveButton moveButtons[] = {
    {{u"افزودن", u"Add", u"إضافة"}, "Space", &TfrmSelectColumns::add},
    {{u"افزودن همه", u"Add all", u"إضافة الكل"}, "", &TfrmSelectColumns::addAll},
    {{u"حذف", u"Remove", u"حذف"}, "Space", &TfrmSelectColumns::remove},
    {{u"حذف همه", u"Remove all", u"حذف الكل"}, "", &TfrmSelectColumns::removeAll},
};

}  // namespace

TfrmSelectColumns::TfrmSelectColumns(const QString& sourceCaption, const QString& destCaption, QWidget* parent)
    : QWidget(parent),
      ListBoxSource(new PickList(PickList::Plain, this)),
      ListBoxDest(new PickList(PickList::Plain, this)) {
    auto* buttons = new QVBoxLayout;
    for (const MoveButton& row : moveButtons) {
        auto* button = new QPushButton(row.caption, this);
        // Otherwise Enter in a dialog could press one of these buttons instead of the dialog's
        // default one.
        button->setAutoDefault(false);
        setKeyName(button, QLatin1String(row.keyName));
        connect(button, &QPushButton::clicked, this, row.move);
        buttons->addWidget(button);
    }
    buttons->addStretch();
    connect(ListBoxSource, &QListWidget::doubleClicked, this, &TfrmSelectColumns::add);
    connect(ListBoxDest, &QListWidget::doubleClicked, this, &TfrmSelectColumns::remove);
    ListBoxSource->installEventFilter(this);
    ListBoxDest->installEventFilter(this);

    auto* all = new QGridLayout(this);
    all->setContentsMargins({});
    all->addWidget(fieldLabel(sourceCaption), 0, 0);
    all->addWidget(fieldLabel(destCaption), 0, 2);
    all->addWidget(ListBoxSource, 1, 0);
    all->addLayout(buttons, 1, 1);
    all->addWidget(ListBoxDest, 1, 2);
}

// Sees keys before the list does. Answering true keeps the space bar from also reaching the list's
// own handling.
bool TfrmSelectColumns::eventFilter(QObject* watched, QEvent* event) {
    if (event->type() != QEvent::KeyPress || static_cast<QKeyEvent*>(event)->key() != Qt::Key_Space) return false;
    watched == ListBoxSource ? add() : remove();
    return true;
}

void TfrmSelectColumns::moveCurrent(PickList& from, PickList& to) {
    // The current row is -1 when there is none, as in an empty list.
    if (from.currentRow() < 0) return;
    // takeItem gives up ownership and addItem takes it over. The line goes to the end, so the
    // target shows the order of choosing.
    to.addItem(from.takeItem(from.currentRow()));
    to.setCurrentRow(to.count() - 1);
}

// Taking row 0 each time keeps the order: a, b moved to a list with c gives c, a, b.
void TfrmSelectColumns::moveAll(PickList& from, PickList& to) {
    while (from.count() > 0) to.addItem(from.takeItem(0));
    to.setCurrentRow(0);
}
