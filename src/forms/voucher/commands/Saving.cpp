// Saving, printing and deleting a voucher. The first fault is named and gets the cursor; only a note may be out of
// balance.
#include "actions/common/Printing.h"
#include "actions/engines/codes/CodeGate.h"
#include "actions/engines/messages/Refusals.h"
#include "actions/engines/messages/SharedPhrases.h"
#include "catalog/CurrencyNames.h"
#include "catalog/OwnQueries.h"
#include "forms/voucher/BalanceStrip.h"
#include "forms/voucher/VoucherCall.h"
#include "posting/PostingOptions.h"
#include "posting/vouchers/VoucherLocks.h"
#include "posting/vouchers/VoucherNumbers.h"
#include "session/Services.h"
#include "session/Session.h"
#include "toolkit/values/Dates.h"
#include "toolkit/values/Texts.h"

namespace {

constexpr Phrase isEmpty{u"«%1» وارد نشده است", u"\"%1\" is empty", u"«%1» فارغ"},
    badDate{u"تاریخ سند معتبر نیست", u"The voucher's date is not valid", u"تاريخ القيد غير صالح"},
    oneAmount{u"یکی از دو مبلغ بدهکار یا بستانکار را وارد کنید", u"Enter either a debit or a credit",
              u"أدخل مبلغا مدينا أو دائنا"},
    unknownCurrency{u"ارز «%1» در فهرست نرخ ارزها نیست", u"There is no currency \"%1\" in the list of rates",
                    u"العملة «%1» ليست في قائمة الأسعار"},
    onOtherSide{u"مبلغ ارزی در ستون مقابل است", u"The amount in the currency is on the other side",
                u"المبلغ بالعملة في الجانب الآخر"},
    negative{u"مبلغ نمی‌تواند منفی باشد", u"An amount can't be negative",
             u"لا يمكن أن يكون المبلغ سالبا"},
    tooLarge{u"مبلغ بیش از 15 رقم دارد", u"The amount has more than 15 digits", u"المبلغ يتجاوز 15 رقما"},
    noLines{u"سند هیچ سطری ندارد", u"The voucher has no lines", u"لا توجد أسطر في القيد"},
    unbalanced{u"%1. سند تراز نشده فقط با وضعیت «یادداشت» ذخیره می‌شود.",
               u"%1. A voucher that doesn't balance can only be saved as a draft.",
               u"%1. القيد غير المتوازن يُحفظ كمسودة فقط."},
    unknownState{u"وضعیت سند را از فهرست انتخاب کنید", u"Choose the state from its list", u"اختر الحالة من القائمة"},
    stateTooHigh{u"مجوز ثبت سند با این وضعیت را ندارید", u"You may not give a voucher this state",
                 u"ليس لديك صلاحية هذه الحالة"},
    makeFinal{u"سند قطعی دیگر قابل تغییر نیست. قطعی شود؟", u"A final voucher can't be changed again. Make it final?",
              u"لا يمكن تغيير القيد النهائي بعد ذلك. هل تجعله نهائيا؟"},
    makeFinalForOthers{
        u"سند قطعی را تنها مسئول سیستم می‌تواند تغییر دهد. قطعی شود؟",
        u"Only a supervisor can change a final voucher. Make it final?",
        u"لا يغير القيد النهائي بعد ذلك إلا المشرف. هل تجعله نهائيا؟"},
    giveUp{u"تغییرات سند ذخیره نشده است. بدون ذخیره رها شود؟",
           u"The changes to the voucher are not saved. Discard them?", u"لم تُحفظ تغييرات القيد. هل تريد تركها؟"},
    saved{u"سند %1 ذخیره شد", u"Voucher %1 was saved", u"تم حفظ القيد %1"},
    hasMoved{u"سند %1 از تاریخ %2 جابه‌جا شد", u"Voucher %1 has moved from %2",
             u"انتقل القيد %1 من %2"},
    countsBesides{
        u"صورت‌های مالی موجودی کالا را خودشان حساب می‌کنند؛ آنچه در 115 ثبت شود افزون بر آن به حساب می‌آید",
        u"The statements reckon with the stock themselves; what is booked on 115 counts besides",
        u"تحسب القوائم المالية المخزون بنفسها، وما يقيد على 115 يحسب زيادة عليه"},
    reallyDelete{u"سند %1 مورخ %2 حذف شود؟", u"Delete voucher %1 of %2?", u"هل تريد حذف القيد %1 بتاريخ %2؟"},
    deleted{u"سند %1 حذف شد", u"Voucher %1 was deleted", u"تم حذف القيد %1"};

constexpr double firstInexact = 1e15;  // the books keep 15 digits

using Fault = std::optional<Refusal>;

// Text that is empty or not a number gives 0.
int stateOf(const VoucherSheet& sheet) {
    return sheet.header().ItemByField(u"SanadKind").toInt();
}

// Gives the first empty field in the order of the columns. Spaces count as empty; columns marked
// IsNull may stay empty, and those without a field name are passed over.
Fault emptyField(const GridTable& table, int row) {
    for (int index = 0; index < table.columnCount(); ++index) {
        const TZyColumn& field = table.column(index);
        if (!field.IsNull && !field.FieldName.isEmpty() && table.cell(index, row).trimmed().isEmpty())
            return Refusal{isEmpty.text().arg(field.Title), field.FieldName, row};
    }
    return {};
}

// The order matters: the fiscal year is only asked about a date that can be read, and the right to
// a state only about a state that exists.
Fault headerFault(const VoucherSheet& sheet) {
    if (const Fault fault = emptyField(sheet.header(), 0)) return fault;
    const QString date = sheet.header().ItemByField(u"SanadDate");
    if (!readDateText(date) || !IsValidDateText(date)) return Refusal{badDate, "SanadDate"};
    if (!isInFiscalYear(date)) return Refusal{phrases::outsideYear.text().arg(session().ActiveYear), "SanadDate"};
    if (stateOf(sheet) < Temporary) return Refusal{unknownState, "SanadKind"};
    // Final goes by the user's level, which must be 1 or lower; the other states go by mayChange.
    const bool mayGive = stateOf(sheet) == Final ? session().CurrentUserVoucherLevel <= 1 : mayChange(stateOf(sheet));
    return mayGive ? Fault() : Refusal{stateTooHigh, "SanadKind"};
}

Fault codeFault(const VoucherSheet& sheet, const std::vector<int>& lines) {
    CodesToSave codes;
    // Empty codes are passed over here; whether a field may be empty is decided by emptyField.
    for (const int row : lines)
        for (const QString table : {"Subject", "SubjectFree", "SubjectFree2"})
            if (const QString field = table + "Code", code = sheet.text(field, row); !code.isEmpty())
                codes.push_back({.table = table,
                                 .code = code,
                                 .field = field,
                                 .row = row,
                                 .owner = sheet.form().chosenCodes.value({table, code})});
    // The callback tells whether the stored line already has this very code in this field. A line
    // without a DocCode isn't in the books yet, so it answers false without a query.
    return findRefusedCode(codes, [&](const CodeToSave& code) {
        const qint64 key = CleanTextToInt64(sheet.text(u"DocCode", code.row));
        return key != 0 && companyQuery().ExecSQL(sql("Select DocCode From Documents Where DocCode=%n And %i=%s", key,
                                                      code.field, code.code)) > 0;
    });
}

// A mistyped one would be a currency of its own, whose balance nothing ever settles. "euro" becomes the list's "Euro".
Fault currencyFault(const VoucherSheet& sheet, int row) {
    const int column = sheet.lines().fieldIndex(u"ExchangeName");
    const QString name = sheet.text(u"ExchangeName", row);
    // A missing or hidden column and an empty name are no fault, so vouchers without currencies
    // pass.
    if (column < 0 || !sheet.lines().column(column).Visible() || name.isEmpty()) return {};
    const QStringList listed = currenciesNamed(name);
    // Exactly one match is needed: no match and two matches are refused alike, since neither says
    // which currency is meant.
    if (listed.size() != 1) return Refusal{unknownCurrency.text().arg(name), "ExchangeName", row};
    // The check writes into the sheet here, so what is saved later has the list's spelling.
    if (listed[0] != name) sheet.lines().setCell(column, row, listed[0]);
    // Relies on lineFault having made sure that just one side is filled. With debit 0 and credit
    // 500 the line is a credit, so BedehkarEx must be zero; an amount there is refused.
    const QString other = sheet.amount(u"Bedehkar", row).isZero() ? "BedehkarEx" : "BestankarEx";
    if (!sheet.amount(other, row).isZero()) return Refusal{onOtherSide, other, row};
    return {};
}

Fault lineFault(const VoucherSheet& sheet, int row) {
    if (const Fault fault = emptyField(sheet.lines(), row)) return fault;
    // Each side is checked alone before the two are compared, so a negative amount is named as
    // such and not taken for a filled side.
    for (const QString side : {"Bedehkar", "Bestankar"}) {
        if (sheet.amount(side, row) < Amount()) return Refusal{negative, side, row};
        // 999,999,999,999,999 still passes; 1,000,000,000,000,000 has 16 digits and is refused.
        if (CleanTextToReal(sheet.text(side, row)) >= firstInexact) return Refusal{tooLarge, side, row};
    }
    // Equal answers mean both sides are empty or both are filled. 500 and 0 pass; 0 and 0 are
    // refused, and so are 500 and 500.
    if (sheet.amount(u"Bedehkar", row).isZero() == sheet.amount(u"Bestankar", row).isZero())
        return Refusal{oneAmount, "Bedehkar", row};
    return currencyFault(sheet, row);
}

Fault firstFault(const VoucherSheet& sheet) {
    if (const Fault fault = headerFault(sheet)) return fault;
    bool hasLines = false;
    std::vector<int> own;
    for (const int row : sheet.lines().dataRows()) {
        // Blank lines are passed over, so an empty line left at the end doesn't hold up the save.
        if (sheet.isBlank(row)) continue;
        hasLines = true;
        // Lines of documents count as lines, but their fields aren't checked: they can't be
        // corrected here.
        if (!sheet.isPosted(row)) own.push_back(row);
    }
    if (const Fault fault = codeFault(sheet, own)) return fault;
    for (const int row : own)
        if (const Fault fault = lineFault(sheet, row)) return fault;
    if (!hasLines) return Refusal{noLines, "SubjectCode", 1};
    if (sheet.difference().isZero() || stateOf(sheet) == Note) return {};
    // The difference belongs to no single field, so the refusal names none.
    return Refusal{unbalanced.text().arg(differenceText(sheet.difference()))};
}

// The closing stock into purchases or the result of the year, where papers tell the stock.
bool countsStockTwice(const VoucherSheet& sheet) {
    // One line is enough for each flag, and they may be set by different lines: one on 115 and one
    // on an account beginning with 6 give true. Posted lines don't count. An empty account is
    // tested before its first character is read.
    bool movesStock = false, movesResult = false;
    for (const int row : sheet.lines().dataRows()) {
        if (sheet.isPosted(row)) continue;
        const QString account = sheet.text(u"SubjectCode", row);
        movesStock |= account.startsWith(u"115");
        movesResult |= account.startsWith(u"952") || (!account.isEmpty() && QStringLiteral("678").contains(account[0]));
    }
    // The query comes last and runs only when the lines themselves give cause for it.
    return movesStock && movesResult && !sheet.closesYear() &&
           companyQuery().ExecSQL(sql("Select Top 1 FacCode From FactorRow Where SanadYear=%n And FCountSign>0",
                                      session().ActiveYear)) > 0;
}

// What he may not have meant: told in passing, behind the save.
QStringList surprisesIn(const VoucherSheet& sheet) {
    // Must be called before the voucher is written and opened again, because the stored date is
    // then the new one and the move can't be seen any more.
    QStringList surprises;
    const QString before = sheet.storedDate(), date = sheet.header().ItemByField(u"SanadDate");
    if (!before.isEmpty() && before != date) surprises << hasMoved.text().arg(sheet.number()).arg(before);
    if (countsStockTwice(sheet)) surprises << countsBesides;
    return surprises;
}

void removeVoucher(VoucherCall& call) {
    const int number = call.sheet.number();
    // A voucher never saved has nothing to delete. It is given up through the command for a new
    // one, which asks about unsaved changes.
    if (number == 0) return void(call.run("NewSanad"));
    // The date comes from the books, since the one on the sheet may have been changed without
    // saving. Both texts are made now because startNew replaces what they are read from.
    const QString date = readVoucherHeader(number).text(u"SanadDate"),
                  wasFinal = call.sheet.storedState() == Final ? itWasFinal.text() : QString();
    if (!mayChange(call, Right::Delete) || !confirm(reallyDelete.text().arg(number).arg(date))) return;
    try {
        deleteVoucher(number, call.sheet.version());
    } catch (const VoucherRefused& refused) {
        // After a refusal the sheet stays as it was, unsaved changes included.
        return refuse(call, {refused.reason});
    }
    call.sheet.startNew();
    ShowAlert(deleted.text().arg(number) + wasFinal);
}

}  // namespace

