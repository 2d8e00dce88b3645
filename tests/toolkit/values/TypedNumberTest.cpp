// Figures as people write them, in three columns. Typed and pasted they are the same number.
#include "toolkit/values/TypedNumber.h"

#include "session/NumberFormat.h"
#include "toolkit/table/FittingText.h"
#include "toolkit/table/ZyColumn.h"
#include "toolkit/values/Texts.h"
#include "toolkit/values/TypingRules.h"

#include <QScopedValueRollback>

#include <gtest/gtest.h>

namespace {

// Plays the figure key by key, as the field would get it. A key that DigitRun doesn't take is
// appended as it is, so readTypedNumber judges everything that was typed. The column needs its
// ColumnType before the call, because the result of typedField is dereferenced unchecked.
QString typed(const TZyColumn& column, const QString& figure) {
    FieldText state;
    DigitRun run;
    for (const QChar key : figure)
        if (!run.type(*typedField(column), state, key)) state.text += key;
    return readTypedNumber(state.text, numberPlace(column)).text;
}

// A refused paste has no value and becomes the empty text, the same answer typed gives. Separators
// are stripped so that both ways can be compared with one expected number.
QString pasted(const TZyColumn& column, const QString& figure) {
    return StripSeparators(fittingText(column, figure).value_or(QString()));
}

TEST(TypedFigures, MeanWhatTheirSeparatorsSay) {
    constexpr const char* refused = "";
    // "250.000" is 250000 where money has no decimals and 250.000 where it has two, while "2.375"
    // keeps its fraction in both. Two points, as in "1.250.000", can only part thousands.
    // "1.25.000" has a group of two digits and "2,5" a comma before a single one, so both are
    // refused.
    const struct {
        const char *figure, *rials, *dollars, *kilos;  // rials have no decimals
        bool isUnclear = false;                        // who has written it may have had no decimals: not pasted
    } cases[] = {
        {"250000", "250000", "250000", "250000"},
        {"250,000", "250000", "250000", "250000"},
        {"250 000", "250000", "250000", "250000"},
        {"250.000", "250000", "250.000", "250.000"},
        {"250/000", "250000", "250.000", "250.000", true},
        {"1,250,000", "1250000", "1250000", "1250000"},
        {"1.250.000", "1250000", "1250000", "1250000"},
        {"1 250 000", "1250000", "1250000", "1250000"},
        {"1/250/000", "1250000", "1250000", "1250000"},
        {"۲۵۰٬۰۰۰", "250000", "250000", "250000"},
        {"۲۵۰،۰۰۰", "250000", "250000", "250000"},
        {"۲۵۰.۰۰۰", "250000", "250.000", "250.000"},
        {"۲۵۰٫۰۰۰", "250000", "250.000", "250.000"},
        {"٢٥٠٬٠٠٠", "250000", "250000", "250000"},
        {"٢٥٠٫٥", "250.5", "250.5", "250.5"},
        {"2.375", "2.375", "2.375", "2.375"},
        {"12.50", "12.50", "12.50", "12.50"},
        {"0.500", "0.500", "0.500", "0.500"},
        {"2,5", refused, refused, refused},
        {"1.25.000", refused, refused, refused},
    };
    // numberFormat is shared with other tests; the rollback restores it however this one is left.
    const QScopedValueRollback format(numberFormat(), NumberFormat{.thousands = u','});
    TZyColumn money, weight;
    money.ColumnType = EtCurency;
    weight.ColumnType = EtNumber;
    for (const auto& [figure, rials, dollars, kilos, isUnclear] : cases) {
        // Compares the address of the column, so it has to be handed money itself and not a copy.
        // An unclear figure is refused only when pasted into money with decimals: "250/000" can be
        // typed there as 250.000, while rials and weights also take it by paste.
        const auto expect = [&](const TZyColumn& column, const char* number) {
            EXPECT_EQ(typed(column, figure), number) << figure;
            const bool isPasted = !isUnclear || &column != &money || numberFormat().roundFactor == 0;
            EXPECT_EQ(pasted(column, figure), isPasted ? number : refused) << figure << " pasted";
        };
        // The format is read during each call, so the decimals must be set before the column is
        // checked: none for rials, two for dollars and kilos.
        numberFormat().roundFactor = 0;
        expect(money, rials);
        numberFormat().roundFactor = 2;
        expect(money, dollars);
        expect(weight, kilos);
    }
}

// A spreadsheet that writes its decimals behind a slash copies them so.
TEST(TypedFigures, CentsArePastedAsTheyAreTyped) {
    // With two decimals a slash before two digits is a decimal point, and blanks or commas before
    // it part thousands: "7 771 302/50" gives 7771302.50.
    const QScopedValueRollback format(numberFormat(),
                                      NumberFormat{.thousands = u',', .roundFactor = 2, .roundSanad = 2});
    TZyColumn money;
    money.ColumnType = EtCurency;
    for (const auto& [figure, number] : {std::pair{"622/25", "622.25"},
                                         {"۸۵,۹۹۹/۹۹", "85999.99"},
                                         {"7 771 302.50", "7771302.50"},
                                         {"7 771 302/50", "7771302.50"}}) {
        EXPECT_EQ(typed(money, figure), number) << figure;
        EXPECT_EQ(pasted(money, figure), number) << figure << " pasted";
    }
    money.Editmask = u'0';  // an amount of vouchers, which is typed without the third one
    // The third decimal survives the paste. In the next test, where vouchers have no decimals, the
    // same text becomes 12375.
    EXPECT_EQ(pasted(money, "12.375"), "12.375");
}

// "12.375" can't be a price where vouchers take whole amounts, and nobody means three hundred by "1,250.000" there.
TEST(TypedFigures, AWholeAmountTakesEachPointBeforeThreeDigitsForThousands) {
    const QScopedValueRollback format(numberFormat(), NumberFormat{.thousands = u','});
    // No decimals, and money: "12.00" passes because its fraction is zero, "12.75" is refused
    // rather than rounded, and "0.375" can't be thousands because no group starts with a lone
    // zero.
    constexpr NumberPlace booked{.decimals = 0, .isMoney = true};
    for (const auto& [figure, number] :
         {std::pair{"12.375", "12375"}, {"1,250.000", "1250000"}, {"12.00", "12.00"}, {"12.75", ""}, {"0.375", ""}})
        EXPECT_EQ(readTypedNumber(figure, booked).text, number) << figure;
    TZyColumn column;
    column.ColumnType = EtCurency;
    column.Editmask = u'0';
    EXPECT_EQ(pasted(column, "12.375"), "12375");
    EXPECT_EQ(pasted(column, "7 771 302.50"), "7771302.50");  // banks write decimals that a voucher doesn't keep
}

TEST(TypedFigures, APercentageHasItsSignOnEitherSide) {
    const QScopedValueRollback format(numberFormat(), NumberFormat{.thousands = u','});
    TZyColumn discount;
    discount.ColumnType = EtCurency;
    discount.Editmask = u'%';
    // The result has its sign behind the number, with a point for the slash: "۲/۵٪" becomes
    // "2.5%". Shares above 100 or below zero are refused, as are a sign without a number and one
    // between digits. A plain amount in the same column is read as usual.
    for (const auto& [figure, number] : {std::pair{"10%", "10%"},
                                         {"10 %", "10%"},
                                         {"%10", "10%"},
                                         {"۲/۵٪", "2.5%"},
                                         {"100%", "100%"},
                                         {"101%", ""},
                                         {"-5%", ""},
                                         {"%", ""},
                                         {"1%0", ""},
                                         {"250 000", "250000"}}) {
        // Set anew for each figure, because the second half of the loop sets it to 0.
        discount.setRowTops(2);
        EXPECT_EQ(typed(discount, figure), number) << figure;
        discount.setRowTops(0);  // a cell of the rows has no sum to be a part of
        // Only percentages are refused here; "250 000" still has to give 250000.
        EXPECT_EQ(typed(discount, figure), isPercentage(number) ? "" : number) << figure;
    }
}

}  // namespace
