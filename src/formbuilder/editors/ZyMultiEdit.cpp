// Typing, showing and leaving a field of a panel.
#include "formbuilder/editors/ZyMultiEdit.h"

#include "catalog/FiscalYear.h"
#include "catalog/FormInfo.h"
#include "formbuilder/layout/ColumnRole.h"
#include "session/Markers.h"
#include "session/Services.h"
#include "session/Session.h"
#include "session/Texts.h"
#include "toolkit/fields/FarsiCalendar.h"
#include "toolkit/fields/KeyboardLayout.h"
#include "toolkit/fields/Keys.h"
#include "toolkit/fields/RefusedText.h"
#include "toolkit/grids/CellPainter.h"
#include "toolkit/grids/FigureSize.h"
#include "toolkit/look/Fonts.h"
#include "toolkit/look/LookStyle.h"
#include "toolkit/table/FittingText.h"
#include "toolkit/table/GridClipboard.h"
#include "toolkit/table/TypedKeys.h"
#include "toolkit/values/Dates.h"
#include "toolkit/values/Texts.h"

#include <QApplication>
#include <QClipboard>
#include <QGuiApplication>
#include <QKeyEvent>
#include <QMenu>
#include <QPainter>
#include <QPointer>
#include <QScopedValueRollback>
#include <QStyleOptionFrame>
#include <QTimer>
#include <QToolTip>

namespace {

constexpr int noLimit = std::numeric_limits<int>::max();

// Amounts are rounded as the company's options say, but only once they are complete: never while one is being typed.
QString amountText(const QString& text) {
    const double value = isPercentage(text) ? 0 : CleanTextToReal(text);
    if (value == 0) return text;
    return FormatThousands(text.contains(QLatin1Char('.')) ? FormatRoundNumber(WithDecimals, value)
                                                           : FormatRoundFactor(WithDecimals, value));
}

QString firstNotEmpty(std::initializer_list<QString> texts) {
    for (const QString& text : texts)
        if (!text.isEmpty()) return text;
    return {};
}

QString monthWithoutDay() {
    return monthRange(std::clamp(session().ActiveMonth.toInt(), 1, 12)).from.left(8) + QStringLiteral("00");
}

// Keys behind which the field's text no longer is what was typed in one go.
bool corrects(const QKeyEvent& event) {
    static constexpr std::array keys{Qt::Key_Backspace, Qt::Key_Delete, Qt::Key_Left,
                                     Qt::Key_Right,     Qt::Key_Home,   Qt::Key_End};
    return std::ranges::find(keys, event.key()) != keys.end() || event.matches(QKeySequence::SelectAll);
}

void pressEnterIn(QWidget* editor) {
    for (const QEvent::Type type : {QEvent::KeyPress, QEvent::KeyRelease})
        QCoreApplication::postEvent(editor, new QKeyEvent(type, Qt::Key_Return, Qt::NoModifier, QStringLiteral("\r")));
}

}  // namespace

TZyMultiEdit::TZyMultiEdit(TZyColumn& column, QWidget* parent) : ClickedEdit(parent), ColumnEditor(column) {
    applyType();
    showValue(column.Default);
    storeValue();
    connect(this, &QLineEdit::textChanged, this, &TZyMultiEdit::textWasChanged);
    connect(this, &QLineEdit::textEdited, this, [this] { m_isTyped = true; });  // also pasted or cut by the menu
}

void TZyMultiEdit::applyType() {
    m_field = typedField(column());
    // The calendar choice alone isn't enough: it says Gregorian, too, where nobody was asked.
    if (isDate() && session().CalendarKind == QLatin1String("1") && session().WorkingDate.startsWith(QLatin1Char('2')))
        m_field = TypedField::MiladiDate;
    setReadOnly(column().ReadOnly);
    limitTyping(text());
    setFont(columnFont(column()));
    // Without a box an amount at the far end would belong to the next label.
    const bool endsWithBox = column().ColumnType == EtCurency && !column().ReadOnly;
    setAlignment(endsWithBox ? Qt::AlignRight | Qt::AlignVCenter : fieldAlignment(parentWidget()));
    if (m_field || column().Language == laEnglish) setLayoutDirection(Qt::LeftToRight);
}

