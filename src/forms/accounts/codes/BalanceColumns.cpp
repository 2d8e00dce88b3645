/*
 * Splits signed balances into pairs of debit and credit columns. A Sides is one such pair;
 * showBalanceSides finds out which balances the grid offers, fills the pairs row by row and has
 * the footer worked out at the end. Where the grid has a column SubjectRelation, showWithDetails
 * fills the own pair in a second pass, since there the source differs from row to row.
 */
#include "forms/accounts/codes/BalanceColumns.h"

#include "actions/engines/rows/Column.h"

namespace {

struct Sides {
    Column debit, credit;

    Sides(GridTable& grid, QStringView debitField, QStringView creditField)
        : debit(Column::byField(grid, debitField)), credit(Column::byField(grid, creditField)) {}

    void clear(int row) const {
        for (const Column& side : {debit, credit}) side.set(row, QStringLiteral("0"));
    }
    // Writes one side only, so clear has to run before it where the other may hold an old amount.
    // A balance of -250 puts 250 into debit; 250 goes into credit as it is, and so does 0.
    void show(const Column& balance, int row) const {
        if (balance.amount(row) < Amount())
            debit.set(row, (-balance.amount(row)).text());
        else
            credit.set(row, balance.text(row));
    }
    void copy(const Sides& source, int row) const {
        debit.set(row, source.debit.text(row));
        credit.set(row, source.credit.text(row));
    }
};

// Accounts and their detail accounts in one list: a row without an account code is a detail account.
void showWithDetails(GridTable& grid, const Sides& own) {
    const Column account = Column::byField(grid, u"SubjectCode");
    const Column ofAccount = Column::byField(grid, u"SBed"), ofDetail = Column::byField(grid, u"SFBed");
    const Sides sums(grid, u"JSubjectBed", u"JSubjectBes");
    const Sides accountSums(grid, u"SDBed", u"SDBes"), detailSums(grid, u"STBed", u"STBes");
    for (const int row : grid.dataRows()) {
        const bool isAccount = !account.text(row).isEmpty();
        own.show(isAccount ? ofAccount : ofDetail, row);
        sums.copy(isAccount ? accountSums : detailSums, row);
    }
}

}  // namespace

void showBalanceSides(GridTable& grid, const BalanceRule& rule) {
    const Sides own(grid, u"SubjectBed", u"SubjectBes");
    if (!own.debit.exists()) return;
    const Sides first(grid, u"AfgBed", u"AfgBes"), second(grid, u"DlrBed", u"DlrBes");
    const Column ofFirst = Column::byField(grid, u"MondehArzMabEx1"),
                 ofSecond = Column::byField(grid, u"MondehArzMabEx2");
    const bool withDetails = grid.LocateField(u"SubjectRelation");
    // MondehG goes before Mondeh where the grid has it, but not when the currencies come first.
    const bool readsTotal = !rule.currenciesFirst && grid.nameIndex(u"MondehG") >= 0;
    const Column balance = Column::byField(grid, readsTotal ? u"MondehG" : u"Mondeh");
    // With currenciesFirst, a grid that lacks MondehArzMabEx1 falls back to the own balance.
    const bool showsOwn = !withDetails && !(rule.currenciesFirst && ofFirst.exists());
    // In this case both currency pairs are set to 0 and not filled.
    const bool onlyClearsCurrencies = rule.currenciesFirst && withDetails;

    for (const int row : grid.dataRows()) {
        if (!rule.currenciesFirst) own.clear(row);
        if (showsOwn) own.show(balance, row);
        if (!ofFirst.exists() && !onlyClearsCurrencies) continue;
        first.clear(row);
        second.clear(row);
        if (onlyClearsCurrencies) continue;
        first.show(ofFirst, row);
        second.show(ofSecond, row);
    }
    if (withDetails) showWithDetails(grid, own);
    grid.CalCulateFooter();
}
