// Each row's own balance, on its side or with its sign. Where whole numbers are asked for, a cell with a fraction
// counts as 0.
#include "actions/Command.h"
#include "actions/engines/rows/Sides.h"
#include "forms/list/ListRows.h"

namespace {

// Works out a balance from the debit and credit cells of one row and carries nothing over to the
// next. Most of the commands hand the signed difference to setSides, which puts it into a debit or
// a credit column, while subtractColumns writes it with its sign. The commands that promise whole
// numbers read their cells through wholeAmount, and the BedBes family takes the amounts as they
// are. Apart from these, keepOwnCurrency computes nothing and empties the cells of the currency
// that a row is not in. The rules in the command table choose the rows, the column pairs and the
// direction of the sum.
struct NetRule {
    bool onShow = false;           // works on the grid; false: on the memory table
    bool secondPairAlone = false;  // runs also in a list that has only BesRest2
    bool alsoPairOne = false;      // also nets the columns whose names end in "1"
    bool withEarlier = false;      // BedehkarPre and BestankarPre count, too
};

// The script names the source columns, but the targets are fixed names that start with BedRest and
// BesRest. The inner function nets one pair of sources into one pair of targets and runs once or
// twice, with different name endings.
void putNetOnItsSide(ListCall& call, const NetRule& rule) {
    GridTable& rows = rule.onShow ? call.grid() : call.memory();
    const auto column = [&](const QString& name) { return Column::byName(rows, name); };
    // Without a target column there is nothing to do, and the command ends quietly. With
    // secondPairAlone it is BesRest2, not BedRest2, whose presence is enough.
    if (!column("BedRest").exists() && !column("BesRest").exists() &&
        !(rule.secondPairAlone && column("BesRest2").exists()))
        return;
    const Items names = commaItems(call.p1);
    // The "^" is a switch and no part of the name: "Bed^" reads the column Bed, and what follows
    // the sign is dropped.
    const QString debitName = names[0].section(u'^', 0, 0).trimmed(), creditName = names[1].trimmed();
    const Column debitBefore = column("BedehkarPre"), creditBefore = column("BestankarPre");
    const BulkWrite writing(rows);
    const auto net = [&](const QString& sourceEnd, const QString& targetEnd) {
        const Column debit = column(debitName + sourceEnd), credit = column(creditName + sourceEnd);
        const Column debitSide = column("BedRest" + targetEnd), creditSide = column("BesRest" + targetEnd);
        for (int row = 1, last = dataRowCount(rows); row <= last; ++row) {
            // Amounts of the period before join the balance ahead of the choice of side. With 100
            // and 30 before, and 20 and 50 now, the balance is 70 - 30 = 40, a debit.
            const Amount earlier = rule.withEarlier ? debitBefore.amount(row) - creditBefore.amount(row) : Amount();
            setSides(debitSide, creditSide, row, earlier + debit.amount(row) - credit.amount(row));
        }
    };
    // The "^" moves only the targets to those ending in 2, the source columns stay the same.
    net({}, names[0].contains(u'^') ? QStringLiteral("2") : QString());
    // Here both ends change: the sources Bed and Bes become Bed1 and Bes1, and the targets
    // BedRest1 and BesRest1. Earlier amounts would count in both pairs if a rule set withEarlier
    // as well, which no entry below does.
    if (rule.alsoPairOne) net(QStringLiteral("1"), QStringLiteral("1"));
}

// A test and not a rounding: 12 stays 12 and -3 stays -3, but 12.5 gives 0.
Amount wholeAmount(const Column& column, int row) {
    const Amount amount = column.amount(row);
    return amount == amount.truncated() ? amount : Amount();
}

// Tells apart the two commands called TillBed, which add in one kind of list and subtract in the
// others.
struct TwoNetsRule {
    bool subtractsSecond = false;
};

// Nets each pair first and puts one result on its side. With 100 and 40, then 10 and 30, the
// balances are 60 and -20: added they give 40, subtracted 80, both debits.
void joinTwoNets(ListCall& call, const TwoNetsRule& rule) {
    const Items names = commaItems(call.p1);
    const auto column = [&](int item) { return Column::byField(call.memory(), names[item]); };
    const Column debit1 = column(0), credit1 = column(1), debit2 = column(2), credit2 = column(3);
    const Column debitSide = column(4), creditSide = column(5);
    for (const int row : call.memory().dataRows()) {
        const Amount first = wholeAmount(debit1, row) - wholeAmount(credit1, row);
        const Amount second = wholeAmount(debit2, row) - wholeAmount(credit2, row);
        setSides(debitSide, creditSide, row, rule.subtractsSecond ? first - second : first + second);
    }
}

// Each cell is tested for a fraction by itself, before the subtraction. 7 less 10 gives -3, but
// 7.5 less 10 gives -10, because 7.5 counts as 0.
void subtractColumns(ListCall& call) {
    GridTable& rows = call.active();
    const Items names = commaItems(call.p1);
    const auto column = [&](int item) { return Column::byName(rows, names[item]); };
    const Column first = column(0), second = column(1), target = column(2);
    const BulkWrite writing(rows);
    for (int row = 1, last = dataRowCount(rows); row <= last; ++row)
        target.set(row, (wholeAmount(first, row) - wholeAmount(second, row)).text());
}

// Code 1 is the home currency and any higher code a foreign one. A row with code 1 loses its
// foreign columns, a row with code 3 its home columns, and a row with a code below 1 is left as it
// is.
void keepOwnCurrency(ListCall& call) {
    GridTable& grid = call.grid();
    const auto column = [&](QStringView name) { return Column::byName(grid, name); };
    const Column currency = column(u"ExchangeCode");
    // Beside debit and credit each set holds its flag and its total, so that nothing of the other
    // currency stays behind in the row. A new column kept per currency belongs into both sets.
    const std::array foreign{column(u"BedehkarEx"), column(u"BestankarEx"), column(u"Flag"), column(u"SumBedBes")};
    const std::array home{column(u"Bedehkar"), column(u"Bestankar"), column(u"Flag1"), column(u"SumBedBes1")};
    const Amount homeCode(1);
    const BulkWrite writing(grid);
    for (const int row : grid.dataRows())
        if (const Amount code = currency.amount(row); code >= homeCode)
            for (const Column& other : code == homeCode ? foreign : home) other.set(row, {});
}

constexpr const char* twoColumns = "debit column, credit column";
// The order is that of the item numbers in joinTwoNets, sources first and the two targets last.
constexpr const char* sixColumns = "debit 1, credit 1, debit 2, credit 2, debit target, credit target";
constexpr const char* netsOnShow = "Puts the balance of each row on show into BedRest or BesRest";

}  // namespace