void TZyMultiEdit::setMultiType(TVelmoraEditorType type) {
    column().ColumnType = type;
    applyType();
    if (type == EtDate) column().setValue(firstNotEmpty({ResolvePlaceholder(column().Default), monthWithoutDay()}));
    if (type == EtTime) column().setValue(firstNotEmpty({ResolvePlaceholder(column().Default), EmptyTime}));
}

int TZyMultiEdit::room() const {
    constexpr int ownMargins = 4;  // Qt's, on both sides of the text
    QStyleOptionFrame option;
    initStyleOption(&option);
    return style()->subElementRect(QStyle::SE_LineEditContents, &option, this).width() - ownMargins -
           fontMetrics().horizontalAdvance(m_beside);
}

void TZyMultiEdit::setBeside(const QString& text) {
    if (text == m_beside) return;
    m_beside = text;
    setAccessibleDescription(text);
    fitFigures();
    update();
}

void TZyMultiEdit::fitFigures() {
    if (column().ColumnType != EtCurency || width() == 0) return;
    QFont fitting = columnFont(column());
    shrinkToFit(fitting, moneyOnScreen(text()), room());
    if (fitting != font()) setFont(fitting);
}

// Without the cursor a quantity has its separators, money its cents, a date without a day is none, and a long text ends
// in "…". The text stays: typing goes on from there, and scripts read it.
QString TZyMultiEdit::paintedText() const {
    if (hasFocus() || isRefused()) return text();
    if (isDate() || isQuantity(column())) return ::shownText(column(), text());
    if (column().ColumnType == EtCurency) return moneyOnScreen(text());
    return column().isNumber() ? text() : fontMetrics().elidedText(text(), Qt::ElideRight, room());
}

void TZyMultiEdit::paintEvent(QPaintEvent* event) {
    paintText(event);
    if (m_beside.isEmpty() || isTypedNumber()) return;
    QStyleOptionFrame option;
    initStyleOption(&option);
    QPainter painter(this);
    painter.setPen(palette().color(QPalette::PlaceholderText));
    painter.drawText(style()->subElementRect(QStyle::SE_LineEditContents, &option, this).adjusted(4, 0, -4, 0),
                     int(Qt::AlignLeft | Qt::AlignVCenter | Qt::AlignAbsolute), m_beside);
}

void TZyMultiEdit::paintText(QPaintEvent* event) {
    const QString shown = paintedText();
    if (shown == text()) return QLineEdit::paintEvent(event);
    QStyleOptionFrame option;
    initStyleOption(&option);
    QPainter painter(this);
    style()->drawPrimitive(QStyle::PE_PanelLineEdit, &option, &painter, this);
    // The line stands where Qt draws a typed one, so that no figure jumps as the cursor comes and goes.
    const Qt::Alignment across = alignment() & Qt::AlignHorizontal_Mask;
    const int height = fontMetrics().height(), caret = across.testFlag(Qt::AlignRight) ? 2 : 0;
    const QRect inside = style()->subElementRect(QStyle::SE_LineEditContents, &option, this).adjusted(2, 0, -2, 0);
    painter.setPen(palette().color(QPalette::Text));
    painter.setLayoutDirection(readingDirection(shown));
    painter.drawText(QRect(inside.x(), inside.y() + (inside.height() - height + 1) / 2, inside.width() - caret, height),
                     int(across | Qt::AlignTop | Qt::AlignAbsolute) | Qt::TextSingleLine, shown);
}

// A text that is cut off is shown whole.
bool TZyMultiEdit::event(QEvent* event) {
    if (event->type() != QEvent::ToolTip || !toolTip().isEmpty() || fontMetrics().horizontalAdvance(text()) <= room())
        return QLineEdit::event(event);
    QToolTip::showText(static_cast<QHelpEvent*>(event)->globalPos(), text(), this);
    return true;
}

void TZyMultiEdit::resizeEvent(QResizeEvent* event) {
    QLineEdit::resizeEvent(event);
    fitFigures();
}

