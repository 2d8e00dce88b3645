// Payers of the next day, or for another bank, that were typed below those of a stored receipt. Together they would
// move the money of before to that day or bank. Whoever changes the
// cash account alone, or puts an earlier date, corrects the receipt. Standing orders: an opened receipt that gets a
// later day is repeated, with all of its payers.
#include "actions/Command.h"
#include "actions/engines/messages/PaperName.h"
#include "catalog/OwnQueries.h"
#include "forms/entry/EntryCall.h"
#include "forms/entry/engines/PanelValues.h"
#include "forms/entry/engines/PostedRows.h"
#include "forms/entry/engines/RowKeys.h"
#include "forms/entry/engines/Splits.h"
#include "session/Services.h"
#include "session/Session.h"
#include "toolkit/values/Texts.h"

#include <algorithm>

namespace {

// Whether payers were added to those of the stored receipt, which are all there as they were read.
bool hasOnlyNewPayers(const EntryCall& call) {
    const QHash<int, QStringList> rows = typedRows(call.grid()), &stored = call.state.receiptAsRead;
    return rows.size() > stored.size() && std::ranges::all_of(stored.asKeyValueRange(), [&](const auto& row) {
               return rows.value(row.first) == row.second;
           });
}

// Whether one of the new payers is in the stored receipt, too. On one day, hardly anybody pays twice.
bool paysAgain(const EntryCall& call) {
    const QHash<int, QStringList>& stored = call.state.receiptAsRead;
    QSet<QString> payers;
    for (const QStringList& texts : stored) payers << texts.value(0);
    const QHash<int, QStringList> rows = typedRows(call.grid());
    return std::ranges::any_of(rows.asKeyValueRange(), [&](const auto& row) {
        return !stored.contains(row.first) && payers.contains(row.second.value(0));
    });
}

void beginNextReceipt(EntryCall& call) {
    static constexpr Phrase question{
        u"این دریافت ذخیره شده است.\rآیا سطرهای تازه آغاز دریافت بعدی است؟\r«خیر» یعنی اصلاح همین دریافت.",
        u"This receipt is saved.\rDo the new rows begin the next one?\r\"No\" corrects this one.",
        u"تم حفظ هذا القبض.\rهل تبدأ الأسطر الجديدة القبض التالي؟\r«لا» يعني تصحيح هذا القبض."},
        ofDay{u"این دریافت ذخیره شده است.\rآیا تاریخ تازه آغاز دریافت بعدی است؟\r«خیر» یعنی اصلاح همین دریافت.",
              u"This receipt is saved.\rDoes the new date begin the next one?\r\"No\" corrects this one.",
              u"تم حفظ هذا القبض.\rهل يبدأ التاريخ الجديد القبض التالي؟\r«لا» يعني تصحيح هذا القبض."};
    const qint64 document = CleanTextToInt64(call.value(QStringLiteral("Master.RasidNum")));
    if (document == 0 || call.state.FlagRunSanad || !call.window.UserAccess.CanInsert) return;
    const TZyQuery stored = companyRecords(sql(
        "Select Top 1 F27,SubjectCode,F31 From Documents Where RasidNum=%n And Bedehkar>0 Order By DocCode", document));
    if (stored.atEnd()) return;
    const Items names = dashItems(call.p2);
    const QString day = stored.text(0).trimmed(), into = stored.text(1).trimmed();
    const bool hasItsDay = day == call.value(names[1]).trimmed(), hasItsBox = into == call.value(names[2]).trimmed(),
               isOnlySeen = hasItsDay && hasItsBox;
    if (isOnlySeen && !isEarlierDays(call.state)) return;
    // A list of this month that was pasted below last month's is the next receipt by itself.
    const bool areAdded = hasOnlyNewPayers(call), areNextMonths = areAdded && paysAgain(call),
               isRepeated = call.state.isLookedAt && day < call.value(names[1]).trimmed() && !areNextMonths;
    if (!isRepeated && !areAdded) return;
    const QString text = paperName(stored.text(2).trimmed(), day, {}) + (isRepeated ? ofDay : question).text();
    const bool mayBeForgotten = isOnlySeen && call.state.isLookedAt && !paysAgain(call);
    if (!(mayBeForgotten ? confirm(text) : confirmUsual(text))) return;

    for (int row = call.grid().rowCount() - 1; row > 0 && !isRepeated; --row)
        if (call.state.receiptAsRead.contains(call.grid().rowId(row))) call.grid().DelRow(row);
    const qint64 last = CleanTextToInt64(
        companyRecords(sql("Select Max(F31) From Documents Where %c", recordCondition(call, call.p1))).text(0));
    becomeNewReceipt(call, int(last + 1));
    setValueOfAllRows(call, names[0], QString::number(last + 1));
    if (isOnlySeen) setValueOfAllRows(call, names[1], session().WorkingDate);
}

}  // namespace

extern const Commands entryNextReceiptCommands = {
    {"AskNextReceipt", In::Entry, "condition; value name of the number-of the date-of the cash account",
     "Asks before a save whether payers below those of a stored receipt are the next one's, if its date or cash account "
     "was changed, too, or if it is an older one that was only looked at",
     beginNextReceipt},
};
