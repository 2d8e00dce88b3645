// Places are counted from 0: year 0 to 3, month 5 and 6, day 8 and 9.
#include "toolkit/fields/DateEdit.h"

#include "session/Services.h"
#include "session/Session.h"
#include "toolkit/fields/FarsiCalendar.h"
#include "toolkit/fields/Keys.h"
#include "toolkit/values/Dates.h"
#include "toolkit/values/Texts.h"
#include "toolkit/values/TypingRules.h"

#include <QKeyEvent>
#include <QTimer>

#include <algorithm>

namespace {

constexpr int monthTens = 5, monthOnes = 6, dayTens = 8, dayOnes = 9;

// Months 1 to 6 have 31 days. The year isn't asked for, so month 12 gets 30.
int lastDay(int month) {
    return month >= 7 ? 30 : 31;
}

// Gives 0 when the places hold no number.
int part(const QString& text, int from, int length) {
    return QStringView(text).mid(from, length).toInt();
}

// A month or day that the new digit made impossible keeps that digit; "00" becomes "01".
void correct(QString& text, int tens, int place, int most, const QString& mostText) {
    // For months, a 3 typed before the 5 of "05" makes 35 and leaves "03", but a 1 there makes 15
    // and leaves "12". A 5 typed behind the 1 of "12" also makes 15 and leaves "05".
    const int value = part(text, tens, 2);
    const QChar digit = text[place];
    if (value == 0)
        text[tens + 1] = u'1';
    else if (value > most && place != tens)
        text[tens] = u'0';
    else if (value > most)
        text.replace(tens, 2, digit == mostText[0] ? mostText : u'0' + QString(digit));
}

}  // namespace

DateEditState typeIntoDate(DateEditState state, QChar digit) {
    int place = std::min(state.caret, dayOnes);
    // A caret in front of a slash writes behind it. That also carries on from a month's second
    // digit, which leaves the caret at 7.
    if (place == 4 || place == 7) ++place;
    state.text[place] = digit;
    if (place == monthTens || place == monthOnes) correct(state.text, monthTens, place, 12, QStringLiteral("12"));
    if (place >= dayTens)
        correct(state.text, dayTens, place, lastDay(part(state.text, monthTens, 2)), QStringLiteral("30"));
    state.caret = place == 3 ? monthTens : std::min(place + 1, dayOnes);
    state.selected = 1;
    return state;
}

QString stepDate(const QString& text, int caret, bool up) {
    CalendarDay date{part(text, 0, 4), part(text, monthTens, 2), part(text, dayTens, 2)};
    const int step = up ? 1 : -1;
    if (caret <= 4) {
        // Down stops at 1300. A year that falls below 1, as an unreadable one does, starts again
        // at 1400.
        if (!up && date.year == 1300) return text;
        date.year += step;
        if (date.year < 1) date.year = 1400;
    } else if (caret <= 7) {
        // The 11 is -1 in a circle of 12 and keeps the remainder from going negative: 1 down gives
        // 11 % 12 + 1 = 12, and 12 up gives 24 % 12 + 1 = 1.
        date.month = (date.month + step + 11) % 12 + 1;
        // From 31 in month 6 up to month 7 the day becomes 30.
        date.day = std::min(date.day, lastDay(date.month));
    } else {
        // The day turns round within its month; month and year stay.
        date.day += step;
        if (date.day > lastDay(date.month)) date.day = 1;
        if (date.day < 1) date.day = lastDay(date.month);
    }
    return dateText(date);
}

RURDateEdit::RURDateEdit(QWidget* parent) : ClickedEdit(parent) {
    setLayoutDirection(Qt::LeftToRight);
    const bool fromLeft = session().BiDiModeText == QLatin1String("LeftToRight");
    setAlignment((fromLeft ? Qt::AlignLeft : Qt::AlignRight) | Qt::AlignAbsolute);
    resize(90, 22);
    setText(dateText(shamsiDay(QDate::currentDate())));  // whatever calendar the program shows
}

void RURDateEdit::take(const QString& newText, int caret, int selected) {
    const bool changed = newText != text();
    if (changed) setText(newText);
    // setText puts the caret at the end, and moving the caret drops a selection, hence this order.
    // setText doesn't emit textEdited either, so it is emitted below, once caret and selection
    // stand.
    setCursorPosition(caret);
    if (selected > 0) setSelection(caret, selected);
    if (changed) Q_EMIT textEdited(newText);
}