void TZyMultiEdit::textWasChanged(const QString&) {
    storeValue();
    fitFigures();
    if (m_refusal.isEmpty()) return;
    m_refusal.clear();
    setRefused(this, false);
    Q_EMIT refused({});
}

void TZyMultiEdit::showValue(const QString& value) {
    const QString shown = column().ColumnType == EtCurency ? amountText(value) : value;
    if (shown == text()) return;
    // The window itself may not be active yet, when a question has just been answered.
    const bool untouched = window()->focusWidget() == this && selectedText() == text();
    m_isTyped = false;
    setMaxLength(noLimit);
    setText(shown);
    limitTyping(shown);
    if (untouched)
        selectAll();  // another document came into the window: typing replaces its value, too
    else if (!hasFocus())
        setCursorPosition(0);
}

// The length limits what is typed, never a stored value. Numbers, which gain separators, are counted in typeText.
void TZyMultiEdit::limitTyping(const QString& shown) {
    const int most = column().MaxLength;
    setMaxLength(most > 0 && !m_field ? std::max(most, int(shown.size())) : noLimit);
}

void TZyMultiEdit::UpdateDate(const QString& text) {
    showValue(text.isEmpty() ? column().Default : text);
    storeValue();
}

void TZyMultiEdit::refresh() {
    QString value = column().Value();
    if (waitsToBeMended() && value == m_entered) return;
    // The user has emptied it, and then left its list or stayed in the window.
    if (m_isTyped && value.isEmpty() && window()->focusWidget() == this) takePreset();
    if (value.isEmpty() && isDate())
        value = isSet(Marker::EmptyDateShown)
                    ? QStringLiteral("1300/00/00")
                    : firstNotEmpty({ResolvePlaceholder(column().Default), monthWithoutDay()});
    if (value.isEmpty() && column().ColumnType == EtTime)
        value = firstNotEmpty({ResolvePlaceholder(column().Default), EmptyTime});
    showValue(value.isEmpty() ? column().Default : value);
    storeValue();
}

void TZyMultiEdit::loadFromGrid(const GridTable& grid) {
    QString value = grid.GetByField(column().FieldName, grid.currentRow());
    if (isDate()) {
        if (value.isEmpty()) value = firstNotEmpty({ResolvePlaceholder(column().Default), session().WorkingDate});
        if (!IsValidDateText(value)) value = session().WorkingDate;
    }
    if (value.isEmpty() && column().ColumnType == EtTime)
        value = firstNotEmpty({ResolvePlaceholder(column().Default), EmptyTime});
    UpdateDate(value);
}

void TZyMultiEdit::RunButtonColumn() {
    std::optional<QString> result;
    if (!run(ColumnEvent::Button, result) || !result || result->isEmpty()) return;
    showValue(*result);
    enterAnew();  // a code that is typed next replaces the picked one
}

void TZyMultiEdit::RunClickColumn() {
    std::optional<QString> ignored;
    run(ColumnEvent::Click, ignored);
}

// Entering and leaving

void TZyMultiEdit::focusInEvent(QFocusEvent* event) {
    QLineEdit::focusInEvent(event);
    scriptState().LastEditFieldName = column().FieldName;
    if (entersField(*event)) enter();
}

void TZyMultiEdit::enter() {
    if (waitsToBeMended()) {
        typedKeys() = {.text = text(), .entered = m_entered};
        return;
    }
    m_lastKey = 0;
    m_isUnclicked = true;
    setKeyboardForField(column().Language == laEnglish);
    if (isDate() && column().Value().isEmpty())
        column().setValue(firstNotEmpty({ResolvePlaceholder(column().Default), session().WorkingDate}));
    showValue(column().Value());

    std::optional<QString> result;
    if (!run(ColumnEvent::Enter, result)) return;
    if (result) showValue(*result);
    countAsEntered();
    typedKeys() = {.text = {}, .entered = m_entered};
    enterAnew();
}

// The next typed text replaces the field's text. In a date it may replace the day alone, or month and day.
void TZyMultiEdit::enterAnew() {
    if (isDate() && !fault().isEmpty()) setText(m_entered);  // has the year that the next digits leave out
    m_run = {};
    m_firstKey = true;
    if (!isDate()) return selectAll();
    deselect();
    setCursorPosition(dateCaret(2, 5, 8));
}

