#include "posting/vouchers/VoucherHeaders.h"

#include "catalog/OwnQueries.h"
#include "posting/PostingOptions.h"
#include "posting/RecordItems.h"
#include "posting/StatementMirror.h"
#include "posting/vouchers/VoucherHeader.h"
#include "session/Session.h"
#include "toolkit/values/Dates.h"
#include "toolkit/values/Texts.h"

#include <algorithm>
#include <utility>

namespace {

const QString key = QStringLiteral("SanadNum");

bool isAnyOf(const QString& table, std::initializer_list<QStringView> names) {
    return std::any_of(names.begin(), names.end(),
                       [&table](QStringView name) { return table.compare(name, Qt::CaseInsensitive) == 0; });
}

// The first save stamps the creation, every later one the change.
void addStamps(const QString& table, const QString& condition, TDualList& header, const QString& time) {
    TZyQuery query = companyQuery();
    query.ExecSQL(
        sql(u"Select UserDate,UserTime From %i Where SanadNum=%n And %c", table, header.ByName(key), condition));
    const bool savedBefore = !(query.text(u"UserDate") + query.text(u"UserTime")).trimmed().isEmpty();
    const QString today = DateToCalendarText(QDate::currentDate());
    const QString user = QString::number(session().CurrentUserId);
    setItem(header, savedBefore ? QStringLiteral("UserEdit") : QStringLiteral("UserName"),
            session().CurrentUserFullName);
    setItem(header, savedBefore ? QStringLiteral("UserIdEdit") : QStringLiteral("UserId"), user, ftInteger);
    setItem(header, savedBefore ? QStringLiteral("DateEdit") : QStringLiteral("UserDate"), today);
    setItem(header, savedBefore ? QStringLiteral("TimeEdit") : QStringLiteral("UserTime"), time);
}

void addState(TDualList& header) {
    const int holder = isOn(PostingOption::Network) ? session().CurrentUserId : 0;
    setItem(header, QStringLiteral("UserLock"), QString::number(holder), ftInteger);
    setItem(header, QStringLiteral("SanadState"), QStringLiteral("SAVE"));
    setItem(header, QStringLiteral("SanadYearC"), session().ActiveYear);
    setItem(header, QStringLiteral("SanadNumC"), header.ByName(key));
}

bool update(const QString& table, const TDualList& header, const QString& condition, bool mirrored) {
    const int changed = companyQuery().proUpdate(session().CharsetText, table, header, key, condition);
    if (mirrored)
        mirrorStatement([&] { return TZyQuery::proUpdateWS(session().CharsetText, table, header, key, condition); });
    return changed > 0;
}

// Headers that have no running number yet continue it.
void numberNewHeaders() {
    TZyQuery query = companyQuery();
    if (query.ExecSQL(QStringLiteral("Select Top 1 SanadId From Sanads Where IsNull(SanadNumNew,0)=0")) == 0) return;
    query.RunSQL(
        QStringLiteral("Update Sanads Set SanadNumNew=(Select IsNull(Max(SanadNumNew),0)+1 From Sanads) "
                       "Where IsNull(SanadNumNew,0)=0"));
}

bool saveFromList(const QString& table, const QString& scope, TDualList& header, const QString& time, bool mirrored) {
    const QString year = sql(u"SanadYear=%n", session().ActiveYear);
    const bool ownTables = isAnyOf(table, {u"sanads", u"documents"});
    const QString condition = ownTables ? scope + QStringLiteral(" And ") + year : year;
    addStamps(table, scope + QStringLiteral(" And ") + year, header, time);
    addState(header);
    return update(table, header, condition, mirrored && ownTables);
}

}  // namespace

QString voucherClass() {
    return QStringLiteral("%1").arg(session().CurrentUserVoucherLevel, 3, 10, QLatin1Char('0'));
}

bool SaveSanad(const QString& table, int number, TFormMode mode, const QString& time) {
    TDualList header;
    header.AddItem(key, QString::number(number), ftInteger);
    if (isAnyOf(table, {u"sanads"}) && isOn(PostingOption::NumbersByClass))
        header.AddItem(QStringLiteral("AnbarColCode"), voucherClass());
    if (mode == FmNewMode)
        header.AddItem(QStringLiteral("SanadDate"), session().WorkingDate);
    else if (!postingState().PendingVoucherDate.isEmpty())
        header.AddItem(QStringLiteral("SanadDate"), std::exchange(postingState().PendingVoucherDate, {}));
    header.AddItem(QStringLiteral("SanadType"), QStringLiteral("1"), ftInteger);

    const QString scope = sql(u"SanadYear=%n And %c", session().ActiveYear, ofLedgerHeaders());
    addStamps(table, scope, header, time);
    addState(header);
    update(table, header, scope, true);
    numberNewHeaders();
    return true;
}

bool SaveSanad(const QString& table, TDualList& header, const QString& time) {
    return saveFromList(table, QStringLiteral("(AnbarColCode='' Or AnbarColCode Is Null)"), header, time, true);
}

bool SaveSanadMarkaz(const QString& table, const QString& store, TDualList& header, const QString& time) {
    return saveFromList(table, sql(u"AnbarColCode=%s", store), header, time, false);
}
