// Drop-down editors.
#include "formbuilder/editors/ZyComboBox.h"

#include "toolkit/fields/Keys.h"
#include "toolkit/look/Fonts.h"
#include "toolkit/table/PickItems.h"
#include "toolkit/table/SelectionProtocol.h"
#include "toolkit/table/TypedKeys.h"
#include "toolkit/values/Texts.h"

#include <QAbstractItemView>
#include <QKeyEvent>
#include <QLineEdit>

namespace {

// Such keys end in the editors without an effect; otherwise Alt+Down would open the list. Alt+F4
// is let through.
bool isAltKey(const QKeyEvent& event) {
    return heldKeys(event) == Qt::AltModifier && event.key() != Qt::Key_F4;
}

}  // namespace

// The items come first, because setShownText() looks the default up among them. The default is
// stored by an explicit call, as the signals are connected after it.
TZyComboBox::TZyComboBox(TZyColumn& column, QWidget* parent) : QComboBox(parent), ColumnEditor(column) {
    setFont(columnFont(column));
    setEnabled(!column.ReadOnly);
    // Without typing there is no line edit, hence the checks of lineEdit() below.
    setEditable(!column.Style && !column.ReadOnly);
    // Otherwise Enter would add a typed text to the items.
    setInsertPolicy(NoInsert);
    setFocusPolicy(Qt::StrongFocus);
    if (lineEdit()) lineEdit()->setAlignment(fieldAlignment(parent));
    fill();
    setShownText(editorText(column, column.Default));
    storeValue();
    connect(this, &QComboBox::currentTextChanged, this, [this] {
        if (!m_filling) storeValue();
    });
    // The same text, typed or chosen once more, is an entry, too, though nothing changes.
    const auto noteEntered = [this] { typedKeys().text = currentText(); };
    connect(this, &QComboBox::activated, this, noteEntered);
    if (lineEdit()) connect(lineEdit(), &QLineEdit::textEdited, this, noteEntered);
}

// Clearing and adding items changes the current text in passing. The flag keeps these passing
// texts out of the column, and the text shown before is put back, even if the new list lacks it.
void TZyComboBox::fill() {
    const QString shown = shownText();
    m_filling = true;
    clear();
    addItems(column().PickList);
    setShownText(shown);
    m_filling = false;
}

// A box that can't be typed in shows a text from outside its list as placeholder, with no current
// item.
QString TZyComboBox::shownText() const {
    return currentIndex() < 0 && !isEditable() ? placeholderText() : currentText();
}

void TZyComboBox::setShownText(const QString& text) {
    // An empty text skips the search, so that it can't choose a blank item.
    const int index = text.isEmpty() ? -1 : findText(text, Qt::MatchFixedString | Qt::MatchCaseSensitive);
    // Has to precede setEditText(), since a change of the index overwrites the typed text.
    setCurrentIndex(index);
    if (isEditable())
        setEditText(text);
    else
        setPlaceholderText(index < 0 ? text : QString());
}

void TZyComboBox::showValue(const QString& value) {
    setShownText(editorText(column(), value));
}

void TZyComboBox::chooseItemWith(const QString& part) {
    // Nothing found gives -1, which is raised to 0, the first item; an empty list keeps -1.
    setCurrentIndex(count() == 0 ? -1 : std::max(0, findText(part, Qt::MatchContains | Qt::MatchCaseSensitive)));
    storeValue();
}

// In a number column a text outside the list is kept as -1. So is an emptied one if the column had
// a value: "4" becomes "-1", while an empty column stays empty.
void TZyComboBox::storeValue() {
    if (!isBound()) return;
    const QString text = shownText();
    if (column().ColumnType != EtNumber || itemLike(column().PickList, text) >= 0)
        keepValue(storedText(column(), text));
    else if (!text.isEmpty() || !column().Value().isEmpty())
        keepValue(QStringLiteral("-1"));  // no code stands for this text
}

void TZyComboBox::refresh() {
    if (itemText(0) != column().PickList.value(0)) fill();  // the window has changed the list
    QString value = column().Value();
    if (value.isEmpty()) value = column().Default;
    const bool codes = column().ColumnType == EtNumber;
    // An unknown code gives way to the default, and an unknown default to a blank. With the codes
    // 1, 2, 3 and the default 1, a 7 shows the item of 1; with the default 9 it shows nothing.
    if (codes && !column().IndexList.contains(value)) value = column().Default;
    const QString shown = codes && !column().IndexList.contains(value) ? QString() : editorText(column(), value);
    if (shown != shownText()) setShownText(shown);
    // A blank isn't stored here, as storeValue() would turn a code that the list doesn't know into
    // -1.
    if (!codes || !shown.isEmpty()) storeValue();
}

void TZyComboBox::loadFromGrid(const GridTable& grid) {
    column().setValue(grid.GetByField(column().FieldName, grid.currentRow()));
    refresh();
}

void TZyComboBox::showPopup() {
    std::optional<QString> ignored;  // the script fills the column's list
    // The script runs before fill(), so that the list opens with the items it has just set. If
    // run() answers false, the list stays closed.
    if (!run(ColumnEvent::DropDown, ignored)) return;
    fill();
    QComboBox::showPopup();
}