void TZyMultiEdit::focusOutEvent(QFocusEvent* event) {
    QLineEdit::focusOutEvent(event);
    if (!leavesField(*event)) return;
    const QPointer<TZyMultiEdit> alive(this);
    leave();
    if (alive && !hasFocus() && !isRefused()) setCursorPosition(0);  // a long text shows its beginning
}

// A number or date is kept as soon as it can be read; until then the column has what it had.
void TZyMultiEdit::storeValue() {
    if (isDate() && !fault().isEmpty()) return keepValue(m_entered);
    if (!isTypedNumber()) return keepValue(text());
    const TypedNumber number = readTypedNumber(text(), numberPlace(column()));
    const bool isAmount = column().ColumnType == EtCurency && !isPercentage(number.text);
    keepValue(!number.fault.isEmpty() ? m_entered : isAmount ? FormatThousands(number.text) : number.text);
}

bool TZyMultiEdit::isTypedNumber() const {
    return m_isTyped && column().isNumber() && text() != m_entered;
}

QString TZyMultiEdit::fault() const {
    if (isDate()) return m_isTyped && text() != m_entered ? faultOfDate(text()) : QString();
    return isTypedNumber() ? readTypedNumber(text(), numberPlace(column())).fault : QString();
}

bool TZyMultiEdit::waitsToBeMended() const {
    return isRefused() && !fault().isEmpty();
}

void TZyMultiEdit::leave() {
    storeValue();
    const QString why = fault();
    if (isCursorTakenBack() && !why.isEmpty()) return setText(m_entered);
    const QScopedValueRollback misread(typedKeys().isMisread, !why.isEmpty());
    if (why.isEmpty())
        showValue(column().ColumnType == EtTime ? NormalizeTimeText(text())
                  : isDate()                    ? dayOfTheBooks(text())
                  : column().isNumber()         ? column().Value()
                                                : text());
    storeValue();
    const bool byEnter = isEnterKey(m_lastKey), isEmptied = text().trimmed().isEmpty() && text() != m_entered;
    // The exit script brings what belongs to the preset code. Enter opens the list instead. An emptied amount is a 0.
    if (!byEnter && isEmptied) takePreset();
    if (byEnter || !text().trimmed().isEmpty() || (isEmptied && column().isNumber())) {
        std::optional<QString> result;
        if (!run(ColumnEvent::Exit, result)) return;
        if (result && !typedKeys().isMisread) showValue(*result);
    }
    if (typedKeys().isMisread) return refuse(why);  // a scan isn't refused: the window has taken it
    if (isDate()) checkDate();
}

// An emptied code takes its name along, and in its place comes the preset one.
void TZyMultiEdit::takePreset() {
    const ColumnRole role = roleOf(column());
    if (role.table.isEmpty()) return;
    if (TZyColumn* name = column().Grid()->ColumnByField(role.nameField)) name->setValue({});
    showValue(column().Default);
    storeValue();
}

// The text stays as it was typed, with the cursor behind it: Backspace mends it, and typing replaces it.
void TZyMultiEdit::refuse(const QString& reason) {
    m_refusal = reason;
    m_firstKey = true;
    setRefused(this, true);
    Q_EMIT refused(reason);
    takeFocusBack(false);
    QTimer::singleShot(0, this, [this, reason] { isVisible() ? ShowInfoBox(reason) : void(); });
}

void TZyMultiEdit::dropRefused() {
    if (!m_firstKey || !isRefused()) return;
    typedKeys() = {.text = {}, .entered = m_entered, .refused = text()};
    enterAnew();
}

void TZyMultiEdit::checkDate() {
    const QString& from = session().MasterDateFrom;
    const QString& to = session().MasterDateTo;
    if (column().ColumnType == EtMasterDate && !from.isEmpty() && !to.isEmpty() && (text() < from || text() > to)) {
        return refuse(Phrase{u"تاریخ باید در بازه ی تنظیمات سیستم باشد",
                             u"The date must lie within the period of the settings",
                             u"يجب أن يقع التاريخ ضمن فترة الإعدادات"});
    }
    // A changed date counts as entered: the form's Enter key does what depends on it.
    const bool byEnter = isEnterKey(m_lastKey);
    if (!byEnter && text() != m_entered) takeFocusBack(true);
}

