// Rules by which keys change number, date and time fields: text and caret in, text and caret out. Editors first call
// pressKey() for every key and typeCharacter() for every character, and do their own work only if the answer is false
// (digits through latinDigit).
#pragma once

#include "toolkit/table/ZyColumn.h"
#include "toolkit/values/TypedNumber.h"

#include <QStringList>

#include <memory>
#include <optional>

// An amount takes a minus only where its column has the edit mask "-".
enum class TypedField { Number, Currency, SignedCurrency, ShamsiDate, MiladiDate, Time };

constexpr bool isCurrency(TypedField field) {
    return field == TypedField::Currency || field == TypedField::SignedCurrency;
}

struct FieldText {
    QString text;
    int caret = 0;            // 0 stands before the first character
    bool clearFirst = false;  // the next key of a currency field replaces the value
    QString message = {};     // message to be shown after the key, mostly empty
    int selected = 0;         // characters behind the caret that the next key of a currency field replaces
    bool refused = false;     // the typed text was dropped, so the user must close the message
};

bool typeCharacter(TypedField field, FieldText& state, QChar character);  // Backspace is '\b'
bool pressKey(TypedField field, FieldText& state, int key);               // Qt::Key; true: the key is used up

// "15/2/1405" and "2/15/1405" as year, month and day. Nothing if day and month could be confused, as in "05/06/2026".
// Parts in another form stay as they are.
std::optional<QStringList> yearFirst(const QStringList& parts);

// Date typed with slashes, such as "1/6" and "1405/1/6": each part is a number, however short. `year` and `day`: those
// that the field had before, for missing parts. Nothing until the last part has begun.
std::optional<FieldText> separatedDate(const QString& typed, QString year, const QString& day);
constexpr bool separatesDate(QChar character) {
    return character == u'/' || character == u'-' || character == u'.';
}

// Converts Gregorian dates, as on foreign cheques and papers, for books that are kept by the Solar Hijri calendar, or
// such a cheque would never be due.
QString dayOfTheBooks(const QString& typed);

// Digits that are typed into a date or time in one go. They go to the part of the date that is mostly typed. Four
// digits are month and day, unless typing began in the year; six begin with a short year, or are year and month; eight
// are a whole date. Slashes may stand between. Digits that make no date yet stand as they were typed. Three digits of a
// time are h:mm. When a field is entered, a new run begins, in which the first digit of a month, day or hour counts as
// the whole number until the next digit comes. After the caret was moved, a digit replaces the digit at its place.
// Backspace takes the digits back one by one.
class DigitRun {
public:
    bool type(TypedField field, FieldText& state, QChar character);  // as typeCharacter
    void end();                                                      // the caret moved
    bool takeBack(FieldText& state);  // Backspace: the last digit of a date or time; false: none was typed here

private:
    struct Step;
    bool typeDigit(TypedField field, FieldText& state, QChar digit);
    bool typeFirst(TypedField field, FieldText& state);
    void typeAmount(TypedField field, FieldText& state, QChar character);
    FieldText asTyped() const;
    bool areFoundIn(const QString& date) const;

    struct Blank {
        QString zeros, withBlank;  // text with the zeros that a blank has typed; text with the blank itself
    } m_blank;

    QString m_digits, m_year, m_day;  // m_year and m_day: the field's former ones
    QString m_asTens;                 // the text with the first digit as the tens that it may become
    int m_start = 0;                  // the caret's place
    bool m_caretMoved = false;
    std::shared_ptr<const Step> m_before;
};

QString faultOfDate(const QString& text);  // "" for a date, which may have blanks

// The field that a column's editor is; nothing for free text.
std::optional<TypedField> typedField(const TZyColumn& column);

NumberPlace numberPlace(const TZyColumn& column);

int dateCaret(int year, int month, int day);  // one of the three places, by session().DateCursorState
