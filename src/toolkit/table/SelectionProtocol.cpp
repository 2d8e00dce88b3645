#include "toolkit/table/SelectionProtocol.h"

#include "toolkit/table/PickItems.h"
#include "toolkit/table/TypedKeys.h"
#include "toolkit/values/Dates.h"
#include "toolkit/values/SameWords.h"
#include "toolkit/values/Texts.h"
#include "toolkit/values/TypingRules.h"

#include "session/Session.h"
#include "session/Texts.h"

#include <QScopedValueRollback>

#include <algorithm>

namespace {

bool isSkipped(const TZyColumn& column) {
    return column.ReadOnly || column.MoveOnly;
}

// Such as the usual store: whoever goes on from the item's name means the quantity behind it.
bool isProposed(const TZyColumn& column) {
    return column.ColumnType == EtText && !column.Default.isEmpty();
}

// Whoever types only the day, or month and day, means those of the working date.
QString wholeDate(const QString& typed) {
    const auto working = readDateText(session().WorkingDate);
    if (!working || typed.size() != emptySolarDate.size() || IsValidDateText(typed)) return typed;
    const auto part = [&](int from, int length, int usual) {
        const QString digits = typed.mid(from, length);
        return digits.contains(u' ') || digits.toInt() == 0 ? usual : digits.toInt();
    };
    CalendarDay day{part(0, 4, working->year), part(5, 2, working->month), part(8, 2, working->day)};
    const Calendar calendar = typed.front() == u'2' ? Calendar::Gregorian : Calendar::SolarHijri;
    day.day = std::min(day.day, daysInMonth(calendar, day.year, day.month));
    return dateText(day);
}

bool hasItem(const QStringList& list, const QString& value) {
    return std::any_of(list.begin(), list.end(), [&](const QString& item) { return sameWords(item, value); });
}

}  // namespace

QString editorText(const TZyColumn& column, const QString& stored) {
    const bool hasNames = column.ColumnType == EtNumber && column.isCombo();
    const qsizetype index = hasNames ? column.IndexList.indexOf(stored.trimmed()) : -1;
    if (index >= 0 && index < column.PickList.size()) return column.PickList[index];
    return column.Editmask.startsWith(u'?') && textToNumber(stored) == 0.0 ? QString() : stored;
}

QString storedText(const TZyColumn& column, const QString& shown) {
    if (column.isDate())
        return shown == emptySolarDate || shown == emptyGregorianDate ? QString() : dayOfTheBooks(wholeDate(shown));
    if (column.ColumnType == EtTime) return shown.isEmpty() ? shown : NormalizeTimeText(shown);
    if (!column.isCombo()) return shown;
    const qsizetype index = itemLike(column.PickList, shown);
    if (index < 0) return shown;
    if (column.ColumnType != EtNumber) return column.PickList[index];
    return index < column.IndexList.size() ? column.IndexList[index] : QString::number(index);
}

std::optional<LeftCell>& leftCell() {
    static std::optional<LeftCell> cell;
    return cell;
}

bool wasClickedPast() {
    return leftCell() && !leftCell()->changed && scriptState().LastKey == 0;
}

SelectionProtocol::SelectionProtocol(GridTable& table, GridWindow& window)
    : m_table(table), m_window(window), m_tableLife(table.life()), m_life(std::make_shared<int>(0)) {
    m_table.setSelector([this](int col, int row) { return select(col, row); });
}

SelectionProtocol::~SelectionProtocol() {
    if (!m_tableLife.expired()) m_table.setSelector(nullptr);
}

// A script may close the form: then nothing here may be touched any more, and every caller returns at once.
struct SelectionProtocol::Life {
    explicit Life(const SelectionProtocol& protocol) : own(protocol.m_life), table(protocol.m_tableLife) {}
    bool ended() const { return own.expired() || table.expired(); }
    std::weak_ptr<const void> own, table;
};

TZyColumn* SelectionProtocol::at(int place) const {
    const int index = m_table.RealToColumn(place);
    return index > 0 ? &m_table.column(index) : nullptr;
}

TZyColumn* SelectionProtocol::current() const {
    return at(isRecord() ? m_table.currentCol() : m_table.currentRow());
}

SelectionProtocol::Cell SelectionProtocol::currentCell() const {
    const TZyColumn* column = current();
    return column ? Cell{column->index(), m_table.rowId(m_table.currentRow())} : Cell();
}

void SelectionProtocol::markEdited(const QString& before) {
    if (m_edited == currentCell()) return;
    m_edited = currentCell();
    m_before = before;
}