// After the Enter key the cursor goes on to where a click or key had sent it: what is typed next belongs there.
void TZyMultiEdit::takeFocusBack(bool pressEnter) {
    QTimer::singleShot(0, this, [this, pressEnter] {
        if (!isVisible() || !isBound()) return;
        QWidget* wanted = QApplication::focusWidget();
        pressEnter ? setFocus(Qt::OtherFocusReason) : takeCursorBack(*this);
        if (!pressEnter) return;
        pressEnterIn(this);
        if (!wanted || wanted == this || wanted->window() != window()) return;
        const auto goOn = [wanted] { wanted->isVisible() ? wanted->setFocus(Qt::TabFocusReason) : void(); };
        QMetaObject::invokeMethod(wanted, goOn, Qt::QueuedConnection);
    });
}

void TZyMultiEdit::mousePressEvent(QMouseEvent* event) {
    if (isWheel(*event)) return;
    m_run.end();
    typedKeys().text.clear();
    m_firstKey = false;
    m_isUnclicked = m_isUnclicked || (isDate() && !fault().isEmpty());
    ClickedEdit::mousePressEvent(event);
    if (column().OnClickColumn && event->button() == Qt::LeftButton) RunClickColumn();
}

// Keys

void TZyMultiEdit::keyPressEvent(QKeyEvent* event) {
    m_lastKey = event->key();
    m_isUnclicked = m_isUnclicked && isModifierKey(*event);
    if (m_lastKey == Qt::Key_Backspace && !isReadOnly() &&
        applyRule([this](TypedField, FieldText& state) { return m_run.takeBack(state); }))
        return typedKeys().text.chop(1);
    const bool isNoDate = isDate() && !fault().isEmpty();           // Backspace goes on taking its digits back
    if (isNoDate && m_lastKey == Qt::Key_Home) return enterAnew();  // nobody begins with the year there
    if (isNoDate && corrects(*event)) setText(m_entered);
    if (!typesText(*event) && !isModifierKey(*event) && !(isNoDate && isEnterKey(m_lastKey))) m_run.end();
    if (corrects(*event)) {
        if (m_lastKey == Qt::Key_Delete) dropRefused();
        noteCorrection(event->key());
        m_firstKey = m_firstKey && !isRefused();
    }
    if (!isReadOnly() && event->matches(QKeySequence::Undo)) return takeTypingBack();
    if (heldKeys(*event) == Qt::AltModifier && event->key() != Qt::Key_F4) return;

    const bool moves = event->key() == Qt::Key_Down || event->key() == Qt::Key_Up;
    const bool done = !isReadOnly() && ownKey(*event);
    if (moves) {
        focusNeighbour(*this, event->key() == Qt::Key_Down);
    } else if (!done) {
        m_firstKey = false;
        QLineEdit::keyPressEvent(event);
    }
}

// Back to the text with which the cursor came. Each key writes a figure anew, and leaves no steps to undo; in a text
// Qt's own steps lead past the last save, to the party of a former document.
void TZyMultiEdit::takeTypingBack() {
    typedKeys().text.clear();
    setText(m_entered);
    selectAll();
    m_firstKey = true;
}

bool TZyMultiEdit::ownKey(const QKeyEvent& event) {
    if (event.key() == Qt::Key_F2 && column().OnButtonClick) {
        RunButtonColumn();
        return true;
    }
    if (isDate() && fillMonth(event)) return true;
    if (event.key() == Qt::Key_F2 && isDate()) {
        if (const auto day = pickDate(this, text())) showValue(*day);
        return true;
    }
    if (event.key() == Qt::Key_F2) {  // typing goes on at the end
        m_firstKey = false;
        end(false);
        return true;
    }
    if (isEnterKey(event.key())) return false;

    if (event.matches(QKeySequence::Paste)) {  // a cell of a spreadsheet comes with a line break
        pasteCopied();
        return true;
    }
    if (typesText(event)) {
        typeText(event.text());
        return true;
    }
    if (event.key() == Qt::Key_Backspace) {
        QChar backspace(u'\b');
        if (applyRule([&](TypedField field, FieldText& state) { return typeCharacter(field, state, backspace); }))
            return true;
    }
    return applyRule([&](TypedField field, FieldText& state) { return pressKey(field, state, event.key()); });
}

