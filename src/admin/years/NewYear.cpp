#include "admin/years/NewYear.h"

#include "admin/tables/TableCopy.h"
#include "admin/update/BooksUpdate.h"
#include "admin/years/AskingWork.h"
#include "admin/years/CarriedCodes.h"
#include "admin/years/CarriedDocuments.h"
#include "admin/years/CarriedLoans.h"
#include "admin/years/CarriedRegister.h"
#include "admin/years/CarriedTrades.h"
#include "admin/years/CarryOver.h"
#include "admin/years/Checksum.h"
#include "admin/years/ClosingVouchers.h"
#include "admin/years/OldYear.h"
#include "catalog/DmHesab.h"
#include "catalog/DmLocal.h"
#include "catalog/DocumentKinds.h"
#include "catalog/FormInfo.h"
#include "catalog/ListedName.h"
#include "catalog/OwnQueries.h"
#include "catalog/formulas/Scripts.h"
#include "session/Services.h"
#include "session/Session.h"
#include "sqlserver/remote/ArabicLetters.h"
#include "toolkit/values/Dates.h"
#include "toolkit/values/Texts.h"

#include <QScopedValueRollback>

#include <ranges>

namespace {

constexpr Phrase notItsYear{u"بانک اطلاعاتی %1 سال بعدِ این دفاتر نیست.",
                            u"The database %1 is not the next year of these books.",
                            u"قاعدة البيانات %1 ليست السنة التالية لهذه الدفاتر."},
    noStore{u"%1 فاکتور %2 فاقد انبار است\nمشکل را حل نموده و مجدد سال مالی ایجاد نمایید",
            u"Invoice %1 (%2) has no store.\nCorrect it and open the year again.",
            u"الفاتورة %1 (%2) بلا مخزن.\nصححها وافتح السنة من جديد."},
    noAccounts{u"CarryOpening به حساب موجودی و حساب سود نیاز دارد.",
               u"CarryOpening needs the accounts of the stock and of the result.",
               u"يحتاج CarryOpening إلى حساب المخزون وحساب النتيجة."},
    copying{u" انتقال اطلاعات", u"Copying", u"نقل البيانات"};

// Deletes all rows of documents, and the stored costs of items. The trigger for deleted rows is off meanwhile, since it
// would update costs that go anyway.
void emptyInvoiceRows(sqlserver::Connection& books) {
    sqlserver::Transaction transaction(books);
    books.run(
        "ALTER TABLE FactorRow DISABLE TRIGGER flagchangeDEl Delete From FactorRow Delete From TmpRep "
        "ALTER TABLE FactorRow ENABLE TRIGGER flagchangeDEl");
    transaction.commit();
}

void emptyTable(const NextYear& next, const QString& table) {
    if (sameName(table, u"FactorRow")) return emptyInvoiceRows(next.books);
    const bool isHistory = sameName(table, u"AllDocuments") || sameName(table, u"AllDocumentsM");
    const bool inMain = isHistory && !session().CompanyHasAllTables;
    (inMain ? DmLocal().connection() : next.books).run(sql("Delete From %i", table));
}

void copyAllRows(const NextYear& next, const QString& table) {
    copyTable(DmHesab().connection(), next.books, {.table = table, .deleted = "1=2", .keepsKeys = false});
}

// The same day in the new year, for production periods. The last day of a month stays the last, whatever the month's
// length.
QString inNewYear(const NextYear& next, const QString& date) {
    std::optional<CalendarDay> day = readDateText(date);
    if (!day || !isValidDay(calendarOf(day->year), *day)) return date;
    const auto lastDay = [&] { return daysInMonth(calendarOf(day->year), day->year, day->month); };
    const bool endsMonth = day->day == lastDay();
    day->year += next.year.toInt() - session().ActiveYear.toInt();
    if (endsMonth || day->day > lastDay()) day->day = lastDay();
    return dateText(*day);
}

void copyRowsOfYear(const NextYear& next, const QString& table) {
    TZyQuery from = companyQuery(), to(&next.books);
    const WaitBoxGuard waiting(from.ExecSQL(sql("Select * From %i Where SanadYear=%n", table, session().ActiveYear)) +
                               1);
    to.ExecSQL(sql("Select * From %i Where 1=2", table));
    sqlserver::Transaction transaction(next.books);
    for (; !from.atEnd(); from.next()) {
        to.append();
        for (int field = 0; field < from.fieldCount(); ++field) {
            const QString name = from.fieldName(field);
            if (!to.hasField(name) || !to.canModify(name) || from.isNull(name)) continue;
            const bool isPeriod = sameName(name, u"TolidStart") || sameName(name, u"TolidEnd");
            to.setField(name, sameName(name, u"SanadYear") ? next.year
                              : isPeriod                   ? inNewYear(next, from.text(field))
                                                           : from.text(field));
        }
        to.post();
        SetWaitDProgressText(from.recNo(), copying);
    }
    transaction.commit();
}

void copyNewCodes(const NextYear& next, const QString& table) {
    CarriedCodes(next).copyNew(table);
}

void showForEachStore(const NextYear&, const QString& definition) {
    TZyQuery rows = companyQuery();
    if (rows.ExecSQL(
            sql("Select Top 1 FactorNum, ATypeText From FactorRow Where AnbarColCode In ('','0') And AType In (%n,%n)",
                saleKind, purchaseKind)))
        ShowInfoBox(noStore.text().arg(rows.text(0), rows.text(1)));
    for (rows.ExecSQL("Select AnbarColCode, AnbarColName From AnbarCol Order By AnbarColCode"); !rows.atEnd();
         rows.next()) {
        for (const QString name : {"AnbarColCode", "AnbarColName"}) {
            if (!GlobalVariables().ItemByName(name)) GlobalVariables().AddItem(name, QString());
            GlobalVariables().ItemByName(name)->Value = rows.text(name);
        }
        ShowObject(definition);
    }
}

CarryRules carryRules(const QString& value) {
    const QString accounts = QString(value).remove(u' ');
    CarryRules rules{accounts.section(u';', 0, 0), accounts.section(u';', 1, 1),
                     accounts.section(u';', 2, 2).split(u',', Qt::SkipEmptyParts), accounts.section(u';', 3, 3)};
    if (rules.stockAccount.isEmpty() || rules.resultAccount.isEmpty())
        throw sqlserver::Error(sqlserver::ErrorKind::Raised, noAccounts.text());
    return rules;
}

void carry(const NextYear& next, const QString& value) {
    carryOpening(next, carryRules(value));
    carryAgents(next);
    carryRegisters(next);
}

// Whether a step also renews a year that exists. ForGoods: it does, but has nothing to do if the old year's goods are
// as they were.
enum class Renews { Nothing, Always, ForGoods, InWindows };

struct Step {
    QStringView name;
    void (*run)(const NextYear&, const QString&);
    Renews renews = Renews::Nothing;
};

const Step steps[] = {
    {u"EmptyTable", emptyTable},
    {u"CopyTable", copyAllRows},
    {u"CopyTableYear", copyRowsOfYear},
    {u"CopyNewCodes", copyNewCodes, Renews::Always},
    {u"CarryOpening", carry, Renews::Always},
    {u"CarryLoans", carryLoans, Renews::Always},
    {u"CarryOrders", carryOrders, Renews::ForGoods},
    {u"CarryPlans", carryPlans, Renews::Always},
    {u"CarryDebts", carryDebts, Renews::Always},
    {u"CarryNotes", carryNotes, Renews::ForGoods},
    {u"CarryConsignments", carryConsignments, Renews::Always},
    {u"CarryPieces", carryPieces, Renews::ForGoods},
    {u"CarryInvoices", carryInvoices, Renews::Always},
    {u"CarryLeave", carryLeave, Renews::Always},
    {u"adcanbar", showForEachStore, Renews::InWindows},
    {u"showobject", [](const NextYear&, const QString& definition) { ShowObject(definition); }, Renews::InWindows},
};

template <class Condition>
bool hasStep(const QString& script, Condition&& isWanted) {
    return std::ranges::any_of(SplitAssignments(script), [&](const ScriptStep& line) {
        return std::ranges::any_of(
            steps, [&](const Step& step) { return sameName(line.name.trimmed(), step.name) && isWanted(step); });
    });
}

bool carriesOpening(const QString& script) {
    return hasStep(script, [](const Step& step) { return step.run == carry; });
}

bool opensWindows(const QString& script) {
    return hasStep(script, [](const Step& step) { return step.renews == Renews::InWindows; });
}

// Last day of a fiscal year. A year that opens on the first day of a month has twelve months. A year that opens within
// a month ends with the calendar's year.
QString lastDay(Calendar calendar, const QString& opening) {
    const CalendarDay first = readDateText(opening).value_or(CalendarDay{});
    const bool endsWithCalendar = first.day != 1 || first.month == 1;
    const int year = endsWithCalendar ? first.year : first.year + 1, month = endsWithCalendar ? 12 : first.month - 1;
    return dateText({year, month, daysInMonth(calendar, year, month)});
}

void prepareYear(const NextYear& next, const QString& periodCodes) {
    sqlserver::Transaction transaction(next.books);
    for (const QString& code : periodCodes.split(u'-'))
        if (!code.trimmed().isEmpty())
            next.books.run(sql("Delete From Documents Where SanadYear=%n And AvalDoreh=%s", next.year, code.trimmed()));
    nameLastYear(next.books, DmHesab().ServerDatabase);
    // Advances that go back in the new year take the VAT of the old one with them.
    noteInBooks(next.books, "LastVatPercent", DmHesab().DicValue("VatPercent"));
    transaction.commit();
}

void noteFirstDay(const NextYear& next) {
    const int year = next.year.toInt();
    sqlserver::Transaction transaction(next.books);
    noteInBooks(next.books, "NewDate", next.date);
    if (next.books.select(sql("Select YearNum From [Year] Where YearNum=%n", year)).rowCount() == 0)
        next.books.run(sql("Insert Into [Year](YearNum,AzTarikh,TaTarikh) Values(%n,%s,%s)", year, next.date,
                           lastDay(calendarOf(year), next.date)));
    transaction.commit();
}

void runScript(const YearOpening& opening, bool whole) {
    const auto books = DmLocal().server().connect(opening.books.database);
    const NextYear next{*books, opening.books.year, opening.date, opening.bySelf};
    // The old year is read before the steps run: its opening may lack papers that are saved meanwhile.
    const OldYear old = oldYearIn(DmHesab().connection(), session().ActiveYear);
    const OldYear carried = carriedFrom(*books).value_or(OldYear());
    if (opening.bySelf && carried.holdsTheSame(old)) return;  // another program was quicker
    const auto isDue = [&](const Step& step) {
        return whole || (step.renews != Renews::Nothing &&
                         !(step.renews == Renews::ForGoods && opening.bySelf && carried.goods == old.goods));
    };
    const QScopedValueRollback newYear(session().NewYearValue, opening.books.year);
    const QScopedValueRollback date(session().WorkingDate, opening.date),
        startDate(session().StartWorkingDate, opening.date);
    DmHesab().openNewDataBase(opening.books.database);
    prepareYear(next, opening.periodCodes);
    if (whole) noteFirstDay(next);
    for (const ScriptStep& line : SplitAssignments(opening.script)) {
        const QScopedValueRollback activeYear(session().ActiveYear);
        for (const Step& step : steps)
            if (sameName(line.name.trimmed(), step.name) && isDue(step)) step.run(next, line.params.trimmed());
    }
    // Without `whole`, the year's first day is noted only after the steps. If the user declines a step, the former
    // first day stays.
    if (!whole) noteFirstDay(next);
    if (carriesOpening(opening.script)) noteCarried(*books, old);
}

// Tells whether the database `next` holds the fiscal year `year` that follows the books `previous`. Usually `next`
// names `previous` as its last year. Books that were restored one by one may name none or another company's; then the
// list of companies decides.
bool follows(const QString& next, const QString& year, const QString& previous) {
    if (sameName(next, previous) || !DmLocal().server().hasCatalog(next)) return false;
    const auto books = DmLocal().server().connect(next);
    const QString opening =
        sql("Select DicValue From Dictionary Where DicName='NewDate' And Left(DicValue,4)=%s", year);
    if (books->select(opening).rowCount() == 0) return false;
    const QString last = lastYearOf(*books);
    return sameName(last, previous) || (areOfOneCompany(next, previous) && !areOfOneCompany(last, next));
}

// Gives the new year's text columns the length of those in the open books. A shop may have lengthened a column of the
// open books since, and the server refuses texts that are too long, which would stop the renewal.
void lengthenTexts(const QString& newBooks) {
    constexpr int longest = 4000;  // of an nvarchar with a limit
    const QString old = DmHesab().ServerDatabase;
    TZyQuery shorter = companyQuery();
    shorter.ExecSQL(
        sql("Select n.TABLE_NAME,n.COLUMN_NAME,o.CHARACTER_MAXIMUM_LENGTH,n.IS_NULLABLE "
            "From %i.INFORMATION_SCHEMA.COLUMNS n Join %i.INFORMATION_SCHEMA.COLUMNS o On o.TABLE_NAME=n.TABLE_NAME "
            "And o.COLUMN_NAME=n.COLUMN_NAME Where n.CHARACTER_MAXIMUM_LENGTH>0 And (o.CHARACTER_MAXIMUM_LENGTH<0 Or "
            "o.CHARACTER_MAXIMUM_LENGTH>n.CHARACTER_MAXIMUM_LENGTH) And n.TABLE_NAME In (Select name From "
            "%i.dbo.sysobjects Where xtype='U')",
            newBooks, old, newBooks));
    for (; !shorter.atEnd(); shorter.next()) {
        const int length = shorter.text(2).toInt();
        const QString limit = length > 0 && length <= longest ? QString::number(length) : QStringLiteral("max");
        try {
            DmHesab().connection().run(sql("Alter Table %i.dbo.%i Alter Column %i nvarchar(%c)%c", newBooks,
                                           shorter.text(0), shorter.text(1), limit,
                                           QLatin1String(shorter.text(3) == u"NO" ? " Not Null" : " Null")));
        } catch (const sqlserver::Error&) {  // an index or a view needs it as it is; shorter texts still fit
        }
    }
}

// Contradictions between the two years last until somebody mends them. When the opening follows by itself, the user
// reads of each one once.
void noteNotices(sqlserver::Connection& newBooks, QStringList& notices, bool bySelf) {
    const QString name = QStringLiteral("CarriedNotices");
    const QString known =
        TZyQuery(&newBooks).ExecSQLScaler(sql("Select DicValue From Dictionary Where DicName=%s", name), "DicValue");
    if (bySelf) notices.removeIf([&](const QString& notice) { return known.contains(checksumOf(notice)); });
    constexpr int room = 1500;  // letters of former notices that fit beside new ones
    QStringList told{known.right(room)};
    for (const QString& notice : std::as_const(notices)) told += checksumOf(notice);
    if (told.size() > 1) noteInBooks(newBooks, name, told.join(u' ').trimmed());
}

void renewYear(const YearOpening& opening) {
    const auto books = DmLocal().server().connect(opening.books.database);
    const bool rebuilds = rebuildsYear(opening.script);
    try {
        if (opensWindows(opening.script)) {
            // Steps that wait for the user take several transactions. Until the last one the opening counts as
            // outdated.
            noteCarried(*books, {session().ActiveYear, 0, {}, "unfinished", "unfinished"});
            return runScript(opening, rebuilds);
        }
        const QStringList notices = inOneTransaction(*books, [&](QStringList& left) {
            runScript(opening, rebuilds);
            noteNotices(*books, left, opening.bySelf);
        });
        for (const QString& notice : notices) ShowInfoBox(notice);
    } catch (const OpeningNotRenewed& declined) {
        if (!declined.then.isEmpty()) books->run(declined.then);
        throw;
    }
}

}  // namespace

