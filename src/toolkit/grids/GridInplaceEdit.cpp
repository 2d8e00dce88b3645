// Typing in a cell: the rules of number, date and time fields first, the line edit's own handling for the rest.
#include "toolkit/grids/GridInplaceEdit.h"

#include "toolkit/fields/Keys.h"
#include "toolkit/grids/CellPainter.h"
#include "toolkit/look/Fonts.h"
#include "toolkit/table/FittingText.h"
#include "toolkit/table/GridClipboard.h"
#include "toolkit/table/TypedKeys.h"
#include "toolkit/values/Dates.h"
#include "toolkit/values/Texts.h"

#include <QApplication>
#include <QClipboard>
#include <QKeyEvent>
#include <QPointer>

namespace {

constexpr int newDateCaret[] = {2, 6, 9};  // in the year, month or day

bool isDateField(const std::optional<TypedField>& field) {
    return field == TypedField::ShamsiDate || field == TypedField::MiladiDate;
}

}  // namespace

TGridInplaceEdit::TGridInplaceEdit(QWidget* parent) : ClickedEdit(parent) {
    setFrame(false);
    setContextMenuPolicy(Qt::NoContextMenu);
    QPalette clear = palette();
    clear.setColor(QPalette::Base, Qt::transparent);
    setPalette(clear);
    connect(this, &QLineEdit::textEdited, this, &TGridInplaceEdit::typed);
}

void TGridInplaceEdit::bind(const TZyColumn& column, const QString& text, Qt::LayoutDirection formDirection,
                            Start start) {
    m_column = &column;
    m_field = typedField(column);
    m_english = column.Language == laEnglish;
    m_run = {};
    typedKeys() = {};
    modifiedBefore.reset();
    m_arrowsLeave = start != Start::Editing;
    m_isUnclicked = start == Start::Typing;
    m_clearFirst = true;
    m_isRefused = false;
    const bool listOnly = column.ColumnModel == EmListbox || (column.isCombo() && column.Style);
    m_completions = listOnly && (!m_field || column.isCombo()) ? column.PickList : QStringList();
    setFont(columnFont(column));
    setAccessibleName(column.Title);
    m_most = column.MaxLength;
    const bool limited = m_most > 0 && (!m_field || m_field == TypedField::Number);
    setMaxLength(limited ? std::max(m_most, int(text.size())) : 32767);  // a longer stored text must not be cut
    setAlignment(alignmentOf(column) | Qt::AlignAbsolute);
    setLayoutDirection(m_field || m_english ? Qt::LeftToRight : formDirection);
    setText(text);
    m_boundText = text;
    if (isDateField(m_field)) {
        deselect();
        setCursorPosition(dateCaret(newDateCaret[0], newDateCaret[1], newDateCaret[2]));
    } else {
        selectAll();
    }
}

bool TGridInplaceEdit::isNoDate() const {
    return isDateField(m_field) && !faultOfDate(text()).isEmpty();
}

void TGridInplaceEdit::enterAnew() {
    if (isNoDate()) setText(m_boundText);  // has the year that the next digits leave out
    m_run = {};
    typedKeys().text.clear();
    selectAll();
    m_clearFirst = true;
}

void TGridInplaceEdit::goToEnd() {
    if (isDateField(m_field)) return;
    m_clearFirst = m_isRefused = false;
    end(false);
}

// Typing, pasting and Del take the place of a refused text.
void TGridInplaceEdit::dropRefused() {
    if (!std::exchange(m_isRefused, false)) return;
    typedKeys().refused = text();
    enterAnew();
}

void TGridInplaceEdit::setShownText(const QString& text) {
    setText(text);
    selectAll();
    m_clearFirst = true;
    Q_EMIT typed();
}

FieldText TGridInplaceEdit::fieldText() const {
    FieldText state{text(), cursorPosition(), m_clearFirst};
    if (!m_column->isNumber() || !hasSelectedText()) return state;
    state.caret = selectionStart();
    state.selected = selectionLength();
    return state;
}

