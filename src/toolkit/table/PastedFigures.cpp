/*
 * Judges a cell's text by its shape and turns it into a figure or a day. Patterns see the text
 * through latinDigits, while amounts and days are tried on a scratch column whose type decides
 * what fits. columnHoldsOnly asks one such test of a whole column.
 */
#include "toolkit/table/PastedFigures.h"

#include "toolkit/table/FittingText.h"
#include "toolkit/table/ZyColumn.h"
#include "toolkit/values/AmountRules.h"
#include "toolkit/values/Texts.h"

#include <QRegularExpression>

#include <algorithm>

namespace {

bool isAmount(const QString& text) {  // "1,200 ریال", too
    static TZyColumn amounts;
    amounts.ColumnType = EtCurency;
    return fittingText(amounts, text).has_value();
}

}  // namespace

bool isFigure(const QString& text) {
    const auto has = [&](auto kind) { return std::ranges::any_of(text, kind); };
    return has([](QChar letter) { return letter.isDigit(); }) &&
           (!has([](QChar letter) { return letter.isLetter(); }) || isAmount(text));
}

bool isCount(const QString& text) {
    static const QRegularExpression count(QStringLiteral(R"(\A\s*[\d.,/]+\s*\p{L}+\s*\z)"));
    return isFigure(text) || latinDigits(text).contains(count);
}

bool isNeverAmount(const QString& text) {
    // The separator is group 2, behind the outer one, and must come twice: 2024-01-15 is a day,
    // 12/5 isn't. A leading 0 needs a digit next, so 0912 345 reads as a telephone and 0.5
    // doesn't.
    static const QRegularExpression written(QStringLiteral(
        R"(\A\s*([^#\d]+|\d{2,4}([-/.])\d{1,2}\2\d{1,4}(\s.*)?|\+\d[\d ()-]{6,}|0\d[\d ()-]{2,})\s*\z)"));
    return latinDigits(text).contains(written);
}

bool isDay(const QString& text) {
    // The middle may be a word, as in 5 Mar 2024, and an hour may follow, since nothing anchors
    // the end.
    static const QRegularExpression day(QStringLiteral("\\A\\s*\\d+([-/. ])\\w+\\1\\d+\\b"));
    return latinDigits(text).contains(day);
}

bool columnHoldsOnly(const std::vector<QStringList>& rows, qsizetype across, bool (*such)(const QString& text)) {
    const auto lacks = [&](const QStringList& texts) { return isNoAmount(texts.value(across)); };
    const auto fits = [&](const QStringList& texts) { return lacks(texts) || such(texts.value(across)); };
    // A column of gaps alone is refused, and so is a list without rows, for which both all_of are
    // true.
    return std::ranges::all_of(rows, fits) && !std::ranges::all_of(rows, lacks);
}

bool isZero(const QString& text) {
    static const QRegularExpression zero(QStringLiteral("\\A[\\s0.,\u066B\u2013\u2014-]*\\z"));
    return latinDigits(text).contains(zero);
}

bool isKnownText(const TZyColumn* column) {
    return column && column->ReadOnly && !column->isNumber() && !column->isDate();
}

bool isOfSomeShops(const TZyColumn& column) {
    return column.TitleName.contains(u'[');
}

bool takesNumbers(const TZyColumn& column) {
    return column.isNumber() && !column.isCombo();
}

QString figureText(const QString& text) {
    static TZyColumn amounts;
    amounts.ColumnType = EtCurency;
    return fittingText(amounts, text).value_or(text);
}

QString dayIn(const QString& text) {
    static TZyColumn days;
    days.ColumnType = EtDate;
    return fittingText(days, text).value_or(text);
}

Amount amountIn(const QString& text) {
    static TZyColumn amounts;
    amounts.ColumnType = EtDecimal;
    return amountOrZero(fittingText(amounts, text).value_or(QString()));
}