bool SelectionProtocol::select(int col, int row) {
    col = std::clamp(col, 1, std::max(1, lastCol()));
    row = std::clamp(row, 1, std::max(1, m_table.rowCount() - 1));
    if (col == m_table.currentCol() && row == m_table.currentRow()) return true;

    storeEditor();  // first of all: every check and every script sees what was typed
    if (m_table.eventsActive() && !(isRecord() ? leaveCell(col, row) : arriveField(row))) return false;
    if (staysWithFault()) return false;

    m_keyTyped = false;
    m_edited = {};
    m_table.placeCursor(col, row);
    m_window.closeEditor();
    if (m_table.eventsActive()) prepareCell();
    return true;
}

bool SelectionProtocol::leaveCell(int col, int row) {
    const int fromCol = m_table.currentCol(), fromRow = m_table.currentRow();
    if (!warnOfDuplicate()) return false;
    if (row != fromRow) return m_table.NoExitColumn || leaveRow(row);
    return col < fromCol ? moveBack(fromCol, col, row) : moveOn(fromCol, col, row);
}

// Backwards the scripts of both cells run, even those of read-only ones.
bool SelectionProtocol::moveBack(int fromCol, int col, int row) {
    const TZyColumn* left = at(fromCol);
    if (left && left->OnExitColumn && (!mayLeave(fromCol) || !run(Event::Exit, fromCol, row))) return false;
    return run(Event::Enter, col, row);
}

// Forwards a read-only cell runs none, and behind a move-only cell neither does the next one.
bool SelectionProtocol::moveOn(int fromCol, int col, int row) {
    if (!mayLeave(fromCol)) return false;
    const TZyColumn* left = at(fromCol);
    const bool scripts = left && !isSkipped(*left);
    if (scripts && (!run(Event::Exit, fromCol, row) || !run(Event::Enter, col, row))) return false;

    TZyColumn* entered = at(col);
    if (!entered) return true;
    const bool isEmpty = entered->Value().trimmed().isEmpty();
    if (entered->isCombo() && entered->DefaultCombo && isEmpty && !entered->PickList.isEmpty())
        entered->setValue(storedText(*entered, entered->PickList.first()));
    if (TZyColumn* summed = at(fromCol); summed && !m_table.Readonly && summed->FooterKind != fkNone) {
        const Life life(*this);
        m_table.CalculateFooter(*summed);
        if (life.ended()) return false;
        entered = at(col);
    }
    const TZyColumn* refused = scripts ? at(fromCol) : nullptr;  // the cursor comes back to it
    if (refused && !refused->IsMove) return true;
    if (entered && !entered->Default.isEmpty() && m_table.cell(entered->index(), row).isEmpty())
        m_table.setCell(entered->index(), row, entered->Default);
    return true;
}

// Leaving a row by arrow or click runs the changed cell's exit script, as Enter would. If the script moves the cursor,
// it stays there.
bool SelectionProtocol::leaveRow(int row) {
    const int fromCol = m_table.currentCol(), fromRow = m_table.currentRow();
    if (!finishEdit() || m_table.currentCol() != fromCol || m_table.currentRow() != fromRow) return false;
    if (TZyColumn* left = current(); left && left->OnExitColumn && !left->Value().trimmed().isEmpty())
        left->ActionName = QStringLiteral("OnExitColumn");
    const Life life(*this);
    m_table.CalCulateFooter();
    if (life.ended()) return false;
    if (const auto moved = m_table.OnRowMoved) moved(fromRow, row);
    return !life.ended();
}

bool SelectionProtocol::hasEdit() {
    storeEditor();
    if (hasFault()) m_keyTyped = false;  // a command may delete the refused text: losing the focus then is no Enter
    return m_edited == currentCell() || (m_keyTyped && m_window.editorText());
}

bool SelectionProtocol::finishEdit() {
    if (!hasEdit()) return true;
    m_keyTyped = false;  // the entry is complete: losing the focus later is no Enter
    const int col = m_table.currentCol();
    const TZyColumn* column = current();
    if (!isRecord() || !m_table.eventsActive() || !column || isSkipped(*column) || !column->OnExitColumn)
        return !staysWithFault();
    const int index = column->index();
    const Life life(*this);
    if (!mayLeave(col)) return false;
    run(Event::Exit, col, m_table.currentRow());
    return !life.ended() && !hasFault() && (index >= m_table.columnCount() || m_table.column(index).IsMove);
}