bool TGridInplaceEdit::applyRule(const std::function<bool(TypedField, FieldText&)>& rule) {
    if (!m_field) return false;
    const FieldText before = fieldText();
    FieldText state = before;
    const bool used = rule(*m_field, state);
    const bool tooLong = isCurrency(*m_field) && m_most > 0 && state.text.size() > text().size() &&
                         StripSeparators(state.text).size() > m_most;
    if (tooLong) return true;
    // A refused key leaves the selection too: the next digit must still replace the old value.
    const bool refused =
        state.text == before.text && state.caret == before.caret && state.clearFirst == before.clearFirst;
    m_clearFirst = state.clearFirst;
    if (used && !refused) {
        const bool changed = state.text != text();
        if (changed) setText(state.text);
        setCursorPosition(state.caret);
        if (changed) Q_EMIT typed();
    }
    if (!state.message.isEmpty()) Q_EMIT messageWanted(state.message);
    return used;
}

// The first digit goes to the part of the date that is mostly typed, unless the caret was moved before.
void TGridInplaceEdit::startDate() {
    if (!std::exchange(m_clearFirst, false)) return;
    if (text().isEmpty()) setText(m_field == TypedField::MiladiDate ? emptyGregorianDate : emptySolarDate);
    setCursorPosition(dateCaret(1, 4, 7));
}

void TGridInplaceEdit::typeText(const QString& typedText) {
    const auto put = [this](const QString& letters) {
        insert(letters);
        m_clearFirst = false;
        Q_EMIT typed();
    };
    dropRefused();
    if (isAllMarked()) enterAnew();
    m_isUnclicked = false;
    // Codes are found whatever keyboard typed them.
    const QString letters = latinDigits(m_english ? typedText : typedLetters(typedText));
    typedKeys().text += latinDigits(typedText);
    if (!m_field || !m_completions.isEmpty()) {
        put(letters);
        return completeFromList();
    }
    for (const QChar letter : letters) {
        if (isDateField(m_field) && letter.isDigit()) startDate();
        if (!applyRule([&](TypedField field, FieldText& state) { return m_run.type(field, state, letter); }))
            put(letter);
    }
}

void TGridInplaceEdit::pasteCopied() {
    const QString pasted = lineOf(QApplication::clipboard()->text());
    dropRefused();
    FieldText state = fieldText();
    const Pasting pasting = pasteValue(*m_column, state, pasted);
    if (pasting == Pasting::Typing) return typeText(pasted);
    if (pasting == Pasting::Refused) return void(Q_EMIT messageWanted(doesNotFitColumn));
    typedKeys().text = pasted;
    typedKeys().isPasted = true;
    setText(state.text);
    m_clearFirst = false;
    Q_EMIT typed();
}

void TGridInplaceEdit::completeFromList() {
    const QString start = text();
    if (m_completions.isEmpty() || start.isEmpty() || cursorPosition() < start.size()) return;
    for (const QString& item : std::as_const(m_completions)) {
        if (!item.startsWith(start, Qt::CaseInsensitive)) continue;
        setText(item);
        setSelection(int(item.size()), int(start.size() - item.size()));
        return;
    }
}

