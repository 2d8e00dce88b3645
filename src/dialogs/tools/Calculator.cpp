/*
 * Runs a calculator whose input line is fed by the key pad and, through an event filter, by the
 * keyboard; both go through type, so they follow the same rules. workOut passes the line to
 * calculate, writes the sum on the tape and puts the grouped result back into the line. m_result
 * remembers that result: as long as the line equals it, the next key decides between going on and
 * starting anew.
 */
#include "dialogs/tools/Calculator.h"

#include "dialogs/tools/Arithmetic.h"
#include "session/Prompts.h"
#include "toolkit/look/Fonts.h"
#include "toolkit/look/LookStyle.h"
#include "toolkit/values/Texts.h"

#include <QClipboard>
#include <QGridLayout>
#include <QGuiApplication>
#include <QKeyEvent>
#include <QLineEdit>
#include <QListWidget>
#include <QPushButton>

namespace {

constexpr int keysInRow = 5, tapeLength = 200;
// Laid out row by row, keysInRow to a row, so the order here is the order on the pad.
constexpr QStringView keys[] = {u"7", u"8", u"9", u"÷", u"C", u"4", u"5",   u"6", u"×", u"(",
                                u"1", u"2", u"3", u"-", u")", u"0", u"000", u".", u"+", u"%"};

// Static, so the lines outlive the window; each new Calculator fills its list from them.
QStringList& keptTape() {
    static QStringList lines;
    return lines;
}

bool isLatin() {
    return sessionDirection() == Qt::LeftToRight;
}

QFont digitFont(double points, bool bold = false) {
    return isLatin() ? latinFont(points, bold) : amountFont(points, bold);
}

QChar groupSign() {
    return isLatin() ? u',' : u'/';  // the amount font draws it as the Persian sign
}

// Works from right to left, so an insertion doesn't shift the places still to come. "-1234567"
// becomes "-1,234,567", and first keeps a sign from being put straight after the minus in "-123".
QString grouped(QString number) {
    const qsizetype point = number.indexOf(u'.'), first = number.startsWith(u'-') ? 1 : 0;
    for (qsizetype place = (point < 0 ? number.size() : point) - 3; place > first; place -= 3)
        number.insert(place, groupSign());
    return number;
}

}  // namespace

void showCalculator() {
    Calculator().exec();
}

Calculator::Calculator(QWidget* parent)
    : DialogFrame(QStringLiteral("calculator"), parent), m_tape(new QListWidget(this)), m_line(new QLineEdit(this)) {
    setHeading(Phrase{u"ماشین حساب", u"Calculator", u"الآلة الحاسبة"});
    m_tape->setLayoutDirection(Qt::LeftToRight);
    m_tape->setFocusPolicy(Qt::NoFocus);
    m_tape->setSelectionMode(QAbstractItemView::NoSelection);
    m_tape->setFont(digitFont(10));
    m_line->setLayoutDirection(Qt::LeftToRight);
    m_line->setAlignment(Qt::AlignRight | Qt::AlignAbsolute);
    m_line->setFont(digitFont(14, true));
    m_line->setMinimumHeight(38);
    m_line->installEventFilter(this);
    for (const QString& text : std::as_const(keptTape())) addToTape(text);
    body().addWidget(m_tape, 1);
    body().addWidget(m_line);
    addKeys();
    addButton(Phrase{u"حاصل", u"Result", u"الناتج"}, QStringLiteral("Enter"), [this] { workOut(); });
    addButton(Phrase{u"کپی", u"Copy", u"نسخ"}, QStringLiteral("Ctrl+C"), [this] {
        // Copies only when the line could be worked out, and without group signs, so that other
        // programs can read the number.
        if (workOut()) QGuiApplication::clipboard()->setText(QString(m_result).remove(groupSign()));
    });
    addClose();
    // Comes after all buttons are made, so that none is missed. A click then leaves the focus, and
    // with it the keyboard, in the line.
    for (QPushButton* button : findChildren<QPushButton*>()) button->setFocusPolicy(Qt::NoFocus);
    m_line->setFocus();
    resize(360, 470);
}

void Calculator::addKeys() {
    auto* pad = new QWidget(this);
    pad->setLayoutDirection(Qt::LeftToRight);
    pad->setFont(digitFont(12));
    auto* grid = new QGridLayout(pad);
    grid->setContentsMargins(0, 0, 0, 0);
    grid->setSpacing(4);
    for (int index = 0; index < int(std::size(keys)); ++index) {
        auto* key = new QPushButton(keys[index].toString(), pad);
        // Otherwise Enter could press a pad key instead of working out the line.
        key->setAutoDefault(false);
        key->setMinimumSize(48, 36);
        connect(key, &QPushButton::clicked, this, [this, index] { type(keys[index].toString()); });
        grid->addWidget(key, index / keysInRow, index % keysInRow);
    }
    body().addWidget(pad);
}

QString Calculator::line() const {
    return m_line->text();
}

// Needs a text that isn't empty, since it looks at the first character. With the result 1,500 in
// the line, "+" gives "1,500+" but "7" gives "7". A typed "c" clears like the key C.
void Calculator::type(const QString& text) {
    const bool startsNumber = text[0].isDigit() || text == u"." || text == u"(";
    const bool clears = text.toUpper() == u"C";
    if (clears || (startsNumber && line() == m_result)) m_line->clear();
    m_result.clear();
    if (!clears) m_line->insert(latinDigits(text).replace(u'/', u'÷').replace(u'*', u'×'));
    setRefused(m_line, false);
    refuse({});
}

bool Calculator::workOut() {
    // A result that still stands in the line counts as worked out, so a second Enter adds no
    // second line to the tape. An empty line gives false, which also keeps Copy from touching the
    // clipboard.
    if (line().isEmpty() || line() == m_result) return !line().isEmpty();
    try {
        // If calculate throws, the assignment doesn't happen and the line stays as typed, ready to
        // be corrected.
        m_result = grouped(calculate(line()).rounded(8).text());
    } catch (const std::runtime_error& error) {
        setRefused(m_line, true);
        refuse(reasonOf(error));
        return false;
    }
    // Must come before setText, while the line still holds the expression.
    keptTape() << line() + QStringLiteral(" = ") + m_result;
    if (keptTape().size() > tapeLength) keptTape().removeFirst();
    addToTape(keptTape().last());
    m_line->setText(m_result);
    setRefused(m_line, false);
    refuse({});
    return true;
}

void Calculator::addToTape(const QString& text) {
    (new QListWidgetItem(text, m_tape))->setTextAlignment(Qt::AlignRight | Qt::AlignVCenter);
    m_tape->scrollToBottom();
}

bool Calculator::eventFilter(QObject* watched, QEvent* event) {
    if (event->type() != QEvent::KeyPress) return DialogFrame::eventFilter(watched, event);
    const auto& key = *static_cast<QKeyEvent*>(event);
    const QString text = key.text();
    // With a selection, Ctrl+C is left to the line, which copies just the selected part; without
    // one, the dialog's buttons are tried first.
    if (key.modifiers().testFlag(Qt::ControlModifier)) return !m_line->hasSelectedText() && pressButtonOf(key);
    // Enter, Backspace and the arrows bring no printable text and go on to the line as usual.
    if (text.isEmpty() || !text[0].isPrint()) return false;
    if (text == u"=")
        workOut();
    else
        type(text);
    return true;
}