void TZyComboBox::keyPressEvent(QKeyEvent* event) {
    if (isAltKey(*event)) return;
    if (event->key() == Qt::Key_F2) return showPopup();
    if (!typesText(*event)) return QComboBox::keyPressEvent(event);
    // The same key with converted text, so that typing, and the search by first letters in a box
    // without a line edit, meet the converted letters and digits.
    QKeyEvent persian(event->type(), event->key(), event->modifiers(), latinDigits(typedLetters(event->text())),
                      event->isAutoRepeat());
    QComboBox::keyPressEvent(&persian);
}

void TZyComboBox::inputMethodEvent(QInputMethodEvent* event) {
    // The base class gets just the unfinished text. It would insert the committed one unconverted,
    // so that goes through pressLetters().
    QInputMethodEvent unfinished(event->preeditString(), event->attributes());
    QComboBox::inputMethodEvent(&unfinished);
    pressLetters(*this, event->commitString());
}

void TZyComboBox::focusInEvent(QFocusEvent* event) {
    QComboBox::focusInEvent(event);
    if (!entersField(*event)) return;
    std::optional<QString> result;
    if (run(ColumnEvent::Enter, result) && result) {
        setShownText(editorText(column(), *result));
        // Needed although the text signal stores, too: a text that lands in the placeholder sends
        // no such signal.
        storeValue();
    }
}

void TZyComboBox::focusOutEvent(QFocusEvent* event) {
    QComboBox::focusOutEvent(event);
    if (!leavesField(*event)) return;
    // Stored first, so that the exit script finds the present value in the column; its answer is
    // then shown and stored in turn.
    storeValue();
    std::optional<QString> result;
    if (run(ColumnEvent::Exit, result) && result) {
        setShownText(editorText(column(), *result));
        storeValue();
    }
}

TZyCheckComboBox::TZyCheckComboBox(TZyColumn& column, QWidget* parent) : QComboBox(parent), ColumnEditor(column) {
    setFont(columnFont(column));
    setFocusPolicy(Qt::StrongFocus);
    // Clicks arrive at the viewport, keys at the view itself. Filters installed last are asked
    // first, so these come before the combo box's own, which would choose the item and close the
    // list.
    view()->viewport()->installEventFilter(this);
    view()->installEventFilter(this);
}

// Name and code get the same position, on which Code() and setCode() rely. Items have to be added
// here, not by addItem() alone. The check state is set because an item without one shows no box to
// tick.
void TZyCheckComboBox::AddItems(const QString& name, const QString& code) {
    addItem(name);
    ListCode.insert(count() - 1, code);
    setItemData(count() - 1, Qt::Unchecked, Qt::CheckStateRole);
}

QString TZyCheckComboBox::Code() const {
    // With items but no current one, the index -1 gives an empty text, not "0".
    return ListCode.isEmpty() ? QStringLiteral("0") : ListCode.value(currentIndex());
}

void TZyCheckComboBox::setCode(const QString& code) {
    const qsizetype index = ListCode.indexOf(code);
    // An unknown code leaves the choice as it was; of equal codes the first counts.
    if (index >= 0) setCurrentIndex(int(index));
}

// Ticks are independent of the current item. A row that doesn't exist has no data and counts as
// not ticked.
bool TZyCheckComboBox::isSelected(int index) const {
    return itemData(index, Qt::CheckStateRole).toInt() == Qt::Checked;
}

void TZyCheckComboBox::setSelected(int index, bool selected) {
    // A click below the last item arrives here as row -1 and is dropped.
    if (index >= 0) setItemData(index, selected ? Qt::Checked : Qt::Unchecked, Qt::CheckStateRole);
}

// In the open list a click or the space bar ticks the item and leaves the list open.
bool TZyCheckComboBox::eventFilter(QObject* watched, QEvent* event) {
    const bool clicked = watched == view()->viewport() && event->type() == QEvent::MouseButtonRelease;
    const bool spaced = watched == view() && event->type() == QEvent::KeyPress &&
                        static_cast<QKeyEvent*>(event)->key() == Qt::Key_Space;
    if (!clicked && !spaced) return QComboBox::eventFilter(watched, event);
    const int row =
        clicked ? view()->indexAt(static_cast<QMouseEvent*>(event)->pos()).row() : view()->currentIndex().row();
    setSelected(row, !isSelected(row));
    return true;
}

void TZyCheckComboBox::keyPressEvent(QKeyEvent* event) {
    if (isAltKey(*event)) return;
    // On the closed box the space bar ticks the current item; the base class would open the list.
    if (event->key() == Qt::Key_Space)
        setSelected(currentIndex(), !isSelected(currentIndex()));
    else if (event->key() == Qt::Key_F2)
        showPopup();
    else
        QComboBox::keyPressEvent(event);
}

void TZyCheckComboBox::focusInEvent(QFocusEvent* event) {
    QComboBox::focusInEvent(event);
    std::optional<QString> ignored;
    // This editor stores nothing in its column, so what the script answers is dropped, here and on
    // leaving.
    if (entersField(*event)) run(ColumnEvent::Enter, ignored);
}

void TZyCheckComboBox::focusOutEvent(QFocusEvent* event) {
    QComboBox::focusOutEvent(event);
    std::optional<QString> ignored;
    if (leavesField(*event)) run(ColumnEvent::Exit, ignored);
}