// Ctrl with a function key takes that month, Ctrl+Down today; of a pair of filter fields both ends are filled.
bool TZyMultiEdit::fillMonth(const QKeyEvent& event) {
    if (heldKeys(event) != Qt::ControlModifier) return false;
    const bool isMonth = event.key() >= Qt::Key_F1 && event.key() <= Qt::Key_F12;
    if (!isMonth && event.key() != Qt::Key_Down) return false;

    const DayRange range = monthRange(isMonth ? event.key() - Qt::Key_F1 + 1 : -1);
    showValue(range.from);
    QString partner = objectName();
    for (const char* start : {"FarFrom", "FarTo"})
        if (partner.startsWith(QLatin1String(start))) {
            partner = QStringLiteral("FarTo") + partner.mid(qsizetype(qstrlen(start)));
            for (TZyMultiEdit* other : parentWidget()->findChildren<TZyMultiEdit*>(partner, Qt::FindDirectChildrenOnly))
                if (other->isDate()) other->UpdateDate(range.to);
            break;
        }
    if (isMonth) pressEnterIn(this);
    return true;
}

// Its "Undo" and "Paste" do what the keys do. Qt's own would put a day or amount into the middle of the one that stands
// there.
void TZyMultiEdit::contextMenuEvent(QContextMenuEvent* event) {
    QMenu* menu = createStandardContextMenu();
    menu->setAttribute(Qt::WA_DeleteOnClose);
    for (const auto& [name, run] :
         {std::pair("&Undo", &TZyMultiEdit::takeTypingBack), std::pair("&Paste", &TZyMultiEdit::pasteCopied)})
        for (QAction* action : menu->actions()) {
            if (!action->text().startsWith(QLineEdit::tr(name))) continue;
            action->disconnect(this);
            connect(action, &QAction::triggered, this, run);
        }
    menu->popup(event->globalPos());
}

void TZyMultiEdit::pasteCopied() {
    const QString pasted = lineOf(QGuiApplication::clipboard()->text());
    dropRefused();
    FieldText state = fieldText();
    const Pasting pasting = pasteValue(column(), state, pasted);
    if (pasting == Pasting::Typing) return typeText(pasted);
    if (pasting == Pasting::Refused) return ShowInfoBox(doesNotFitColumn);
    setText(state.text);
    m_firstKey = false;
}

void TZyMultiEdit::typeText(const QString& typed) {
    m_isTyped = true;
    dropRefused();
    if (isAllMarked()) {
        enterAnew();
        typedKeys().text.clear();
    }
    typedKeys().text += latinDigits(typed);
    if (!m_field) return insert(latinDigits(column().Language == laEnglish ? typed : typedLetters(typed)));
    for (QChar letter : typed) {
        const bool isFull = column().MaxLength > 0 && StripSeparators(text()).size() >= column().MaxLength;
        if (isFull && !hasSelectedText()) return;
        if (applyRule([&](TypedField field, FieldText& state) { return m_run.type(field, state, letter); })) continue;
        insert(latinDigit(letter));
    }
}

FieldText TZyMultiEdit::fieldText() const {
    FieldText state{text(), cursorPosition(), m_firstKey};
    if (!column().isNumber() || !hasSelectedText()) return state;
    state.caret = selectionStart();
    state.selected = selectionLength();
    return state;
}

bool TZyMultiEdit::applyRule(const std::function<bool(TypedField, FieldText&)>& rule) {
    if (!m_field) return false;
    FieldText state = fieldText();
    const bool used = rule(*m_field, state);
    m_firstKey = state.clearFirst;
    if (used) {
        if (state.text != text()) setText(state.text);
        setCursorPosition(state.caret);
    }
    if (state.refused)
        QTimer::singleShot(0, this, [reason = state.message] { ShowInfoBox(reason); });
    else if (!state.message.isEmpty())
        ShowAlert(state.message);
    return used;
}
