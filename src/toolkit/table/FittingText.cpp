/*
 * Turns a text that was pasted or listed into what a column stores, or refuses it. The type of the
 * column picks the branch in fittingText, whose answer has three forms: a value, an empty string
 * for a blank cell, and no value for a text that doesn't fit. listedText and pasteValue build on
 * it and also ask refusesSign, since fittingText itself lets a minus through. Nothing here writes
 * to a table; pasteValue changes the state of an editor, and just when the paste succeeds.
 */
#include "toolkit/table/FittingText.h"

#include "toolkit/table/GridTable.h"
#include "toolkit/table/PickItems.h"
#include "toolkit/table/SelectionProtocol.h"
#include "toolkit/table/TypedKeys.h"
#include "toolkit/values/AmountRules.h"
#include "toolkit/values/Dates.h"
#include "toolkit/values/Texts.h"
#include "toolkit/values/TypingRules.h"
#include "toolkit/values/WrittenNumber.h"

#include <QRegularExpression>

#include <ranges>

namespace {

// Spreadsheets and pages of banks put invisible marks and the currency around their figures, and brackets or a minus
// behind those below zero. A sign between two figures, as in "$5 $600", stays there: one amount can't be made of them.
QString withoutTrimmings(QString text) {
    // A sign of money goes when it stands at the start, behind a minus, an opening bracket or an
    // invisible mark, or at the end of the text. The lookbehind keeps it anywhere else.
    static const QRegularExpression trimmings(
        QStringLiteral(R"(\p{Cf}|(?<![^-\x{2212}(\p{Cf}])\p{Sc}\s*|\s*(\p{Sc}|ر[یي]ال)\s*$)")),
        belowZero(QStringLiteral(R"(\A(?:\(([^()-]+)\)|([^()-]+)-)\z)"));
    constexpr QChar narrowBlank(0x202F);  // as some programs write thousands
    text.remove(trimmings).replace(QChar(0x2212), u'-').replace(QChar::Nbsp, u' ').replace(narrowBlank, u' ');
    // "(500)" and "500-" both become "-500": one of the two groups is always empty, so writing
    // both gives the one that matched. Neither form may hold a further minus or bracket, which
    // leaves a date such as 1403-05-12 as it is.
    return text.replace(belowZero, QStringLiteral("-\\1\\2"));
}

// What a spreadsheet shows where a formula failed fits no column.
bool isFault(const QString& text) {
    static const QRegularExpression fault(
        QStringLiteral(R"(\A#(DIV/0!|N/A|NAME\?|NULL!|NUM!|REF!|VALUE!|SPILL!|CALC!)\z)"));
    return text.contains(fault);
}

}  // namespace

bool isNoAmount(const QString& text) {
    static const QRegularExpression none(QStringLiteral("\\A[\\s\\p{Sc}]*[-\u2013\u2014\u2212]*[\\s\\p{Sc}]*\\z"));
    return text.contains(none);
}