// The list decides what TillBed does: it adds in List and subtracts in List2 and the tabbed list,
// so the same script line gives different figures there.
extern const Commands listNetCommands = {
    {"BedBes", In::Lists, "debit column[^], credit column",
     "Puts each row's balance into BedRest or BesRest; with \"^\" into BedRest2 or BesRest2",
     with(putNetOnItsSide, {})},
    {"BedBesTaraz", In::List, "debit column[^], credit column",
     "Puts each row's balance into BedRest or BesRest, with \"^\" into BedRest2 or BesRest2, also in a list that "
     "has only BesRest2",
     with(putNetOnItsSide, {.secondPairAlone = true})},
    {"BedBes1", In::List, twoColumns,
     "Puts each row's balance into BedRest or BesRest, and that of the columns whose names end in 1 into BedRest1 "
     "or BesRest1",
     with(putNetOnItsSide, {.alsoPairOne = true})},
    {"BedBes6s", In::List, twoColumns,
     "Puts each row's balance, with BedehkarPre and BestankarPre of the period before, into BedRest or BesRest",
     with(putNetOnItsSide, {.withEarlier = true})},
    {"BedBesSgMain", In::List, twoColumns, netsOnShow, with(putNetOnItsSide, {.onShow = true})},
    {"BedBesGrid", In::TabbedList, twoColumns, netsOnShow, with(putNetOnItsSide, {.onShow = true})},
    {"TillBed", In::List, sixColumns, "Adds two balances in whole numbers and puts the sum on its side",
     with(joinTwoNets, {})},
    {"TillBed", In::List2 | In::TabbedList, sixColumns,
     "Takes the second balance from the first in whole numbers and puts the rest on its side",
     with(joinTwoNets, {.subtractsSecond = true})},
    {"RestMondeh", In::Lists, "column, column, target", "The first less the second, in whole numbers, with its sign",
     subtractColumns},
    {"DelGrid", In::List, "", "Empties the amounts of each row on show that are not in its own currency",
     keepOwnCurrency},
};
