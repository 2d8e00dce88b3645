/*
 * Decides which voucher receives a document. chooseVoucher tries the sources in a fixed order: the
 * number list for the document's kind, the general list, then the user or automatic numbering,
 * depending on an option. ControlSanad turns the choice into a number, checks that nobody else
 * holds that voucher, and gets the final number from NewSanad. Questions to the user go through
 * the object behind voucherQuestions(), so they can be answered without the window.
 */
#include "posting/vouchers/VoucherChoice.h"

#include "catalog/DocumentKinds.h"
#include "catalog/OwnQueries.h"
#include "posting/Refusal.h"
#include "posting/vouchers/FrmSelectSanad.h"
#include "posting/vouchers/VoucherHeader.h"
#include "posting/vouchers/VoucherHeaders.h"
#include "posting/vouchers/VoucherLocks.h"
#include "posting/vouchers/VoucherNumbers.h"
#include "posting/vouchers/VoucherPicker.h"
#include "session/Services.h"
#include "session/Session.h"
#include "toolkit/values/Texts.h"

#include <QApplication>

namespace {

constexpr Phrase noNumberForDate{
    u"کاربر محترم برای تاریخ فوق شماره سندی تعیین نشده است.لطفا شماره سند مربوط به این تاریخ را از مدیر درخواست نمائید.",
    u"No voucher number is assigned to this date. Please ask the administrator for one.",
    u"لم يحدد رقم قيد لهذا التاريخ. يرجى طلبه من المدير."},
    isFinal{u"امکان ذخیره برگه وجود ندارد.\rسند شماره %1قطعی شده است ",
            u"The document can't be saved.\rVoucher %1 is final.", u"لا يمكن حفظ المستند.\rالقيد رقم %1 نهائي."},
    inUse{
        u"امکان ذخیره سند وجود ندارد.\rکاربر دیگری در حال بررسی سند شماره %1 می باشد ، بعد از خـروج کاربر از سند، "
        u"مجدد اطلاعات را ذخیره نمائید.",
        u"The voucher can't be saved.\rAnother user is working on voucher %1. Save again when he has left it.",
        u"لا يمكن حفظ القيد.\rيعمل مستخدم آخر على القيد رقم %1. احفظ مرة أخرى بعد خروجه منه."};

// Condition for vouchers and lines that belong to no class; empty text and Null mean the same
// here.
const QString ledger = QStringLiteral("(AnbarColCode='' Or AnbarColCode Is Null)");

int showWindow(VoucherPicker& picker) {
    return TFrmSelectSanad(picker, QApplication::activeWindow()).exec();
}

VoucherChoice refused(const QString& message) {
    return {.outcome = VoucherChoice::RefusedOutcome, .refusal = message};
}

VoucherChoice askUser(const VoucherSeries& series, const QString& date, int sType, int aType) {
    return voucherQuestions()->askForVoucher(series, date, sType, aType);
}

// Table with assigned voucher numbers: `own`, or `general` if `own` has none; "": neither has any.
QString listWithNumbers(const QString& own, const QString& general) {
    // A list counts as soon as it has a row for any date or year. If the document's date isn't in
    // it, fromList refuses, and no other source is tried.
    const QString number = companyQuery().ExecSQLScaler(
        sql(u"Select Case When Exists(Select SanadNum From %i) Then 1 When Exists(Select SanadNum From %i) Then 2 "
            u"Else 0 End As List",
            own.isEmpty() ? general : own, general),
        QStringLiteral("List"));
    // Without an own list the general one is asked about in its place, so the answer 1 then means
    // the general list.
    return number == u"0" ? QString() : number == u"1" && !own.isEmpty() ? own : general;
}

// No number for the date is a refusal, a single one is taken without asking, and among several the
// user decides.
VoucherChoice fromList(const QString& list, const VoucherSeries& series, const QString& date, int sType, int aType) {
    const QStringList numbers = listedNumbers(list, series.year, date);
    if (numbers.isEmpty()) return refused(noNumberForDate);
    if (numbers.size() > 1) return askUser(series, date, sType, aType);
    return {.number = numbers[0].toInt(), .date = date};
}

// Highest number of the year that meets the condition; 0 if there is none.
int lastVoucher(const VoucherSeries& series, const QString& condition) {
    TZyQuery query = companyRecords(sql(u"Select Top 1 SanadNum From %i Where %c And %c Order By SanadNum Desc",
                                        series.headers, series.ofYear(), condition));
    return query.integer(u"SanadNum");
}

QString ofDay(const QString& date) {
    // With numbering by class, each class has its own vouchers for the day; otherwise only those
    // without a class count.
    const QString own = isOn(PostingOption::NumbersByClass) ? sql(u"AnbarColCode=%s", voucherClass()) : ledger;
    return sql(u"%c And SanadDate=%s", own, date);
}

// Number of the day's last voucher in a state that this user may change; 0: none. With `series.forOpening` only
// vouchers of openings are found, else none of them, since a carry-over writes them anew.
int lastOpenVoucherOf(const VoucherSeries& series, const QString& date) {
    // Kind of the voucher's first line: reading all, perhaps thousands, would take long.
    const QString kind =
        sql(u"(Select Top 1 IsNull(d.AType,0) From Documents d Where d.SanadYear=%i.SanadYear And "
            u"d.SanadNum=%i.SanadNum Order By d.SanadOrder)",
            series.headers, series.headers);
    // A voucher without lines has no kind. With `forOpening` it is taken for an opening, else for
    // kind 0, so that an empty voucher can still be used for an opening.
    return lastVoucher(series, sql(u"%c And Not %c And IsNull(%c,%n)%c%n", ofDay(date), ofClosedKinds(), kind,
                                   series.forOpening ? openingKind : 0, series.forOpening ? "=" : "<>", openingKind));
}

}  // namespace