QString databaseOfNextYear(const QString& year, const QStringList& ofOthers) {
    const QString current = DmHesab().ServerDatabase;
    TZyQuery list = mainQuery();
    QStringList listed = list.ExecSQL(
        sql("Select Distinct AppPath From MenuProgram Where YearName=%s And %c", year, entriesOfCompany(current)),
        "AppPath");
    // Two companies may share a name, so books that name the open ones as their last year come first.
    std::ranges::stable_partition(listed,
                                  [&](const QString& books) { return wasOpenedFrom(books.trimmed(), current); });
    for (const QString& database : std::as_const(listed))
        if (!ofOthers.contains(database.trimmed()) && follows(database.trimmed(), year, current))
            return database.trimmed();
    QString name = yearDatabaseName(current, year);
    const auto isTaken = [&] {
        return ofOthers.contains(name, Qt::CaseInsensitive) ||
               list.ExecSQL(sql("Select AppPath From MenuProgram Where %c And Not (YearName=%s And %c)",
                                entriesOf(name), year, entriesOfCompany(current))) > 0;
    };
    while (isTaken()) name += year;
    return name;
}

bool isNextYearByNameOnly(const QString& database, const QString& year) {
    const QString current = DmHesab().ServerDatabase;
    // The list of companies is asked first: books that another station is creating aren't listed, and can't be read
    // yet.
    return areOfOneCompany(database, current) && follows(database, year, current) && !wasOpenedFrom(database, current);
}

