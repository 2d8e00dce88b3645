/*
 * Finds a voucher number that the user can have, and reserves it by locking or creating its
 * header. takeVoucher() does the work: it settles the number, then the date, then the header,
 * within a transaction that the caller must have open. NewSanad() supplies this transaction
 * through take() and shows a refusal afterwards. NewSanadUnLock() searches downwards instead and
 * leaves missing headers missing.
 */
#include "posting/vouchers/VoucherNumbers.h"

#include "catalog/FiscalYear.h"
#include "catalog/OwnQueries.h"
#include "posting/StatementMirror.h"
#include "posting/vouchers/VoucherHeader.h"
#include "posting/vouchers/VoucherLocks.h"
#include "session/Services.h"
#include "session/Session.h"
#include "toolkit/values/Texts.h"

namespace {

constexpr Phrase beforeLast{u"تاریخ سند امکان ثبت به تاریخ گذشته ندارد", u"The voucher can't have an earlier date",
                            u"لا يمكن تسجيل القيد بتاريخ سابق"},
    afterToday{u"تاریخ سند امکان ثبت به تاریخ آینده ندارد", u"The voucher can't have a later date",
               u"لا يمكن تسجيل القيد بتاريخ لاحق"};

// Objection to a voucher's date; "": none. With the option DateCheck, only supervisors may book after the WorkingDate
// that the user has chosen. Before the latest voucher's date, others may book only openings.
QString dateRefusal(const VoucherSeries& series, const QString& date) {
    if (series.secondDatabase || session().CurrentUserSupervisor == 1 || !isOn(PostingOption::DateCheck)) return {};
    // With no lines yet, the latest date is empty and no date is earlier than it.
    const QString latest = series.query().ExecSQLScaler(
        sql("Select Top 1 SanadDate From Documents Where %c Order By SanadYear Desc,SanadDate Desc",
            series.ledgerOrStore()),
        QStringLiteral("SanadDate"));
    // Dates are compared as texts, which works because they start with the year and have zeros, as
    // in 1403/05/09. If the latest voucher is of 1403/05/10, that day is refused, while 1403/05/10
    // itself passes.
    if (date < latest && !series.forOpening) return beforeLast;
    if (date > session().WorkingDate) return afterToday;
    return {};
}

bool hasHeader(const VoucherSeries& series, int number) {
    return series.query().ExecSQL(
               sql(u"Select Top 1 SanadNum From %i Where %c", series.headers, series.ofHeader(number))) > 0;
}

bool isClosed(const VoucherSeries& series, int number) {
    // The state is checked for the ledger alone, so a store's voucher is never closed here.
    return !series.ofStore && !mayChange(readHeader(series, number, true).kind);
}

// Changes the date of a header without lines, which is now used for another voucher.
void changeDate(const VoucherSeries& series, int number, const QString& date) {
    series.query().RunSQL(sql(u"Update %i Set SanadDate=%s Where %c", series.headers, date, series.ofHeader(number)));
}

// Date that the general list of assigned numbers (SanadsList) has for the voucher number, else `date`.
QString listedDate(const VoucherSeries& series, int number, const QString& date) {
    if (series.secondDatabase) return date;
    const QString listed = series.query().ExecSQLScaler(
        sql(u"Select SanadDate From SanadsList Where AcTiveYear=%n And SanadNum=%n", series.year, number) +
            (series.ofStore ? QStringLiteral(" And ") + series.ledgerOrStore() : QString()),
        QStringLiteral("SanadDate"));
    return listed.isEmpty() ? date : listed;
}

bool createHeader(const VoucherSeries& series, int number, const QString& date) {
    // In network mode the header is created with the user as its holder, so no other user can take
    // the voucher between its creation and a separate lock.
    const bool network = !series.secondDatabase && series.inNetwork;
    const QString user = QString::number(network ? session().CurrentUserId : 0);
    TDualList header;
    header.AddItem(QStringLiteral("SanadYear"), series.year, ftInteger);
    header.AddItem(QStringLiteral("SanadNum"), QString::number(number), ftInteger);
    header.AddItem(QStringLiteral("SanadDate"), date);
    if (series.ofStore) header.AddItem(QStringLiteral("AnbarColCode"), series.store);
    header.AddItem(QStringLiteral("SanadYearC"), series.year);
    header.AddItem(QStringLiteral("SanadNumC"), QString::number(number));
    header.AddItem(QStringLiteral("SanadType"), QStringLiteral("1"), ftInteger);
    header.AddItem(QStringLiteral("UserId"), user, ftInteger);
    header.AddItem(QStringLiteral("UserName"), session().CurrentUserFullName);
    header.AddItem(QStringLiteral("UserLock"), user, ftInteger);
    header.AddItem(QStringLiteral("SanadState"), QStringLiteral("SAVE"));

    const QString key = QStringLiteral("SanadId");
    const int id = series.query().ProInsert(session().CharsetText, series.headers, header, key);
    if (id == 0) return false;
    if (network && !series.ofStore) {
        // The mirrored row gets the id that the insert has just returned, so that both carry the
        // same SanadId.
        header.AddItem(key, QString::number(id), ftInteger);
        mirrorStatement([&] {
            return TZyQuery::ProInsertWS(session().CharsetText, series.headers, header, QStringLiteral("GoId"));
        });
    }
    return true;
}

VoucherNumber take(const VoucherSeries& series, int number, const QString& date) {
    MirroredTransaction transaction(*series.query().connection());
    const VoucherNumber taken = takeVoucher(series, number, date);
    // Leaves without commit(), as the search may already have locked a voucher before its date was
    // refused.
    if (!taken.refusal.isEmpty()) return taken;
    transaction.commit();
    return taken;
}

}  // namespace

