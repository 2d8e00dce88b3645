// Numbers and texts as this program writes and reads them, and statement texts with values in them. The grouping
// character comes from numberFormat(); "/" counts as one when reading, so "1402/05/01" reads as 14020501.
#pragma once

#include "session/NumberFormat.h"

#include <QString>
#include <QStringList>

#include <concepts>
#include <initializer_list>
#include <optional>
#include <string_view>

bool sameName(QStringView a, QStringView b);  // field, table and variable names: without the case of A to Z

// Text to number
QString StripSeparators(QStringView text);
QString StripChar(QStringView text, QStringView letter);
std::optional<double> textToNumber(QStringView text);  // a plain number and nothing else
double CleanTextToReal(QStringView text);              // without separators; 0 when it is no number
qint64 CleanTextToInt64(QStringView text);             // "12.5" is no whole number: 0
bool isTrue(QStringView text);                         // "True" or a number other than 0
double DigitsToFloat(QStringView text);                // "A-12.5" is 125

// Number to text
QString numberText(double value);  // the shortest with up to 15 digits, never an exponent
QString FormatThousands(const QString& text);
QString FormatThousandsComma(const QString& text);
enum RoundMode { WithDecimals, WholeNumber };
QString FormatRoundNumber(int mode, double value);  // without decimals in the options: rounds
QString FormatRoundFactor(int mode, double value);  // without decimals in the options: cuts, whatever the mode
QString FormatRoundSanad(int mode, double value);
QString withDecimals(const QString& figure, int least);  // "1,250.5" with 2: "1,250.50"; no figure stays as it is
QString moneyOnScreen(const QString& figure);  // with the cents of the books' money: to be drawn, never stored

QStringList SplitText(QStringView text, QStringView separator);  // trimmed pieces; "" is one empty piece

// Typed Arabic letters become the Persian ones, Persian and Arabic digits the Latin ones.
QChar persianLetter(QChar letter);
inline bool isLatinDigit(QChar letter) {
    return letter >= u'0' && letter <= u'9';
}
QChar latinDigit(QChar digit);
QString persianLetters(QString text);
QString latinDigits(QString text);

// One value inside a statement text.
class SqlValue {
public:
    SqlValue(const QString& text) : m_text(text) {}
    SqlValue(QStringView text) : m_text(text.toString()) {}
    SqlValue(const char* text) : m_text(QString::fromUtf8(text)) {}
    template <std::integral Number>
    SqlValue(Number value) : m_text(QString::number(value)) {}
    SqlValue(double value);
    const QString& text() const { return m_text; }

private:
    QString m_text;
};

QString sqlNumber(QStringView text);  // bare number, "" is 0; anything else is quoted, so the server refuses it

// Text of a statement with so many places for values. The compiler counts them, and refuses any other text.
template <size_t Places>
class SqlText {
public:
    consteval SqlText(const char* text) : m_text(text, lengthOf(text)) {}
    consteval SqlText(const char16_t* text) : m_text(text, lengthOf(text)) {}
    constexpr operator QAnyStringView() const { return m_text; }

private:
    template <class Char>
    static consteval qsizetype lengthOf(const Char* text) {
        size_t places = 0;
        qsizetype length = 0;
        for (; text[length]; ++length) {
            if (text[length] != '%' || text[++length] == '%') continue;
            if (std::u16string_view(u"sunic").find(text[length]) == std::u16string_view::npos)
                throw "The text has a % that isn't followed by s, u, n, i, c or %";
            ++places;
        }
        if (places != Places) throw "The text needs as many places as there are values";
        return length;
    }
    QAnyStringView m_text;
};

// sql("Select * From Sanads Where SanadNum=%n And Sharh Like %s", number, "%" + part + "%")
//   %s text in apostrophes   %u the same as N'…'   %n number   %i [name]
//   %c a condition that is SQL already, from a definition: never typed text   %% a percent sign
QString sqlText(QAnyStringView text, std::initializer_list<SqlValue> values);  // for sql(), whose places are counted
template <class... Values>
QString sql(SqlText<sizeof...(Values)> text, const Values&... values) {
    return sqlText(text, {SqlValue(values)...});
}
