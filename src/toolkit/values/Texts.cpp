#include "toolkit/values/Texts.h"

#include "toolkit/values/Amount.h"

#include <QLocale>
#include <QVarLengthArray>

#include <charconv>
#include <cmath>

namespace {

using Ascii = QVarLengthArray<char, 64>;

bool isSeparator(QChar letter) {
    return letter == numberFormat().thousands || letter == u'/';
}

// The letters a number may have; false when there is any other.
bool numberLetters(QStringView text, bool strip, Ascii& letters) {
    for (const QChar letter : text) {
        if (strip && isSeparator(letter)) continue;
        const char16_t code = letter.unicode();
        const bool fits = (code >= u'0' && code <= u'9') || code == u'.' || code == u'-' || code == u'+' ||
                          code == u'e' || code == u'E' || code == u' ';
        if (!fits) return false;
        letters.append(char(code));
    }
    return true;
}

template <class Number>
std::optional<Number> readNumber(const Ascii& letters) {
    const char* first = letters.data();
    const char* last = first + letters.size();
    while (first < last && *first == ' ') ++first;
    while (last > first && last[-1] == ' ') --last;
    if (first < last && *first == '+') ++first;
    Number result{};
    const auto [end, error] = std::from_chars(first, last, result);
    if (error != std::errc() || end != last) return std::nullopt;
    return result;
}

// No thousands begin with 0: a typed "0500" gets no separator that makes a slip of it.
QString grouped(const QString& text, QChar separator) {
    const bool negative = text.contains(u'-');
    const QStringView number = QStringView(text).mid(negative ? 1 : 0);
    const qsizetype point = number.indexOf(u'.');
    const QStringView whole = (point < 0 ? number : number.left(point)).trimmed();
    QString result;
    result.reserve(text.size() + whole.size() / 3 + 1);
    if (negative) result += u'-';
    for (qsizetype i = 0; i < whole.size(); ++i) {
        result += whole[i];
        const qsizetype rest = whole.size() - i - 1;
        if (rest > 0 && rest % 3 == 0 && whole[0] != u'0') result += separator;
    }
    if (point >= 0) result += number.mid(point).trimmed();
    return result;
}

// Without decimals in the options general numbers are rounded, amounts of invoices and vouchers cut.
enum class NoDecimals { Round, Cut };

QString formatRound(int mode, double value, int decimals, NoDecimals rule) {
    if (std::fabs(value) >= 1e24) return numberText(value);
    const Amount amount(value);
    if (decimals == 0 && rule == NoDecimals::Cut) return amount.truncated().text();
    return amount.rounded(mode == WholeNumber ? 0 : decimals).text();
}

}  // namespace

bool sameName(QStringView a, QStringView b) {
    if (a.size() != b.size()) return false;
    const auto lower = [](char16_t letter) {
        return letter >= u'A' && letter <= u'Z' ? char16_t(letter + 32) : letter;
    };
    for (qsizetype i = 0; i < a.size(); ++i)
        if (a[i] != b[i] && lower(a[i].unicode()) != lower(b[i].unicode())) return false;
    return true;
}

QString StripSeparators(QStringView text) {
    QString result;
    result.reserve(text.size());
    for (const QChar letter : text)
        if (!isSeparator(letter)) result += letter;
    return result;
}

QString StripChar(QStringView text, QStringView letter) {
    QString result = text.toString();
    return letter.isEmpty() ? result : result.remove(letter.front());
}

std::optional<double> textToNumber(QStringView text) {
    Ascii letters;
    return numberLetters(text, false, letters) ? readNumber<double>(letters) : std::nullopt;
}

double CleanTextToReal(QStringView text) {
    Ascii letters;
    return numberLetters(text, true, letters) ? readNumber<double>(letters).value_or(0) : 0;
}

qint64 CleanTextToInt64(QStringView text) {
    Ascii letters;
    return numberLetters(text, true, letters) ? readNumber<qint64>(letters).value_or(0) : 0;
}