QString bookingDate(const QString& given) {
    return given.trimmed().isEmpty() ? session().WorkingDate : given;
}

int lastVoucherNumber(const VoucherSeries& series) {
    // Without any lines the maximum is null, which counts as 0, so the first voucher becomes
    // number 1.
    return int(CleanTextToInt64(series.query().ExecSQLScaler(
        sql(u"Select Max(SanadNum) As LastNum From %i Where %c", series.lines, series.ofLines()),
        QStringLiteral("LastNum"))));
}

VoucherNumber takeVoucher(const VoucherSeries& series, int number, const QString& date) {
    const bool isNext = number == 0;
    if (isNext) number = lastVoucherNumber(series) + 1;
    QString booked = bookingDate(date);
    bool exists = hasHeader(series, number);
    // In the second database an existing voucher is taken as it stands or not at all: no later
    // number is tried, and neither its date nor its state is checked.
    if (series.secondDatabase && exists) return {LockSanad(series, number, true) ? number : 0, {}, booked};
    // Goes up until a header can be locked or a number has none. If lines end at 12, number 13 is
    // closed and 14 is held by another user, the result is 15. Closed vouchers are skipped only if
    // the caller asked for the next number. This test comes before the lock, so that a skipped
    // voucher isn't left locked.
    while (exists && ((isNext && isClosed(series, number)) || !LockSanad(series, number, true)))
        exists = hasHeader(series, ++number);

    // For a new voucher the assigned date replaces the wanted one before the check, so it may be
    // refused as well. For an existing voucher the wanted date is checked, and the assigned one is
    // looked up afterwards.
    if (!exists) booked = listedDate(series, number, booked);
    if (const QString refusal = dateRefusal(series, booked); !refusal.isEmpty()) return {0, refusal};
    if (exists) booked = listedDate(series, number, booked);
    // A header found while looking for the next number is a leftover without lines, so it takes
    // the new date. A voucher wanted by number keeps its own.
    if (exists && isNext) changeDate(series, number, booked);
    if (!exists && !createHeader(series, number, booked)) return {};
    return {number, {}, booked};
}

int NewSanad(const VoucherSeries& series, int number, const QString& date) {
    const VoucherNumber taken = take(series, number, date);
    // take() has ended its transaction by now, so the open message box doesn't keep other users
    // waiting.
    if (!taken.refusal.isEmpty()) ShowInfoBox(taken.refusal);
    return taken.number;
}

int NewSanadUnLock(const VoucherSeries& series, int number) {
    // If 12 is the last number and another user holds it, 11 is tried next. The search also ends
    // at a number without a header, which is returned as it is.
    if (number == 0) number = lastVoucherNumber(series);
    while (hasHeader(series, number) && !LockSanad(series, number, true)) --number;
    return number;
}

bool isInFiscalYear(const QString& date) {
    const DayRange year = storedYear();
    // If either limit of the fiscal year isn't stored, the year at the start of the date decides.
    // Otherwise both limits belong to the year.
    if (year.from.isEmpty() || year.to.isEmpty()) return date.startsWith(session().ActiveYear);
    return date >= year.from && date <= year.to;
}

QString firstDayOfYear() {
    const QString day = storedYear().from;
    return day.isEmpty() ? session().ActiveYear + QStringLiteral("/01/01") : day;
}