VoucherChoice VoucherQuestions::askForVoucher(const VoucherSeries& series, const QString& date, int sType, int aType) {
    VoucherPicker picker(series, date, sType, aType);
    // The service, if one is set, replaces the window and must return the same codes. Code 3 can
    // come only from the service; the window's own codes for leaving and for no voucher both end
    // as Closed.
    switch (services().voucherDialog ? services().voucherDialog(picker) : showWindow(picker)) {
        case 1:
            return {.number = picker.sanadNum(), .date = picker.sanadDate()};
        case 3:
            return {.outcome = VoucherChoice::Aborted};
        default:
            return {.outcome = VoucherChoice::Closed};
    }
}

// Returns the pointer by reference, so a caller can put another object in its place. Nothing here
// deletes that object, so it must live as long as questions may be asked.
VoucherQuestions*& voucherQuestions() {
    static VoucherQuestions window;
    static VoucherQuestions* questions = &window;
    return questions;
}

// Unlike lastOpenVoucherOf, this also finds openings and vouchers that may no longer be changed.
int lastVoucherOf(const VoucherSeries& series, const QString& date) {
    return lastVoucher(series, ofDay(date));
}

// Returns share the list of their invoices: sales use SanadsList2 and purchases SanadsList1. An
// empty name means that the kind has no list of its own.
QString numberListOf(int sType, int aType) {
    if (sType != 1) return {};
    if (aType == saleKind || aType == saleReturnKind) return QStringLiteral("SanadsList2");
    if (aType == purchaseKind || aType == purchaseReturnKind) return QStringLiteral("SanadsList1");
    return {};
}

QStringList listedNumbers(const QString& list, const QString& year, const QString& date) {
    return companyQuery().ExecSQL(sql(u"Select SanadNum From %i Where AcTiveYear=%n And SanadDate=%s Order By SanadNum",
                                      list, year, date.trimmed()),
                                  QStringLiteral("SanadNum"));
}