// A combo with Style takes the items of its list only; an empty number is the item with the code 0. The flag that a
// refusal sets is taken back with the next good value, or Enter would never leave the cell again.
bool SelectionProtocol::mayLeave(int col) {
    TZyColumn* column = at(col);
    if (!column || !column->isCombo() || !column->Style) return true;
    const QString value = column->Value().trimmed(), code = value.isEmpty() ? QStringLiteral("0") : value;
    const bool fits =
        hasItem(column->PickList, value) || (column->ColumnType == EtNumber && hasItem(column->IndexList, code));
    if (!fits || m_refused == column->index()) column->IsMove = fits;
    m_refused = fits ? -1 : column->index();
    static constexpr Phrase notInList{u"«%1» در لیست نیست؛ F2 آن را باز می‌کند",
                                      u"\"%1\" isn't in the list, which F2 opens",
                                      u"«%1» ليس في القائمة التي يفتحها F2"};
    if (fits || !m_window.editorText()) return fits;
    // The cell has its former text again: it can be left, and no save finds a word that nobody knows.
    const int row = m_table.currentRow();
    if (m_edited == Cell{column->index(), m_table.rowId(row)}) m_table.setCell(column->index(), row, m_before);
    m_window.showFault(notInList.text().arg(value));
    return false;
}

bool SelectionProtocol::warnOfDuplicate() {
    const TZyColumn* column = current();
    if (!column || !column->IsShakhes) return true;
    const int row = m_table.currentRow();
    const QString value = column->ValueRow(row).trimmed();
    for (int other = 1; other < m_table.rowCount() && !value.isEmpty(); ++other) {
        if (other == row || column->ValueRow(other).trimmed() != value) continue;
        const Life life(*this);
        static constexpr Phrase duplicate{u"عبارت وارد شده تکراری می باشد\nردیف شماره: %1",
                                          u"This value exists already\nRow number: %1",
                                          u"هذه القيمة موجودة من قبل\nرقم السطر: %1"};
        m_window.showMessage(duplicate.text().arg(other));
        return !life.ended();
    }
    return true;
}

// Runs a column's script and writes what it answers into the cell. False when the form was closed by it, or when it
// took what was typed and put the cursor elsewhere.
bool SelectionProtocol::run(Event event, int place, int row, Answer answer) {
    struct Kind {
        TEventEdit TZyColumn::* handler;
        const char16_t* actionName;
    };
    static constexpr Kind kinds[] = {{&TZyColumn::OnEnterColumn, u"OnEnterColumn"},
                                     {&TZyColumn::OnExitColumn, u"OnExitColumn"},
                                     {&TZyColumn::OnButtonClick, u"OnButtonColumn"},
                                     {&TZyColumn::OnDrawClick, u"OnDarwColumn"}};
    const Kind& kind = kinds[int(event)];
    TZyColumn* column = at(place);
    if (!column) return true;
    const TEventEdit handler = event == Event::Button ? column->buttonHandler() : column->*kind.handler;
    // The mark goes first, or a script that moves rows would start itself; a script that fails is still due.
    const Cell due = event == Event::Exit ? std::exchange(m_edited, {}) : m_edited;
    if (event == Event::Exit) m_keyTyped = false;
    if (!handler) return event != Event::Exit || !staysWithFault();

    const Life life(*this);
    const int index = column->index(), record = m_table.rowId(row);
    if (answer == Answer::Written) column->ActionName = QString::fromUtf16(kind.actionName);
    const bool changed = due == Cell{index, record};
    const QScopedValueRollback left(leftCell(), event == Event::Exit
                                                    ? LeftCell{changed, changed ? m_before : m_table.cell(index, row)}
                                                    : leftCell());
    QString text;
    const QScopedValueRollback misread(typedKeys().isMisread, event == Event::Exit && hasFault());
    try {
        text = handler(*column, isRecord() ? place : m_table.currentCol(), row);
    } catch (...) {
        if (!life.ended()) m_edited = due;
        throw;
    }
    if (life.ended()) return false;
    if (std::exchange(typedKeys().taken, false)) {
        if (hasFault()) m_fault.clear(), m_window.closeEditor();  // letters of a scan, which are no number
        return m_keyTyped = false;
    }
    if (event == Event::Exit && staysWithFault()) return false;
    // The script may have deleted the row or loaded another document.
    if (answer == Answer::Written && m_table.rowId(row) == record) m_table.setShown(index, row, text);
    return true;
}

// In the transposed grid both scripts are those of the field arrived at, its exit script first.
bool SelectionProtocol::arriveField(int row) {
    if (row == m_table.currentRow()) return true;
    return run(Event::Exit, row, row) && run(Event::Enter, row, row);
}