bool TGridInplaceEdit::isForGrid(const QKeyEvent& event) const {
    const auto modifiers = heldKeys(event);
    if (modifiers & Qt::AltModifier && !(modifiers & Qt::ControlModifier)) return true;
    if (!isChanged()) {  // the editors of dates and combos open by themselves: cells are copied and pasted all the same
        if (event.matches(QKeySequence::Copy)) return !hasSelectedText();
        if (event.matches(QKeySequence::Paste)) return isBlock(QApplication::clipboard()->text());
    }
    switch (event.key()) {
        case Qt::Key_Return:
        case Qt::Key_Enter:
        case Qt::Key_Tab:
        case Qt::Key_Backtab:
        case Qt::Key_Escape:
        case Qt::Key_Up:
        case Qt::Key_Down:
        case Qt::Key_PageUp:
        case Qt::Key_PageDown:
        case Qt::Key_Insert:
            return true;
        case Qt::Key_Left:
        case Qt::Key_Right:
            // Where a click has selected the whole text, the next cells are marked.
            if (modifiers == Qt::ShiftModifier) return !isChanged() && selectedText() == text();
            return m_arrowsLeave && modifiers == Qt::NoModifier;
        case Qt::Key_D:  // a command of the window, where a line edit would delete a letter
            return modifiers == Qt::ControlModifier;
        default:
            return event.key() >= Qt::Key_F1 && event.key() <= Qt::Key_F35;
    }
}

// Commands of the window start without a key press that the grid could see; this question comes before them.
bool TGridInplaceEdit::event(QEvent* event) {
    if (event->type() != QEvent::ShortcutOverride) return QLineEdit::event(event);
    const QPointer<TGridInplaceEdit> alive(this);
    const auto* key = static_cast<QKeyEvent*>(event);
    m_controlAlone = key->key() == Qt::Key_Control;
    const bool result = QLineEdit::event(event);
    const bool deletes = key->key() == Qt::Key_Delete;  // the half-typed text goes with its row, and needn't be stored
    if (!event->isAccepted() && !deletes && mayStartCommand(*key)) Q_EMIT commandKey();
    return alive ? result : true;
}

void TGridInplaceEdit::keyPressEvent(QKeyEvent* event) {
    if (isForGrid(*event) || isModifierKey(*event)) return event->ignore();
    if (event->matches(QKeySequence::Paste)) return pasteCopied();

    if (m_field && event->matches(QKeySequence::Undo)) {  // each key writes the text anew, and leaves no steps to undo
        enterAnew();
        return setShownText(m_boundText);
    }

    if (typesText(*event)) return typeText(event->text());
    const int key = event->key();
    if (key == Qt::Key_Delete) dropRefused();
    m_isRefused = m_isRefused && key == Qt::Key_Home && isNoDate();  // else the text is mended
    if (key == Qt::Key_Backspace && applyRule([this](TypedField, FieldText& state) { return m_run.takeBack(state); }))
        return typedKeys().text.chop(1);
    m_run.end();
    noteCorrection(key);
    const bool erase = key == Qt::Key_Backspace || key == Qt::Key_Delete;
    if (erase && m_field && hasSelectedText() && selectionLength() == text().size()) return setShownText(QString());
    if (key == Qt::Key_Backspace &&
        applyRule([](TypedField field, FieldText& state) { return typeCharacter(field, state, QLatin1Char('\b')); }))
        return;
    if (applyRule([&](TypedField field, FieldText& state) { return pressKey(field, state, key); })) return;
    m_clearFirst = false;
    QLineEdit::keyPressEvent(event);
}

void TGridInplaceEdit::keyReleaseEvent(QKeyEvent* event) {
    if (event->key() == Qt::Key_Control && std::exchange(m_controlAlone, false)) Q_EMIT controlTapped();
    QLineEdit::keyReleaseEvent(event);
}

void TGridInplaceEdit::mousePressEvent(QMouseEvent* event) {
    if (isWheel(*event)) return;
    m_run.end();
    m_arrowsLeave = m_clearFirst = m_isRefused = false;  // the caret was put where typing goes
    m_isUnclicked = m_isUnclicked || isNoDate();
    ClickedEdit::mousePressEvent(event);
}

void TGridInplaceEdit::focusInEvent(QFocusEvent* event) {
    QLineEdit::focusInEvent(event);
    Q_EMIT focusGained();
}

void TGridInplaceEdit::focusOutEvent(QFocusEvent* event) {
    QLineEdit::focusOutEvent(event);
    Q_EMIT focusLost(event->reason());
}
