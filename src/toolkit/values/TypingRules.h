// How keys change number, date and time fields: text and caret in, text and caret out. Editors call pressKey for every
// key and typeCharacter for every character first, and do what they would themselves only when the answer is false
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
    QString message = {};     // to be shown after the key, mostly empty
    int selected = 0;         // characters behind the caret that the next key of a currency field replaces
    bool refused = false;     // the message must be closed: nothing of what was typed stands there
};

bool typeCharacter(TypedField field, FieldText& state, QChar character);  // Backspace is '\b'
bool pressKey(TypedField field, FieldText& state, int key);               // Qt::Key; true: the key is used up

// "15/2/1405" and "2/15/1405" as year, month and day. Nothing where day and month could be confused, as in
// "05/06/2026"; other parts stay as they are.
std::optional<QStringList> yearFirst(const QStringList& parts);

// "1/6" and "1405/1/6" typed where a date of that year and day stands: what is between slashes is a number of its own,
// however short. Nothing until the last one has begun.
std::optional<FieldText> separatedDate(const QString& typed, QString year, const QString& day);
constexpr bool separatesDate(QChar character) {
    return character == u'/' || character == u'-' || character == u'.';
}

// Foreign cheques and papers bear Gregorian dates. Typed into books that are kept by the Solar Hijri calendar they
// become its day, or such a cheque would never be due.
QString dayOfTheBooks(const QString& typed);

// Digits go to the part of a date that is mostly typed, but four in a row are month and day (where typing doesn't begin
// in the year), six have a short year before them or are year and month, and eight are a whole date. Slashes may stand
// between. What is no date yet stands as it was typed. Of a time, three are h:mm. A field that is entered has a new
// run: there the first digit of a month, day or hour is all of it until the next one comes. Where the caret was moved
// to, a digit replaces the one that stands there. Backspace takes them back one by one.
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
        QString zeros, withBlank;  // what it made of the text, and what was typed
    } m_blank;

    QString m_digits, m_year, m_day;  // the last two stood there before
    QString m_asTens;                 // the text with the first digit as the tens that it may become
    int m_start = 0;                  // the caret's place
    bool m_caretMoved = false;
    std::shared_ptr<const Step> m_before;
};

QString faultOfDate(const QString& text);  // "" for a date, also one with blanks

// The field that a column's editor is; nothing for free text.
std::optional<TypedField> typedField(const TZyColumn& column);

NumberPlace numberPlace(const TZyColumn& column);

int dateCaret(int year, int month, int day);  // one of the three, by session().DateCursorState
