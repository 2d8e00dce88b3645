#include "forms/document/saving/BookedCheques.h"

#include "admin/update/BooksUpdate.h"
#include "catalog/DocumentKinds.h"
#include "catalog/OwnQueries.h"
#include "catalog/PaperFields.h"
#include "catalog/codes/AccountNow.h"
#include "forms/document/commands/LookUps.h"
#include "session/Session.h"
#include "toolkit/values/AmountRules.h"
#include "toolkit/values/Texts.h"

namespace {

// Whether a row in the books is another cheque of the same number, by its bank, bank account and due date. If the
// document's cheque has a drawer, it was looked up in the books, and counts as the same.
bool isAnother(const TZyQuery& rows, const TDualList& cheque) {
    const auto differs = [&](const QString& look) {
        return rows.text(look).trimmed() != cheque.ByName(look).trimmed();
    };
    return cheque.ByName(onCheque::drawer).trimmed().isEmpty() &&
           (differs(onCheque::bank) || differs(onCheque::bankAccount) || differs(onCheque::due));
}

// Whether one of the selected rows is the cheque, with its due date, account and amount. `found` gets a text for the
// user about each row that may be the cheque, but differs in one of these.
bool finds(TZyQuery& rows, const QString& statement, const TDualList& cheque, QStringList& found) {
    for (rows.ExecSQL(statement); !rows.atEnd(); rows.next()) {
        if (isAnother(rows, cheque)) continue;
        const QString due = rows.text(onCheque::due).trimmed(), account = rows.text(u"FC7").trimmed();
        const Amount amount = amountOrZero(rows.text(u"Price"));
        if (due == cheque.ByName(onCheque::due).trimmed() && account == cheque.ByName(u"FC7").trimmed() &&
            amount == amountOrZero(cheque.ByName(u"Price")))
            return true;
        found << QStringList{cheque.ByName(onCheque::number), FormatThousands(amount.text()), due,
                             codeTableValue("Subject", "SubjectName", account).trimmed()}
                     .join(u" - ");
    }
    return false;
}

}  // namespace

ChangeAnswer answerOfBooks(const TDualList& cheque) {
    const QString number = cheque.ByName(onCheque::number);
    QStringList found;
    TZyQuery lines = companyQuery();
    if (finds(
            lines,
            sql("Select Bank As FC12,BankAccount As FC13,Due As FC14,SubjectCode As FC7,Amount As Price "
                "From ChequeArrivals Where F8=%s And SanadYear+0=%n "
                "And SType=%n And IsNull(RasidNum,0) Not In (Select RasidNum From Factor Where FactorId=%n And RasidNum>0) "
                "Order By DocCode",
                number, session().ActiveYear, cheque.ByName(u"SType"), cheque.ByName(u"FactorId")),
            cheque, found))
        return {};
    if (const auto lastYear =
            cheque.ByName(u"AType").toInt() == bouncedChequeKind ? lastYearsUpdatedBooks() : nullptr) {
        if (finds(lines,
                  sql("Select l.FC12,l.FC13,l.FC14,%c As FC7,l.Price From %i.dbo.ChequePlaces l Where l.FC16=%s",
                      accountNow("l.FC7"), lastYear->catalog(), number),
                  cheque, found))
            return {};
    }
    found.removeDuplicates();
    return found.isEmpty() ? ChangeAnswer{Outcome::NotInBooks, {number}} : ChangeAnswer{Outcome::OtherInBooks, found};
}
