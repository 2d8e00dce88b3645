// Functions on the rows of the window's grid: going to one, finding the numbers that none holds, deleting the vouchers
// of the ticked ones.
#include "actions/Command.h"
#include "actions/engines/messages/Refusals.h"
#include "actions/engines/rows/Column.h"
#include "actions/engines/rows/KeepRows.h"
#include "actions/engines/rows/SortRows.h"
#include "actions/engines/rows/Ticks.h"
#include "catalog/DmHesab.h"
#include "dialogs/FindingsWindow.h"
#include "posting/StatementMirror.h"
#include "posting/vouchers/History.h"
#include "posting/vouchers/VoucherHeader.h"
#include "posting/vouchers/VoucherLocks.h"
#include "session/Services.h"
#include "session/Session.h"
#include "toolkit/values/Texts.h"

#include <set>

namespace {

// Moves the cursor to a row, lists the serial numbers missing from a range, and deletes the
// vouchers behind ticked rows. The first two ask for their numbers through askNumber and leave
// quietly when these make no sense. Deletion runs in a fixed order: right and question, collecting
// distinct vouchers from the grid, one transaction in the database, and then the removal of the
// rows. The grid is thus untouched when deleteVouchers refuses.
constexpr Phrase goToTitle{u"انتقال به ردیف دلخواه", u"Go to a row", u"الانتقال إلى سطر"},
    rowNumber{u"شماره ردیف", u"Row number", u"رقم السطر"},
    serialsTitle{u"کنترل شماره سریال های خالی", u"Check for missing serial numbers", u"فحص الأرقام التسلسلية الناقصة"},
    firstSerial{u"از شماره سریال", u"From serial number", u"من الرقم التسلسلي"},
    lastSerial{u"تا شماره سریال", u"To serial number", u"إلى الرقم التسلسلي"},
    missingSerials{u"شماره سریال های جا افتاده", u"Missing serial numbers", u"الأرقام التسلسلية الناقصة"},
    deleteQuestion{u"کاربر محترم، جهت حذف اسناد حسابداری آیا مطمئن هستید؟", u"Delete the ticked vouchers?",
                   u"هل تريد حذف القيود المحددة؟"},
    noneTicked{u"سندی جهت حذف انتخاب نشده است", u"No voucher is ticked", u"لم يحدد أي قيد للحذف"},
    voucherIsClosed{u"سند شماره %1 برای شما قابل تغییر نیست یا در دست کاربر دیگری است. چیزی حذف نشد.",
                    u"You may not change voucher %1, or another user has it open. Nothing was deleted.",
                    u"القيد رقم %1 مغلق لك أو لدى مستخدم آخر. لم يحذف شيء."},
    vouchersDeleted{u"%1 سند حذف شد", u"Vouchers deleted: %1", u"عدد القيود المحذوفة: %1"};

// Persian or Arabic digits are turned into Latin ones before the number is read. The functions
// below drop an answer of 0 or less, so there is no separate sign for a cancelled question.
qint64 askNumber(const QString& title, const QString& label) {
    return CleanTextToInt64(latinDigits(askValue(title, label).trimmed()));
}

void goToRow(Call& call) {
    const qint64 row = askNumber(goToTitle, rowNumber);
    // Row 0 can't be chosen. The limit is tested in 64 bits, before the cast to int could cut a
    // huge number down to a valid row.
    if (row > 0 && row < call.grid().rowCount()) call.grid().setCurrentRow(int(row));
}

void showMissingSerials(Call& call) {
    constexpr int mostLines = 100'000;  // a digit too many in the range must not fill the memory
    const qint64 from = askNumber(serialsTitle, firstSerial), to = askNumber(serialsTitle, lastSerial);
    // Equal ends are turned away too: a range needs at least two numbers.
    if (from <= 0 || from >= to) return;
    sortAsNamed(call);
    const Column serial = Column::byName(call.grid(), call.p1);
    std::set<qint64> held;
    for (const int row : call.grid().dataRows()) held.insert(CleanTextToInt64(serial.text(row)));
    QStringList missing;
    qint64 number = from;
    // The limit counts the missing numbers, not those looked at. From 5 to 9 with 5, 6 and 9 held,
    // it lists 7 and 8 and leaves number at 10. A number still within the range after the loop
    // means that the limit stopped it, and "…" marks the list as cut.
    for (; number <= to && missing.size() < mostLines; ++number)
        if (!held.contains(number)) missing += QString::number(number);
    if (number <= to) missing += QStringLiteral("…");
    if (!missing.isEmpty()) showFindings(missingSerials, missing);
}

using VoucherKeys = std::set<std::pair<QString, QString>>;  // year and number

// Deletes the vouchers. If one of them may not be deleted, it is answered, and none is deleted.
std::optional<QString> deleteVouchers(const VoucherKeys& vouchers) {
    // Nothing counts until commit: a refusal at the third voucher returns early and so gives up
    // the deletion of the first two.
    MirroredTransaction transaction(DmHesab().connection());
    for (const auto& [year, number] : vouchers) {
        const VoucherSeries ofYear{.year = year};
        // Checked voucher by voucher inside the transaction: a lock or a kind that this user may
        // not change stops the whole run and hands back the number for the message.
        if (StateLock(ofYear, number.toInt()) || !mayChange(readHeader(ofYear, number.toInt(), false).kind))
            return number;
        const QString voucher = sql("SanadYear=%n And SanadNum=%n", year, number),
                      header = "Delete From Sanads Where " + voucher;
        // The copy picks its rows by the same condition as the deletion, so it has to come first.
        copyToHistory("Documents", voucher, RowTarget::Company);
        DeleteDocument("Documents", voucher);
        DmHesab().connection().run(header);
        // The mirror gets the very text that was run on the company's connection, so both delete
        // the same header.
        mirrorStatement([&] { return header; });
    }
    transaction.commit();
    return std::nullopt;
}

void deleteTickedVouchers(Call& call) {
    if (!mayChange(call, Right::Delete) || !confirm(deleteQuestion)) return;
    GridTable& grid = call.grid();
    const Column number = Column::byName(grid, call.p2), year = Column::byName(grid, call.p3);
    const auto voucherOf = [&](int row) {
        // Without separators "1,204" and "1204" are one voucher. The set then holds it once,
        // however many of its rows are ticked.
        return std::pair(StripSeparators(year.text(row)), StripSeparators(number.text(row)));
    };
    VoucherKeys vouchers;
    // A ticked row without year or number names no voucher and is passed over.
    for (const int row : tickedRows(grid))
        if (!year.text(row).isEmpty() && !number.text(row).isEmpty()) vouchers.insert(voucherOf(row));
    if (vouchers.empty()) return ShowInfoBox(noneTicked);
    if (const auto closed = deleteVouchers(vouchers)) return refuse(call, {voucherIsClosed.text().arg(*closed)});
    // Goes by voucher, not by tick: unticked rows of a deleted voucher leave the grid as well. The
    // footer is calculated after that, from the rows that stay.
    keepRows(grid, [&](int row) { return !vouchers.contains(voucherOf(row)); });
    grid.CalCulateFooter();
    // Counts vouchers, so three ticked rows of one voucher report 1.
    ShowAlert(vouchersDeleted.text().arg(vouchers.size()));
}

}  // namespace

extern const Commands rowFunctions = {
    {"GoToRow", In::Library, "", "Asks for a row's number and goes there", goToRow},
    {"ShowSerialEmpty", In::Library, "column", "Asks for a range and lists its numbers that no row holds",
     showMissingSerials},
    {"DelSanadTik", In::Library, "; column of the voucher number; column of the year",
     "Asks, then deletes the vouchers of the ticked rows, and the rows", deleteTickedVouchers},
    {"SortingFactorID", In::Library, "", "Nothing", [](Call&) {}},
    {"ControlCondition", In::Library, "", "Nothing", [](Call&) {}},
    {"ControlFactorBaRizFactor", In::Library, "", "Nothing outside the lists", [](Call&) {}},
};
