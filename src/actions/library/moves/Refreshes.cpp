// Functions that write copied and derived columns of the whole books again, and tidy them. Each is one statement.
#include "actions/Command.h"
#include "actions/library/Supervisor.h"
#include "actions/library/moves/SecondBooks.h"
#include "catalog/Options.h"
#include "dialogs/BackgroundWait.h"
#include "posting/vouchers/VoucherRows.h"
#include "session/MessageNumbers.h"
#include "toolkit/values/Texts.h"

namespace {

constexpr Phrase refreshQuestion{u"آیا مایل به انجام بروزرسانی فاکتورها می باشید؟", u"Bring the invoices up to date?",
                                 u"هل تريد تحديث الفواتير؟"},
    refreshed{u" بروزرسانی فاکتور ها  با موفقیت انجام شد", u"The invoices are up to date", u"تم تحديث الفواتير"},
    finished{u"پایان عملیات", u"Finished", u"انتهت العملية"},
    duplicatesGone{u"%1 سربرگ تکراری حذف شد", u"Repeated invoice headers deleted: %1",
                   u"رؤوس الفواتير المكررة المحذوفة: %1"};

// The box is built first and lives until the function returns, so it covers the whole run of the
// statement.
qint64 runWaiting(const QString& statement) {
    const WaitBoxGuard waiting(1);
    return DmHesab().connection().run(statement).rowsAffected;
}

struct RowRule {
    bool copiesNumber = false;  // copies number, year and kinds
    bool endsWithMessage = false;
};

void refreshInvoiceRows(Call& call, const RowRule& rule) {
    // The right is checked first, so a user without it doesn't see the question.
    if (!mayChange(call, Right::Edit) || !confirm(refreshQuestion, messageText(messages::attention))) return;
    // These columns have the same name in FactorRow and FactorFull, so each turns into an
    // assignment such as M4=f.M4. A column added here must exist in both.
    QStringList columns{"SubjectCode", "SubjectName", "SubjectFreeCode", "SubjectFreeName", "FactorDate", "M4", "M17",
                        "S2",          "S3",          "NoeSabt"};
    if (rule.copiesNumber) columns += {"SanadYear", "SType", "AType", "VType", "FactorNum"};
    QStringList copies;
    for (const QString& column : columns) copies += sql("%i=f.%i", column, column);
    // Rows whose FacCode has no partner in FactorFull fall out of the join and stay as they are.
    const QString statement =
        sql("Update r Set %c From FactorRow r Join FactorFull f On f.FacCode=r.FacCode", copies.join(u','));
    sqlserver::Connection& books = DmHesab().connection();
    qint64 rows = 0;
    // `rows` is filled inside the waiting work and read only after waitForWork() has returned.
    waitForWork([&] { rows = books.run(statement).rowsAffected; });
    if (!rule.endsWithMessage) return tellRowsWritten("FactorRow", rows);
    ShowDialogBox(finished, refreshed, BoxIcon::Information, BoxButtons::One);
}

// There is no Where, so the count told is that of the whole table Documents.
void refreshCurrencyColumns(Call&) {
    tellRowsWritten("Documents", runWaiting("Update Documents Set " + currencyColumnsOfLines()));
}

// Numbers start again in every year and kind, and with Serial2User for every user. A header with rows is an invoice of
// its own, whatever its number.
void deleteRepeatedHeaders(Call& call) {
    if (!askedBySupervisor(call)) return;
    // Two conditions protect a header: it has rows, or it is the one chosen for its group. The
    // choice falls on the highest FactorId with rows, else on the highest at all. Of headers 5, 8
    // and 9 with one number and no rows, 9 stays; if 5 has rows, 5 stays and 8 and 9 go. FactorId
    // Is Not Null is needed because Not In against a list with a NULL is never true, and nothing
    // would be deleted.
    const qint64 deleted = runWaiting(
        sql("Delete From Factor Where FactorId Not In (Select FactorId From FactorRow Where FactorId Is Not Null) And "
            "FactorId Not In (Select IsNull(Max(r.FactorId),Max(f.FactorId)) From Factor f Left Join FactorRow r On "
            "r.FactorId=f.FactorId Group By f.SanadYear,f.SType,f.AType,f.VType,f.FactorNum%c)",
            optionIs(u"Serial2User", u"on") ? ",f.UserId" : ""));
    ShowAlert(duplicatesGone.text().arg(deleted));
}

}  // namespace

extern const Commands refreshFunctions = {
    {"UpdateFactorRow", In::Library, "", "Asks, then copies party and date of every invoice into its rows",
     with(refreshInvoiceRows, {})},
    {"UpdateFactorRowNew", In::Library, "",
     "Asks, then copies party, date, year, kind and number of every invoice into its rows",
     with(refreshInvoiceRows, {.copiesNumber = true, .endsWithMessage = true})},
    {"LoadArz", In::Library, "", "Fills the columns of each currency in all voucher lines again",
     refreshCurrencyColumns},
    {"RemoveDuplicateVOKSIMPLE", In::Library, "",
     "Of invoice headers with one year, kind and number only those with rows stay, else the latest",
     deleteRepeatedHeaders},
    {"Shrinkfile", In::Library, "", "Gives the unused room in the company's files back",
     [](Call&) { runWaiting("Dbcc Shrinkfile(1,1)\nDbcc Shrinkfile(2,1)"); }},
};
