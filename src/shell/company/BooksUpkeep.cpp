// What happens to the books each time a company's start form opens: nulls repaired, old vouchers locked, locks of
// people who are gone released.
#include "catalog/DmHesab.h"
#include "catalog/DmLocal.h"
#include "catalog/FormInfo.h"
#include "catalog/Options.h"
#include "catalog/OwnQueries.h"
#include "catalog/menus/Menus.h"
#include "catalog/users/AtWork.h"
#include "forms/document/DocumentLocks.h"
#include "forms/document/ScannedUnits.h"
#include "posting/costing/ProductionCosts.h"
#include "posting/vouchers/VoucherRows.h"
#include "session/Markers.h"
#include "session/Services.h"
#include "session/Session.h"
#include "shell/company/MenuForm.h"
#include "toolkit/values/Dates.h"
#include "toolkit/values/Texts.h"

namespace {

constexpr Phrase noCurrency{u"%1 اشکال در کد حساب %2 ارز در سند ذخیره نشده است  ",
                            u"%1: no currency stored for account %2", u"%1: لم تحفظ العملة للحساب %2"};

bool isCurrencyEdition() {
    return session().StartFormName.contains(QLatin1String("afg"), Qt::CaseInsensitive);
}

// Solar, as the dates of the books are, whatever calendar the installation shows.
QString daysAgo(int days) {
    return dateText(shamsiDay(QDate::currentDate().addDays(-days)));
}

int daysOption(const char* name) {
    return int(CleanTextToInt64(ResolvePlaceholder(QLatin1String(name)).trimmed()));
}

// Vouchers whose amounts stand in no currency column: the totals per currency would miss them.
void findLinesWithoutCurrency() {
    QStringList none, missing;
    for (int i = 1; i <= 8; ++i) {
        none << QStringLiteral("ArzMabEx%1=0").arg(i);
        missing << QStringLiteral("ArzMabEx%1 IS NULL").arg(i);
    }
    const QString zero = none.join(QLatin1String(" AND "));
    const QStringList conditions{zero + QLatin1String(" AND Bestankarex<>0"),
                                 zero + QLatin1String(" AND Bedehkarex<>0"), missing.join(QLatin1String(" AND "))};
    TZyQuery lines = companyQuery();
    for (const QString& condition : conditions) {
        const int found = lines.ExecSQL(
            sql("select top 1 subjectcode,sanadnum from documents WHERE %c and len(subjectcode)>3", condition));
        if (found == 0) continue;
        ShowInfoBox(noCurrency.text().arg(lines.text(u"sanadnum"), lines.text(u"subjectcode")));
    }
}

void openFormsOfTheDay(const StartFormSettings& settings, bool allowed) {
    const QString today = daysAgo(0), user = QString::number(session().CurrentUserId);
    QStringList done = markerLines(Marker::DailyFormsDay);                // the day, and who has seen them
    const QString sender = QStringLiteral("ErsaleSMSMaliSimpleGrp1ard");  // opens at every start
    if (settings.Daily.names.first() == sender) openUnasked(sender);
    if (done.value(0).trimmed() != today)
        done = {today};
    else if (done.size() == 1 || done.contains(user))
        return;
    setMarker(Marker::DailyFormsDay, (done << user).join(u'\n'));
    companyQuery().RunSQL(sql("Update Dictionary Set DicValue=%s Where DicName='ChkRooz'", today));
    for (const DailyForms& forms : {settings.Daily, settings.DailyPay}) {
        if (!forms.isList && !allowed) continue;
        for (const QString& form : forms.names)
            if (form != sender) openUnasked(form);
    }
}

const QString queues[] = {"Saf", "SafF", "SafA", "SafS"};

void releaseTickets(const QString& ofUsers) {
    for (const QString& queue : queues) companyQuery().RunSQL(sql("Delete From %i Where %c", queue, ofUsers));
}

void releaseRecords(const QString& ofUsers) {
    for (const QString& table : lockedTables())
        companyQuery().RunSQL(sql("Update %i Set UserLock=0 Where %c", table, ofUsers));
}

// Several machines know of each other only who is marked as logged on.
void releaseByLogins() {
    const int user = session().CurrentUserId;
    releaseTickets(sql("UserCode=%n", user));
    if (mainQuery().ExecSQL(sql("Select U11 From Users Where U9=1 And U11<>%n", user)) > 0) return;
    releaseTickets("1=1");
    releaseRecords("UserLock<>0");
    ScannedUnits::releaseUnsaved("Select UserLock From Serial Where UserLock<>0");
}

// On a shared data folder it is certain whose program runs, whoever else works.
void releaseOfTheGone() {
    QStringList holders;
    for (const QString& queue : queues) holders << "Select UserCode From " + queue;
    for (const QString& table : lockedTables()) holders << sql("Select UserLock From %i Where UserLock<>0", table);
    for (const QString& holder : companyQuery().ExecSQL(holders.join(" Union "), "UserCode")) {
        if (isAtWork(holder.toInt())) continue;
        releaseTickets(sql("UserCode=%n", holder));
        releaseRecords(sql("UserLock=%n", holder));
    }
}

QString lastClosedDay(const char* option) {  // "": none
    const int days = daysOption(option);
    return days == 0 ? QString() : daysAgo(days);
}

struct ClosedRecords {
    const char *table, *state, *date;
    int closed;
    const char* stay;  // the states that age doesn't change: drafts may be out of balance
};

// Closes papers that have reached the age of the option. Papers that an earlier start closed, and that are younger than
// the age set now, get their former state back. A state that a person has given stays.
void closeByAge(const ClosedRecords& records, const QString& lastDay) {
    const auto& [table, state, date, closed, stay] = records;
    TZyQuery books = companyQuery();
    // Earlier programs didn't say what had closed a paper: those that age covers now count as closed by it.
    books.RunSQL(sql("Update %c Set KindBefore=Case When %c<=%s Then 0 End Where KindBefore=-1", table, date, lastDay));
    books.RunSQL(
        sql("Update %c Set KindBefore=Null Where KindBefore Is Not Null And IsNull(%c,0)<>%n", table, state, closed));
    // A bare date would make the server read all documents by their date in place of the few that have a KindBefore.
    books.RunSQL(sql("Update %c Set %c=KindBefore,KindBefore=Null Where KindBefore Is Not Null And IsNull(%c,'')>%s",
                     table, state, date, lastDay));
    if (lastDay.isEmpty()) return;
    books.RunSQL(sql("Update %c Set KindBefore=IsNull(%c,0),%c=%n Where %c<=%s And IsNull(%c,0) Not In (%c)", table,
                     state, state, closed, date, lastDay, state, stay));
}

}  // namespace