// As in the fields of forms: "12" is the 12th, "0215" month and day, "14050215" the whole date.
void RURDateEdit::readTyped() {
    // The keys are read against the date that stood there before, starting at the day. While they
    // make no valid date, that old date is shown, but m_typed keeps them for the next key.
    FieldText state{m_before, dayTens};
    DigitRun run;
    for (const QChar digit : std::as_const(m_typed)) run.type(TypedField::ShamsiDate, state, digit);
    take(state.refused || !faultOfDate(state.text).isEmpty() ? m_before : state.text, dayOnes, 1);
    // The message waits until the key event is over, and is dropped if the field is gone by then.
    if (state.refused) QTimer::singleShot(0, this, [reason = state.message] { ShowInfoBox(reason); });
}

// Reads all keys of the entry anew behind each key, so that Backspace can take the last one back.
void RURDateEdit::typeRun() {
    // The last key was taken back: the old date is marked whole again, as before the entry.
    if (m_typed.isEmpty() && m_isAnew) return take(m_before, 0, int(m_before.size()));
    if (m_isAnew || m_typed.contains(u'/')) return readTyped();
    // With "1405/02/15" and the caret at 8, the keys 2 and 3 give day 25, then 23. Backspace
    // leaves just the 2, and the day is 25 again.
    DateEditState state{m_before, m_caretBefore, 1};
    for (const QChar digit : std::as_const(m_typed)) state = typeIntoDate(state, digit);
    take(state.text, state.caret, state.selected);
}

void RURDateEdit::mousePressEvent(QMouseEvent* event) {
    if (isWheel(*event)) return;
    // The click moves the caret, so the next digit begins a new entry there.
    m_typed.clear();
    ClickedEdit::mousePressEvent(event);
}

void RURDateEdit::focusOutEvent(QFocusEvent* event) {
    const bool comesBack = event->reason() == Qt::ActiveWindowFocusReason || event->reason() == Qt::PopupFocusReason;
    // Another window or a popup doesn't count as leaving the field; after any other loss of focus
    // the next click is a first one again.
    m_isUnclicked = m_isUnclicked || !comesBack;
    ClickedEdit::focusOutEvent(event);
}

void RURDateEdit::keyPressEvent(QKeyEvent* event) {
    m_isUnclicked = m_isUnclicked && isModifierKey(*event);
    if (!(focusPolicy() & Qt::TabFocus)) return;
    // Every key ends the entry unless Backspace or a digit below puts it back, so Backspace does
    // nothing after an arrow key.
    const QString run = std::exchange(m_typed, {});
    // Typing leaves the next place marked, with the cursor behind it; the place meant is where the
    // mark starts.
    const int caret = selectionLength() == 1 ? selectionStart() : cursorPosition();
    switch (event->key()) {
        case Qt::Key_Up:
        case Qt::Key_Down:
            if (!isReadOnly()) take(stepDate(text(), caret, event->key() == Qt::Key_Up), caret, 0);
            return;
        case Qt::Key_F2:
            if (TfrmFarsiCalendar days(window()); !isReadOnly()) {
                days.beginWith(text());
                if (days.exec() == QDialog::Accepted) take(days.FarsiDate(), caret, 0);
            }
            return;
        case Qt::Key_Backspace:
            if (run.isEmpty()) return;
            m_typed = run.chopped(1);
            return typeRun();
        case Qt::Key_Insert:
        // Deleting would shorten the date, whose places are fixed.
        case Qt::Key_Delete:
            return;
        case Qt::Key_Return:
        case Qt::Key_Enter:
        case Qt::Key_Left:
        case Qt::Key_Right:
        case Qt::Key_Home:
        case Qt::Key_End:
            return QLineEdit::keyPressEvent(event);
        default:
            break;
    }
    if (event->matches(QKeySequence::Copy)) return copy();
    if (!typesText(*event)) return event->ignore();  // a key of the window
    const QChar digit = latinDigit(event->text()[0]);
    if ((!isLatinDigit(digit) && !separatesDate(digit)) || isReadOnly() || text().size() != 10) return;
    if (run.isEmpty()) {
        // Kept from the first key of an entry only, because typeRun replays all keys on this text.
        m_before = text();
        m_caretBefore = caret;
        m_isAnew = selectionLength() == text().size();  // as when its window opens
    }
    m_typed = run + (separatesDate(digit) ? QChar(u'/') : digit);
    typeRun();
}