bool isTrue(QStringView text) {
    return sameName(text, u"True") || CleanTextToReal(text) != 0;
}

double DigitsToFloat(QStringView text) {
    Ascii digits;
    for (const QChar letter : text)
        if (letter >= u'0' && letter <= u'9') digits.append(char(letter.unicode()));
    return readNumber<double>(digits).value_or(0);
}

QString numberText(double value) {
    if (!std::isfinite(value)) return QStringLiteral("0");
    if (std::fabs(value) >= 1e13 && std::fabs(value) < 1e15) {  // an amount of 16 digits keeps its cents
        const QString shortest = QString::number(value, 'f', QLocale::FloatingPointShortest);
        if (shortest.size() - (value < 0) <= 17) return shortest;
    }
    QString text = QString::number(value, 'g', 15);
    if (!text.contains(u'e')) return text == u"-0" ? QStringLiteral("0") : text;
    if (std::fabs(value) >= 1) return QString::number(value, 'f', 0);
    text = QString::number(value, 'f', 20);
    while (text.endsWith(u'0')) text.chop(1);
    if (text.endsWith(u'.')) text.chop(1);
    return text == u"-0" ? QStringLiteral("0") : text;
}

QString FormatThousands(const QString& text) {
    return grouped(text, numberFormat().thousands);
}
QString FormatThousandsComma(const QString& text) {
    return grouped(text, u',');
}

QString FormatRoundNumber(int mode, double value) {
    return formatRound(mode, value, numberFormat().roundNumber, NoDecimals::Round);
}
QString FormatRoundFactor(int mode, double value) {
    return formatRound(mode, value, numberFormat().roundFactor, NoDecimals::Cut);
}
QString FormatRoundSanad(int mode, double value) {
    return formatRound(mode, value, numberFormat().roundSanad, NoDecimals::Cut);
}

QString withDecimals(const QString& figure, int least) {
    const auto isPart = [](QChar letter) {
        return isLatinDigit(letter) || isSeparator(letter) || QStringView(u".-()").contains(letter);
    };
    const auto last = std::find_if(figure.crbegin(), figure.crend(), isLatinDigit);
    if (least <= 0 || last == figure.crend() || !std::ranges::all_of(figure, isPart)) return figure;
    const qsizetype end = last.base() - figure.cbegin(), point = figure.indexOf(u'.');
    const qsizetype missing = least - (point < 0 ? 0 : end - point - 1);
    if (missing <= 0) return figure;
    return figure.first(end) + QString(point < 0 ? 1 : 0, u'.') + QString(missing, u'0') + figure.sliced(end);
}
QString moneyOnScreen(const QString& figure) {
    return withDecimals(figure, numberFormat().roundFactor);
}

QStringList SplitText(QStringView text, QStringView separator) {
    QStringList pieces;
    qsizetype from = 0;
    if (!separator.isEmpty()) {
        for (qsizetype at; (at = text.indexOf(separator, from)) >= 0; from = at + separator.size())
            pieces.append(text.mid(from, at - from).trimmed().toString());
    }
    pieces.append(text.mid(from).trimmed().toString());
    return pieces;
}

QChar persianLetter(QChar letter) {
    if (letter == QChar(0x0643)) return QChar(0x06A9);
    if (letter == QChar(0x0649)) return QChar(0x064A);
    return letter;
}

QChar latinDigit(QChar digit) {
    const char16_t code = digit.unicode();
    if (code >= 0x06F0 && code <= 0x06F9) return QChar(u'0' + (code - 0x06F0));
    if (code >= 0x0660 && code <= 0x0669) return QChar(u'0' + (code - 0x0660));
    if (code == 0x066B) return u'.';
    return digit;
}

QString latinDigits(QString text) {
    for (QChar& letter : text) letter = latinDigit(letter);
    return text;
}

QString persianLetters(QString text) {
    for (QChar& letter : text) letter = persianLetter(letter);
    return text;
}