void SelectionProtocol::prepareCell() {
    const TZyColumn* column = current();
    if (!column) return;
    const bool latin =
        column->Language == laEnglish || (!isRecord() && column->Language == LaParent && m_table.Language == laEnglish);
    m_window.setKeyboard(latin ? laEnglish : laFarsi);
    m_window.keepEditorOpen(column->isCombo() && !column->isDate() && canEdit());
    if (column->isDate() && canEdit()) m_window.openEditor();
}

// Enter

void SelectionProtocol::enter() {
    storeEditor();
    if (!isRecord()) return enterField();
    const int start = m_table.currentCol();
    bool passed = false;  // a field that can be filled
    for (int col = start; start != lastCol() && col <= lastCol(); ++col) {
        const int row = m_table.currentRow();
        const TZyColumn* column = at(col);
        if (!column) return;
        if (column->ReadOnly && (!run(Event::Exit, col, row) || !run(Event::Enter, col, row))) return;
        column = at(col);
        if (!column) return;
        const bool skipped = isSkipped(*column);
        if (!skipped && (passed || (col != start && !isProposed(*column)))) return;
        if (!select(std::min(col + 1, lastCol()), row)) return;
        if (skipped) continue;
        passed = true;
        column = at(col);
        if (column && !column->IsMove) {
            select(col, row);
            return;
        }
        const TZyColumn* next = current();
        if (!next || !isSkipped(*next)) return;
    }
    if (m_table.currentCol() == lastCol()) endRow(start);
}

void SelectionProtocol::endRow(int enteredAt) {
    const int row = m_table.currentRow();
    if (row >= m_table.rowCount() - 1) return endLastRow(enteredAt);
    const int left = m_table.currentCol();
    if (!fireEndRow(enteredAt) || !select(1, row)) return;
    if (const TZyColumn* last = at(left); last && !last->ReadOnly && !last->IsMove) return void(select(left, row));
    if (!select(1, row + 1)) return;
    for (int col = 1; col < lastCol(); ++col) {
        const TZyColumn* column = at(col);
        if (!column || !isSkipped(*column)) return;
        if (!run(Event::Exit, col, row + 1, Answer::Discarded) || !select(col + 1, row + 1)) return;
    }
}

// The step to the left and back runs the scripts of the last cell before the form appends a row.
void SelectionProtocol::endLastRow(int enteredAt) {
    const int row = m_table.currentRow(), col = m_table.currentCol();
    const TZyColumn* last = current();
    if (m_table.OnEndRow && last && !last->ReadOnly) {
        const bool done = col > 1 ? select(col - 1, row) && select(col, row) : finishEdit();
        last = current();
        if (!done || (last && !last->IsMove)) return;
    }
    const Life life(*this);
    m_table.CalCulateFooter();
    if (!life.ended()) fireEndRow(enteredAt);
}

bool SelectionProtocol::fireEndRow(int enteredAt) {
    TZyColumn* column = at(enteredAt);
    const TEventEdit handler = m_table.OnEndRow;
    if (!column || !handler) return true;
    const Life life(*this);
    column->ActionName = QStringLiteral("OnEndRow");
    handler(*column, m_table.currentCol(), m_table.currentRow());
    return !life.ended();
}

void SelectionProtocol::enterField() {
    const int row = m_table.currentRow();
    if (row < m_table.rowCount() - 1)
        select(m_table.currentCol(), row + 1);
    else
        fireEndRow(row);
}

// Keys and editing

bool SelectionProtocol::acceptsKeys() const {
    const TZyColumn* column = current();
    return column && !column->ReadOnly && m_window.hasRecords() &&
           !(isRecord() && m_table.isLocked(m_table.currentRow()));
}

bool SelectionProtocol::canEdit() const {
    const TZyColumn* column = current();
    if (!column || m_table.Readonly || !acceptsKeys() || column->ColumnModel == EmMemo) return false;
    if (isRecord() && !m_table.rowState(m_table.currentRow()).CanEdit) return false;
    return column->ColumnType != EtBoolean && column->ColumnType != EtImage && column->ColumnType != EtMultiMedia;
}

KeyAnswer SelectionProtocol::character(QChar& key) {
    if (!acceptsKeys()) return KeyAnswer::Ignored;
    key = typedLetter(key);
    const TZyColumn* column = current();
    m_keyTyped = true;
    if (column->ColumnType != EtBoolean) return canEdit() ? KeyAnswer::Edit : KeyAnswer::Ignored;

    const bool toggles = key == u'-' || key == u' ';
    if (toggles)
        toggleCheck();
    else if (!isRecord())
        changeCell(QString());
    return KeyAnswer::Done;
}

