/*
 * Works out what the books say an account holds and shows it in the ledger as an amount without
 * sign plus a side. The two methods of ReconcileCall read the other way, from the ledger's closing
 * row to its side.
 */
#include "forms/reconcile/AccountBalance.h"

#include "catalog/OwnQueries.h"
#include "forms/reconcile/ReconcileCall.h"
#include "posting/vouchers/ClosingLines.h"
#include "session/MessageNumbers.h"
#include "session/Session.h"
#include "session/Texts.h"
#include "toolkit/values/Texts.h"

// The year's opening counts, whatever its date.
Amount balanceOn(const QString& account, const QString& day) {
    const QString untilThen = day.isEmpty() ? "1=1" : sql("(SanadDate<=%s Or AvalDoreh In ('10','15','44'))", day);
    return amountOrZero(companyRecords(sql("Select Sum(IsNull(Bedehkar,0)-IsNull(Bestankar,0)) From Documents Where "
                                           "SanadYear=%n And SubjectCode=%s And IsNull(NotUse,'')<>'1' And "
                                           "%c And %c",
                                           session().ActiveYear, account, lineIsNoClosing, untilThen))
                            .text(0));
}

// Sums of a server in the network have traces of floating point behind their decimals.
void BalanceColumns::write(int row, Amount balance) const {
    // Rounded before the side is chosen, or a trace such as -0.0000001 would show a zero in
    // credit. -250 is written as 250 in credit; zero counts as debit.
    balance = balance.rounded(6);
    m_balance.set(row, magnitude(balance).text());
    m_side.set(row, messageText(balance < Amount() ? messages::creditShort : messages::debitShort));
}

int ReconcileCall::closingRow() const {
    // If no row has the kept id, the last row is taken for the closing one.
    for (const int row : ledger.dataRows())
        if (ledger.rowId(row) == state.closingRowId) return row;
    return ledger.rowCount() - 1;
}

bool ReconcileCall::closesInDebit() const {
    const QString side = Column::byField(ledger, u"Flag").text(closingRow());
    // The cell may hold the Persian short form or that of the messages, so both count as debit.
    return side == u"بد" || side == messageText(messages::debitShort);
}
