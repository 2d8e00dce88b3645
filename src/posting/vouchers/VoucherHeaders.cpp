/*
 * Completes a voucher's header after its lines are written. SaveSanad() collects the columns in
 * one list, to which addStamps() and addState() add theirs, then writes it to the company's
 * database and repeats the write through mirrorStatement(). Both helpers read the voucher number
 * back from the list, so it has to be added first. The stamps must be worked out before the
 * update, because they depend on what the header holds until then.
 */
#include "posting/vouchers/VoucherHeaders.h"

#include "catalog/OwnQueries.h"
#include "posting/RecordItems.h"
#include "posting/StatementMirror.h"
#include "session/Session.h"
#include "toolkit/values/Dates.h"
#include "toolkit/values/Texts.h"

namespace {

const QString headerKey = QStringLiteral("SanadNum");

// Notes user and time in a voucher's header: the first save tells who created the voucher, later ones who changed it
// last.
void addStamps(const QString& table, const QString& condition, TDualList& header, const QString& time) {
    TZyQuery query = companyRecords(
        sql(u"Select UserDate,UserTime From %i Where SanadNum=%n And %c", table, header.ByName(headerKey), condition));
    // createHeader() fills in UserName and UserId, but neither UserDate nor UserTime. A header
    // that was merely created therefore still counts as unsaved, and its first save writes the
    // creator's columns. Testing the user's name here instead would turn that save into a change.
    const bool savedBefore = !(query.text(u"UserDate") + query.text(u"UserTime")).trimmed().isEmpty();
    const QString today = DateToCalendarText(QDate::currentDate());
    const QString user = QString::number(session().CurrentUserId);
    setItem(header, savedBefore ? QStringLiteral("UserEdit") : QStringLiteral("UserName"),
            session().CurrentUserFullName);
    setItem(header, savedBefore ? QStringLiteral("UserIdEdit") : QStringLiteral("UserId"), user, ftInteger);
    setItem(header, savedBefore ? QStringLiteral("DateEdit") : QStringLiteral("UserDate"), today);
    setItem(header, savedBefore ? QStringLiteral("TimeEdit") : QStringLiteral("UserTime"), time);
}

void addState(const VoucherSeries& series, TDualList& header) {
    // 0 means that nobody holds the voucher. In network mode saving renews the user's hold.
    const int holder = series.inNetwork ? session().CurrentUserId : 0;
    setItem(header, QStringLiteral("UserLock"), QString::number(holder), ftInteger);
    setItem(header, QStringLiteral("SanadState"), QStringLiteral("SAVE"));
    setItem(header, QStringLiteral("SanadYearC"), series.year);
    setItem(header, QStringLiteral("SanadNumC"), header.ByName(headerKey));
}

// Gives the next running number (SanadNumNew) to voucher headers that have none. If several have none, all get the same
// number.
void numberNewHeaders() {
    // With 41 as the highest number the new header gets 42, and IsNull makes the count start at 1.
    companyQuery().RunSQL(
        QStringLiteral("Update Sanads Set SanadNumNew=(Select IsNull(Max(SanadNumNew),0)+1 From Sanads) "
                       "Where SanadNumNew=0 Or SanadNumNew Is Null"));
}

}  // namespace

QString voucherClass() {
    // Pads with zeros on the left, so level 2 gives "002".
    return QStringLiteral("%1").arg(session().CurrentUserVoucherLevel, 3, 10, QLatin1Char('0'));
}

void SaveSanad(const VoucherSeries& series, int number, TFormMode mode, const QString& time) {
    TDualList header;
    header.AddItem(headerKey, QString::number(number), ftInteger);
    // AnbarColCode holds the store's code in a store's header, so the class goes into headers of
    // the table Sanads alone.
    if (sameName(series.headers, u"Sanads") && isOn(PostingOption::NumbersByClass))
        header.AddItem(QStringLiteral("AnbarColCode"), voucherClass());
    if (mode == FmNewMode) header.AddItem(QStringLiteral("SanadDate"), session().WorkingDate);
    header.AddItem(QStringLiteral("SanadType"), QStringLiteral("1"), ftInteger);

    // Numbers begin anew each year and stores count for themselves, so the number alone would also
    // match headers of other years or stores.
    const QString scope = sql(u"%c And %c", series.ofYear(), ofLedgerHeaders()), &charset = session().CharsetText;
    addStamps(series.headers, scope, header, time);
    addState(series, header);
    companyQuery().proUpdate(charset, series.headers, header, headerKey, scope);
    mirrorStatement([&] { return TZyQuery::proUpdateWS(charset, series.headers, header, headerKey, scope); });
    numberNewHeaders();
}