bool SelectionProtocol::canTick() const {
    const TZyColumn* column = current();
    if (!column || column->ColumnType != EtBoolean || m_table.Readonly || !acceptsKeys()) return false;
    return !isRecord() ||
           (m_table.rowState(m_table.currentRow()).CanEdit && column->TitleFilter.trimmed() != u"NoClick");
}

void SelectionProtocol::toggleCheck() {
    if (canTick()) changeCell(current()->Value().isEmpty() ? QStringLiteral("-") : QString());
}

void SelectionProtocol::changeCell(const QString& text) {
    const TZyColumn* column = current();
    const QString before = column ? m_table.cell(column->index(), m_table.currentRow()) : text;
    if (before == text) return;
    m_table.setShown(column->index(), m_table.currentRow(), text);
    m_table.Modify = true;
    markEdited(before);
}

void SelectionProtocol::buttonClick() {
    storeEditor();
    runOnCurrent(Event::Button);
}

// In numbers and dates the first F2 opens the editor, and the next one presses its button.
bool SelectionProtocol::pressF2() {
    const TZyColumn* column = current();
    if (!column || !acceptsKeys() || !column->buttonHandler()) return false;
    const bool hasDetail = column->ColumnModel == EmMemo || column->ColumnType == EtImage ||
                           column->ColumnType == EtMultiMedia || (isRecord() && column->ColumnType == EtText);
    if (!column->isCombo() && !hasDetail && !m_window.editorText()) return false;
    storeEditor();
    runOnCurrent(column->isCombo() ? Event::DropDown : Event::Button);
    return true;
}

// What a script puts into the cell counts as an edit of the user, who asked for it.
void SelectionProtocol::runOnCurrent(Event event) {
    const TZyColumn* column = current();
    if (!column) return;
    const int row = m_table.currentRow(), index = column->index();
    const QString before = m_table.cell(index, row);
    if (!run(event, isRecord() ? m_table.currentCol() : row, row)) return;
    if (m_table.cell(index, row) == before) return;
    m_table.Modify = true;
    markEdited(before);
}

void SelectionProtocol::dropDown() {
    const int row = m_table.currentRow();
    TZyColumn* column = current();
    if (!column) return;
    column->ActionName = QStringLiteral("OnDarwColumn");
    run(Event::DropDown, isRecord() ? m_table.currentCol() : row, row, Answer::Discarded);
}

void SelectionProtocol::edited() {
    m_keyTyped = true;
    m_table.Modify = true;
    if (!isRecord()) return;
    RowState state = m_table.rowState(m_table.currentRow());
    if (state.Editing()) return;
    state.State = 1;
    m_table.setRowState(m_table.currentRow(), state);
}

void SelectionProtocol::storeEditor() {
    m_fault.clear();
    const TZyColumn* column = current();
    const std::optional<QString> text = m_window.editorText();
    if (!column || !text) return;
    const bool joinsNothing = !text->isEmpty() && text->count(u'\u200C') == text->size();
    if (joinsNothing) return;  // Shift and the space bar, on a Persian keyboard: the cell keeps what it had
    const QString before = m_table.cell(column->index(), m_table.currentRow());
    if (*text == editorText(*column, before)) return;
    if (column->isDate()) m_fault = faultOfDate(*text);
    if (hasFault()) return markEdited(before);
    if (!column->isNumber() || column->isCombo()) return changeCell(storedText(*column, *text));
    const NumberPlace place = numberPlace(*column);
    if (place.takesMinus && *text == u"-") return;  // no number yet: the cell keeps what it had
    const TypedNumber number = readTypedNumber(*text, place);
    m_fault = number.fault;
    if (hasFault()) return markEdited(before);
    changeCell(column->ColumnType == EtCurency ? FormatThousands(number.text) : number.text);
}

// The cursor stays in a cell whose text is no number. The cell's script has run by then, since the text may be a scan:
// a scan that was taken has closed the editor.
bool SelectionProtocol::staysWithFault() {
    const QString why = m_fault;
    if (!why.isEmpty() && m_window.editorText()) m_window.showFault(why);
    return !why.isEmpty();
}

void SelectionProtocol::focusLeft() {
    storeEditor();
    const Life life(*this);
    if (!hasFault() && std::exchange(m_keyTyped, false) && m_table.AdvOptions.testFlag(EnterNext)) enter();
    if (!life.ended()) finishEdit();
}