bool rebuildsYear(const QString& script) {
    return sameName(SplitAssignments(script).value(1).name.trimmed(), u"bazijad");
}

bool runsByItself(const QString& script) {
    return carriesOpening(script) && !opensWindows(script) && !rebuildsYear(script);
}

bool openYear(const YearOpening& opening) {
    const sqlserver::LettersOfServer comparable;  // cheques and loans, with what an earlier renewal noted of them
    for (const ScriptStep& line : SplitAssignments(opening.script))
        if (sameName(line.name.trimmed(), u"CarryOpening")) {
            askForClosingVouchers(carryRules(line.params.trimmed()), opening.bySelf);
            if (!areBooksFinished()) return false;
        }
    const bool rebuilds = rebuildsYear(opening.script);
    const bool beginsAnew = areUnfinished(opening.books.database);
    if (beginsAnew) dropUnfinished(opening.books.database);
    if (beginsAnew || (!rebuilds && !DmLocal().server().hasCatalog(opening.books.database))) {
        createBooks(opening.books, [&] {
            runScript(opening, true);
            // Gives back the disk space of the deleted vouchers, which each backup of the new year would contain.
            DmLocal().server().connect()->run(sql("DBCC SHRINKDATABASE (%i, 10)", opening.books.database));
        });
        return true;
    }
    if (!follows(opening.books.database, opening.books.year, DmHesab().ServerDatabase))
        throw sqlserver::Error(sqlserver::ErrorKind::Raised, notItsYear.text().arg(opening.books.database));
    updateBooks(opening.books.database);
    lengthenTexts(opening.books.database);
    renewYear(opening);
    return true;
}

void copyCompany(const NewBooks& books) {
    createBooks(books, [&] {
        const auto copy = DmLocal().server().connect(books.database);
        nameLastYear(*copy, {});
        // The copy gets the new company's name, and loses address and message account: its papers would name the old
        // company, which would also pay for its messages.
        copy->run(sql("Update Dictionary Set DicValue=%u Where DicName='CorporationName'", books.company));
        copy->run(
            "Update Dictionary Set DicValue='' Where DicName In ('ShopAddress','ShopTel','ShopEghtesadi','ShopNote',"
            "'SmsUsernamePaya','SmsPasswordPaya','SmsFromPaya')");
    });
}
