/*
 * Answers questions about accounts by comparing codes with options and fixed beginnings, or by
 * summing the company's records. Some functions return SQL conditions as text for a caller's own
 * statement, and parentsIntoRows() writes what it finds straight into the grid.
 */
#include "actions/engines/accounts/AccountFacts.h"

#include "actions/engines/loading/RecordsByKey.h"
#include "actions/engines/rows/Column.h"
#include "catalog/ActiveYear.h"
#include "catalog/Definition.h"
#include "catalog/DmLocal.h"
#include "catalog/Options.h"
#include "catalog/OwnQueries.h"
#include "posting/vouchers/ClosingLines.h"
#include "session/MessageNumbers.h"
#include "session/Session.h"
#include "session/Texts.h"
#include "toolkit/values/AmountRules.h"
#include "toolkit/values/Texts.h"

// Code 101 becomes the pattern 101%, which takes in 101 itself and 10102. With a detail code the
// match is exact, so lower accounts do not count.
QString linesOfAccount(const QString& codeField, const QString& code, const QString& detail) {
    return detail.isEmpty() ? sql("%c Like %s", codeField, code + u'%')
                            : sql("%c=%s And SubjectFreeCode=%s", codeField, code, detail);
}

Amount balanceOfLines(const QString& table, const QString& condition, Money money) {
    const char* ending = money == Money::OfLine ? "Ex" : "";
    // The brackets keep an Or inside the condition from escaping the And. Over no lines SQL's Sum
    // is NULL, hence amountOrZero below.
    TZyQuery sums = companyRecords(sql("Select Sum(Bedehkar%c) As B1,Sum(Bestankar%c) As B2 From %c Where (%c) And %c",
                                       ending, ending, table, condition, countsInBalances(table)));
    return amountOrZero(sums.text(u"B1")) - amountOrZero(sums.text(u"B2"));
}

// Customers' accounts stand beside the walk-in customer's.
bool isCustomer(const QString& account) {
    // With level lengths of 2 and 3 the first five characters of the walk-in customer's code are
    // compared.
    const int shared = optionNumber(u"SubjectLevel0") + optionNumber(u"SubjectLevel1");
    return account.startsWith(optionText(u"CashCustomer").left(shared));
}

bool isSupplier(const QString& account) {
    return account.startsWith(u"301");
}

bool isStaff(const QString& account) {
    return account.startsWith(u"108");
}

bool isPerson(const QString& account) {
    return isCustomer(account) || isSupplier(account) || isStaff(account);
}

bool isManyPeople(const QString& account) {
    return account.trimmed() == optionText(u"CashCustomer").trimmed();
}

Amount bouncedChequesOf(const QString& party) {
    const TZyQuery cheques = companyRecords(
        sql("Select Sum(Bounced) As Owed From BouncedCheques Where %c And SubjectCode=%s", inActiveYear(), party));
    return amountOrZero(cheques.text(u"Owed"));
}

Amount unpaidChequesOf(const QString& party) {
    const QString year = session().ActiveYear;
    // A cheque without a year counts for the active one.
    const TZyQuery cheques = companyRecords(sql(
        "Select Sum(Price) As Owed From UnpaidCheques Where IsNull(SanadYear,%n)=%n And FC10=%s", year, year, party));
    return amountOrZero(cheques.text(u"Owed"));
}

bool isBalanceClosed(const QString& account) {
    if (session().CurrentUserSupervisor == 1 || account.isEmpty() || isCustomer(account)) return false;
    const auto ledger = definition(QStringLiteral("Ledger"));
    // The query runs only for users who may not view the ledger. A nonzero S13 leaves the
    // account's balance open to them all the same, and without a Ledger definition nothing is
    // closed.
    return ledger && !DmLocal().GetUserAccess(ledger->ObjectId).CanView &&
           amountOrZero(
               companyQuery().ExecSQLScaler(sql("Select S13 From Subject Where SubjectCode=%s", account), "S13"))
               .isZero();
}

QString sideOfBalance(Amount balance, const QString& ofZero) {
    return balance.isZero() ? ofZero : messageText(balance > Amount() ? messages::debitShort : messages::creditShort);
}

QString banks(const QString& ofCheques) {
    // A NULL in the cheque column fails this comparison and so doesn't make the account a bank.
    return sql("(ParentCode=%s Or %i<>'')", placeholderNamed(u"BanksKol").trimmed(), ofCheques);
}

QString cashBoxesAndBanks() {
    return sql("(ParentCode=(Select c.ParentCode From Subject c Where c.SubjectCode=%s) Or %c)",
               placeholderNamed(u"Sandogh").trimmed(), banks());
}

void parentsIntoRows(const Call& call) {
    GridTable& grid = call.grid();
    // For a pair X-Y the rows' XCode is looked up in XQry, and the parent's code and name go to
    // YCode and YName. One query serves all rows of a pair; a code it doesn't hold empties both
    // cells.
    for (const QString& pair : {call.p1, call.p2, call.p3}) {
        if (pair.trimmed().isEmpty()) continue;
        const Items stems = itemsOf(pair, u"-");
        const QString key = stems[0] + "Code", codeField = stems[1] + "Code", nameField = stems[1] + "Name";
        const Column child = Column::byField(grid, key), code = Column::byField(grid, codeField),
                     name = Column::byField(grid, nameField);
        RecordsByKey parents(sql("Select %i,ParentCode,ParentName From %cQry", key, stems[0]), key);
        for (const int row : grid.dataRows()) {
            const QString own = child.text(row);
            code.set(row, parents.text(own, u"ParentCode"));
            name.set(row, parents.text(own, u"ParentName"));
        }
    }
}