// The order of the branches matters: blanks and faults are settled first, and lists come before
// dates and numbers, so a number column with a list takes items and not amounts.
std::optional<QString> fittingText(const TZyColumn& column, const QString& pasted) {
    const QString text = pasted.trimmed();
    if (text.isEmpty() || (column.isNumber() && isNoAmount(text))) return QString();
    if (isFault(text)) return std::nullopt;
    // The first five characters are kept, so "08:30:00" becomes "08:30".
    if (column.ColumnType == EtTime) return text.left(5);
    if (column.isCombo() || column.ColumnModel == EmListbox) {
        const bool known = itemLike(column.PickList, text) >= 0 || column.IndexList.contains(text);
        // A text that is neither an item nor a code passes only where Style is unset and the
        // column isn't EtNumber.
        if (!known && (column.Style || column.ColumnType == EtNumber)) return std::nullopt;
        return storedText(column, text);
    }
    if (column.isDate()) {
        const std::optional<QString> day = writtenDate(withoutTrimmings(text));
        return day ? std::optional(dayOfTheBooks(*day)) : day;
    }
    if (column.isNumber()) {
        static const QRegularExpression percent(QStringLiteral("\\s*[%\u066A]$")),
            unclear(QStringLiteral("\\A-?\\d{1,3}/\\d{3}\\z")),
            slash(QStringLiteral("\\A(-?\\d{1,3}(?:[., ]\\d{3})*)/(\\d+)\\z")),
            inGroups(QStringLiteral("\\A-?[1-9]\\d{0,2}(?:(?:\\.\\d{3})+|(?: \\d{3})+(?:\\.\\d+)?)\\z"));
        const bool isAmount = column.ColumnType == EtCurency;
        NumberPlace place = numberPlace(column);
        // The minus is read here whatever the column allows; callers that care ask refusesSign
        // afterwards.
        place.takesMinus = true;
        QString bare = latinDigits(withoutTrimmings(text));
        // This reads the text as pasted, because a percentage in an amount column must be
        // recognized while its sign is still there. Other number columns merely drop the sign in
        // the next step.
        if (const QString share = readTypedNumber(text, place).text; isPercentage(share)) return share;
        if (!isAmount) bare.remove(percent);
        if (slashIsPoint(place.isMoney)) {
            // "1/500" may mean one and a half or fifteen hundred, so an amount is refused. The
            // empty braces give no value here, unlike the QString() of a blank cell.
            if (isAmount && bare.contains(unclear)) return {};  // the writer's money may have no decimals
            // "1,250/75" becomes "1,250.75"; the part before the slash may be grouped by points,
            // commas or blanks.
            bare.replace(slash, QStringLiteral("\\1.\\2"));
        }
        // Sheets have more decimals than cents, and a point behind groups that blanks part is followed by decimals.
        if (place.decimals > 0 || bare.contains(u' ')) place.decimals = -1;
        // Groups are "1.234.567" or "1 234 567.5". The first digit can't be 0, so "0.125" is not
        // taken for a group of thousands.
        if (bare.contains(inGroups)) bare = readTypedNumber(bare, place).text;
        if (!isAmount) return writtenNumber(bare);
        const std::optional<QString> number = writtenNumber(bare);
        if (!number) return number;
        // Digits before the point count, without the minus; decimals don't make an amount too
        // large.
        const bool tooLarge = number->section(u'.', 0, 0).remove(u'-').size() > mostAmountDigits;
        return tooLarge ? std::nullopt : std::optional(FormatThousands(*number));
    }
    if (column.ColumnType == EtBoolean) {
        // Blank texts have returned long before, so whatever else arrives here, "1" or "yes"
        // alike, sets the tick "-".
        static const QStringList no = {QStringLiteral("0"), QStringLiteral("FALSE"), QStringLiteral("N")};
        return no.contains(text.toUpper()) ? QString() : QStringLiteral("-");
    }
    static const QRegularExpression rounded(
        QStringLiteral("\\A\\d\\.\\d+E\\+\\d\\d\\z"));  // a telephone in a narrow cell
    // "9.12E+11" has already lost its last digits, so it is refused rather than stored. A
    // MaxLength of 0 sets no limit.
    if ((column.MaxLength > 0 && text.size() > column.MaxLength) || text.contains(rounded)) return std::nullopt;
    return storedText(column, latinDigits(typedLetters(text)));
}

bool refusesSign(const TZyColumn& column, const QString& value) {
    return value.startsWith(u'-') && column.isNumber() && !column.isCombo() && !column.ReadOnly &&
           !numberPlace(column).takesMinus;
}

std::optional<QString> listedText(const GridTable& table, const TZyColumn& column, const QString& text) {
    const std::optional<QString> value = fittingText(column, text);
    // Compares amounts and not their texts. It reads the value without a check, so it may run only
    // behind the test for a value in isSlip.
    const auto isStored = [&](int row) { return amountOrZero(column.ValueRow(row)) == amountOrZero(*value); };
    const bool isSlip =
        value && refusesSign(column, *value) && std::ranges::none_of(std::views::iota(1, table.rowCount()), isStored);
    return isSlip ? std::nullopt : value;
}

Pasting pasteValue(const TZyColumn& column, FieldText& state, const QString& text) {
    // Also true of an empty string: a dash pasted into a number comes back empty from fittingText
    // and then just removes the selection.
    const auto isBare = [](const QString& number) {
        return std::ranges::all_of(number, [](QChar letter) { return letter.isDigit(); });
    };
    if (column.isCombo() || !(column.isNumber() || column.isDate()) || text.isEmpty()) return Pasting::Typing;
    if (column.isDate() && isBare(text)) return Pasting::Typing;
    std::optional<QString> value = fittingText(column, text);
    if (value && column.isNumber()) {
        const bool startsAnew = state.clearFirst && column.ColumnType == EtCurency;
        QString number = StripSeparators(*value);
        // With "1250", the caret behind the 2 and nothing selected, a pasted 9 gives "12950". A
        // selection is replaced, and a number with a minus or a point takes the place of the whole
        // text.
        if (!startsAnew && isBare(number))
            number = state.text.left(state.caret) + number + state.text.mid(state.caret + state.selected);
        // The joined number is checked again, since two parts that fit can make one that doesn't.
        // The limit below counts it without separators.
        value = fittingText(column, StripSeparators(number));
        if (value && column.MaxLength > 0 && StripSeparators(*value).size() > column.MaxLength) value.reset();
    }
    if (!value || refusesSign(column, *value)) return Pasting::Refused;
    // The state is written only after the last refusal, which is how a refused paste leaves the
    // editor unchanged. The caret goes to the end.
    state = {*value, int(value->size())};
    return Pasting::Done;
}