int voucherLines(const QString& year, int number, bool ledgerOnly) {
    return companyQuery()
        .ExecSQLScaler(
            sql(u"Select Count(*) As Lines From Documents Where SanadYear=%n And SanadNum=%n", year, number) +
                (ledgerOnly ? QStringLiteral(" And ") + ledger : QString()),
            QStringLiteral("Lines"))
        .toInt();
}

// Continues the day's last open voucher where possible, else gives the next free number after the
// highest one.
int automaticVoucher(const QString& year, const QString& date, NumberingRules rules, bool forOpening) {
    const bool automatic = rules == NumberingRules::Automatic;
    const VoucherSeries vouchers{.year = year, .forOpening = forOpening};
    if (isOn(PostingOption::NumbersByClass)) {
        const int own = lastOpenVoucherOf(vouchers, date);
        // The new number follows the highest one that ofLedgerHeaders() admits, not the highest
        // one of the class.
        return own != 0 ? own : lastVoucher(vouchers, ofLedgerHeaders()) + 1;
    }
    const int last = lastVoucher(vouchers, ledger);
    if (const int open = lastOpenVoucherOf(vouchers, date); open != 0) {
        const int limit = numberOption("SanLines");
        // Without a setting the limit is 10: a voucher with 9 lines is continued, one with 10
        // makes way for a new number. Rules other than Automatic count only lines without a class.
        const bool full = voucherLines(year, open, !automatic) >= (limit == 0 ? 10 : limit);
        return full ? last + 1 : open;
    }
    const int first = automatic ? numberOption("SanadStart") : 0;
    // The start number applies only while the year has no such voucher. With a start of 500 the
    // first voucher is 500, but after a voucher 12 the next is 13.
    return last == 0 && first != 0 ? first : last + 1;
}

VoucherChoice chooseVoucher(const VoucherSeries& series, const QString& given, int sType, int aType) {
    const QString date = bookingDate(given);
    const QString ownList = numberListOf(sType, aType), general = QStringLiteral("SanadsList"),
                  offered = listWithNumbers(ownList, general);
    // The own list is empty for most kinds, and so is `offered` if no list has numbers; without
    // the first test the two would count as equal.
    if (!offered.isEmpty() && offered == ownList) {
        const VoucherChoice choice = fromList(ownList, series, date, sType, aType);
        // Only a chosen voucher with a number can be final. Other outcomes, such as a closed
        // window, pass through as they are.
        if (choice.outcome != VoucherChoice::Chosen || choice.number == 0 ||
            StateKind({.year = series.year}, choice.number))
            return choice;
        return refused(isFinal.text().arg(choice.number));
    }
    if (offered == general) return fromList(general, series, date, 0, 0);
    if (!isOn(PostingOption::AutomaticNumbers)) return askUser(series, date, 0, 0);
    // The number is left open here; ControlSanad works it out from the date.
    return {.automatic = true, .date = date};
}

// Returns the outcome and puts the voucher number into `sanadNum`, which is 0 for each outcome but
// Chosen. Refusals have been shown to the user by then, so callers needn't report them again; a
// closed or aborted question is passed on without a message.
int ControlSanad(const VoucherSeries& series, const QString& date, int sType, int aType, int& sanadNum) {
    const VoucherChoice choice = chooseVoucher(series, date, sType, aType);
    sanadNum = 0;
    if (choice.outcome == VoucherChoice::Chosen) {
        const int wanted = choice.automatic ? automaticVoucher(series.year, choice.date) : choice.number;
        // Number 0 stands for no existing voucher, so there is nothing that another user could
        // hold.
        if (wanted == 0 || !StateLock(series, wanted)) {
            sanadNum = NewSanad(series, wanted, choice.date);
            return VoucherChoice::Chosen;
        }
        ShowInfoBox(inUse.text().arg(wanted));
    } else if (choice.outcome != VoucherChoice::RefusedOutcome) {
        return choice.outcome;
    } else {
        ShowInfoBox(choice.refusal);
    }
    return VoucherChoice::RefusedOutcome;
}
