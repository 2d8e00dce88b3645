#include "posting/vouchers/VoucherNumbers.h"

#include "catalog/OwnQueries.h"
#include "posting/PostingOptions.h"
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

QString bookingDate() {
    const QString& date = postingState().PostingDate;
    return date.trimmed().isEmpty() ? session().WorkingDate : date;
}

QString ledgerOrStore(const VoucherSeries& series) {
    if (series.ofStore) return sql(u"AnbarColCode=%s", series.store);
    return QStringLiteral("(AnbarColCode='' Or AnbarColCode Is Null)");
}

// Users without supervisor rights book between the latest voucher date and today.
QString dateRefusal(const VoucherSeries& series) {
    if (series.secondDatabase || session().CurrentUserSupervisor == 1 || !isOn(PostingOption::DateCheck)) return {};
    const QString latest = series.query().ExecSQLScaler(
        QStringLiteral("Select Max(SanadDate) As LastDate From Documents Where ") + ledgerOrStore(series),
        QStringLiteral("LastDate"));
    const QString date = bookingDate();
    if (date < latest && !series.forOpening) return beforeLast;
    if (date > session().WorkingDate) return afterToday;
    return {};
}

QString ofHeaders(const VoucherSeries& series) {
    return sql(u"SanadYear=%n And %c", session().ActiveYear,
               series.ofStore ? ledgerOrStore(series) : ofLedgerHeaders());
}

bool hasHeader(const VoucherSeries& series, int number) {
    return series.query().ExistRecord(series.headers, QStringLiteral("SanadNum"), QString::number(number),
                                      ofHeaders(series));
}

bool isClosed(const VoucherSeries& series, int number) {
    return !series.ofStore && !mayChange(readHeader(series.headers, number, true).kind);
}

// A header that lost its lines, or never had any, still has the date of then.
void changeDate(const VoucherSeries& series, int number) {
    series.query().RunSQL(sql(u"Update %i Set SanadDate=%s Where SanadNum=%n And %c", series.headers, bookingDate(),
                              number, ofHeaders(series)));
}

// An administrator may have given the number a date of its own.
void adoptListedDate(const VoucherSeries& series, int number) {
    if (series.secondDatabase) return;
    const QString date = series.query().ExecSQLScaler(
        sql(u"Select SanadDate From SanadsList Where AcTiveYear=%n And SanadNum=%n", session().ActiveYear, number) +
            (series.ofStore ? QStringLiteral(" And ") + ledgerOrStore(series) : QString()),
        QStringLiteral("SanadDate"));
    if (!date.isEmpty()) postingState().PostingDate = date;
}

bool createHeader(const VoucherSeries& series, int number) {
    const bool network = !series.secondDatabase && isOn(PostingOption::Network);
    const QString user = QString::number(network ? session().CurrentUserId : 0);
    TDualList header;
    header.AddItem(QStringLiteral("SanadYear"), session().ActiveYear, ftInteger);
    header.AddItem(QStringLiteral("SanadNum"), QString::number(number), ftInteger);
    header.AddItem(QStringLiteral("SanadDate"), bookingDate());
    if (series.ofStore) header.AddItem(QStringLiteral("AnbarColCode"), series.store);
    header.AddItem(QStringLiteral("SanadYearC"), session().ActiveYear);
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
        header.AddItem(key, QString::number(id), ftInteger);
        mirrorStatement([&] {
            return TZyQuery::ProInsertWS(session().CharsetText, series.headers, header, QStringLiteral("GoId"));
        });
    }
    return true;
}

VoucherNumber take(const VoucherSeries& series, int number) {
    MirrorBatch copies;
    sqlserver::Transaction transaction(*series.query().connection());
    const VoucherNumber taken = takeVoucher(series, number);
    if (!taken.refusal.isEmpty()) return taken;
    transaction.commit();
    copies.send();
    return taken;
}

TZyQuery fiscalYear() {
    return companyRecords(sql(u"Select AzTarikh,TaTarikh From [Year] Where YearNum=%n", session().ActiveYear));
}

int takenOrRefused(const VoucherNumber& taken) {
    if (!taken.refusal.isEmpty()) ShowInfoBox(taken.refusal);
    return taken.number;
}

}  // namespace

TZyQuery VoucherSeries::query() const {
    return booksQuery(secondDatabase);
}

QString VoucherSeries::condition() const {
    return sql(u"SanadYear=%n", session().ActiveYear) +
           (ofStore ? QStringLiteral(" And ") + ledgerOrStore(*this) : QString());
}

int lastVoucherNumber(const VoucherSeries& series) {
    return int(CleanTextToInt64(series.query().ExecSQLScaler(
        sql(u"Select Max(SanadNum) As LastNum From %i Where ", postingState().CurrentDocumentTable) +
            series.condition(),
        QStringLiteral("LastNum"))));
}

VoucherNumber takeVoucher(const VoucherSeries& series, int number) {
    const bool isNext = number == 0;
    if (isNext) number = lastVoucherNumber(series) + 1;
    bool exists = hasHeader(series, number);
    if (series.secondDatabase && exists) return {LockSanad(series.headers, number, true) ? number : 0, {}};
    while (exists && ((isNext && isClosed(series, number)) || !LockSanad(series.headers, number, true, series.store)))
        exists = hasHeader(series, ++number);

    if (!exists) adoptListedDate(series, number);
    if (const QString refusal = dateRefusal(series); !refusal.isEmpty()) return {0, refusal};
    if (exists) adoptListedDate(series, number);
    if (exists && isNext) changeDate(series, number);
    if (!exists && !createHeader(series, number)) return {};
    return {number, {}};
}

int NewSanad(const QString& table, int number) {
    return takenOrRefused(take({.headers = table}, number));
}

int NewSanadMarkaz(const QString& table, int number, const QString& store) {
    return takenOrRefused(take({.headers = table, .store = store, .ofStore = true}, number));
}

int NewSanadNew(const QString& table, int number) {
    return takenOrRefused(take({.headers = table, .secondDatabase = true}, number));
}

int NewSanadUnLock(const QString& table, int number) {
    const VoucherSeries series{.headers = table};
    if (number == 0) number = lastVoucherNumber(series);
    while (hasHeader(series, number) && !LockSanad(table, number, true)) --number;
    adoptListedDate(series, number);
    return number;
}

bool isInFiscalYear(const QString& date) {
    const TZyQuery year = fiscalYear();
    if (year.text(u"AzTarikh").isEmpty() || year.text(u"TaTarikh").isEmpty())
        return date.startsWith(session().ActiveYear);
    return date >= year.text(u"AzTarikh") && date <= year.text(u"TaTarikh");
}

QString firstDayOfYear() {
    const QString day = fiscalYear().text(u"AzTarikh");
    return day.isEmpty() ? session().ActiveYear + QStringLiteral("/01/01") : day;
}