void repairBooks() {
    TZyQuery books = companyQuery();
    sqlserver::Transaction all(DmHesab().connection());
    books.RunSQL(QStringLiteral("update documents set notsum=0 where notsum is null"));
    books.RunSQL(QStringLiteral("update documents set F50=0 where (F50 is null) "));
    for (int i = 1; i <= 20; ++i) {  // the last three columns hold words
        books.RunSQL(QStringLiteral("Update material Set m%1=%2 where m%1 is null")
                         .arg(i)
                         .arg(i < 18 ? QStringLiteral("0") : QStringLiteral("''")));
    }
    if (isCurrencyEdition()) {
        books.RunSQL(
            QStringLiteral("Update Documents Set F28=exchangename where (Atype=0 and (stype=18 or stype=19 or "
                           "stype=20)) or (Atype=1 and stype=4) or (Atype=2 and stype=7) "));
        books.RunSQL(QStringLiteral(
            "Update Documents Set F29=exchangename where (Atype=1 and stype=213) or (Atype=2 and stype=214)"));
    }
    all.commit();
    ProductionCosts::followMarked();
    if (isCurrencyEdition()) findLinesWithoutCurrency();
}

void lockOldVouchers(int days) {
    // The menu's own number of days leaves the day itself open, those of the options close it.
    const QString lastDay = days != 0 ? daysAgo(days + 1) : lastClosedDay("[GHDAY]");
    closeByAge({"Sanads", "SanadKind", "SanadDate", 3, "1,3"}, lastDay);
    closeByAge({"Factor", "FactorKind", "FactorDate", 1, "1"}, lastClosedDay("[GHDAYFAC]"));
}

// Only on a shared data folder is it certain who has no document open in which they stand.
void releaseScannedUnits() {
    for (const QString& user :
         companyQuery().ExecSQL("Select Distinct UserLock From Serial Where UserLock<>0", "UserLock"))
        if (!isAtWork(user.toInt())) ScannedUnits::releaseUnsaved(user);
    const QStringList users = mainQuery().ExecSQL(QStringLiteral("Select U11 From Users"), "U11");
    if (std::ranges::none_of(users, [](const QString& user) { return isAtWork(user.toInt()); }))
        ScannedUnits::releaseLost();
}

void openUnasked(const QString& form) {
    if (isOpenToUser(form)) ShowObject(form);
}

void releaseStaleLocks() {
    if (!isSet(Marker::NetworkClient)) releaseScannedUnits();
    if (!optionIs(u"SoftwareKind", u"network")) return;
    isSet(Marker::NetworkClient) ? releaseByLogins() : releaseOfTheGone();
}

void loadCurrencies(const QString& currencyForm) {
    Session& now = session();
    now.MultiCurrency = false;
    if (currencyForm.isEmpty()) return;
    const bool hasBase = loadCurrencyNames();
    const bool english = now.BiDiModeText == QLatin1String("LeftToRight");
    if (!hasBase) openUnasked(english ? QStringLiteral("DefineArzSetupEng") : QStringLiteral("DefineArzSetup"));
    openUnasked(currencyForm);
}

void openDailyForms(const StartFormSettings& settings) {
    if (DmLocal().GetOption(QStringLiteral("ShowLstChk")).compare(QLatin1String("yes"), Qt::CaseInsensitive) != 0)
        return;
    const bool seen = ResolvePlaceholder(QStringLiteral("[AsnadSee]")).trimmed() != QLatin1String("False");
    if (!settings.Daily.names.isEmpty()) openFormsOfTheDay(settings, seen && !isSet(Marker::NoDailyForms));
}
