/*
 * Searches the books for a cost that a payment would book again, and answers with one line that
 * names the paper, or with an empty list. Payroll papers come first, person by person and then as
 * sums by paper; bills of services are searched only if these gave nothing. Both searches stop at
 * the first fit, so no second paper is named.
 */
#include "forms/document/commands/again/BookedAsCost.h"

#include "catalog/BookLanguage.h"
#include "catalog/DmHesab.h"
#include "catalog/DocumentKinds.h"
#include "catalog/OwnQueries.h"
#include "posting/settling/OpenPapers.h"
#include "posting/vouchers/ClosingLines.h"
#include "session/Session.h"
#include "toolkit/values/AmountRules.h"
#include "toolkit/values/Texts.h"

#include <map>

namespace {

// The newest bill of services that still owes the amount.
QStringList bookedByBill(const Payment& payment, const QString& centre) {
    // Goes into the query twice: one row must meet it, and no row with an item code may fail it.
    // Rows without a code don't rule a bill out.
    const QString isService =
        QStringLiteral("Exists (Select s.Codes From Services s Where r.MaterialCode Like s.Codes)");
    const TZyQuery cost = companyRecords(
        sql("Select SubjectCode From Subject Where SubjectCode=%s And IsNull(DaemMov,0)=0", payment.party));
    if (cost.atEnd()) return {};
    TZyQuery bills = companyRecords(sql(
        "Select f.SubjectCode,f.SubjectName,f.FactorNum,f.ATypeText,f.SubjectFreeCode From Factor f Where f.SanadYear=%n "
        "And f.SType=1 And f.AType=%n And f.C5>=%n "
        "And Exists (Select r.FacCode From FactorRow r Where r.FactorId=f.FactorId And %c) "
        "And Not Exists (Select r.FacCode From FactorRow r Where r.FactorId=f.FactorId And r.MaterialCode>'' And Not %c) "
        "Order By f.FactorDate Desc,f.FactorId Desc",
        session().ActiveYear, purchaseKind, payment.amount.text(), isService, isService));
    if (bills.atEnd()) return {};
    QStringList suppliers;
    for (; !bills.atEnd(); bills.next()) suppliers << bills.text(0).trimmed();
    suppliers.removeDuplicates();
    // One object serves the suppliers of all bills found, which is why the query is run through
    // once before and rewound below.
    const OpenPapers open(DmHesab().connection(), session().ActiveYear, suppliers);
    for (bills.first(); !bills.atEnd(); bills.next())
        if (mayShareCentre(centre, bills.text(4).trimmed()) &&
            open.find(bills.text(0), purchaseKind, bills.text(2)) == payment.amount)
            return {standsIn(bills.text(1).trimmed(), payment.amount,
                             kindWord(purchaseKind, bills.text(3)) + u' ' + bills.text(2))};
    return {};
}

// Pay of one person, or of all on a sheet.
struct Pay {
    Amount wage, net;  // before and after the instalment of a loan
    Amount due;        // what isn't paid yet, of other months, too

    // With a wage of 1000, a net of 900 and 1400 due, payments of 1400, 1000 and 900 fit. Once 600
    // is due, less than the net, only 600 does; with nothing due, none.
    bool isStill(const Amount& amount) const {
        return due > Amount() && (amount == due || (due >= net && (amount == wage || amount == net)));
    }
};

// The newest payroll sheet, bonus and settlement that booked pay on the account. A loan is a debit of the person's own
// account, and no pay: what is left of it counts as owed to him.
QStringList bookedByPayroll(const Payment& payment) {
    QStringList newest;
    // Each kind has its own subquery, so an older bonus is found beside a newer sheet. For a kind
    // that never debited the account it gives Null, which equals no number.
    for (const int kind : {payrollSheetKind, bonusKind, settlementKind})
        newest << sql(
            "l.RasidNum=(Select Top 1 RasidNum From Documents Where SanadYear=%n And SType=41 And AType=%n "
            "And IsNull(NotUse,'')<>'1' And SubjectCode=%s And Bedehkar>0 Order By SanadDate Desc,RasidNum Desc)",
            session().ActiveYear, kind, payment.party);
    TZyQuery people = companyRecords(
        sql("Select l.SubjectCode,l.SubjectName,l.AType,l.ATypeText,l.F31,l.Bestankar As Wage,l.F35 As Net,"
            "(Select Sum(d.Bestankar-d.Bedehkar) From Documents d Where d.SubjectCode=l.SubjectCode And %c) As Balance,"
            "(Select Sum(v.TPrice-IsNull(v.TMondeh,0)) From Vam v Where v.OtherFreeCode=l.SubjectCode) As Loan "
            "From Documents l Where l.F27>'' And (%c)",
            countsInBalances(), newest.join(QStringLiteral(" Or "))));
    std::map<QString, Pay> all;  // by paper
    for (; !people.atEnd(); people.next()) {
        const Amount balance = amountOrZero(people.text(u"Balance"));
        // Someone with 900 of unpaid pay and a loan of 500 has a balance of 400; the 500 left of
        // the loan bring it back to 900.
        const Pay pay{amountOrZero(people.text(u"Wage")), amountOrZero(people.text(u"Net")),
                      balance + amountOrZero(people.text(u"Loan"))};
        const QString paper =
            kindWord(int(people.number(u"AType")), people.text(u"ATypeText")) + u' ' + people.text(u"F31");
        if (pay.isStill(payment.amount))
            return {standsIn(people.text(u"SubjectName").trimmed(), payment.amount, paper)};
        Pay& sum = all[paper];
        sum = {sum.wage + pay.wage, sum.net + pay.net, sum.due + pay.due};
    }
    // The sums wait until everybody is read: after pays of 100 and 200, a partial sum of 300 would
    // pass for the whole sheet.
    for (const auto& [paper, pay] : all)
        if (pay.isStill(payment.amount)) return {standsIn(payment.name, payment.amount, paper)};
    return {};
}

}  // namespace

QStringList bookedAsCost(const Payment& payment, const QString& centre) {
    const QStringList byPayroll = bookedByPayroll(payment);
    return byPayroll.isEmpty() ? bookedByBill(payment, centre) : byPayroll;
}