// The common gate for commands that change the voucher. A voucher without a number needs the right
// to insert, one with a number the right to edit. An empty whyReadOnly means it can be written to;
// otherwise its text is the refusal.
bool mayEdit(VoucherCall& call) {
    if (!mayChange(call, call.sheet.number() == 0 ? Right::Insert : Right::Edit)) return false;
    if (!call.sheet.whyReadOnly().isEmpty()) refuse(call, {call.sheet.whyReadOnly()});
    return call.sheet.whyReadOnly().isEmpty();
}

// True means the voucher is in the books and was read back from them, which showDocument relies
// on. An existing voucher without changes is checked, read anew and reported as saved, but not
// written. Each false leaves what was typed on the sheet.
bool saveVoucher(VoucherCall& call) {
    VoucherSheet& sheet = call.sheet;
    if (!mayEdit(call)) return false;
    if (const Fault fault = firstFault(sheet)) {
        refuse(call, *fault);
        return false;
    }
    // Asked only on the way to Final; saving a voucher that was already final doesn't ask again.
    // The question comes after the checks, so nobody confirms a voucher that is then refused for a
    // fault.
    if (stateOf(sheet) == Final && sheet.storedState() != Final &&
        !confirm(isOn(PostingOption::SupervisorRights) ? makeFinalForOthers : makeFinal))
        return false;
    try {
        // Everything up to the write is read from the sheet as it was: open replaces the rows, the
        // cursor, the stored state and the stored date.
        const int row = sheet.lines().currentRow(), col = sheet.lines().currentCol();
        const bool isInNewLine = row > 1 && sheet.isBlank(row);
        const bool isWritten = sheet.number() == 0 || sheet.isChanged();
        const bool wasFinal = isWritten && sheet.storedState() == Final;
        const QStringList surprises = isWritten ? surprisesIn(sheet) : QStringList();
        const int number = isWritten ? writeVoucher(sheet.draft()) : sheet.number();
        // No number means nothing was written, so the sheet isn't read anew and no success is
        // told.
        if (number == 0) return false;
        // If the voucher can't be opened after the write, the window goes on with a new one, and
        // the save still counts as done.
        if (!sheet.open(number)) sheet.startNew();
        // Where the cursor was, and in a new line again: what is typed next must replace none.
        if (isInNewLine && row == sheet.lines().rowCount() && !sheet.lines().Readonly) sheet.insertLine(row);
        // Reading anew can leave fewer rows, as blank lines may be gone, so the row is held to the
        // last one. A new line starts in its first column, an old one keeps its column.
        sheet.lines().placeCursor(isInNewLine ? 1 : col, std::min(row, sheet.lines().rowCount() - 1));
        ShowAlert(saved.text().arg(number) + (wasFinal ? itWasFinal.text() : QString()));
        // Told only now, because they are remarks on a save that has worked and don't stop it.
        for (const QString& surprise : surprises) ShowAlert(surprise);
        call.view.showDone(saved.text().arg(number));
        return true;
    } catch (const VoucherRefused& refused) {
        // The refusal speaks of lines not yet on the sheet, so they are fetched before it is
        // shown.
        if (refused.hasUnseenLines) sheet.readDocumentsAgain();
        refuse(call, {refused.reason, refused.field});
        return false;
    }
}

// True without a question when nothing has changed. Callers must ask before they load or empty the
// sheet, because forgetTakenLines compares the sheet with the books. After a save it isn't needed:
// lines taken out are then gone from the books, and their copies may be pasted elsewhere.
bool mayLeave(VoucherCall& call) {
    if (!call.sheet.isChanged()) return true;
    const bool leaves = confirm(giveUp);
    if (leaves) forgetTakenLines(call.sheet);
    return leaves;
}

namespace {

// A paper tells of what is in the books.
void printVoucher(VoucherCall& call) {
    // Changes are neither saved nor dropped here; the user is told and has to save first.
    if (call.sheet.isChanged()) return sayNotSaved();
    printWindow(call, {.source = PrintSource::GridAndPanels});
}

}  // namespace

extern const Commands voucherSavingCommands = {
    {"Print", In::Voucher, "layout; print", "Previews the saved voucher; with \"print\" prints at once", printVoucher},
    {"SaveSanad", In::Voucher, "", "Checks and saves the voucher; the result is its number",
     [](VoucherCall& call) {
         // The number is read after the save, when a new voucher has been given one. A failed save
         // sets no result and calls stop instead.
         if (saveVoucher(call))
             call.result = QString::number(call.sheet.number());
         else
             call.stop();
     }},
    {"DelSanad", In::Voucher, "", "Deletes the voucher after a question, unless it holds lines of documents",
     removeVoucher},
};
